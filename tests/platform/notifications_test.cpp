/*
 * Checks which reminders are planned when the player leaves the game, in what order, and what the
 * Java side hears about the time away. The tests bring the game into a state, leave it, and then
 * read the list that the planner keeps.
 */
#include "platform/notifications.h"

#include <gmock/gmock.h>

#include "economy/lives.h"
#include "platform/achievements.h"
#include "state/clock.h"
#include "tests/game.h"

using namespace testing;

namespace {

NotificationManagerV2& planner() { return *NotificationManagerV2::getSingleton(); }

auto plan(const std::string& kind, const std::string& words = "") {
  using Plan = NotificationManagerV2::Plan;
  // Empty words are found in any title, so they leave only the id to be checked.
  return AllOf(Field(&Plan::id, "TEXT_" + kind + "_NOTF"), Field(&Plan::title, HasSubstr(words)));
}

}  // namespace

TEST_F(GameWithJava, LeavingPlansTheRemindersThatApply) {
  PLAY("player 40; java session on; wait 0");
  for (int i = 0; i < 5; ++i) LivesCounter::getSingleton()->deductLive();
  away(0);
  EXPECT_THAT(
      planner().plans,
      ElementsAre(plan("LIVES"), plan("DAILY_REWARD"), plan("RETRY_A_LEVEL", "Is level 40 hard?"),
                  plan("BEAT_A_FRIEND_LEVEL", "Finn Marlowe is now ahead"), plan("ACHIEVEMENTS"),
                  plan("PERSONAL", "Come back Robin Player!"), plan("GIFTS"), plan("GENERAL_2"), plan("GENERAL_3")));
}

TEST_F(Game, GeneralRemindersStandInForThoseThatDoNotApply) {
  PLAY("player 5; wait 0");
  for (auto* one : GamecenterManager::getSingleton()->achievements) one->setAchievementState(ACHIEVEMENT_CLAIMED);
  // Leaving twice must replace the list, not lengthen it.
  PLAY("away 0; away 0");
  EXPECT_THAT(planner().plans, ElementsAre(plan("DAILY_REWARD"), plan("RETRY_A_LEVEL"), plan("GENERAL_2"),
                                           plan("GENERAL_3"), plan("PERSONAL", "Come back !"), plan("GIFTS")));
  EXPECT_EQ(planner().lastPlanId, "TEXT_GIFTS_NOTF");
}

TEST_F(GameWithJava, JavaLearnsHowManyDaysAgoTheGameWasLeft) {
  launch();
  EXPECT_GT(std::stoi(callExport("JavaInterface.datesDifferenceNotifications")), 700000);
  game_clock::set(1709164799);  // the last second of 28 February 2024
  // Midnight is one second away, and the 163800 seconds are counted from there.
  EXPECT_EQ(planner().getSecondsNextDayUntil(163800), 163801);
  // Because 2024 has a 29 February, 86401 seconds lead to the start of 1 March: hardly more than
  // one day, but two dates further.
  away(86401);
  EXPECT_EQ(callExport("JavaInterface.datesDifferenceNotifications"), "2");
}
