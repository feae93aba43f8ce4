/*
 * Holds the player's gems and boosters in memory and in the key-value store. What sets one booster
 * apart is a row in a table, and loading, saving, naming, pricing and unlocking all go through
 * those rows. init must run first, to load the counts and give a new player the first gems. After
 * that, addFreeGems, changeGems and addRemoveItem change a count and save it under one lock, and
 * report to analytics once the lock is released.
 */
#include "economy/inventory.h"

#include <algorithm>
#include <climits>
#include <iterator>

#include "economy/above.h"
#include "stage/frame.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// What tells one booster from another, but for `boosterUnlockLevels`.
struct Booster {
  ItemType item;
  // A pointer to the member, so that one loop over the table can load or save the count of every
  // booster.
  Shared<int> BoosterManager::*count;
  // Saved counts and unlock flags are found by these keys; a changed key would lose what players
  // already have.
  const char *countKey, *unlockKey;
  configurationKeysIndex price, pack;
  TextId name, description;
  // Null for a booster that cannot be selected. setBoosterFlags also uses it to tell the
  // selectable ones from the rest.
  bool BoosterManager::*selected = nullptr;
};
// Rows are found by item, not by position, so their order is free, but each item may appear only
// once.
constexpr Booster boosters[] = {
    {ITEM_STRIPE, &BoosterManager::stripeCount, key::NumStripes, key::isStripeUnlocked, CONF_STRIPE_PRICE,
     CONF_STRIPE_NUM, text::stripedCombo, text::stripedComboDescription, &BoosterManager::stripeSelected},
    {ITEM_BOMB, &BoosterManager::bombCount, key::NumBombs, key::isBombUnlocked, CONF_BOMB_PRICE, CONF_BOMB_NUM,
     text::bombCombo, text::bombComboDescription, &BoosterManager::bombSelected},
    {ITEM_COLORBOMB, &BoosterManager::colorbombCount, key::NumColorBombs, key::isColorbombUnlocked,
     CONF_COLORBOMB_PRICE, CONF_COLORBOMB_NUM, text::colorCombo, text::colorComboDescription,
     &BoosterManager::colorbombSelected},
    {ITEM_MINEBUG, &BoosterManager::minebugCount, key::NumMinebug, key::isMineBugUnlocked, CONF_MINEBUG_PRICE,
     CONF_MINEBUG_NUM, text::hammer, text::hammerDescription},
    {ITEM_KIND, &BoosterManager::kindCount, key::NumKind, key::isKindUnlocked, CONF_KIND_PRICE, CONF_KIND_NUM,
     text::colorBucket, text::colorBucketDescription},
    {ITEM_UNDO, &BoosterManager::undoCount, key::NumUndo, key::isUndoUnlocked, CONF_UNDO_PRICE, CONF_UNDO_NUM,
     text::undo, text::undoDescription},
    {ITEM_ROW, &BoosterManager::rowCount, key::NumRow, key::isRowUnlocked, CONF_ROW_PRICE, CONF_ROW_NUM,
     text::rowCleaner, text::rowCleanerDescription},
    {ITEM_GRAPPLE, &BoosterManager::grappleCount, key::NumGrapple, key::isGrappleUnlocked, CONF_GRAPPLE_PRICE,
     CONF_GRAPPLE_NUM, text::glove, text::gloveDescription},
    {ITEM_COLUMN, &BoosterManager::columnCount, key::NumColumn, key::isColumnUnlocked, CONF_COLUMN_PRICE,
     CONF_COLUMN_NUM, text::columnCleaner, text::columnCleanerDescription},
};

