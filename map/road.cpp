// The world that scrolls: sky, land, the level buttons on their road, and the clouds in which it ends.
#include "map/road.h"

#include <algorithm>
#include <numeric>

#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "map/map_layer.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// clang-format off
constexpr Vec2 eventLevelPositions[EVENT_AIRSHIP][longestParallelEvent] = {
    {{0, 36}, {75, 53}, {106, 127}, {22, 143}, {-58, 149}, {-131, 183}, {-134, 258}, {-72, 316}, {-8, 345}, {32, 391}},
    {{0, 36}, {86, 76}, {79, 171}, {0, 227}, {-94, 238}, {-125, 316}, {-66, 371}, {27, 374}, {88, 429}, {0, 492}},
    {{47, 36}, {3, 83}, {-58, 116}, {-41, 184}, {29, 190}, {103, 211}, {73, 271}, {38, 319}, {-6, 364}, {12, 430}},
    {{38, 30}, {21, 95}, {76, 127}, {23, 166}, {33, 222}, {-11, 268}, {46, 303}, {94, 345}, {67, 395}, {-2, 404}},
    {{47, 70}, {8, 120}, {-39, 75}, {-92, 120}, {-50, 220}, {0, 275}, {48, 225}, {85, 279},
     {54, 385}, {18, 435}, {-32, 385}, {-74, 435}, {-45, 543}, {-2, 592}, {45, 544}, {85, 592}, {-78, 720}},
    {{5, 40}, {70, 85}, {100, 152}, {58, 218}, {-17, 200}, {-73, 250}, {-43, 316}, {22, 348}, {60, 405}, {3, 450}},
    {{0, 200}, {40, 260}, {-50, 285}, {0, 340}, {0, 550}, {40, 610}, {-50, 635}, {0, 690},
     {0, 900}, {40, 960}, {-50, 985}, {0, 1040}, {0, 1240}, {40, 1300}, {-50, 1345}, {0, 1390}, {0, 1700}},
    {{0, 58}, {-55, 120}, {22, 145}, {48, 215}, {-4, 275}, {-76, 310}, {-83, 378}, {-1, 390}, {61, 442}, {5, 500}},
};
// clang-format on

// Six levels swing out to one side and back, and climb 200 points.
constexpr struct {
  // Shares of half the window's width less a margin of 30. The six climbs below add up to 200, the
  // height that mainPlace() counts for a full swing.
  double sideways[6] = {0, 0.4, 0.8, 1, 0.8, 0.4};
  int climb[6] = {15, 20, 25, 60, 60, 20};
} levelPathLayout;

Size window() { return MultiResolutionData::getWinSize(); }

// The first tile is the start; eight lands follow in turn.
int mapTileSequence(int index) { return index == 0 ? 1 : 2 + (index - 1) % 8; }

// Two of the lands reach over the tile below them.
int mapTileOverlap(int index) {
  // Tile 1 also shows land 2, so its own overlap has to be tested before the general one.
  if (index == 1) return -22;
  return mapTileSequence(index) == 2 || mapTileSequence(index) == 7 ? -13 : 0;
}

void addLand(Node* scenery) {
  int top = 0;
  for (int i = 0; i < 90; ++i) {
    Picture tile = Picture::named("part" + std::to_string(mapTileSequence(i)) + ".png");
    if (!tile) continue;
    addSprite(scenery, tile, {0, float(top + mapTileOverlap(i))}, {.tag = i + 1, .anchor = {0.5f, 0}});
    // The overlap counts here too, so that the next tile starts at this one's real upper edge: a
    // tile 500 high at top 1000 with -13 is placed at 987 and leaves top at 1487. A missing
    // picture is skipped without moving top.
    top = int(tile.size().h + mapTileOverlap(i) + top);
  }
}

