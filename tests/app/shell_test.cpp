// From the launch to the first screen, leaving and coming back, and the settings panel.
#include "app/kit/kit.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "state/keys.h"
#include "tests/game.h"
#include "tests/stage/no_descriptors.h"

using namespace stage;

namespace {

struct Shell : Game {
  bool arrivesInEvent() {
    restart();
    arrive();
    return ParallelManager::getSingleton()->getIsParallel();
  }
};

TEST_F(Shell, ANewPlayerConsentsAndPlaysAndComesBackToTheMap) {
  PLAY("set LANGUAGE 17; wait 4.9");
  EXPECT_EQ(sight::screen(), "splash");
  PLAY("wait 1; stored LANGUAGE 1; stored isFirstRun true");
  EXPECT_EQ(sight::popups(), std::vector<int>{TERMS_CONSENT});
  PLAY("wait 1; key back; press Accept!; wait 1");
  EXPECT_EQ(sight::screen(), "board");
  PLAY("restart; wait 6; stored isFirstRun false");
  EXPECT_EQ(sight::screen(), "map");
}

TEST_F(Shell, AnOldPlayerWhoWasNeverAskedConsentsAndGoesToTheMap) {
  PLAY("player 5; set IsGDPRShown false; until Accept!; wait 1; press Accept!; wait 1");
  EXPECT_EQ(sight::screen(), "map");
}

TEST_F(Shell, AManagerThatComesBeforeTheLaunchKnowsThatTheFirstRunIsOver) {
  PLAY("player 5; set totalFailsLevel 3; stored isFirstRun true");
  BoosterManager::getSingleton()->addFreeGems(5, "test");
  PLAY("stored isFirstRun false; wait 1; stored totalFailsLevel 3");
}

TEST_F(Shell, DoesNotStartOnSettingsThatCannotBeReadJustNow) {
  if (!NoDescriptors::possible) GTEST_SKIP();
  PLAY("player 5; set gems 500");
  endProcess();
  {
    NoDescriptors none;
    store::has(key::gems);
  }
  EXPECT_THROW(launch(), StepError);
  PLAY("restart; until 500");
}

TEST_F(Shell, TheFirstStartOfADayLeadsIntoTheRunningEvent) {
  PLAY("player 25; set _parallelEventNum 1; wait 1");
  ParallelManager::getSingleton()->startPlay();
  EXPECT_FALSE(arrivesInEvent());
  away(86400);
  EXPECT_TRUE(arrivesInEvent());
  EXPECT_FALSE(arrivesInEvent());
  PLAY("set parallelStartDate soon");
  EXPECT_TRUE(arrivesInEvent());
}

TEST_F(Shell, TheFanOfTheGearSwitchesSoundAndLeavesTheLevel) {
  PLAY("player 8; level 8; wait 5; press settings/button.png; press settings/button.png; wait 1");
  PLAY(
      "press settings/soundOn.png; press settings/musicOn.png; until settings/soundOff.png; until "
      "settings/musicOff.png");
  EXPECT_FALSE(AudioManager::getSingleton()->isSoundEnabled());
  PLAY("tap 250 400; wait 1; absent settings/home.png; press settings/button.png; wait 1");
  PLAY("press settings/soundOff.png; press settings/home.png; wait 1");
  EXPECT_EQ(sight::popups(), std::vector<int>{EXIT});
  restart();
  EXPECT_TRUE(AudioManager::getSingleton()->isSoundEnabled());
  EXPECT_FALSE(AudioManager::getSingleton()->isMusicEnabled());
}

}  // namespace
