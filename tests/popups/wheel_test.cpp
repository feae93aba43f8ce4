/*
 * Plays the daily wheel with prize tables chosen by the test and checks what the player ends up
 * with. A table goes through a configuration file before the wheel needs it; `spin` then presses
 * the button and works out the winning segment from the final rotation, which the tests compare
 * with gems, boosters or moves. Tables with eight equal pairs make the prize certain wherever the
 * wheel stops.
 */
#include <map>

#include "app/kit/above.h"
#include "economy/timed_items.h"
#include "state/configurations.h"
#include "tests/popups/popups.h"

using namespace stage;

namespace {

struct Wheel : Popups {
  // A table is eight pairs of kind and amount, parted by dollar signs.
  void setPrizes(const std::string& table) { configure("dly_spn_items", table); }

  // The value goes into the JSON as it is, so it must not contain quotes or backslashes.
  void configure(const std::string& key, const std::string& value) {
    const std::string file = files::writable() + "wheel.json";
    files::write(file, R"({"config": {")" + key + R"(": ")" + value + R"("}})");
    Configurations::getSingleton()->getConfigurationsJSON(file);
  }

  // The segment that stops at the top.
  int spin(const char* button) {
    tap(sight::button(button).value().at);
    pass(3.6f);
    // 2880 is eight full turns and 45 the width of one of eight segments. A rotation of -3125
    // gives 135 / 45, segment 3; rounding takes up small errors of the animation.
    return std::lround(-(popups().topFrame()->child("wheel")->rotation + 110 + 2880) / 45);
  }
};

TEST_F(Wheel, ThePrizeIsTheSegmentAtTheTopAndOutlastsAReload) {
  begin("player 12; set gems 100");
  setPrizes("1_100$1_101$ 1_102$1_103$1_104$1_105$1_106$1_107");
  open({DAILY_SPIN});
  const int first = spin("Free Spin!");
  popups().reload();
  const Vec2 claim = sight::button("Claim!")->at;
  // The button for the next spin appears at this same point, so the second tap would buy one if it
  // were taken.
  tap(claim);
  tap(claim);
  pass(0.5f);
  // 100 to begin with and a prize of 100 + first.
  EXPECT_EQ(inventory().gems, 200 + first) << "a double tap does not buy the next spin";
  const int second = spin("Spin it!");
  input::down(0, claim);
  pass(0.5f);
  input::up(0, claim);
  tap(claim);
  pass(0.5f);
  // The second spin costs 100 and pays 100 + second, so only `second` is added.
  EXPECT_EQ(inventory().gems, 200 + first + second) << "nor does a tap right after a slow one";
}

TEST_F(Wheel, SaysHowLongTheNextFreeSpinTakes) {
  begin("player 12");
  // 0.083 * 24 = 1.992 hours, shown as 2.
  configure("dly_spn_time", "0.083");  // days
  open({DAILY_SPIN});
  PLAY("until every 2; press Free Spin!; until Claim!; wait 1; press Claim!; until 2 hrs");
}

TEST_F(Wheel, ATableWithoutEightPairsIsTheUsualOneWhoseSpecialPiecesAreNeverDrawn) {
  begin("player 12; set gems 100000; set freeSpinUnDate \"1767300000\"");
  setPrizes("1_100$1_101$1");
  std::map<int, int> wins;
  for (int i = 0; i < 40; ++i) {
    popups().clearPopUps();
    inventory().spinAgainGranted = false;
    open({DAILY_SPIN});
    ++wins[spin("Spin it!")];
  }
  // Exactly these five segments must have come up within the 40 spins; 1, 5 and 6 must never.
  EXPECT_THAT(wins, ElementsAre(testing::Key(0), testing::Key(2), testing::Key(3), testing::Key(4), testing::Key(7)));
}

TEST_F(Wheel, SpinAgainIsFreeAndMovesLetALostLevelGoOn) {
  begin("player 12; board goal moves 1; autoplay; until Play On!");
  setPrizes("31_1$31_1$31_1$31_1$31_1$31_1$31_1$31_1");
  open({ABOUT_TO_LOSE, DAILY_SPIN});
  spin("Free Spin!");
  // Set before the claim, so that the spin just won already finds the table with the moves.
  setPrizes("33_1$33_1$33_1$33_1$33_1$33_1$33_1$33_1");
  PLAY("press Claim!; wait 0.5");
  popups().reload();
  spin("Free Spin!");
  PLAY("press Claim!; wait 0.5");
  ASSERT_THAT(sight::popups(), IsEmpty());
  PLAY("autoplay 0");
  EXPECT_EQ(game().engineStatus[STATUS_MOVEMAX] - game().engineStatus[STATUS_MOVECUR], 3);
}

TEST_F(Wheel, ClosingItClaimsAndTheMapOffersNoMoves) {
  begin("player 12; set gems 100; board goal moves 1; autoplay; until Play On!");
  setPrizes("16_1$16_1$16_1$16_1$16_1$16_1$16_1$16_1");
  open({ABOUT_TO_LOSE, DAILY_SPIN});
  spin("Free Spin!");
  // The prize is never claimed by its button; closing has to hand it over.
  PLAY("key back; wait 1");
  EXPECT_THAT(sight::popups(), IsEmpty());
  PLAY("autoplay 0");
  EXPECT_EQ(game().engineStatus[STATUS_MOVEMAX] - game().engineStatus[STATUS_MOVECUR], 5);

  present(above::newMapScene());
  pass(2);
  open({DAILY_SPIN});
  const int hammers = inventory().minebugCount;
  // The free spin is used up, so this one takes all 100 gems. The same prize that gave 5 moves in
  // the level gives a hammer on the map.
  PLAY("press Spin it!; key back; wait 1; stored gems 0");
  EXPECT_THAT(sight::popups(), IsEmpty());
  EXPECT_EQ(inventory().minebugCount, hammers + 1);
}

TEST_F(Wheel, TakesNoLevelAwayAndGivesNoMovesToALostOne) {
  begin("player 12; board goal moves 9; autoplay 1");
  open({DAILY_SPIN});
  PLAY("key back; wait 1");
  EXPECT_THAT(sight::popups(), IsEmpty());

  setPrizes("16_1$16_1$16_1$16_1$16_1$16_1$16_1$16_1");
  const int hammers = inventory().minebugCount;
  // Under LOSE the level is over, so the prize becomes a hammer here too.
  open({LOSE, DAILY_SPIN});
  spin("Free Spin!");
  PLAY("key back; wait 1");
  EXPECT_THAT(sight::popups(), ElementsAre(LOSE));
  EXPECT_EQ(inventory().minebugCount, hammers + 1);
}

TEST_F(Wheel, ASpinThatWasWonOutlastsTheNextFreeOneAndARestart) {
  begin("player 12");
  setPrizes("31_1$31_1$31_1$31_1$31_1$31_1$31_1$31_1");
  open({DAILY_SPIN});
  spin("Free Spin!");
  PLAY("restart; wait 6");
  setPrizes("31_1$31_1$31_1$31_1$31_1$31_1$31_1$31_1");
  open({DAILY_SPIN});
  spin("Free Spin!");
  setPrizes("0_0$0_0$0_0$0_0$0_0$0_0$0_0$0_0");
  // A day away brings the next free spin while a won one is still open. Two free spins must
  // follow, one after the other.
  PLAY("away 86400; press Claim!; wait 1");
  spin("Free Spin!");
  PLAY("press Try Again!; until Free Spin!");
}

TEST_F(Wheel, AsksAtThePressWhetherTheSpinIsFree) {
  begin("player 12; set gems 100; set freeSpinUnDate \"1767300000\"");
  setPrizes("0_0$0_0$0_0$0_0$0_0$0_0$0_0$0_0");
  open({DAILY_SPIN});
  // The label still asks for gems when the day has passed. The prizes are empty, so 100 stored
  // gems prove that nothing was charged.
  PLAY("away 86400; press Spin it!; until Try Again!; stored gems 100");

  popups().clearPopUps();
  PLAY("away 86400");
  open({DAILY_SPIN});
  // The reverse case: the spin stops being free behind an open wheel, and the press must change
  // the label instead of taking gems.
  ShopManager::getSingleton()->lockFreeSpin();
  PLAY("press Free Spin!; until Spin it!; stored gems 100");
}

TEST_F(Wheel, TurnsFreeOnTimeAlsoOverAnotherPopup) {
  begin("player 12; set freeSpinUnDate \"1767300000\"");
  open({VIDEO_FAIL, DAILY_SPIN});
  PLAY("until Spin it!; away 86400; until Free Spin!");
}

}  // namespace
