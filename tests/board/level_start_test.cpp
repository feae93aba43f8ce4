// What the rules engine and the analytics are told when a level starts.
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "economy/parallel_events.h"
#include "engine/glogic.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

namespace {

using LevelStart = Game;

// The steps share one player, so their order matters. Player 40 gets 0 on a first try of level 40,
// 4 once totalFailsLevel is 1, 2 on level 39, which lies below the player's own, and 0 again on
// the event's level 10001.
TEST_F(LevelStart, TheEngineHearsOfAReplayAndOfAnEarlierLoss) {
  PLAY("player 40; level 40");
  EXPECT_EQ(gl().gflags, 0);
  SharedGameData::getSingleton()->totalFailsLevel = 1;
  PLAY("level 40");
  EXPECT_EQ(gl().gflags, 4);
  PLAY("level 39");
  EXPECT_EQ(gl().gflags, 2);
  PLAY("level 10001");
  EXPECT_EQ(gl().gflags, 0);
}

TEST_F(LevelStart, OnlyTheFirstTryOfALessonHasItsFixedSeed) {
  constexpr unsigned lessonSeed = 4;
  PLAY("player 16; level 10001");
  EXPECT_NE(gl().seed, lessonSeed) << "an event's level, while the lesson waits on the main map";
  // Restarting before the booster is presented must leave the lesson untried, so the fixed seed 4
  // comes back. In the next step the presentation has been reached, and the same level gets
  // another seed.
  PLAY("level 16; restart; level 16");
  EXPECT_EQ(gl().seed, lessonSeed) << "the game was killed before it presented the new booster";
  PLAY("until New booster unlocked!; stored NumRow 3; restart; level 16");
  EXPECT_NE(gl().seed, lessonSeed);
}

TEST_F(LevelStart, AnEventTeachesAlsoAfterAReplayOnTheMainMap) {
  PLAY("player 40; level 30");
  ParallelManager& events = *ParallelManager::getSingleton();
  events.setIsParallel(true);
  events.setParallelEventNum(EVENT_MOON);
  events.setParallelCurrentLevel(1);
  GameScene::initTutorials(false);
  EXPECT_FALSE(TutorialManager::getSingleton()->pendingSteps.empty());
}

TEST_F(LevelStart, ALevelIsReportedAsNewOnceAndAsPlayedEveryTime) {
  // Keeps the first word of each report, in order. A second call sees nothing of what the first
  // one took, which is why level 40 gives "New Play " at first and just "Play " after the restart.
  auto reports = [&] {
    std::string names;
    for (const std::string& line : takeLog())
      if (line.starts_with("New_Level") || line.starts_with("Play_Level"))
        names += line.substr(0, line.find('_')) + " ";
    return names;
  };
  PLAY("player 40; level 10001; level 39; level 40");
  EXPECT_EQ(reports(), "Play Play New Play ") << "an event's level leaves the report to the main map's";
  PLAY("restart; level 40");
  EXPECT_EQ(reports(), "Play ");
}

}  // namespace
