/*
 * Walks through the developer menu of the map and checks what its items do to progress, the
 * database, the counters and the platform side. The fixture goes to the map as a player at level
 * 12, closes the daily gift and opens the menu. Steps are played as text, while boxes and
 * positions are reached directly through the map layer.
 */
#include <gmock/gmock.h>

#include "map/map_layer.h"
#include "state/database.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;

namespace {

constexpr const char* toTheMap = "player 12; until Daily Gift!; wait 1; press x_button.png; wait 1";

struct DeveloperMenu : Game {
  DeveloperMenu() : Game({.dev = true}) {}
  void SetUp() override {
    PLAY(toTheMap);
    PLAY("press DEV");
  }
  static MapLayer* map() { return MapLayer::onScreen(); }
  static SharedGameData& game() { return *SharedGameData::getSingleton(); }
};

// Runs on the plain game without the dev option: the map has no DEV button, and a tap in the
// corner of the board brings up no editor.
TEST_F(Game, HasNoToolsUnlessAskedFor) {
  PLAY(toTheMap);
  PLAY("absent DEV; board; autoplay 0; tap 10 560; wait 0.5; absent GENERATE");
}

// The cases share one session, so their order counts: -7 sets the progress to 7 and has to come
// last, because the others expect it still to be 12.
TEST_F(DeveloperMenu, ResetTakesOnlyALevelOfTheMap) {
  const struct {
    const char* text;
    bool rebuilds;
    int progress;
  } cases[] = {{"", false, 12}, {"abc", false, 12}, {"1000", false, 12}, {"781", true, 12}, {"-7", true, 7}};
  for (const auto& [text, rebuilds, progress] : cases) {
    SCOPED_TRACE(text);
    map()->resetLevelBox->setText(text);
    PLAY("press RESET");
    ASSERT_EQ(sight::screen(), rebuilds ? "transition" : "map");
    // A rebuild leaves the map, so the menu has to be opened anew before its box can be read and
    // the next case begins.
    PLAY(rebuilds ? "until DEV; wait 1; key back; wait 1; press DEV" : "");
    // The box is emptied whether or not the text was accepted.
    EXPECT_EQ(map()->resetLevelBox->text(), "");
    EXPECT_EQ(game().getProgressLevel(), progress);
  }
}

TEST_F(DeveloperMenu, ChestsAreClearedOneOrAll) {
  DatabaseHelper& database = *DatabaseHelper::getSingleton();
  // Two chests get scores so that clearing one can be told from clearing all: 5 takes 105001 and
  // must leave 106001 at 900.
  for (int level : {105001, 106001}) database.UpdateBalloonUserDataScores(level, 900, 1, 1);
  map()->resetChestBox->setText("5");
  PLAY("press Reset Chest");
  EXPECT_EQ(database.selectBalloonUserDataLevelX(105001), 0);
  EXPECT_EQ(database.selectBalloonUserDataLevelX(106001), 900);
  PLAY("until DEV; wait 1; press DEV; press Reset all Chests; stored chestForFirstTime true");
  EXPECT_EQ(database.selectBalloonUserDataLevelX(106001), 0);
}

TEST_F(DeveloperMenu, LevelsAreDraggedAndTheirPlacesPrinted) {
  PLAY("press Edit/Save Level Positions; until Save level positions; press CLOSE");
  MapLevel* button = map()->levelButton(12);
  const Vec2 from = button->worldPosition(), wanted = button->position + Vec2{20, 30};
  drag(from, from + Vec2{20.5f, 30.5f});
  // A drag that was taken for a tap on the level would have opened a popup.
  EXPECT_THAT(sight::popups(), testing::IsEmpty());
  testing::internal::CaptureStdout();
  printTo(stdout);
  EXPECT_TRUE(play("press DEV; press Edit/Save Level Positions"));
  // Places are printed as whole numbers, rounded by adding a half and cutting off: 130.6 becomes
  // 131.
  EXPECT_THAT(testing::internal::GetCapturedStdout(),
              testing::HasSubstr(std::to_string(int(wanted.x + 0.5f)) + ", " + std::to_string(int(wanted.y + 0.5f))));
  // Saving ends the editing, after which the map has to scroll by touch again.
  EXPECT_TRUE(map()->scrollView->isTouchEnabled());
}

TEST_F(DeveloperMenu, TheOtherItemsDoTheirDeeds) {
  // The counters are read beforehand, since the items add to what is there.
  const int matches = game().getMatchCounter(), fives = game().getMatch5Counter(), blocks = game().getBlockCounter();
  PLAY("press gift collect; press match-5; press block buster; press Add Life In MailBox; press Unlock all levels");
  // The flag is first set to false, so finding it true afterwards shows that a press has restored
  // it.
  PLAY("press Test Heyzap; press -1 Life; set tutorialMap false; press Reset Shop");
  PLAY("stored lives 5; stored tutorialMap true");
  EXPECT_EQ(game().getMatchCounter() - matches, 100);
  EXPECT_EQ(game().getMatch5Counter() - fives, 10);
  EXPECT_EQ(game().getBlockCounter() - blocks, 50);
  EXPECT_EQ(map()->inboxLabel->text(), "1");
  EXPECT_NE(map()->levelButton(700)->levelState, LEVEL_LOCKED);

  const float offset = map()->scrollView->getContentOffset().y;
  PLAY("press AutoScroll; absent CLOSE; wait 2");
  // The offset has to fall by more than 100 within the two seconds of scrolling.
  EXPECT_LT(map()->scrollView->getContentOffset().y, offset - 100);
  PLAY("press DEV; press Switch World; wait 1");
  EXPECT_TRUE(map()->inEventWorld());
}

TEST_F(DeveloperMenu, ResetInAnEventWorldLeavesTheMainProgress) {
  PLAY("press Switch World; until Skip; wait 2; press Skip; wait 2; press DEV; until CLOSE");
  map()->resetLevelBox->setText("4");
  // The 4 goes into the progress of the event world; the main progress stays at 12.
  PLAY("press RESET; until Go Back; stored _parallelProgressLevel 4");
  EXPECT_EQ(game().getProgressLevel(), 12);
}

struct DeveloperMenuWithJava : Game {
  DeveloperMenuWithJava() : Game({.java = true, .dev = true}) {}
};

TEST_F(DeveloperMenuWithJava, ThePlatformHearsOfItsItems) {
  PLAY("player 12; java session on; until Daily Gift!; wait 1; press x_button.png; wait 1; press DEV");
  PLAY("press LEADERBOARDS; java got showLeaderboardsRequested; press RESET ACHIEVMENTS; java got resetAchievments");
  PLAY("press gift collect; java got updateAchievement");
  MapLayer::onScreen()->resetLevelBox->setText("7");
  // With the Java side on, a reset to level 7 is also told to the platform.
  PLAY("press RESET; java got developModeUpdate 7 1");
}

// Away from the level or the map that they expect, the popups must still open.
TEST_F(DeveloperMenu, TheListOpensFortyPopups) {
  PLAY("press ACHIEVEMENTS");
  int opened = 0;
  for (int tag = 1; tag <= 63; ++tag) {
    SCOPED_TRACE(tag);
    // An opened popup changes which layer is current, so the list and its item are looked up anew
    // for each tag.
    auto* list = OLayer::current()->child<ScrollView>(10);
    Node* item = list->content()->children().front()->child(tag);
    ASSERT_GE(item->box().at.y, 0);
    // Scrolls the item to height 200, where the tap can reach it: an item at 900 needs an offset
    // of -700.
    list->setOffset({0, 200 - item->position.y});
    tap(item->toWorld(item->centre()));
    pass(0.6f);
    opened += int(sight::popups().size());
    ASSERT_TRUE(play("tap 300 550"));
    // Each popup must be gone before the next round, or it would take the next tap and be counted
    // twice.
    ASSERT_THAT(sight::popups(), testing::IsEmpty());
    ASSERT_FALSE(scene()->child(120));
  }
  // The sum runs over 63 items, so at least 23 of them open no popup here. A change to the list
  // may change this number.
  EXPECT_EQ(opened, 40);
}

}  // namespace