// The other items that have a name: a text, or one that is the same in every language.
struct Name {
  ItemType item;
  const char* plain;
  // 0 means that there is no translated text, and `plain` is used instead.
  TextId text;
};
constexpr Name names[] = {
    {ITEM_NO_PRIZE, "loser", 0},
    {ITEM_GEMS, "Gems", 0},
    {ITEM_LIVES, "lives", 0},
    {ITEM_EXTRA_LIFE_SLOT, "", text::extraLifeSlot},
    {ITEM_UNLOCK_EPISODE, "Unlock Episode", 0},
    {ITEM_EXTRA_LIFE, "", text::extraLife},
    {ITEM_UNLIMITED_LIVES, "", text::unlimitedLives},
    {ITEM_EXTRA_MOVES, "", text::extraMoves},
    {ITEM_SPIN_AGAIN, "spin again", 0},
    {ITEM_PLUS3_STRIPE, "plus3 stripe", 0},
    {ITEM_PLUS3_BOMB, "plus3 bomb", 0},
    {ITEM_PLUS3_COLORBOMB, "plus3 colorbomb", 0},
    {ITEM_UNLOCK_EPISODE_PENDING, "Unlock Episode", 0},
};

constexpr int firstGems = 20;

// Gives null for an item without a row, so each caller has to check before it reads the result.
template <class Table>
auto* rowOf(const Table& table, int itemType) {
  auto* row = std::find_if(std::begin(table), std::end(table), [&](auto& row) { return row.item == itemType; });
  return row == std::end(table) ? nullptr : row;
}

// Adds in a wider type and then clamps, so a count stops at the limit instead of overflowing:
// INT_MAX plus 5 stays INT_MAX.
int sum(int a, int b) { return int(std::clamp<long long>((long long)a + b, INT_MIN, INT_MAX)); }

// The function passed in decides the language. Boosters are looked up first, then the other items,
// and an unknown item has an empty name.
std::string name(int itemType, std::string (*text)(int)) {
  if (auto* booster = rowOf(boosters, itemType)) return text(booster->name);
  auto* other = rowOf(names, itemType);
  if (!other) return "";
  return other->text ? text(other->text) : other->plain;
}

// Called from another thread, it posts itself with copies of both arguments and returns; the
// posted call then sends the event.
void reportGemsGot(int amount, const std::string& reason) {
  // The level belongs to the stage thread.
  if (!onStageThread()) return post([=] { reportGemsGot(amount, reason); });
  auto& game = *SharedGameData::getSingleton();
  above::sendEvent("Coins_Got", {{"Level", std::to_string(game.getCurrentLevel())},
                                 {"Objects_Left", std::to_string(above::getObjectsLeft())},
                                 {"Times_Played", std::to_string(game.totalFailsLevel)},
                                 {"Amount", std::to_string(amount)},
                                 {"Reason", reason},
                                 {"Days", std::to_string(above::getDaysFromInstall())},
                                 {"Patch", game.getBuildPatchVersion()}});
}

// Changes thread in the same way as reportGemsGot. The name is sent in English, so that one
// booster has one name in the analytics whatever language the player uses.
void reportBoosterGot(int itemType, int count, const std::string& reason) {
  if (!onStageThread()) return post([=] { reportBoosterGot(itemType, count, reason); });
  auto& game = *SharedGameData::getSingleton();
  above::sendEvent("Booster_Got", {{"Level", std::to_string(game.getCurrentLevel())},
                                   {"Name", BoosterManager::getSingleton()->NameOfBoosterEngish(itemType)},
                                   {"Count", std::to_string(count)},
                                   {"Reason", reason},
                                   {"Patch", game.getBuildPatchVersion()}});
}

}  // namespace

// The gem key marks a player who is already set up: once it is stored, init only loads.
void BoosterManager::init() {
  retrieveFromLocalDatabase();
  if (store::has(key::gems)) return;
  // A new player, or one whose settings have lost just that number.
  store::Together together;
  // With the free gems missing as well, this is a new player. One who has lost only the gem count
  // keeps the unlocked boosters.
  if (!store::has(key::FreeGems)) resetPowerUpsLockFlags();
  // No free gems on record gives 20, and 35 on record gives 35.
  gems = std::max(firstGems, freeGems.get());
  saveToLocalDatabase();
}

