// Losing, playing on and winning, and what a win leaves behind.
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "engine/api.h"
#include "engine/glogic.h"
#include "host/board_steps.h"
#include "platform/tickets.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "state/sqlite.h"
#include "tests/game.h"

using namespace stage;

namespace {

// Fetched anew at each call, so no test keeps a reference to this object or to the database across
// a restart.
SharedGameData& game() { return *SharedGameData::getSingleton(); }
DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }

// Tells the game of a loss as the engine would: lose(4) sends "at 9 0 0 fail0 4 50". What follows
// on screen takes time, so callers let some seconds pass before they look at the popups.
void lose(int code) { apic2j(("at 9 0 0 fail0 " + std::to_string(code) + " 50").c_str()); }

struct Endings : Game {
  // Returns the name of the analytics event that told of it.
  std::string winWith(int score, int collected = 0) {
    // Score and gifts are written straight to the board, so a win needs no play to reach them.
    runningBoard()->hudScore = score;
    runningBoard()->eventCollected = collected;
    // Drops what was logged earlier; otherwise the loop below could find the event of a previous
    // win.
    takeLog();
    apic2j("at 9 0 0 won0");
    pass(3);
    for (const std::string& line : takeLog()) {
      // The first matching line counts, cut at its first comma. A line without a comma comes back
      // whole, because find then gives npos.
      if (line.starts_with("Level_")) return line.substr(0, line.find(','));
    }
    return "";
  }
};

TEST_F(Endings, EachLossHasItsRoad) {
  // A cause that none of the codes below sets. Codes 4, 16, 2 and 8 must replace it with 1 to 4;
  // the other rows must leave it as it was, even 12, which is 4 and 8 together.
  constexpr int earlier = 7;
  const struct {
    int code, cause;
    const char* banner;
    PopUpId popup;
  } losses[] = {{4, 1, "", ABOUT_TO_LOSE},          {16, 2, "", ABOUT_TO_LOSE},       {2, 3, "", ABOUT_TO_LOSE},
                {8, 4, "", ABOUT_TO_LOSE},          {12, earlier, "", ABOUT_TO_LOSE}, {128, earlier, "", LOSE},
                {32, earlier, "No possible", LOSE}, {256, earlier, "Out of", LOSE}};
  PLAY("player 40");
  for (auto [code, cause, banner, popup] : losses) {
    SCOPED_TRACE(code);
    PLAY("level 8; autoplay 0");
    // Set for every row, so that the 0 expected below shows a reset and not a streak that never
    // began.
    game().winStreak = 3;
    game().levelMeta->loseCause = earlier;
    lose(code);
    pass(1);
    // A row with an empty banner passes whatever is shown. The look comes after one second, while
    // the popup is checked a second and a half later.
    EXPECT_TRUE(!*banner || sight::shows(banner));
    pass(1.5f);
    EXPECT_EQ(sight::popups(), std::vector<int>{popup});
    EXPECT_EQ(game().levelMeta->loseCause, cause);
    EXPECT_EQ(game().winStreak, 0);
  }
}

TEST_F(Endings, ANearMissLeavesLessThanAFifth) {
  PLAY("player 40; board goal order ea 10; autoplay 0");
  // Of 10 wanted, 8 done leaves 2, exactly a fifth, which is not near; 9 done leaves 1, which is.
  for (auto [done, near] : {std::pair{8, false}, {9, true}}) {
    runningBoard()->addInterfaceObjective("ea", done, 10);
    runningBoard()->GameOver(4);
    EXPECT_EQ(game().nearMissLoss, near) << done;
  }
}

TEST_F(Endings, AContinueGivesMovesAndMoreHelpAsOftenAsItIsTaken) {
  PLAY("player 40; set gems 100; board goal moves 1 | goal order ea 900; autoplay; until Play On!; wait 1");
  // From 92 the first continue adds 5 and gives 97. The second adds only 3, where another 5 would
  // make 102.
  game().emt = 92;
  for (int help : {97, 100}) {
    PLAY("press Play On!; wait 2");
    // The board starts with a single move and has used it up, so the 5 are those of the continue
    // alone.
    EXPECT_EQ(runningBoard()->movesLabel->text(), "5");
    EXPECT_EQ(game().emt, help);
    PLAY("autoplay; until Play On!; wait 1");
  }
  // One loss before the first continue, and one after each of the two.
  EXPECT_EQ(BoosterManager::getSingleton()->gameOverCount, 3);
}

