// Which lessons the player has seen, and the queueing of a level's steps.
#include "board/tutorials/tutorial_manager.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "app/above.h"
#include "app/texts/texts.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/lessons.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "engine/api.h"
#include "popups/above.h"
#include "stage/store.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Picks the lesson for a level and turns it into the queue of steps that the overlay works
// through. prepareTutorialsK3Vantorel empties the old queue, lets lessonToTeach search the table
// by world and level, marks the find as seen and copies its steps into records. What was seen is
// kept in two ways: the flags in `storedFlags` are written to the store, while
// `levelTutorialShown` lives in memory alone. Booster lessons take a detour: queueing them only
// raises an unlock flag, and takeUnlockedBooster later sets the stored one.
constexpr int never = INT_MAX;

// Ties a member to its key, so that loading, saving and resetting are each one loop over the
// table. A flag without a row there is not kept between runs.
struct StoredFlag {
  bool TutorialManager::*flag;
  const char* key;
  int setFrom;  // a player whose progress is reset to this level or a later one has it
};
constexpr auto unlockLevel = BoosterManager::levelToUnlockBooster;
// One level later than the unlocking, so a player reset to exactly that level still gets the
// lesson. If a booster unlocks at 10, a reset to 10 leaves its flag false and a reset to 11 sets
// it.
constexpr int afterLesson(ItemType booster) { return unlockLevel(booster) + 1; }
constexpr StoredFlag storedFlags[] = {
    {&TutorialManager::isTutStripe, key::isTutStripe, unlockLevel(ITEM_STRIPE)},
    {&TutorialManager::isTutBomb, key::isTutBomb, unlockLevel(ITEM_BOMB)},
    {&TutorialManager::isFreeGemsPop, key::isFreeGemsPop, 8},
    {&TutorialManager::isTutMinebug, key::isTutMinebug, afterLesson(ITEM_MINEBUG)},
    {&TutorialManager::isTutUndo, key::isTutUndo, afterLesson(ITEM_UNDO)},
    {&TutorialManager::isTutRow, key::isTutRow, afterLesson(ITEM_ROW)},
    {&TutorialManager::isTutColorbomb, key::isTutColorbomb, unlockLevel(ITEM_COLORBOMB)},
    {&TutorialManager::isTutColumn, key::isTutColumn, afterLesson(ITEM_COLUMN)},
    {&TutorialManager::isTutGrapple, key::isTutGrapple, afterLesson(ITEM_GRAPPLE)},
    {&TutorialManager::isTutKind, key::isTutKind, afterLesson(ITEM_KIND)},
    {&TutorialManager::isRobotLeaderBoard, key::isRobotLeaderBoard, never},
    {&TutorialManager::isTotemtLeaderBoard, key::isTotemtLeaderBoard, never},
    {&TutorialManager::isHauntedLeaderBoard, key::isHauntedLeaderBoard, never},
    {&TutorialManager::isFrostLeaderBoard, key::isFrostLeaderBoard, never},
};

// In the order of `boosterUnlockPopup`.
constexpr std::array<int, 6> unlockable{ITEM_UNDO, ITEM_KIND, ITEM_MINEBUG, ITEM_ROW, ITEM_GRAPPLE, ITEM_COLUMN};

// Takes the place of an event's number, so a lesson listed for an event 0 would not be found.
constexpr int mainMap = 0;

const Lesson* unseenLesson(const TutorialManager& tutorials, int event, int level) {
  for (const Lesson& lesson : lessons()) {
    bool inThisWorld = event == mainMap ? lesson.events.empty() : std::ranges::count(lesson.events, event) > 0;
    if (!inThisWorld || lesson.level != level) continue;
    // The first lesson for this world and level decides: if it was seen, the search ends, and a
    // second one for the same place is not reached. A lesson without `stored` needs at least one
    // entry in `shown`.
    bool seen = lesson.stored ? tutorials.*lesson.stored : tutorials.levelTutorialShown[lesson.shown.front()];
    return seen ? nullptr : &lesson;
  }
  return nullptr;
}

// In an event world only its newest level teaches, whatever the main level is.
const Lesson* lessonToTeach(const TutorialManager& tutorials, int mainLevel) {
  auto& events = *ParallelManager::getSingleton();
  if (!events.getIsParallel()) return unseenLesson(tutorials, mainMap, mainLevel);
  if (!SharedGameData::getSingleton()->isOnNewestLevel()) return nullptr;
  return unseenLesson(tutorials, events.getParallelEventNum(), events.getParallelCurrentLevel());
}

void markSeen(TutorialManager& tutorials, const Lesson& lesson) {
  for (int index : lesson.shown) tutorials.levelTutorialShown[index] = true;
  if (!lesson.stored) return;
  // The position in `unlockable` is the index of the flag. `unlocks` must be one of its items, or
  // the index would be 6, past the end.
  tutorials.boosterUnlockPopup[std::ranges::find(unlockable, lesson.unlocks) - unlockable.begin()] = true;
}

// Takes the text in the language set at queueing time; a later change of language does not reach
// it. `withPanel` is not given and so stays true.
TutorialData recordOf(const LessonStep& step, int level, int number) {
  TutorialData record{.type = step.type,
                      .textId = step.text,
                      .text = localisedText(step.text),
                      .layout = step.layout,
                      .level = level,
                      .step = number,
                      .closeDelay = step.closeDelay,
                      .columns = {},
                      .rows = {},
                      .hand = step.hand};
  for (auto [column, row] : step.cells) {
    record.columns.push_back(column);
    record.rows.push_back(row);
  }
  return record;
}

}  // namespace

