/*
 * Builds a level's button, keeps its look in step with its state and turns a tap into a popup.
 * MapLevel::init settles the state first, because the bubble, the outline and the badges are
 * chosen from it. A level reached later is not rebuilt: animateUnlock lays an open bubble over the
 * locked one. A tap passes through onTouchBegan and onTouchEnded to choose, which stores the level
 * and asks the map for the popup. The art also follows the world shown, which is asked of
 * ParallelManager at each use.
 */
#include "map/level_button.h"

#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "map/hint_box.h"
#include "map/looks.h"
#include "map/map_layer.h"
#include "platform/tickets.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int LEVEL_LOCK_TAG = 32;
constexpr int mainMap = 0;  // in place of an event's number
constexpr int finalLevel = event_floors::count * event_floors::levelsEach + 1;

constexpr Rgba navyOutline{0, 25, 116, 212}, berryOutline{140, 0, 62, 212}, lockedOutline{106, 10, 106, 150};
constexpr Rgb violet{96, 77, 180}, hardRed{145, 0, 68};

int world() {
  auto& events = *ParallelManager::getSingleton();
  return events.getIsParallel() ? events.getParallelEventNum() : mainMap;
}

bool hasFloors() { return world() != mainMap && event_floors::exist(); }
std::string bubbleArt(bool hard, const std::string& file) { return hard ? "hard/" + file : file; }
std::string inactiveBubbleFrame(bool hard) { return bubbleArt(hard, "level_bubble_inactive2.png"); }

// The special cases come first: floors override everything, then hard levels and the main map
// share one file name, and only a normal event level reaches the last choice. There justUnlocked
// matters in EVENT_TREASURE_ISLAND alone.
std::string activeBubbleFrame(bool hard, bool justUnlocked) {
  if (hasFloors()) return event_floors::picture(hard ? "hardLevel.png" : "normalLevel.png");
  if (hard || world() == mainMap) return bubbleArt(hard, "level_bubble.png");
  bool sugar = world() == EVENT_SUGAR_HILLS || (world() == EVENT_TREASURE_ISLAND && !justUnlocked);
  return sugar ? "sugarHills/sugarbubble.png" : "vippasRoom/questBubbles.png";
}

Rgba openOutline(bool hard) {
  if (hard) return opaque(hardRed);
  if (hasFloors()) return opaque(violet);
  return world() == mainMap || world() == EVENT_SUGAR_HILLS ? navyOutline : berryOutline;
}

bool endsFloor(int level) { return level % event_floors::levelsEach == 0 || level == finalLevel; }

// What the level collects, and how many of it the player has.
void addObjectiveBadge(MapLevel* button) {
  int level = button->level;
  float dy = button->hard ? -5 : 0;
  addSprite(button, event_floors::collectableFrame(level), {23, 13 + dy},
            {.z = 4, .scale = endsFloor(level) ? 0.36f : 0.35f});
  HelperAdd::addTextTitles(
      button, {32, 12 + dy}, std::to_string(event_floors::collected(level)),
      {.size = 10, .colour = button->hard ? hardRed : violet, .z = 5, .anchor = {0, 0.5f}, .shrinkTo = {20, 0}});
}

// The lock that the player stands before offers the missing gifts.
void addFloorLock(MapLevel* button) {
  button->numberLabel->visible = false;
  addCentred(button, event_floors::picture("lock.png"), {.z = 3, .tag = LEVEL_LOCK_TAG});
  int progress = ParallelManager::getSingleton()->getParallelProgressLevel();
  // Only the first level after the progress level makes the offer: with progress 4 that is level
  // 5, and not the lock of a later floor.
  if (button->level != progress + 1 || !event_floors::giftsMissing()) return;
  auto* offer =
      HelperAdd::addButton(button, button->centre(), "", {.frame = inactiveBubbleFrame(button->hard), .tag = 1}, [] {
        if (MapLayer* map = MapLayer::onScreen()) map->showPopUp(PARALLEL_GET_MORE);
      });
  offer->opacity = 40;
}

void choose(MapLayer& map, int level) {
  auto& game = *SharedGameData::getSingleton();
  // hasDefinition wants the catalogue's number, while the setters below take the number within the
  // world shown.
  if (!game.hasDefinition(map.catalogueNumber(level))) {
    showHintBox(localisedText(text::moreLevelsSoon));
    return;
  }
  // Both refusals come before anything is stored, so a tap without lives leaves the current level
  // as it was.
  if (!LivesCounter::getSingleton()->canPlay()) return map.showPopUp(GET_LIVES);
  if (map.inEventWorld()) {
    ParallelManager::getSingleton()->setParallelCurrentLevel(level);
  } else {
    game.setcurrentLevel(level);
  }
  map.showPopUp(LEVEL_START);
}

}  // namespace

MapLevel* MapLevel::create(int level, int progressLevel, bool newLevelUnlocked, int stars, bool hard, bool depends) {
  auto* button = make<MapLevel>();
  return button->init(level, progressLevel, newLevelUnlocked, stars, hard, depends) ? button : nullptr;
}

