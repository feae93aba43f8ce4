/*
 * Builds the scale actions for the map; throbbing loops between two scales, and wobbling mirrors
 * them around `base` at a random pace.
 */
#include "map/looks.h"

#include "app/kit/kit.h"
#include "state/shared_game_data.h"

using namespace stage;

Action idling() { return breathing({1.05f, 1}, {1, 1.05f}, 1); }

Action wobbling(float base, float depth) {
  return throbbing({base - depth, base + depth}, {base + depth, base - depth}, SharedGameData::RandomFloat(0.8f, 1.2f));
}

Action throbbing(Scale first, Scale second, float seconds) {
  // With 1 second the whole loop takes 1.7.
  return forever(scaleTo(first, seconds).easeInOut(2), scaleTo(second, 0.7f * seconds).easeInOut(2));
}

Action springTo(Scale scale) { return scaleTo(scale, 0.3f).bounceOut(); }
