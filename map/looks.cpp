#include "map/looks.h"

#include <cstdlib>

#include "app/kit/kit.h"
#include "state/shared_game_data.h"

using namespace stage;

Action idling() { return breathing({1.05f, 1}, {1, 1.05f}, 1); }

Action wobbling(float base, float depth) {
  return throbbing({base - depth, base + depth}, {base + depth, base - depth}, SharedGameData::RandomFloat(0.8f, 1.2f));
}

Action throbbing(Scale first, Scale second, float seconds) {
  return forever(scaleTo(first, seconds).easeInOut(2), scaleTo(second, 0.7f * seconds).easeInOut(2));
}

Action springTo(Scale scale) { return scaleTo(scale, 0.3f).bounceOut(); }

void addTwinkles(Node* node, int count, Vec2 spread) {
  auto eitherSide = [](float most) {
    float distance = SharedGameData::RandomFloat(0, most);
    return lrand48() % 2 ? -distance : distance;
  };
  for (int i = 0; i < count; ++i) {
    float size = SharedGameData::RandomFloat(0.4f, 0.5f);
    float wait = size * SharedGameData::RandomFloat(0.5f, 1.5f);
    Vec2 at = node->centre();
    at.x += eitherSide(spread.x);
    at.y += eitherSide(spread.y);
    auto* star = addSprite(node, "magn_star.png", at, {.z = 1, .scale = size, .opacity = 0});
    star->run(forever(all(after(wait, fadeIn(0.01f), fadeOut(1)), rotateBy(300, wait + 1.01f))));
  }
}
