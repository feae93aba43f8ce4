#include "devtools/devtools.h"

#include "board/scene/game_scene.h"
#include "devtools/level_editor.h"
#include "devtools/map_menu.h"
#include "map/map_layer.h"
#include "stage/log.h"

using namespace stage;

namespace {

void equipScreen() {
  if (auto* board = OLayer::current<GameScene>()) board->add(make<LevelEditor>(*board))->initDevMenu();
  if (MapLayer* map = MapLayer::onScreen()) addDeveloperButton(*map);
}

// Looks once a frame, so that no screen has to know of the tools.
void watchScenes(Weak<Scene> equipped) {
  post([equipped] {
    if (scene() != equipped) equipScreen();
    watchScenes(scene());
  });
}

}  // namespace

void switchOnDevTools() { watchScenes(nullptr); }
