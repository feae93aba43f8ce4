// How far the level's goals are away, as one number: 0 when every goal is met.
#include "engine/glogic.h"

namespace {

// What the unfinished orders still ask for.
struct wishes {
  int base = 0;         // everything that no cell stands for
  int special[8] = {};  // gingerbread pieces by colour
  int anyspecial = 0;   // and of any colour
  int gold = 0;
  bool goldgoal = false, gingers = false, ice = false, iccr = false, jam = false, jelly = false, pumpkin = false;
};

// Splits the goals in two: those that cells on the board stand for only set a flag or a need, to
// be priced cell by cell, and the others add their remaining count to `base`.
wishes unfinished(const glogic& g) {
  wishes w;
  w.goldgoal = g.goal_gold >= 1;
  if (w.goldgoal) w.gold = g.goal_gold - g.goldgot;
  // This assigns, so it must come before the orders add to `base`.
  if (g.realghostmax() >= 1) w.base = g.realghostmax() - g.ghostsdone;
  w.pumpkin = g.realpumpmax() > 0;
  for (int row = 0; row < orderrows; ++row) {
    const undoable& order = g.orders[row];
    if (order.ogoal <= 0) continue;
    std::string_view kind = glogic::orderkinds[row];
    const int left = order.ogoal - order.ocount;
    bool coloured = kind[0] == 'e' && kind.size() == 3 && kind[1] >= 'a' && kind[1] <= 'h' && oneof(kind[2], "%&_@");
    bool anycolour = kind[0] == 'e' && kind.size() == 2 && oneof(kind[1], "%&_@");
    // Added before finished orders are skipped, so a surplus in one order offsets another of the
    // same colour. Later uses ignore needs below zero.
    if (coloured) w.special[kind[1] - 'a'] += left;
    if (anycolour) w.anyspecial += left;
    // Eggs and teddies need no flag, since wanted() counts their cells in any case.
    if (left <= 0 || kind == "eegg" || kind.substr(1, 3) == "ted") continue;
    if (coloured || anycolour)
      w.gingers = true;
    else if (kind == "eiccr")
      w.iccr = true;
    else if (kind == "eice")
      w.ice = true;
    else if (kind == "jam")
      w.jam = true;
    else if (kind.substr(0, 2) == "el")
      w.jelly = true;
    else
      w.base += left;
  }
  return w;
}

// How hard it is to reach each cell: blockers and covers count, smoothed twice over the neighbours.
void measurehardness(glogic& g) {
  for (int c = 0; c < g.ncells; ++c) {
    const cellrec& cell = g.crec[c];
    bool blocker = !cell.ic1 || cell.ic1 == '!' || cell.ic1 == 'g' || cell.ic1 == "golw"_ic || cell.ic1 == "golm"_ic;
    int h = blocker ? std::max(cell.cnt1, 0) + 2 : 1;
    if (cell.ic3 == '/' || cell.ic3 == 's' || cell.ic3 == "ice"_ic) h += std::max(cell.cnt3, 0) + 1;
    // Rises from 6 for a free cell towards 12: a blocker with count 3 has h = 5 and gets 12 - 12 /
    // 6 = 10.
    g.cscr[c].hard = 12 - 12 / (h + 1);
  }
  // Sums the four straight neighbours without dividing, so each pass makes the scale four times
  // larger. It writes to another field than it reads, or later cells would see values already
  // smoothed.
  auto smooth = [&](int cellscratch::*to, int cellscratch::*from, int outside) {
    for (int c = 0; c < g.ncells; ++c) {
      int sum = 0;
      for (int k = 0; k < 8; k += 2) sum += g.opn(c, k) < 0 ? outside : g.cscr[g.opn(c, k)].*from;
      g.cscr[c].*to = sum;
    }
  };
  smooth(&cellscratch::hard2, &cellscratch::hard, 12);
  // Beyond the edge counts as the hardest cell, now 4 * 12 = 48. Far from edges and blockers, 6
  // becomes 24 and then 96.
  smooth(&cellscratch::hard3, &cellscratch::hard2, 48);
}

// The cost of the way to the nearest exit, along the fall paths.
void measureexits(glogic& g) {
  g.makepop();
  g.exitlist.reset();
  for (int c = 0; c < g.ncells; ++c) {
    // 0 means not reached yet. Real costs cannot be 0, because hard3 is at least 96.
    g.cscr[c].cldist = g.clay[c].exit ? g.cscr[c].hard3 : 0;
    if (g.clay[c].exit) g.exitlist.push(c);
  }
  while (!g.exitlist.empty()) {
    int c = g.exitlist.takefirst(), distance = g.cscr[c].cldist + g.cscr[c].hard3;
    for (int i = 0; i < g.caux[c].nfeeders; ++i) {
      int f = g.feeder(c, i);
      // Only a cheaper way is stored and queued again, which is what ends the loop. With hard3 at
      // 96 everywhere, an exit has 96, its feeder 192 and the next one 288.
      if (g.cscr[f].cldist && g.cscr[f].cldist <= distance) continue;
      g.cscr[f].cldist = distance;
      g.exitlist.push(f);
    }
  }
}

void markteddies(glogic& g) {
  for (cellscratch& cell : g.cscr) cell.teddyarea = false;
  for (int c = 0; c < g.ncells; ++c) {
    if (!teddycode(g.crec[c].ic4)) continue;
    iccount size = g.crec[c].cnt4;
    // The size holds the offsets of the last column and row, so both ends are included: offsets 1
    // and 2 cover two columns and three rows.
    for (int y = 0; y <= yofc(size); ++y)
      for (int x = 0; x <= xofc(size); ++x)
        if (int part = g.cellat(g.xof(c) + x, g.yof(c) + y); part >= 0) g.cscr[part].teddyarea = true;
  }
}

bool wantsjam(const cellrec& cell) {
  return (cell.ic2 == "berr"_ic || !cell.ic2) && cell.ic4 != 'q' && cell.ic4 != 'r' && cell.ic4 != ':';
}

// Whether the cell holds something that the goals ask for. Special pieces and gold are ticked off one by one.
bool wanted(wishes& w, const cellrec& cell, bool teddyarea) {
  bool counts = cell.ic2 == "patb"_ic || teddyarea || cell.prop & bit::egg;
  if (w.gingers && cell.prop & bit::gingers) {
    char colour = first(cell.ic1);
    // The need for the piece's own colour is used up first, then the need for any colour. With one
    // 'a' piece asked for, a second one on the board counts towards `anyspecial`.
    int* need =
        colour >= 'a' && colour <= 'h' && w.special[colour - 'a'] > 0 ? &w.special[colour - 'a'] : &w.anyspecial;
    if (*need > 0) {
      --*need;
      counts = true;
    }
  }
  if (w.goldgoal && cell.ic1 == 'k') {
    --w.gold;
    counts = true;
  }
  return counts || (w.ice && cell.ic3 == "ice"_ic) || (w.jam && wantsjam(cell)) || (w.iccr && cell.ic1 == "iccr"_ic) ||
         (w.pumpkin && cell.ic1 == "pump"_ic) || (w.jelly && jellycode(cell.ic2));
}

// Prices every layer of a wanted cell, including those that no goal asks for, as hits left times
// the hardness around it. Gold pays for its way to the exit instead.
int costof(const wishes& w, const cellrec& cell, int hard, int exitcost) {
  int cost = 0;
  if (jellycode(cell.ic2) || cell.ic2 == "patb"_ic) cost += (hitcounterofc(cell.cnt2) + 1) * hard;
  if (w.jam && wantsjam(cell)) cost += hard;
  if (cell.ic3 == '/' || cell.ic3 == 's' || cell.ic3 == "ice"_ic) cost += (hitcounterofc(cell.cnt3) + 1) * hard;
  char colour = first(cell.ic1);
  bool special = shortcode(cell.ic1) && colour >= 'a' && colour <= 'h' && oneof(second(cell.ic1), "%&@_");
  if (cell.ic1 == 'k')
    cost += exitcost;
  else if (cell.ic1 == "pump"_ic)
    cost += cell.cnt1 & 1 ? 0 : hard;
  else if (special || cell.prop & bit::egg || cell.ic1 == '!' || cell.ic1 == 'g' || cell.ic1 == "golm"_ic ||
           cell.ic1 == "golw"_ic || cell.ic1 == "iccr"_ic)
    cost += (hitcounterofc(cell.cnt1) + 1) * hard;
  return cost;
}

}  // namespace

