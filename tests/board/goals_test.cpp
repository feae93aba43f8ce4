// The start of a level, its banner, the HUD and the offer of more moves show the same goals.
#include <map>

#include "board/hud/hud.h"
#include "board/scene/game_scene.h"
#include "economy/lives.h"
#include "economy/popup_id.h"
#include "host/board_steps.h"
#include "popups/popup_manager.h"
#include "stage/label.h"
#include "stage/view.h"
#include "tests/game.h"

using namespace stage;

namespace {

using Goals = std::map<std::string, std::string>;  // the pictures of an icon, to its count; "" for a hidden one

std::string picturesOf(const Node* node) {
  const auto* sprite = dynamic_cast<const Sprite*>(node);
  std::string pictures = sprite ? sprite->picture().name() + " " : "";
  for (const Node* child : node->children()) pictures += picturesOf(child);
  return pictures;
}

Goals goalsOfHud() {
  const Node* icons = runningBoard()->objectivesBoard;
  Goals goals;
  for (int n = 1; const Node* icon = icons->child(GOAL_ICON_TAG + n); ++n)
    goals[picturesOf(icon)] = icons->child<Label>(GOAL_COUNTER_TAG + n)->text();
  return goals;
}

// Of the first row of goals below a node.
Goals goalsBelow(const Node* node) {
  Goals goals;
  for (int n = 1; const Node* icon = node->child("iconObj" + std::to_string(n)); ++n) {
    const auto* count = node->child<Label>("labelObj" + std::to_string(n));
    goals[picturesOf(icon)] = count->visible ? count->text() : "";
  }
  for (const Node* child : node->children())
    if (goals.empty()) goals = goalsBelow(child);
  return goals;
}

Goals goalsOfPopup(PopUpId id) {
  PopUpManager& popups = *PopUpManager::getSingleton();
  popups.ShowPopUp(id, runningBoard()->parent());
  const Goals goals = goalsBelow(popups.topFrame());
  popups.removeAllCallback();
  return goals;
}

struct GoalsOfLevels : Game, testing::WithParamInterface<int> {};

// A part of the levels at a time, so that several processes can share them.
constexpr int parts = 4;

TEST_P(GoalsOfLevels, AreTheSameOnEveryScreen) {
  PLAY("player 40; wait 1");
  view::close();  // a board's pixels take longer than all the rest
  for (int level = 1 + GetParam(); level < 200000; level += parts) {
    if (!isPlayable(level)) continue;
    LivesCounter::getSingleton()->lives = 5;  // each start takes one
    openLevel(*this, level);
    ASSERT_TRUE(passUntil([] { return !goalsOfHud().empty(); }, 1)) << level;
    const Goals hud = goalsOfHud();
    EXPECT_EQ(goalsOfPopup(ABOUT_TO_LOSE), hud) << level;
    for (Goals goals : {goalsOfPopup(LEVEL_START), goalsBelow(runningBoard()->hudLayer)}) {
      for (auto& [icon, count] : goals)
        if (count.empty()) count = hud.contains(icon) ? hud.at(icon) : "";
      EXPECT_EQ(goals, hud) << level;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Board, GoalsOfLevels, testing::Range(0, parts));

}  // namespace
