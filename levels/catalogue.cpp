// The level catalogue: finds a level by its number and hands its lines on, one by one.

#include <algorithm>
#include <cstddef>
#include <utility>

#include "engine/api.h"
#include "levels/tables.h"

namespace {

constexpr size_t mostWords = 96;  // a line's words and the null pointers behind them; compile.py keeps to it

template <size_t... at>
void deliver(const char* const (&line)[mostWords], std::index_sequence<at...>) {
  apij2cv(line[at]..., nullptr);
}

int deliverLevel(const LevelRow* rows, int count, int number) {
  const LevelRow* end = rows + count;
  const LevelRow* row = std::lower_bound(rows, end, number, [](const LevelRow& row, int n) { return row.number < n; });
  if (row == end || row->number != number) return 1;

  const uint16_t* word = levelWords + row->firstWord;
  for (int i = 0; i < row->lineCount; ++i) {
    const char* line[mostWords] = {};
    for (size_t n = 0; *word; ++word) line[n++] = levelText + wordStarts[*word];
    ++word;
    deliver(line, std::make_index_sequence<mostWords>());
  }
  return 0;
}

}  // namespace

int k3loadlevel2(int number) { return deliverLevel(levelRows, levelCount, number); }

// Older levels that only the engine's own test loader asks for.
int k3loadtestlevel(int number) { return deliverLevel(testRows, testCount, number); }

int k3loadqalevel(int) { return 1; }
