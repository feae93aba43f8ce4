/*
 * Holds the prize tables and picks the one that fits the current event. Events with floors share
 * one final set and have a prize for each floor; the others get one of three sets by a stored
 * number. The spans point into constant tables, so they stay valid.
 */
#include "economy/event_prizes.h"

#include "economy/event_floors.h"
#include "stage/store.h"
#include "state/keys.h"

namespace event_prizes {
namespace {

constexpr Prize floors[event_floors::count] = {{ITEM_MINEBUG, 2}, {ITEM_GEMS, 30}, {ITEM_ROW, 2}, {ITEM_COLUMN, 2}};
constexpr Prize afterFloors[] = {{ITEM_COLUMN, 1}, {ITEM_GEMS, 40}, {ITEM_MINEBUG, 1}};

// By how many of the boosters the player had learnt when the event began
constexpr Prize tiers[][4] = {{{ITEM_GEMS, 20}, {ITEM_ROW, 3}, {ITEM_COLORBOMB, 3}, {ITEM_MINEBUG, 3}},
                              {{ITEM_GEMS, 20}, {ITEM_ROW, 3}, {ITEM_GRAPPLE, 2}, {ITEM_MINEBUG, 3}},
                              {{ITEM_GEMS, 20}, {ITEM_ROW, 3}, {ITEM_KIND, 2}, {ITEM_MINEBUG, 3}}};

}  // namespace

std::span<const Prize> ofCurrentEvent() {
  if (event_floors::exist()) return afterFloors;
  return withoutFloors();
}

std::span<const Prize> withoutFloors() {
  const int tier = stage::store::get(key::parallelReward, 1);
  // A stored 2 or 3 picks the second or third set, and any other number the first.
  return tiers[tier == 2 || tier == 3 ? tier - 1 : 0];
}

// The floor must be 1 to 4; the 0 with which prizeDue says "none" must not get here.
Prize ofFloor(int floor) { return floors[floor - 1]; }

}  // namespace event_prizes
