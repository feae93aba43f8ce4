/*
 * Runs the cycle of parallel events and keeps the player's progress in the current one. The phase
 * and its end are read from the store whenever they are asked for, while levels, scores and
 * counters are held in memory and written through on each change. A phase changes only when a
 * caller asks for it: the can... and is... methods answer whether it is time, and the others make
 * the step. What differs between events comes from tables indexed by event number minus one.
 */
#include "economy/parallel_events.h"

#include <algorithm>
#include <iterator>
#include <tuple>

#include "core/words.h"
#include "economy/event_floors.h"
#include "economy/event_prizes.h"
#include "economy/inventory.h"
#include "economy/timed_items.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/clock.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// In the order of their numbers.
struct Event {
  TextId title, congratulation;
  const char* quest;
  // Takes over once this event has been played and expires. From the firework event the numbers
  // run 5, 1, 7, 2, 3, 4, 6, 8 and back to 5, so a new event has to be linked into this ring.
  ParallelEvent next;
};
constexpr Event events[] = {
    {text::vippasQuest, text::vippasQuestCompleted, "quest2", EVENT_MOON},
    {text::flowerTower, text::flowerTowerCompleted, "quest3", EVENT_SUGAR_HILLS},
    {text::sugarHills, text::sugarHillsCompleted, "quest4", EVENT_MAGIC_FOREST},
    {text::magicForest, text::magicForestCompleted, "quest5", EVENT_TREASURE_ISLAND},
    {text::fireworkQuest, text::fireworkQuestCompleted, "quest1", EVENT_VIPPAS_ROOM},
    {text::treasureIsland, text::treasureIslandCompleted, "quest6", EVENT_AIRSHIP},
    {text::moonQuest, text::moonQuestCompleted, "quest7", EVENT_FLOWER_TOWER},
    {text::airshipQuest, text::airshipQuestCompleted, "quest8", EVENT_FIREWORK},
};
constexpr const char* shelf = "flowerTower/shelf.png";
// Rows follow the event numbers as in the table above, columns the kinds 1 to 4 of
// getSpriteNamePerEvent().
constexpr const char* pictures[][4] = {
    {"vippasRoom/background.png", "vippasRoom/vippaRoom.png", "vippasRoom/back.png", "vippasRoom/shelf.png"},
    {"flowerTower/background.png", "flowerTower/vippaRoom.png", "flowerTower/back.png", shelf},
    {"sugarHills/background.png", "sugarHills/vippaRoom.png", "sugarHills/sugarback.png", shelf},
    {"magicForest/background.png", "magicForest/vippaRoom.png", "magicForest/back.png", shelf},
    {"firework/background.png", "firework/vippaRoom2.png", "firework/back.png", shelf},
    {"TreasureIsland/background.png", "TreasureIsland/VippaRoom.png", "TreasureIsland/back.png", shelf},
    {"moon/background4.png", "moon/vippaRoom2.png", "moon/back.png", shelf},
    {"airship/background.png", "airship/VippaRoom.png", "airship/back.png", "airship/airship.png"},
};

// Null for an unknown number. This check also guards the other tables indexed by event, so they
// need as many rows as this one.
const Event* rowOf(int event) { return event >= 1 && event <= int(std::size(events)) ? &events[event - 1] : nullptr; }

// The longest time a phase can have left; 0 means that the phase has no time limit.
long long lengthOf(int state) {
  switch (state) {
    case PARALLEL_PREVIEW:
    case PARALLEL_PREVIEW_UNLOCKED:
      return parallelPreviewSeconds;
    case PARALLEL_PLAYING:
      return parallelPlaySeconds;
  }
  return 0;
}

int storedLevel(const char* key) {
  const int level = store::get(key, 1);
  return SharedGameData::validateLevel(level) ? level : 1;
}

template <class Numbers>
void readNumbers(const char* key, Numbers& numbers) {
  for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = std::max(0, store::get(key::numbered(key, int(i)), 0));
}

