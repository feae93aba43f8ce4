/*
 * Builds a random level from one number. generate sets the number of colours, then tries boards
 * until generate2 accepts one. generate2 stamps closed cells into the four quarters, draws the
 * pieces, and judges the board first by its pieces and then by its legal swaps. The numbers that
 * choose the shapes are stepped one from another, starting with the given value.
 */
#include <cstdlib>

#include "engine/glogic.h"

namespace {

// Closed cells of the upper left quarter; every shape is stamped in four mirrored copies.
constexpr const char* shapes[] = {
    "01 11 12",
    "04 14 24 34 44 43 42 41 40",
    "04 14 24 34 44",
    "44 43 42 41 40",
    "01",
    "10",
    "04 14 24 34",
    "04 24 44 64 84",
    "40 42 44 46 48",
    "41 43 45 47",
    "14 34 54 74",
    "00",
    "00 10 01",
    "00 10 20 01 11 02",
    "00 10 20 30 01 11 21 02 12 03",
    "00 10 20 30 40 01 11 21 31 02 12 22 03 13 04",
    "03 13 23 33 43 53 63 73 83",
    "10 30 50 70",
    "01 03 05 07",
    "",
};

enum quadrant { topright, topleft, bottomleft, bottomright };

// Fills the cell that mirrors (x, y) of the top left quadrant.
void kaleidoscope(glogic& g, quadrant type, int x, int y, std::string_view pattern) {
  // On a board 9 wide, x = 1 lands on 9 - 1 - 1 = 7.
  if (type == topright || type == bottomright) x = g.boardw - x - 1;
  if (type == bottomleft || type == bottomright) y = g.boardh - y - 1;
  g.fill(x, y, x + 1, y + 1, pattern);
}

void generatequadrant(glogic& g, quadrant type, uint32_t value) {
  // The last pair has the terminator at at[2], where a step of 3 would jump past the end. The 20
  // must match the number of shapes.
  for (const char* at = shapes[value % 20]; *at; at += at[2] ? 3 : 2)
    kaleidoscope(g, type, at[0] - '0', at[1] - '0', ":");
}

}  // namespace

void glogic::generate(uint32_t value) {
  if (!value) value = uint32_t(lrand48());
  init(boardw, boardh, boardmode);
  fill(0, 0, boardw, boardh, "=");
  uint32_t o = myrand::step(myrand::step(value));
  colorletters = "abcdefgh";
  // Remainders 0, 1 and 2 give 4, 5 and 6 colours.
  ncolors = int(o % 3) | 4;

  // A board that is too small for ten legal swaps keeps the last try.
  for (int tries = 0; tries < 60; ++tries) {
    o = myrand::step(o);
    if (generate2(o)) break;
  }
  seed = myrand::step(o);
  goal_score = star1 = 100000;
  star2 = 125000;
  star3 = 150000;
  initdone();
  initgo();
}

bool glogic::generate2(uint32_t value) {
  fill(0, 0, boardw, boardh, "=");
  fill(0, 0, boardw, boardh, "?");
  uint32_t h = myrand::step(value);
  for (int pass = 0; pass < 10; ++pass) {
    uint32_t u[7] = {h};
    for (int i = 1; i < 7; ++i) u[i] = myrand::step(u[i - 1]);
    h = u[6];
    if (pass < 8) continue;  // two shapes a board; the passes before only draw
    // An odd u[5] makes the left side repeat the right. Bit 2 of u[6] makes the bottom repeat the
    // top. With neither, the quarters use u[1] to u[4] separately.
    uint32_t mirrored = u[5] & 1 ? u[1] : u[2];
    generatequadrant(*this, topright, u[1]);
    generatequadrant(*this, topleft, mirrored);
    generatequadrant(*this, bottomleft, u[6] & 2 ? mirrored : u[3]);
    generatequadrant(*this, bottomright, u[6] & 2 ? u[1] : u[5] & 1 ? u[3] : u[4]);
  }

  fixrandom(0, 0, boardw, boardh, false);
  int pieces = 0, empty = 0, covered = 0;
  for (int x = 0; x < boardw; ++x) {
    bool top = true;
    for (int y = 0; y < boardh; ++y) {
      int c = x + y * boardw;
      if (crec[c].prop & 0xff) {
        ++pieces;
      } else {
        ++empty;
        covered += crec[c].ic2 || crec[c].ic3;
      }
      bool closed = crec[c].ic4 == ':';
      // The part of a column beneath a closed cell gets an entry of its own.
      if (top && !closed) clay[c].entry = true;
      top = closed;
    }
  }
  // Rejecting here saves the thousand boards that fixrandom() draws when cells are random.
  if (empty > pieces || covered) return false;
  fixrandom();
  make_possibilities(false, true);
  return possmoves > 9;
}