TEST_F(Endings, ALossThatIsToldTwiceMakesOneOffer) {
  PLAY("player 40; level 8; autoplay 0");
  lose(4);
  pass(3);
  ASSERT_EQ(sight::popups(), std::vector<int>{ABOUT_TO_LOSE});
  // Turning the offer down leads to the screen with Try Again!. The second, equal loss must leave
  // that one popup in place and not bring the offer back.
  PLAY("press x_button.png; until Try Again!");
  lose(4);
  pass(3);
  EXPECT_EQ(sight::popups(), std::vector<int>{LOSE});
}

TEST_F(Endings, ALossEndsTheQuestionWhetherToGiveUp) {
  PLAY("player 40; set gems 100");
  // The order matters: the press after the loop needs the offer that code 4 leaves open.
  for (auto [code, popup] : {std::pair{32, LOSE}, {4, ABOUT_TO_LOSE}}) {
    PLAY("level 8; autoplay 0");
    lose(code);
    // Half a second after the loss its own popup is not up yet, so the back key can still open the
    // question. The loss then has to replace it, not lie on top of it: the list must hold one
    // popup.
    PLAY("wait 0.5; key back");
    ASSERT_EQ(sight::popups(), std::vector<int>{EXIT});
    pass(3);
    EXPECT_EQ(sight::popups(), std::vector<int>{popup});
  }
  PLAY("press Play On!; wait 2; autoplay 1");
  EXPECT_GT(runningBoard()->hudScore, 0);
}

TEST_F(Endings, AContinueFreesTheDuckFromTheMagnet) {
  PLAY("player 40; board l1 magn 0,8 | l1 f@ 1,8 | goal order ea 900; autoplay; until Play On!; wait 1");
  // The pointer is kept over the continue, so the checks below are about the same piece and not a
  // new one made in its place.
  auto* duck = dynamic_cast<object*>(runningBoard()->snailPiece.get());
  ASSERT_TRUE(duck);
  EXPECT_TRUE(sight::shows("lose_magnet.png"));
  PLAY("press Play On!; wait 2");
  EXPECT_EQ(duck->rotation, 0);
  // Compares the duck with the place that belongs to its own column and row, within a tenth of a
  // unit because positions are floats.
  EXPECT_LT((duck->position - duck->placeAt({duck->col, duck->row})).length(), 0.1f);
  EXPECT_TRUE(runningBoard()->touchEnabled);
}

TEST_F(Endings, AFirstWinIsStoredAndAReplayOnlyRaisesTheScore) {
  // The two failures are there to be cleared: the stored count must be 0 after the win.
  PLAY("player 30; set totalFailsLevel 2; level 30; autoplay 1");
  EXPECT_EQ(winWith(5000), "Level_Passed");
  EXPECT_EQ(sight::popups(), std::vector<int>{WIN});
  EXPECT_TRUE(game().levelExitFlags.newLevelUnlocked);
  PLAY("restart; stored totalFailsLevel 0; stored CounterBoss 1; stored lives 5");
  // Progress is read only after the restart, so it has to come from what was stored.
  arrive();
  EXPECT_EQ(game().getProgressLevel(), 31);

  // 4000 is below the stored 5000 and leaves it; 6000 is above and replaces it.
  for (auto [score, best] : {std::pair{4000, 5000}, {6000, 6000}}) {
    PLAY("level 30; autoplay 0");
    EXPECT_EQ(winWith(score), "Level_Retry");
    EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(30), best);
    EXPECT_FALSE(game().levelExitFlags.newLevelUnlocked);
  }
  EXPECT_EQ(game().getProgressLevel(), 31);
  PLAY("stored CounterBoss 1");
}

