// The game with the stand-in, which knows the tests' own class Trials as well.
#pragma once

#include <gmock/gmock.h>

#include "economy/inventory.h"
#include "tests/game.h"

inline const bool trialsAreKnown = (JavaSide::moreClasses = BUILT_HERE "/trials.jar").size() > 0;

struct Exports : GameWithJava {
  static constexpr int gemsInPack = 20;  // GEMS01
  static int gems() { return BoosterManager::getSingleton()->gems; }
};
