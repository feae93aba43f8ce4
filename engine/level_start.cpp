/*
 * Takes a level from its layout to the point where play begins. `initdone` tidies the layout,
 * clears the counters, settles the board and reports the goals to the scene. `initgo` then opens
 * play, once for each `initdone`, which sets `gocount` back to 0. `initgoreal` goes through
 * `initgo` and also tells the scene about blocked cells and readiness.
 */
#include "engine/glogic.h"

namespace {

void clearcounters(glogic& g) {
  for (undoable& order : g.orders) {
    order.ocount = order.oprev = 0;
    order.ocell = -1;
  }
  g.gamestatus = g.lastgamestatus = g.happyending = g.timesup = 0;
  g.score = g.movehapp = g.movecur = 0;
  g.mp = g.lpu = g.bossb = g.bossf = g.bossbhit = g.bossfhit = g.bossbthrew = g.bossfthrew = g.bhmn = g.threw = 0;
  g.goldgot = g.cntpieces = g.pumpson = g.totems = g.pumptotal = g.ghostsmade = g.ghostsdone = 0;
  for (int& got : g.colorgot) got = 0;
  g.orderhits = g.bombsout = g.endrecs = 0;
  g.match3 = g.match4 = g.match5 = g.matchL = g.matchT = g.matchS = 0;
  g.usestriped = g.usewrapped = g.usemystery = g.diagonal = 0;

  g.cascade = g.m3count = g.water = 0;
  g.fallstamp = 1;
  g.shufflekind = 0;
  // Cell 0 is a real cell, so -1 stands for no swap.
  g.swapa = g.swapb = -1;
  g.moveserial = g.explodecount = g.blastprev = g.fallpasses = g.psaricount = 0;
  g.moveprog = 0;
  g.ghosthits = g.icehits = g.bosshits = 0;
}

// Tells the scene the goals that the level starts with.
void sendgoals(glogic& g) {
  // `now` goes out twice, as the amount before and after, because nothing has been gained yet.
  auto send = [&](const char* kind, int now, int oldgoal, int goal) {
    g.callbackf("at 0 0 0 progress 0 0 0 %s %d %d %d %d", kind, now, now, oldgoal, goal);
  };
  send("s", 0, g.goal_score, g.goal_score);
  send("k", 0, g.goal_gold, g.goal_gold);
  send("p", g.pumpson, g.realpumpmax(), g.realpumpmax());
  send("g", g.ghostsdone, g.realghostmax(), g.realghostmax());
  for (int row = 0; row < orderrows; ++row)
    send(glogic::orderkinds[row], 0, g.orders[row].oprevgoal, g.orders[row].ogoal);
  send("y", 0, g.movemax, g.movemax);
}

}  // namespace

void glogic::initdone() {
  putmode = nophilemon;
  gocount = gostarted = 0;
  seedstep = 0;
  // Three compare steps put the stars in rising order: 3, 2, 1 becomes 2, 3, 1, then 2, 1, 3, then
  // 1, 2, 3.
  if (star1 > star2) std::swap(star1, star2);
  if (star2 > star3) std::swap(star2, star3);
  if (star1 > star2) std::swap(star1, star2);
  k3game2 = k3game == 2;
  for (cellrec& cell : crec) cell.lookahead = {};
  katharizo();
  clearcounters(*this);
  initreset();
  if (!nofix) stabilize();
  fixboosters();
  makepropreal();
  summon_philemon();
  makepropreal();

  generatesprites();
  pastourmassprites();
  callbackf("zoom 0 0 %d %d", boardw, boardh);
  findteddybears();
  save_evaluate();
  count_stuff();
  sendgoals(*this);

  // The program for after a move is parsed at the first start only; later starts go on with it.
  if (++initdones == 1)
    parsek3imain(aftermove.empty() ? "{conv(0);react();conv(1);react();whirl();react();react();}" : aftermove);
  if (nophilemon) initgo();
}

int glogic::initgo() {
  // A repeated call stops here until `initdone` has reset the count.
  if (gocount++) return 0;
  letsplayed = false;
  katharizo();
  abovetarget = belowtarget = 0;
  matrpending = 1;
  pumpkinfull = 0;
  tbase = 0;
  automovefrom = automoveto = -1;
  if (testswapa >= 0) {
    xmovefrom[0] = testswapa;
    xmoveto[0] = testswapb;
    // The -1 pair ends the list after the single test swap.
    xmovefrom[1] = xmoveto[1] = -1;
  }
  changed = fallfirst;
  const int result = nophilemon ? happen_rest() : 0;
  putmode = 0;
  return result;
}

void glogic::initgoreal() {
  initgo();
  gostarted = 1;
  dotutblock();
  cbreadyt = 0;
  callbackf("cbready %f", 0.0);
  // The scene may have run a command while it handled the line.
  sendready();
}

void glogic::dotutblock() {
  bool blocked = false;
  for (const cellaux& cell : caux) blocked |= cell.tutblock;
  if (!blocked) {
    callback("tutbnone");
    return;
  }
  callback("tutbbegin");
  // The lines name the free cells, not the blocked ones.
  for (int c = 0; c < ncells; ++c)
    if (!caux[c].tutblock) callbackf("tutbno %d %d", xof(c), yof(c));
  callback("tutbend");
}
