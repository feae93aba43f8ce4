#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <set>
#include <string>
#include <vector>

#include "engine/api.h"
#include "tools/proof.h"

using Lines = std::vector<std::string>;

namespace {

// What leaves the engine and the catalogue while something runs.
template <class Action>
Lines heard(Action action) {
  Lines lines;
  proof::hearing([&](const std::string& line) { lines.push_back(line); }, action);
  return lines;
}

Lines peek(int level) {
  return heard([&] { EXPECT_EQ(k3peeklevel(level), 0) << level; });
}

// Lines that begin with one of the keys, without what stands in front of them.
Lines boardlines(const Lines& lines, const std::string& prefix) {
  Lines found;
  for (const std::string& line : lines) {
    for (const char* key : {"l1 ", "l2 ", "l3 ", "l4 ", "xf ", "spec "}) {
      if (line.rfind(prefix + key, 0) == 0) found.push_back(line.substr(prefix.size()));
    }
  }
  // The spawn lists come last, and their order means nothing.
  std::sort(std::ranges::find_if(found, [](const std::string& line) { return line.starts_with("spec "); }),
            found.end());
  return found;
}

}  // namespace

TEST(Catalogue, PeekTellsTheLinesInOrder) {
  EXPECT_EQ(peek(101003),
            (Lines{"meta flags depend 0 main:29 main:29-1 main:29-2", "meta flags reward unlimited_lives:30",
                   "meta flags noplay 1", "meta flags chest_type 1"}));
  const Lines first = peek(1);
  ASSERT_EQ(first.size(), 22u);
  EXPECT_EQ(first.front(), "meta init 9 9 4");
  EXPECT_EQ(first[16], "meta l1 d 4,2 v<v 5,4 2,5");
  EXPECT_EQ(k3loadreal, 0);
  EXPECT_TRUE(peek(100).back().ends_with(" *"));  // a line of many links arrives to its end
}

TEST(Catalogue, NumbersWithoutALevelAreRefused) {
  for (int level : {0, -1, 891, 894, 896, 9999, 10000, 10011, 30011, 50018, 70018, 80011, 100000, 101000, 101004,
                    171004, 172001, INT_MAX, INT_MIN}) {
    EXPECT_TRUE(heard([&] {
                  EXPECT_EQ(k3peeklevel(level), 1) << level;
                  EXPECT_EQ(k3loadlevel(level), 1) << level;
                }).empty())
        << level;
  }
  EXPECT_EQ(k3loadqalevel(1), 1);
  EXPECT_EQ(k3loadtestlevel(9999), 1);
}

// The compiler draws paths and blocks as the engine's map export does, so a level survives the way through the editor.
TEST(Catalogue, TheEngineWritesTheSameBoardsBack) {
  const std::set<int> writtenOtherwise = {74, 131, 242, 249, 591, 818, 80001};
  for (int level = 1; level < 172000; ++level) {
    if (proof::linesOf(level).empty() || writtenOtherwise.count(level)) continue;
    const Lines wanted = boardlines(peek(level), "meta ");
    EXPECT_EQ(boardlines(heard([&] {
                           apij2c("init 9 9 4");
                           k3loadlevel(level);
                           apij2c("savemap");
                         }),
                         "c "),
              wanted)
        << level;
  }
}
