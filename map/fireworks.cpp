// The show that ends the firework and the moon event: five rockets rise and burst, again and again.
#include <cmath>

#include "economy/event_floors.h"
#include "map/map_layer.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

struct Ring {
  int sparks;
  // firstReach is for the first spark alone; the others fly a random distance between shortest and
  // longest.
  float firstReach, shortest, longest;
};
constexpr Ring rings[] = {{30, 50, 40, 50}, {40, 45, 20, 45}};

// Spreads the sparks evenly over the circle, 30 of them 12 degrees apart. The first flies straight
// up, the next ones turn to the left. They are added to the parent of the burst, so its scaling
// and fading do not touch them.
void emitSparks(Node* burst, const Ring& ring, const std::string& frame) {
  float reach = ring.firstReach;
  for (int i = 0; i < ring.sparks; ++i) {
    float degrees = 360.0f * i / ring.sparks;
    Vec2 way = Vec2{-std::sin(degrees * radians), std::cos(degrees * radians)} * reach;
    auto* spark = addSprite(burst->parent(), frame, burst->position, {.rotation = -degrees});
    spark->run(seq(all(moveBy(way, 1), after(0.5f, fadeOut(0.5f))), removeSelf()));
    reach = std::trunc(SharedGameData::RandomFloat(ring.shortest, ring.longest));
  }
}

// The same node bursts in every round, so the scale and the opacity that the last round left must
// be reset first.
void explode(Node* burst, const std::string& sparkFrame) {
  burst->scale = 0;
  burst->opacity = 255;
  for (const Ring& ring : rings) emitSparks(burst, ring, sparkFrame);
  burst->run(seq(scaleTo(1.5f, 0.11f), fadeOut(0.91f)));
}

void leaveTrail(Node* rocket) {
  // A faded rocket leaves no dots, so its jump back to the start draws no trail.
  if (rocket->opacity < 251) return;
  auto* dot = addSprite(rocket->parent(), "sexy-particle.png", rocket->position - Vec2{0, rocket->size.h / 2});
  dot->run(seq(scaleTo(0, 0.3f), removeSelf()));
}

// `turn` counts the rockets from 0: the later ones wait longer.
void addRocket(Node* show, float x, int turn) {
  std::string art = event_floors::picture("firework");
  std::string burstFrame = art + std::to_string(SharedGameData::RandomInt(1, 4)) + ".png";
  Vec2 start{x, -20};
  Vec2 top{x, show->size.h * SharedGameData::RandomFloat(0.6f, 0.9f)};
  float wait = SharedGameData::RandomFloat(0.3f, 0.7f) * turn;
  float rest = SharedGameData::RandomFloat(0.3f, 0.7f);

  // Rocket and burst run separate loops that must take equally long, or they would drift apart.
  // Besides wait and rest, the rocket needs 0.7 + 0.01 + 1 + 0.01 = 1.72 seconds and the burst 0.7
  // + 1.02 = 1.72.
  auto* rocket = addSprite(show, "firework-animation.png", start, {.scale = 0.6f});
  rocket->run(forever(delay(wait), moveTo(top, 0.7f).easeOut(1.5f), fadeOut(0.01f), delay(1), place(start),
                      fadeIn(0.01f), delay(rest)));
  rocket->run(forever(leaveTrail));

  auto* burst = addSprite(show, burstFrame, top, {.z = 2, .scale = 0.0f});
  burst->run(forever(
      delay(wait + 0.7f), [=] { explode(burst, art + "Particle.png"); }, delay(1.02f + rest)));
}

}  // namespace

void MapLayer::addFireworksAnim() {
  auto* show = hudLayer->add(make<ColourLayer>(Rgba{0, 0, 0, 100}));
  // The lock takes over and ends with the prize's popup. The show never ends, and news may take that popup away.
  run(after(0.2f, [this, shield = show->block()] {
    // Locks before the shield goes off, so that no touch gets through in between.
    lockTouch();
    shield->on = false;
    AudioManager::getSingleton()->playSoundEffect("fireworks", true);
  }));

  // Each slot is drawn once, in random order, so the rockets rise at 0.16, 0.32, 0.48, 0.64 and
  // 0.8 of the width and no two share a place.
  std::vector<int> slots{1, 2, 3, 4, 5};
  for (int turn = 0; !slots.empty(); ++turn) {
    auto slot = slots.begin() + SharedGameData::RandomInt(0, int(slots.size()) - 1);
    addRocket(show, 0.16f * *slot * show->size.w, turn);
    slots.erase(slot);
  }
}
