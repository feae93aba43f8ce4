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

bool announceEvent() {
  auto& events = *ParallelManager::getSingleton();
  const bool starts = events.canStartPreview();
  if (starts) events.startPreview();
  const bool unlocks = events.canUnlockPreview();
  if (unlocks) events.unlockPreview();
  return starts || unlocks;
}

void readEventProgress(const MapLayer& map, MapArrival& arrival) {
  arrival.eventFinished = map.progressLevel > map.getNumberOfLevels();
  if (arrival.eventFinished || !event_floors::exist()) return;
  arrival.eventFloorComplete = event_floors::prizeDue() > 0;
  arrival.eventObjectivesMissing = event_floors::giftsMissing();
  if (arrival.eventObjectivesMissing) arrival.reopenBalloonChest = arrival.reopenLevelStart = false;
}

// The daily reward and the achievements offer themselves once in a run of the game.
void chooseOffer(const MapLayer& map, MapArrival& arrival) {
  auto& game = *SharedGameData::getSingleton();
  auto& social = *SyncInterface::getSingleton();
  arrival.showConnectOffer = ShopManager::getSingleton()->willShowInvitePopUp() && social.isNetworkAvailable() &&
                             !social.isFacebookSessionActive();
  if (arrival.showConnectOffer || map.inEventWorld()) return;
  if (map.daily() && !map.daily()->getIsClaimed()) {
    arrival.showDailyPanel = std::exchange(game.dailyOfferPending, false);
  }
  if (arrival.showDailyPanel || GamecenterManager::getSingleton()->getNumofFinishedAchievments() == 0) return;
  arrival.showAchievementsNotice = std::exchange(game.achievementsOfferPending, false);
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
  return openAfter(map, map.arrival.newLevelUnlocked ? afterUnlockAnimation : 1, LEVEL_START);
}

// A prize goes before the offer to remove advertisements, which then waits for the next arrival.
bool greet(MapLayer& map) {
  const MapArrival& arrival = map.arrival;
  if (arrival.eventFinished) return celebrateEvent(map);
  if (arrival.eventFloorComplete) return openAfter(map, 0.2f, PARALLEL_FLOOR_COMPLETE);
  if (VideoManager::getSingleton()->noAdsPopupRequested && !arrival.chestRewardPending) return offerNoAds(map);
  if (arrival.eventPreviewStarted) {
    return openAfter(map, arrival.newLevelUnlocked ? afterUnlockAnimation : 0.2f, PARALLEL_START);
  }
  if (arrival.reopenBalloonChest) return openAfter(map, 1, BALLOON_POP_START);
  if (arrival.chestRewardPending) return openAfter(map, 1, BALLOON_POP_REWARDS);
  if (arrival.reopenLevelStart) return !map.ticketMode && reopenLevel(map);
  if (arrival.showConnectOffer) {
    ShopManager::getSingleton()->resetInvitePopup();
    return openAfter(map, 0.2f, FACEBOOK_BENEFITS);
  }
  if (arrival.showAchievementsNotice) return openAfter(map, 0.2f, ACHIEVEMENTS);
  if (!arrival.showDailyPanel) return map.checkForChest(false, false);
  map.daily()->openDaily();
  return false;
}

}  // namespace

void MapLayer::initPopupLogic() {
  auto& game = *SharedGameData::getSingleton();
  const LevelExitFlags left = std::exchange(game.levelExitFlags, {});
  // The new level opens when the player's picture comes to it from the one before, so there must be one.
  arrival.newLevelUnlocked = left.newLevelUnlocked && progressLevel > 1;
  // After the last level there is no next one to offer.
  const bool roadEnds = progressLevel > getNumberOfLevels() || !game.hasDefinition(catalogueNumber(progressLevel));
  arrival.reopenLevelStart = left.reopenLevelStart && !(arrival.newLevelUnlocked && roadEnds);
  arrival.reopenBalloonChest = left.reopenBalloonChest;

  if (eventWorld) {
    readEventProgress(*this, arrival);
  } else {
    arrival.eventPreviewStarted = announceEvent();
  }
  if (!arrival.eventPreviewStarted && !arrival.reopenLevelStart && !arrival.eventFinished &&
      !arrival.eventFloorComplete && !arrival.eventObjectivesMissing && !arrival.reopenBalloonChest) {
    chooseOffer(*this, arrival);
  }
}

void MapLayer::checkForPopup() {
  logStep("INIT CHECK FOR POPUP");
  // A chest's reward has made its holder the current level. Only the reward's own popup takes that back.
  if (arrival.chestRewardPending && (arrival.eventPreviewStarted || arrival.reopenBalloonChest))
    setCurrentLevel(currentLevel);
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
