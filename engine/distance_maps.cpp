#include "engine/glogic.h"

namespace {

constexpr uint32_t blocked = bit::immovable | bit::held;

}  // namespace

void glogic::makepop() {
  if (!popdirty) return;
  popdirty = 0;

  // Where straight falls and diagonal slides from any source of pieces can lead.
  worklist.reset();
  for (int c : uorder) {
    cscr[c].fedstraight = cscr[c].feddiag = false;
    cscr[c].nopass = crec[c].prop & blocked;
    if (clay[c].entry || canfall(crec[c])) worklist.push(c);
  }
  while (!worklist.empty()) {
    int p = worklist.pop(), fall = clay[p].falldir;
    if (cscr[p].nopass) continue;
    for (int turn : {0, 1, 7}) {
      int to = lnk(p, (fall + turn) % 8);
      if (to < 0) continue;
      bool& fed = turn ? cscr[to].feddiag : cscr[to].fedstraight;
      if (fed) continue;
      fed = true;
      worklist.push(to);
    }
  }

  for (cellaux& cell : caux) cell.nfeeders = 0;
  for (int c = 0; c < ncells; ++c)
    for (int i = 0; i < 3; ++i) {
      int k = (clay[c].falldir + (i == 2 ? 7 : i)) % 8, to = lnk(c, k);
      if (i && to >= 0 && cscr[to].fedstraight) to = -1;  // slides go only where no piece falls straight
      caux[c].fdir[i] = uint8_t(k);
      caux[c].fdest[i] = int16_t(to);
      if (to >= 0) ++caux[to].nfeeders;
    }

  int16_t used = 0;
  for (cellaux& cell : caux) {
    cell.firstfeeder = used;
    used += cell.nfeeders;
    cell.nfeeders = 0;
  }
  for (int c = 0; c < ncells; ++c)
    for (int to : caux[c].fdest) {
      if (to < 0) continue;
      int place = caux[to].firstfeeder + caux[to].nfeeders++;
      caux[place / 3].feederpool[place % 3] = int16_t(c);
    }
}

// Pieces can come from entries and empty cells.
static void startfill(glogic& g) {
  g.worklist.reset();
  for (int c : g.uorder) {
    const cellrec& cell = g.crec[c];
    const bool open = (g.clay[c].entry || !cell.ic1) && !(cell.prop & bit::immovable);
    g.cscr[c].eesrc = open ? c : -1;
    g.cscr[c].eedist = open ? 0 : g.ncells;
    g.cscr[c].nopass = cell.prop & blocked;
    if (open) g.worklist.push(c);
  }
}

// Takes the way to `to` through `from` when it is the cheapest so far.
static void fillthrough(glogic& g, int from, int to, int cost) {
  const int distance = g.cscr[from].eedist + cost;
  if (distance >= g.cscr[to].eedist) return;
  g.cscr[to].eesrc = from;
  g.cscr[to].eedist = distance;
  g.worklist.push(to);
}

void glogic::makeepop() {
  // By turns from the fall direction: along it is cheapest, diagonals are a last resort.
  static constexpr int cost[8] = {1, 12, 3, 14, 5, 14, 3, 12};
  startfill(*this);
  while (!worklist.empty()) {
    int p = worklist.pop();
    for (int turn = 0; turn < 8 && !cscr[p].nopass; ++turn) {
      int n = opn(p, (clay[p].falldir + turn) % 8);
      if (n >= 0 && !(crec[n].prop & blocked)) fillthrough(*this, p, n, cost[turn]);
    }
  }
}

void glogic::makeeepop() {
  startfill(*this);
  while (!worklist.empty()) {
    int p = worklist.pop();
    if (cscr[p].nopass) continue;
    for (int turn : {7, 0, 1})
      if (int n = lnk(p, (clay[p].falldir + turn) % 8); n >= 0) fillthrough(*this, p, n, 1);
  }
}

void glogic::calculatedisttocollector() {
  makepop();
  exitlist.reset();
  for (int c = 0; c < ncells; ++c) {
    cscr[c].exitdist = clay[c].exit;
    if (clay[c].exit) exitlist.push(c);
  }
  while (!exitlist.empty()) {
    int p = exitlist.takefirst(), distance = cscr[p].exitdist + 1;
    for (int i = 0; i < caux[p].nfeeders; ++i) {
      int f = feeder(p, i);
      if (cscr[f].exitdist && cscr[f].exitdist <= distance) continue;
      cscr[f].exitdist = distance;
      exitlist.push(f);
    }
  }
}

void glogic::spreadmagnetism(int mode) {
  const int far = boardw * boardh;
  todolist& list = fallnext;
  list.reset();
  for (int c : uorder) {
    cscr[c].magdist = 0;
    cscr[c].magsrc = -1;
    bool source = mode ? crec[c].ic1 == "home"_ic : crec[c].ic1 == "magn"_ic && !crec[c].cnt1;
    if (!source) continue;
    cscr[c].magdist = 1;
    cscr[c].magsrc = c;
    list.push(c);
  }

  // What a step from u to its neighbour n costs, 0 when it cannot be made. Magnets pull through the air, slowly across
  // paper; walkers keep to the path, and a covered or doubled tile is a long way round.
  auto cost = [&](int u, int n, int k) {
    const cellrec& to = crec[n];
    if (mode) {
      if (k % 2 || (to.ic2 != "pata"_ic && to.ic2 != "patb"_ic)) return 0;
      return to.ic2 == "patb"_ic || to.prop & blocked ? 2 * far : 2;
    }
    bool open = to.prop & blocked ? to.ic1 == "mosh"_ic
                                  : to.ic1 == "home"_ic || to.ic1 == "magn"_ic || to.ic1 == "mosh"_ic || canfall(to);
    if (!open) return 0;
    return (k % 2 ? 3 : 2) * (crec[u].ic2 == "patb"_ic ? far : 1);
  };
  while (!list.empty())
    for (int u : list.takeall())
      for (int k = 0; k < 8; ++k) {
        int n = opn(u, k);
        int step = n < 0 ? 0 : cost(u, n, k);
        if (!step || (cscr[n].magdist && cscr[n].magdist <= cscr[u].magdist + step)) continue;
        cscr[n].magdist = cscr[u].magdist + step;
        cscr[n].magsrc = cscr[u].magsrc;
        list.push(n);
      }
}
