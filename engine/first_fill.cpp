// Level start: the generated board loses its ready-made matches, then the pieces that can fall in are taken off.
#include "engine/glogic.h"

bool glogic::stabilize() {
  willitmove();
  bool all = false;  // a stable board without a move is shuffled whole
  int tries = 0;
  for (int pass = 0; pass < 500 && tries < shufflepatience; ++pass) {
    bool shuffled = false;
    for (int c : uorder) {
      if (!cscr[c].movable || (!all && !test_matches_at_point(c))) continue;
      tries += randswap(c);
      shuffled = true;
    }
    if (shuffled) {
      all = false;
      continue;
    }
    if (!isstable2(false)) return false;
    if (hasswap()) return true;
    all = true;
  }
  return false;
}

namespace {

void simulatefall(glogic& g) {
  ++g.simdepth;
  g.happen_falling();
  --g.simdepth;
}

}  // namespace

// Empties every cell that falling pieces can reach, so that play begins with the board being filled from its entries.
// The pieces that stay are held by covers until it is full.
void glogic::summon_philemon() {
  philemonrun = false;
  rng.seed(rngbase);
  seedstep = rng.next();
  save_philemon();
  simulatefall(*this);
  restore_philemon();

  philemonrun = true;
  makeeepop();
  auto refilled = [&](int c) { return c >= 0 && cscr[c].philfall && cscr[c].eesrc >= 0; };
  for (int c = 0; c < ncells; ++c) {
    cscr[c].philfall = canfall(crec[c]);
    cscr[c].philhold = 0;
  }
  for (int c = 0; c < ncells; ++c) {
    if (!cscr[c].philfall || cscr[c].eesrc >= 0) continue;
    int fall = clay[c].falldir;
    bool above = refilled(lnk(c, (fall + 7) % 8)) || refilled(lnk(c, fall)) || refilled(lnk(c, (fall + 1) % 8));
    cscr[c].philhold = above ? 2 : 1;
  }
  for (int c = 0; c < ncells; ++c) {
    if (!cscr[c].philhold) continue;
    crec[c].ic3 = cscr[c].philhold == 2 ? hidden::startblock : hidden::startcover;
    if (crec[c].ic1 == "matr"_ic) crec[c].ic1 = 0;
    makeprop(c);
  }
  save_philemon();

  auto takeoff = [&](int c) {
    crec[c].ic1 = 0;
    crec[c].cnt1 = 0;
    makeprop(c);
  };
  for (int c = 0; c < ncells; ++c) {
    crec[c].sprite1 = 0;
    if (cscr[c].philfall && !cscr[c].philhold) takeoff(c);
  }
  simulatefall(*this);
  philemonrun = false;
  restore_philemon();
  for (int c = 0; c < ncells; ++c)
    if (canfall(crec[c])) takeoff(c);
}
