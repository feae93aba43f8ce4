/*
 * Makes up level lines from a number and finds moves on the board that the engine holds at the
 * moment. A caller feeds lines() to the engine, then asks swap() for two cells and touches() for
 * the input that swaps them. The last two read the engine's state, so the board must be laid out
 * first.
 */
#include "tools/boards.h"

#include "engine/glogic.h"

namespace boards {

namespace {

// Each element goes to some random places.
constexpr const char* elements[] = {
    "l1 a| ",    "l1 b- ",         "l1 c+ ",      "l1 ^ ",       "l1 d@ ",         "l1 e& ",   "l1 a% ",
    "l1 b_ ",    "l1 c~ ",         "l1 o ",       "l1 g ",       "l1 ! ",          "l1 # ",    "l1 $ ",
    "l1 golm1 ", "l1 golw2 ",      "l1 cook1 ",   "l1 pump ",    "l1 tote ",       "l1 totf ", "l1 egga1 ",
    "l1 egh@ ",  "l1 iccr1,3 ",    "l1 a9 ",      "l1 magn5 ",   "l1 hive ",       "l1 home ", "l1 mosh ",
    "l1 k ",     "l1 aj ",         "l1 quad ",    "l1 n ",       "l1 cook,,,1,1 ", "l2 l ",    "l2 lB1 ",
    "l2 jam ",   "l2 berr ",       "l2 patb ",    "l2 pata ",    "l2 h ",          "l3 ice1 ", "l3 ice,2 ",
    "l3 web1 ",  "l3 bee ",        "l3 / ",       "l3 s1 ",      "l3 p ",          "l4 : ",    "l4 q1 ",
    "l4 tedd ",  "l4 tede,,,1,1 ", "l4 whil1,1 ", "l4 whir,2,1 "};

// Whole lines that are sent as they stand, while the elements above end in a space because places
// are appended to them, as in "l1 hive 3,4 0,8 ".
constexpr const char* rules[] = {"xf 0,8,9,9 &",
                                 "xf 4,2,5,3 w 4,5,5,6 *",
                                 "xf 1,6,8,7 T",
                                 "xf 2,2,3,5 S 2,5,5,6 T 5,2,6,6 U 3,2,6,3 V",
                                 "spider 2 2",
                                 "boss 13 2 3",
                                 "boss 1 1 1 1 3",
                                 "icegrow 1 2 0 0",
                                 "snail 0 2 3",
                                 "snailtypes 1 1 1",
                                 "xf 3,3,6,4 O",
                                 "goal order e% 9",
                                 "goal gold 3",
                                 "goal order eice auto",
                                 "goal order ea 20",
                                 "quadfish 1",
                                 "boost meteor 3 1",
                                 "colors 4",
                                 "xf 0,0,9,9 t 0,4,9,5 u",
                                 "emtfunnelstart 100",
                                 "xf 0,0,4,9 X",
                                 "k3game 2",
                                 "philemon 0"};

}  // namespace

// All draws come from one generator seeded with the number. Another order of draws, or a longer or
// shorter table, therefore changes the boards, and with them any result recorded from them.
std::vector<std::string> lines(uint32_t number) {
  myrand random;
  random.seed(number);
  std::vector<std::string> lines = {"vtor",
                                    "init 9 9 4",
                                    "seed " + std::to_string(random.below(1000)),
                                    "goal score 9000000",
                                    "goal moves 60",
                                    "xf 0,0,9,9 ?",
                                    "xf 0,0,9,1 ."};
  for (int kinds = 0; kinds < 6; ++kinds) {
    std::string line = elements[random.below(int(std::size(elements)))];
    // One to five places; the same place can come up twice.
    for (int places = 1 + random.below(5); places; --places) {
      // Drawn in statements of their own, since C++ does not fix the order in which the arguments
      // of a call are evaluated.
      const int y = random.below(9);
      const int x = random.below(9);
      line += compose("%d,%d ", x, y);
    }
    lines.push_back(line);
  }
  // The same rule can be drawn more than once.
  for (int i = 0; i < 4; ++i) lines.push_back(rules[random.below(int(std::size(rules)))]);
  return lines;
}

// Collects each cell and neighbour for which the engine has set the direction's bit in swapdirs,
// then takes one by remainder: with 5 pairs, choice 12 gives the pair at index 2. The board needs
// at least one cell, as the fallback divides by their number.
std::pair<int, int> swap(uint32_t choice) {
  const glogic& g = gl();
  std::vector<std::pair<int, int>> legal;
  for (int c = 0; c < g.ncells; ++c)
    for (int k = 0; k < 8; ++k)
      if (g.caux[c].swapdirs >> k & 1 && g.nbr(c, k) >= 0) legal.push_back({c, g.nbr(c, k)});
  if (!legal.empty()) return legal[choice % legal.size()];
  const int c = int(choice % uint32_t(g.ncells)), beside = g.nbr(c, 0);
  // A cell without a neighbour in direction 0 is paired with itself.
  return {c, beside < 0 ? c : beside};
}

std::vector<std::string> touches(int from, int to) {
  const glogic& g = gl();
  // Half a cell is added to reach the middle, away from the borders between cells.
  auto touch = [&](char kind, int c) { return compose("user %c %f %f", kind, g.xof(c) + 0.5, g.yof(c) + 0.5); };
  return {touch('b', from), touch('m', to), touch('e', to)};
}

}  // namespace boards