// Takes no lock itself: the methods that change a count call it while they hold the guard. It
// writes all the counts, not just the changed one.
void BoosterManager::saveToLocalDatabase() {
  store::set(key::gems, gems.get());
  store::set(key::FreeGems, freeGems.get());
  for (auto& booster : boosters) store::set(booster.countKey, (this->*booster.count).get());
  store::flush();
}

void BoosterManager::retrieveFromLocalDatabase() {
  gems = store::get(key::gems, 0);
  // A negative stored value is read as 0, in keeping with the methods below, which never let the
  // free gems fall under it.
  freeGems = std::max(0, store::get(key::FreeGems, 0));
  spinAgainGranted = store::get(key::spinAgainGranted, false);
  for (auto& booster : boosters) this->*booster.count = store::get(booster.countKey, 0);
}

// Free gems count in both numbers: 50 gems of which 20 are free become 80 and 50 after a gift of
// 30.
void BoosterManager::addFreeGems(int n, const char* reason) {
  {
    // Reading, adding and saving happen under one lock, so that a change from another thread
    // cannot be lost in between. The block ends before the report is made.
    std::lock_guard lock(guard);
    gems = sum(gems, n);
    freeGems = std::max(0, sum(freeGems, n));
    saveToLocalDatabase();
  }
  reportGemsGot(n, reason);
}

// A positive number of gems counts as a purchase here, so gifts of gems belong in addFreeGems. An
// item that is no booster changes no count, but a positive amount is still reported.
void BoosterManager::addRemoveItem(int itemType, int delta, const char* reason) {
  if (itemType == ITEM_GEMS) return changeGems(delta, reason);
  if (auto* booster = rowOf(boosters, itemType)) {
    std::lock_guard lock(guard);
    auto& count = this->*booster->count;
    count = sum(count, delta);
    saveToLocalDatabase();
  }
  if (delta > 0) reportBoosterGot(itemType, delta, reason);
}

// The sign decides the meaning: above zero is a purchase, anything else is spending.
void BoosterManager::changeGems(int delta, const char* reason) {
  const bool bought = delta > 0;
  {
    std::lock_guard lock(guard);
    if (bought) {
      store::set(key::totalGemsBought, sum(store::get(key::totalGemsBought, 0), delta));
    } else {
      // Spending uses up the free gems first: with 100 gems, 30 of them free, a delta of -50
      // leaves 50 gems and none free.
      freeGems = std::max(0, sum(freeGems, delta));
    }
    gems = sum(gems, delta);
    saveToLocalDatabase();
  }
  auto& game = *SharedGameData::getSingleton();
  if (bought) {
    game.hasBoughtThisSession = true;
    if (!store::get(key::isFirstTimeBuy, false)) above::thankInGemStore();
    return reportGemsGot(delta, reason);
  }
  // The amount goes out with its sign, so spending 50 is reported as -50.
  above::sendEvent("Coins_Used", {{"Level", std::to_string(game.getCurrentLevel())},
                                  {"Amount", std::to_string(delta)},
                                  {"Patch", game.getBuildPatchVersion()},
                                  {"Reason", reason},
                                  {"Objects_pos", game.filterdumpObject(game.dumpObjectText)}});
}

// False for an unknown item and for a booster that cannot be selected; setIsBoosterSelected
// ignores both.
bool BoosterManager::isBoosterSelected(int itemType) {
  auto* booster = rowOf(boosters, itemType);
  return booster && booster->selected && this->*booster->selected;
}

void BoosterManager::setIsBoosterSelected(int itemType, bool on) {
  auto* booster = rowOf(boosters, itemType);
  if (booster && booster->selected) this->*booster->selected = on;
}

// Stores an explicit false, which differs from a missing key: isPowerUpUnLocked goes by the
// progress only when nothing is stored.
void BoosterManager::resetPowerUpsLockFlags() {
  for (auto& booster : boosters) store::set(booster.unlockKey, false);
  store::flush();
}

