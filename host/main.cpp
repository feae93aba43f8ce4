// The game on a desktop, in a window or without a display.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "devtools/devtools.h"
#include "host/script.h"
#include "stage/stage.h"

using namespace stage;

namespace {

constexpr int failed = 1, misused = 2;

int complain(const std::string& sentence, int status) {
  std::cerr << sentence << (sentence.ends_with('\n') ? "" : "\n");
  return status;
}

// The folder that desktops have for a player's progress.
std::string usualFolder() {
  // An XDG_DATA_HOME that is set but empty counts as not set. With HOME at /home/me the folder is
  // then /home/me/.local/share/glimmertrove, and without HOME it lies under the current folder.
  const char* data = std::getenv("XDG_DATA_HOME");
  const char* home = std::getenv("HOME");
  return (data && *data ? data : std::string(home ? home : ".") + "/.local/share") + "/glimmertrove";
}

bool canRead(const std::string& script) {
  return script.empty() || script == "-" ||
         (access(script.c_str(), R_OK) == 0 && !std::filesystem::is_directory(script));
}

bool canKeepProgressIn(const std::string& folder) {
  std::error_code ignored;
  // A failure is not looked at here, as the two checks below decide: the folder must exist and be
  // writable, whoever made it.
  std::filesystem::create_directories(folder, ignored);
  return std::filesystem::is_directory(folder, ignored) && access(folder.c_str(), W_OK) == 0;
}

// The folder is this process's until it ends, however it ends. False when another game has it.
bool claim(const std::string& folder) {
  // The descriptor must stay open, as the lock ends with it; the system drops both when the
  // process ends. O_CLOEXEC keeps it from programs that this one might start.
  const int held = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  return flock(held, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;  // a disk without locks is played on all the same
}

// From now on the game's prints go to a file, unless they are wanted on the terminal. Returns the terminal.
std::FILE* divertPrints(const Options& options, const std::string& folder) {
  printTo(stdout);
  if (options.log) return stdout;
  // A copy of the descriptor is needed before freopen, which puts the log file in place of the
  // terminal under the same stdout that printTo was given.
  std::FILE* terminal = fdopen(dup(STDOUT_FILENO), "w");
  if (!std::freopen((folder + "/log.txt").c_str(), "w", stdout)) std::exit(complain("No log can be written.", failed));
  // Written line by line, so that the log is complete up to the last line if the game crashes.
  std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
  return terminal;
}

void answerEveryFrame(JavaSide& javaSide) {
  // Each run posts the next, so it goes on without end, and javaSide must outlive the last frame.
  post([&javaSide] {
    javaSide.frame();
    answerEveryFrame(javaSide);
  });
}

int playInWindow(const Options& options) {
  files::setWritable(options.data);
  divertPrints(options, options.data);
  logTo([](std::string_view line) { print("%.*s\n", int(line.size()), line.data()); });
  if (!prepareStage(options, true)) {
    return complain(
        "There is no display with OpenGL ES 2. --script and --shot drive the game and look at it without one.", failed);
  }
  // Stands before app, so that it is destroyed after it and the game has its Java side until the
  // end.
  std::optional<JavaSide> javaSide;
  if (options.java) {
    javaSide.emplace(files::writable()).startProcess();
    answerEveryFrame(*javaSide);
  }
  if (options.dev) switchOnDevTools();
  GameApp app;
  return run(app) == 0 ? 0 : complain("The progress in " + options.data + " is out of reach; try again.", failed);
}

int playWithoutWindow(const Options& options) {
  std::ifstream file(options.script);
  Session session(options);
  session.terminal = divertPrints(options, session.folder);
  session.logFile = stdout;

  std::string problem;
  if (!options.script.empty()) problem = playScript(session, options.script == "-" ? std::cin : file, options.script);
  if (!options.shot.empty()) {  // also of a script that failed
    // Without a script the game gets 7 seconds before the picture; after one the picture is taken
    // at once.
    std::istringstream last((options.script.empty() ? "wait 7\nshot " : "shot ") + options.shot);
    problem += playScript(session, last, "--shot");
  }
  return problem.empty() ? 0 : complain(problem, failed);
}

}  // namespace

int main(int count, char** words) {
  Options options;
  const std::string problem = readOptions({words + 1, words + count}, options);
  if (!problem.empty()) return complain(problem + "; --help tells more.", misused);
  if (options.help) {
    std::cout << usage;
    return 0;
  }
  if (!canRead(options.script)) return complain(options.script + " cannot be read.", misused);
  if (options.windowed() && options.data.empty()) options.data = usualFolder();
  // The folder is made here, before claim opens it to lock it. Without a window and without a
  // folder given, both steps are skipped.
  if (!options.data.empty() && !canKeepProgressIn(options.data)) {
    return complain("Progress cannot be kept in " + options.data + ".", misused);
  }
  if (!options.data.empty() && !claim(options.data)) {
    return complain("The folder " + options.data + " is in use by another game.", failed);
  }
  try {
    return options.windowed() ? playInWindow(options) : playWithoutWindow(options);
  } catch (const StepError& error) {
    return complain(std::string("The game cannot go on: ") + error.what() + ".", failed);
  }
}
