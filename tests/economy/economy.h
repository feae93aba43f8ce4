// A player's game at its splash screen, with the tables that the loading would make.
#pragma once

#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/purchases.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "state/configurations.h"
#include "tests/state/player.h"

inline BoosterManager& inventory() { return *BoosterManager::getSingleton(); }
inline LivesCounter& lives() { return *LivesCounter::getSingleton(); }
inline ShopManager& shop() { return *ShopManager::getSingleton(); }
inline inAppManager& purchases() { return *inAppManager::getSingleton(); }
inline VideoManager& videos() { return *VideoManager::getSingleton(); }
inline ParallelManager& events() { return *ParallelManager::getSingleton(); }

// Remote settings, as members of a JSON object.
inline void configure(const std::string& values) {
  stage::files::write(inFolder("configuration.json"), "{\"config\": {" + values + "}}");
  Configurations::getSingleton()->getConfigurationsJSON(inFolder("configuration.json"));
}

struct Economy : Game {
  Economy() { relaunch(); }

  void relaunch() {
    restart();
    start();
  }
};