// Only ever unlocks. A call with a lower level leaves earlier flags as they are.
void BoosterManager::setPowerUpsLockFlags(int level) {
  for (auto& booster : boosters) {
    if (levelToUnlockBooster(booster.item) <= level) store::set(booster.unlockKey, true);
  }
  store::flush();
}

// Does the same as setPowerUpsLockFlags, but only for the boosters that can be selected.
void BoosterManager::setBoosterFlags(int level) {
  for (auto& booster : boosters) {
    if (booster.selected && levelToUnlockBooster(booster.item) <= level) store::set(booster.unlockKey, true);
  }
  store::flush();
}

bool BoosterManager::isPowerUpUnLocked(int itemType, int) {
  auto* booster = rowOf(boosters, itemType);
  const int progress = SharedGameData::getSingleton()->getProgressLevel();
  // A stored flag wins over the progress, which serves just as the default. The second argument of
  // the method plays no part.
  return booster && store::get(booster->unlockKey, progress >= levelToUnlockBooster(itemType));
}

// Stricter than being unlocked: a booster for level 10 is open by default at progress 10, but
// counts as learnt only from 11.
bool BoosterManager::isLearnt(int itemType) {
  return SharedGameData::getSingleton()->getProgressLevel() > levelToUnlockBooster(itemType);
}

std::string BoosterManager::NameOfBoosterEngish(int itemType) { return name(itemType, above::englishText); }

std::string BoosterManager::NameOfBooster(int itemType) { return name(itemType, above::localisedText); }

std::string BoosterManager::DescriptionOfBooster(int itemType) {
  auto* booster = rowOf(boosters, itemType);
  return booster ? above::localisedText(booster->description) : "Help you pass a level";
}

std::string BoosterManager::NumOfBooster(int itemType) {
  auto* booster = rowOf(boosters, itemType);
  // An item without a row gives an empty text, not "0".
  return booster ? std::to_string((this->*booster->count).get()) : "";
}

int BoosterManager::priceOfBooster(int itemType) {
  auto price = [](configurationKeysIndex index) { return Configurations::getSingleton()->intValue(index); };
  if (auto* booster = rowOf(boosters, itemType)) return price(booster->price);
  switch (itemType) {
    case ITEM_LIVES:
      return price(CONF_FULL_LIVES_PRICE);
    case ITEM_EXTRA_LIFE_SLOT:
      return price(CONF_EXTRA_LIFE_SLOT_PRICE);
    case ITEM_CONTINUE_MOVES:
      // The first price holds while gameOverCount is 0 or 1, the second from 2 on.
      return price(gameOverCount < 2 ? CONF_CONTINUE_PRICE : CONF_CONTINUE_PRICE_2);
    case ITEM_UNLOCK_EPISODE: {
      const int progress = SharedGameData::getSingleton()->getProgressLevel();
      // Progress up to 31 takes the first price, 32 to 61 the second, and 62 and above the third.
      return price(progress <= 31   ? CONF_UNLOCK_WORLD_PRICE
                   : progress <= 61 ? CONF_UNLOCK_WORLD_PRICE_2
                                    : CONF_UNLOCK_WORLD_PRICE_3);
    }
    case ITEM_UNLIMITED_LIVES:
      return price(CONF_UNLIMITED_LIVES_PRICE);
    case ITEM_EXTRA_MOVES:
      return price(CONF_EXTRA_MOVES_PRICE);
    case ITEM_EXTRA_GIFTS:
      // The one price here that comes from a member instead of the configuration.
      return extraGiftsPrice;
    case ITEM_DAILY_SPIN:
      return price(CONF_SPIN_PRICE);
  }
  // The price of every item not handled above.
  return 10;
}

// Boosters are sold in packs whose size is configured; anything else is bought singly.
int BoosterManager::quantityBuyingBuster(int itemType) {
  auto* booster = rowOf(boosters, itemType);
  return booster ? Configurations::getSingleton()->intValue(booster->pack) : 1;
}
