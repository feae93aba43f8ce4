// How chests make themselves known: a tip about the first level with a balloon mark, the flight of a chest that was
// just unlocked, and a hand that points at the first one.
#include <algorithm>

#include "map/daily_button.h"
#include "map/map_layer.h"
#include "map/spotlight.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int firstChestLevel = 29;
constexpr int firstSideLevel = sideLevel(1, 1);
constexpr const char* holeFrame = "box4.png";

struct Spot {
  Scale scale;
  Vec2 at;  // in the world
};

// The flags are flushed at once, so a hint that has begun does not come again after a sudden end
// of the game.
void spend(std::initializer_list<const char*> flags) {
  for (const char* flag : flags) store::set(flag, false);
  store::flush();
}

void goToLevel(MapLayer& map, int level) {
  map.setCurrentLevel(level);
  map.scrollToCurrentLevel();
}

// A chest stands below its level, too near the edge of the screen.
void makeRoomForChest(MapLayer& map) {
  // The shift is added to the present offset, so any scrolling to a level has to come before it.
  map.scrollView->setContentOffset({0, map.scrollView->getContentOffset().y + 80});
}

// The spot is fixed when the action is made, while the spotlight appears only when the action
// runs.
Action pointAt(MapLayer& map, Spot spot) {
  return
      [&map, spot] { map.addChestTutorial(spot.scale, spot.at, localisedText(text::beatAllLevels), holeFrame, true); };
}

// ---- the flight -----------------------------------------------------------------------------------------------------

Spot spotOnChest(const MapChest* chest, int type) {
  struct Fit {
    Scale scale;
    float rise;
  };
  static const Fit fits[][2] = {
      // by type: for two balloons at most, and for more
      {{{2.7f, 3.9f}, -15}, {{3, 4.5f}, -10}},
      {{{3, 4.05f}, -17}, {{3, 4.5f}, -10}},
      {{{3, 4.05f}, -22}, {{3.3f, 4.8f}, -14}},
  };
  // A type outside the table gets a general spot at the chest itself. This must stay ahead of the
  // lookup, which uses type - 1 as its index.
  if (type < CHEST_WOODEN || type > CHEST_GOLDEN) return {{3.3f, 4.5f}, chest->worldPosition()};
  // The comparison picks the column: two levels give 0, three give 1.
  Fit fit = fits[type - 1][chest->levels.size() > 2];
  // The spot lies above the chest's position by its height as shown plus the rise. A picture 100
  // high at scale 0.6 with a rise of -15 gives 60 - 15 = 45.
  return {fit.scale, chest->worldPosition() + Vec2{0, chest->size.h * chest->scale.y + fit.rise}};
}

void flyIn(MapChest* chest, Action landed) {
  float height = MultiResolutionData::getWinSize().h;
  // The landing place is kept before the chest is lifted by the height of the screen, as the whole
  // curve is built from it.
  Vec2 landing = chest->position;
  chest->position.y += height;
  Curve way{landing, landing + Vec2{-150, 0.7f * height}, landing + Vec2{150, 0.4f * height}};
  chest->run(seq(curveTo(way, 5).easeInOut(2), std::move(landed)));
  // The swaying takes 1.5 + 2.5 + 1.1 = 5.1 seconds, so the chest comes upright just after its
  // flight of 5 seconds.
  chest->run(seq(rotateTo(20, 1.5f).easeInOut(2), rotateTo(-20, 2.5f).easeInOut(2), rotateTo(0, 1.1f).easeInOut(2)));
}

bool reveal(MapLayer& map, const MapLevel* lastWon) {
  bool quit = SharedGameData::getSingleton()->getQuited();
  // After a level was quit, the current level is still the chest's parent. Otherwise the player
  // has moved on by one, and the parent lies behind.
  MapChest* chest = map.chestAt(quit ? map.currentLevel : map.currentLevel - 1);
  if (!chest) return false;
  makeRoomForChest(map);
  // Only a tap on the chest ends the pointer, so it never points at one that cannot be opened.
  if (lastWon->hasChest && chest->unlockState == 1 && store::get(key::isBalloonFirstTime2, true)) {
    spend({key::isBalloonFirstTime2, key::isBalloonFirstTime1});
    // The spot is worked out before flyIn lifts the chest, so it marks the landing place and not
    // the start of the flight.
    flyIn(chest, pointAt(map, spotOnChest(chest, lastWon->chestType)));
  } else {
    // checkForPopup leaves the touches locked when an arrival is running, so the landing has to
    // free them. In the other branch addChestTutorial does it.
    flyIn(chest, [&map] { map.unlockTouch(); });
  }
  return true;
}

// ---- the tip --------------------------------------------------------------------------------------------------------

bool showTip(MapLayer& map, bool lateComer) {
  MapLevel* button = map.levelButton(lateComer ? firstChestLevel : map.progressLevel);
  if (!button || !button->hasChest) return false;
  // The step forward stops at the progress level: with progress 29, a current level of 28 becomes
  // 29, and 29 stays.
  if (!lateComer) SharedGameData::getSingleton()->setcurrentLevel(std::min(map.currentLevel + 1, map.progressLevel));
  // The map moves first, because the spot below is taken from the button's place in the world.
  map.scrollTo(button);
  stage::log("\nFirst time before you play a balloon depend level");
  spend({key::isBalloonFirstTime1});

  Vec2 at = button->worldPosition();
  Spot spot = lateComer ? Spot{0.83f * 3, at + Vec2{6, 7}} : Spot{{0.83f * 3, 1.15f * 3}, at + Vec2{4, 18}};
  map.run(after(1, [&map, spot] {
    map.addChestTutorial(spot.scale, spot.at, localisedText(text::completeBalloonLevels), holeFrame, false);
  }));
  return true;
}

