// A player with an economy: the rooms above it write down what they are asked for.
#pragma once

#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/purchases.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "state/configurations.h"
#include "tests/state/player.h"

struct Calls {
  std::vector<std::string> heard;    // "ShowPopUp 241"
  std::vector<std::string> results;  // of the engine's self-play
  std::vector<stage::Node*> popups;
  bool videoReady = true, capped = false;
};
extern Calls* calls;

struct Economy : Player {
  Calls calls;

  Economy() { ::calls = &calls; }
  ~Economy() {
    SingletonRegistry::endAll();
    ::calls = nullptr;
  }

  // As the application does it.
  void launch() {
    const bool before = stage::store::get(key::CreateAppData, false);
    stage::store::set(key::isFirstRun, !before);
    stage::store::set(key::CreateAppData, true);
    stage::store::flush();
    start();
    BoosterManager::getSingleton();
    VideoManager::getSingleton();
    ShopManager::getSingleton();
    ParallelManager::getSingleton();
    inAppManager::getSingleton()->requestProducts();
    stage::step(0);
  }
  void relaunch() {
    restart();
    launch();
  }
  void configure(const std::string& values) {
    const std::string file = folder / "configuration.json";
    stage::files::write(file, "{\"config\": {" + values + "}}");
    Configurations::getSingleton()->getConfigurationsJSON(file);
  }
  std::vector<std::string> heard() { return std::exchange(calls.heard, {}); }

  BoosterManager& inventory() { return *BoosterManager::getSingleton(); }
  LivesCounter& lives() { return *LivesCounter::getSingleton(); }
  ShopManager& shop() { return *ShopManager::getSingleton(); }
  inAppManager& purchases() { return *inAppManager::getSingleton(); }
  VideoManager& videos() { return *VideoManager::getSingleton(); }
  ParallelManager& events() { return *ParallelManager::getSingleton(); }
};