void TutorialManager::init() {
  // Writes the flags as they stand, so that the load that follows finds a value under each key.
  if (isFirstRun()) saveToLocalDatabase();
  retrieveFromLocalDatabase();
}

void TutorialManager::retrieveFromLocalDatabase() {
  for (auto& stored : storedFlags) this->*stored.flag = store::get(stored.key, false);
}

void TutorialManager::saveToLocalDatabase() {
  for (auto& stored : storedFlags) store::set(stored.key, this->*stored.flag);
  store::flush();
}

void TutorialManager::resetTutorialsPowerUps(int progressLevel) {
  // Also clears flags, not just sets them: a reset to level 8 gives `isFreeGemsPop`, one to level
  // 7 takes it away. Flags marked `never` end up false whatever the level.
  for (auto& stored : storedFlags) this->*stored.flag = stored.setFrom != never && stored.setFrom <= progressLevel;
  saveToLocalDatabase();
}

void TutorialManager::resetTutorialsForcedNonForced() { levelTutorialShown = {}; }

void TutorialManager::resetPopUpsUnlockFlags() { boosterUnlockPopup = {}; }

void TutorialManager::setTutorialMapFlag(bool on) {
  store::set(key::tutorialMap, on);
  store::flush();
}

// Counts as on until something else was stored.
bool TutorialManager::getTutorialMapFlag() { return store::get(key::tutorialMap, true); }

void TutorialManager::resetTutorialMapFlag() { setTutorialMapFlag(true); }

void TutorialManager::prepareTutorialsK3Vantorel(int level, bool peek) {
  // The queue points into `steps`, so it is emptied before the records it points to are destroyed.
  pendingSteps.clear();
  steps.clear();
  currentStep = nullptr;  // a new step may come to lie at its address
  feedShuffleLines.clear();
  letsPlaySoundPending = true;

  const Lesson* lesson = lessonToTeach(*this, level);
  levelHasTutorial = lesson != nullptr;
  if (lesson) {
    // A peek still queues the steps and sends the forced moves, but a later call finds the same
    // lesson again.
    if (!peek) markSeen(*this, *lesson);
    for (const LessonStep& step : lesson->steps) {
      // The engine counts steps from 0, the records and reports from 1: the first step is
      // "forcetut 0" and has `step` 1.
      int slot = int(steps.size());
      if (step.forced) apij2c(("forcetut " + std::to_string(slot) + " " + step.forced).c_str());
      // The pointer stays valid while more steps are added, because a std::list does not move its
      // elements; a vector could.
      pendingSteps.push_back(&steps.emplace_back(recordOf(step, lesson->level, slot + 1)));
    }
  }
  saveToLocalDatabase();
}

bool TutorialManager::isLessonUnseen(int level) { return unseenLesson(*this, mainMap, level) != nullptr; }

// Only now does the booster's lesson count as seen: a player who loses the game before it still gets the free boosters.
int TutorialManager::takeUnlockedBooster() {
  for (size_t i = 0; i < unlockable.size(); ++i) {
    // Hands out one booster per call and clears its flag, so with two flags set the next call
    // returns the second.
    if (!std::exchange(boosterUnlockPopup[i], false)) continue;
    // Relies on the table having a lesson with a `stored` flag for each item in `unlockable`; the
    // result of the search is not checked.
    this->*std::ranges::find(lessons(), unlockable[i], &Lesson::unlocks)->stored = true;
    saveToLocalDatabase();
    return unlockable[i];
  }
  return 0;
}

void above::createTutorialManager() { TutorialManager::getSingleton(); }

// Locks and lessons are set for the same level, so that boosters below it are not taught again.
void SharedGameData::resetAllProgressReleaseMode(int level) {
  auto& inventory = *BoosterManager::getSingleton();
  inventory.resetPowerUpsLockFlags();
  inventory.setPowerUpsLockFlags(level);
  auto& tutorials = *TutorialManager::getSingleton();
  tutorials.resetTutorialsForcedNonForced();
  tutorials.resetTutorialsPowerUps(level);
}

bool above::isTutorialLevel() {
  GameScene::initTutorials(true);
  // Explanations alone do not make a tutorial level; at least one step must ask the player to do
  // something.
  return std::ranges::any_of(TutorialManager::getSingleton()->pendingSteps,
                             [](const TutorialData* step) { return step->type != TUTORIAL_INFO; });
}

bool above::markBoosterIntroduced(int itemType) {
  auto& tutorials = *TutorialManager::getSingleton();
  // A reference, so the exchange below changes the manager's own flag. Any type other than the
  // stripe and the bomb ends up at the colour bomb's flag.
  bool& introduced = itemType == ITEM_STRIPE ? tutorials.isTutStripe
                     : itemType == ITEM_BOMB ? tutorials.isTutBomb
                                             : tutorials.isTutColorbomb;
  // True is returned just the first time for a booster, and only then is there something to save.
  if (std::exchange(introduced, true)) return false;
  tutorials.saveToLocalDatabase();
  return true;
}
