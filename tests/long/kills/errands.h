// What a player sets out to do. However often the game is killed under them, they go on from what they find.
#pragma once

#include <span>
#include <vector>

#include "host/session.h"

struct Errand {
  const char* name;
  const char* player;               // steps of a script, parted by semicolons
  std::vector<const char*> wishes;  // the buttons that lead there, the last one first
  bool (*done)();
  bool java = false;
  int livesInMailbox = 0;  // at the start; such an errand also watches the lives
  int noRoomBefore = 0;    // the player has reached this level, the database finds the disk full
};
std::span<const Errand> errands();

void prepare(Session& session, const Errand& errand);

// Until it is done, every prize that it brings is claimed and the map is at rest. Throws a StepError when stuck.
void carryOut(Session& session, const Errand& errand);