TEST_F(Endings, AKillAtAnyMomentOfAWinLosesAndDoublesNothing) {
  PLAY("player 30");
  arrive();
  // Two lives fewer leave 3 and room below 5. A win whose life is lost or given twice would then
  // show as another number, which a full stock could hide.
  for (int i = 0; i < 2; ++i) LivesCounter::getSingleton()->deductLive();
  const char* moments[] = {"until logo_trove.png", "until You Win!", "until You Win!; wait 3"};
  int level = 30;
  for (const char* moment : moments) {
    SCOPED_TRACE(moment);
    PLAY("level " + std::to_string(level) + "; autoplay 0");
    runningBoard()->hudScore = 5000;
    apic2j("at 9 0 30 happy0");
    apic2j("at 9 30 0 won0");
    PLAY(std::string(moment) + "; restart");
    arrive();
    // The second restart shows that booking a win at start-up happens once: lives and counter must
    // not have moved again.
    PLAY("restart; stored lives 3; stored CounterBoss 1");
    arrive();
    EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(level), 5000);
    // Raises the level before comparing, so the expected progress is also the level that the next
    // round plays: 30, then 31, then 32.
    EXPECT_EQ(game().getProgressLevel(), ++level);
  }

  // Between the database and the settings, before a portal
  database().DeveloperMode(60);
  TicketManager::getSingleton()->resetPortalTimer();
  PLAY("level 60; autoplay 0");
  runningBoard()->LevelComplete();
  // Writes the row for level 61 by hand, with no time passing before the restart. The next start
  // finds the database ahead and has to bring the progress and the portal after it.
  Connection().run("insert into UserData values (61, 0)");
  restart();
  arrive();
  EXPECT_EQ(game().getProgressLevel(), 61);
  EXPECT_TRUE(TicketManager::getSingleton()->isPortalUnlocking());
  PLAY("stored lives 3");
}

TEST_F(Endings, AWinIsThePlayersFromTheWinningSwapOnWithAllThatTheEngineHasCounted) {
  PLAY("player 99");
  arrive();
  for (int i = 0; i < 2; ++i) LivesCounter::getSingleton()->deductLive();
  // The empty moment adds no steps, so the first kill comes a tenth of a second after the swap and
  // the key.
  for (const char* moment : {"", "until logo_trove.png; wait 4.5", "until You Win!; wait 6"}) {
    SCOPED_TRACE(moment);
    // Puts the progress back to 99, as the round before has raised it to 100.
    database().DeveloperMode(99);
    PLAY("board l1 a 3,4 | l1 a 4,4 | l1 b 5,4 | l1 a 5,5 | goal order ea 3; swap 5,4 5,5; key back; wait 0.1");
    EXPECT_EQ(sight::popups(), std::vector<int>{}) << "a won level cannot be given up";
    PLAY(moment);
    // The engine's own score, read before the kill. The stored one must equal it even if the HUD
    // had not counted that far.
    const int score = gl().score;
    PLAY("restart");
    arrive();
    EXPECT_EQ(game().getProgressLevel(), 100);
    EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(99), score);
    PLAY("stored lives 3");
  }
}

TEST_F(Endings, AWinByABoosterIsThePlayersAtOnceToo) {
  // The booster's touch on 3,4 takes the only piece the goal asks for, and the restart follows a
  // tenth of a second later. Progress 100 is possible only if the win is booked by then.
  PLAY(
      "player 99; set NumMinebug 9; board l1 a 3,4 | goal order ea 1; wait 7; press 9; wait 1; cell 3,4; wait 0.1; "
      "restart");
  arrive();
  EXPECT_EQ(game().getProgressLevel(), 100);
}

TEST_F(Endings, AWinIsNotBookedInTheLevelsOfAnotherAccount) {
  PLAY("player 30; level 30; autoplay 0");
  runningBoard()->hudScore = 5000;
  runningBoard()->LevelComplete();
  // Brings 45 levels of 100 points each while the win is still unfinished. Level 30 must keep the
  // 100 of those levels; the 5000 just won belong to the levels before them.
  database().UpdateData(std::vector<int>(45, 100));
  PLAY("restart; stored CounterBoss 0");
  EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(30), 100);
  arrive();
  PLAY("stored lives 5");
}

TEST_F(Endings, AWinOutsideTheMainMapOutlastsOtherLevelsFromTheCloud) {
  PLAY("player 40; level 50001; autoplay 0");
  runningBoard()->LevelComplete();
  database().UpdateData(std::vector<int>(45, 100));
  restart();
  arrive();
  // 2 is the level after the first one of the event, won before the update and the restart.
  EXPECT_EQ(ParallelManager::getSingleton()->getParallelProgressLevel(), 2);

  PLAY("level 101001; autoplay 0");
  runningBoard()->hudScore = 5000;
  runningBoard()->LevelComplete();
  database().UpdateData(std::vector<int>(44, 100));
  restart();
  arrive();
  EXPECT_EQ(database().getLastWinForLevel(101001), 1);
}

