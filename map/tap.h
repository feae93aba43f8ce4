// Tells a tap from a scroll. The map moves with the finger, so a scroll also ends on the button where it began.
#pragma once

#include <algorithm>

#include "stage/node.h"

class Tap {
 public:
  void begin(stage::Touch touch) {
    from = touch.at;
    furthest = 0;
  }
  void follow(stage::Touch touch) { furthest = std::max(furthest, (touch.at - from).length()); }
  bool stayedWithin(float distance) const { return furthest <= distance; }

 private:
  stage::Vec2 from;
  float furthest = 0;
};
