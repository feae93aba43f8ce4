/*
 * Puts a player beside the chests of the map and checks when a chest opens, what it shows and that
 * its reward is given once. Each test sets stored values or progress first and then calls
 * comeBack, because it is a newly entered map that has to act on them. winChest writes side level
 * scores straight into the database, so it belongs before that comeBack. The outcome is read from
 * the popups on the screen, from the chest nodes and from the seconds of unlimited lives.
 */
#include "economy/timed_items.h"
#include "state/sqlite.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

using Chests = OnMap;

// At level 29 that level is still to be won, so the first tap on its chest opens nothing. Progress
// 30 makes it won, and the same chest then opens on the new map.
TEST_F(Chests, StandBelowTheirLevelsAndOpenOnceThoseAreWon) {
  begin(29);
  EXPECT_EQ(database().getAllBalloonsScores().size(), 285u);
  EXPECT_TRUE(map().levelButton(29)->hasChest);
  EXPECT_EQ(map().chestAt(29)->position, Vec2(0, map().levelButton(29)->position.y - 85));
  tap(map().chestAt(29)->worldPosition());
  EXPECT_EQ(sight::popups(), std::vector<int>{});

  game().resetAllProgress(30);
  comeBack();
  pass(0.5f);
  tap(map().chestAt(29)->worldPosition() + Vec2{-8, 10});  // a balloon lies behind this point too
  EXPECT_EQ(sight::popups(), std::vector<int>{BALLOON_POP_START});
  ASSERT_EQ(game().chestLevels.size(), 2u) << "the third holds the reward";
  EXPECT_EQ(game().chestLevels[1].levelNumber, 101002);
}

// With the first of the two side levels won, child 1 of the chest's sprite has to be gone and
// child 2 still there.
TEST_F(Chests, HaveABalloonForEachLevelStillToWin) {
  begin(30);
  winChest(1, 1);
  comeBack();
  EXPECT_FALSE(map().chestAt(29)->chestSprite->child(1));
  EXPECT_TRUE(map().chestAt(29)->chestSprite->child(2));
}

TEST_F(Chests, AreAnnouncedByTheirLevelUntilTheyAreOpen) {
  begin(29);
  tap(map().levelButton(29)->worldPosition());
  PLAY("until Unlocks");
  game().resetAllProgress(30);
  comeBack();
  pass(0.5f);
  tap(map().levelButton(29)->worldPosition());
  PLAY("until Level 29; absent Unlocks");
}

// Two chests are complete, so two arrivals pay one each, in order, and the third pays nothing. The
// holder is the number after a chest's last level: two levels give 101003, four give 102005. The
// expected 600 + 1800 seconds also show that a reward extends the time already running instead of
// replacing it.
TEST_F(Chests, EachArrivalGivesOneRewardAndNoneIsGivenTwice) {
  begin(60);
  store::set(key::livesUnDate, ShopManager::getSingleton()->addXSecondsToToday(600));
  winChest(1, 2);
  winChest(2, 4);
  for (int holder : {101003, 102005}) {
    comeBack();
    EXPECT_EQ(game().getCurrentLevel(), holder);
    EXPECT_FALSE(map().chestAt(29));
    pass(2);
  }
  comeBack();
  pass(2);
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  EXPECT_NEAR(ShopManager::getSingleton()->getUnlimitedLivesSecondsLeft(), 600 + 1800, 10);
}

TEST_F(Chests, ARewardIsGivenAndShownOnceThoughTheDatabaseCannotMarkIt) {
  begin(30);
  winChest(1, 2);
  // The trigger makes each update of a row in UserDataV2 fail while reading still works, so the
  // reward's row stays unmarked. The second arrival must stay silent all the same, and after the
  // restart the total must be 1800 seconds, not 3600, with the row marked at last.
  ASSERT_TRUE(Connection().run("create trigger full before update on UserDataV2 begin select raise(abort, ''); end"));
  for (const auto& shown : {std::vector<int>{BALLOON_POP_REWARDS}, {}}) {
    comeBack();
    pass(2);
    EXPECT_EQ(sight::popups(), shown);
  }
  ASSERT_TRUE(Connection().run("drop trigger full"));
  restart();
  arrive();
  EXPECT_NEAR(ShopManager::getSingleton()->getUnlimitedLivesSecondsLeft(), 1800, 10);
  EXPECT_EQ(database().selectBalloonUserDataLevelX(101003), 1);
}

// The tip falls due together with a new level and a level start that wants to reopen. Skipping it
// must leave 29 as the current level and the map free to move.
TEST_F(Chests, TheTipLeavesTheCurrentLevelUnlocked) {
  begin(29);
  store::set(key::isBalloonFirstTime1, true);
  game().levelExitFlags = {.newLevelUnlocked = true, .reopenLevelStart = true};
  game().setChestUnlock(true);
  comeBack();
  PLAY("until Complete balloon-marked levels; press Skip; wait 1; absent Skip");
  EXPECT_EQ(game().getCurrentLevel(), 29);
  EXPECT_TRUE(isFree());
}

TEST_F(Chests, APortalWhoseWaitIsOverOpensAfterTheLesson) {
  begin(31);
  for (const char* flag : {key::chestForFirstTime, key::isBalloonFirstTime1, key::isPortalLocked})
    store::set(flag, true);
  // A date of 0 lies in the past, so the portal's wait is over on arrival. Its popup still has to
  // hold back until the chest has been tapped and its popup closed.
  store::set(key::portalUnDate, "0");
  comeBack();
  PLAY("until Complete balloon-marked levels; press Skip; until Beat all levels; wait 2");
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  tap(map().chestAt(29)->worldPosition());
  PLAY("wait 1; key back; until Hooray!");
}

// GetParam is static and googletest sets the parameter before it constructs the fixture, so it can
// already size the window in the base's constructor call.
struct Pointing : OnMap, testing::WithParamInterface<Size> {
  Pointing() : OnMap({.width = int(GetParam().w), .height = int(GetParam().h)}) {}
};

// Level 29 lies far behind level 640, so the map has to travel down to the chest and, once its
// popup is closed, back up again. In between, the gem button and a drag must have no effect.
TEST_P(Pointing, ALateComerIsShownTheFirstChestAndCanTapNothingElse) {
  begin(640);
  store::set(key::chestForFirstTime, true);
  store::set(key::isBalloonFirstTime1, true);
  comeBack();
  PLAY("until Complete balloon-marked levels; press Skip; until Beat all levels; press gem_status_btn.png");
  float before = offset();
  drag({225, 180}, {225, 400});
  EXPECT_EQ(offset(), before);
  EXPECT_EQ(sight::popups(), std::vector<int>{});

  tap(map().chestAt(29)->worldPosition());
  EXPECT_EQ(sight::popups(), std::vector<int>{BALLOON_POP_START});
  PLAY("wait 1; key back; wait 1; absent Beat all levels; until 640");
  EXPECT_TRUE(isFree());
}

// One tall screen of 9:20 and one wide one of 3:4.
INSTANTIATE_TEST_SUITE_P(, Pointing, testing::Values(Size{1080, 2400}, Size{1536, 2048}));

}  // namespace