bool MapLevel::init(int number, int progressLevel, bool newLevelUnlocked, int stars, bool isHard, bool depends) {
  if (!setPicture("map_level_empty.png")) return false;
  level = number;
  hard = isHard;
  scale = baseScale;
  // With progressLevel 7, level 5 is played, 7 is current and 8 keeps the default LEVEL_LOCKED.
  // With `depends` set, level 5 would stay locked as well.
  if (level < progressLevel && !depends) levelState = LEVEL_PLAYED;
  if (level == progressLevel) {
    // A level that was just reached stays locked until the player's picture has come to it.
    bool behindPortal = world() == mainMap && TicketManager::getSingleton()->isTicketMode();
    if (!behindPortal && !newLevelUnlocked) levelState = LEVEL_CURRENT;
  }

  addBubble();
  addLabelToLevel();
  touchListener = listen({.began = [this](Touch touch) { return onTouchBegan(touch); },
                          .moved = [this](Touch touch) { onTouchMoved(touch); },
                          .ended = [this](Touch touch) { onTouchEnded(touch); }});
  if (!hasFloors()) setNumberOfStars(stars);
  if (levelState == LEVEL_LOCKED) {
    numberLabel->opacity = 100;
    bubble->opacity = 150;
    if (hasFloors() && endsFloor(level)) addFloorLock(this);
    return true;
  }
  if (levelState == LEVEL_CURRENT) animateProgressLevel();
  if (hasFloors()) addObjectiveBadge(this);
  return true;
}

void MapLevel::addBubble() {
  bool locked = levelState == LEVEL_LOCKED;
  bubble = addCentred(this, locked ? inactiveBubbleFrame(hard) : activeBubbleFrame(hard, false), {.z = 1});
}

void MapLevel::addLabelToLevel() {
  numberLabel = add(make<Label>(std::to_string(level), font::title, level >= 100 ? 22 : 25), 3);
  numberLabel->position = centre() + Vec2{-1, (hard ? 0.0f : 3.0f) + (hasFloors() ? 3.0f : 0.0f)};
  numberLabel->setOutline(levelState == LEVEL_LOCKED ? lockedOutline : openOutline(hard), 1);
}

void MapLevel::setNumberOfStars(int stars) {
  if (stars > 3) return;
  for (int n = 1; n <= stars; ++n) {
    // Each star adds a picture of its own over the same centre: two stars add level_bubble1.png
    // and level_bubble2.png. Zero adds none.
    addCentred(this, bubbleArt(hard, "level_bubble" + std::to_string(n) + ".png"), {.z = 5});
  }
}

void MapLevel::markChest(int type) {
  hasChest = true;
  chestType = type;
  Vec2 at = hard ? bubble->size.at(1, 0.7f) - Vec2{4, 0} : bubble->size.at(1, 0.75f) - Vec2{3, 0};
  // As a child of the bubble the marker moves with it, so init must have run before. It has its
  // own opacity, which unlockLevel raises together with the bubble's.
  balloonMarker = addSprite(bubble, "map_level_balloons.png", at, {.opacity = levelState == LEVEL_LOCKED ? 150 : 255});
}

void MapLevel::unlockLevel() {
  // This holds for the current level too, since a tap asks only whether the level is locked.
  levelState = LEVEL_PLAYED;
  numberLabel->opacity = bubble->opacity = 255;
  numberLabel->setOutline(openOutline(hard));
  if (balloonMarker) balloonMarker->opacity = 255;
}

void MapLevel::animateProgressLevel() {
  HelperAdd::addNewRaysAnimation(this, {.z = -1, .rayScale = 0.7f, .offset = {0, 5}, .seconds = 0.7f});
  numberLabel->run(idling());
  bubble->run(idling());
}

void MapLevel::animateUnlock() {
  unlockLevel();
  if (hasFloors()) {
    remove(LEVEL_LOCK_TAG);
    numberLabel->visible = true;
    // Without floors the old bubble stays visible under the new one while that fades in.
    bubble->visible = false;
    addObjectiveBadge(this);
  }
  // Layer 2 puts it over the old bubble at 1 and under the number at 3. `bubble` goes on pointing
  // at the old one.
  auto* fresh = addCentred(this, activeBubbleFrame(hard, true), {.z = 2, .opacity = 0});
  if (balloonMarker) fresh->add(balloonMarker);  // it would lie under the new bubble
  fresh->run(fadeIn(0.5f));
  fresh->run(idling());
  numberLabel->run(idling());

  auto* sparks = add(make<Particles>("particleLevelUnlock.plist"), 100, 1);
  sparks->position = centre();
  sparks->scale = 0.5f;
  playSound("levelP");
  if (level == SharedGameData::getSingleton()->getProgressLevel()) animateProgressLevel();
}

// Of 780 buttons some twenty are on the screen. The margin leaves room for rays and for the player's picture on its
// way.
void MapLevel::draw(Painter& painter) {
  constexpr float margin = 200;
  // The test covers 200 to each side: for a button at 0, 1000 it is the square from -200, 800 to
  // 200, 1200.
  if (painter.sees({position - Vec2{margin, margin}, {2 * margin, 2 * margin}})) Sprite::draw(painter);
}

// ---- the finger -----------------------------------------------------------------------------------------------------

bool MapLevel::onTouchBegan(Touch touch) {
  if (!hit(touch.at)) return false;
  tap.begin(touch);
  run(springTo(baseScale + 0.1f));
  return true;
}

void MapLevel::onTouchMoved(Touch touch) {
  tap.follow(touch);
  MapLayer* map = MapLayer::onScreen();
  if (map && map->levelEditMode) position = parent()->toLocal(touch.at);
}

void MapLevel::onTouchEnded(Touch touch) {
  // This comes before the checks, so the button shrinks back also when the touch does not count as
  // a tap.
  run(springTo(baseScale));
  // A finger that dragged the map may lift over the button again; more than one drawn width of
  // travel is no tap.
  if (!hit(touch.at) || !tap.stayedWithin(size.w * baseScale)) return;
  stage::log("Level selected");
  MapLayer* map = MapLayer::onScreen();
  if (map && levelState != LEVEL_LOCKED && !map->levelEditMode && !map->underPopUp()) choose(*map, level);
}
