/*
 * Builds a chest from an empty base picture, a chest sprite on top of it and numbered balloons,
 * and opens the popup of its levels at a tap. The levels have to be stored before the sprites are
 * added, since their number decides which bunch of balloons is hung up. The chest then starts in
 * one of two states, kept in unlockState and in the opacity of chestSprite. The chest and its
 * balloons have separate listeners, but these share one Tap and all end in open, which acts only
 * on an unlocked chest.
 */
#include "map/chest.h"

#include "map/looks.h"
#include "map/map_layer.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// The number is the digit on the balloon, a part of its picture's name, the tag by which
// removeBalloon finds it and, less one, its index in balloonColours.
struct Balloon {
  int number;
  Vec2 at;  // fractions of the chest's picture
  int z;
};

// By the number of levels, in the order in which they are added.
const std::vector<Balloon> bunches[] = {
    {},
    {{1, {0.5f, 0.35f}, -1}},
    {{1, {0.32f, 0.35f}, -1}, {2, {0.68f, 0.35f}, -1}},
    {{3, {0.7f, 0.5f}, -1}, {2, {0.32f, 0.6f}, -1}, {1, {0.5f, 0.35f}, -1}},
    {{1, {0.32f, 0.34f}, -1}, {2, {0.68f, 0.34f}, -2}, {3, {0.3f, 0.68f}, -3}, {4, {0.66f, 0.68f}, -4}},
    {{1, {0.5f, 0.35f}, -1},
     {2, {0.23f, 0.38f}, -2},
     {3, {0.78f, 0.36f}, -3},
     {4, {0.35f, 0.7f}, -4},
     {5, {0.63f, 0.68f}, -5}},
};

// Needs an entry for the highest number in bunches, which is 5.
constexpr Rgb balloonColours[] = {{194, 7, 42}, {13, 142, 4}, {26, 144, 204}, {221, 112, 35}, {194, 45, 136}};

const char* chestFrame(ChestType type) {
  if (type == CHEST_GOLDEN) return "golden_chest_map.png";
  return type == CHEST_PINK ? "pink_chest_map.png" : "wooden_chest_map.png";
}

}  // namespace

MapChest* MapChest::create(ChestType type, std::vector<BalloonLvData> levels) {
  auto* chest = make<MapChest>();
  return chest->init(type, std::move(levels)) ? chest : nullptr;
}

bool MapChest::init(ChestType type, std::vector<BalloonLvData> playable) {
  if (!setPicture("map_level_empty.png")) return false;
  levels = std::move(playable);
  initWithSize();
  addChest(type);
  touchListener = addTouchListener(this);
  // The first level speaks for the whole chest. The test for an empty list must come first, and an
  // empty chest stays locked.
  if (!levels.empty() && levels[0].hasDepend &&
      SharedGameData::getSingleton()->okToUnlockLevel(levels[0].levelNumber)) {
    unlockChest();
  } else {
    lockChest();
  }
  return true;
}

void MapChest::addChest(ChestType type) {
  chestSprite = addCentred(this, chestFrame(type), {.z = 1, .name = "chest", .passOpacity = true});
  addBalloonsOnChests();
  addSprite(chestSprite, "shine.png", chestSprite->size.at(0.5f, 0.59f),
            {.z = -10000, .name = "blurry", .scale = {1, 0.8f}});
}

void MapChest::addBalloonsOnChests() {
  // The table covers none to five levels. A chest with six or more goes without balloons, as there
  // is no entry to read for it.
  if (levels.size() >= std::size(bunches)) return;
  for (auto [number, at, z] : bunches[levels.size()]) {
    std::string digit = std::to_string(number);
    auto* balloon = addSprite(chestSprite, "balloon_" + digit + "_bright.png", chestSprite->size.at(at.x, at.y),
                              {.z = z, .tag = number, .anchor = {0.5f, 0}, .passOpacity = true});
    HelperAdd::addTextTitles(balloon, balloon->size.at(0.5f, 0.75f), digit,
                             {.size = 24, .outline = 1, .outlineColour = balloonColours[number - 1]});
    addTouchListener(balloon);
  }
}

// The balloons are children of chestSprite, so they vanish with it. The listeners stay, and open
// turns their taps away.
void MapChest::lockChest() {
  unlockState = 0;
  chestSprite->opacity = 0;
}

void MapChest::unlockChest() {
  unlockState = 1;
  chestSprite->opacity = 255;
  // Both moves below aim at fixed points around this one, so the chest does not drift however long
  // it bobs.
  Vec2 rest = chestSprite->position;
  chestSprite->run(forever(rotateTo(5, 5.25f).easeInOut(2), rotateTo(-5, 5.25f).easeInOut(2)));
  chestSprite->run(
      forever(moveTo(rest + Vec2{0, 5}, 3.5f).easeInOut(2), moveTo(rest - Vec2{0, 5}, 2.45f).easeInOut(2)));
}

// ---- the finger -----------------------------------------------------------------------------------------------------

Listener* MapChest::addTouchListener(Node* target) {
  auto began = [=, this](Touch touch) {
    if (!target->hit(touch.at)) return false;
    tap.begin(touch);
    animateTouchBegan();
    return true;
  };
  // A finger that strayed further than the width of the chest on the map was dragging, so its
  // release opens nothing.
  auto ended = [=, this](Touch touch) {
    animateTouchEnded();
    if (target->hit(touch.at) && tap.stayedWithin(size.w * baseScale)) open();
  };
  return target->listen({.began = began, .moved = [this](Touch touch) { tap.follow(touch); }, .ended = ended});
}

void MapChest::animateTouchBegan() { run(springTo(baseScale + 0.1f)); }
void MapChest::animateTouchEnded() { run(springTo(baseScale)); }

void MapChest::open() {
  stage::log("Chest selected");
  MapLayer* map = MapLayer::onScreen();
  if (!map || unlockState != 1 || map->underPopUp()) return;
  // The popup's id does not tell which chest was tapped, so the levels are handed over before it
  // is shown.
  SharedGameData::getSingleton()->setChestLevelsVector(levels);
  map->removeChestTutorial();
  if (store::get(key::chestForFirstTime, false)) {
    store::set(key::chestForFirstTime, false);
    store::flush();
  }
  map->showPopUp(BALLOON_POP_START);
  stage::log("Open the chests popup");
}
