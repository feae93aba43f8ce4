// All that tells one booster of the bar from another, and what the bar's files do to any of them.
#pragma once

#include <span>

#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "core/text_ids.h"
#include "economy/inventory.h"

// Children of a booster's button, besides the two icons that GameScene names
constexpr int BOOSTER_COUNT_TAG = 12345, BOOSTER_GLOW_TAG = 9, UNDO_OFF_ICON_TAG = 11;
constexpr int ICON_PART_TAG = 12;  // of an icon: the second rocket, the bucket's hole, the undo's arrows

constexpr int flyingIconZ = 45;

struct BarBooster {
  enum Side { left, middle, right };

  ItemType item;
  float x;          // of its button
  Side noticeSide;  // its notices stand at that edge of the screen, or over the button
  bool nameTakesArticle;
  Shared<int> BoosterManager::*stock;
  TutorialType lesson;

  // Undo acts at once and has none of these.
  const char* word = nullptr;  // arms it in the engine
  TextId prompt = 0;
  Cell lessonTarget = {};
};

std::span<const BarBooster> barBoosters();             // from left to right
const BarBooster* barBooster(int itemType);            // null for any other item
const BarBooster* boosterTaught(TutorialType lesson);  // null for a swap or an explanation
stage::Vec2 buttonPoint(const BarBooster& booster);
stage::Vec2 pointerOverButton(const BarBooster& booster);  // where a lesson's hand points

// Null unless the booster is unlocked and its button is built.
CustomMenuItemSprite* unlockedButton(GameScene& board, const BarBooster& booster);
void showStock(GameScene& board, const BarBooster& booster);  // the number, or a "+" that buys
void freezeButton(CustomMenuItemSprite* button);              // until it is built anew
void countBoosterUse(GameScene& board);                       // for the achievements; also ends the notice
void cancelBoosters(GameScene& board);                        // on the bar and in the engine
void fadeGloveMarker(GameScene& board, float wait);           // the one on the second piece
