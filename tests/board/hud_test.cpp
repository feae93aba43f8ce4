// Score, stars, moves and goals on the HUD, driven by the lines that the engine would send.
#include "board/hud/hud.h"

#include "board/scene/game_scene.h"
#include "economy/parallel_events.h"
#include "engine/api.h"
#include "host/board_steps.h"
#include "tests/game.h"

using namespace stage;

namespace {

// Feeds the HUD progress lines through apic2j, waits for it to catch up and reads back what it
// shows. The board is looked up at each call, so the helpers work on whichever level is running.
struct Hud : Game {
  GameScene& board() { return *runningBoard(); }

  // Direction "ta" takes it back.
  void count(const std::string& kind, int amount, const std::string& direction = "at") {
    // count("ea", 5) sends "at 7 0 1 progress 0 4 4 ea 0 5 0 0 a". The pause after it lets the HUD
    // finish before a test reads it.
    apic2j((direction + " 7 0 1 progress 0 4 4 " + kind + " 0 " + std::to_string(amount) + " 0 0 a").c_str());
    pass(1.5f);
  }
  // Gives "10" for an open goal and "met" for a ticked one. If tick and number were both visible
  // it would give "met10", which no check accepts.
  std::string goalShown(const std::string& code) {
    bool met = board().objectivesBoard->child(code + "tick")->visible;
    auto* counter = board().objectivesBoard->child<Label>(code + "label");
    return std::string(met ? "met" : "") + (counter->visible ? counter->text() : "");
  }
  int starsLit() {
    return int(std::ranges::count_if(board().starMarks, [](Node* star) { return star->opacity == 255; }));
  }
};

TEST_F(Hud, GoalsCountDownAndTakeTheBossesHealthWithThemAndAnUndoReopensThem) {
  PLAY("player 40; board boss 1 1 1 1 5 | goal order ea 15 | goal order eb 5; autoplay 0");
  auto* health = board().hudLayer->child("shelf")->child("progressBack")->child<Bar>("progressBar");
  count("ea", 5);
  EXPECT_EQ(goalShown("ea"), "10");
  // 15 and 5 make 20 in all; with 5 gone, 15 of 20 are left.
  EXPECT_EQ(health->percent, 75);

  // Three more than the goal asks for. The surplus must not count for the other goal: 10 of 20
  // remain, so the bar stands at 50.
  count("eb", 8);
  EXPECT_EQ(goalShown("eb"), "met");
  EXPECT_EQ(health->percent, 50);
  EXPECT_EQ(GameScene::getObjectsLeft(), 10);

  // 8 less 2 is 6, still enough for 5. The next 2 leave 4, so the goal opens again with 1 missing.
  count("eb", 2, "ta");
  EXPECT_EQ(goalShown("eb"), "met");
  count("eb", 2, "ta");
  EXPECT_EQ(goalShown("eb"), "1");
}

TEST_F(Hud, EachGoalOfTheBannerFliesToItsOwnIcon) {
  PLAY("player 40; level 27; wait 1");
  Node* goals = board().hudLayer->child("backLGmt")->child("objectives");
  for (auto [name, code] : {std::pair{"iconObj1", "el"}, {"iconObj2", "eb"}}) {
    Node* twin = board().objectivesBoard->child(code);
    ASSERT_TRUE(passUntil([&] { return twin->opacity > 0; }, 3));
    ASSERT_TRUE(goals->child(name)) << code;
    // World positions, because the two icons hang below different parents.
    EXPECT_LT((goals->child(name)->worldPosition() - twin->worldPosition()).length(), 0.1f) << code;
  }
}

TEST_F(Hud, StarsFollowTheScoreBothWays) {
  PLAY("player 40; board star1 100 | star2 200 | star3 400 | goal order ea 15; autoplay 0");
  // Exactly 200 already lights the second star, and one point less puts it out. Then 199 and 900
  // make 1099, where the bar stops at 100.
  count("s", 200);
  EXPECT_EQ(starsLit(), 2);
  EXPECT_EQ(board().scoreBar->percent, 50);
  count("s", 1, "ta");
  EXPECT_EQ(starsLit(), 1);
  count("s", 900);
  EXPECT_EQ(starsLit(), 3);
  EXPECT_EQ(board().scoreBar->percent, 100);
  EXPECT_EQ(board().scoreLabel->text(), "1099");
}

TEST_F(Hud, EveryKindOfGoalHasAPicture) {
  PLAY("player 40; board goal order ea 15; autoplay 0");
  for (const char* code :
       {"eb@", "e@", "ec%", "e%",   "e&",   "e_",   "e+",    "e/",    "e^",    "e//", "e/+", "e^/", "e^+", "e++", "e^^",
        "eo",  "el", "elC", "eegg", "ebee", "eice", "eiccr", "emosh", "etede", "jam", "k",   "g",   "p",   "c@"}) {
    board().addInterfaceObjective(code, 0, 3);
    auto* icon = board().objectivesBoard->child<Sprite>(code);
    EXPECT_NE(icon->picture().name(), "unknown.png") << code;
    // An empty picture is accepted only if the icon is put together from children.
    EXPECT_TRUE(icon->picture().name() != "empty.png" || !icon->children().empty()) << code;
  }
}

TEST_F(Hud, AnEventsChestCountsItsOwnColourAndTellsOnceToPlayOn) {
  PLAY("player 40; level 50005; autoplay 0");
  count("eb", 4);
  count("ed", 3);
  EXPECT_EQ(board().eventCounterLabel->text(), "3");
  EXPECT_FALSE(sight::shows("Keep matching gifts"));

  // Walks a copy, because each count changes the board's own map. A goal with a surplus has a
  // negative number there, hence the lower limit of 0.
  for (auto [code, missing] : std::map(board().objectiveCounts)) count(code, std::max(missing, 0));
  EXPECT_TRUE(sight::shows("Keep matching gifts"));
  PLAY("wait 6; stored _isTutorialMoves true");
  count("ed", 1);
  EXPECT_FALSE(sight::shows("Keep matching gifts"));
}

}  // namespace
