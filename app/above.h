// What the application calls of the rooms above it, besides what its kit does.
#pragma once

#include "stage/node.h"

namespace above {

// Board
void createTutorialManager();
void bookInterruptedWin();      // one whose shows a kill or the cloud has cut short
void restoreBoardBackground();  // after the game was away; does nothing on other screens

// Popups
void showPopUpOn(int id, stage::Node* parent);
void forgetPopUps();  // they go with the scene that is being left

}  // namespace above