template <class Numbers>
void clearNumbers(const char* key, Numbers& numbers) {
  // Leaves the flush to the caller; expire() gets it from its last step, setState().
  numbers.fill(0);
  for (size_t i = 0; i < numbers.size(); ++i) store::set(key::numbered(key, int(i)), 0);
}

void objectives(int floor, int* first, int* second) {
  // An unknown floor leaves both results as they were, so callers set them beforehand. Floor 2
  // gives 120 and 6.
  if (floor < 1 || floor > int(std::size(parallelObjectiveValues))) return;
  std::tie(*first, *second) = parallelObjectiveValues[floor - 1];
}

}  // namespace

void ParallelManager::retrieveFromUserDefaults() {
  progressLevel = storedLevel(key::parallelProgressLevel);
  currentLevel = storedLevel(key::parallelCurrentLevel);
  event = store::get(key::parallelEventNum, int(EVENT_FIREWORK));
  // Every later table lookup depends on this number, so an unknown one is replaced on loading.
  if (!rowOf(event)) event = EVENT_FIREWORK;
  readNumbers(key::parallelScores, scores);
  readNumbers(key::fireworksCounters, fireworksCounters);
  readNumbers(key::moonCounters, moonCounters);
  tutorialMoves = store::get(key::isTutorialMoves, false);
}

int ParallelManager::getState() {
  const int state = store::get(key::parallelState, int(PARALLEL_IDLE));
  return state >= PARALLEL_IDLE && state <= PARALLEL_EXPIRED ? state : PARALLEL_IDLE;
}

void ParallelManager::setState(ParallelState state) {
  store::set(key::parallelState, state);
  store::flush();
}

bool ParallelManager::canStartPreview() {
  return getState() == PARALLEL_IDLE && SharedGameData::getSingleton()->getProgressLevel() >= parallelPreviewLevel;
}

void ParallelManager::startPreview() {
  // The end is set before the state, so that the new phase is never seen with the end of an
  // earlier one.
  setParallelTimer(ShopManager::getSingleton()->addXSecondsToToday(parallelPreviewSeconds));
  setState(PARALLEL_PREVIEW);
}

bool ParallelManager::canUnlockPreview() {
  return getState() == PARALLEL_PREVIEW && SharedGameData::getSingleton()->getProgressLevel() >= parallelUnlockLevel;
}

void ParallelManager::unlockPreview() { setState(PARALLEL_PREVIEW_UNLOCKED); }

void ParallelManager::readyToPlay() { setState(PARALLEL_READY); }

void ParallelManager::startPlay() {
  auto& inventory = *BoosterManager::getSingleton();
  setParallelTimer(ShopManager::getSingleton()->addXSecondsToToday(parallelPlaySeconds));
  store::set(key::parallelStartDate, SharedGameData::getCurrentDate());
  // The later booster is asked for first, since whoever is past its level 26 is also past level 23
  // of the other. A player at level 24 gets 2.
  store::set(key::parallelReward, inventory.isLearnt(ITEM_KIND) ? 3 : inventory.isLearnt(ITEM_GRAPPLE) ? 2 : 1);
  setState(PARALLEL_PLAYING);
}

void ParallelManager::expire() {
  store::Together together;
  // Has to be read before setState() below replaces it. Only an event that was played gives way to
  // the next; after a mere preview the same event stays.
  const bool played = getState() == PARALLEL_PLAYING;
  setParallelProgressLevel(1);
  setParallelCurrentLevel(1);
  setParallelTimer(ShopManager::getSingleton()->addXSecondsToToday(0));
  store::set(key::fireworkFloor, 1);
  store::set(key::isFireworksTutStart, true);
  store::set(key::isFireworksTutMoreGifts, true);
  clearNumbers(key::fireworksCounters, fireworksCounters);
  clearNumbers(key::moonCounters, moonCounters);
  clearNumbers(key::parallelScores, scores);
  if (played) {
    auto* row = rowOf(event);
    setParallelEventNum(row ? row->next : EVENT_VIPPAS_ROOM);
  }
  setState(PARALLEL_EXPIRED);
}

