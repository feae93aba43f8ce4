/*
 * Puts a screen's layer into a scene of its own and shows there how a cloud sync or the connection
 * is doing. The sync and connection calls post their work, which holds a reference to the layer
 * and looks up its scene only when it runs. A sign is a child of the scene, and its tag is the
 * only record that it is showing. Scenes also publish the type of the running screen through an
 * atomic pointer.
 */
#include "app/kit/screen_layer.h"

#include <atomic>

#include "app/kit/actions.h"
#include "app/kit/anchors.h"
#include "app/kit/sprites.h"
#include "app/storage.h"
#include "economy/above.h"
#include "platform/sync_interface.h"
#include "stage/log.h"

using namespace stage;

namespace {

constexpr int syncSignTag = 10090;  // also of its turning
constexpr int lostSignTag = 10091;
constexpr int signOrder = 1000;

// A sign waits below the lower right corner of the scene.
Sprite* addSign(Scene* scene, std::string_view frame, int tag) {
  const Vec2 at = MultiResolutionData::rightBottom(frameSize(frame), {-5, -50});
  return addSprite(scene, frame, at, {.z = signOrder, .tag = tag});
}

// Both move by 60, so a sign ends where it started, below the corner.
Action slideIn() { return moveBy({0, 60}, 0.2f); }
Action slideOut() { return moveBy({0, -60}, 0.5f); }

// Null while no screen runs. The pointer cannot dangle, as type_info objects last until the
// program ends.
std::atomic<const std::type_info*> runningType = nullptr;

// Lets other threads know which screen is running.
class ScreenScene : public Scene {
 public:
  explicit ScreenScene(const std::type_info& type) : type(type) {}
  void onEnter() override { runningType = &type; }
  // Clears whatever is set, so an old scene has to exit before the next one enters.
  void onExit() override { runningType = nullptr; }

 private:
  const std::type_info& type;
};

}  // namespace

const std::type_info* OLayer::currentType() { return runningType; }

Scene* OLayer::intoNewScene() {
  // typeid of the object, not of the class, so the scene records the actual screen.
  auto* scene = make<ScreenScene>(typeid(*this));
  scene->add(this, 0, MAP_LAYER_TAG);
  watchStorage(scene);
  return scene;
}

void OLayer::syncStarted() {
  print("\nSYNCSTARTED");
  post([layer = Ref(this)] {
    Scene* scene = layer->parent();
    // The layer may have left its scene between the call and this moment.
    if (!scene) return;
    print("track1");
    if (!scene->child(syncSignTag) && Picture::named("syncing.png")) {
      Sprite* sign = addSign(scene, "syncing.png", syncSignTag);
      sign->run(slideIn());
      // The turning has a tag of its own, so it can be stopped without ending the slide. 10000
      // turns of 2 seconds last over five hours.
      sign->run(repeat(10000, rotateBy(360, 2)), syncSignTag);
    }
    print("track2");
  });
}

void OLayer::syncEnded(bool success) {
  post([layer = Ref(this), success] {
    print("\nSYNCENDED");
    Node* sign = layer->parent() ? layer->parent()->child(syncSignTag) : nullptr;
    if (!sign) return;
    sign->stop(syncSignTag);
    // The sign may stop at any angle, and the result laid over it would be tilted as well.
    sign->rotation = 0;
    addCentred(sign, success ? "synced.png" : "notsynced.png", {.opacity = 0})->run(fadeIn(0.2f));
    // The sign keeps its tag for these 1.7 seconds, so it still counts as showing.
    sign->run(after(1.2f, slideOut(), removeSelf()));
  });
}

void OLayer::checkSynchProgress() {
  // Needs the layer to be in its scene already, since the sign is looked for there.
  if (!parent() || parent()->child(syncSignTag)) return;
  if (SyncInterface::getSingleton()->isSyncRunning) syncStarted();
}

void OLayer::wifiConnectionLost() {
  print("\nWIFILOST");
  post([layer = Ref(this)] {
    Scene* scene = layer->parent();
    // While the sync sign shows, this one is left out, as both would take the same corner.
    if (!scene || scene->child(syncSignTag)) return;
    Sprite* sign = addSign(scene, "wifiactive.png", lostSignTag);
    sign->run(seq(slideIn(), delay(1), slideOut(), removeSelf()));  // or it would peep out below the safe area
    // The cross is complete after 1 second, just before the sign starts to leave at 1.2.
    addCentred(sign, "notsynced.png", {.opacity = 0})->run(after(0.7f, fadeIn(0.3f)));
  });
}

void OLayer::connectionOn() { above::reloadPopUps(); }
void OLayer::connectionOff() { above::reloadPopUps(); }

void OLayer::blockMultitouch() {
  // Finger 0 is let through. A further finger is claimed here, ahead of the other listeners, and
  // swallowed, so they do not hear of it.
  listen({.began = [](Touch touch) { return touch.finger != 0; }, .swallow = true, .first = true});
}
