// Which pieces match their neighbours, and which colours one more move could use. See cellmasks for the results:
//   arrivemask  colours that would complete a line or square by arriving in the cell
//   pairleave   colours with which the cell's piece would complete one by moving into a neighbour
//   leavemask   the same, into a gap whose shape is otherwise complete
//   livemask    colours of such shapes through the cell that some neighbour of the gap can complete now
//   wantmask    colours that the piece would need to be part of a shape after one move of another piece
//   nbrcolors   colours around the cell, leaving out some directions: `leftout` names them by slot
#include "engine/glogic.h"

namespace {

uint8_t colour(const cellrec& cell) { return uint8_t(cell.prop); }

bool match(const cellrec& a, const cellrec& b) {
  uint32_t shared = a.prop & b.prop;
  return shared & 0xff && shared & bit::matchable;
}

// Bits of `pairflags`: the cell matches its neighbour, or the one behind a gap, in a direction.
enum { right = 0x1, right2 = 0x2, down = 0x4, down2 = 0x8, left = 0x10, left2 = 0x20, up = 0x40, up2 = 0x80 };

constexpr uint8_t dirs(std::initializer_list<int> list) {
  uint8_t bits = 0;
  for (int k : list) bits |= uint8_t(1 << k);
  return bits;
}
constexpr uint8_t leftout[10] = {dirs({4}),       dirs({4, 5, 6}), dirs({6}),       dirs({6, 7, 0}), dirs({0}),
                                 dirs({0, 1, 2}), dirs({2}),       dirs({2, 3, 4}), dirs({0, 4}),    dirs({2, 6})};

// A piece of `c`'s colour arriving in `target` completes a shape.
void addwould(glogic& g, int target, int c, int b = -1) {
  if (target < 0) return;
  uint8_t mask = colour(g.crec[c]);
  g.cmsk[target].arrivemask |= mask;
  for (int k = 0; k < 8; ++k) {
    int n = g.nbr(target, k);
    if (n >= 0 && n != c && n != b) g.cmsk[n].pairleave |= mask;
  }
}

// The shape of a gap and the cells `others` waits for one piece of a colour in mask.
void fillallbutx(glogic& g, int gap, uint8_t mask, const int (&others)[3]) {
  uint32_t present = 0;
  for (int k = 0; k < 8; ++k) {
    int n = g.lnk(gap, k);
    if (n < 0 || n == others[0] || n == others[1] || n == others[2]) continue;
    g.cmsk[n].leavemask |= mask;
    present |= g.crec[n].prop & mask;
  }
  if (!present) return;
  for (int cell : others)
    if (cell >= 0) g.cmsk[cell].livemask |= mask;
}

struct member {
  int cell, slot;  // slot of nbrcolors that leaves out the rest of the shape
};

void oneshape(glogic& g, const member* members, int size) {
  for (int gap = 0; gap < size; ++gap) {
    int others[3] = {-1, -1, -1}, found = 0;
    uint8_t shared = 0xff;
    for (int i = 0; i < size; ++i) {
      if (i == gap) continue;
      others[found++] = members[i].cell;
      shared &= colour(g.crec[members[i].cell]);
    }
    if (shared) fillallbutx(g, members[gap].cell, shared, others);

    // The shape would be complete if a neighbour of one other member moved in and the gap had the right colour.
    uint8_t want = 0;
    for (int moved = 0; moved < size; ++moved) {
      if (moved == gap) continue;
      uint8_t rest = 0xff;
      for (int i = 0; i < size; ++i)
        if (i != gap && i != moved) rest &= colour(g.crec[members[i].cell]);
      want |= rest & g.cmsk[members[moved].cell].nbrcolors[members[moved].slot];
    }
    g.cmsk[members[gap].cell].wantmask |= want;
  }
}

}  // namespace

