/*
 * Checks the popups around a level: its start, its win and its loss, and where their buttons lead.
 * Most tests write scores, lives or the state of an event directly, open a popup and press a
 * button. They then look at the popups on the screen, the current level or the notes that the map
 * will take. Several go through a table of cases in one running game, so each round has to set
 * again what the one before has changed.
 */
#include <filesystem>

#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "platform/sync_interface.h"
#include "popups/panels/pieces.h"
#include "state/database.h"
#include "tests/popups/popups.h"

using namespace stage;

namespace {

// For a picture, the words of a thing are its file name.
int countShown(std::string_view picture) { return std::ranges::count(sight::things(), picture, &sight::Thing::words); }

// At once, so that the notes for the map can be read before it takes them.
void hit(const char* button) { input::tap(sight::button(button).value().at); }

TEST_F(Popups, TheStartShowsTheBestScoreAlsoUnderTheLivesPopupAndTheWinShowsTheLast) {
  begin("player 12");
  game().setcurrentLevel(12);
  // The best score just reaches the second star, and the current one is a point short of it. Two
  // stars therefore mean the best score, one star the last.
  DatabaseHelper::getSingleton()->UpdateUserDataV2(12, int(game().starScores[1]));
  game().currentScore = int(game().starScores[1]) - 1;
  // With no life left, the lives popup opens over the level start.
  for (int i = 0; i < 5; ++i) LivesCounter::getSingleton()->deductLive();
  open({LEVEL_START});
  EXPECT_THAT(sight::popups(), ElementsAre(LEVEL_START, GET_LIVES));
  PLAY("key back; wait 0.5");
  EXPECT_EQ(countShown("yellow_strar.png"), 2);

  popups().clearPopUps();
  PLAY("popup 7; wait 2");
  EXPECT_EQ(countShown("yellow_strar.png"), 1);
}

TEST_F(Popups, BoostersAreGivenOnceChosenBoughtOrExplained) {
  begin("player 7; set gems 25; set NumStripes 0; set NumBombs 0; set isTutBomb false");
  open({LEVEL_START});
  auto slot = [](int item) {
    return popups().bottomFrame()->child("boosterPanel")->child<Menu>(item)->first()->worldPosition();
  };
  // The first tap explains the bomb, gives two of them and chooses it at once.
  tap(slot(ITEM_BOMB));
  EXPECT_TRUE(inventory().isBoosterSelected(ITEM_BOMB));
  // Level 7 is too early for this one, so the tap only tells when it unlocks.
  tap(slot(ITEM_COLORBOMB));
  PLAY("until Unlocks on level: 18!");

  tap(slot(ITEM_STRIPE));
  PLAY("wait 0.5; press Get Now!; wait 1; press OK; wait 0.5");
  // Buying three did not choose the booster; this tap does. The next one takes back the choice of
  // the bomb. Playing therefore uses one of the 3 stripes and none of the 2 bombs.
  tap(slot(ITEM_STRIPE));
  tap(slot(ITEM_BOMB));
  PLAY("stored NumBombs 2; stored NumStripes 3; stored gems 0");
  PLAY("press Play!; wait 3; autoplay 0; stored NumStripes 2; stored NumBombs 2");
}

TEST_F(Popups, NextMovesOnUnlessTheFloorOfAnEventMissesGifts) {
  begin("player 30");
  auto* events = ParallelManager::getSingleton();
  // Three levels with 40 gifts each make the 120 of a floor. With 39 in the last there are 119,
  // and the player stays on level 7; with 40 the next is 8.
  for (auto [lastGifts, next] : {std::pair{39, 7}, {40, 8}}) {
    events->setIsParallel(true);
    events->setParallelProgressLevel(7);
    events->setParallelCurrentLevel(7);
    for (auto [index, gifts] : {std::pair{4, 40}, {5, 40}, {6, lastGifts}}) events->setFireworksCounter(index, gifts);
    open({WIN});
    hit("fwd_btn.png");
    EXPECT_EQ(events->getParallelCurrentLevel(), next);
    // Lets the map take its notes before the next round writes new ones.
    pass(0.1f);
  }
}

TEST_F(Popups, AReplayNeedsALifeAndAnEventThatStillRuns) {
  const struct {
    PopUpId result;
    bool inEvent, eventOver, lives;
    const char* screen;
  } replays[] = {{WIN, false, false, true, "board"}, {LOSE, false, false, true, "board"},
                 {LOSE, true, false, true, "board"}, {LOSE, true, true, true, "map"},
                 {WIN, true, true, true, "map"},     {LOSE, false, false, false, "map"}};
  begin("player 22");
  auto* events = ParallelManager::getSingleton();
  auto* lives = LivesCounter::getSingleton();
  for (const auto& replay : replays) {
    // Names the row by its index when a check fails.
    SCOPED_TRACE(&replay - replays);
    lives->replenishAllLives();
    events->startPlay();
    PLAY("level 11; wait 1");
    events->setIsParallel(replay.inEvent);
    if (replay.eventOver) events->setParallelTimer("0");
    while (!replay.lives && lives->canPlay()) lives->deductLive();
    open({replay.result});
    PLAY("press rpl_btn.png; wait 3");
    ASSERT_EQ(sight::screen(), replay.screen);
    if (sight::screen() == "board") {
      // In an event the replay starts the event's current level, not level 11, which was played
      // before.
      EXPECT_EQ(game().metaLevel, replay.inEvent ? events->getParallelCurrentLevelOffset() : 11);
    }
  }
  EXPECT_THAT(sight::popups(), ElementsAre(GET_LIVES));
}

TEST_F(Popups, ABalloonLevelLeadsBackToItsChest) {
  begin("player 45");
  auto* database = DatabaseHelper::getSingleton();
  game().setChestLevelsVector({{101001}, {101002}});
  // Winning 101001 leaves 101002 open, so the chest comes back. Winning 101002 completes it, and
  // it does not. After a loss it returns to be started again.
  const struct {
    int won;
    PopUpId popup;
    const char* button;
    bool reopensChest;
  } ends[] = {{101001, WIN, "Next", true}, {101002, WIN, "Next", false}, {101001, LOSE, "Restart!", true}};
  for (const auto& end : ends) {
    // A score is written for the lost level too, so that the loss has something to wipe out.
    database->UpdateBalloonUserDataScores(end.won, 5000, 1, 1);
    game().setcurrentLevel(end.won);
    game().resetMapFlags();
    open({end.popup});
    // Hit without waiting, since the map would otherwise have used up the exit flags before they
    // are read.
    hit(end.button);
    EXPECT_EQ(game().getCurrentLevel(), 29);
    EXPECT_EQ(game().levelExitFlags.reopenBalloonChest, end.reopensChest);
    pass(0.1f);
  }
  // This level was won in the second round, so its score can only have gone through the loss in
  // the third.
  EXPECT_EQ(database->selectBalloonUserDataLevelX(101002), 0) << "a loss starts the chest anew";
}

TEST_F(Popups, OnlyALossOfTheNewestLevelCountsAsAFailure) {
  begin("player 12");
  // For a player at 12, losing 11 is only a retry and adds no failure.
  for (auto [level, event, fails] : {std::tuple{11, "Level_Retry", 0}, {12, "Level_Failed", 1}}) {
    game().setcurrentLevel(level);
    // Empties the log, so that what is found below was written by this loss.
    takeLog();
    open({LOSE});
    EXPECT_THAT(takeLog(), testing::Contains(testing::StartsWith(event)));
    EXPECT_EQ(game().totalFailsLevel, fails);
    popups().clearPopUps();
  }
}

TEST_F(Popups, AFriendsPhotoReplacesItsPlaceholderOnceItIsThereAndNeverComesFromElsewhere) {
  begin("player 12");
  const std::string folder = SyncInterface::getSingleton()->getImagesDirectory();
  // The inner directory has to exist, or the second path would fail for that reason and not
  // because it is refused.
  std::filesystem::create_directories(folder + "inner");
  for (const char* file : {"7.png", "inner/../7.png"})
    panel::addFriendPhoto(addSprite(scene(), "white_frame.png", {100, 100}, {.z = 500}), file, {.spinner = true});
  pass(2);
  EXPECT_EQ(countShown("f_default.png"), 2);
  Image{4, 4, std::vector<uint8_t>(64, 255)}.save(folder + "7.png");
  // A little over a second is enough for the photo to be noticed. Both names lead to the same
  // file, but the one with the detour keeps its placeholder.
  pass(1.1f);
  EXPECT_EQ(countShown("f_default.png"), 1);
}

TEST(FirstName, IsTheFirstWordOfAnyName) {
  EXPECT_EQ(panel::firstName(" \t\nAda Lovelace"), "Ada");
  EXPECT_EQ(panel::firstName("   "), "");
  // A name without any space must be cut too, or it would run on without end.
  EXPECT_LT(panel::firstName(std::string(100000, 'W')).size(), 100u);
}

TEST_F(PopupsWithJava, TheStripShowsTheFriendsOnceThePlayerHasConnectedFromIt) {
  begin("player 12; level 11");
  open({WIN});
  PLAY("until +1 FREE!; press Play with Friends!; until succeeded!; wait 1; press Continue; wait 1");
  EXPECT_THAT(sight::popups(), ElementsAre(WIN));
  // The strip now invites friends and no longer asks the player to connect.
  PLAY("absent Play with Friends!; press Invite Friends!");
}

}  // namespace
