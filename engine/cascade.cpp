// What a move sets off: matches, the sparks they make, and falls, again and again until the board rests or has taken
// as many visible steps as one request may show.
#include <algorithm>

#include "engine/glogic.h"

namespace {

// Runs of like pieces that a cell must have to its right, left, below and above for a shape around it. The middle of
// the cells decides where special pieces appear, so their order matters.
struct scanrow {
  char shape;
  uint8_t right, left, down, up;
  int8_t cells[5][2];  // column and row from the cell; the cell itself again: none
};
constexpr scanrow scanrows[] = {
    {'3', 2, 0, 0, 0, {{0, 0}, {1, 0}, {2, 0}}},
    {'4', 3, 0, 0, 0, {{0, 0}, {1, 0}, {2, 0}, {3, 0}}},
    {'5', 4, 0, 0, 0, {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}},
    {'3', 0, 0, 2, 0, {{0, 0}, {0, 1}, {0, 2}}},
    {'4', 0, 0, 3, 0, {{0, 0}, {0, 1}, {0, 2}, {0, 3}}},
    {'5', 0, 0, 4, 0, {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {0, 4}}},
    {'S', 1, 0, 1, 0, {{0, 0}, {1, 0}, {0, 1}, {1, 1}}},
    {'T', 1, 1, 2, 0, {{-1, 0}, {1, 0}, {0, 0}, {0, 1}, {0, 2}}},
    {'T', 1, 1, 0, 2, {{-1, 0}, {1, 0}, {0, 0}, {0, -1}, {0, -2}}},
    {'T', 2, 0, 1, 1, {{0, -1}, {0, 1}, {0, 0}, {1, 0}, {2, 0}}},
    {'T', 0, 2, 1, 1, {{0, -1}, {0, 1}, {0, 0}, {-1, 0}, {-2, 0}}},
    {'L', 2, 0, 2, 0, {{1, 0}, {0, 1}, {0, 0}, {2, 0}, {0, 2}}},
    {'L', 0, 2, 2, 0, {{-1, 0}, {0, 1}, {0, 0}, {-2, 0}, {0, 2}}},
    {'L', 2, 0, 0, 2, {{1, 0}, {0, -1}, {0, 0}, {2, 0}, {0, -2}}},
    {'L', 0, 2, 0, 2, {{-1, 0}, {0, -1}, {0, 0}, {-2, 0}, {0, -2}}},
};

void findmatches(glogic& g, int cell) {
  const cellmasks& runs = g.cmsk[cell];
  if (!(runs.runright | runs.runleft | runs.rundown | runs.runup)) return;
  for (const scanrow& row : scanrows) {
    if (runs.runright < row.right || runs.runleft < row.left || runs.rundown < row.down || runs.runup < row.up)
      continue;
    const int size = row.shape == '3' ? 3 : row.shape == '4' || row.shape == 'S' ? 4 : 5;
    int c[5] = {-1, -1, -1, -1, -1};
    for (int i = 0; i < size; ++i) c[i] = cell + row.cells[i][0] + row.cells[i][1] * g.boardw;
    matchinfo info;
    g.test_match(-1, info, row.shape, true, c[0], c[1], c[2], c[3], c[4], row.shape == '5');
  }
}

bool happen_matches(glogic& g) {
  g.psaricount = 0;
  for (int cell = 0; cell < g.ncells; ++cell) {
    g.crec[cell].exploded = g.crec[cell].matched = false;
    g.crec[cell].hits = 0;
    g.cscr[cell].chained = g.cscr[cell].skipn = false;
  }
  g.actionfloor = 0;
  g.boardchanged = 0;
  if (g.makecnt())
    for (int cell = 0; cell < g.ncells; ++cell) findmatches(g, cell);
  action::doit(g);
  if (g.m3count) ++g.cascade;
  return g.boardchanged;
}

// Matches, or what goes off by itself when there are none.
bool happen_matchignite2(glogic& g) {
  g.resetscorebuf();
  if (!happen_matches(g) && !g.xhappen_2nd() && !g.xhappen_cbb() && !g.xhappen_bridge()) return false;
  g.happen_igniterepeat();
  return true;
}

bool waitingbomb(const glogic& g, int cell) {
  const cellrec& c = g.crec[cell];
  return (c.ic1 == "cbb"_ic || c.ic1 == '^') && !(c.prop & bit::immovable);
}

void explode(glogic& g, const spark& s) {
  cellrec& c = g.crec[s.cell];
  cellaux& aux = g.caux[s.cell];
  if (s.kind || c.ic1) {
    c.hittime = s.t;
    c.hitdur = s.dur;
    c.hitparam = s.xdur;
    c.pendspecial = s.pendspecial;
    c.exploded = true;
    c.matched = false;
    aux.hitfrom = int16_t(s.src);
    aux.hitkind = s.kind;
    g.cscr[s.cell].ignitecell = s.origin;
    g.reallydoexplode_hodor(s.cell, s);
  }
  c.pendspecial = 0;
}

// Resolves what is due, the earliest spark first. False when there was nothing.
bool happen_ignition2(glogic& g) {
  for (cellscratch& c : g.cscr) c.justmade = false;
  g.count_stuff();
  bool acted = false;
  while (!g.sparks.empty() || !g.actions.empty()) {
    if (g.sparks.empty()) {
      action::doit(g);
      g.count_stuff();
      acted = true;
      continue;
    }
    spark s = g.sparks.takefirst();
    const cellrec& c = g.crec[s.cell];

    // A cell that has just gone off keeps the next spark waiting.
    if ((c.ic1 || c.ic2 || c.ic3) && c.hittime && s.t < c.hittime + g.settings.animdelay)
      s.key = s.t = c.hittime + g.settings.animdelay;

    // Colour bombs wait until every other spark is gone.
    if (waitingbomb(g, s.cell)) {
      auto next = g.sparks.begin();
      while (next != g.sparks.end() && (next->earlier(s) || waitingbomb(g, next->cell))) ++next;
      if (next != g.sparks.end()) {
        const spark& last = *g.sparks.rbegin();
        s.key = s.t = last.t + std::max(last.dur, 0) + 256;
        s.tie = next->tie + 1;
        g.sparks.insert2(s);
        continue;
      }
    }
    acted |= s.kind || c.ic1;
    explode(g, s);
  }
  if (!acted) return false;
  g.count_stuff();
  g.boardchanged = 1;
  return true;
}

// Fish never stay: every pass sends them off, also one in which nothing went off. A bee on top of one holds it back.
void releasefish(glogic& g) {
  for (int cell : g.uorder) {
    const cellrec& c = g.crec[cell];
    if ((c.prop & bit::fish || c.ic1 == "quad"_ic) && c.ic3 != "bef"_ic)
      g.doignite2(cell, 0, -1, hit::plain, g.settings.explode, g.settings.xexplode);
  }
}

bool happen_xignition(glogic& g) {
  if (!g.pumpkinfull && g.pumpson >= g.realpumpmax()) g.pumpkinfull = 1;
  const bool acted = happen_ignition2(g);
  if (acted && !g.chaos) g.happen_syncreal(closedby::sparks);
  releasefish(g);
  return acted;
}

}  // namespace

int glogic::happen_igniterepeat() {
  int passes = 0;
  while (happen_xignition(*this)) ++passes;
  emptyscorebuf();
  return passes;
}

// A cascade that does not settle goes on in the next request.
static constexpr int mostpasses = 3000;

int glogic::happen_fallrepeat() {
  if (inscript) return 0;
  int sum = 0;
  for (int pass = 0; pass <= mostpasses; ++pass) {
    int fall = happen_falling();
    if (fall && overbudget()) break;
    happen_bee();
    int matches = happen_matchignite2(*this);
    check_winlose(true);
    if (!fall && !matches) return sum;
    sum += fall + matches;
  }
  changed = 1;
  return 1;
}

// `carry`: something has changed already, so the first pass falls in any case.
int glogic::happen_matchandfallrepeat(int carry) {
  int sum = 0;
  for (int pass = 0; pass <= mostpasses; ++pass) {
    happen_bee();
    int total = happen_matchignite2(*this) + carry;
    check_winlose(true);
    if (total) total += happen_falling();
    if (overbudget()) break;
    if (!total) return sum;
    carry = 0;
    sum += total;
  }
  changed = 1;
  return 1;
}
