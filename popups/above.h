// What the popups call of the two screens under them, besides what the game state and the economy do.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "economy/above.h"
#include "stage/node.h"
#include "state/above.h"

// What stands beside a level's button on the map.
struct LevelChest {
  bool hasChest = false;
  bool open = false;  // its levels can be played
  int chestType = 0;
};

namespace above {

// Board: the scene
bool isBoardLayer(stage::Node* layer);  // false for null

// Board: the HUD. Without a running board these do nothing and give nothing.
std::map<std::string, int> objectiveCounts();  // goal code to pieces still missing
void updatePowerUpsLabels();
void aboutToLosePlus(int moves);  // a level that ran out of moves goes on
bool isLevelWon();                // and its result is due, or shown
int eventCollected();             // in that level, for the chest of a collecting event

// Board: tutorials
bool isTutorialLevel();  // peeks at the current level's steps: true when one of them is more than an explanation
// Sets and stores the tutorial flag of ITEM_STRIPE, ITEM_BOMB or ITEM_COLORBOMB; false when it was set already.
bool markBoosterIntroduced(int itemType);

// Map. Without a running map these do nothing and give nothing.
bool isMapLayer(stage::Node* layer);                // false for null
std::optional<LevelChest> chestOfLevel(int level);  // nothing for a level without a button
bool takeReopenLevelStart();                        // the map's `reopenLevelStart`, which it clears
bool isMapInTicketMode();
void unlockMapTouch();

}  // namespace above