void ParallelManager::giveRewards() {
  auto& inventory = *BoosterManager::getSingleton();
  const char* reason = "unknown";
  for (auto [item, count] : event_prizes::withoutFloors()) {
    if (item == ITEM_GEMS) {
      inventory.addFreeGems(count, reason);
    } else {
      inventory.addRemoveItem(item, count, reason);
    }
  }
}

long long ParallelManager::getParallelTimer() { return toLong(store::get(key::parallelTimer, "0")); }

bool ParallelManager::hasRunOut() {
  const int state = getState();
  // A preview that is not yet unlocked does not run out, even when its end has passed.
  return (state == PARALLEL_PLAYING || state == PARALLEL_PREVIEW_UNLOCKED) && getTimerRemainingSeconds() == 0;
}

void ParallelManager::setParallelTimer(const std::string& end) {
  store::set(key::parallelTimer, end);
  // Earlier ends belong to the phase before and must not be revived in the new one.
  store::remove(key::parallelTimerBefore);
}

// An end that lies further away than the phase can last was set by another clock: either that one was ahead, or this
// one is wrong for a moment. So the phase gets a new end and keeps the old ones, which count again when the clock comes
// back to them.
long long ParallelManager::getTimerRemainingSeconds() {
  constexpr size_t mostEnds = 10;
  const long long longest = lengthOf(getState());
  if (longest == 0) return 0;

  auto& shop = *ShopManager::getSingleton();
  const auto secondsTo = [&](const std::string& end) { return shop.getRemainingSecondsFromToday(end); };
  // The current end comes first, then the earlier ones. A missing entry becomes 0, an end long
  // past.
  auto ends = splitWords(store::get(key::parallelTimer, "0") + " " + store::get(key::parallelTimerBefore, "0"));
  const auto valid = std::ranges::find_if(
      ends, [=](long long left) { return left > 0 && left <= longest; }, secondsTo);
  if (valid == ends.begin()) return secondsTo(ends.front());
  if (valid != ends.end()) {
    // Moves the end that fits to the front and keeps the order of the rest: A B C with C fitting
    // becomes C A B.
    std::rotate(ends.begin(), valid, valid + 1);
  } else {
    // The current end counts as reached if it passed no longer ago than one phase length. One that
    // passed longer ago is doubted as long as another end still lies ahead.
    const bool hasJustPassed = secondsTo(ends.front()) == 0 && toLong(ends.front()) >= game_clock::now() - longest;
    const bool allHavePassed = std::ranges::none_of(
        ends, [](long long left) { return left > 0; }, secondsTo);
    if (hasJustPassed || allHavePassed) return 0;
    // While there is room the new end gets a place of its own. With ten ends it replaces the
    // current one, and the nine earlier ones stay. If a playing phase of 259200 seconds shows 13
    // days left, the new end lies three days from now and the far one is kept behind it.
    if (ends.size() < mostEnds) ends.insert(ends.begin(), "");
    ends.front() = shop.addXSecondsToToday(longest);
  }
  store::Together together;
  setParallelTimer(ends.front());
  // Must follow setParallelTimer(), which removes this list.
  store::set(key::parallelTimerBefore, joinWords({ends.begin() + 1, ends.end()}));
  return secondsTo(ends.front());
}

bool ParallelManager::prizeWaits() {
  return getState() == PARALLEL_PLAYING && (isCompleted() || event_floors::prizeDue());
}

bool ParallelManager::isOver() { return hasRunOut() && !prizeWaits(); }

bool ParallelManager::isWorthPlaying() {
  if (!isParallel || !hasRunOut()) return true;
  // After the end only a first win can still bring a prize, so a replay of level 4 with progress
  // at 7 is not worth playing. Level 10 of 10 is, if it is the next to be won.
  if (currentLevel != progressLevel) return false;
  const bool endsFloor = event_floors::exist() && progressLevel % event_floors::levelsEach == 0;
  return endsFloor || progressLevel == getNumLvPerEvent(event);
}

