// A player's game without a screen: an empty folder, a clock that stands still, and rooms above that answer as a test
// tells them to.
#pragma once

#include <gtest/gtest.h>

#include <map>

#include "core/singleton.h"
#include "stage/files.h"
#include "stage/frame.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/clock.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/stage/folder.h"

struct Rooms {
  int event = 0;  // that the player is in
  int eventLevel = 1, fullLives = 5, lives = 5;
  int maps = 0, achievementUpdates = 0, portalWaits = 0, lockedFor = 0;  // counts and last values of calls
  bool network = true, session = true, permission = true, ticketMode = false;
  std::vector<std::string> events;    // that analytics heard
  std::map<int, std::string> levels;  // the catalogue: lines of level definitions
  SocialData social;
  PortalData portal;
};
extern Rooms* rooms;

struct Player : testing::Test {
  Folder folder;
  Rooms above;

  Player() {
    setenv("TZ", "UTC", 1);
    rooms = &above;
    stage::reset();
    stage::files::setWritable(folder.path);
    stage::store::open("");
    game_clock::set(1767225600);  // 1 January 2026
  }
  ~Player() {
    SingletonRegistry::endAll();
    stage::reset();
    game_clock::useDevice();
    stage::store::open("");
    rooms = nullptr;
  }

  // The game is killed and started again: only what was written is still there.
  void restart() {
    SingletonRegistry::endAll();
    stage::reset();
    stage::store::open("");
  }
  // As the application starts: the game state first, the tables while it loads.
  SharedGameData& start() {
    auto& game = *SharedGameData::getSingleton();
    DatabaseHelper::getSingleton()->CreateDbV2([] {});
    game.setcurrentLevel(game.getProgressLevel());
    return game;
  }
  SharedGameData& game() { return *SharedGameData::getSingleton(); }
  DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }
};
