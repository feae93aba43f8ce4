// What the kit calls of the rooms above it, besides what the game state and the economy do.
#pragma once

#include <string>

#include "stage/frame.h"

namespace above {

// Board
stage::Scene* newBoardScene();  // GameScene::scene()
stage::Node* boardLayer();      // the game state's `runningGameScene`

// Map
stage::Scene* newMapScene();  // MapLayer::scene()
stage::Node* mapLayer();      // the running scene's screen if it is the map, else null

// Popups
void setSocialError(const std::string& title, const std::string& text);  // what FACEBOOK_ERROR shows next

}  // namespace above
