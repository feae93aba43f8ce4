// Lessons force a move on the player: it must be one that matches, whatever the attempt.

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/glogic.h"
#include "tools/boards.h"
#include "tools/console.h"
#include "tools/proof.h"

namespace {

constexpr int anySeed = -1;  // the scene draws one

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
                          {181, 0, {{22, 31}}},
                          {211, 0, {{31, 40}}},
                          {301, anySeed, {{1, 10}}},
                          {331, anySeed, {{4, 13}}},
                          {391, anySeed, {{31, 40}}},
                          {40001, anySeed, {{31, 40}}},
                          {50001, anySeed, {{58, 67}}},
                          {50004, anySeed, {{38, 39}}},
                          {50017, anySeed, {{65, 66}}},
                          {70001, anySeed, {{58, 67}}},
                          {70017, anySeed, {{65, 66}}}};

// How many of the lesson's swaps the engine takes.
size_t swapsTaken(const Lesson& lesson, const proof::Lines& level, int attempt, int seed) {
  size_t taken = 0;
  proof::hearing([](const std::string&) {},
                 [&] {
                   console::restart();
                   proof::set(level, attempt);
                   console::run(compose("seed %d", seed));
                   for (int slot = 0; auto [from, to] : lesson.swaps)
                     console::run(compose("forcetut %d %d %d 1", slot++, from, to));
                   console::run("initdone");
                   console::run("go");
                   console::settle();
                   for (auto [from, to] : lesson.swaps) {
                     const int before = gl().movecur;
                     for (const std::string& touch : boards::touches(from, to)) console::run(touch);
                     console::settle();
                     taken += gl().movecur == before + 1;
                   }
                 });
  return taken;
}

}  // namespace

TEST(Lessons, ForcedMovesMatchAtEveryAttempt) {
  for (const Lesson& lesson : lessons) {
    const proof::Lines level = proof::linesOf(lesson.level);
    if (level.empty()) continue;
    const auto moveAdds = std::ranges::find_if(level, [](auto& line) { return line.starts_with("semtmoveadd"); });
    const int attempts = int(std::ranges::count(*moveAdds, ' ')), seeds = lesson.seed == anySeed ? 25 : 1;
    for (int attempt = 0; attempt < attempts; ++attempt)
      for (int i = 0; i < seeds; ++i) {
        const int seed = lesson.seed == anySeed ? 1000 * attempt + i : lesson.seed;
        ASSERT_EQ(swapsTaken(lesson, level, attempt, seed), lesson.swaps.size())
            << "level " << lesson.level << ", attempt " << attempt << ", seed " << seed;
      }
  }
}