// Returns the height of the world.
float addEventBackdrop(Node* scenery) {
  auto& events = *ParallelManager::getSingleton();
  auto* ground = addSprite(scenery, events.getSpriteNamePerEvent(1), {}, {.anchor = {0.5f, 0}});
  // The scale that fits the ground to the window is reused for the other pictures, so they keep
  // their proportions to it.
  float scale = fitWidth(ground, window().w);
  float top = ground->size.h * scale;
  switch (events.getParallelEventNum()) {
    case EVENT_MOON:
      for (const char* frame : {"moon/background3.png", "moon/background2.png", "moon/background1.png"}) {
        top += addSprite(scenery, frame, {0, top}, {.anchor = {0.5f, 0}, .scale = scale})->size.h * scale;
      }
      break;
    case EVENT_SUGAR_HILLS:
      // This sky lies behind the ground and leaves top alone, so the height of the world stays
      // that of the ground picture.
      addSprite(scenery, "sugarHills/sugarHillsSky.png", {0, 0.48f * top},
                {.z = -1, .anchor = {0.5f, 0}, .scale = scale});
      break;
    case EVENT_TREASURE_ISLAND:
      addSprite(scenery, "TreasureIsland/tresureIslandSky.png", {0, top},
                {.z = -1, .anchor = {0.5f, 0.95f}, .scale = scale});
      break;
  }
  return top;
}

Layer* plainLayer() {
  auto* layer = make<Layer>();
  layer->anchor = {};
  return layer;
}

}  // namespace

Vec2 road::mainPlace(int level, float windowWidth) {
  const auto& [sideways, climb] = levelPathLayout;
  // Level 10 in a window 320 wide: swing 1 and step 3, so x is -130 and y is 65 + 200 + (15 + 20 +
  // 25 + 60) = 385. Odd swings go left, and the climb includes the step's own entry.
  int swing = (level - 1) / 6, step = (level - 1) % 6;
  int x = int(sideways[step] * int(windowWidth * 0.5 - 30));
  int y = std::accumulate(climb, climb + step + 1, 65 + 200 * swing);
  return {float(swing % 2 ? -x : x), float(y)};
}

Vec2 road::eventPlace(int event, int level) {
  // The table's rows are padded with zeros, so a level beyond a shorter event's own list gives (0,
  // 0) as well.
  if (event < 1 || event > EVENT_AIRSHIP || level < 1 || level > int(std::size(eventLevelPositions[0]))) return {};
  return eventLevelPositions[event - 1][level - 1];
}

void MapLayer::initBg() {
  logStep("INIT BG");
  // The sky hangs on the map and not in the scroll view, so it stays still while the land moves.
  auto* sky = add(make<Layer>(), 0);
  int height = int(frameSize("sky.png").h);
  for (int k = 0; k < 12; ++k) addElement("sky", sky, {float(int(window().w) / 2), float(k * height)}, {0.5f, 0});
}

void MapLayer::initLayers() {
  logStep("INIT LAYERS");
  Rect screen = MultiResolutionData::getVisibleRect();
  scrollView = add(KKScrollView::create({road::worldWidth, screen.at.y + screen.size.h}), 20, MAP_SCROLL_TAG);
  scrollView->setDirection(KKScrollView::Direction::vertical);
  // A glide of 20 points a frame goes on with 19, then 18.05, and falls below deaccelDistance
  // after 59 frames.
  scrollView->deaccelRate = 0.95f;
  scrollView->deaccelDistance = 1;
  scrollView->bounceDuration = 0.15f;
  // Must be set before setContentSize(), which works the ratio into the insets.
  scrollView->insetRatio = 0.2f;
  scrollView->moveInch = 7.0f / 160;
  scrollView->edgeResistance = 0.05f;
  scrollView->dragSpeedFactor = 1;

  sceneryLayer = scrollView->add(plainLayer(), 20);
  levelsLayer = scrollView->add(plainLayer(), 40, MAP_LEVELS_TAG);
  overlayLayer = scrollView->add(plainLayer(), 45);
  hudLayer = add(plainLayer(), 50);
}

void MapLayer::initMap() {
  logStep("INIT MAP");
  if (eventWorld) {
    // An event's height is that of its backdrop; the main road gets its height in initLevels(),
    // from the place of its last level.
    mapHeight = int(addEventBackdrop(sceneryLayer));
  } else {
    addLand(sceneryLayer);
  }
}

