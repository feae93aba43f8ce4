// The consent, giving up a level, and the questions between a won level and its result.
#include "economy/parallel_events.h"
#include "state/keys.h"
#include "tests/popups/popups.h"

using namespace stage;

namespace {

// The back key does not close the consent: Accept! can still be pressed after it. The stored flag
// is already true before that press.
TEST_F(Popups, ConsentLeadsANewPlayerIntoTheFirstLevel) {
  PLAY("until Important Message!; wait 1; key back; wait 1; stored IsGDPRShown true; press Accept!; wait 1");
  EXPECT_EQ(sight::screen(), "board");
  EXPECT_THAT(sight::popups(), IsEmpty());
}

// No answer is given before the restart, so the flag must be written when the popup opens and not
// when it is accepted.
TEST_F(Popups, ConsentCountsAsShownOnceItIsOpen) { PLAY("until Important Message!; restart; stored IsGDPRShown true"); }

TEST_F(PopupsWithJava, EveryAnswerAfterAWinLeadsToItsResult) {
  const struct {
    PopUpId question;
    const char* steps;
    // Expected values after the answer, 0 where the answer must leave the field alone. With level
    // 19 won, 24, 29 and 34 lie five, ten and fifteen levels ahead.
    int rateAskLevel, notificationAskLevel;
  } answers[] = {{RATE_US, "key back; stored rateAskLevel 24", 24, 0},
                 {RATE_US, "press No; wait 1; key back; stored rateAskLevel 34", 34, 0},
                 {RATE_US, "press No; wait 1; tap 160 280; type More cake; press Send", 34, 0},
                 {RATE_US, "press Yes!; stored isRated true; java got openGooglePlayLink", 0, 0},
                 {ENABLE_NOTIFICATIONS, "press Not now", 0, 29},
                 {ENABLE_NOTIFICATIONS, "key back", 0, 29},
                 {ENABLE_NOTIFICATIONS, "press Enable; stored notifications-permissions 1", 0, 0}};
  begin("player 20; level 19; win; until Having fun");
  for (const auto& answer : answers) {
    // Both start at 0, so a value left by the previous answer cannot pass for one that this answer
    // wrote.
    game().rateAskLevel = game().notificationAskLevel = 0;
    open({answer.question});
    PLAY(answer.steps);
    pass(1);
    EXPECT_THAT(sight::popups(), ElementsAre(WIN)) << answer.steps;
    EXPECT_EQ(game().rateAskLevel, answer.rateAskLevel) << answer.steps;
    EXPECT_EQ(game().notificationAskLevel, answer.notificationAskLevel) << answer.steps;
    // Without this the result of one answer would still be open in the next round and could
    // satisfy its check.
    popups().clearPopUps();
  }
}

TEST_F(PopupsWithJava, AQuestionWithoutAWonLevelHasNoResult) {
  begin("player 20");
  // The first place stays on the map, the second is a level that is still being played.
  for (const char* place : {"wait 0", "level 19; wait 5"}) {
    PLAY(place);
    for (int question : {RATE_US, FEEDBACK, FREE_GEMS, ENABLE_NOTIFICATIONS, FACEBOOK_SHARE_VICTORY}) {
      open({question});
      PLAY("key back; wait 1");
      EXPECT_THAT(sight::popups(), IsEmpty()) << question;
      popups().clearPopUps();
    }
  }
}

TEST_F(Popups, QuittingIsAFailOnlyAfterMoreThanHalfOfTheMoves) {
  begin("player 12");
  // With four moves on the board, two are exactly half and count no fail, while three are more
  // than half and count one.
  for (const auto& [steps, inEvent, fails] :
       {std::tuple{"autoplay 2", false, 0}, {"autoplay 3", false, 1}, {"autoplay 3", true, 1}}) {
    PLAY("board goal order ea 500 | goal moves 4");
    ParallelManager::getSingleton()->setIsParallel(inEvent);
    PLAY(steps);
    // A streak above 0 makes its loss visible, which is expected in the first round too, where no
    // fail is counted.
    game().winStreak = 3;
    open({EXIT});
    PLAY("press Quit; wait 3");
    EXPECT_EQ(sight::screen(), "map");
    EXPECT_EQ(game().totalFailsLevel, fails);
    // A fail in an event is expected in both counters, one outside it in totalFailsLevel alone.
    EXPECT_EQ(game().an_totalFailsLevelParallel, inEvent);
    EXPECT_EQ(game().winStreak, 0);
  }
}

}  // namespace
