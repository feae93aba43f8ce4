// Operations of the engine that no command line reaches.
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "engine/glogic.h"
#include "tools/console.h"

namespace {

// On a board of 4 x 4 without pieces; the cell (x, y) is x + 4 * y.
class Operations : public testing::Test {
 protected:
  Operations() {
    before = std::exchange(console::print, [this](const std::string& line) { lines.push_back(line); });
    console::restart();
    console::run("init 4 4 4");
    lines.clear();
  }
  ~Operations() override { console::print = before; }

  glogic& g = gl();
  std::vector<std::string> lines;

 private:
  std::function<void(const std::string&)> before;
};

TEST_F(Operations, MeasureTheWayFromCellToCell) {
  EXPECT_EQ(g.irad(5, 9), 804);
  EXPECT_EQ(g.irad(5, 6), 804 + 402);
  EXPECT_EQ(g.irad(5, 4), 402);
  EXPECT_EQ(g.irad(5, 4, 804), 402 + 1608);
  EXPECT_EQ(g.isdiagonal(5, 10), 2);
  EXPECT_EQ(g.isdiagonal(5, 6), 0);
  EXPECT_EQ(g.isdiagonal(0, -1), 0);
}

TEST_F(Operations, ALargePieceIsTakenAwayWithItsPartsOnly) {
  for (auto [cell, code] : {std::pair{10, 'o'}, {11, 'L'}, {14, 'M'}, {15, 'M'}, {9, 'L'}}) g.crec[cell].ic1 = code;
  g.spcall(10);
  for (int cell : {10, 11, 14, 15}) EXPECT_EQ(g.crec[cell].prop, bit::empty) << cell;
  EXPECT_EQ(g.crec[9].ic1, "L"_ic);
}

TEST_F(Operations, OnlyColourPiecesTakeAStripe) {
  g.crec[0].ic1 = 'a';
  g.crec[1].ic1 = "egg"_ic;
  for (int cell : {0, 1, -1}) g.kokakaffe(cell, glogic::kaffe::horizontal);
  EXPECT_EQ(charsz2(g.crec[0].ic1), "a<-<");
  EXPECT_TRUE(g.crec[0].prop & bit::across);
  EXPECT_EQ(charsz2(g.crec[1].ic1), "(egg)<");
}

TEST_F(Operations, APieceIsCopiedWithItsCounter) {
  g.crec[1].ic1 = 0;
  str2ic(g.crec[0].ic1, g.crec[0].cnt1, "golm1");
  EXPECT_EQ(g.xerox(1), 0);
  EXPECT_GE(g.xerox(0), 2);
  EXPECT_EQ(lines, std::vector<std::string>{"< create golm1"});
}

}  // namespace
