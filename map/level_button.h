// One level's button on the map: a bubble with its number and stars, locked, played or current.
#pragma once

#include <string>

#include "map/tap.h"
#include "stage/label.h"
#include "stage/sprite.h"

enum LevelState { LEVEL_LOCKED, LEVEL_PLAYED, LEVEL_CURRENT };

class MapLevel : public stage::Sprite {
 public:
  static MapLevel* create(int level, int progressLevel, bool newLevelUnlocked, int stars, bool hard, bool depends);
  bool init(int level, int progressLevel, bool newLevelUnlocked, int stars, bool hard, bool depends);

  void unlockLevel();
  void setNumberOfStars(int stars);
  void animateProgressLevel();
  void animateUnlock();
  void markChest(int type);

  // portraits.cpp
  void setFacebookFriend(stage::Sprite* picture);
  void addUserProfilePicture(stage::Sprite* picture, MapLevel* previous);  // it travels from there

  void draw(stage::Painter& painter) override;

  static constexpr float baseScale = 0.8f;
  int level = 0;  // in the world shown
  LevelState levelState = LEVEL_LOCKED;
  bool hard = false;
  bool hasChest = false;
  int chestType = 5;
  stage::Label* numberLabel = nullptr;
  stage::Sprite *bubble = nullptr, *balloonMarker = nullptr, *friendFrame = nullptr, *profileFrame = nullptr;
  stage::Listener* touchListener = nullptr;

 private:
  void addBubble();
  void addLabelToLevel();
  bool onTouchBegan(stage::Touch touch);
  void onTouchMoved(stage::Touch touch);
  void onTouchEnded(stage::Touch touch);

  Tap tap;
};