TEST_F(Endings, AWinWhoseShowsTheCloudCutsShortIsBookedBeforeTheMapComes) {
  PLAY("player 40; set isRated true");
  arrive();
  // One level each of the main map, an event and the side levels. Their progress is kept apart, so
  // three different readers check it after the loop.
  for (const char* level : {"40", "50001", "101001"}) {
    PLAY(std::string("level ") + level + "; autoplay 0");
    runningBoard()->LevelComplete();
    // Comes straight after the win with no time between, so none of the win's shows can have
    // ended.
    database().overwriteLocalDataWithParseData(true);
    PLAY("wait 2; stored lives 5");
    EXPECT_EQ(sight::screen(), "map");
  }
  EXPECT_EQ(game().getProgressLevel(), 41);
  EXPECT_EQ(ParallelManager::getSingleton()->getParallelProgressLevel(), 2);
  EXPECT_EQ(database().getLastWinForLevel(101001), 1);
}

TEST_F(Endings, TheMapCountsWinsThatTheDatabaseCannotTake) {
  PLAY("player 29; set parallel_state 4");
  arrive();
  // Makes SQLite refuse each update of UserData; inserts still pass. It is asserted because
  // without the trigger the rest would prove nothing.
  ASSERT_TRUE(Connection().run("create trigger full before update on UserData begin select raise(abort, ''); end"));
  // 29 and 30 are new wins and move the progress to 31; 12 is a replay and may only change its
  // score.
  for (const char* level : {"29", "30", "12"}) {
    PLAY(std::string("level ") + level + "; autoplay 0");
    winWith(50000);
    PLAY("until progress cannot");
  }
  // Run three times: while the database refuses, after a restart with the refusal still in force,
  // and after the trigger is gone. The answers must be the same each time, wherever the wins are
  // held.
  const auto expectWins = [&] {
    EXPECT_EQ(game().getProgressLevel(), 31);
    for (int level : {29, 30, 12}) EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(level), 50000);
    EXPECT_TRUE(TicketManager::getSingleton()->isPortalUnlocking());
  };
  expectWins();
  PLAY("restart");
  arrive();
  expectWins();
  PLAY("press 31; wait 2");
  EXPECT_EQ(sight::popups(), std::vector<int>{}) << "behind a closed portal";
  Connection().run("drop trigger full");
  // The message has to go and the counter has to stay at 1, so writing the waiting wins must not
  // count them a second time.
  PLAY("wait 3; absent progress cannot; stored CounterBoss 1");
  expectWins();
}

TEST_F(Endings, AKillDuringTheWinOfAnEventLevelLosesNothingEither) {
  PLAY("player 40; level 50001; autoplay 0");
  runningBoard()->eventCollected = 38;
  apic2j(compose("at 9 50 0 progress 0 0 0 e%c 38 40 99 99 a", chestColour()).c_str());  // two are still to be shown
  runningBoard()->LevelComplete();
  restart();
  arrive();
  EXPECT_EQ(ParallelManager::getSingleton()->getParallelProgressLevel(), 2);
  // All 40 that the engine's line told, not the 38 that the board held when the level was won.
  EXPECT_EQ(ParallelManager::getSingleton()->getFireworksCounter(0), 40);
  EXPECT_EQ(game().getProgressLevel(), 40);
}

TEST_F(Endings, TheResultOfACollectingLevelTellsWhatThisGameHasCollected) {
  // The stored 48 is above the 31 collected now. The result has to show 31, and the lower number
  // must not replace the stored one.
  PLAY("player 40; set fireworksCounters0 48; level 50001; autoplay 0");
  winWith(1000, 31);
  PLAY("until 31; absent 48; stored fireworksCounters0 48");
}

TEST_F(Endings, ALevelOfAnEventThatHasEndedIsNotOfferedAnyMore) {
  PLAY("player 40; level 10005; autoplay 0");
  ParallelManager::getSingleton()->startPlay();
  // Four days in seconds. Code 4 would otherwise bring the offer of more moves, as in the table of
  // losses above.
  away(4 * 86400);
  lose(4);
  pass(2.5f);
  EXPECT_EQ(sight::popups(), std::vector<int>{LOSE});
}

TEST_F(Endings, TheWinShowEndsTheQuestionWhetherToGiveUpAndDazesTheBoss) {
  PLAY("player 40; level 30; autoplay 0; key back; wait 1");
  // No won0 line follows, so it is the show alone that has to close the question opened by the
  // back key.
  apic2j("at 9 0 30 happy0");
  pass(4.5f);
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  EXPECT_TRUE(sight::shows("Boss/star.png"));
}

