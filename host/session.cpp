/*
 * Runs the game inside this program and plays it frame by frame. Waits and touches come down to
 * frame(), which moves the game by a sixtieth of a second and the clock by a second at every
 * sixtieth frame. launch() does its work once until endProcess() clears the game away, so a kill
 * and a new start can be played within one Session. Log lines come in through hear(), possibly
 * from other threads, and are kept under a lock until they are taken.
 */
#include "host/session.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <set>

#include "app/loading.h"
#include "core/words.h"
#include "devtools/devtools.h"
#include "platform/tickets.h"
#include "popups/popup_manager.h"
#include "stage/stage.h"
#include "state/clock.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int framesASecond = 60;
constexpr int wonScore = 20000;  // of the levels that a made-up player has behind them

std::string newFolder() {
  std::error_code error;
  // mkdtemp writes the real name over the six X, so the string it is given is also the result.
  std::string name = std::filesystem::temp_directory_path(error) / "glimmertrove-XXXXXX";
  if (error || !mkdtemp(name.data())) throw StepError("no folder can be made for the player");
  return name;
}

// The sounds that the list of assets leaves out on purpose.
std::set<std::string> readSilentSounds() {
  std::set<std::string> names;
  for (const std::string& line : splitWords(files::read(ASSET_LIST).value_or(""), "\n")) {
    const auto columns = splitWords(line, "\t");
    if (columns.size() > 6 && columns[6].starts_with("none:")) names.insert(columns[1]);
  }
  return names;
}

bool tellsOfMissingAsset(std::string_view line) {
  // Read once, at the first line that is heard, and never freed, so it is still there for lines
  // logged while the program ends.
  static const auto& silent = *new std::set<std::string>(readSilentSounds());
  // The whole line is treated as a path: from "Cannot play sounds/coin.ogg" the stem is coin.
  if (line.starts_with("Cannot play ")) return !silent.contains(std::filesystem::path(line).stem());
  constexpr std::string_view complaints[] = {"There is no picture",  "There is no font",  "There is no text",
                                             "There is no skeleton", "There is no burst", "The sheet "};
  return std::ranges::any_of(complaints, [&](std::string_view complaint) { return line.starts_with(complaint); });
}

bool isStarting() {
  if (!scene() || scene()->children().empty()) return true;
  if (dynamic_cast<NewSplashSceene*>(scene()->children().front())) return true;
  // Loading with the consent popup on top counts as arrived, so arrive() does not wait for the
  // popup to go.
  return OLayer::current<LoadingScene>() && PopUpManager::getSingleton()->topId() != TERMS_CONSENT;
}

}  // namespace

// The folder is worked out from the member options, which is declared before it and so is already
// filled; given has been moved from by then.
Session::Session(Options given) : options(std::move(given)), folder(options.data.empty() ? newFolder() : options.data) {
  setenv("TZ", "UTC", 1);
  // The 0 leaves a value that the environment already has, while the time zone above is always
  // replaced.
  setenv("SDL_AUDIODRIVER", "none", 0);      // nobody listens, so no sound is decoded
  setenv("SDL_NO_SIGNAL_HANDLERS", "1", 0);  // or Ctrl+C would not end a script
  logTo([this](std::string_view line) { hear(line); });
  files::setWritable(folder);
  // Clears away what an earlier game in the same program may have left, before this one begins.
  endProcess();
  game_clock::set(firstMoment);
  if (options.java) javaSide.emplace(folder);
}

Session::~Session() {
  javaSide.reset();
  endProcess();
  game_clock::useDevice();
  // Let go only after the game has ended, so what it logs on the way out is still heard.
  logTo({});
  std::error_code ignored;
  // Only a folder that was made here is removed. One that was given stays, with the progress in
  // it.
  if (options.data.empty()) std::filesystem::remove_all(folder, ignored);
}

// The scene goes first: it still asks the managers.
void Session::endProcess() {
  if (javaSide) javaSide->endProcess();
  reset();
  SingletonRegistry::endAll();
  dropTasks();
  sweep();
  store::open("");
  // The clock and the count of frames are left as they are, so time goes on across a restart.
  launched = false;
}

