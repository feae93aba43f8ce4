// The base of every full-screen layer: what the rest of the game calls on whatever screen is running.
#pragma once

#include <typeinfo>

#include "stage/frame.h"
#include "stage/sprite.h"

constexpr int MAP_LAYER_TAG = 1;  // of every screen's layer in its scene, not of the map's alone

class OLayer : public stage::ColourLayer {
 public:
  using ColourLayer::ColourLayer;

  // The running scene's screen; null when it has none, or none of this class.
  template <class Screen = OLayer>
  static Screen* current() {
    return stage::scene() ? stage::scene()->child<Screen>(MAP_LAYER_TAG) : nullptr;
  }

  // Whether the running screen is of exactly this class; for any thread.
  template <class Screen>
  static bool isCurrent() {
    const std::type_info* type = currentType();
    return type && *type == typeid(Screen);
  }
  static const std::type_info* currentType();

  stage::Scene* intoNewScene();  // a new scene with this layer as its screen

  virtual void initAssets() {}
  virtual void removeAssets() {}
  virtual void OnOrientationChange() {}
  virtual void syncStarted();            // any thread: the turning sign slides in at the lower right
  virtual void syncEnded(bool success);  // any thread
  virtual void checkSynchProgress();     // shows the sign if a sync is running
  virtual void wifiConnectionLost();     // any thread
  virtual void connectionOn();           // both reload the popups
  virtual void connectionOff();
  virtual void blockMultitouch();  // only the first finger counts while this layer is on the stage
};
