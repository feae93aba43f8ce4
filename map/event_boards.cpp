// The floors of the firework and the moon world: for each a board with its two goals and a reward, darkness over those
// that are not reached, and the big reward on top.
#include <algorithm>

#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "map/looks.h"
#include "map/map_layer.h"
#include "map/road.h"
#include "popups/panels/pieces.h"

using namespace stage;

namespace {

constexpr Vec2 standing{0.5f, 0};  // an anchor

// One goal on a board: its icon, and the count or a tick.
struct Row {
  Vec2 icon, label, tick;
};

struct Board {
  std::string frame, tickFrame;
  Vec2 at;
  Row gifts, keys;
};

// What both worlds ask of a floor.
struct Floor {
  MapLayer& map;
  int number;

  // Floor n holds the levels from (n - 1) * levelsEach + 1 to n * levelsEach.
  int lastLevel() const { return number * event_floors::levelsEach; }
  // True from the first level of this floor on, that is, once the last level of the floor below is
  // won.
  bool reached() const { return map.progressLevel > lastLevel() - event_floors::levelsEach; }
  bool keysLevelOpen() const { return map.progressLevel >= lastLevel(); }
  bool done() const { return map.progressLevel > lastLevel(); }
  // Gifts are on sale at a single level, the one just before the floor's last, and only if the
  // arrival found that objectives are missing.
  bool sellsGifts() const { return map.arrival.eventObjectivesMissing && map.progressLevel == lastLevel() - 1; }
};

// A floor counts as done when progressLevel has passed its last level, hence the minus one: at
// progressLevel == levelsEach the result is still 0, and one level later it is 1. The cap keeps
// progress beyond the top floor from giving more floors than the tables have.
int floorsDone(const MapLayer& map) {
  return std::min((map.progressLevel - 1) / event_floors::levelsEach, event_floors::count);
}

// The icon is shown in both cases. Beside it comes the tick when the goal is met, or else
// "have/goal", shrunk to a width of 32 so that long counts stay on the board.
void addRow(Node* board, const Row& row, const char* icon, float iconScale, event_floors::Tally tally,
            const std::string& tickFrame) {
  addSprite(board, icon, row.icon, {.scale = iconScale});
  if (tally.met()) {
    addSprite(board, tickFrame, row.tick);
  } else {
    HelperAdd::addTextTitles(board, row.label, std::to_string(tally.have) + "/" + std::to_string(tally.goal),
                             {.size = 9, .colour = colour::cocoa, .z = 4, .anchor = {0, 0.5f}, .shrinkTo = {32, 0}});
  }
}

// The gifts row is on the board from the start, while the keys row is added only when the last
// level of the floor is open.
void addBoard(const Floor& floor, const Board& plan) {
  using namespace event_floors;
  auto* board = addSprite(floor.map.sceneryLayer, plan.frame, plan.at);
  addRow(board, plan.gifts, giftFrame(floor.number), 0.5f, gifts(floor.number), plan.tickFrame);
  if (!floor.keysLevelOpen()) return;

  // A won level has given all its keys, also one that held fewer when it was won, before an update.
  Tally found = keys(floor.number);
  if (floor.done()) found.have = found.goal;
  addRow(board, plan.keys, keyFrame(), 0.55f, found, plan.tickFrame);
}

// The reward of a floor goes away once the floor's last level is won.
void addFloorReward(const Floor& floor, const std::string& frame, Vec2 at, float scale) {
  if (floor.done()) return;
  auto* reward = addSprite(floor.map.sceneryLayer, frame, at, {.anchor = standing, .scale = scale});
  reward->run(wobbling(scale, 0.02f));
  panel::scatterSparkles(reward, 5, {30, 20});
}

// The press keeps a reference to the map, so the button must not outlive it. The button is
// returned because callers still wobble it or make it transparent.
Item* addGetMore(MapLayer& map, const std::string& frame, Vec2 at) {
  return HelperAdd::addButton(map.sceneryLayer, at, "", {.frame = frame, .tag = 1},
                              [&map] { map.showPopUp(PARALLEL_GET_MORE); });
}

// Covers the world from the height `from` upwards, and adds nothing when all floors are done. The
// layer is moved left by half its width because x = 0 is the middle of the map.
void addDarkness(MapLayer& map, float from, float height, uint8_t opacity) {
  if (floorsDone(map) == event_floors::count) return;
  auto* dark = map.overlayLayer->add(make<ColourLayer>(Rgba{0, 0, 0, opacity}, Size{road::worldWidth, height}));
  dark->position = {-road::worldWidth / 2, from};
}

// Returns the reward without rays, since each world adds its own with a different size.
Sprite* addBigReward(MapLayer& map, Vec2 front, Vec2 at, float scale) {
  addSprite(map.sceneryLayer, event_floors::picture("reward-front.png"), front, {.z = 2, .scale = scale});
  auto* reward =
      addSprite(map.sceneryLayer, event_floors::picture("big-reward.png"), at, {.anchor = standing, .scale = scale});
  reward->run(wobbling(scale, 0.02f));
  panel::scatterSparkles(reward, 10, {40, 40});
  return reward;
}

// ---- the moon -------------------------------------------------------------------------------------------------------

struct MoonFloor {
  // Parts of file names. The tick has its own entry because its spelling does not follow from the
  // colour: compare "pinkTick", "GreenTick" and "Bluetick".
  const char *colour, *tick;
  float y;
  Row gifts, keys;
  float baseAnchor;
  Vec2 plus;
};

// From the lowest floor to the highest; floor number n is entry n - 1.
constexpr MoonFloor moonFloors[event_floors::count] = {
    {"pink", "pinkTick", 425, {{20, 66}, {30, 65}, {40, 66}}, {{20, 43}, {30, 43}, {40, 43}}, 0.85f, {35, 420}},
    {"green", "GreenTick", 775, {{20, 69}, {30, 69}, {40, 69}}, {{20, 45}, {30, 43}, {40, 45}}, 0.83f, {35, 768}},
    {"orange", "OrangeTick", 1124, {{24, 78}, {34, 75}, {44, 78}}, {{24, 55}, {34, 55}, {44, 55}}, 0.85f, {32, 1117}},
    {"blue", "Bluetick", 1490, {{20, 69}, {30, 69}, {40, 69}}, {{20, 46}, {30, 46}, {40, 46}}, 0.84f, {35, 1492}},
};

void addMoonFloor(const Floor& floor) {
  const MoonFloor& plan = moonFloors[floor.number - 1];
  std::string colour = plan.colour, tick = plan.tick;
  addBoard(floor, {"moon/board_" + colour + ".png", "moon/" + tick + ".png", {0, plan.y}, plan.gifts, plan.keys});
  addFloorReward(floor, "moon/" + colour + "-reward.png", {100, plan.y}, 0.8f);
  addSprite(floor.map.sceneryLayer, "moon/" + colour + "-reward-base.png", {100, plan.y},
            {.anchor = {0.5f, plan.baseAnchor}, .scale = 0.8f});
  if (floor.sellsGifts()) addGetMore(floor.map, "moon/plusb.png", plan.plus)->run(wobbling(1, 0.07f));
}

void addMoonWorld(MapLayer& map) {
  Size piece = frameSize("moon/background3.png");
  // Fits one piece of the background to the width of the window. A piece without a width would
  // mean a division by zero, so the scale is then 1.
  float scale = piece.w > 0 ? MultiResolutionData::getWinSize().w / piece.w : 1;

  // Each finished floor multiplies the height of the light by its own factor. With two floors
  // done, the edge lies at 1.7 * 1.39 = 2.363 times the scaled height of one background piece.
  constexpr float growth[event_floors::count] = {1.7f, 1.39f, 1.3f, 2};
  float lit = scale * piece.h;
  for (int done = 0; done < floorsDone(map); ++done) lit *= growth[done];
  addDarkness(map, lit, 2500, 153);
  // The anchor is at the top of the picture, so the shadow hangs down from the edge at which the
  // darkness begins.
  fitWidth(addSprite(map.overlayLayer, "moon/the-shadow.png", {0, lit}, {.anchor = {0.5f, 1}}), road::worldWidth);

  for (int number = 1; number <= event_floors::count; ++number) addMoonFloor({map, number});
  Sprite* reward = addBigReward(map, {-1, 1776}, {-1, 1780}, 0.95f * scale);
  HelperAdd::addNewRaysAnimation(reward, {.z = -1, .rayScale = 0.6f});
}

// ---- the fireworks --------------------------------------------------------------------------------------------------

struct FireworkFloor {
  const char* colour;
  Vec2 board, reward, cannon;
  int giftsAbove[3];            // a gift shows in the cannon for each of these that the count has passed
  // Measured in the scenery layer, not from the cannon.
  float baseButton, lidButton;  // heights
};

constexpr FireworkFloor fireworkFloors[event_floors::count] = {
    {"blue", {113, 128}, {-105, 35}, {112, 36}, {0, 35, 52}, 55, 87},
    {"orange", {-113, 282}, {100, 195}, {-112, 196}, {0, 40, 60}, 216, 248},
    {"green", {113, 437}, {-105, 348}, {112, 349}, {0, 35, 52}, 370, 402},
    {"pink", {-113, 593}, {100, 505}, {-112, 506}, {0, 60, 90}, 526, 558},
};

// The base and the closed lid have z 2, the hole and the gifts z 1, so the gifts are partly hidden
// as if they stood inside. `art` is the path up to the colour, to which the name of each part is
// joined.
void addCannon(const Floor& floor, const FireworkFloor& plan, const std::string& art) {
  auto addPart = [&](const char* part, float height, int z) {
    addSprite(floor.map.sceneryLayer, art + part, plan.cannon + Vec2{0, height}, {.z = z, .anchor = standing});
  };
  addPart("_base.png", 0, 2);
  addPart("-hole.png", 36, 1);
  if (floor.reached()) {
    addPart("_open.png", 42, 1);
  } else {
    addPart("_close.png", 33, 2);
  }
  // Stops at the first threshold that is not passed, so giftsAbove must rise. With {0, 35, 52} and
  // 40 gifts two are shown, 20 to the left of the middle and in the middle; exactly 35 gifts would
  // show one.
  for (int i = 0; i < 3 && event_floors::gifts(floor.number).have > plan.giftsAbove[i]; ++i) {
    addSprite(floor.map.sceneryLayer, event_floors::giftFrame(floor.number), plan.cannon + Vec2{20.0f * (i - 1), 36},
              {.z = 1, .scale = 0.6f});
  }

  if (!floor.sellsGifts()) return;
  addGetMore(floor.map, "firework/plusb.png", plan.cannon + Vec2{30, 10})->run(wobbling(1, 0.07f));
  // Two transparent buttons over the base and the lid have the same press as the plus.
  addGetMore(floor.map, art + "_base.png", {plan.cannon.x, plan.baseButton})->opacity = 0;
  addGetMore(floor.map, art + "_open.png", {plan.cannon.x, plan.lidButton})->opacity = 0;
}

void addFireworkFloor(const Floor& floor) {
  constexpr Row gifts{{20, 41}, {30, 41}, {40, 41}}, keys{{20, 21}, {30, 21}, {40, 21}};
  const FireworkFloor& plan = fireworkFloors[floor.number - 1];
  std::string colour = plan.colour;
  addBoard(floor, {"firework/board_" + colour + ".png", "firework/tickbrown.png", plan.board, gifts, keys});
  addFloorReward(floor, "firework/" + colour + "-reward.png", plan.reward, 1);
  addCannon(floor, plan, "firework/" + colour);
}

void addFireworkWorld(MapLayer& map) {
  // Each finished floor lifts the darkness by 157: with two done it begins at 177.5 + 314 = 491.5.
  addDarkness(map, 177.5f + 157 * floorsDone(map), 800, 150);
  for (int number = 1; number <= event_floors::count; ++number) addFireworkFloor({map, number});
  Sprite* reward = addBigReward(map, {0, 697}, {5, 714}, 1);
  HelperAdd::addNewRaysAnimation(reward, {.z = -1, .rayScale = 0.7f, .offset = reward->size.at(0, -0.2f)});
}

}  // namespace

// Whatever is not the moon gets the firework boards, so the caller must first know that the event
// has floors. initElements asks event_floors::exist() for that.
void MapLayer::addEventBoards() {
  if (ParallelManager::getSingleton()->getParallelEventNum() == EVENT_MOON) {
    addMoonWorld(*this);
  } else {
    addFireworkWorld(*this);
  }
}
