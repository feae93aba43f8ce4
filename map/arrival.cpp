// The one thing that greets the player on the map: a popup, the daily reward, or news of a chest.
#include <utility>

#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "map/daily_button.h"
#include "map/map_layer.h"
#include "platform/achievements.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/popup_manager.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int MAP_PROGRESS_ACTION_TAG = 1567;
constexpr float afterUnlockAnimation = 3.5f;  // seconds

void announceEvent(MapLayer& map) {
  auto& events = *ParallelManager::getSingleton();
  if (events.canStartPreview()) {
    events.startPreview();
    map.eventPreviewStarted = true;
  }
  if (events.canUnlockPreview()) {
    events.unlockPreview();
    map.eventPreviewStarted = true;
  }
}

void readEventProgress(MapLayer& map) {
  map.eventFinished = map.progressLevel > map.getNumberOfLevels();
  if (map.eventFinished || !event_floors::exist()) return;
  map.eventFloorComplete = event_floors::prizeDue() > 0;
  map.eventObjectivesMissing = event_floors::giftsMissing();
  if (map.eventObjectivesMissing) map.reopenBalloonChest = map.reopenLevelStart = false;
}

// The daily reward and the achievements offer themselves once in a run of the game.
void chooseOffer(MapLayer& map) {
  auto& game = *SharedGameData::getSingleton();
  auto& social = *SyncInterface::getSingleton();
  map.showConnectOffer = ShopManager::getSingleton()->willShowInvitePopUp() && social.isNetworkAvailable() &&
                         !social.isFacebookSessionActive();
  if (map.showConnectOffer || map.inEventWorld()) return;
  if (map.daily() && !map.daily()->getIsClaimed()) map.showDailyPanel = std::exchange(game.dailyOfferPending, false);
  if (map.showDailyPanel || GamecenterManager::getSingleton()->getNumofFinishedAchievments() == 0) return;
  map.showAchievementsNotice = std::exchange(game.achievementsOfferPending, false);
}

// The steps below return whether they have begun something that will unlock the map.

bool openAfter(MapLayer& map, float seconds, PopUpId id) {
  map.run(after(seconds, [&map, id] { map.showPopUpWithDelay(id); }));
  return true;
}

bool offerNoAds(MapLayer& map) {
  VideoManager::getSingleton()->noAdsPopupRequested = false;
  return !store::get(key::isFirstTimeBuy, false) && openAfter(map, 1, REMOVE_ADS_OFFER);
}

bool celebrateEvent(MapLayer& map) {
  if (!event_floors::exist()) return openAfter(map, 0.2f, PARALLEL_PRIZE);
  map.addFireworksAnim();
  return openAfter(map, 5, event_floors::prizeDue() ? PARALLEL_FLOOR_COMPLETE : PARALLEL_PRIZE);
}

bool reopenLevel(MapLayer& map) {
  MapLevel* current = map.levelButton(map.currentLevel);
  MapLevel* previous = map.levelButton(map.currentLevel - 1);
  if (!current || !previous) return map.checkForChest(false, false);
  if (previous->hasChest) return map.checkForChest(true, false);
  if (current->hasChest && store::get(key::isBalloonFirstTime1, true)) return map.checkForChest(false, true);
  if (!LivesCounter::getSingleton()->canPlay()) return openAfter(map, 1, GET_LIVES);
  return openAfter(map, map.newLevelUnlocked ? afterUnlockAnimation : 1, LEVEL_START);
}

// A prize goes before the offer to remove advertisements, which then waits for the next arrival.
bool greet(MapLayer& map) {
  if (map.eventFinished) return celebrateEvent(map);
  if (map.eventFloorComplete) return openAfter(map, 0.2f, PARALLEL_FLOOR_COMPLETE);
  if (VideoManager::getSingleton()->noAdsPopupRequested && !map.chestRewardPending) return offerNoAds(map);
  if (map.eventPreviewStarted) {
    return openAfter(map, map.newLevelUnlocked ? afterUnlockAnimation : 0.2f, PARALLEL_START);
  }
  if (map.reopenBalloonChest) return openAfter(map, 1, BALLOON_POP_START);
  if (map.chestRewardPending) return openAfter(map, 1, BALLOON_POP_REWARDS);
  if (map.reopenLevelStart) return !map.ticketMode && reopenLevel(map);
  if (map.showConnectOffer) {
    ShopManager::getSingleton()->resetInvitePopup();
    return openAfter(map, 0.2f, FACEBOOK_BENEFITS);
  }
  if (map.showAchievementsNotice) return openAfter(map, 0.2f, ACHIEVEMENTS);
  if (!map.showDailyPanel) return map.checkForChest(false, false);
  map.daily()->openDaily();
  return false;
}

}  // namespace

void MapLayer::initPopupLogic() {
  auto& game = *SharedGameData::getSingleton();
  reopenLevelStart = std::exchange(game.levelExitFlags.reopenLevelStart, false);
  reopenBalloonChest = game.levelExitFlags.reopenBalloonChest;
  game.resetMapFlags();

  // After the last level there is no next one to offer.
  bool roadEnds = progressLevel > getNumberOfLevels() || !game.hasDefinition(catalogueNumber(progressLevel));
  if (newLevelUnlocked && roadEnds) reopenLevelStart = false;

  if (eventWorld) {
    readEventProgress(*this);
  } else {
    announceEvent(*this);
  }
  if (!eventPreviewStarted && !reopenLevelStart && !eventFinished && !eventFloorComplete && !eventObjectivesMissing &&
      !reopenBalloonChest) {
    chooseOffer(*this);
  }
}

void MapLayer::checkForPopup() {
  logStep("INIT CHECK FOR POPUP");
  // A chest's reward has made its holder the current level. Only the reward's own popup takes that back.
  if (chestRewardPending && (eventPreviewStarted || reopenBalloonChest)) setCurrentLevel(currentLevel);
  if (!greet(*this)) unlockTouch();
  TicketManager::getSingleton()->portalCloudUnlocked = false;  // this map shows it open
  // Levels that could not be taken over just now are no news.
  if (DatabaseHelper::getSingleton()->awaitsLevels()) return;
  run(forever(delay(0.01f), [this] { newProgressActionCallback(); }), MAP_PROGRESS_ACTION_TAG);
}

void MapLayer::showPopUpWithDelay(int id) {
  logStep("INIT SHOW POPUP WITH DELAY");
  showPopUp(id);
  unlockTouch();
}

// News of saved progress wait until the player has nothing else before him.
void MapLayer::newProgressActionCallback() {
  auto& database = *DatabaseHelper::getSingleton();
  if (!database.awaitsLevels() || !database.safeToShowPopUpNewProgress || !isAtRest()) return;
  showPopUp(FACEBOOK_PROGRESS_CHANGED);
  stop(MAP_PROGRESS_ACTION_TAG);
}
