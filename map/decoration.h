// A picture on the map that may sound when it is tapped.
#pragma once

#include <string>

#include "stage/sprite.h"

struct ElementOptions {
  int offsetY = 0;
  int z = 30;
  int loopAnimation = 0;
  int tag = 0;
  bool flag = false;
  std::string sound = {};
};

class MapElement : public stage::Sprite {
 public:
  static MapElement* create(const std::string& frame);  // null without such a frame
  void addTouchAnimation();
  void animationFinished() { animating = false; }

  // No decoration moves by itself at present.
  void addLoopAnimation(int) {}
  void specialAction(int) {}
  void emitParticle(int) {}
  void connectAction(int) {}
  void animateConnectingElements(int) {}

  static constexpr const char* soundFolder = "map/";
  std::string soundName = soundFolder;  // the folder alone is no sound
  bool animating = false;
  bool flag = false;  // kept for who placed it
  stage::Listener* touchListener = nullptr;
};
