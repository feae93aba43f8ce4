// One life of the game, in a process of its own, from the launch until the errand is done or the process is killed.
#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "tests/long/kills/errands.h"

// A write is whatever changes the player's folder: a file is made, emptied, written to, renamed or removed.
struct Kill {
  int afterWrites = 0;                    // 0 for never
  std::chrono::milliseconds afterTime{};  // likewise
};

// What a frame left for the player to see, when it differs from the frame before.
struct Sighting {
  std::string what;      // "gems", "level:12"
  std::string value;     // "20", "won"
  int writesBefore = 0;  // that frame
  int writesAfter = 0;
};

struct Life {
  std::vector<Sighting> diary;
  bool killed = false;
  int writes = 0;
  std::chrono::milliseconds time{};
};

// Both throw a StepError when the process fails by itself. Each life begins five minutes after the one before.
void prepareFolder(const std::string& folder, const Errand& errand);
Life live(const std::string& folder, const Errand& errand, int livesBefore, Kill kill);
