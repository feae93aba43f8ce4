/*
 * Walks the main road of the map: where the levels lie, which taps start one, how a new level
 * opens and what the lives display shows. The tests use OnMap itself as their fixture, and begin
 * leaves them on a quiet map. Positions on the screen are read anew after each scroll or comeBack,
 * because both change where a button is.
 */
#include "economy/lives.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

TEST_F(OnMap, TheRoadSwingsToBothSidesAndShowsTheCurrentLevel) {
  begin(20);
  // Levels 1 and 7 lie in the middle, and 4 and 10 mirror each other at 130 and -130, so the road
  // repeats every twelve levels. The last level shows whether the pattern holds to the end.
  const std::pair<int, Vec2> places[] = {{1, {0, 80}},  {2, {52, 100}},    {4, {130, 185}},
                                         {7, {0, 280}}, {10, {-130, 385}}, {780, {-52, 26065}}};
  for (auto [level, place] : places) EXPECT_EQ(map().levelButton(level)->position, place) << level;
  EXPECT_NEAR(map().levelButton(20)->worldPosition().y, view::size().h / 4, 0.01);
}

// Level 5 is locked and does nothing. Without lives, level 3 brings the offer of lives and must
// not become current, so 2 remains.
TEST_F(OnMap, OnlyAnOpenLevelStartsAndOnlyWithALife) {
  begin(4);
  auto tapLevel = [&](int level) {
    tap(map().levelButton(level)->worldPosition());
    pass(1);
  };
  tapLevel(5);
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  tapLevel(2);
  EXPECT_EQ(sight::popups(), std::vector<int>{LEVEL_START});
  EXPECT_EQ(game().getCurrentLevel(), 2);

  PLAY("key back; wait 1");
  losesAllLives();
  tapLevel(3);
  EXPECT_EQ(sight::popups(), std::vector<int>{GET_LIVES});
  EXPECT_EQ(game().getCurrentLevel(), 2);
}

TEST_F(OnMap, AScrollIsNoTapButAShakyFingerIs) {
  begin(30);
  // The farthest point of a touch decides, not its end: the second path returns to 10 but has been
  // at 90 and is no tap, while the third never goes beyond 12.
  const std::pair<std::vector<float>, bool> paths[] = {
      {{-10, -40, -90, -90}, false}, {{10, 90, 10, 10}, false}, {{4, 12, 12}, true}};
  for (Node* button : std::initializer_list<Node*>{map().levelButton(28), map().chestAt(29)}) {
    for (const auto& [path, opens] : paths) {
      // The paths before may have moved the map, so each starts from the same place, and the
      // button's position is read after that.
      map().scrollTo(map().levelButton(26));
      pass(1);
      const Vec2 from = button->worldPosition();
      input::down(0, from);
      for (float up : path) input::move(0, from + Vec2{0, up});
      input::up(0, from + Vec2{0, path.back()});
      EXPECT_EQ(map().underPopUp(), opens) << "by way of " << path[1];
      PLAY("wait 1; key back; wait 1");
    }
  }
}

// The picture starts beside level 7 and travels to 8. The level is still locked after 1.3 seconds
// and open after 1.6, so it cannot be tapped before the picture arrives.
TEST_F(OnMap, ANewLevelOpensWhenThePlayersPictureHasComeToIt) {
  begin(8);
  game().levelExitFlags.newLevelUnlocked = true;
  comeBack();
  MapLevel* next = map().levelButton(8);
  EXPECT_NEAR(next->profileFrame->worldPosition().x, map().levelButton(7)->worldPosition().x, 1);
  pass(1.3f);
  EXPECT_EQ(next->levelState, LEVEL_LOCKED);
  pass(0.3f);
  EXPECT_NEAR(next->profileFrame->worldPosition().x, next->worldPosition().x, 0.1);
  EXPECT_NE(next->levelState, LEVEL_LOCKED);
}

TEST_F(OnMap, ALevelThatTheCatalogueLacksNeverBecomesCurrent) {
  begin(8);
  for (int level : {0, 9999, 99999, 199001}) {
    game().setcurrentLevel(level);
    EXPECT_EQ(game().getCurrentLevel(), 8);
  }
  // With developer progress of 900, asking for 900 has to end at the last level that has a
  // definition, which is why the next number has none.
  database().DeveloperMode(900);
  game().setcurrentLevel(900);
  EXPECT_TRUE(game().hasDefinition(game().getCurrentLevel()));
  EXPECT_FALSE(game().hasDefinition(game().getCurrentLevel() + 1));
}

TEST_F(OnMap, TheNextGateSaysWhichLevelOpensIt) {
  begin(29);
  PLAY("press info.png; until You must complete level 30; wait 3; absent You must complete; absent Unlock Now!");
}

TEST_F(OnMap, TheHudFollowsTheLives) {
  begin(8);
  EXPECT_EQ(map().livesTimerLabel->text(), "FULL");
  LivesCounter::getSingleton()->deductLive();
  pass(1);
  EXPECT_EQ(map().livesCountLabel->text(), "4");
  EXPECT_NE(map().livesTimerLabel->text(), "FULL");
  // A date ten minutes ahead means unlimited lives, so the number gives way to the sign.
  store::set(key::livesUnDate, std::to_string(firstMoment + 600));
  pass(1);
  EXPECT_EQ(map().livesCountLabel->text(), "");
  EXPECT_TRUE(sight::shows("unli_sign.png"));
}

}  // namespace
