// The factory's pictures of a level's goals.
#pragma once

#include <string_view>

#include "stage/sprite.h"

struct ObjectiveStrip {
  bool countBox = false;  // dark counts on "ObjectivesCount.png" instead of white ones on the plain box
  bool showGhostCounts = false;
};

namespace HelperAdd {

// The goals of the loaded level side by side, 320 x 114, not added to any parent. Goal n, from 1, is the children
// "iconObj<n>" (tag n - 1), "backLabelObj<n>" and "labelObj<n>".
stage::Node* addIconsObjective(ObjectiveStrip style = {});

// Makes a sprite the icon of a goal, by its `picture` in LevelGoal. What no frame shows is composed: "object@.png" is a
// heap of ducks, "object#.png" the bunny. The icon's scale may change.
void addIconSprites(stage::Sprite* icon, std::string_view code, std::string_view picture);

}  // namespace HelperAdd
