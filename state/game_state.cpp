// The player's levels and counters: loaded at the start, stored when they change.
#include <algorithm>
#include <cstdlib>

#include "core/words.h"
#include "stage/log.h"
#include "stage/store.h"
#include "stage/view.h"
#include "state/above.h"
#include "state/clock.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

struct StoredNumber {
  const char* key;
  int SharedGameData::*field;
};
constexpr StoredNumber storedNumbers[] = {
    {key::totalFailsWorld, &SharedGameData::totalFailsWorld},
    {key::totalFailsLevel, &SharedGameData::totalFailsLevel},
    {key::totalFailsLevelParallel, &SharedGameData::an_totalFailsLevelParallel},
    {key::emt, &SharedGameData::emt},
    {key::rtLD, &SharedGameData::rtLD},
    {key::CounterMatch, &SharedGameData::CounterMatch},
    {key::CounterMatch5, &SharedGameData::CounterMatch5},
    {key::CounterBlocks, &SharedGameData::CounterBlocks},
    {key::CounterBoss, &SharedGameData::CounterBoss},
    {key::CounterBoosters, &SharedGameData::CounterBoosters},
    {key::CounterStars, &SharedGameData::CounterStars},
    {key::CounterDaysInRow, &SharedGameData::CounterDaysInRow},
};

// No game counts further than this, and what is stored can still be added to.
constexpr int mostCounted = 1000000000;

int storedCount(const char* key) {
  int count = store::get(key, 0);
  return count >= -mostCounted && count <= mostCounted ? count : 0;
}

// Earlier versions stored the time at which the day was counted. What is no time lies long ago.
std::string lastDayPlayed() {
  constexpr long long year9999 = 253370764800;
  const std::string never = "0-0-0", day = store::get(key::dayPlayed, never);
  if (day.find('-') != day.npos) return day;
  const long long time = toLong(day);
  return time > 0 && time < year9999 ? SharedGameData::getDate(time) : never;
}

}  // namespace

void SharedGameData::init() {
  bool firstRun = isFirstRun();
  dailyOfferPending = achievementsOfferPending = true;
  chestUnlock = store::get(key::chestUnlock, false);
  srand48(game_clock::now());
  tipIndexIn = int(lrand48() % 100) + 1;
  tipIndexOut = int(lrand48() % 100) + 1;
  anHasSendUnique = store::get(key::hasSendUnique, false);
  retrieveFromUserDefaults();
  setcurrentLevel(getProgressLevel());
  if (!firstRun) return;

  totalFailsWorld = totalFailsLevel = an_totalFailsLevelParallel = 0;
  SingletonRegistry::afterCreation([] { above::sendEvent("New_Install"); });
  isSinglePatchExist(1);
  levelExitFlags = {};
  notificationAskLevel = Configurations::getSingleton()->intValue(CONF_NOTIFICATION_LEVEL);
  savePersistantOnUserDefaults();
}

void SharedGameData::retrieveFromUserDefaults() {
  auto& remote = *Configurations::getSingleton();
  rateAskLevel = store::get(key::rateAskLevel, remote.intValue(CONF_RATE_AT));
  notificationAskLevel = store::get(key::notificationAskLevel, remote.intValue(CONF_NOTIFICATION_LEVEL));
  isRatedAlgoStart = store::get(key::isRatedAlgoStart, false);
  for (const auto& number : storedNumbers) this->*number.field = storedCount(number.key);
  store::flush();
}

void SharedGameData::savePersistantOnUserDefaults() {
  // For the Java side, and for the day on which the database is lost.
  if (const int progress = getProgressLevel(); progress > 0) store::set(key::progressLevel, progress);
  store::set(key::rateAskLevel, rateAskLevel);
  store::set(key::notificationAskLevel, notificationAskLevel);
  store::set(key::isRatedAlgoStart, isRatedAlgoStart);
  for (const auto& number : storedNumbers) store::set(number.key, this->*number.field);
  store::flush();
}

