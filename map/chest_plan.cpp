// Which chests stand on the map. A chest is there while one of its levels is unwon; after the last one its reward is
// given, once.
#include <algorithm>
#include <map>

#include "core/words.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/timed_items.h"
#include "map/map_layer.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// One chest gathered from its side levels. A rewardHolder of 0 means that no hidden level was
// found, and then no reward is given.
struct PlannedChest {
  int number = 0;
  std::vector<BalloonLvData> levels;  // those that are played
  int rewardHolder = 0;               // a hidden level; its score says that the reward was given
  int parent = 0;
  int type = CHEST_WOODEN;
};

// Each level is compared only with the chest begun last, so the levels of one chest must follow
// one another in sideLevels(). Otherwise the chest would be planned twice, each time with a part
// of its levels.
std::vector<PlannedChest> readPlan() {
  auto& game = *SharedGameData::getSingleton();
  std::vector<PlannedChest> plan;
  for (int level : SharedGameData::sideLevels()) {
    int number = chestOf(level);
    if (plan.empty() || plan.back().number != number) plan.emplace_back().number = number;
    PlannedChest& chest = plan.back();
    if (game.getIsLevelHiden(level)) {
      chest.rewardHolder = level;
    } else {
      chest.type = game.getChestType(level);
      chest.levels.push_back({level, game.checkIsHard(level), game.checkHasDepent(level)});
    }
    // The hidden level is asked too. If several levels name a parent, the last one counts.
    if (int parent = game.findParentdependLevel(level)) chest.parent = parent;
  }
  return plan;
}

// Gives every side level its row on the way.
std::map<int, int> readScores() {
  auto& database = *DatabaseHelper::getSingleton();
  std::map<int, int> scores;
  for (const auto& [level, score] : database.getAllBalloonsScores()) scores[toInt(level)] = toInt(score);
  std::vector<int> unknown;
  for (int level : SharedGameData::sideLevels()) {
    // try_emplace leaves a known score alone. Only a level without a row gets the 0 here and is
    // put on the list for the database.
    if (scores.try_emplace(level, 0).second) unknown.push_back(level);
  }
  if (!unknown.empty()) database.InsertBalloonLevels(unknown);
  return scores;
}

float belowParent(int chest) {
  // The search needs this list in ascending order. Chest 7 is in it and stands 105 below its
  // parent, chest 8 is not and stands 85 below.
  constexpr int lower[] = {3, 4, 5, 7, 9, 10, 12, 17, 19, 20, 22, 23, 24, 30};
  return std::ranges::binary_search(lower, chest) ? 105 : 85;
}

void giveUnlimitedLives(long long minutes) {
  auto& shop = *ShopManager::getSingleton();
  LivesCounter::getSingleton()->replenishAllLives();
  // The prize is added to the time still running: with 600 seconds left, a prize of 30 minutes
  // ends 600 + 1800 = 2400 seconds from now.
  store::set(key::livesUnDate, shop.addXSecondsToToday(shop.getUnlimitedLivesSecondsLeft() + minutes * 60));
  store::flush();
}

void givePrizes(int holder) {
  for (const auto& [name, quantity] : SharedGameData::getSingleton()->getLevelRewards(holder)) {
    logf("The power up is: %s and the quantity is %s", name.c_str(), quantity.c_str());
    // A name without a known item leaves this empty. Both tests below then fail, and the loop goes
    // on to the next prize.
    const auto item = chestPrizeNamed(name);
    if (item == ITEM_UNLIMITED_LIVES) {
      giveUnlimitedLives(toInt(quantity));
    } else if (item) {
      BoosterManager::getSingleton()->addRemoveItem(*item, toInt(quantity), "unknown");
    }
  }
  stage::log("The price was successfully collected");
}

// The prizes are in the settings, the mark in the database. A note beside the prizes stands for the mark until then.
std::string rewardNote(int holder) { return key::numbered(key::chestPrizeGiven, holder); }

// The settings are flushed first, then the mark is written, and the note goes only when both have
// succeeded. After a failure it stays, and initBalloonLevels tries again on a later map.
void markAsGiven(int holder) {
  if (store::flush() && DatabaseHelper::getSingleton()->UpdateBalloonUserDataScores(holder, 1, 0, 0))
    store::remove(rewardNote(holder));
}

void giveReward(int holder) {
  {
    // This scope closes before markAsGiven, so the note is already set beside the prizes when the
    // flush there comes.
    store::Together prizesAndNote;
    givePrizes(holder);
    store::set(rewardNote(holder), true);
  }
  markAsGiven(holder);
}

// A chest is found by its parent level, not by its own number. addChest and chestAt must both take
// the name from here.
std::string chestName(int parentLevel) { return "chest" + std::to_string(parentLevel); }

}  // namespace

void MapLayer::initBalloonLevels() {
  logStep("INIT BALLOON LEVELS");
  std::map<int, int> scores = readScores();
  for (const PlannedChest& chest : readPlan()) {
    // addChest has no parameter for the levels and reads them from this member, so it must be set
    // before the call.
    balloonLevels = chest.levels;
    // A score of 0 or less means unwon. readScores has given every side level an entry, so the
    // lookup finds one for each.
    if (std::ranges::any_of(chest.levels, [&](BalloonLvData side) { return scores[side.levelNumber] <= 0; })) {
      MapLevel* parent = levelButton(chest.parent);
      if (!parent) continue;
      addChest(0, {0, parent->position.y - belowParent(chest.number)}, chest.parent, ChestType(chest.type));
      MapChest* onMap = chestAt(chest.parent);
      // Balloons are numbered from one in the order of the levels: if the second of three is won,
      // place is 1 and balloon 2 goes.
      for (size_t place = 0; onMap && place < chest.levels.size(); ++place)
        if (scores[chest.levels[place].levelNumber] > 0) onMap->removeBalloon(int(place) + 1);
      parent->markChest(chest.type);
    } else if (chest.rewardHolder && !arrival.chestRewardPending) {
      const bool isNoted = store::has(rewardNote(chest.rewardHolder));
      // A note that is still there means the prizes were given but the mark was not confirmed.
      // Only the mark is repeated, never the prizes.
      if (isNoted) markAsGiven(chest.rewardHolder);
      if (isNoted || scores[chest.rewardHolder] >= 1) {
        stage::log("Price Already taken");
        continue;
      }
      lockTouch();
      // This also closes the branch for the chests that follow, so one map gives one reward at
      // most. Other finished chests wait for the next map.
      arrival.chestRewardPending = true;
      SharedGameData::getSingleton()->setcurrentLevel(chest.rewardHolder);
      giveReward(chest.rewardHolder);
    }
  }
}

void MapLayer::addChest(int offsetY, Vec2 position, int parentLevel, ChestType type) {
  MapChest* chest = MapChest::create(type, balloonLevels);
  if (!chest) return;
  chest->position = position + Vec2{0, float(offsetY)};
  chest->passOpacity = true;
  levelsLayer->add(chest, -1, chestName(parentLevel));
}

MapChest* MapLayer::chestAt(int parentLevel) const { return levelsLayer->child<MapChest>(chestName(parentLevel)); }
