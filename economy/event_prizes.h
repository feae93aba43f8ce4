// What the parallel events give. The popups show it and the claims give it from these tables.
#pragma once

#include <span>

#include "economy/item_type.h"

namespace event_prizes {

struct Prize {
  ItemType item;
  int count;
};

// For all levels of an event, from left to right on the screen
std::span<const Prize> ofCurrentEvent();
std::span<const Prize> withoutFloors();  // of any event without floors; the last start of an event chose among them

Prize ofFloor(int floor);  // 1 to 4

}  // namespace event_prizes
