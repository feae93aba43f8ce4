// The factory's pictures of a level's goals.
#pragma once

#include <string>

#include "stage/node.h"

struct ObjectiveStrip {
  bool countBox = false;  // dark counts on "ObjectivesCount.png" instead of white ones on the plain box
  bool showGhostCounts = false;
};

// How one goal is drawn.
struct ObjectiveLook {
  char kind = '$';         // the composition: # % & + / @ _ o, l for jelly, $ for none
  char special = '$';      // the marker of a coloured icon, $ for none
  std::string frame = {};  // that the icon itself shows
  std::string word = {};   // the rules engine's goal word, such as "etede"; may be empty
};

// The look of one of LevelMeta's `objectiveIcons`, in a level of this `goalKind`.
ObjectiveLook objectiveLook(const std::string& iconName, int goalKind);

// For a goal whose pieces are brought down to an exit; `z` is that of the exit's front.
void addExitToGoal(stage::Node* icon, const ObjectiveLook& look, int z);

namespace HelperAdd {

// The goals of the loaded level side by side, 320 x 114, not added to any parent. Goal n, from 1, is the children
// "iconObj<n>" (tag n - 1), "backLabelObj<n>" and "labelObj<n>".
stage::Node* addIconsObjective(ObjectiveStrip style = {});

// Adds to an icon what its look is composed of, and may change its scale.
void addIconSprites(stage::Node* icon, const ObjectiveLook& look);

}  // namespace HelperAdd
