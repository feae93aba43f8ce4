// What the rules engine is told before a level is played. The order of the lines matters.
#include <cmath>
#include <cstdlib>
#include <utility>

#include "app/settings_panel.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "engine/api.h"
#include "engine/codes.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

namespace {

// Joins a word and a number into one line, so tell("seed", 3) sends "seed 3".
void tell(const char* command, int number) { apij2c(compose("%s %d", command, number).c_str()); }

bool inEvent() { return ParallelManager::getSingleton()->getIsParallel(); }

// What the guards of a level's lines can ask.
int gameFlags() {
  // These are bits: replaying an event level that was collected before gives 2 | 1 = 3.
  enum { collectedBefore = 1, replay = 2, lostBefore = 4 };
  SharedGameData& game = *SharedGameData::getSingleton();
  // A replay hides the fail counter, so replay and lostBefore do not occur together; the newest
  // level gives 4 after a loss and 0 without one.
  const int flags = !game.isOnNewestLevel() ? replay : game.getFailCounter() > 0 ? lostBefore : 0;
  if (!inEvent()) return flags;

  const bool collected =
      event_floors::exist() && event_floors::collected(ParallelManager::getSingleton()->getParallelCurrentLevel()) > 0;
  return collected ? flags | collectedBefore : flags;
}

// clang-format off
constexpr const char* kicksAndBlasts[] = {
    "setting kickdefault -0.15", "setting kickstripe -0.2", "setting kickwrap 0.3", "setting kickdelay 0.1",
    "setting kickthreshold 0.05", "setting kickmax 0", "setting kickscissor -0.4",
    "time quantize 0.7", "time animdelay 1.2", "time subdelay 0.2", "time explode3x3 1.0", "time explode5x5 2.0",
    "time ycolorcolor 1.0"};

constexpr const char* durations[] = {
    "time emit 1.0", "time hocus 1.0", "time pocus 1.0", "time transform 1.0", "time usermove 1.5",
    "time userfail 2.0", "time hocuspocus 1.2", "time lightning 1.0", "time explode 0.1", "time xexplode 2.9",
    "time ignite 0.3", "time grapple 15.0", "time minebug 12.5", "time scissor 3.5", "time yscissor 10.0",
    "time shuffle 10.0", "time yshuffle 10.0", "time shuffle2 5.0", "time yshuffle2 0.0", "time gingermove 6.0",
    "time ginger2move 10.0", "time ginger3move 5.0", "time ginger4move 5.0", "time ginger5move 2.0", "time whirl 5.0",

    "time gingersmash  2", "time ginger2smash 5", "time ginger3smash 2", "time ginger4smash 2", "time xgingersmash 1",
    "time xginger2smash 0", "time xginger3smash 0", "time xginger4smash 0",

    "time ipaintbrush 2.0", "time xpaintbrush 20.0", "time ppaintbrush 10.0", "time conveyor 4.0", "time happy0 30",
    "time happyc 1.5", "time semit 0.8", "time isemit 0.5", "time explodecb 0.5",

    "time icolorcolor 0.5", "time colorcolor 3.0", "time xcolorcolor 0.0", "time icolorother 1.0",
    "time colorother 3.0", "time xcolorother 0.0", "time icolorspecial 1.0", "time colorspecial 3.0",
    "time xcolorspecial 0.0", "time icolorspecial2 0.5", "time icolorcolor2 0.5",

    "time ignite 0.7", "time maxsyrup 9.0", "time spidermove 10.0", "time webmove 1.0", "time bossput 10",
    "time xsyrupdur 0.0",
    "chaos 1"};
// clang-format on

// Of a fall over so many cells.
float fallTime(int cells) {
  // One and two cells have fixed times, about 1.78 and 3.11; the root below would give 2.11 and
  // 2.98.
  if (cells <= 2) return cells == 1 ? 16.f / 9 : 28.f / 9;
  // The 40.0 keeps the division out of whole numbers: three cells give the root of 13.33, about
  // 3.65, and nine the root of 40, about 6.32.
  return float(std::sqrt(40.0 * cells / 9));
}

// A lesson needs the board that it was written for.
constexpr int keepEmt = -1;
// initEmtTut looks up the current level here. keepEmt in the third column, as for level 1, leaves
// the stored emt alone; a 0 there is a real value and is stored.
constexpr struct {
  int level, seed, emt;
} tutorialLevelSeeds[] = {{1, 3, keepEmt}, {2, 0, 30}, {3, 0, 30}, {5, 0, 30}, {6, 0, 0},   {9, 1, 0},  {10, 1, 0},
                          {12, 0, 0},      {13, 0, 0}, {15, 0, 0}, {16, 4, 0}, {19, 0, 0},  {20, 0, 0}, {22, 0, 0},
                          {23, 0, 30},     {26, 0, 0}, {51, 0, 0}, {91, 0, 0}, {181, 0, 0}, {211, 0, 0}};

// The pair starts as version "0" with no lines, and a level without a patch keeps it. It is still
// stored and sent, so buildPatchVersion does not hold on to the version of a level started
// earlier.
void sendPatch() {
  SharedGameData& game = *SharedGameData::getSingleton();
  std::pair<std::string, std::string> patch{"0", ""};  // version and lines
  if (!game.levelPatchTables.empty()) {
    const auto& patches = game.levelPatchTables.front();
    if (auto found = patches.find(game.getCurrentLevel()); found != patches.end()) patch = found->second;
  }
  game.buildPatchVersion = patch.first;
  apij2c(patch.second.c_str());
}

// How much the refill helps a player who has lost this level before.
void sendHelp() {
  const SharedGameData& game = *SharedGameData::getSingleton();
  auto send = [](const char* word, int value) {
    const std::string line = compose("%s %d", word, value);
    apij2c(line.c_str());
    stage::print("EMT2 %s: %s\n", word, line.c_str());
  };
  // Word and value are paired by index, so this order must match semtValues: "emtmoveadd" is word
  // 3 and takes semtValues[3].
  constexpr const char* words[] = {"emtoffset", "emtfunnelstart", "emtfunnelend", "emtmoveadd", "emtbegin"};
  for (size_t i = 0; i < std::size(words); ++i) send(words[i], game.semtValues[i]);
  send("emtretry", game.semtFailCount);
}

}  // namespace

