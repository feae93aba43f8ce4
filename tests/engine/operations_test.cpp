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
    // The new printer captures this fixture, so the destructor has to put the old one back. What
    // restart and init print is dropped at the end, and a test sees only the lines it causes
    // itself.
    before = std::exchange(console::print, [this](const std::string& line) { lines.push_back(line); });
    console::restart();
    console::run("init 4 4 4");
    lines.clear();
  }
  ~Operations() override { console::print = before; }

  // Empties the board and lets it fill from one entry.
  void fallfrom(int entry) {
    for (int cell = 0; cell < g.ncells; ++cell) g.crec[cell].ic1 = 0;
    g.makepropreal();
    g.clay[entry].entry = true;
    g.happen_fallingyesforsure();
  }
  std::vector<std::string> lineswith(const std::string& text) const {
    std::vector<std::string> found;
    for (const std::string& line : lines)
      if (line.find(text) != line.npos) found.push_back(line);
    return found;
  }

  glogic& g = gl();
  std::vector<std::string> lines;

 private:
  std::function<void(const std::string&)> before;
};

TEST_F(Operations, MeasureTheWayFromCellToCell) {
  // Cell 5 is (1, 1). Its neighbours to the left, below and to the right give 402, 804 and 1206,
  // so a quarter turn is 402. With 804 as third argument the left one answers 1608 more, which is
  // a whole turn.
  EXPECT_EQ(g.irad(5, 9), 804);
  EXPECT_EQ(g.irad(5, 6), 804 + 402);
  EXPECT_EQ(g.irad(5, 4), 402);
  EXPECT_EQ(g.irad(5, 4, 804), 402 + 1608);
  // Cell 6 is (2, 1), and 256 times the root of 4 + 1 is 572.4.
  EXPECT_EQ(g.sqrtdist(0, 6), 572);  // the root of 5
  EXPECT_EQ(g.isdiagonal(5, 10), 2);
  EXPECT_EQ(g.isdiagonal(5, 6), 0);
  EXPECT_EQ(g.isdiagonal(0, -1), 0);
}

TEST_F(Operations, ALargePieceIsTakenAwayWithItsPartsOnly) {
  // The piece o at (2, 2) has its parts to the right, below and diagonally below. The L in cell 9
  // lies to its left and is no part of it, so it has to stay.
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
  // One line only: the empty cell creates no sprite, and the copy carries the counter 1 in its
  // name.
  EXPECT_EQ(lines, std::vector<std::string>{"< create golm1"});
}

TEST(Hashes, WrapAroundAt32Bits) {
  EXPECT_EQ(ichash('a', 'b', 'c', -4), -305240953);
  EXPECT_EQ(moditx(7), 2154214u);
  // The key 0x100000008 is 2^32 + 8 and does not fit into 32 bits.
  EXPECT_EQ(modit(7, 0x100000008), 3628624u);
  EXPECT_EQ(modit(7, 8, 9, 10), 12362913u);
}

TEST_F(Operations, OneLineOfATextIsRun) {
  const char* cursor = "goal moves 7\ngoal moves 9";
  // Moves the cursor itself past the line and its end, so the second goal is neither run nor lost.
  g.apij2c2(cursor);
  EXPECT_EQ(g.movemax, 7);
  EXPECT_STREQ(cursor, "goal moves 9");
}

TEST_F(Operations, AnAbortDropsTheToolAndTheSelection) {
  g.tool = tool::minebug;
  g.abortwhatever(6);
  EXPECT_EQ(g.tool, 0);
  EXPECT_EQ(lines, std::vector<std::string>{"< abort 2.000000 1.000000"});
  // Without a cell, as with -1, the selection goes silently; with a cell one moveerror line is
  // expected.
  for (int cell : {-1, 6}) {
    lines.clear();
    g.actcells = {5};
    g.abortwhatever(cell);
    EXPECT_TRUE(g.actcells.empty());
    EXPECT_EQ(lineswith("moveerror").size(), cell >= 0 ? 1u : 0u);
  }
}

