// Proof that levels can be won: the engine plays them by itself.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace proof {

struct Row {
  int level = 0;
  uint32_t hash = 0;  // of the level's lines
  int runs = 0;
  int first = 0;                      // wins with the help of the first attempt
  int last = 0;                       // wins with the help of the last
  int moves = 0;                      // used by the median win, 0 without one
  int low = 0, middle = 0, high = 0;  // scores: 5th, 50th and 70th of a hundred
};

extern const char* const columns;

// Runs the action; meanwhile every line that leaves the engine is heard.
void hearing(const std::function<void(const std::string&)>& hear, const std::function<void()>& action);

// Puts a level into the engine as the board scene does, up to the seed, the lessons and "initdone".
void set(int level);

bool playable(int level);
std::vector<int> allplayable();
uint32_t hash(int level);
Row play(int level, int runs);

std::string written(const Row& row);
Row parsed(const std::string& line);
std::map<int, Row> read(const std::string& file);
void write(const std::string& file, const std::map<int, Row>& rows);

}  // namespace proof