// What a first run and the way to that level would have left behind.
void Session::becomePlayer(int level) {
  if (launched) throw StepError("the game is running already");
  launch();
  auto& database = *DatabaseHelper::getSingleton();
  database.CreateDbV2([] {});
  // Level 3 gives 20000, 20000 and 0: the levels before it are won, its own is still open. The
  // level must be at least 1, or there would be no last score to set.
  std::vector<int> scores(level, wonScore);
  scores.back() = 0;
  database.UpdateData(scores);
  SharedGameData::getSingleton()->resetAllProgressReleaseMode(level);
  SharedGameData::getSingleton()->setcurrentLevel(level);
  store::set(key::IsGDPRShown, true);
  store::flush();
  // Ends the game that was launched only to write this down, so the next launch starts from the
  // stored progress.
  endProcess();
}

void Session::launch() {
  if (std::exchange(launched, true)) return;
  if (javaSide) javaSide->startProcess();
  if (!prepareStage(options, false) || !app.launch()) throw StepError("the game cannot be started");
  if (options.dev) switchOnDevTools();
  frame();
}

bool Session::arrive() {
  launch();
  if (!isStarting()) return false;
  if (!passUntil([] { return !isStarting(); })) throw StepError("the loading does not end");
  return true;
}

void Session::restart() {
  endProcess();
  launch();
}

void Session::away(long long seconds) {
  launch();
  app.background();
  // The time away costs no frames: the clock jumps while the game is in the background, and one
  // frame follows its return.
  game_clock::pass(seconds);
  app.foreground();
  frame();
}

void Session::frame() {
  step(1.0f / framesASecond);
  // The count is never reset, so parts of a second add up: two waits of half a second move the
  // clock by one second.
  if (++frames % framesASecond == 0) game_clock::pass(1);
  if (javaSide) javaSide->frame();
}

void Session::pass(float seconds) {
  passUntil([] { return false; }, seconds);
}

// Asks before each frame and once more after the last. 0.1 seconds are 6 frames; with 0 seconds no
// frame is played, but the question is still asked once.
bool Session::passUntil(const std::function<bool()>& done, float seconds) {
  launch();
  for (auto left = std::lround(seconds * framesASecond); left > 0; --left) {
    if (done()) return true;
    frame();
  }
  return done();
}

void Session::look() {
  launch();
  if (input::quickLeft() > 0) pass(input::quickLeft() + 0.1f);
}

bool Session::tap(Vec2 at) {
  launch();
  input::down(0, at);
  // Has to be asked while the finger is down.
  const bool followed = input::followed(0);
  frame();
  input::up(0, at);
  pass(0.1f);
  return followed;
}

bool Session::drag(Vec2 from, Vec2 to) {
  constexpr int moves = 12;
  launch();
  input::down(0, from);
  const bool followed = input::followed(0);
  for (int move = 1; move <= moves; ++move) {
    frame();
    // From 0 to 120 the finger goes 10, 20 and so on, and the twelfth move lands on the end itself
    // before the finger is lifted.
    input::move(0, from + (to - from) * (float(move) / moves));
  }
  input::up(0, to);
  frame();
  return followed;
}

void Session::hear(std::string_view line) {
  std::lock_guard lock(hearing);
  // Complaints are gathered even when the lines go to a file, so a step can fail over them either
  // way.
  if (tellsOfMissingAsset(line)) missing += (missing.empty() ? "" : "; ") + std::string(line);
  if (logFile) {
    std::fprintf(logFile, "%.*s\n", int(line.size()), line.data());
  } else {
    lines.emplace_back(line);
  }
}

std::vector<std::string> Session::takeLog() {
  std::lock_guard lock(hearing);
  return std::exchange(lines, {});
}

std::string Session::takeMissing() {
  std::lock_guard lock(hearing);
  return std::exchange(missing, {});
}
