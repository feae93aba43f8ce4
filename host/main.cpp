// The game on a desktop, in a window or without a display.
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iostream>

#include "host/script.h"
#include "stage/stage.h"

namespace {

constexpr char title[] = "Glimmer Trove";
constexpr int width = 540, height = 960;

constexpr char usage[] = R"(Glimmer Trove, in a window:
  play

Without a window, for a look at the game from where there is no screen:
  play [--script FILE] [--shot FILE]
  --script FILE    play back what a player does, as fast as it goes, then end
  --shot FILE      write a picture of the screen as a png (after the script), then end

A script has one of these on each line. Points count from the lower left corner; the screen is 320 x 569.
  tap X Y          wait SECONDS     # a remark
  drag X Y X Y     shot FILE
  key back         type TEXT

  --assets FOLDER  where pictures, sounds and fonts lie
)";

struct Options {
  std::string assets = ".", script, shot;
};

struct Game : stage::App {
  bool launch() override {
    stage::present(stage::make<stage::Scene>());
    return true;
  }
  void background() override {}
  void foreground() override {}
};

bool read(int count, char** words, Options& options) {
  for (int i = 1; i < count; i += 2) {
    std::string word = words[i];
    std::string* value = word == "--assets"   ? &options.assets
                         : word == "--script" ? &options.script
                         : word == "--shot"   ? &options.shot
                                              : nullptr;
    if (!value || i + 1 == count) {
      std::cerr << word << (value ? " needs a name behind it" : " is unknown") << "; --help tells more\n";
      return false;
    }
    *value = words[i + 1];
  }
  return true;
}

// Where the player's progress is kept: the folder that desktops have for it.
std::string progressFolder() {
  const char* data = std::getenv("XDG_DATA_HOME");
  const char* home = std::getenv("HOME");
  std::filesystem::path folder = data && *data ? data : std::string(home ? home : ".") + "/.local/share";
  folder /= "glimmertrove";
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  return error ? "." : folder.string();
}

// Time passes as fast as the script asks for it.
bool playWithoutWindow(Game& game, const Options& options) {
  if (!stage::view::open(title, width, height, false) || !game.launch()) return false;
  stage::pass(0.1f);
  return (options.script.empty() || playScript(options.script)) &&
         (options.shot.empty() || stage::shot().save(options.shot));
}

}  // namespace

int main(int count, char** words) {
  if (std::find(words, words + count, std::string_view("--help")) != words + count) {
    std::cout << usage;
    return 0;
  }
  Options options;
  if (!read(count, words, options)) return 2;
  stage::files::setSearch({options.assets});
  stage::files::setWritable(progressFolder());

  Game game;
  stage::view::setFormat(game.glFormat());
  if (!options.script.empty() || !options.shot.empty()) return playWithoutWindow(game, options) ? 0 : 1;

  if (!stage::view::open(title, width, height, true)) {
    std::cout << "There is no display: the game runs unseen. Use --script and --shot to drive it and look at it."
              << std::endl;
    if (!stage::view::open(title, width, height, false)) return 1;
  }
  return stage::run(game);
}
