// Several threads call the exports while the game starts, plays, leaves and comes back.
#include "economy/videos.h"
#include "platform/telvo.h"
#include "popups/popup_manager.h"
#include "state/keys.h"
#include "tests/exports/exports.h"

using namespace stage;

// Not PLAY while the crowd runs: a step that fails must not end the test before the crowd.

TEST_F(Exports, ACrowdOfJavaThreadsLosesNoPurchase) {
  PLAY("player 12; java session on; java network off");
  analyticsService = {"https://analytics.example/", "token", "secret"};  // so that all of them queue reports too
  PLAY("java call Trials.startCrowd 4 0");
  EXPECT_TRUE(play("wait 8"));
  PopUpManager::getSingleton()->ShowPopUp(MAILBOX);  // the crowd opens others over it
  EXPECT_TRUE(play("wait 1; away 60; level 12; monkey 20 1; away 60; wait 1"));
  const int packs = std::stoi(callExport("Trials.endCrowd"));
  analyticsService = {};
  PLAY("restart; wait 1");
  EXPECT_EQ(store::get(key::totalGemsBought, 0), packs * gemsInPack);
  const int reports = store::get(key::storedRequests, 0);
  EXPECT_GT(reports, packs);
  for (int i = 1; i <= reports; ++i) ASSERT_TRUE(store::has(key::numbered(key::storedRequestData, i))) << i;
}

// With every flag set the crowd also takes the cloud's copy over, rebuilds the map and reports a video again and again.
TEST_F(Exports, ACrowdThatSaysYesToEverythingLosesNoPurchase) {
  PLAY("player 31; java session on; java network off; java call Trials.startCrowd 3 1");
  EXPECT_TRUE(play("wait 8"));
  for (const int video : {REWARDED_GEMS, REWARDED_LIVES, REWARDED_MOVES}) {
    VideoManager::getSingleton()->showRewardedVideo(video);
    EXPECT_TRUE(play("wait 1; away 60"));
  }
  const int packs = std::stoi(callExport("Trials.endCrowd"));
  EXPECT_TRUE(play("wait 1"));
  EXPECT_EQ(store::get(key::totalGemsBought, 0), packs * gemsInPack);
}

TEST_F(Exports, JavaMayWaitForAThreadOfItsOwnWhenItIsAsked) {
  PLAY("java call Trials.waitInEveryCall; java network off");
  analyticsService = {"https://analytics.example/", "token", "secret"};  // whose reports ask for ids
  EXPECT_TRUE(play("wait 8; away 60; wait 1"));
  analyticsService = {};
  EXPECT_EQ(callExport("Trials.callsKeptWaiting"), "0");
}