void MapLayer::initLevels() {
  logStep("INIT LEVELS");
  auto& game = *SharedGameData::getSingleton();
  int event = ParallelManager::getSingleton()->getParallelEventNum();
  int count = getNumberOfLevels();
  for (int level = count; level >= 1; --level) {  // in drawing order: lower levels lie above higher ones
    // Stars are read for levels already passed, and the list may be shorter than the road, hence
    // the second test before the index.
    int stars = level < progressLevel && level <= std::ssize(game.starsPerLevel) ? game.starsPerLevel[level - 1] : 0;
    int number = catalogueNumber(level);
    auto* button = MapLevel::create(level, progressLevel, arrival.newLevelUnlocked, stars, game.checkIsHard(number),
                                    game.checkHasDepent(number));
    if (!button) continue;
    button->position = eventWorld ? road::eventPlace(event, level) : road::mainPlace(level, window().w);
    button->passOpacity = true;
    levelsLayer->add(button, -level, level);
  }
  // With a window 600 high and the last button at 10000 this gives 360 + 10000 + 30 = 10390, which
  // leaves room above the road's end.
  if (!eventWorld) mapHeight = int(window().h * 0.6 + road::mainPlace(count, window().w).y + 30);
  scrollView->setContentSize({road::worldWidth, float(mapHeight)});
}

void MapLayer::initComingSoonArea() {
  // The rest builds on the mapHeight from initLevels() and replaces the content size set there, so
  // it has to run afterwards.
  if (eventWorld) return;
  logStep("INIT COMING SOON");
  float top = float(mapHeight);
  // A notch pushes the buttons down, so the world gets that much more sky and its sign stays clear of them.
  float notch = window().h - MultiResolutionData::getSafeMaxY();
  scrollView->setContentSize({road::worldWidth, top + notch});
  addElement("portalClouds", nullptr, {0, top - 130}, {0.5f, 1});
  // The band starts 170 below the old top and is 170 + notch high, so it ends exactly at the new
  // content height.
  auto* white = sceneryLayer->add(make<ColourLayer>(opaque(colour::white), Size{window().w, 170 + notch}), 30);
  white->position = {-0.5f * window().w, top - 170};
  addElement("moreLevels", nullptr, {0, top + 40}, {0.5f, 1});
  HelperAdd::addTextTitles(sceneryLayer, {-10, top - 160}, localisedText(text::moreLevelsSoon),
                           {.size = 18, .outline = 2, .outlineColour = {0, 146, 200}, .z = 30});
}

void MapLayer::scrollToCurrentLevel() {
  logStep("SCROLL");
  auto& game = *SharedGameData::getSingleton();
  auto& events = *ParallelManager::getSingleton();
  if (game.isBalloonLevel(currentLevel)) {
    currentLevel = game.findParentdependLevel(currentLevel);
    if (!arrival.chestRewardPending) setCurrentLevel(currentLevel);  // else the reward's popup needs the current level
  }
  if (arrival.eventFinished && event_floors::exist()) currentLevel = events.getParallelCurrentLevel() - 1;

  // The moon's tutorials scroll by themselves, and count from the bottom.
  bool onMoon = eventWorld && events.getParallelEventNum() == EVENT_MOON;
  // Levels below 6 stand near the bottom, where the view starts with its offset of 0. On the moon
  // a due tutorial decides instead of the level.
  if (onMoon ? eventTutorialDue() : currentLevel < 6) return;
  if (MapLevel* button = levelButton(std::min(currentLevel, SharedGameData::mainLevels))) scrollTo(button);
}

void MapLayer::scrollTo(const MapLevel* button) {
  // Brings the button to a quarter of the window's height: window 600 and button at 1000 give 150
  // - 1000 = -850. A button at 80 would give +70, which setContentOffset() clamps to 0 on a world
  // taller than the view.
  scrollView->setContentOffset({0, 0.25f * window().h - button->position.y});
}

void MapLayer::scrollMapForVideo() {
  // The target lies beyond the bounds. A timed move is not clamped, so the view runs on past the
  // top of the world.
  scrollView->setContentOffsetInDuration({0, -(scrollView->getContentSize().h + scrollView->size.h + window().h)}, 60);
}