TEST_F(Operations, APlaceholderBecomesAPieceOfItsEntry) {
  g.specs[0] = readspec("c");
  g.fallos.assign(2, {.filled = {}, .entry = 0, .same = 1, .cell = 4});
  // Number 1 stands for fallos[0] here. Entry 0 offers only c, so the draw has one possible
  // outcome.
  g.fallos[0].placeholder = g.cscr[4].fallonum = g.fallocount = 1;
  g.fallos[0].placeholdercell = 4;
  g.fillfallos();
  EXPECT_EQ(g.crec[4].ic1, "c"_ic);
  EXPECT_GE(g.crec[4].sprite1, 2);

  piece drawn;
  g.newnewgift(0, drawn.code, drawn.count, 8, true);
  EXPECT_EQ(drawn.code, "c"_ic);
}

TEST_F(Operations, AStraightChainEndsWhereTheFallTurnsUnlessThatIsSwitchedOff) {
  for (int turnsend : {0, 1}) {
    ytro = turnsend;
    console::run("init 2 2 4");
    g.crec[1].ic4 = ':';
    g.clay[2].falldir = g.clay[3].falldir = 0;
    g.make_trbl();
    g.clay[0].lnk[7] = -1;  // no slide past the bend
    fallfrom(0);
    // The fall goes from cell 0 down to 2 and turns to 3. Cell 2 has position 2 in either round;
    // cell 3 is the third of the chain when ytro is 0, and outside it, with root -1, when ytro is
    // 1.
    EXPECT_EQ(g.cscr[2].chainroot, 0);
    EXPECT_EQ(g.cscr[2].chainpos, 2);
    EXPECT_EQ(g.cscr[3].chainroot, turnsend ? -1 : 0);
    EXPECT_EQ(g.cscr[0].chainmax, turnsend ? 2 : 3);
  }
}

TEST_F(Operations, MatchedPiecesCountForTheGoalOfTheirColour) {
  g.colorgoal[1] = 5;
  for (int cell : {0, 1, 2}) g.crec[cell].ic1 = 'b';
  for (int cell : {8, 9, 10}) g.crec[cell].ic1 = 'a';
  g.makepropreal();
  g.happen_matchandfallrepeat(0);
  g.processoutputq(false);
  EXPECT_EQ(g.colorgot[0], 0);
  EXPECT_EQ(g.colorgot[1], 3);
  // The third b takes the count from 2 to 3. The a pieces lie three in a row too, but colour 0 was
  // given no goal and its count stays 0.
  EXPECT_EQ(lineswith(" B 2 3 5 5").size(), 1u);
}

TEST_F(Operations, ARemovalThatWaitsIsAnnouncedOnceBeforeTheRequest) {
  g.caux[3].awayid = 77;
  g.happen_rest();
  g.happen_rest();
  EXPECT_EQ(lines.front(), "< at 0 0 0 away 77");
  EXPECT_EQ(lineswith("away 77").size(), 1u);
}

TEST_F(Operations, TheJumpsOfAScriptLeadThroughEveryStatement) {
  g.parsek3imain("{conv(0);{whirl();}react();}");
  std::string walk;
  // The jumps pass over closing brackets and semicolons; a negative jump ends the walk.
  for (int node = 0; node >= 0; node = g.k3script[node].jump) walk += g.k3script[node].text + ' ';
  EXPECT_EQ(walk, "{ conv ( 0 { whirl ( react ( ");
}

TEST_F(Operations, TheExportTellsSnailGoldOnlyWhenThereIsSome) {
  g.savemap();
  g.snailgold = 2;
  g.savemap();
  EXPECT_EQ(lineswith("snailgold"), std::vector<std::string>{"< c snailgold 2"});
}

TEST_F(Operations, ALevelIsLoadedAgainAfterItsMemoryWasGivenBack) {
  const int empty = g.hash();
  g.dealloc();
  EXPECT_EQ(g.crec.capacity() + g.evaluateslot.crec.capacity(), 0u);
  EXPECT_EQ(g.growFallos(3), 3);
  // After dealloc the first request is met exactly, while growing from 3 for 7 gives 12, more than
  // asked.
  EXPECT_EQ(g.growFallos(7), 12);
  console::run("happen");
  console::run("init 4 4 4");
  EXPECT_EQ(g.hash(), empty);
}

}  // namespace
