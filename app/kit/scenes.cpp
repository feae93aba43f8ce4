// What the game state does for screens: changing between them, freeing their pictures, finding their nodes.
#include <iterator>

#include "app/kit/above.h"
#include "app/kit/audio_manager.h"
#include "app/kit/screen_layer.h"
#include "stage/log.h"
#include "stage/picture.h"
#include "state/shared_game_data.h"

using namespace stage;

void SharedGameData::replaceScene(OLayer* from, int mode, int target) {
  // The old screen gives up its assets before the new scene is built. With another mode, or
  // without an old screen, this step is left out.
  if (from && (mode == 1 || mode == 2)) from->removeAssets();
  if (target == SCENE_BOARD) present(above::newBoardScene());
  if (target == SCENE_MAP) present(above::newMapScene());
}

void SharedGameData::removeTexture(const std::string& name, bool withPlist, const std::string& ext) {
  // The two are joined as they are, so the dot must be in one of them: "backBoss." goes with
  // "webp", "Mpeikon/mpeikon10" with ".png".
  textures::remove(name + ext);
  if (withPlist) sheets::remove(name + ".plist");
}

void SharedGameData::cleanMemory() {
  const Node* screen = OLayer::current();
  // Each screen frees the pictures of the other one. The test for null matters: with no screen and
  // no board layer, two null pointers would count as equal.
  if (screen && screen == above::boardLayer()) cleanMapScene();
  if (screen && screen == above::mapLayer()) cleanGameScene();
  AudioManager::getSingleton()->removeAllSounds();
  print("\n\n\n%s\n", textures::describe().c_str());
}

void SharedGameData::cleanMapScene() {
  for (const char* sheet : {"map", "map2", "map3", "map4", "map5", "map6"}) removeTexture(sheet, true, assetFormat);
}

void SharedGameData::cleanGameScene() {
  removeTexture("gameHudObjects", true, assetFormat);
  for (const char* backdrop : {"backBoss.", "backFrost.", "backHaunted.", "backRobot.", "backTotem.", "backChoco."}) {
    removeTexture(backdrop, false, "webp");
  }
  for (int shape = 1; shape <= 4; ++shape) {
    // Tens are the shape and units the turn: 10 to 13, then 20 to 23, up to 43, 16 pictures in
    // all.
    for (int turn = 0; turn < 4; ++turn) removeTexture("Mpeikon/mpeikon" + to_string(10 * shape + turn), false, ".png");
  }
}

Node* SharedGameData::getChildWithNames(Node* parent, const char* first, const char* second, const char* third,
                                        const char* fourth, const char* fifth) {
  if (!parent) stage::log("getChildWithNames parent is NULL");
  const char* const names[] = {first, second, third, fourth, fifth};
  Node* node = parent;
  // The first null name ends the path, so with no names the parent itself comes back. A missing
  // node ends it too, and the result is null.
  for (int i = 0; node && i < std::ssize(names) && names[i]; ++i) {
    node = node->child(names[i]);
    if (!node && i + 1 < std::ssize(names)) logf("getChildWithNames arg%d not found %s", i + 1, names[i]);
  }
  return node;
}

Node* SharedGameData::getChildWithTags(Node* parent, int first, int second, int third) {
  if (!parent) stage::log("getChildWithTags parent is NULL");
  const int tags[] = {first, second, third};
  Node* node = parent;
  // A tag below 1 ends the path, so a child with tag 0, such as the first goal's icon, cannot be
  // reached this way and has to be found by name.
  for (int i = 0; node && i < std::ssize(tags) && tags[i] >= 1; ++i) {
    node = node->child(tags[i]);
    if (!node && i + 1 < std::ssize(tags)) logf("getChildWithTags arg%d not found %d", i + 1, tags[i]);
  }
  return node;
}
