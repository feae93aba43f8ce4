// Lessons force a move on the player: on the board of the level's own seed it must be one that matches.

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/api.h"
#include "tools/boards.h"
#include "tools/console.h"
#include "tools/proof.h"

namespace {

struct Lesson {
  int level, seed;
  std::vector<std::pair<int, int>> swaps;  // cells, column + 9 x row
};
const Lesson lessons[] = {{1, 3, {{31, 40}, {41, 49}}},
                          {2, 0, {{38, 39}, {22, 31}}},
                          {3, 0, {{31, 32}, {49, 58}}},
                          {5, 0, {{31, 40}, {40, 49}}},
                          {9, 1, {{49, 58}}},
                          {12, 0, {{4, 13}}},
                          {13, 0, {{58, 67}}},
                          {15, 0, {{31, 40}}},
                          {19, 0, {{31, 40}}},
                          {22, 0, {{58, 59}}},
                          {51, 0, {{20, 21}, {23, 24}}},
                          {91, 0, {{31, 40}}},
                          {181, 0, {{22, 31}}}};

bool swapped(const std::vector<std::string>& lines) {
  return std::any_of(lines.begin(), lines.end(),
                     [](const std::string& line) { return line.find(" usermove ") != std::string::npos; });
}

}  // namespace

TEST(Lessons, ForcedMovesMatchOnTheirSeeds) {
  for (const Lesson& lesson : lessons) {
    if (!proof::playable(lesson.level)) continue;
    std::vector<std::string> lines;
    proof::hearing([&](const std::string& line) { lines.push_back(line); },
                   [&] {
                     console::restart();
                     proof::set(lesson.level);
                     console::run("seed " + std::to_string(lesson.seed));
                     for (size_t i = 0; i < lesson.swaps.size(); ++i) {
                       auto [from, to] = lesson.swaps[i];
                       console::run("forcetut " + std::to_string(i) + " " + std::to_string(from) + " " +
                                    std::to_string(to) + " 1");
                     }
                     console::run("initdone");
                     console::run("go");
                     console::settle();
                     for (auto [from, to] : lesson.swaps) {
                       lines.clear();
                       for (const std::string& touch : boards::touches(from, to)) console::run(touch);
                       console::settle();
                       EXPECT_TRUE(swapped(lines)) << "level " << lesson.level << ": " << from << " with " << to;
                     }
                   });
  }
}
