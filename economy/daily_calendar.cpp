/*
 * Gives one gift a day and remembers in the key-value store which day it is, whether its gift was
 * claimed and when the last claim was. followDate compares the saved date with today and moves the
 * day on, and claim then gives that day's gift. claim does not look at the claimed flag or the
 * unlock level itself, so its caller must. The gifts are read from the configuration at each use,
 * which is why a stored day is checked against the plan whenever it is read.
 */
#include "economy/daily_calendar.h"

#include <algorithm>

#include "core/words.h"
#include "economy/inventory.h"
#include "economy/item_type.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int lastDay = 5;      // however long the plan is
// The amount comes from the configuration, so readPlan bounds it: 5000 lives become 100, and a
// negative amount becomes 0.
constexpr int mostLives = 100;  // each is a message in the mailbox

// "3_1_1$4_1_2": for each gift its item, its amount and a day that nothing reads. Without a third number for each the
// plan is empty.
std::vector<DailyCalendar::Gift> readPlan(std::string text) {
  // With one separator left, the text splits into a single row of numbers: "3_1_1$4_1_2" gives
  // six, and from them the gifts {3, 1} and {4, 1}.
  std::ranges::replace(text, '$', '_');
  const auto numbers = splitWords(text, "_");
  std::vector<DailyCalendar::Gift> gifts;
  if (numbers.size() % 3 != 0) return gifts;
  for (size_t at = 0; at < numbers.size(); at += 3) {
    const int type = toInt(numbers[at]), amount = toInt(numbers[at + 1]);
    gifts.push_back({type, type == ITEM_EXTRA_LIFE ? std::clamp(amount, 0, mostLives) : amount});
  }
  return gifts;
}

// The two values belong together. If only the new day were stored, the flag would still say
// claimed, and followDate would move on once more.
void beginDay(int day) {
  store::Together together;
  DailyCalendar::setDailyState(day);
  DailyCalendar::setIsClaimed(false);
}

// Gems go in as free ones, because addRemoveItem would count them as bought. Lives travel by
// mailbox.
void give(DailyCalendar::Gift gift) {
  auto& inventory = *BoosterManager::getSingleton();
  if (gift.type == ITEM_GEMS) return inventory.addFreeGems(gift.amount, "daily");
  if (gift.type == ITEM_EXTRA_LIFE) return SharedGameData::mailLivesFromMascot(gift.amount);
  inventory.addRemoveItem(gift.type, gift.amount, "daily");
}

}  // namespace

std::vector<DailyCalendar::Gift> DailyCalendar::plan() {
  auto& remote = *Configurations::getSingleton();
  const auto gifts = readPlan(remote.getValueFromJSON(CONF_DAILY_GIFTS));
  // A remote plan that yields no gifts is replaced by the built-in one.
  return gifts.empty() ? readPlan(remote.builtInValue(CONF_DAILY_GIFTS)) : gifts;
}

int DailyCalendar::unlockLevel() { return Configurations::getSingleton()->intValue(CONF_DAILY_LEVEL); }
bool DailyCalendar::isUnlocked() { return SharedGameData::getSingleton()->getProgressLevel() >= unlockLevel(); }

int DailyCalendar::getDailyState() {
  const int day = store::get(key::dailyState, 1);
  // A stored day outside the plan reads as 1: day 5 with a plan of three gifts, for instance. This
  // keeps the index in claim within range.
  return day >= 1 && day <= int(plan().size()) ? day : 1;
}

void DailyCalendar::setDailyState(int day) {
  store::set(key::dailyState, day);
  store::flush();
}

bool DailyCalendar::getIsClaimed() { return store::get(key::isPriceClaimed, false); }

void DailyCalendar::setIsClaimed(bool claimed) {
  store::set(key::isPriceClaimed, claimed);
  store::flush();
}

std::string DailyCalendar::getSavedDate() { return store::get(key::savedServerTime, "0-0-0000"); }

void DailyCalendar::setSavedDate(const std::string& date) {
  store::set(key::savedServerTime, date);
  store::flush();
}

// Can be called repeatedly on one day. If day 2 was claimed yesterday, the gap is 1, day 3 begins
// unclaimed and the result is true; a second call finds nothing claimed and returns false. The
// saved date stays that of the last claim, so leaving day 3 unclaimed until the gap is 2 leads
// back to day 1.
bool DailyCalendar::followDate() {
  const int gap = SharedGameData::daysSince(getSavedDate()), day = getDailyState();
  const bool claimed = getIsClaimed();
  if (gap >= 2 && (claimed || day != 1)) {
    beginDay(1);
  } else if (gap != 0 && gap < 2 && claimed) {
    // The day after, or a clock that was ahead and is corrected: that gives a gift rather than let the player wait.
    beginDay(day == lastDay ? 1 : day + 1);
  } else {
    return false;
  }
  return true;
}

void DailyCalendar::claim() {
  store::Together together;
  const int day = getDailyState();
  const Gift gift = plan()[day - 1];
  // From this date on, the gap is 0 for the rest of the day, so followDate leaves the claimed day
  // in place.
  setSavedDate(SharedGameData::getCurrentDate());
  give(gift);
  above::sendEvent("Daily_Reward", {{"Variation", "1"},
                                    {"Day", std::to_string(day)},
                                    {"Reward_Type", convertTypeToString(gift.type)},
                                    {"Amount", std::to_string(gift.amount)},
                                    {"Installation_Date", store::get(key::installTimestamp, "")},
                                    {"Progress", std::to_string(SharedGameData::getSingleton()->getProgressLevel())}});
  setIsClaimed(true);
}

std::string DailyCalendar::convertTypeToString(int type) {
  constexpr std::pair<ItemType, const char*> names[] = {{ITEM_GEMS, "Gems"},
                                                        {ITEM_STRIPE, "Prebooster_1"},
                                                        {ITEM_BOMB, "Prebooster_2"},
                                                        {ITEM_COLORBOMB, "Prebooster_3"},
                                                        {ITEM_MINEBUG, "Booster_1"}};
  for (const auto& [item, name] : names) {
    if (item == type) return name;
  }
  // Items outside the table, such as extra lives, are reported with an empty type.
  return "";
}
