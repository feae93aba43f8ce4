/*
 * Keeps the books of a career: each audit reads items, scores, levels and event figures into named
 * numbers and compares them with those of the audit before. As a rule a number may fall only as
 * far as a cause allows, and causes are laid down before the tap that uses them up. A rise that
 * earns a prize, such as the score on a chest's level, must bring that prize with it. The new
 * figures then become the basis of the next audit, while auditRestart() demands that nothing
 * differs and leaves the basis as it is.
 */
#include "host/career_ledger.h"

#include <climits>
#include <numeric>
#include <utility>

#include "board/hud/boosters.h"
#include "core/words.h"
#include "economy/chest_prizes.h"
#include "economy/daily_calendar.h"
#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "host/session.h"
#include "map/map_layer.h"
#include "platform/achievements.h"
#include "platform/tickets.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;
using std::to_string;

namespace {

constexpr int leastEventGems = 20;

SharedGameData& game() { return *SharedGameData::getSingleton(); }

std::string itemEntry(int itemType) { return BoosterManager::getSingleton()->NameOfBoosterEngish(itemType); }
std::string sideEntry(int level) { return "score of side level " + to_string(level); }

void readItems(Ledger::Entries& entries) {
  BoosterManager& inventory = *BoosterManager::getSingleton();
  auto read = [&](int item) { entries[itemEntry(item)] = toInt(inventory.NumOfBooster(item)); };
  entries[itemEntry(ITEM_GEMS)] = inventory.gems;
  for (int item : {ITEM_STRIPE, ITEM_BOMB, ITEM_COLORBOMB}) read(item);
  for (const BarBooster& booster : barBoosters()) read(booster.item);
  // In whole minutes, as prizes of unlimited lives are counted. This is the moment at which they
  // end, not the time left, so it does not fall as the clock runs.
  entries[itemEntry(ITEM_UNLIMITED_LIVES)] = int(toLong(store::get(key::livesUnDate, "0")) / 60);
}

void readLevels(Ledger::Entries& entries) {
  DatabaseHelper& database = *DatabaseHelper::getSingleton();
  entries["open levels"] = game().getProgressLevel() - TicketManager::getSingleton()->isTicketMode();
  int level = 0;
  for (int score : database.GetScoresFromDb()) entries["score of level " + to_string(++level)] = score;
  // Set to 0 first: the entries start as a copy of the last ones, so a score that has gone from
  // the database would otherwise seem to be there still.
  for (int side : SharedGameData::sideLevels()) entries[sideEntry(side)] = 0;
  for (const auto& [side, score] : database.getAllBalloonsScores()) entries[sideEntry(toInt(side))] = toInt(score);
  if (MapLayer* map = MapLayer::onScreen(); map && !map->inEventWorld())
    entries["stars"] = std::reduce(game().starsPerLevel.begin(), game().starsPerLevel.end());
}

void readEvent(Ledger::Entries& entries) {
  ParallelManager& events = *ParallelManager::getSingleton();
  // The names here begin with "event", by which auditPrizes() finds them when an event ends.
  entries["event"] = events.getParallelEventNum();
  entries["event progress"] = events.getParallelProgressLevel();
  entries["event floor"] = store::get(key::fireworkFloor, 1);
  for (int level = 1; level <= event_floors::count * event_floors::levelsEach + 1; ++level) {
    entries["event score " + to_string(level)] = events.getParallelScoreLevel(level);
    entries["event gifts " + to_string(level)] = event_floors::collected(level);
  }
}

// What cannot be read on this screen stays as it was.
Ledger::Entries read(Ledger::Entries entries) {
  readItems(entries);
  readLevels(entries);
  readEvent(entries);
  entries["achievements"] = GamecenterManager::getSingleton()->getClaimedAchievementsCount();
  const std::string lastGift = DailyCalendar::getSavedDate();
  // Turns the date into a number that does not depend on today: 9000 days minus 2 is 8998, and
  // tomorrow 9001 minus 3 is 8998 again.
  entries["day of the last gift"] = SharedGameData::daysSince("1-1-2000") - SharedGameData::daysSince(lastGift);
  return entries;
}

[[noreturn]] void complain(const std::string& entry, int before, int now, const std::string& when) {
  throw StepError("\"" + entry + "\" went from " + to_string(before) + " to " + to_string(now) + " " + when);
}

}  // namespace

void Ledger::audit() {
  const Entries now = read(last);
  // Comes before the search for falls, because the end of an event lays down causes for the
  // entries that may drop with it.
  if (!last.empty()) auditPrizes(now);
  for (const auto& [entry, before] : last) {
    const int fall = before - now.at(entry);
    if (fall <= 0) continue;
    // The time of unlimited lives is wiped when it is over.
    if (entry == itemEntry(ITEM_UNLIMITED_LIVES) && before <= SharedGameData::getCurrentTime() / 60) continue;
    // A cause is good for one fall and is used up by it: after maySpend() with 9, a fall of 9 or
    // less passes and one of 10 throws.
    if (fall > std::exchange(causes[entry], 0)) complain(entry, before, now.at(entry), "without a cause");
  }
  last = now;
}

void Ledger::auditRestart() {
  for (const auto& [entry, now] : read(last))
    if (now != last[entry]) complain(entry, last[entry], now, "at a restart");
}

// Replaces an earlier count and does not add to it, so two purchases of one item need an audit
// between them.
void Ledger::maySpend(int itemType, int count) { causes[itemEntry(itemType)] = count; }

// A chest can have several side levels, and INT_MAX lets the score of each of them fall by any
// amount.
void Ledger::mayLoseChestOf(int sideLevel) {
  for (int side : SharedGameData::sideLevels())
    if (chestOf(side) == chestOf(sideLevel)) causes[sideEntry(side)] = INT_MAX;
}

void Ledger::auditPrizes(const Entries& now) {
  auto change = [&](const std::string& entry) { return now.at(entry) - last[entry]; };
  // Asks for at least the count, since other gains may come in the same step; promised prizes are
  // compared exactly.
  auto requirePaid = [&](int item, int count, const std::string& prize) {
    const std::string entry = itemEntry(item);
    if (change(entry) < count) complain(entry, last[entry], now.at(entry), "with " + prize);
  };

  for (const auto& [entry, count] : std::exchange(promised, {}))
    if (change(entry) != count) complain(entry, last[entry], now.at(entry), "with a prize of " + to_string(count));

  for (int holder : SharedGameData::sideLevels()) {
    if (change(sideEntry(holder)) <= 0 || !game().getIsLevelHiden(holder)) continue;
    for (const auto& [word, count] : game().getLevelRewards(holder))
      requirePaid(chestPrizeNamed(word).value(), toInt(count), "the prize of chest " + to_string(holder));
    ++chests;
  }
  if (change("event")) {
    requirePaid(ITEM_GEMS, leastEventGems, "the end of an event");
    // The old value is enough of a cause to let an entry drop to 0: a score of 3000 may fall by
    // 3000.
    for (const auto& [entry, before] : last)
      if (entry.starts_with("event")) causes[entry] = before;
    ++events;
  }
  if (change("day of the last gift") > 0 && DailyCalendar::getIsClaimed()) {
    // The state counts from 1 and already stands at the claimed gift: state 3 is entry 2 of the
    // plan.
    const auto gift = DailyCalendar::plan().at(DailyCalendar::getDailyState() - 1);
    requirePaid(gift.type, gift.amount, "the daily gift");
    ++gifts;
  }
  if (change("achievements") > 0) {
    requirePaid(ITEM_GEMS, 1, "an achievement");
    ++achievements;
  }
}
