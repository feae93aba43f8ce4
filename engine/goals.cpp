/*
 * Keeps the counts of orders and gold and reports every change as a queued record of old count,
 * new count and goals. handleorder finds the row of a kind, adds the amount and reports through
 * handleordersend, while gold and score go through setprogress. Inside a simulation, when simdepth
 * is set, the counts still change but no records are made. Goals of -1 are filled in from the
 * board by the first count_stuff, so setordergoal has to run before it.
 */
#include "engine/glogic.h"

const char* const glogic::orderkinds[orderrows] = {
    "e?",    "ea",  "eb",  "ec",   "ed",    "ee",  "ef",    "ea@",   "eb@",   "ec@",   "ed@",   "ee@",   "ef@",
    "ea&",   "eb&", "ec&", "ed&",  "ee&",   "ef&", "ea%",   "eb%",   "ec%",   "ed%",   "ee%",   "ef%",   "ea_",
    "eb_",   "ec_", "ed_", "ee_",  "ef_",   "ea+", "eb+",   "ec+",   "ed+",   "ee+",   "ef+",   "ea/",   "eb/",
    "ec/",   "ed/", "ee/", "ef/",  "e-",    "e|",  "e/",    "e+",    "e^",    "e@",    "e%",    "e&",    "e_",
    "ca",    "cb",  "cc",  "cd",   "ce",    "cf",  "eo",    "co",    "r@",    "c@",    "e//",   "e/+",   "e++",
    "e^/",   "e^+", "e^^", "eegg", "emosh", "jam", "etedd", "etede", "etedc", "ftedd", "ftede", "ftedc", "eice",
    "eiccr", "el",  "elA", "elB",  "elC",   "elD", "elE",   "elF",   "ebee",  "egolm", "egolw", "ewall", "ewalm"};

namespace {

int rowof(std::string_view kind) {
  for (int row = 0; row < orderrows; ++row)
    if (glogic::orderkinds[row] == kind) return row;
  return -1;
}

}  // namespace

// Raises bosshits to at least boss[3] instead of adding to it, so repeated calls in one move do no
// harm. With movecur and lpu both 7, bhmn becomes 8.
void glogic::bossgothit() {
  bosshits = std::max(bosshits, boss[3]);
  int later = movecur == lpu;  // hits of a booster step count as one move later
  bhmn = movecur + later;
  bossbhit = bossb + later;
  bossfhit = bossf + later;
}

int glogic::handleorder(std::string_view kind, int amount, int cell, frag time, bool noscore, char mark, int* flags) {
  if (kind == "e/") ++usestriped;
  if (kind == "e+") ++usewrapped;
  if (kind == "eo") ++usemystery;

  int bonus = 0;
  if (kind == "k") {
    // Gold stops at its goal: with 8 of 10 and an amount of 5 it becomes 10, and a further call
    // returns 0 without a record or bonus.
    int now = std::min(goldgot + amount, goal_gold);
    if (now <= goldgot) return 0;
    setprogress("k", cell, goldgot, now, goal_gold, goal_gold, mark, time);
    goldgot = now;
    bonus = 1000;
  } else if (int row = rowof(kind); row >= 0) {
    undoable& order = orders[row];
    order.ocell = cell;
    order.oprev = order.ocount;
    order.ocount += amount;
    order.oprevgoal = order.ogoal;
    if (order.ogoal >= 1) {
      // Judged by the count before the amount was added, so the hit that completes an order still
      // pays: 9 of 10 plus 3 gives 12 and earns the bonus. Later hits count on but pay nothing.
      bool open = order.oprev < order.ogoal;
      if (open) {
        ++orderhits;
        bonus = 1000;
      }
      if (flags) *flags |= open ? 3 : 1;
      bossgothit();
    }
    handleordersend(row, time);
  }

  // With noscore the bonus is not earned here, yet the caller still gets it as the result.
  if (bonus && !noscore) {
    setprogress("s", cell, score, score + bonus, goal_score, goal_score, mark, time);
    earn(bonus);
  }
  return bonus;
}