void SharedGameData::setcurrentLevel(int level) {
  // An empty board would be won at once. Who has won the catalogue's last level stays on it.
  if (!validateLevel(level) || !hasDefinition(level)) {
    level = getProgressLevel();
    while (level > 1 && !hasDefinition(level)) --level;
  }
  currentLevel = level;
  resetAndInitMeta(level);
}

int SharedGameData::getCurrentLevel() {
  if (above::getIsParallel()) return above::getParallelCurrentLevelOffset();
  if (!validateLevel(currentLevel)) {
    currentLevel = getProgressLevel();
    if (onStageThread()) savePersistantOnUserDefaults();  // the counters are not for Java threads to read
  }
  return currentLevel;
}

int SharedGameData::getBestScore(int level) {
  if (above::getIsParallel()) return above::getParallelScoreLevel(numberInWorld(level));
  return DatabaseHelper::getSingleton()->SelectScoreFromUserDataForXLevel(level);
}

int SharedGameData::getProgressLevel() { return DatabaseHelper::getSingleton()->countLevels(); }

bool SharedGameData::isOnNewestLevel() {
  const bool inEvent = above::getIsParallel();
  return getCurrentLevel() ==
         (inEvent ? eventLevel(above::getParallelEventNum(), above::getParallelProgressLevel()) : getProgressLevel());
}

int SharedGameData::getFailCounter() { return above::getIsParallel() ? an_totalFailsLevelParallel : totalFailsLevel; }

void SharedGameData::countFail() {
  auto count = [](int& fails) { fails += fails >= 0; };
  if (above::getIsParallel()) return count(an_totalFailsLevelParallel);
  count(totalFailsLevel);
  count(totalFailsWorld);
}

void SharedGameData::increaseCounterPlay() {
  store::set(key::counterPlay, storedCount(key::counterPlay) + 1);
  store::flush();
}

// Counts the days in a row on which the game was played, by the calendar, and no date twice. A clock that is wrong for
// a while has rows of its own, so the last rows are kept, and the longest that can go on does.
void SharedGameData::checkPlayDate() {
  constexpr size_t mostRows = 10;
  const std::string last = lastDayPlayed();
  const int gap = daysSince(last);
  if (gap <= 0 && gap > -CounterDaysInRow) return;  // a day of this row

  int longest = 0;
  std::vector<std::string> others;
  const std::string rows = std::to_string(CounterDaysInRow) + ":" + last + " " + store::get(key::rowsOfDays, "");
  for (const std::string& row : splitWords(rows)) {
    const int length = std::clamp(toInt(row), 0, mostCounted - 1), since = daysSince(row.substr(row.find(':') + 1));
    if (length == 0) continue;
    if (since == 0 || since == 1) {
      longest = std::max(longest, length + since);
    } else if (others.size() < mostRows) {
      others.push_back(row);
    }
  }
  if (longest == 0) longest = gap > 0 ? 1 : std::max(1, CounterDaysInRow);
  CounterDaysInRow = longest;
  store::set(key::rowsOfDays, joinWords(others));
  store::set(key::dayPlayed, getCurrentDate());
  savePersistantOnUserDefaults();
  above::updateLevelAchievment(getProgressLevel());
}

void SharedGameData::setChestUnlock(bool on) {
  if (on == chestUnlock) return;
  chestUnlock = on;
  store::set(key::chestUnlock, on);
  store::flush();
}

std::string SharedGameData::getBuildPatchVersion() {
  if (!buildPatchVersion.empty() && static_cast<unsigned char>(buildPatchVersion[0]) > 127) buildPatchVersion.clear();
  return buildPatchVersion;
}

void SharedGameData::resetMapFlags() { levelExitFlags.newLevelUnlocked = levelExitFlags.reopenBalloonChest = false; }

void SharedGameData::resetAllProgress(int level) {
  DatabaseHelper::getSingleton()->DeveloperMode(level);
  resetAllProgressReleaseMode(level);
  levelExitFlags = {};
  savePersistantOnUserDefaults();
  setcurrentLevel(level);
}

Size SharedGameData::getWinSize() { return view::size(); }
