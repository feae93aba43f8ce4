/*
 * Checks the waiting times of LivesCounter and ShopManager: lives that come back, unlimited lives,
 * asking friends, the free spin and the invitation. The tests move game_clock forwards or
 * backwards and compare the remaining seconds exactly, so no real waiting takes place. Several of
 * them relaunch the game or store odd values first, because the waits are computed from stored
 * dates that must be read back and may be nonsense.
 */
#include "economy/daily_calendar.h"
#include "tests/economy/economy.h"

using namespace stage;

namespace {

constexpr int year = 365 * 86400;

struct Lives : Economy {};

TEST_F(Lives, ComeBackWithTime) {
  // Each row goes on from the state that the row before it left. After the fourth, 5 - 4 lives
  // plus two for 3600 of the 3700 seconds make 3, with 1700 seconds to go. In the seventh, 1700 of
  // the 1801 seconds finish a life and the other 101 leave 1699. The row with 9000 seconds loses a
  // life at 0 and still reaches 5, so the count does not go below 0.
  struct {
    int lost;
    long long passed;
    int lives, seconds;
  } steps[] = {
      {1, 0, 4, 1800},    {0, 1799, 4, 1},  {0, 1, 5, 0},       // one life, to the second
      {4, 3700, 3, 1700}, {0, 1700, 4, 0},  {1, 100, 3, 1700},  // what is left of the time counts on
      {0, 1801, 4, 1699}, {0, 99999, 5, 0}, {5, 0, 0, 1800},    {1, 9000, 5, 0},
      {2, -60, 5, 0},     {3, -year, 5, 0}, {3, 3600, 4, 1800},  // a clock set back, a change of the year
  };
  for (int i = 0; auto& step : steps) {
    SCOPED_TRACE(i++);
    for (int n = 0; n < step.lost; ++n) lives().deductLive();
    game_clock::pass(step.passed);
    // The trace has already raised i, so the first, third and later odd steps relaunch between the
    // passing of the time and the update.
    if (i % 2) relaunch();
    lives().updateStatus();
    EXPECT_EQ(lives().getRemainingLives(), step.lives);
    EXPECT_EQ(lives().getRemainingSeconds(), step.seconds);
    EXPECT_EQ(lives().canPlay(), step.lives > 0);
  }
}

// Asking clears the sign, hence the second answer is false. Replenishing by 3 with 5 lives stays
// at the full 5.
TEST_F(Lives, TellOnceThatOneIsNew) {
  EXPECT_FALSE(lives().addedNewLife());
  lives().deductLive();
  lives().addLive();
  EXPECT_TRUE(lives().addedNewLife());
  EXPECT_FALSE(lives().addedNewLife());
  lives().replenishNumOfLives(3);
  EXPECT_EQ(lives().getRemainingLives(), 5);
}

TEST_F(Lives, AreUnlimitedForATime) {
  for (int i = 0; i < 6; ++i) lives().deductLive();
  EXPECT_EQ(lives().getRemainingLives(), 0);
  shop().unlockUnlimitedLives();
  lives().deductLive();
  EXPECT_EQ(lives().getRemainingLives(), 5);
  game_clock::pass(14399);
  EXPECT_EQ(shop().getUnlimitedLivesSecondsLeft(), 1);
  EXPECT_TRUE(shop().isLivesUnlimited());
  game_clock::pass(1);
  // The end is recorded here; after that, setting the clock back by 100 seconds does not bring the
  // unlimited lives back.
  shop().checkForCheating();
  game_clock::pass(-100);
  EXPECT_FALSE(shop().isLivesUnlimited());
}

// Extra slots raise the full number of 5: 2 make 7, a negative number adds nothing, and a huge one
// is cut to 1000, giving 1005. An unreadable start such as "soon" fills the lives instead of
// blocking them, and 2147483647 lives are kept without overflowing.
TEST_F(Lives, StandAnythingThatIsStored) {
  struct {
    int lives, slots;
    const char *start, *unlimited;
    int left, full;
  } cases[] = {
      {-3, 0, "0", "12ab", 5, 5},
      {2147483647, 0, "-9223372036854775808", "", 2147483647, 5},
      {2, 2, "99999999999999999999", " 9999999999", 7, 7},
      {1, -4, "soon", "-9999999999", 5, 5},
      {0, 2147483647, "1767268800", "0", 0, 1005},
  };
  for (auto& one : cases) {
    SCOPED_TRACE(one.start);
    store::set(key::lives, one.lives);
    store::set(key::extraLives, one.slots);
    store::set(key::lastRecordedTime, one.start);
    store::set(key::lastRecordedTimeAskFriends, one.start);
    store::set(key::askFriendsCooldownRuns, true);
    store::set(key::livesUnDate, one.unlimited);
    store::flush();
    relaunch();
    lives().updateStatus();
    EXPECT_EQ(lives().getRemainingLives(), one.left);
    EXPECT_EQ(lives().getFullLives(), one.full);
    EXPECT_FALSE(shop().isLivesUnlimited());
    EXPECT_GE(lives().getCoolDownTimeRemain(), 0);
  }
}

TEST_F(Lives, FriendsAreAskedOnceInAWhile) {
  configure("\"ask_sec\": \"600\"");
  EXPECT_EQ(lives().getCoolDownTimeRemain(), 0);
  lives().startCoolDownTime();
  game_clock::pass(200);
  relaunch();
  configure("\"ask_sec\": \"600\"");
  EXPECT_EQ(lives().getCoolDownTimeRemain(), 400);
  game_clock::pass(400);
  EXPECT_EQ(lives().getCoolDownTimeRemain(), 0);
  // The wait was seen to be over, so a clock that goes back 400 seconds must not start it again.
  game_clock::pass(-400);
  EXPECT_EQ(lives().getCoolDownTimeRemain(), 0);
}

TEST_F(Lives, AClockThatWasAheadMakesNobodyWaitLonger) {
  configure("\"ask_sec\": \"600\"");
  game_clock::pass(year);
  lives().startCoolDownTime();
  shop().lockFreeSpin();
  shop().resetInvitePopup();
  game_clock::pass(-year);
  // Each wait is cut to its full length, so 600 seconds remain and not a year and 600.
  EXPECT_EQ(lives().getCoolDownTimeRemain(), 600);
  EXPECT_EQ(shop().getFreeSpinSecondsLeft(), day);
  EXPECT_FALSE(shop().willShowInvitePopUp());
  game_clock::pass(day);
  EXPECT_EQ(lives().getCoolDownTimeRemain(), 0);
  EXPECT_FALSE(shop().isNotFreeSpin());
  EXPECT_TRUE(shop().willShowInvitePopUp());
}

TEST_F(Lives, ADailyGiftBringsAHundredLivesAtMost) {
  // The amount of 2000 is already limited in the plan, so the claim puts 100 lives into the
  // mailbox.
  configure(R"("dly_gft_items": "20_2000_1")");
  EXPECT_EQ(DailyCalendar::plan()[0].amount, 100);
  DailyCalendar::claim();
  EXPECT_EQ(SharedGameData::getLivesOfMailbox(), 100);
}

TEST_F(Lives, TimesAreShort) {
  // Times are rounded up, and a larger unit begins only above its own length: 86400 seconds are
  // still "24 hrs", one more makes "2 days".
  std::pair<long long, const char*> cases[] = {{86401, "2 days"}, {86400, "24 hrs"}, {3601, "2 hrs"}, {3600, "60 mins"},
                                               {61, "2 mins"},    {60, "1 min"},     {0, "0 min"}};
  for (auto [seconds, text] : cases) EXPECT_EQ(shop().convertSecondsToDate(seconds), text);
}

TEST_F(Lives, TheFreeSpinAndTheInvitationWait) {
  EXPECT_FALSE(shop().willShowInvitePopUp());
  EXPECT_FALSE(shop().isNotFreeSpin());
  // The setting is in days: 0.7 * 86400 = 60480 seconds. The 1e300 below fits no integer type and
  // must still lock the spin.
  configure("\"dly_spn_time\": \"0.7\"");
  shop().lockFreeSpin();
  EXPECT_EQ(shop().getFreeSpinSecondsLeft(), 60480);
  game_clock::pass(60480);
  EXPECT_FALSE(shop().isNotFreeSpin());
  EXPECT_TRUE(shop().willShowInvitePopUp());
  configure("\"dly_spn_time\": \"1e300\"");
  shop().lockFreeSpin();
  EXPECT_TRUE(shop().isNotFreeSpin());
}

}  // namespace
