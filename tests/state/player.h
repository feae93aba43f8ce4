// What the tests of the game's state share. Most of them need no screen, and never launch the game.
#pragma once

#include "state/above.h"
#include "state/clock.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using Texts = std::vector<std::string>;

constexpr long long hour = 3600, day = 24 * hour;

inline SharedGameData& game() { return *SharedGameData::getSingleton(); }
inline DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }
inline std::string inFolder(const std::string& name) { return stage::files::writable() + name; }

// As the application starts: the game state first, the tables while it loads.
inline void start() {
  game();
  database().CreateDbV2([] {});
  game().setcurrentLevel(game().getProgressLevel());
}
