// Lessons force a move on the player: it must make the match that they speak of, whatever the attempt.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <set>
#include <string>
#include <vector>

#include "engine/glogic.h"
#include "tools/boards.h"
#include "tools/console.h"
#include "tools/proof.h"

namespace {

constexpr int anySeed = -1;  // the scene draws one

// Cells are column + 9 x row.
struct Swap {
  // For example, 31 is column 4 of row 3 and 40 is the cell below it, column 4 of row 4.
  int from, to;
  std::set<int> match;  // the rest of it, which is lit with the two
};

// The swaps are made in this order in one game, so the cells of a later one refer to the board
// that the earlier ones leave behind.
struct Lesson {
  int level, seed;
  std::vector<Swap> swaps;
};
// In level 1 the swap of 31 and 40 completes 39, 40, 41 in row 4, so 31, 39, 40 and 41 are lit. An
// empty match, as in level 5, means that the two swapped cells alone are lit.
const Lesson lessons[] = {{1, 3, {{31, 40, {39, 41}}, {41, 49, {48, 50}}}},
                          {2, 0, {{38, 39, {30, 48, 57}}, {22, 31, {32, 33, 40, 49}}}},
                          {3, 0, {{31, 32, {30, 39, 40}}, {49, 58, {48, 50}}}},
                          {5, 0, {{31, 40, {38, 39, 41, 42}}, {40, 49, {}}}},
                          {9, 1, {{49, 58, {57, 59}}}},
                          {12, 0, {{4, 13, {12, 14}}}},
                          {13, 0, {{58, 67, {57, 59}}}},
                          {15, 0, {{31, 40, {39, 41}}}},
                          {19, 0, {{31, 40, {39, 41}}}},
                          {22, 0, {{58, 59, {49, 67}}}},
                          {51, 0, {{20, 21, {29, 38}}, {23, 24, {32, 41}}}},
                          {91, 0, {{31, 40, {39, 41}}}},
                          {181, 0, {{22, 31, {30, 32}}}},
                          {211, 0, {{31, 40, {39, 41}}}},
                          {301, anySeed, {{1, 10, {9, 11}}}},
                          {331, anySeed, {{4, 13, {12, 14}}}},
                          {391, anySeed, {{31, 40, {39, 41}}}},
                          {40001, anySeed, {{31, 40, {39, 41}}}},
                          {50001, anySeed, {{58, 67, {66, 68}}}},
                          {50004, anySeed, {{38, 39, {30, 48}}}},
                          {50017, anySeed, {{65, 66, {56, 74}}}},
                          {70001, anySeed, {{58, 67, {66, 68}}}},
                          {70017, anySeed, {{65, 66, {56, 74}}}}};

void expectTaught(const Lesson& lesson, const proof::Lines& level, int attempt, int seed) {
  SCOPED_TRACE(compose("level %d, attempt %d, seed %d", lesson.level, attempt, seed));
  std::set<int> lit;
  auto hear = [&](const std::string& line) {
    // Each lesson step starts its lights afresh; without this the cells of the step before would
    // still count. A line "tutbno 4 3" then adds 4 + 9 x 3 = 31.
    if (line == "tutbbegin") lit.clear();
    if (int column, row; std::sscanf(line.c_str(), "tutbno %d %d", &column, &row) == 2) lit.insert(column + 9 * row);
  };
  proof::hearing(hear, [&] {
    console::restart();
    proof::set(level, attempt);
    console::run(compose("seed %d", seed));
    // All swaps are registered before the game goes, in slots counted from 0.
    for (int slot = 0; const Swap& swap : lesson.swaps)
      console::run(compose("forcetut %d %d %d 1", slot++, swap.from, swap.to));
    console::run("initdone");
    console::run("go");
    console::settle();
    // Taken by value, because the two swapped cells are added to the set and the table serves
    // again for the next attempt and seed.
    for (auto [from, to, taught] : lesson.swaps) {
      taught.insert({from, to});
      // The lights are compared before the touches, as the move may bring on those of the next
      // swap.
      EXPECT_EQ(lit, taught);
      const int before = gl().movecur;
      for (const std::string& touch : boards::touches(from, to)) console::run(touch);
      console::settle();
      // Exactly one move must have been counted. A failure leaves only the lambda: the remaining
      // swaps are skipped, but other attempts are still played.
      ASSERT_EQ(gl().movecur, before + 1);
    }
  });
}

}  // namespace

TEST(Lessons, ForcedMovesLightAndMakeTheirMatchAtEveryAttempt) {
  for (const Lesson& lesson : lessons) {
    const proof::Lines level = proof::linesOf(lesson.level);
    const auto moveAdds = std::ranges::find_if(level, [](auto& line) { return line.starts_with("semtmoveadd"); });
    ASSERT_NE(moveAdds, level.end()) << lesson.level;
    // The line has one space before each value, so "semtmoveadd 0 2 5" would mean three attempts.
    // Seeds are 1000 apart from one attempt to the next: attempt 2 takes 2000 to 2024.
    const int attempts = int(std::ranges::count(*moveAdds, ' ')), seeds = lesson.seed == anySeed ? 25 : 1;
    for (int attempt = 0; attempt < attempts; ++attempt)
      for (int i = 0; i < seeds; ++i)
        expectTaught(lesson, level, attempt, lesson.seed == anySeed ? 1000 * attempt + i : lesson.seed);
  }
}
