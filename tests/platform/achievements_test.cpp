/*
 * Sets counters in a launched game, lets the manager work out achievements and leaderboard scores,
 * and checks the calls recorded on the Java side, the stored values and the rewards. Counters go
 * straight into the shared game data and show once updateLevelAchievment has been called. What the
 * platform knows comes in the other way, through callExport, and decides whether a percentage or
 * score is sent again. Some tests restart the game halfway to see what was kept.
 */
#include "platform/achievements.h"

#include <gmock/gmock.h>

#include "core/words.h"
#include "economy/inventory.h"
#include "platform/sync_interface.h"
#include "state/clock.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;
using namespace testing;

namespace {

struct Achievements : GameWithJava {
  void SetUp() override { launch(); }

  static GamecenterManager& manager() { return *GamecenterManager::getSingleton(); }
  static SharedGameData& game() { return *SharedGameData::getSingleton(); }
  static Achievement& named(const std::string& id) {
    return **std::ranges::find(manager().achievements, id, &Achievement::getId);
  }
  // Reading takes the recorded calls away, so a second reading holds just the pushes made since
  // the first.
  std::vector<std::string> pushed() { return javaCalls("updateAchievement"); }
};

}  // namespace

TEST_F(Achievements, EachGroupCountsItsOwnCounter) {
  game().CounterMatch = 590;
  game().CounterMatch5 = 9;
  game().CounterStars = 15;
  game().CounterBlocks = 30000;
  game().CounterBoss = 1;
  game().CounterDaysInRow = 1;
  game().CounterBoosters = 53;
  // Percentages go out with the fraction cut off: one day of the seven that DAYS02 needs is 14.28
  // percent and is pushed as 14.0.
  manager().updateLevelAchievment(31);
  EXPECT_THAT(pushed(), AllOf(SizeIs(24), IsSupersetOf({"GIFTS01 58.0", "LEVELS01 100.0", "LEVELS02 33.0",
                                                        "MATCH502 10.0", "STARS03 10.0", "BLOCKS03 12.0", "BOSS01 50.0",
                                                        "DAYS02 14.0", "BOOSTERS03 52.0"})));
  EXPECT_EQ(store::get("BLOCKS02", 0), 2500);
  EXPECT_TRUE(store::get("LEVELS01isAnalyticsFinished", false));
  EXPECT_EQ(manager().getNumofFinishedAchievments(), 5);
  EXPECT_EQ(manager().getAvailableAchievementsCount(), 22);
  EXPECT_EQ(named("FRIENDS01").getCounter(), -1);
  EXPECT_EQ(named("BOSS03").getTitle() + ": " + named("BOSS03").getDescription(),
            "You are the Boss III: Defeat 10 bosses");
}

TEST_F(Achievements, EachTextNamesItsTarget) {
  for (int language = 1; language <= 5; ++language) {
    store::set(key::language, language);
    for (const Achievement* one : manager().achievements)
      EXPECT_THAT(splitWords(one->getDescription(), " "),
                  Contains(StartsWith(std::to_string(one->getCounterToReach()))))
          << one->getDescription();
  }
}

TEST_F(Achievements, TheSameCountIsPushedAgainOnlyWhileThePlatformIsBehind) {
  manager().updateAchievment("GIFTS01", 600);
  callExport("AppActivity.setPercentageGameCenter GIFTS01 50");
  callExport("AppActivity.setPercentageGameCenter GIFTS01 NaN");  // is refused
  // The lower count does not replace the 600, and since the platform last told of 50 percent, the
  // 60 are pushed a second time. Once it tells of 60, nothing is left to push.
  manager().updateAchievment("GIFTS01", 100);
  EXPECT_THAT(pushed(), ElementsAre("GIFTS01 60.0", "GIFTS01 60.0"));
  callExport("AppActivity.setPercentageGameCenter GIFTS01 60");
  manager().updateAchievment("GIFTS01", 600);
  EXPECT_THAT(pushed(), IsEmpty());
}

TEST_F(Achievements, ABrokenRowOfDaysShowsThoughTheCounterStays) {
  game().CounterDaysInRow = 5;
  manager().updateLevelAchievment(1);
  // The counter keeps its best value, 5, while the percentage follows the present row, 1 of 7.
  game().CounterDaysInRow = 1;
  manager().updateLevelAchievment(1);
  EXPECT_EQ(named("DAYS02").getCounter(), 5);
  EXPECT_FLOAT_EQ(named("DAYS02").getPercentage(), 100.0f / 7);
}

TEST_F(Achievements, LevelsThatAreReplacedCountNoMore) {
  game().CounterStars = 15;
  game().CounterBoosters = 5;
  manager().updateLevelAchievment(31);
  // The counts of stars and levels go down with the progress they are taken from: 2 stars, and 4
  // levels for a player at level 5. Used boosters keep their highest count, and a finished
  // achievement stays finished.
  game().CounterStars = 2;
  game().CounterBoosters = 0;
  manager().updateLevelAchievment(5);
  EXPECT_EQ(named("STARS01").getCounter(), 2);
  EXPECT_EQ(named("LEVELS02").getCounter(), 4);
  EXPECT_EQ(named("LEVELS01").getState(), ACHIEVEMENT_FINISHED);
  EXPECT_EQ(named("BOOSTERS01").getCounter(), 5);
}