// Adds up the price of the wanted cells and of what is still missing from the board. The order of
// the steps matters: exits are measured with hard3, and wanted() needs the teddy marks.
int glogic::calcprogressleftint() {
  markteddies(*this);
  measurehardness(*this);
  measureexits(*this);
  wishes w = unfinished(*this);
  int hardest = 0, farthest = 0, costs = 0;
  // Cells that no goal wants are skipped below and must not keep the worth of an earlier call.
  for (cellscratch& cell : cscr) cell.worth = 0;
  // shuffleorder puts each cell in once, so no piece is ticked off twice.
  for (int c : uorder) {
    hardest = std::max(hardest, cscr[c].hard3);
    farthest = std::max(farthest, cscr[c].cldist);
    if (!wanted(w, crec[c], cscr[c].teddyarea)) continue;
    cscr[c].worth = costof(w, crec[c], cscr[c].hard3, cscr[c].cldist);
    costs += cscr[c].worth;
  }
  // wanted() has taken the gold on the board out of `w.gold` by now. Gold yet to appear has no
  // cell, so it is priced at the farthest way.
  int left = w.base + costs + w.gold * farthest;
  // Missing special pieces are priced at the hardest cell: two of them at 96 add 192.
  for (int need : w.special) left += std::max(need, 0) * hardest;
  return left + std::max(w.anyspecial, 0) * hardest;
}
