// A picture on the map that may sound when it is tapped.
#pragma once

#include <string>

#include "stage/sprite.h"

struct ElementOptions {
  int offsetY = 0;
  int z = 30;
  int tag = 0;
  std::string sound = {};
};

class MapElement : public stage::Sprite {
 public:
  static MapElement* create(const std::string& frame);  // null without such a frame
  void addTouchAnimation();
  void animationFinished() { animating = false; }

  static constexpr const char* soundFolder = "map/";
  std::string soundName = soundFolder;  // the folder alone is no sound
  bool animating = false;
  stage::Listener* touchListener = nullptr;
};
