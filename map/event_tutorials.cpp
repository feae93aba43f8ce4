// The two tutorials of the firework and the moon world: what the boards mean, and what to do when gifts are missing.
#include <span>

#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "map/map_layer.h"
#include "map/spotlight.h"
#include "state/keys.h"

using namespace stage;

namespace {

struct Hole {
  const char* frame;
  float scale;
  Vec2 onFloor[event_floors::count];
};

// The board, the plus button, three levels, and the cannon with its lid.
constexpr Hole fireworkHoles[] = {
    {"firework/board_orange.png", 1, {{113, 129}, {-113, 282}, {113, 438}, {-113, 594}}},
    {"firework/normalLevelCutted2.png", 1, {{142, 46}, {-82, 207}, {142, 360}, {-82, 517}}},
    {"firework/normalLevelCutted.png", 0.77f, {{47, 70}, {-50, 220}, {54, 383}, {-45, 543}}},
    {"firework/normalLevelCutted.png", 0.77f, {{8, 120}, {0, 275}, {18, 435}, {-2, 592}}},
    {"firework/normalLevelCutted.png", 0.77f, {{-39, 75}, {48, 225}, {-32, 381}, {45, 544}}},
    {"firework/blue_base.png", 1, {{112, 58}, {-112, 216}, {112, 370}, {-112, 526}}},
    {"firework/blue_open.png", 1, {{112, 86}, {-112, 244}, {112, 398}, {-112, 554}}},
};

// On the moon the places are those that the things will have when the map has scrolled to their floor.
constexpr float moonFloorOffsets[event_floors::count] = {-160, -520, -858, -1210};
constexpr Hole moonHoles[] = {
    {"moon/board_blue.png", 1, {{0, 263}, {0, 255}, {0, 266}, {0, 281}}},
    {"moon/normalLevelCutted2.png", 0.6f, {{35, 261}, {35, 250}, {33, 260}, {35, 282}}},
    {"moon/normalLevelCutted.png", 0.85f * 0.88f, {{0, 39}, {0, 29}, {0, 41}, {0, 29}}},
    {"moon/normalLevelCutted.png", 0.85f * 0.88f, {{40, 99}, {40, 89}, {40, 101}, {40, 89}}},
    {"moon/normalLevelCutted.png", 0.85f * 0.88f, {{-50, 124}, {-50, 114}, {-50, 122}, {-50, 134}}},
};

bool onMoon() { return ParallelManager::getSingleton()->getParallelEventNum() == EVENT_MOON; }
const char* startFlag() { return onMoon() ? key::isMoonTutStart : key::isFireworksTutStart; }
const char* giftsFlag() { return onMoon() ? key::isMoonTutMoreGifts : key::isFireworksTutMoreGifts; }

bool startDue() { return store::get(startFlag(), true); }
bool giftsDue(const MapLayer& map) { return map.arrival.eventObjectivesMissing && store::get(giftsFlag(), true); }

void slideTo(MapLayer& map, float offset) { map.scrollView->setContentOffsetInDuration({0, offset}, 0.2f); }

// Only its "Skip" takes touches, and stores that it was seen.
Spotlight addTutorial(MapLayer& map, TextId speech, const char* flag, bool mascotOnTop, bool backToFirstLevel) {
  Spotlight spotlight(map, localisedText(speech), {.mascotOnTop = mascotOnTop});
  spotlight.shade->block();
  spotlight.addSkip([&map, flag, backToFirstLevel] {
    map.lockGear(false);
    store::set(flag, false);
    if (backToFirstLevel) slideTo(map, -150);
  });
  return spotlight;
}

void explainBoards(MapLayer& map) {
  Spotlight spotlight = addTutorial(map, text::collectMissingGifts, startFlag(), false, onMoon());
  if (onMoon()) {
    slideTo(map, -300);
    spotlight.addHole("moon/board_blue.png", map.sceneryLayer->toWorld({0, 123}));
  } else {
    spotlight.addHole("firework/board_blue.png", map.sceneryLayer->toWorld({113, 128}));
  }
}

void explainMissingGifts(MapLayer& map) {
  int floor = event_floors::inPlay() - 1;
  if (onMoon()) slideTo(map, moonFloorOffsets[floor]);
  bool floorAtHalfHeight = onMoon() || floor == event_floors::count - 1;  // the world cannot scroll further
  Spotlight spotlight = addTutorial(map, text::buyMoreGifts, giftsFlag(), floorAtHalfHeight, onMoon() && floor == 0);
  for (const Hole& hole : onMoon() ? std::span<const Hole>(moonHoles) : std::span<const Hole>(fireworkHoles)) {
    spotlight.addHole(hole.frame, map.sceneryLayer->toWorld(hole.onFloor[floor]), hole.scale);
  }
  // The rocket of this floor is larger than the others.
  if (onMoon() && floor == 2)
    spotlight.addHole("moon/board_orange.png", map.sceneryLayer->toWorld(moonHoles[0].onFloor[floor]));
}

}  // namespace

bool MapLayer::eventTutorialDue() const {
  return eventWorld && event_floors::exist() && (startDue() || giftsDue(*this));
}

void MapLayer::checkForParallelTutorials() {
  if (!event_floors::exist()) return;
  if (startDue()) explainBoards(*this);
  if (giftsDue(*this)) explainMissingGifts(*this);
}
