// A chest of side levels on the main map, with a balloon for each level still to win. It is invisible until its levels
// are unlocked.
#pragma once

#include <vector>

#include "economy/chest_prizes.h"
#include "map/tap.h"
#include "stage/sprite.h"
#include "state/level_meta.h"

class MapChest : public stage::Sprite {
 public:
  static MapChest* create(ChestType type, std::vector<BalloonLvData> levels);
  bool init(ChestType type, std::vector<BalloonLvData> levels);
  void initWithSize() { scale = baseScale; }
  void lockChest();
  void unlockChest();
  void removeBalloon(int number) { chestSprite->remove(number); }  // its level is won
  void animateTouchBegan();
  void animateTouchEnded();

  static constexpr float baseScale = 0.6f;
  stage::Sprite* chestSprite = nullptr;
  stage::Listener* touchListener = nullptr;  // the chest's own; its balloons have others
  int unlockState = 0;                       // 1 unlocked
  std::vector<BalloonLvData> levels;

 private:
  void addChest(ChestType type);
  void addBalloonsOnChests();
  stage::Listener* addTouchListener(stage::Node* target);
  void open();

  Tap tap;
};
