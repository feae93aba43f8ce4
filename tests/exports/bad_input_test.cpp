// What the exports do with what Java should never send.
#include <climits>
#include <clocale>
#include <utility>

#include "platform/sync_interface.h"
#include "state/database.h"
#include "state/shared_game_data.h"
#include "tests/exports/exports.h"

using namespace stage;
using namespace testing;

namespace {

std::vector<int> scores() { return DatabaseHelper::getSingleton()->GetScoresFromDb(); }

}  // namespace

TEST_F(Exports, AllOfThemTakeAnythingAndNoProgressIsLost) {
  PLAY("player 12; java session on");
  const std::vector<int> before = scores();
  EXPECT_EQ(callExport("Trials.everyExport 0 true"), "157");  // before the launch
  // After each value, as the next may make up for a loss.
  auto expectNothingLost = [&, lastGems = 20](const std::string& after) mutable {
    EXPECT_EQ(scores(), before) << after;
    EXPECT_EQ(SharedGameData::getSingleton()->getProgressLevel(), 12) << after;
    // Each check sets the floor to the gems held now: they may grow from one round to the next but
    // not shrink.
    EXPECT_GE(gems(), std::exchange(lastGems, gems())) << after;
  };
  arrive();
  expectNothingLost("0");
  for (const int number : {-1, INT_MIN, INT_MAX}) {
    for (const char* nulls : {" true", " false"}) {
      const std::string values = std::to_string(number) + nulls;
      callExport("Trials.everyExport " + values);
      // Work that an export left for later frames gets time to run before the check.
      pass(1.5f);
      expectNothingLost(values);
    }
  }
  // The restarted game depends on what was stored, so damage there shows now.
  PLAY("restart; wait 8");
  expectNothingLost("the restart");
  EXPECT_EQ(sight::screen(), "map");
}

TEST_F(Exports, TextsKeepTheirEmojiAndLoseOnlyWhatIsBroken) {
  // UTF-16 units in hexadecimal go in. d83d and de00 form one emoji only in this order; alone or
  // reversed each becomes fffd. The zero in the second text must survive too, so its UTF-8 form is
  // given with its length: 2 + 3 + 1 + 1 = 7 bytes.
  const struct {
    const char *units, *back;
    std::string utf8;
  } texts[] = {{"d83d,de00,61", "d83d,de00,61", "😀a"},
               {"e9,20ac,0,61", "e9,20ac,0,61", std::string("é€\0a", 7)},
               {"d83d,61", "fffd,61", "\uFFFDa"},
               {"de00,d83d", "fffd,fffd", "\uFFFD\uFFFD"}};
  for (const auto& [units, back, utf8] : texts) {
    EXPECT_EQ(callExport(std::string("Trials.throughTheGame ") + units), back);
    EXPECT_EQ(SyncInterface::getSingleton()->defaultusername.get(), utf8);
  }
}

TEST_F(Exports, ThousandsOfFriendsWithHundredsOfScoresArriveWhole) {
  callExport("Trials.friends 3000 800");
  const std::vector<friendsdata> friends = SyncInterface::getSingleton()->friendstruct;
  ASSERT_EQ(friends.size(), 3000u);
  EXPECT_EQ(friends.back().friendid, "id2999");
  EXPECT_EQ(friends.back().levelscore, std::vector<int>(800, 4200));
}

