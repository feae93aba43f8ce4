// The table of lessons: what each teaches, on which level, and which moves it forces.
#pragma once

#include <span>
#include <vector>

#include "board/tutorials/tutorial_manager.h"

struct LessonCell {
  int column, row;
};

struct LessonStep {
  TutorialType type;
  int text;
  int layout;
  float closeDelay = 0;
  const char* forced = nullptr;  // for the engine: two cells, then 1 for a swap either way or 2 for these cells only
  TutorialData::Swap hand = {};
  std::vector<LessonCell> cells = {};
};

struct Lesson {
  int level;                     // of the main map, or of the events below
  std::vector<int> events = {};  // none: a main level
  // Its places in `levelTutorialShown`: the first tells whether it was seen, and all are set by it.
  std::vector<int> shown = {};
  bool TutorialManager::*stored = nullptr;  // in their place for a booster's lesson, which is seen once for good
  int unlocks = 0;                          // that booster's ItemType
  std::vector<LessonStep> steps;
};

std::span<const Lesson> lessons();
