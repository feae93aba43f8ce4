// The player's inventory: gems, boosters, which of them are unlocked and chosen, and what every item is called and
// costs. Gems and boosters are stored before a change returns. Changes may come from any thread.
#pragma once

#include <mutex>
#include <string>

#include "core/shared.h"
#include "core/singleton.h"
#include "economy/item_type.h"
#include "stage/sprite.h"

// Of each ItemType from ITEM_STRIPE to ITEM_COLUMN; those with 0 are no boosters.
constexpr int boosterUnlockLevels[] = {4, 7, 18, 0, 0, 0, 0, 10, 26, 13, 16, 23, 20};

class BoosterManager : public Singleton<BoosterManager> {
 public:
  void init();

  // The reason is told to analytics. Who spends compares the price with the gems first.
  void addRemoveItem(int itemType, int delta, const char* reason);
  void addFreeGems(int n, const char* reason);
  void saveToLocalDatabase();
  void retrieveFromLocalDatabase();

  bool isBoosterSelected(int itemType);  // for the next level
  void setIsBoosterSelected(int itemType, bool on);

  void resetPowerUpsLockFlags();
  void setPowerUpsLockFlags(int level);  // unlocks what this level unlocks
  void setBoosterFlags(int level);       // only those chosen before a level
  bool isPowerUpUnLocked(int itemType, int = 0);
  static bool isLearnt(int itemType);  // the player is past the level that unlocks it
  static constexpr int levelToUnlockBooster(int itemType) {
    return itemType >= ITEM_STRIPE && itemType <= ITEM_COLUMN ? boosterUnlockLevels[itemType - ITEM_STRIPE] : 0;
  }

  std::string NameOfBoosterEngish(int itemType);
  std::string NameOfBooster(int itemType);
  std::string DescriptionOfBooster(int itemType);
  std::string NumOfBooster(int itemType);
  int priceOfBooster(int itemType);  // gems
  int quantityBuyingBuster(int itemType);

  // New sprites without a parent (app/kit/booster_icons.cpp). Child 12 is the second part of an icon that has one.
  stage::Sprite* SpriteIconOfBooster(int itemType);
  stage::Sprite* SpriteIconOfBoosterDisable(int itemType);

  Shared<int> gems = 0;  // the free ones included
  Shared<int> stripeCount = 0, bombCount = 0, colorbombCount = 0;
  bool stripeSelected = false, bombSelected = false, colorbombSelected = false;
  Shared<int> minebugCount = 0, kindCount = 0, undoCount = 0, rowCount = 0, grappleCount = 0, columnCount = 0;
  Shared<int> freeGems = 0;  // given, not bought; spent first

  int currentItemType = 0;  // being bought, used or offered
  int purchaseOrigin = ITEM_NONE;
  bool spinAgainGranted = false;  // the next wheel is free
  int gameOverCount = 0;          // in the running level
  bool gemStoreDetour = false;    // the gem store opened because gems were short
  int extraGiftsPrice = 0;

 private:
  void changeGems(int delta, const char* reason);

  std::mutex guard;  // over a change of counts and its storing
};