TEST_F(Endings, ASideLevelIsPassedOnceAndUnlocksNothing) {
  PLAY("player 40");
  // The same level is won twice with the same score, and only the event's name changes.
  for (const char* told : {"Level_Passed", "Level_Retry"}) {
    PLAY("level 101001; autoplay 0");
    EXPECT_EQ(winWith(7000), told);
    EXPECT_EQ(database().selectBalloonUserDataLevelX(101001), 7000);
  }
  EXPECT_EQ(game().getProgressLevel(), 40);
}

TEST_F(Endings, AnEventGoesOnWithItsNewestLevelButThroughAGateOnlyWithEnoughGifts) {
  // Each row is a win of `level` while the event stands at `progress`. With level 3 and progress
  // 3, 24 gifts leave the firework event at 3. A replay of level 1 with 41 gifts moves it on to 4,
  // and then the level's start is not reopened.
  const struct {
    int event, level, progress, collected, progressAfter;
    bool reopensLevelStart;
  } wins[] = {
      {EVENT_VIPPAS_ROOM, 3, 3, 0, 4, true}, {EVENT_VIPPAS_ROOM, 2, 4, 0, 4, true}, {EVENT_FIREWORK, 1, 1, 40, 2, true},
      {EVENT_FIREWORK, 2, 2, 40, 3, true},   {EVENT_FIREWORK, 3, 3, 24, 3, true},   {EVENT_FIREWORK, 2, 3, 10, 3, true},
      {EVENT_FIREWORK, 1, 3, 41, 4, false},  {EVENT_MOON, 3, 3, 105, 4, true},
  };
  PLAY("player 40");
  auto& events = *ParallelManager::getSingleton();
  for (auto& win : wins) {
    SCOPED_TRACE(&win - wins);
    PLAY("level 10005; autoplay 0");
    // Set after the level has opened, so a row does not depend on what the rows before it left
    // behind.
    events.setParallelEventNum(win.event);
    events.setParallelProgressLevel(win.progress);
    events.setParallelCurrentLevel(win.level);
    winWith(1000, win.collected);
    EXPECT_EQ(events.getParallelProgressLevel(), win.progressAfter);
    // Derived from the row: a level counts as unlocked exactly when the progress has grown.
    EXPECT_EQ(game().levelExitFlags.newLevelUnlocked, win.progressAfter > win.progress);
    EXPECT_EQ(game().levelExitFlags.reopenLevelStart, win.reopensLevelStart);
    EXPECT_EQ(LivesCounter::getSingleton()->getRemainingLives(), 5);
  }
  EXPECT_EQ(game().getProgressLevel(), 40);
}

using EndingsOnline = GameWithJava;

TEST_F(EndingsOnline, AWinOpensTheRatingTheFriendsPassedOrTheResult) {
  PLAY("player 12; java session on");
  arrive();
  game().rateAskLevel = 13;
  // Opens the result directly instead of playing the win, and returns the last popup in the list.
  // That list must not be empty, since back() has no answer then.
  auto popupAfterWinning = [&](int level, int score) {
    openLevel(*this, level);
    awaitTurn(*this);
    runningBoard()->hudScore = score;
    runningBoard()->LevelCompletePopUp();
    return sight::popups().back();
  };
  EXPECT_EQ(popupAfterWinning(12, 1), WIN);
  EXPECT_EQ(popupAfterWinning(12, 9000000), FACEBOOK_SHARE_VICTORY);
  // Lifts one friend to 9000001. The win before had 9000000, so a win with 9000002 newly passes
  // this friend and nobody else.
  ASSERT_TRUE(
      Connection().run("UPDATE Score SET score = 9000001 WHERE level = 12 AND ID = (SELECT min(ID) FROM Score WHERE "
                       "level = 12 AND score > 0)"));
  EXPECT_EQ(popupAfterWinning(12, 9000002), FACEBOOK_SHARE_VICTORY);
  EXPECT_EQ(above::social().shareFriend.size(), 2u) << "the player and the one whom only this score has passed";

  EXPECT_EQ(popupAfterWinning(13, 9000000), RATE_US);
  // Once rated, the question no longer stands before the result; the flag is taken back below so
  // that it cannot explain the last check.
  store::set(key::isRated, true);
  EXPECT_EQ(popupAfterWinning(14, 1), WIN) << "the friends passed on level 13 are old news";
  store::set(key::isRated, false);
  PLAY("java network off");
  EXPECT_EQ(popupAfterWinning(8, 1), WIN);
}

}  // namespace
