// The state head: goals, counters and settings of the level in play. Plain words, copied as a block:
// undo records keep `undostate`, snapshots all of `gstate`.
#pragma once

#include "engine/codes.h"

// One kind of thing to remove, collect or make. glogic::orderkinds names the rows.
struct undoable {
  int ocount = 0, oprev = 0;       // hits so far, and before the last one
  int ogoal = -1, oprevgoal = -1;  // -1 no goal
  int ocell = -1;                  // of the last hit
  bool oauto = false;              // the goal is what the board holds at level start
  int onboard = 0;                 // special pieces on the board that count for it (refill)
};
constexpr int orderrows = 91;

struct undostate {
  undoable orders[orderrows];
  int goal_score = 0, goal_jelly = 0, goal_gold = 0, goal_ghost = 0, goal_pumpkin = 0;  // -1: all on the board
  int colorgoal[6] = {}, colorgot[6] = {};  // pieces "a" to "f" to match, 0 no goal, and those matched
  int snailgold = 0;                        // only told in the export
  int star1 = 0, star2 = 0, star3 = 0;
  int noobjective = 0;  // play on to the last move when all goals are met
  int movemax = 0, movehapp = 0, movecur = 0;
  int revived = 0, revivecount = 0;
  int emtdevmode = 0, emtoffset = 0, emtbegin = 0, emtflags = 0, emtmoveadd = 0, emtfunnelstart = 0, emtfunnelend = 0;

  int score = 0;
  int gamestatus = 0;      // 0 playing, 1 won, 2 won and bonus over, below 0 lost: minus the bits of `loss::`
  int lastgamestatus = 0;  // last one reported
  int happyending = 0, timesup = 0;
  int fallseq = 0;  // falling passes that moved something; feeds the generator

  // Moves and booster steps, as the boss counts them. `mp` counts the tools used.
  int mp = 0, lpu = 0, bossb = 0, bossf = 0, bossbhit = 0, bossfhit = 0, bossbthrew = 0, bossfthrew = 0;
  int bhmn = 0, threw = 0;

  int boost_meteor[2] = {0, 1};  // meteors still to fall, and how many in one move

  // Goal progress and statistics.
  int goldgot = 0, cntpieces = 0, pumpson = 0, totems = 0, pumptotal = 0, ghostsmade = 0, ghostsdone = 0;
  int pumpkinfull = 0;  // all pumpkins were lit at once and take no more hits
  int ordersinit = 0, orderhits = 0, available = 0, bombsout = 0;
  int match3 = 0, match4 = 0, match5 = 0, matchL = 0, matchT = 0, matchS = 0;
  int usestriped = 0, usewrapped = 0, usemystery = 0, diagonal = 0;

  void lose(int reason) { gamestatus = -(-gamestatus | reason); }  // a win stays one
};

struct gstate : undostate {
  int endrecs = 0;  // end-of-move records since the move began
  int luck = 0, msepr = 1, diagplay = 1;
  uint32_t seedstep = 0;
  int goldmax = 0, goldmin = 0;
  int icegrow[4] = {0, 1, 0, -1};
  int snail[6][2] = {};
  int snailtypes[3] = {1, 0, 0};
  int gostarted = 0, quadfish = 0;
  int spider[2] = {};
  int boss[5] = {0, 0, 0, 1, 1};
  int water = 0;

  // What the phases of this tick have done, added up. Anything but 0 ends the tick. The next one finds the number in
  // `prevchanged` and begins with the matches and falls that follow; if it is `fallfirst`, a fall comes before them.
  int changed = 0, prevchanged = 0;
  static constexpr int fallfirst = 2;          // set at level start; a phase that did two things leaves the same
  int happychanged = 0, prevhappychanged = 0;  // the same for the bonus of a won level
  int boardchanged = 0;                        // set when the board changes, cleared by whoever waits for that
  int undoafter = 0;                           // take the move back when the request ends
  int syncid = 0, syncstart = 0;               // step number of the output, and the one the step budget counts from
  int actionfloor = 0;
  int spidertarget = -1;

  // Since the move began.
  uint16_t musttomake = 0;  // bits of `once::`
  int moveserial = 0;       // moves and move-like steps of the level
  int ghosthits = 0, icehits = 0, bosshits = 0;
  char moveprog = 0;  // colour mark of the last score record
  int m3count = 0;    // matches of three
  int cascade = 0;    // match scans from the first of them on; chooses the chime
  int fallpasses = 0, explodecount = 0, blastprev = 0, psaricount = 0;
  int swapa = -1, swapb = -1;  // cells of the move being executed
  int fallstamp = 1;

  // Refill.
  int matrpending = 0;  // the first fall of the level is still to come
  int emtleft0 = 0;     // progress left when no move had been made
  int abovetarget = 0, belowtarget = 0;

  // Turn script: indexes into k3script, -1 none.
  int k3pc = -1, k3depth = 0, k3moved = 0;
  int16_t k3stack[256] = {};

  // Pending moves and tools.
  int movefrom = -1, moveto = -1, automovefrom = -1, automoveto = -1;
  int xmovefrom[10], xmoveto[10];  // up to nine, ended by -1
  int testswapa = -1, testswapb = -1;
  int tool = 0, shufflekind = 0;

  gstate() {
    for (int i = 0; i < 10; ++i) xmovefrom[i] = xmoveto[i] = -1;
  }
  // Whether a phase that works once a move has yet to do so; it is its turn now.
  bool due(uint16_t phase) {
    const bool waits = musttomake & phase;
    musttomake &= uint16_t(~phase);
    return waits;
  }
  void ginit() { *this = gstate(); }  // level start
};

// Phases that work once a move: their bits of `musttomake`.
namespace once {
constexpr uint16_t ginger = 0x1, ginger2 = 0x2, ginger3 = 0x4, ginger4 = 0x8, spider = 0x10, chocolate = 0x20,
                   semit = 0x100, fish = 0x200, meteors = 0x400, boss = 0x1000, ice = 0x2000, timebombs = 0x4000;
}
