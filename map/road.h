// Where the level buttons stand: x from the middle of the screen, y from the bottom of the world.
#pragma once

#include "stage/base.h"

namespace road {

constexpr float worldWidth = 320;

stage::Vec2 mainPlace(int level, float windowWidth);
stage::Vec2 eventPlace(int event, int level);  // (0, 0) for an event or a level that does not exist

}  // namespace road
