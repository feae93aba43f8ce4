// One number names every level of the catalogue: main levels 1 to 780 and some beyond the map, event levels
// event x 10000 + n, side levels 100000 + 1000 x chest + n.
#pragma once

constexpr int eventLevel(int event, int n) { return event * 10000 + n; }
constexpr int sideLevel(int chest, int n) { return 100000 + 1000 * chest + n; }

constexpr bool isSideLevel(int level) { return level > sideLevel(1, 0); }
constexpr bool isEventLevel(int level) { return level > eventLevel(1, 0) && !isSideLevel(level); }

constexpr int eventOf(int level) { return level / 10000; }
constexpr int chestOf(int level) { return level / 1000 - 100; }
constexpr int numberInWorld(int level) { return level % 1000; }  // as the player reads it, on the map or in the chest
