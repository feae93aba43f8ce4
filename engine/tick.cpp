// The engine has no clock: each request runs ticks until the board has made one visible step. A tick goes through the
// phases in a fixed order and ends with the first one that does something.
#include "engine/glogic.h"

namespace {

// Moves that a level has written down wait for a board at rest. Each is a step of its own, so that a refused one takes
// nothing but itself back.
void happen_xmove(glogic& g) {
  g.saveundoarea(1);
  g.movefrom = g.xmovefrom[0];
  g.moveto = g.xmoveto[0];
  for (int i = 0; i < 9; ++i) {
    g.xmovefrom[i] = g.xmovefrom[i + 1];
    g.xmoveto[i] = g.xmoveto[i + 1];
  }
}

void takeautomaticmove(glogic& g) {
  g.saveundoarea(1);
  g.movefrom = std::exchange(g.automovefrom, -1);
  g.moveto = std::exchange(g.automoveto, -1);
}

void happen_xtick(glogic& g) {
  g.undoafter = 0;
  g.seedfeed();
  g.spidertarget = -1;
  g.boardchanged = 0;
  g.happen_xsomething();
  g.boardchanged = 0;
  g.rng.seed(g.rngbase);
  g.seedfeed();
}

// A tick, with what the one before it did at hand and nothing left over for the next.
void happen_xiterator(glogic& g) {
  g.prevchanged = std::exchange(g.changed, 0);
  g.prevhappychanged = std::exchange(g.happychanged, 0);
  happen_xtick(g);
  g.actions.clear();
  g.possibilities.clear();
  g.rng.seed(g.rng.next());
}

// One tick, or two when the first finds the board at rest and a move waits; then everything queued leaves.
void happen_xluck(glogic& g) {
  g.rng.seed(g.rngbase);
  g.seedstep = g.rng.peek();
  happen_xiterator(g);
  if (!g.changed && !g.undoafter && (g.xmovefrom[0] >= 0 || g.automovefrom >= 0)) {
    g.processoutputq(false);  // what has been done belongs to the step before
    if (g.xmovefrom[0] >= 0)
      happen_xmove(g);
    else
      takeautomaticmove(g);
    g.dumpstatus("dumpstatus");
    g.dumpobj("dumpobj");
    happen_xiterator(g);
  }
  g.processoutputq(false);
}

void happen_usermove(glogic& g) {
  g.seedfeed();
  const int used = g.tool;
  const bool cutting = used == tool::scissor && !g.scissorcells.empty();
  if (g.movefrom < 0 && !cutting) return;
  g.domove(g.movefrom, g.moveto);
  g.movefrom = g.moveto = -1;
  if (used != tool::grapple2 && used != tool::paintbrush2) return;
  g.callbackf("at 0 0 0 use %s", tool::words[used]);
  ++g.mp;
  g.musttomake |= once::boss;
}

// True as soon as a phase has done something.
bool runphases(glogic& g) {
  auto acted = [&g](int result = 0) { return (g.changed += result) != 0; };
  auto bonus = [&] {
    while (g.gamestatus == 1) {
      g.happen_happyending();
      if (acted()) return true;
    }
    return false;
  };

  if (g.prevchanged == g.fallfirst) g.happen_fallrepeat();
  if (acted()) return true;
  if (g.prevchanged) g.happen_matchandfallrepeat(0);
  if (acted()) return true;
  if (g.prevhappychanged && bonus()) return true;

  g.happen_fallingcleanphilemon();
  happen_usermove(g);
  if (acted()) return true;
  if (g.shufflekind) g.happen_shuffle();
  if (acted()) return true;
  while (g.k3pc >= 0) {
    g.happen_k3i();
    if (acted()) return true;
  }
  g.happen_chocolate();
  if (acted()) return true;
  if (acted(g.happen_semit()) || acted(g.happen_spider()) || acted(g.happen_ice()) || acted(g.happen_boss()))
    return true;
  g.happen_meteors();
  if (acted() || acted(g.happen_fish())) return true;
  if (acted(g.happen_ginger(0)) || acted(g.happen_ginger(1)) || acted(g.happen_ginger2())) return true;
  if (acted(g.happen_ginger3()) || acted(g.happen_ginger4())) return true;
  g.happen_timebombs();
  if (acted()) return true;
  g.happen_hints(true);
  if (acted()) return true;
  if (g.shufflekind) {
    g.happen_shuffle();
    g.happen_hints(false);
    if (acted()) return true;
  }
  g.happen_last();
  return acted() || bonus();
}

}  // namespace