// A player who had passed the first chest before the tip is shown it.
void afterTip(MapLayer& map) {
  map.unlockTouch();
  // checkForChest has already spent this flag for players who came in time, so for them the tip
  // ends here.
  if (!store::get(key::chestForFirstTime, true)) return;
  spend({key::chestForFirstTime});
  MapChest* chest = map.chestAt(firstChestLevel);
  MapLevel* parent = map.levelButton(SharedGameData::getSingleton()->findParentdependLevel(firstSideLevel));
  if (!chest || !parent) return map.scrollToCurrentLevel();
  map.scrollTo(map.levelButton(firstChestLevel + 1));
  makeRoomForChest(map);
  spend({key::isBalloonFirstTime2, key::isBalloonFirstTime1});
  // Measured after the scrolling: the middle of the screen across, and 55 below the parent level.
  Vec2 at{0.5f * MultiResolutionData::getWinSize().w, parent->worldPosition().y - 55};
  chest->run(after(0.1f, pointAt(map, {{2.7f, 4.2f}, at})));
}

// ---- the pointer ----------------------------------------------------------------------------------------------------

void addHand(Node* content, Vec2 at) {
  auto* hand = addSprite(content, "chest_tut_hand.png", at, {.z = 2, .anchor = {0, 1}});
  // Both cycles last 0.5 + 0.3 = 0.8 seconds, so the hand shrinks as it dips and grows as it
  // returns.
  hand->run(forever(all(seq(scaleTo(0.8f, 0.5f), scaleTo(1, 0.3f)).easeInOut(2),
                        seq(moveTo(at - Vec2{0, 10}, 0.5f), moveTo(at, 0.3f)).easeInOut(2))));
}

// Touches pass where the chest lands on every screen, and wherever the shade is open.
void passOnlyToChest(Node* shade, const Sprite* hole) {
  Size gap = frameSize("box7.png");
  Rect open{{0.5f * MultiResolutionData::getWinSize().w - 0.4f * gap.w, 55}, {gap.w, 1.2f * gap.h}};
  // True means that the shade keeps the touch, so the answer is the reverse of being inside. The
  // lit box is copied now and does not follow later changes of the hole.
  auto taken = [open, lit = hole->box()](Touch touch) {
    bool inside = open.has(touch.at) || lit.has(touch.at);
    stage::log(inside ? "Pressed in" : "Pressed out");
    return !inside;
  };
  shade->listen({.began = taken, .swallow = true});
}

}  // namespace

// True tells the caller that a flight or a tip has begun, which will unlock the touches itself.
bool MapLayer::checkForChest(bool chestBehind, bool chestAhead) {
  if (eventWorld) return false;
  auto& game = *SharedGameData::getSingleton();
  // With the flag unspent, progress 30 makes a latecomer and progress 29 does not.
  bool lateComer = store::get(key::chestForFirstTime, true) && progressLevel > firstChestLevel;
  if (lateComer) {
    // No chest was unlocked just now for a latecomer, so the flag is raised here to pass the gate
    // below.
    game.setChestUnlock(true);
  } else {
    spend({key::chestForFirstTime});
  }
  if (!game.getChestUnlock()) return false;

  int saved = currentLevel;
  MapLevel* lastWon = levelButton(lateComer ? firstChestLevel - 1 : progressLevel - 1);
  if (levelButton(currentLevel) && lastWon) {
    // The flight of a chest goes before the tip. A latecomer gets only the tip, and his chest is
    // shown by afterTip.
    if (!lateComer && (chestBehind || lastWon->hasChest)) {
      arrival.chestArrivalRunning = reveal(*this, lastWon);
    } else if (chestAhead || store::get(key::isBalloonFirstTime1, true)) {
      arrival.chestArrivalRunning = showTip(*this, lateComer);
    }
    if (!arrival.chestArrivalRunning) goToLevel(*this, saved);
  }
  // Both flags are cleared only now, since reveal still reads getQuited. Left standing, they would
  // affect the next arrival.
  game.setChestUnlock(false);
  game.setQuited(false);
  return arrival.chestArrivalRunning;
}

void MapLayer::addChestTutorial(Scale spotScale, Vec2 spotPosition, const std::string& text,
                                const std::string& spotFrame, bool pointAtChest) {
  // The pointer needs the chest to be touchable. The plain tip keeps the map locked until the skip
  // leads to afterTip.
  if (pointAtChest) unlockTouch();
  Spotlight spotlight(*this, text, {.shadeTag = CHEST_TUTORIAL_SHADE_TAG, .contentTag = CHEST_TUTORIAL_LAYER_TAG});
  Sprite* hole = spotlight.addHole(spotFrame, spotPosition, spotScale);
  if (!pointAtChest) return spotlight.addSkip([this] { afterTip(*this); });

  if (daily()) daily()->lockDaily();
  scrollView->setTouchEnabled(false);  // or the chest could be dragged out of reach
  addHand(spotlight.content, spotPosition);
  passOnlyToChest(spotlight.shade, hole);
}

void MapLayer::removeChestTutorial() {
  unlockTouch();
  remove(CHEST_TUTORIAL_LAYER_TAG);
  // Every tap that opens a chest comes through here. Without a shade there was no tutorial, and
  // the map must not scroll.
  if (!remove(CHEST_TUTORIAL_SHADE_TAG)) return;
  scrollView->setTouchEnabled(true);
  // The first chest may be far behind the player.
  MapLevel* button = levelButton(currentLevel);
  if (button && !MultiResolutionData::getVisibleRect().has(button->worldPosition())) scrollTo(button);
}
