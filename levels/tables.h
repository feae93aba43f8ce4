// The level lines as constant tables, written by compile.py. Only catalogue.cpp reads them.
#pragma once

#include <cstdint>

struct LevelRow {
  int number;
  uint32_t firstWord;  // in levelWords
  uint16_t lineCount;
};

extern const char levelText[];       // every word once, each with its terminator
extern const uint32_t wordStarts[];  // word number to its place in levelText
extern const uint16_t levelWords[];  // word numbers line after line, each line ended by 0
extern const LevelRow levelRows[];   // ordered by number
extern const int levelCount;
extern const LevelRow testRows[];
extern const int testCount;
