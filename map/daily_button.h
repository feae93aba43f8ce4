// The daily reward on the map: a button in the lower right corner, and the panel that it opens.
#pragma once

#include "stage/sprite.h"

class Daily : public stage::Layer {
 public:
  static constexpr const char* nodeName = "Daily";
  static Daily* create(stage::Node* parent);  // adds itself to the map, under that name

  bool getIsClaimed();  // today's gift
  void openDaily();     // does nothing while the reward is not unlocked
  void lockDaily();
  void unlockDaily();
};
