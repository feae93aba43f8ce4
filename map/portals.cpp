// The gates between the episodes: clouds and a lock over every thirtieth level that lies ahead, and the controls of the
// gate that the player stands before.
#include "economy/timed_items.h"
#include "map/hint_box.h"
#include "map/map_layer.h"
#include "platform/tickets.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// getNextPortalLevel() is the first level behind the gate, so the one to win is the level before
// it: for a gate at 31 the hint names level 30.
void showNextPortalHint() {
  int level = TicketManager::getSingleton()->getNextPortalLevel() - 1;
  showHintBox(localisedText(text::mustCompleteLevel) + std::to_string(level) + localisedText(text::toUnlockGate));
}

void showWaitHint() {
  auto& tickets = *TicketManager::getSingleton();
  auto& shop = *ShopManager::getSingleton();
  Node* box = showHintBox(localisedText(text::waitForLines), {242.5f, 80}, {230, 65});
  auto* bar = addSprite(box, "timebar-portal.png", {box->centre().x, 30}, {.z = 31, .passOpacity = true});
  auto* time = HelperAdd::addText(bar, bar->centre(), shop.convertSecondsToDate(tickets.getPortalSecondsLeft(), false),
                                  {.size = 10, .colour = colour::darkBrown, .z = 1});
  // The countdown runs on the label itself. The text is renewed before the test, so it also shows
  // the end of the wait; then the label stops its actions before it asks for the unlock, so that a
  // later tick cannot ask again.
  time->run(forever(delay(1), [time, &tickets, &shop] {
    long long left = tickets.getPortalSecondsLeft();
    logf("remain%lld", left);
    time->setText(shop.convertSecondsToDate(left, false));
    if (left > 0) return;
    time->stop();
    tickets.unlockPortal(PORTAL_BY_WAITING);
  }));
}

void addUnlockBalloon(MapLayer& map, Menu* menu, float y) {
  auto* balloon =
      menu->add(CustomMenuItemSprite::create("unlockBalloonFlipped.png", [&map] { map.showPopUp(UNLOCK_PORTAL); }), 31);
  balloon->position = {-4, y + 55};
  balloon->scale = 0.9f;
  balloon->run(bobbing({0, 3}, 1));

  auto* caption = HelperAdd::addTextTitles(balloon, balloon->centre() + Vec2{0, 6}, localisedText(text::unlockGateNow),
                                           {.outline = 1, .outlineColour = colour::green, .z = 1});
  Vec2 room = balloon->size.at(0.7f, 0.6f);
  // A caption that would have to shrink below 0.7 is fitted to a box of 70% by 60% of the balloon
  // instead.
  if (shrinkToWidth(caption, room.x) < 0.7f) HelperAdd::scaleTextToFit(caption, room.x, room.y);
}

// The wait may end before the player comes or while he is here. Whatever greets him goes first.
void openWhenWaitIsOver(const MapLayer& map) {
  auto& tickets = *TicketManager::getSingleton();
  // A refusal here costs nothing: the clock asks again a second later, so an unlock that meets a
  // busy map waits until the map is at rest.
  if (map.isAtRest() && !tickets.isPortalUnlocking()) tickets.unlockPortal(PORTAL_BY_WAITING);
}

void addClock(MapLayer& map, float y) {
  auto* clock = addSprite(map.overlayLayer, "map_clock.png", {0, y + 115}, {.z = 31, .passOpacity = true});
  clock->run(forever(delay(1), [&map] { openWhenWaitIsOver(map); }));
  addCentred(clock, "map_diktis.png", {.anchor = {0.5f, 0.1f}, .scale = 0.9f})->run(spinning(12));
  addCentred(clock, "level_gialada.png");
}

}  // namespace

// Each gate takes its height from the button of the level before it, so the layers and the level
// buttons must exist first.
void MapLayer::initPortals() {
  if (eventWorld) return;
  logStep("INIT PORTALS");
  auto* menu = overlayLayer->add(make<Menu>(), 40);
  bool first = true;
  for (int level = TicketManager::getSingleton()->getNextPortalLevel(); level <= SharedGameData::mainLevels;
       level += TicketManager::episodeLevels) {
    MapLevel* last = levelButton(level - 1);
    // A gate without that button is skipped with first still true, so the controls go to the next
    // gate that has one.
    if (!last) continue;
    float y = last->position.y;
    addElement("portalClouds", overlayLayer, {0, y + 10}, {0.5f, 0});
    // The balloon and the clock belong to the nearest gate alone. The clock also drives
    // openWhenWaitIsOver(), so a second one would repeat the check.
    if (first && ticketMode) {
      addUnlockBalloon(*this, menu, y);
      addClock(*this, y);
    } else {
      addElement("portal_lock", overlayLayer, {0, y + 80}, {0.5f, 0});
    }
    if (first) {
      auto* info = menu->add(CustomMenuItemSprite::create("info.png", ticketMode ? showWaitHint : showNextPortalHint));
      info->position = {50, y + 115};
    }
    first = false;
  }
}
