/*
 * Checks what BoosterManager says and keeps about gems and boosters: amounts, names, prices and
 * unlock levels. A test changes something through addRemoveItem, addFreeGems or the lock flags,
 * then reads it back from the manager, from the store or, after relaunch(), from a manager that
 * has loaded the stored values. Amounts run on inside a test, so an expected number includes the
 * steps before it.
 */
#include "tests/economy/economy.h"
#include "tests/state/outside.h"

using namespace stage;

namespace {

struct Inventory : Economy {};

TEST_F(Inventory, StartsWithTwentyGems) {
  EXPECT_EQ(inventory().gems, 20);
  EXPECT_EQ(store::get(key::gems, 0), 20);
  EXPECT_FALSE(store::get(key::isRowUnlocked, true));
  inventory().addRemoveItem(ITEM_GEMS, -5, "playon");
  relaunch();
  EXPECT_EQ(inventory().gems, 15);
}

// Two halves of an interrupted first launch. With no stored gems the 20 are given again; with 2620
// stored, the loss of CreateAppData alone must not set them back to 20.
TEST_F(Inventory, TheFirstGemsComeWhenThereAreNoneStored) {
  store::remove(key::gems);  // killed during the first launch
  store::flush();
  relaunch();
  EXPECT_EQ(inventory().gems, 20);
  inventory().addFreeGems(2600, "test");
  store::remove(key::CreateAppData);
  store::flush();
  endProcess();
  EXPECT_EQ(inventory().gems, 2620);
}

// The 20 gems at the start are not free ones. Adding 10 free gives 30; spending 4 leaves 26, of
// which 6 are free; buying 8 gives 34 with the free ones still at 6; spending 30 leaves 4 and
// takes the free ones to 0, not below. Only the 8 that were paid for enter totalGemsBought.
TEST_F(Inventory, FreeGemsAreSpentFirst) {
  const UnsentReports reports;
  inventory().addFreeGems(10, "daily");
  inventory().addRemoveItem(ITEM_GEMS, -4, "playon");
  EXPECT_EQ(inventory().freeGems, 6);
  inventory().addRemoveItem(ITEM_GEMS, 8, "payment");
  inventory().addRemoveItem(ITEM_GEMS, -30, "booster_buy");
  EXPECT_EQ(inventory().gems, 4);
  EXPECT_EQ(inventory().freeGems, 0);
  EXPECT_EQ(store::get(key::totalGemsBought, 0), 8);
  EXPECT_TRUE(game().hasBoughtThisSession);
  EXPECT_EQ(
      reports.events("Coins"),
      (Texts{"Coins_Got Level=1 Objects_Left=0 Times_Played=0 Amount=10 Reason=daily Days=0 Patch= Build_Number=102",
             "Coins_Used Level=1 Amount=-4 Patch= Reason=playon Build_Number=102",
             "Coins_Got Level=1 Objects_Left=0 Times_Played=0 Amount=8 Reason=payment Days=0 Patch= Build_Number=102",
             "Coins_Used Level=1 Amount=-30 Patch= Reason=booster_buy Build_Number=102"}));
}

// An unlock level of 0 marks what is not a booster, and NumOfBooster answers such items with an
// empty text even after two were added. The row with -1 stands for an unknown item, which gets the
// fallback values.
TEST_F(Inventory, KnowsEveryItem) {
  struct {
    int item;
    const char *english, *german, *description;
    int price, pack, level;
  } cases[] = {
      {ITEM_STRIPE, "Striped Gift Combo", "Streifengeschenk-Kombo", "Starte das Level\nmit 2 Streifengeschenken!", 25,
       3, 4},
      {ITEM_BOMB, "Gift Bomb Combo", "Geschenkbomben-Kombo", "Starte das Level\nmit 2 Geschenkbomben!", 35, 3, 7},
      {ITEM_COLORBOMB, "Color Gift Combo", "Farbgeschenk-Kombo", "Starte das Level\nmit 2 Farbgeschenken!", 40, 3, 18},
      {ITEM_MINEBUG, "Hammer", "Hammer", "Entferne ein Objekt\nvom Spielfeld!", 40, 3, 10},
      {ITEM_KIND, "Color Bucket", "Farbeimer", "Entferne alle Objekte\neiner Farbe!", 100, 3, 26},
      {ITEM_UNDO, "Undo", "Rückgängig", "Nimm den letzten Zug zurück!", 40, 3, 13},
      {ITEM_ROW, "Row Cleaner", "Reihenfeger", "Entferne alle Objekte\neiner Reihe!", 60, 3, 16},
      {ITEM_GRAPPLE, "Glove", "Handschuh", "Vertausche 2 Objekte!", 120, 3, 23},
      {ITEM_COLUMN, "Column Cleaner", "Spaltenfeger", "Entferne alle Objekte\neiner Spalte!", 80, 3, 20},
      {ITEM_GEMS, "Gems", "Gems", "Help you pass a level", 10, 1, 0},
      {ITEM_UNLIMITED_LIVES, "Unlimited Lives", "Unbegrenzte Leben", "Help you pass a level", 60, 1, 0},
      {ITEM_CONTINUE_MOVES, "", "", "Help you pass a level", 20, 1, 0},
      {-1, "", "", "Help you pass a level", 10, 1, 0},
  };
  // The German names and descriptions depend on this setting, while NameOfBoosterEngish has to
  // ignore it.
  store::set(key::language, 2);
  for (auto& one : cases) {
    SCOPED_TRACE(one.item);
    EXPECT_EQ(inventory().NameOfBoosterEngish(one.item), one.english);
    EXPECT_EQ(inventory().NameOfBooster(one.item), one.german);
    EXPECT_EQ(inventory().DescriptionOfBooster(one.item), one.description);
    EXPECT_EQ(inventory().priceOfBooster(one.item), one.price);
    EXPECT_EQ(inventory().quantityBuyingBuster(one.item), one.pack);
    EXPECT_EQ(inventory().levelToUnlockBooster(one.item), one.level);
    inventory().addRemoveItem(one.item, 2, "spin");
    EXPECT_EQ(inventory().NumOfBooster(one.item), one.level ? "2" : "");
  }
  relaunch();
  for (auto& one : cases) EXPECT_EQ(inventory().NumOfBooster(one.item), one.level ? "2" : "");
}

// The pairs lie on both sides of a step: 31 still costs 40 and 32 costs 60, 61 still costs 60 and
// 62 costs 80. Continuing costs 20 in KnowsEveryItem, but 16 once gameOverCount is 2.
TEST_F(Inventory, SomePricesRise) {
  std::pair<int, int> worlds[] = {{31, 40}, {32, 60}, {61, 60}, {62, 80}};
  for (auto [progress, price] : worlds) {
    database().DeveloperMode(progress);
    EXPECT_EQ(inventory().priceOfBooster(ITEM_UNLOCK_EPISODE), price);
  }
  inventory().gameOverCount = 2;
  EXPECT_EQ(inventory().priceOfBooster(ITEM_CONTINUE_MOVES), 16);
}

TEST_F(Inventory, BoostersUnlockWithLevels) {
  // One digit for each item, in the order of this list, so the position in the text and not the
  // item number tells which one is open.
  auto open = [&] {
    std::string open;
    for (int item : {3, 4, 5, 10, 12, 13, 15, 14, 11, 1}) open += inventory().isPowerUpUnLocked(item) ? "1" : "0";
    return open;
  };
  inventory().setPowerUpsLockFlags(15);
  EXPECT_EQ(open(), "1101100000");
  // Level 30 is beyond the unlock levels of all boosters, yet this call opens only item 5 in
  // addition; items 13, 15, 14 and 11 stay closed.
  inventory().setBoosterFlags(30);
  EXPECT_EQ(open(), "1111100000");
  game().resetAllProgress(4);
  EXPECT_EQ(open(), "1000000000");
  // With these two flags gone, their items follow the progress again: item 11 is closed at 25 and
  // open at 26. The others keep their stored lock although 25 is past most of their levels.
  for (const char* flag : {key::isStripeUnlocked, key::isKindUnlocked}) store::remove(flag);
  database().DeveloperMode(25);
  EXPECT_EQ(open(), "1000000000");
  database().DeveloperMode(26);
  EXPECT_EQ(open(), "1000000010");
}

TEST_F(Inventory, TheGemStoreThanksForTheFirstPurchase) {
  PLAY("set IsGDPRShown true; restart; popup 20; until No ads after any purchase!");
  purchases().purchaseSuccesfull("GEMS01");
  EXPECT_TRUE(sight::shows("Purchase successful! Ads have been removed!"));
}

}  // namespace
