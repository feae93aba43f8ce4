// The prize that waits at the top of an event world, and the button that tells about it.
#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "map/looks.h"
#include "map/map_layer.h"
#include "popups/panels/pieces.h"

using namespace stage;

namespace {

// The layout of the prize for one event. `info` is a place in the scenery layer itself, so the
// scale of the stand does not move the button.
struct Stand {
  float scale;
  int z = 1;
  Vec2 bag, shelf;  // in the stand, which is scaled
  bool showsBag = true, showsShelf = true;
  Vec2 info;
  float infoScale = 1;
};

// clang-format off
constexpr Stand stands[EVENT_AIRSHIP] = {
    {.scale = 1, .bag = {0, 500}, .shelf = {0, 380}, .info = {-60, 500}},
    {.scale = 0.9f, .bag = {0, 595}, .shelf = {0, 595}, .info = {-63, 560}},
    {.scale = 0.8f, .z = -1, .bag = {0, 575}, .shelf = {0, 575}, .info = {-72, 500}},
    {.scale = 0.8f, .bag = {0, 565}, .shelf = {0, 565}, .showsShelf = false, .info = {-95, 492}},
    {.scale = 0.8f, .bag = {0, 565}, .shelf = {0, 565}, .showsBag = false, .showsShelf = false, .info = {75, 697}},
    {.scale = 0.86f, .bag = {0, 614}, .shelf = {0, 614}, .showsShelf = false, .info = {-70, 535}},
    {.scale = 0.86f, .bag = {0, 1180}, .shelf = {0, 1180}, .showsBag = false, .showsShelf = false, .info = {23, 1766},
     .infoScale = 0.85f},
    {.scale = 0.86f, .bag = {-4, 662}, .shelf = {20, 705}, .info = {-42, 557}},
};
// clang-format on

void addBag(MapLayer& map, Node* stand, const Stand& plan, int event) {
  // The treasure island has its own bag and goes without the rays; the other events share one
  // picture.
  bool treasure = event == EVENT_TREASURE_ISLAND;
  auto* bag = addSprite(stand, treasure ? "TreasureIsland/rewardBag.png" : "vippasRoom/rewardBag.png", plan.bag,
                        {.anchor = {0.5f, 0}, .scale = plan.scale});
  bag->run(wobbling(event == EVENT_AIRSHIP ? 0.8f : 1, 0.02f));
  if (!treasure) HelperAdd::addNewRaysAnimation(bag, {.z = -1, .offset = bag->size.at(0, -0.2f)});
  panel::scatterSparkles(bag, 10, {40, 40});

  // The area that takes touches is smaller than the picture: it begins 20 from the left and `from`
  // above the bottom, and spans 70 percent of the width and the height. toLocal makes the test
  // follow the bag's place and scale.
  auto onBag = [bag](Touch touch, float from) {
    return Rect{{20, from}, {0.7f * bag->size.w, 0.7f * bag->size.h}}.has(bag->toLocal(touch.at));
  };
  auto ended = [&map, onBag](Touch touch) {
    // The release is tested again, from a height of 30 instead of 10, so a finger that slid off
    // the bag opens nothing. Neither does one that lifts while a popup covers the map.
    if (onBag(touch, 30) && !map.underPopUp()) map.showPopUp(PARALLEL_PRIZE);
  };
  bag->listen({.began = [onBag](Touch touch) { return onBag(touch, 10); }, .ended = ended, .swallow = true});
}

void addShelf(Node* stand, const Stand& plan, int event) {
  // The balloon is a child of the shelf and is placed in fractions of its size, so it keeps its
  // spot on the picture.
  auto* shelf = addSprite(stand, ParallelManager::getSingleton()->getSpriteNamePerEvent(4), plan.shelf);
  if (event != EVENT_AIRSHIP) return;
  addSprite(shelf, "airship/airballoon.png", shelf->size.at(0.43f, 0.83f), {.anchor = {0.5f, 0.1f}});
}

}  // namespace

void MapLayer::initElements() {
  int event = ParallelManager::getSingleton()->getParallelEventNum();
  // Events are numbered from 1 and the table from 0. The check must come before the lookup, since
  // a number outside 1 to EVENT_AIRSHIP has no entry.
  if (!eventWorld || event < 1 || event > EVENT_AIRSHIP) return;
  const Stand& plan = stands[event - 1];
  auto* stand = sceneryLayer->add(make<Node>(), plan.z);
  stand->scale = plan.scale;
  if (plan.showsBag) addBag(*this, stand, plan, event);
  if (plan.showsShelf) addShelf(stand, plan, event);
  eventInfoButton = addPictureButton(sceneryLayer, "info.png", plan.info, {.z = 10, .scale = plan.infoScale},
                                     [this] { showPopUp(PARALLEL_PRIZE); });
  if (event_floors::exist()) addEventBoards();
}