int glogic::makecnt() {
  for (cellmasks& m : cmsk) {
    m.pairflags = 0;
    m.runright = m.runleft = m.rundown = m.runup = 0;
    m.arrivemask = m.pairleave = 0;
  }

  int pairs = 0, count = 0;
  // One direction of the pair pass: `next` and `before` are the cells behind and in front of c.
  auto pair = [&](int c, int next, int before, int ahead, int behind, int ahead2, int behind2, int k) {
    if (next < 0) return;
    if (match(crec[c], crec[next])) {
      cmsk[c].pairflags |= uint16_t(ahead);
      cmsk[next].pairflags |= uint16_t(behind);
      ++pairs;
      addwould(*this, nbr(next, k), next);
      addwould(*this, before, c);
    }
    if (before >= 0 && match(crec[before], crec[next])) {
      cmsk[before].pairflags |= uint16_t(ahead2);
      cmsk[next].pairflags |= uint16_t(behind2);
      addwould(*this, c, before, next);
    }
  };
  for (int c = 0; c < ncells; ++c) {
    pair(c, nbr(c, 6), nbr(c, 2), down, up, down2, up2, 6);
    pair(c, nbr(c, 0), nbr(c, 4), right, left, right2, left2, 0);
  }
  if (!pairs) return 0;

  // A run of n like pieces adds 2 (n - 2): each end counts what follows behind its second piece.
  auto run = [&](int c, int flag, int k, uint8_t cellmasks::*length) {
    if (!(cmsk[c].pairflags & flag)) return;
    uint8_t follows = cmsk[nbr(c, k)].*length;
    cmsk[c].*length = uint8_t(follows + 1);
    count += follows > 0;
  };
  for (int c = 0; c < ncells; ++c) {
    run(c, left, 4, &cellmasks::runleft);
    run(c, up, 2, &cellmasks::runup);
  }
  for (int c = ncells - 1; c >= 0; --c) {
    run(c, right, 0, &cellmasks::runright);
    run(c, down, 6, &cellmasks::rundown);
  }

  for (int c = 0; c < ncells; ++c) {
    int flags = cmsk[c].pairflags;
    if (flags & right && flags & down) addwould(*this, nbr(c, 7), c);
    if (flags & left && flags & down) addwould(*this, nbr(c, 5), c);
    if (flags & right && flags & up) addwould(*this, nbr(c, 1), c);
    if (flags & left && flags & up) addwould(*this, nbr(c, 3), c);
    if (flags & right && flags & down) {
      int across = cmsk[c + boardw + 1].pairflags;
      count += across & left && across & up;
    }
  }
  return count;
}

void glogic::makeparfut() {
  for (cellmasks& m : cmsk) {
    std::fill(std::begin(m.nbrcolors), std::end(m.nbrcolors), 0);
    m.wantmask = m.leavemask = m.livemask = 0;
  }
  for (int c = 0; c < ncells; ++c) {
    uint32_t prop = crec[c].prop;
    cmsk[c].plainmark = prop & bit::colours && !(prop & bit::special);
    uint8_t mask = colour(crec[c]);
    if (!mask) continue;
    for (int k = 0; k < 8; ++k) {
      int n = nbr(c, k);
      if (n < 0) continue;
      for (int slot = 0; slot < 10; ++slot)
        if (!(leftout[slot] >> (k + 4) % 8 & 1)) cmsk[n].nbrcolors[slot] |= mask;
    }
  }
  for (int c = 0; c < ncells; ++c) {
    int r = nbr(c, 0), u = nbr(c, 2), l = nbr(c, 4), d = nbr(c, 6);
    if (l >= 0 && r >= 0) {
      const member line[] = {{l, 4}, {c, 8}, {r, 0}};
      oneshape(*this, line, 3);
    }
    if (u >= 0 && d >= 0) {
      const member line[] = {{u, 2}, {c, 9}, {d, 6}};
      oneshape(*this, line, 3);
    }
    if (r >= 0 && d >= 0) {
      const member square[] = {{c, 3}, {r, 1}, {d, 5}, {nbr(c, 7), 7}};
      oneshape(*this, square, 4);
    }
  }
}

int glogic::snailbadness() {
  for (cellscratch& cell : cscr) cell.snailnear = cell.magnetnear = 0;
  for (int c = 0; c < ncells; ++c)
    for (int k = 0; k < 8; ++k) {
      int n = opn(c, k);
      if (n < 0) continue;
      if (crec[c].ic1 == "magn"_ic && k % 2 == 0) ++cscr[n].magnetnear;
      if (crec[c].prop & bit::gingers) ++cscr[n].snailnear;
    }
  int score = 0;
  for (const cellscratch& cell : cscr) score += cell.snailnear * cell.magnetnear;
  return score;
}
