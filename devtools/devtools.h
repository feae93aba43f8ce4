// The developer tools: the level editor, the map's menu and the popup test screen. The game never calls them.
#pragma once

// From now on every board gets the editor's button and every map the menu's, until the stage is reset.
void switchOnDevTools();
