// From the launch to the first screen, leaving and coming back, and the settings panel.
#include <filesystem>

#include "app/kit/kit.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "economy/purchases.h"
#include "state/database.h"
#include "state/keys.h"
#include "tests/game.h"
#include "tests/stage/no_descriptors.h"

using namespace stage;
namespace fs = std::filesystem;

namespace {

struct Shell : Game {
  // Counts the starts that fail before one succeeds, so 3 means that the fourth went through and
  // the game is running again. The limit of 10 ends the loop when no start succeeds.
  int refusals() {
    int count = 0;
    while (count < 10 && !play("restart")) ++count;
    return count;
  }
  int progress() { return DatabaseHelper::getSingleton()->countLevels(); }
  // Restarts the game, so whatever the day's first start uses up is used up by calling this.
  bool arrivesInEvent() {
    restart();
    arrive();
    return ParallelManager::getSingleton()->getIsParallel();
  }
};

TEST_F(Shell, ANewPlayerConsentsAndPlaysAndComesBackToTheMap) {
  // There is no language 17; the start has to replace it by 1. Just before the splash screen ends
  // the board's textures must already be loaded.
  PLAY("set LANGUAGE 17; wait 4.9");
  EXPECT_EQ(sight::screen(), "splash");
  EXPECT_NE(textures::describe().find("gameObjects.png: "), std::string::npos) << "the logo's time is not used";
  PLAY("wait 1; stored LANGUAGE 1; stored isFirstRun true");
  EXPECT_EQ(sight::popups(), std::vector<int>{TERMS_CONSENT});
  // The back key must not close the consent, or there would be no Accept! left to press.
  PLAY("wait 1; key back; press Accept!; wait 1");
  EXPECT_EQ(sight::screen(), "board");
  PLAY("restart; wait 6; stored isFirstRun false");
  EXPECT_EQ(sight::screen(), "map");
}

TEST_F(Shell, AnOldPlayerWhoWasNeverAskedConsentsAndGoesToTheMap) {
  PLAY("player 5; set IsGDPRShown false; until Accept!; wait 1; press Accept!; wait 1");
  EXPECT_EQ(sight::screen(), "map");
}

TEST_F(Shell, AManagerThatComesBeforeTheLaunchKnowsThatTheFirstRunIsOver) {
  PLAY("player 5; set totalFailsLevel 3; stored isFirstRun true");
  // Makes the manager before the launch has run. The player's 3 fails must outlast it, and
  // isFirstRun must still turn false.
  BoosterManager::getSingleton()->addFreeGems(5, "test");
  PLAY("stored isFirstRun false; wait 1; stored totalFailsLevel 3");
}

TEST_F(Shell, DoesNotStartOnSettingsThatCannotBeReadJustNow) {
  if (!NoDescriptors::possible) GTEST_SKIP();
  PLAY("player 5; set gems 500");
  // Ends the process first, so that the settings have to be read from the file again.
  endProcess();
  {
    NoDescriptors none;
    // Reads while no file can be opened. The descriptors are back before the launch, so the
    // refusal rests on this failed read being remembered; the restart then reads afresh and finds
    // the 500 gems.
    store::has(key::gems);
  }
  EXPECT_THROW(launch(), StepError);
  PLAY("restart; until 500");
}

TEST_F(Shell, AfterThreeRefusalsItStartsWithWhatItHas) {
  PLAY("player 49");
  for (const std::string name : {"/settings.plist", "/DataV2.db3"}) {
    SCOPED_TRACE(name);
    fs::remove(folder + name);
    // A directory under the file's name cannot be read as a file, however often the start is
    // tried.
    fs::create_directory(folder + name);
    EXPECT_EQ(refusals(), 3);
    // Once the unreadable file is given up, storing works again: the 77 gems outlast the next
    // start, which is not refused. The 49 levels survive the loss of either file.
    PLAY("wait 9; absent progress cannot; stored isRowUnlocked true; set gems 77");
    EXPECT_EQ(refusals(), 0);
    PLAY("stored gems 77");
    EXPECT_EQ(progress(), 49);
  }
}

TEST_F(Shell, WhenRefusalsCannotBeCountedItStartsAndWarns) {
  PLAY("player 49");
  fs::remove(folder + "/settings.plist");
  // The second directory stands where the count of refusals would be kept. Without a count the
  // game could refuse for ever, so it starts at once, warns, and leaves the settings as they are.
  for (const char* name : {"/settings.plist", "/refused1"}) fs::create_directory(folder + name);
  EXPECT_EQ(refusals(), 0);
  PLAY("until progress cannot");
  EXPECT_TRUE(fs::is_directory(folder + "/settings.plist")) << "is left untouched";
}

TEST_F(Shell, WinsWithoutADatabaseWaitForIt) {
  PLAY("player 5");
  // SQLite needs this name for its journal, and the entry inside keeps the directory from being
  // removed as an empty one.
  fs::create_directories(folder + "/DataV2.db3-journal/x");  // with which it cannot be used
  EXPECT_EQ(refusals(), 3);
  PLAY("until progress cannot; level 5; win; wait 20");
  const int score = DatabaseHelper::getSingleton()->SelectScoreFromUserDataForXLevel(5);
  EXPECT_GT(score, 0);
  // The database is still blocked, but a fourth start has been made, so no further one is refused.
  // The win on level 5 makes the progress 6 even so.
  EXPECT_EQ(refusals(), 0);
  EXPECT_EQ(progress(), 6);
  fs::remove_all(folder + "/DataV2.db3-journal");
  PLAY("restart; wait 9; absent progress cannot");
  // With the way free again, the win has to be found without a warning and with the same score.
  EXPECT_EQ(progress(), 6);
  EXPECT_EQ(DatabaseHelper::getSingleton()->SelectScoreFromUserDataForXLevel(5), score);
}

TEST_F(GameWithJava, WithoutADatabaseNoScoresGoToTheCloudOrComeFromIt) {
  PLAY("player 5; java session on");
  fs::create_directories(folder + "/DataV2.db3-journal/x");
  for (int refusal = 0; refusal < 3; ++refusal) ASSERT_FALSE(play("restart"));
  PLAY("restart; until progress cannot; level 5; win; wait 20");
  EXPECT_TRUE(javaCalls("updateUserCloud").empty());
  EXPECT_EQ(callExport("DatabaseHelper.getScoresFromDb"), "[]");
  // The cloud is ahead with 19, but it is neither offered nor taken while the database is blocked:
  // the progress stays 6. Once the database works, level 18 has the cloud's score.
  PLAY("java cloud 19; restart; wait 12; absent Saved game progress");
  EXPECT_EQ(callExport("DatabaseHelper.get_dbReadyToOverwriteData"), "false");
  EXPECT_EQ(callExport("JavaInterface.getProgressLevel"), "6");
  fs::remove_all(folder + "/DataV2.db3-journal");
  PLAY("restart; wait 12");
  EXPECT_EQ(DatabaseHelper::getSingleton()->SelectScoreFromUserDataForXLevel(18), 25000);
}

TEST_F(Shell, RefusalsForTheDatabaseDoNotCountAgainstTheSettings) {
  PLAY("player 5; set gems 500");
  fs::create_directories(folder + "/DataV2.db3-journal/x");
  EXPECT_EQ(refusals(), 3);
  const std::string settings = folder + "/settings.plist";
  fs::rename(settings, settings + ".away");
  fs::create_directory(settings);
  // The database is still blocked and has had its three refusals. With a shared count the settings
  // would be given up at once, and this would be 0.
  EXPECT_EQ(refusals(), 3);
}

TEST_F(Shell, SettingsThatFailOnceAfterTheDatabaseFailedThriceAreNotGivenUp) {
  PLAY("player 5; set gems 500");
  fs::create_directories(folder + "/DataV2.db3-journal/x");
  for (int refusal = 0; refusal < 3; ++refusal) ASSERT_FALSE(play("restart"));
  const std::string settings = folder + "/settings.plist";
  fs::rename(settings, settings + ".away");
  fs::create_directory(settings);
  // The first failure of the settings must refuse the start, although three starts were refused
  // before; starting would go on without the 500 gems.
  ASSERT_FALSE(play("restart"));
  fs::remove(settings);
  fs::rename(settings + ".away", settings);
  PLAY("restart; stored gems 500");
}

TEST_F(Shell, GoodsThatCannotBeStoredStayDue) {
  PLAY("player 5; set gems 500; wait 9");
  // Blocks the name under which new settings are written before they take the old ones' place, so
  // nothing can be stored.
  fs::create_directories(folder + "/settings.plist.new/x");
  inAppManager::getSingleton()->purchaseReported("GEMS01");
  PLAY("until progress cannot");
  fs::remove_all(folder + "/settings.plist.new");
  // The purchase is credited once the settings can be written: 500 and 20 make 520.
  PLAY("away 1; restart; stored gems 520");
}

TEST_F(Shell, OneLostKeyMakesNoNewPlayer) {
  PLAY("player 31; set NumRow 7; set isPortalLocked false");
  for (const char* name : {key::gems, key::CreateAppData}) store::remove(name);
  // Brings the removal into the file, as the restart reads from there.
  store::flush();
  PLAY("restart; stored NumRow 7; stored isRowUnlocked true; stored isPortalLocked false");
}

TEST_F(Shell, TheFirstStartOfADayLeadsIntoTheRunningEvent) {
  PLAY("player 25; set _parallelEventNum 1; wait 1");
  ParallelManager::getSingleton()->startPlay();
  EXPECT_FALSE(arrivesInEvent());
  // A day in seconds. The first start after it leads into the event and the next one does not.
  away(86400);
  EXPECT_TRUE(arrivesInEvent());
  EXPECT_FALSE(arrivesInEvent());
  // A changed start date leads into the event again on the same day.
  PLAY("set parallelStartDate soon");
  EXPECT_TRUE(arrivesInEvent());
}

TEST_F(Shell, TheFanOfTheGearSwitchesSoundAndLeavesTheLevel) {
  // The second press follows without a wait and must leave the fan open, as its items are pressed
  // next.
  PLAY("player 8; level 8; wait 5; press settings/button.png; press settings/button.png; wait 1");
  PLAY(
      "press settings/soundOn.png; press settings/musicOn.png; until settings/soundOff.png; until "
      "settings/musicOff.png");
  EXPECT_FALSE(AudioManager::getSingleton()->isSoundEnabled());
  // A tap beside the fan closes it, so the gear has to open it again for the way home.
  PLAY("tap 250 400; wait 1; absent settings/home.png; press settings/button.png; wait 1");
  PLAY("press settings/soundOff.png; press settings/home.png; wait 1");
  EXPECT_EQ(sight::popups(), std::vector<int>{EXIT});
  // The switches are stored: sound was turned on again, music was left off.
  restart();
  EXPECT_TRUE(AudioManager::getSingleton()->isSoundEnabled());
  EXPECT_FALSE(AudioManager::getSingleton()->isMusicEnabled());
}

}  // namespace