void glogic::handleordersend(int row, frag time) {
  if (simdepth) return;
  const undoable& order = orders[row];
  int sprite = order.ocell >= 0 ? crec[order.ocell].sprite1 : 0;
  outputq record = makerecord(sprite, 80, 0, order.ocell, order.ocell, 'O', 0);
  record.semi = time;
  record.shorttext = orderkinds[row];
  record.pold = order.oprev;
  record.pnew = order.ocount;
  record.pgoal = order.oprevgoal;
  record.pgoal2 = order.ogoal;
  queue(std::move(record));
}

void glogic::setprogress(std::string_view kind, int cell, int old, int now, int goal, int goal2, char mark, frag time) {
  auto given = [](char letter) { return letter && letter != '.'; };
  // A missing mark falls back to the last one remembered, then to a random letter from a to f.
  // Remembering it in moveprog gives later calls without a mark the same letter, even when a
  // simulation sends no record.
  if (!given(mark)) mark = moveprog;
  if (!given(mark)) mark = char('a' + rng.peek() % 6);
  if (mark >= 'a' && mark <= 'h') moveprog = mark;
  if (simdepth) return;

  // Moves belong to no piece: what is told last holds, so the lines stay in the order of the counts.
  const bool moves = kind == "y";
  for (const outputq& told : outq)
    if (moves && told.seq == syncid && told.shorttext == kind) time = std::max(time, told.semi);
  outputq record = makerecord(cell >= 0 && !moves ? crec[cell].sprite1 : -1, 80, 0, cell, cell, 'O', 0);
  record.semi = time;
  record.shorttext = kind;
  if (kind == "s") record.shorttext += mark;
  record.pold = old;
  record.pnew = now;
  record.pgoal = goal;
  record.pgoal2 = goal2;
  queue(std::move(record));
}

void glogic::setordergoal(std::string_view kind, int goal) {
  int row = rowof(kind);
  if (row < 0) return;
  undoable& order = orders[row];
  order.oprevgoal = order.ogoal = goal;
  order.oauto = goal == -1;
  handleordersend(row, -256);
}

void glogic::setordermax(std::string_view kind, int max) {
  int row = rowof(kind);
  if (row < 0 || !orders[row].oauto) return;
  undoable& order = orders[row];
  // The record shows the goal going from -1 to the counted maximum. Only afterwards is oprevgoal
  // levelled, so that later records show no change of goal.
  order.oprevgoal = order.ogoal;
  order.ogoal = max;
  order.ocell = -1;
  handleordersend(row, 0);
  order.oprevgoal = max;
}

void glogic::count_stuff() {
  cntpieces = pumpson = totems = 0;
  int ice = 0, jelly = 0, ghosts = 0, pumps = 0;
  int jellyof[8] = {};
  for (const cellrec& cell : crec) {
    if (cell.ic1 >= 'a' && cell.ic1 <= 'h' && cell.cnt1) ++cntpieces;
    if (cell.ic1 == "tote"_ic || cell.ic1 == "totf"_ic) ++totems;
    if (cell.ic1 == "pump"_ic) {
      ++pumps;
      pumpson += cell.cnt1 & 1;
    }
    if (cell.ic1 == '#') ++ghosts;
    if (icecover(cell.ic3)) ++ice;
    if (jellycode(cell.ic2)) {
      ++jelly;
      // The colour letter picks the slot, so C counts in jellyof[2] and ends up as the goal of
      // "elC".
      if (char colour = second(cell.ic2)) ++jellyof[colour - 'A'];
    }
  }
  if (!ordersinit) {
    // The maxima come from the first count only, because later boards have already lost some of
    // their jelly and ice.
    ordersinit = 1;
    for (char colour = 'A'; colour <= 'F'; ++colour) setordermax(std::string{'e', 'l', colour}, jellyof[colour - 'A']);
    setordermax("el", jelly);
    setordermax("eice", ice);
    ghostsmade = ghosts;
  }
  if (!pumptotal) pumptotal = pumps;
}