TEST_F(Achievements, ARewardIsGivenOnceAlsoAcrossAKill) {
  const int gems = BoosterManager::getSingleton()->gems;
  callExport("SyncInterface.friendsPlayed 6");
  PLAY("java call SyncInterface.saveAndSyncAchievements; wait 0.1");
  EXPECT_EQ(named("FRIENDS02").getState(), ACHIEVEMENT_FINISHED);
  named("FRIENDS02").claimAchievementReward();
  restart();
  SyncInterface::getSingleton()->saveAndSynchAchievments();
  named("FRIENDS02").claimAchievementReward();
  EXPECT_EQ(BoosterManager::getSingleton()->gems, gems + 6);
  EXPECT_EQ(manager().getClaimedAchievementsCount(), 1);
  EXPECT_EQ(named("FRIENDS01").getState(), ACHIEVEMENT_FINISHED) << "counted anew from the stored friends";
}

TEST_F(Achievements, WhatWasReachedCanBeClaimedAfterARestartThoughTheRowOfDaysIsBroken) {
  game().CounterDaysInRow = 3;
  manager().updateLevelAchievment(1);
  game().CounterDaysInRow = 1;
  // Stores the broken row, so that the restarted game counts 1 day and the 3 can come only from
  // what the achievement itself has kept.
  game().savePersistantOnUserDefaults();
  restart();
  manager().updateLevelAchievment(1);
  EXPECT_EQ(named("DAYS01").getState(), ACHIEVEMENT_FINISHED);
  EXPECT_EQ(named("DAYS01").getCounter(), 3);
  EXPECT_EQ(named("DAYS02").getState(), ACHIEVEMENT_IN_PROGRESS);
}

TEST_F(Achievements, OtherRewardsAreBoostersOrLivesInTheMailbox) {
  const int rows = BoosterManager::getSingleton()->rowCount;
  // The fifth argument is the size of the reward: 2 row boosters here and 3 lives in the next
  // line.
  Achievement("A", 1, 1, 1, 2, REWARD_ROW, GROUP_GIFTS, 1).claimAchievementReward();
  Achievement("B", 1, 1, 1, 3, REWARD_LIVES, GROUP_GIFTS, 1).claimAchievementReward();
  EXPECT_EQ(BoosterManager::getSingleton()->rowCount, rows + 2);
  EXPECT_EQ(SharedGameData::getLivesOfMailbox(), 3);
}

TEST_F(Achievements, AGroupWithARewardMovesToTheFrontInOnePiece) {
  manager().updateAchievment("STARS01", 20);
  manager().sortAchievementsBasedOnClaimed();
  std::string order;
  // Places 0 to 2 show the moved group whole; 3, 6, 9 and 12 are where the next groups of three
  // begin.
  for (const int place : {0, 1, 2, 3, 6, 9, 12}) order += manager().achievements[place]->getId() + " ";
  EXPECT_EQ(order, "STARS01 STARS02 STARS03 GIFTS01 LEVELS01 MATCH501 BLOCKS01 ");
}

TEST_F(Achievements, ALeaderboardKeepsTheBetterOfItsScoreAndThePlatforms) {
  LeaderBoard first("WR000", "", "", 1), board("WR001", "", "", 1);
  manager().leaderBoards = {&first, &board};
  board.setHighScore(120);
  // Plays one round: the platform's score comes in, the boards are compared, and the submissions
  // this caused are returned.
  const auto reconcile = [&](const std::string& score) {
    callExport("AppActivity.setGameCenterHighScore WR001 " + score);
    callExport("AppActivity.synchLeaderBoards");
    return javaCalls("submitScoreLeaderBoard");
  };
  // With no score from the platform nothing is sent. Its 100 is below the 120 of the board, so 120
  // is submitted; its 150 is above, so it is taken over and stored.
  EXPECT_THAT(reconcile("-1"), IsEmpty());
  EXPECT_THAT(reconcile("100"), ElementsAre("WR001 120"));
  EXPECT_THAT(reconcile("-1"), ElementsAre("WR001 120")) << "the 100 stay";
  for (const char* value : {"8", "-1"}) callExport(std::string("AppActivity.setGameCenterRank WR001 ") + value);
  for (const char* value : {"900", "500"}) callExport(std::string("AppActivity.setGameCenterWorldBest WR001 ") + value);
  EXPECT_THAT(reconcile("150"), IsEmpty());
  EXPECT_EQ(store::get("leaderBoardLevel1", 0), 150);
  EXPECT_EQ(store::get("leaderRank1", 0), 8);
  EXPECT_EQ(board.getgameCenterWorldBest(), 900);
}

TEST_F(Achievements, FreeAttemptsComeBackOnceADay) {
  LeaderBoard board("WR000", "", "", 1);
  manager().leaderBoards = {&board};
  manager().resetFreeAttemptsLeaderBoard();
  board.setFreeAttempts(-3);
  manager().resetFreeAttemptsLeaderBoard();
  // A second object with the same id reads the stored number, which was kept from falling below 0.
  // The reset on the same day gave nothing back.
  EXPECT_EQ(LeaderBoard("WR000", "", "", 1).getFreeAttempts(), 0);
  game_clock::pass(86400);
  manager().resetFreeAttemptsLeaderBoard();
  EXPECT_EQ(board.getFreeAttempts(), 1);
}
