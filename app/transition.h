// The short screens that cover a change between map and board. Making one empties the popup stack.
#pragma once

#include "stage/frame.h"

// A tip for a second, then the board of the current level.
struct TransitionTipInMapGame {
  static stage::Scene* scene();
};

// A tip for a second, then the map.
struct TransitionTipOutGameMap {
  static stage::Scene* scene();
};

// The logo for `delay` seconds, then the map, built anew. The map is the only target that it knows.
struct TransitionLight {
  static stage::Scene* scene(int target, float delay);
};

// Presents the light transition as everybody wants it: to the map, after 0.3 s.
void rebuildMap();
