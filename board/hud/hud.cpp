/*
 * Small services for the HUD and the lessons: locking the gear, closing the question about giving
 * up, showing a notice, and telling what the running level collects for an event. The gear is
 * looked up through the running board at each call, so nothing here keeps a pointer to it. The
 * gift's colour follows from the event's current level and its floor.
 */
#include "board/hud/hud.h"

#include "app/kit/kit.h"
#include "app/settings_panel.h"
#include "board/scene/game_scene.h"
#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "popups/popup_manager.h"

using namespace stage;

namespace {

Settings* gear() {
  GameScene* board = runningBoard();
  return board ? board->hudLayer->child<Settings>(SETTINGS_TAG) : nullptr;
}

}  // namespace

void lockGear() {
  if (Settings* settings = gear()) settings->lockSettings();
}

void unlockGear() {
  if (Settings* settings = gear()) settings->unlockSettings();
}

void closeExitQuestion() {
  // Only when that question lies at the bottom are the popups cleared; others stay open.
  if (auto& popups = *PopUpManager::getSingleton(); popups.bottomId() == EXIT) popups.clearPopUps();
}

void showNotice(Node* hudLayer, const std::string& text, const Notice& notice) {
  hudLayer->remove(NOTICE_BOX_TAG);
  auto* box = addNineSlice(hudLayer, "tutbox.png", {242.5f, 59.15f}, notice.at,
                           {.z = notice.z,
                            .tag = NOTICE_BOX_TAG,
                            .anchor = {notice.anchorX, 0.5f},
                            .scale = notice.scale,
                            .opacity = 0,
                            .passOpacity = true});
  HelperAdd::addText(
      box, box->centre(), text,
      {.size = notice.fontSize, .colour = colour::darkBrown, .z = 1000, .tag = NOTICE_BOX_TAG, .shrinkTo = {220, 40}});
  box->run(seq(fadeIn(0.2f), delay(notice.seconds), fadeOut(0.3f), removeSelf()));
}

bool inCollectingEvent() { return ParallelManager::getSingleton()->getIsParallel() && event_floors::exist(); }

char chestColour() {
  int level = ParallelManager::getSingleton()->getParallelCurrentLevel(), floor = event_floors::ofLevel(level);
  // With four levels to a floor, floor 2 collects gifts while the level is below 8; level 8 gives
  // 0.
  return inCollectingEvent() && level < floor * event_floors::levelsEach ? event_floors::giftColour(floor) : 0;
}