void GameScene::initK3Level() {
  for (const char* line : {"nophilemon 1", "init 9 9 4", "goal score 0"}) apij2c(line);
  tell("gflags", gameFlags());
  k3loadlevel(SharedGameData::getSingleton()->getCurrentLevel());
}

void GameScene::startLevel() {
  SharedGameData& game = *SharedGameData::getSingleton();
  initk3Settings();
  // The seed comes before the lesson, which counts as seen once it is prepared.
  tell("seed", game.isOnNewestLevel() && !inEvent() ? initEmtTut() : int(lrand48()));
  sendPatch();
  apij2c("k3game 2");
  if (game.levelMeta->mainIcon == "gamePlayIcons/ancient_snail.png") apij2c("fixstup 50");
  sendHelp();
  initTutorialsGame();
  apij2c("initdone");
}

void GameScene::initk3Settings() {
  for (const char* line : kicksAndBlasts) apij2c(line);
  // Does nothing when the timer already runs for this exchange.
  startExchangeTimer();
  for (const char* line : durations) apij2c(line);
  for (int cells = 1; cells <= 9; ++cells) {
    const std::string line = compose("ftime %d %f", cells, double(fallTime(cells)));
    stage::print("WHAT %s\n", line.c_str());
    apij2c(line.c_str());
  }
}

// Returns the seed and, on the side, stores the row's emt: level 2 with its lesson unseen gives
// seed 0 and emt 30. Without a row, or with the lesson seen, the seed is random and emt stays
// untouched.
int GameScene::initEmtTut() {
  SharedGameData& game = *SharedGameData::getSingleton();
  for (auto [level, seed, emt] : tutorialLevelSeeds) {
    if (level != game.getCurrentLevel() || !TutorialManager::getSingleton()->isLessonUnseen(level)) continue;
    if (emt != keepEmt) game.emt = emt;
    return seed;
  }
  return int(lrand48());
}

void GameScene::initTutorials(bool peek) {
  TutorialManager& lessons = *TutorialManager::getSingleton();
  lessons.resetPopUpsUnlockFlags();
  // Cleared before the level is checked, so a replay ends with an empty list instead of steps from
  // an earlier call.
  lessons.pendingSteps.clear();
  SharedGameData& game = *SharedGameData::getSingleton();
  if (game.isOnNewestLevel()) lessons.prepareTutorialsK3Vantorel(game.getCurrentLevel(), peek);
}

int GameScene::initTutorialsGame() {
  TutorialManager& lessons = *TutorialManager::getSingleton();
  // Set back before the lessons are prepared: the lock below depends on it, and a true left from
  // an earlier level would lock the settings.
  lessons.levelHasTutorial = false;
  initTutorials(false);
  if (auto* settings = hudLayer->child<Settings>(SETTINGS_TAG); settings && lessons.levelHasTutorial)
    settings->lockSettings();
  return pendingTutorialCount = int(lessons.pendingSteps.size());
}

// Keeps the shared value and the engine's in step; initEmtTut changes just the shared one.
void GameScene::resetEmt(int n) {
  SharedGameData::getSingleton()->emt = n;
  tell("emt", n);
}