void ParallelManager::setParallelEventNum(int number) {
  event = number;
  store::set(key::parallelEventNum, number);
  store::flush();
}

int ParallelManager::getNumLvPerEvent(int number) { return rowOf(number) ? parallelLevelsPerEvent[number - 1] : 0; }

void ParallelManager::setParallelProgressLevel(int level) {
  if (!SharedGameData::validateLevel(level)) return;
  // Winning the last level moves this one past the end: 11 in an event of 10 levels is what
  // isCompleted() looks for.
  progressLevel = level;
  store::set(key::parallelProgressLevel, level);
  store::flush();
}

void ParallelManager::setParallelCurrentLevel(int level) {
  if (!SharedGameData::validateLevel(level)) return;
  currentLevel = level;
  store::set(key::parallelCurrentLevel, level);
  store::flush();
  // An event that ends beside the main map must not take the place of the level that is about to be played there.
  if (isParallel) SharedGameData::getSingleton()->resetAndInitMeta(getParallelCurrentLevelOffset());
}

int ParallelManager::getParallelCurrentLevelOffset() { return eventLevel(event, currentLevel); }

int ParallelManager::getParallelScoreLevel(int level) {
  return level >= 1 && level <= int(scores.size()) ? scores[size_t(level - 1)] : 0;
}

void ParallelManager::setParallelScoreLevel(int level, int score) {
  // A score that is not higher is dropped: after 500, a 400 changes nothing. Keys count from 0, so
  // level 1 is stored under number 0.
  if (level < 1 || level > int(scores.size()) || score <= getParallelScoreLevel(level)) return;
  scores[size_t(level - 1)] = score;
  store::set(key::numbered(key::parallelScores, level - 1), score);
  store::flush();
}

int ParallelManager::counter(const Counters& counters, int index) {
  return index >= 0 && index < int(counters.size()) ? counters[size_t(index)] : 0;
}

void ParallelManager::setCounter(Counters& counters, const char* key, int index, int value) {
  if (index < 0 || index >= int(counters.size())) return;
  // Stored as given, even if lower; unlike with the scores, keeping the highest value is up to the
  // caller.
  counters[size_t(index)] = value;
  store::set(key::numbered(key, index), value);
  store::flush();
}

void ParallelManager::setFireworksCounter(int index, int value) {
  setCounter(fireworksCounters, key::fireworksCounters, index, value);
}

void ParallelManager::setMoonCounter(int index, int value) {
  setCounter(moonCounters, key::moonCounters, index, value);
}

void ParallelManager::getFireworksObjectivesValues(int floor, int* first, int* second) {
  objectives(floor, first, second);
}

void ParallelManager::getMoonObjectivesValues(int floor, int* first, int* second) { objectives(floor, first, second); }

void ParallelManager::setTutorialMoves(bool on) {
  tutorialMoves = on;
  store::set(key::isTutorialMoves, on);
  store::flush();
}

std::string ParallelManager::getSpriteNamePerEvent(int kind) {
  // Read once, so that the check and the lookup use the same number.
  const int number = event;
  return rowOf(number) && kind >= 1 && kind <= 4 ? pictures[number - 1][kind - 1] : "empty.png";
}

std::string ParallelManager::getTextNamePerEvent(int kind) {
  auto* row = rowOf(event);
  if (!row || kind < 1 || kind > 2) return "empty.png";
  return above::localisedText(kind == 1 ? row->title : row->congratulation);
}

std::string ParallelManager::getQuestNamePerEventWithNum(int number) {
  auto* row = rowOf(number);
  // Quest numbers differ from event numbers up to 5: event 1 is quest2 and event 5 is quest1. From
  // 6 on they agree.
  return row ? row->quest : "quest2";
}
