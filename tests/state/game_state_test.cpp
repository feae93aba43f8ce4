/*
 * Checks the counters, dates and current level that the game's state keeps, and the helpers for
 * text, dates and scaling. Tests set fields or stored keys, move the clock or the time zone, and
 * read the state back. They call start themselves, which leaves room to prepare stored values
 * before it, and what is read after endProcess has to come from storage.
 */
#include "platform/achievements.h"
#include "tests/state/outside.h"

using namespace stage;

namespace {

struct GameState : Game {};

TEST_F(GameState, TheFirstRunIsReportedOnce) {
  // Set up before start, so that the first report already finds the service out of reach and waits
  // in the settings, where events looks.
  const UnsentReports reports;
  store::set(key::totalFailsLevel, 7);
  start();
  EXPECT_EQ(reports.events(""), Texts{"New_Install Build_Number=102"});
  EXPECT_EQ(game().totalFailsLevel, 0);
  EXPECT_EQ(game().notificationAskLevel, 5);
  endProcess();
  start();
  EXPECT_EQ(reports.events("").size(), 1u);
}

TEST_F(GameState, CountersSurviveARestart) {
  start();
  game().setMatchCounter(40);
  game().totalFailsLevel = 3;
  game().emt = 12;
  game().rateAskLevel = 26;
  database().InsertNewUserDataScoresV2(2, 0);
  // Brings the plain fields into storage, so it has to come before endProcess.
  game().savePersistantOnUserDefaults();
  endProcess();
  EXPECT_EQ(game().getMatchCounter(), 40);
  EXPECT_EQ(game().totalFailsLevel, 3);
  EXPECT_EQ(game().emt, 12);
  EXPECT_EQ(game().rateAskLevel, 26);
  EXPECT_EQ(game().getProgressLevel(), 2);
  EXPECT_EQ(store::get(key::progressLevel, 0), 2) << "which the Java side reads";
}

TEST_F(GameState, ImpossibleLevelsBecomeTheHighestUnlockedOne) {
  start();
  database().DeveloperMode(12);
  // With 12 unlocked, numbers below 1, far too large ones and 9999, which the catalogue lacks,
  // become 12. Side level 101001 is kept although it is larger.
  struct {
    int asked, got;
  } cases[] = {{0, 12}, {-4, 12}, {1000000, 12}, {9999, 12}, {101001, 101001}, {5, 5}};
  for (auto& one : cases) {
    game().setcurrentLevel(one.asked);
    EXPECT_EQ(game().getCurrentLevel(), one.got);
    EXPECT_EQ(game().levelMeta->level, one.got);
  }
}

TEST_F(GameState, DaysInARowAreCounted) {
  start();
  // The clock starts at noon on 1 January 2026. The second step ends just before midnight and
  // still counts 1; 2 and 3 January give 2 and 3, and the jump to 5 January skips a day and starts
  // again at 1. Going back to an earlier day keeps the count, and returning to 6 January after the
  // wrong clocks finds its 2 again.
  struct {
    long long passed;
    int days;
  } steps[] = {{0, 1},
               {12 * hour - 1, 1},
               {1, 2},
               {2 * day - 1, 3},
               {2 * day, 1},
               {day, 2},
               {-99 * day, 2},
               {99 * day, 2},
               {-99 * day, 2},
               {day, 3},
               // a clock that is wrong in three ways before it is right again
               {999 * day, 1},
               {-500 * day, 1},
               {-700 * day, 1},
               {299 * day, 2},
               {day, 3},
               // two days ahead for a moment, and then on the day that it showed
               {2 * day, 1},
               {-2 * day, 3},
               {day, 4},
               {day, 5},
               // to and fro between two days
               {-day, 5},
               {day, 5}};
  for (auto& step : steps) {
    game_clock::pass(step.passed);
    game().checkPlayDate();
    EXPECT_EQ(game().getDaysInRowCounter(), step.days);
  }
  EXPECT_EQ(GamecenterManager::getSingleton()->getNumofFinishedAchievments(), 1) << "three days in a row";
  // Twenty digits are too many for a 64-bit number; a day that cannot be read starts a new run.
  store::set(key::dayPlayed, "99999999999999999999");
  game().checkPlayDate();
  EXPECT_EQ(game().getDaysInRowCounter(), 1);
}

TEST_F(GameState, DaysInARowAreThoseOfThePlaceWhereTheGameWasPlayed) {
  start();
  game_clock::pass(11 * hour + hour / 2);
  setenv("TZ", "CET-1", 1);
  game().checkPlayDate();  // on 2 January, half an hour after midnight
  // In UTC the two plays fall on 1 and 3 January, which would break the run; by local dates they
  // are on 2 and 3 January.
  game_clock::pass(33 * hour);
  setenv("TZ", "EST5", 1);
  game().checkPlayDate();  // on 3 January
  EXPECT_EQ(game().getDaysInRowCounter(), 2);

  // Earlier versions stored the time.
  store::set(key::dayPlayed, std::to_string(game_clock::now()));
  game_clock::pass(day);
  game().checkPlayDate();
  EXPECT_EQ(game().getDaysInRowCounter(), 3);
}

TEST_F(GameState, HearsTheEnginesCounters) {
  // What follows the # is ignored, so matchT stays 0. Of several numbers the first counts, and
  // names without a number do no harm.
  EXPECT_TRUE(game().hearEngine("dumpstatus stats movecur:3 score: match3:5,1\tundo:1 block # matchT:9"));
  auto& status = game().engineStatus;
  EXPECT_EQ(status[STATUS_MOVECUR], 3);
  EXPECT_EQ(status[STATUS_MATCH3], 5);
  EXPECT_EQ(status[STATUS_UNDO], 1);
  EXPECT_EQ(status[STATUS_MATCHT], 0);

  // Here # is an object and becomes g. An entry without a second coordinate is dropped.
  EXPECT_TRUE(game().hearEngine("dumpobj a:3,4 #:1,2"));
  EXPECT_EQ(game().filterdumpObject(game().dumpObjectText), "a.3_4 g.1_2");
  EXPECT_EQ(game().filterdumpObject("a:3"), "");
  EXPECT_FALSE(game().hearEngine("ready 0"));
}

TEST(Helpers, SplitReplaceAndNumber) {
  std::string pieces[3];
  EXPECT_EQ(SharedGameData::split("a b ", " ", pieces, 3), 2);
  // Pieces beyond the array are dropped, and the result is the last index, not the number of
  // pieces.
  EXPECT_EQ(SharedGameData::split("1 2 3 4 5", " ", pieces, 3), 2);
  EXPECT_EQ(pieces[2], "3");

  std::string text = "a.b.c";
  EXPECT_FALSE(SharedGameData::replace(text, "x", "y"));
  EXPECT_TRUE(SharedGameData::replaceAll(text, ".", ""));
  EXPECT_EQ(text, "abc");

  struct {
    int n;
    const char* text;
  } ordinals[] = {{0, ""},      {1, "1st"},   {2, "2nd"},     {3, "3rd"},      {4, "4th"},
                  {11, "11th"}, {21, "21st"}, {113, "113th"}, {1012, "1012th"}};
  for (auto& one : ordinals) EXPECT_EQ(SharedGameData::numberTostring(one.n), one.text);
  text = "20 of 20";
  // The new text contains the old one, so the search must go on behind each replacement or it
  // would not end.
  SharedGameData::replaceAll(text, "20", "200");
  EXPECT_EQ(text, "200 of 200");
}

TEST_F(GameState, KnowsTheCalendar) {
  EXPECT_EQ(SharedGameData::getTodaysDate(), "01/01/2026");
  game_clock::pass(-12 * hour - 1);
  EXPECT_EQ(SharedGameData::getCurrentDate(), "31-12-2025");
  EXPECT_EQ(SharedGameData::datesDifference(2026, 1, 1, 2025, 12, 31), 1);
  EXPECT_EQ(SharedGameData::datesDifference(2024, 3, 1, 2024, 2, 28), 2);
  // True if the first date is strictly later. The day comes first, so comparing the texts would
  // put 05/03/2026 after 01/01/2027.
  EXPECT_TRUE(SharedGameData::checkDates("05/03/2026", "04/03/2026"));
  EXPECT_FALSE(SharedGameData::checkDates("05/03/2026", "05/03/2026"));
  EXPECT_FALSE(SharedGameData::checkDates("05/03/2026", "01/01/2027"));
}

TEST(Helpers, ScalesFitAndEmptyThingsKeepTheirSize) {
  // The tighter side decides: 80/100 against 200/50, then 40/50 against 300/100.
  EXPECT_FLOAT_EQ(SharedGameData::scaleToFit({100, 50}, {80, 200}, {}), 0.8f);
  EXPECT_FLOAT_EQ(SharedGameData::scaleToFit({100, 50}, {300, 40}, {}), 0.8f);
  EXPECT_FLOAT_EQ(SharedGameData::scaleToFit({}, {300, 40}, {}), 1);
  EXPECT_FLOAT_EQ(SharedGameData::scaleWithLineToFit(50, 200), 1);
  EXPECT_FLOAT_EQ(SharedGameData::scaleWithLineToFit(0, 200), 1);
}

}  // namespace
