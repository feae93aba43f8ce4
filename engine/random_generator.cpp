#include <array>

#include "engine/glogic.h"

void glogic::seedfeed() {
  rng.seed(rngbase);
  if (seed) rng.addseed(seed);
  rng.addseed(seedstep);
  if (undo) rng.addseed(uint32_t(undo));
  rng.addseed(uint32_t(fallseq));
}

void glogic::shuffleorder(std::vector<int>& order) {
  order.resize(ncells);
  for (int i = 0; i < ncells; ++i) order[i] = i;
  for (int i = 0; i < ncells; ++i) std::swap(order[i], order[rng.below(ncells)]);
}

void glogic::makeuorder() { shuffleorder(uorder); }

// One bit for each remainder of 3, 4, 5 and 6: numbers that agree in one of them share a bit.
static constexpr std::array<uint32_t, 60> remainders = [] {
  std::array<uint32_t, 60> bits{};
  for (uint32_t r = 0; r < 60; ++r) bits[r] = 1u << r % 3 | 8u << r % 4 | 128u << r % 5 | 4096u << r % 6;
  return bits;
}();

// Gives every cell a random number such that no line of three and no square agrees modulo 3, 4, 5 or 6: whatever
// the number of colours, cells coloured by it make no match.
void glogic::rndback() {
  // With a margin: what lies beyond the edge agrees with nobody.
  constexpr int stride = 18;
  uint32_t board[stride * stride] = {};
  uint32_t* const first = &board[stride + 1];
  auto draw = [&](int x, int y) {
    uint32_t drawn = crec[x + y * boardw].cellrnd = rng.next();
    first[x + y * stride] = remainders[drawn % 60];
  };
  for (int y = 0; y < boardh; ++y)
    for (int x = 0; x < boardw; ++x) draw(x, y);

  // The limit only matters should the generator fall into a short cycle.
  bool drawn = true;
  for (int pass = 0; drawn && pass < 10000; ++pass) {
    drawn = false;
    for (int y = 0; y < boardh; ++y)
      for (int x = 0; x < boardw; ++x) {
        const uint32_t* p = &first[x + y * stride];
        if (!(*p & ((p[-stride] & p[stride]) | (p[-1] & p[1]) | (p[1] & p[stride] & p[stride + 1])))) continue;
        draw(x, y);
        drawn = true;
      }
  }
}

void glogic::fixrandom() {
  bool random = false, drawsonexit = false;
  for (const celllayout& cell : clay)
    if (first(cell.dic1) == '?') {
      random = true;
      drawsonexit |= cell.exit;
    }

  // A thousand boards are drawn and the last one stays. Only pieces on exits draw from the generator themselves, so
  // without them the boards before the last need not be built.
  rndback();
  for (int left = random ? 1000 : 1; left; --left) {
    if (left == 1 || drawsonexit) fixrandom(0, 0, boardw, boardh, false);
    if (random) rndback();
  }
  make_trbl();
}
