/*
 * Decides when videos may be shown and hands out what a watched one earns. showRewardedVideo
 * remembers the type and marks a reward as pending; giveReward takes that mark, gives lives or
 * gems at once and posts the visible part to the stage. Extra moves are given wholly on the stage
 * by giveMoves, which keeps them due if the game cannot take them.
 */
#include "economy/videos.h"

#include "economy/above.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "stage/frame.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int interstitialsFrom = 18;  // level
constexpr int rewardedMoves = 2;

std::string placementOf(int type) {
  switch (type) {
    case REWARDED_MOVES:
      return "MovesPlacement";
    case REWARDED_LIVES:
      return "LivesPlacement";
    case REWARDED_GEMS:
      return "GemsPlacement";
  }
  // The callers read an empty name as a type without a video.
  return "";
}

void report(const char* reward) {
  const int level = SharedGameData::getSingleton()->getProgressLevel();
  above::sendEvent("Show_Ads", {{"Level", std::to_string(level)}, {"Reward", reward}, {"Type", "rewarded"}});
}

// Where the lives have filled up meanwhile, it waits in the mailbox.
void giveLife() {
  auto& lives = *LivesCounter::getSingleton();
  lives.updateStatus();
  if (lives.getRemainingLives() < lives.getFullLives()) return lives.addLive();
  SharedGameData::mailLivesFromMascot(1);
}

}  // namespace

void VideoManager::init() {
  store::set(key::InterVideoWatched, 0);
  firstRun = isFirstRun();
}

bool VideoManager::canShowRewardedVideo(int type) {
  log("is called anShowRewardedVideo");
  const std::string placement = placementOf(type);
  if (placement.empty()) return false;
  if (type == REWARDED_MOVES && !ParallelManager::getSingleton()->isWorthPlaying()) return false;
  // Comes before the checks of cap and readiness, since moves already due need no new video.
  if (type == REWARDED_MOVES && movesDue) return true;
  log("can load ad");
  return !isPlacementCappedReached(placement) && above::isRewardVideoReady();
}

void VideoManager::showRewardedVideo(int type) {
  selected = type;
  if (type == REWARDED_MOVES && movesDue) return post([] { getSingleton()->giveMoves(); });
  // Set before the video is started, so that a report finds it however soon it comes.
  rewardPending = true;
  const std::string placement = placementOf(type);
  if (!placement.empty()) above::showRewardVideo(placement);
}

bool VideoManager::isPlacementCappedReached(const std::string& placement) {
  return above::isPlacementCappedReached(placement);
}

// The reward itself is given at once, for the video still covers the game; what is seen of it waits for the stage.
void VideoManager::giveReward() {
  // Reads and clears the mark in one step: of two reports for one video, the second finds false
  // and gives nothing.
  if (!rewardPending.exchange(false)) return;
  switch (selected) {
    case REWARDED_MOVES:
      report("Moves");
      return post([] { getSingleton()->giveMoves(); });
    case REWARDED_LIVES:
      report("Lives");
      giveLife();
      return post([] {
        above::reloadPopUps();
        above::ShowPopUp(VIDEO_REWARD);
        // Cleared after the pop-up call, so getTypeOfVideoSelected still names the reward while
        // that call runs.
        getSingleton()->selected = 0;
      });
    case REWARDED_GEMS:
      report("Coins");
      BoosterManager::getSingleton()->addFreeGems(1, "ads");
      return post([] {
        above::ShowPopUp(VIDEO_REWARD);
        getSingleton()->selected = 0;
      });
  }
}

// The player may have closed the offer before the video ended. The next one then gives its moves without a video.
void VideoManager::giveMoves() {
  selected = 0;
  const bool given = above::playOnAfterVideo(rewardedMoves);
  // Moves that were taken clear the debt, moves that were refused leave it for the next offer. The
  // level's permission is used up just in the first case.
  movesDue = !given;
  if (given) setAllowRewardVideo(SharedGameData::getSingleton()->getCurrentLevel(), false);
}

bool VideoManager::isAllowRewardVideo(int level) {
  // A level without an entry is allowed its video.
  return store::get(key::numbered(key::allowMovesRewardVideo, level), true);
}

void VideoManager::setAllowRewardVideo(int level, bool on) {
  store::set(key::numbered(key::allowMovesRewardVideo, level), on);
  store::flush();
}

bool VideoManager::canShowInterstitial(const std::string&) {
  // Level 17 gets none, level 18 is the first that can.
  if (firstRun || SharedGameData::getSingleton()->getProgressLevel() < interstitialsFrom) return false;
  log("can show ad");
  return !store::get(key::isFirstTimeBuy, false);
}

void VideoManager::showInterstitial(const std::string&) {
  // Checks nothing itself; canShowInterstitial has to be asked beforehand.
  log("show ad");
  above::showInterstitial();
}