TEST_F(Exports, ACloudCopyThatIsEmptyOrCutOffIsRefused) {
  PLAY("player 12; wait 0");
  const struct {
    int level, scores;
    // Rows build on each other, as an accepted copy replaces the scores the next row starts with.
    // A copy without scores or with a level below 1 is refused, and so is level 20 with 5 scores;
    // with 15 it passes. The last row shows that a complete smaller copy may replace 25 scores by
    // 3.
    size_t after;
  } copies[] = {{20, 0, 12}, {0, 20, 12}, {-1, 20, 12}, {20, 5, 12}, {20, 15, 15}, {20, 25, 25}, {3, 3, 3}};
  for (const auto& copy : copies) {
    takeLog();
    const std::vector<int> before = scores();
    callExport("SyncInterface.tempProgressLevel " + std::to_string(copy.level));
    callExport("SyncInterface.tempParseLevels_Clear");
    for (int i = 0; i < copy.scores; ++i) callExport("SyncInterface.tempParseLevels_PushBack 500");
    callExport("DatabaseHelper.set_dbReadyToOverwriteData true");
    callExport("DatabaseHelper.overwriteLocalDataWithParseData false");
    pass(0.1f);
    EXPECT_EQ(scores().size(), copy.after) << copy.level << " " << copy.scores;
    // Refusal is read from an unchanged number of scores, so an accepted row must bring another
    // number than the row before left.
    const bool refused = copy.after == before.size();
    EXPECT_EQ(testing::Value(takeLog(), Contains(EndsWith("is refused"))), refused);
    EXPECT_EQ(scores() == before, refused);
  }
}

TEST_F(Exports, OnlyAWholeCopyOfTheCloudKeepsTheDevicesLevelsFromIt) {
  PLAY("player 12; wait 0; java session on");
  // One score is too few for level 50 but complete for level 1.
  for (const bool whole : {false, true}) {
    callExport("SyncInterface.tempProgressLevel " + std::string(whole ? "1" : "50"));
    callExport("SyncInterface.tempParseLevels_Clear");
    callExport("SyncInterface.tempParseLevels_PushBack 0");
    callExport("DatabaseHelper.set_dbReadyToOverwriteData true");
    // Takes earlier calls out of the record, so that the next count covers this round only.
    javaCalls("updateUserCloud");
    SyncInterface::getSingleton()->updateUserDataParse();
    EXPECT_EQ(javaCalls("updateUserCloud").size(), whole ? 0 : 1);
  }
  callExport("DatabaseHelper.overwriteLocalDataWithParseData false");
  pass(0.1f);
  SyncInterface::getSingleton()->updateUserDataParse();
  EXPECT_THAT(javaCalls("updateUserCloud"), ElementsAre("1 1 [0] false"));
}

TEST_F(Exports, ABrokenCopyOfTheCloudDoesNotStopTheFriends) {
  PLAY("player 12; wait 0; java session on");
  // No scores are sent along with level 50, which makes the copy a broken one.
  callExport("SyncInterface.tempProgressLevel 50");
  callExport("DatabaseHelper.set_dbReadyToOverwriteData true");
  PLAY("java friends 9; wait 1");
  callExport("DatabaseHelper.overwriteLocalDataWithParseData false");
  EXPECT_EQ(DatabaseHelper::getSingleton()->getFriendsIDs().size(), 9u);
}

// A Java machine switches the whole process to the device's locale.
TEST(Locale, TheGamePlaysTheSameWhereNumbersHaveACommaForAPoint) {
  const auto playLevel = [] {
    Session session({.java = true});
    std::istringstream script("player 12\nlevel 12\nautoplay 5\nwait 5");
    EXPECT_EQ(playScript(session, script, "step"), "");
    // Without a score both runs could agree merely because nothing was played.
    EXPECT_GT(SharedGameData::getSingleton()->currentScore, 0);
    return sight::describe();
  };
  const std::string usual = playLevel();
  // LOCPATH makes the C library look for de_DE among the locales built with the tests, whatever
  // the machine has installed.
  setenv("LOCPATH", BUILT_HERE, 1);
  ASSERT_TRUE(std::setlocale(LC_ALL, "de_DE"));
  ASSERT_STREQ(std::localeconv()->decimal_point, ",");
  const std::string german = playLevel();
  // The locale belongs to the whole process, so later tests would inherit it.
  std::setlocale(LC_ALL, "C");
  EXPECT_EQ(german, usual);
}