int glogic::happen(int kind) {
  beginstep(kind);
  if (autopilot != 2) return happen_rest();
  // Not every level ends: some have no limit of moves, and a board may come to rest without a move to make.
  constexpr int mostrequests = 2000, mostmoves = 100;
  int idle = 0;
  for (int requests = 0; requests < mostrequests && movecur < mostmoves && idle < 3 && happen_rest(); ++requests) {
    idle = happened ? 0 : idle + 1;
    callbackf("fyi didone movecur:%d", movecur);
  }
  return 0;
}

int glogic::happen_rest() {
  for (cellaux& cell : caux)
    if (int sprite = std::exchange(cell.awayid, 0)) callbackf("at 0 0 0 away %d", sprite);
  batchend = 0;
  callback("timesync");
  possmoves = 0;
  happen_xluck(*this);
  // "ready" is said at rest only: after a step of which nothing was seen the request goes on.
  constexpr int mostunseen = 10;
  for (int unseen = 0; happened && tbase < 1 && cbreadyt == -1 && !autopilot && unseen < mostunseen; ++unseen)
    happen_xluck(*this);

  if (gamestatus < 0 || gamestatus == 2) autopilot = 0;
  const bool busy = autopilot || happened;
  if (busy || !simdepth) {
    callbackf("cbreadyset %f %d", real(tbase), 0);
    if (tbase >= 1) cbreadyt = float(real(tbase));
  }
  if (!busy)
    for (cellrec& c : crec) c.hittime = c.hitdur = c.hitlast = c.hitend = 0;
  tbase = 0;
  if (undoafter && !simdepth) undostep(true);
  undoafter = 0;
  return busy;
}

void glogic::happen_xsomething() {
  if (evaluating && ++evalticks % 100 == 0) callbackf("z %d", evalticks);
  syncstart = syncid = 0;
  if (halted) return;
  batchend = 0;
  actionfloor = 0;
  if (!prevchanged && !prevhappychanged && movefrom < 0 && xmovefrom[0] >= 0) happen_xmove(*this);
  seedfeed();
  makeuorder();
  happened = runphases(*this);
  if (happened || simdepth) return;
  dumpstatus("dumpstatus");
  dumpobj("dumpobj");
}

// Before every move, and before steps that are none: `moves` is 1 or 0. `keep` leaves what is due once a move alone.
void glogic::userabouttomove(int moves, bool keep) {
  if (!simdepth) callback("clearhint");
  cleartemp();
  happen_syncreal(closedby::newmove);
  for (int cell = 0; cell < ncells; ++cell) {
    cscr[cell].fired = cscr[cell].chained = cscr[cell].skipn = false;
    crec[cell].totemflag = false;
  }
  moveprog = 0;
  fallpasses = cascade = m3count = 0;
  if (!simdepth && moves && !keep) callback("usermoved");

  const int before = movecur;
  ghosthits = icehits = bosshits = 0;
  endrecs = 0;
  movecur += moves;
  lpu = moves ? 0 : movecur;
  bossb += moves;
  bossf += moves;
  ++moveserial;
  blastprev = explodecount;
  droptut();
  if (!keep) {
    musttomake = 0xffff;
    k3pc = k3script.empty() ? -1 : 0;
    k3depth = k3moved = 0;
  }
  setprogress("y", -1, before, movecur, movemax, movemax, 0, 0);
}
