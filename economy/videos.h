// Rewarded videos and interstitials: when they may be shown, and what a watched one gives.
#pragma once

#include <string>

#include "core/shared.h"
#include "core/singleton.h"

enum RewardedVideoType { REWARDED_MOVES = 1, REWARDED_LIVES = 2, REWARDED_GEMS = 3 };

class VideoManager : public Singleton<VideoManager> {
 public:
  void init();

  bool canShowRewardedVideo(int type);
  void showRewardedVideo(int type);
  bool isPlacementCappedReached(const std::string& placement);
  int getTypeOfVideoSelected() { return selected; }  // started last; 0 once its reward is handed out
  void giveReward();                                 // it was watched to the end; from any thread

  bool isAllowRewardVideo(int level);  // the one for extra moves, once a level
  void setAllowRewardVideo(int level, bool on);

  bool canShowInterstitial(const std::string& place);
  void showInterstitial(const std::string& place);

  Shared<bool> noAdsPopupRequested = false;  // set by the platform, cleared by the map

 private:
  void giveMoves();

  Shared<int> selected = 0;
  Shared<bool> rewardPending = false;  // a video may be reported twice
  bool movesDue = false;               // of a video that ended after its offer had closed
  bool firstRun = false;               // of this process, to its end
};
