// What the engine knows about a cell, by how long it lasts:
//   celllayout   laid down by the level lines; play never changes it
//   cellrec      the board in play; undo records and snapshots copy it
//   cellaux      marks that last from step to step; snapshots copy it, undo does not
//   cellscratch, cellmasks, cellpassages  work words that one operation fills and reads; never copied
// A cell is an index, x + y * boardw, -1 for none. Directions: 0 right, 1 up-right, 2 up, 3 up-left, 4 left,
// 5 down-left, 6 down, 7 down-right; up is toward row 0.
#pragma once

#include "engine/codes.h"

enum side : uint8_t { topside, rightside, bottomside, leftside, entryslot, exitslot, tileslot, omarkslot, beltslot };

// The side slot of a cell toward direction 0, 2, 4 or 6. A portal is entered at the opposite side, sideof((k + 4) % 8).
constexpr int sideof(int k) { return (5 - k / 2) % 4; }

// `retsina` slots of a cell: sprites at its sides (portal ends) and on its ground.
constexpr int retsinas = 10;

struct celllayout {
  ic dic1 = 0, dic2 = 0, dic3 = 0, dic4 = 0, dic5 = 0;  // the defined pieces
  iccount dcnt1 = 0, dcnt2 = 0, dcnt3 = 0, dcnt4 = 0, dcnt5 = 0;
  uint8_t x = 0, y = 0;
  uint8_t walls = 0;      // 1 along the top side, 2 along the left side, 4 at the top left corner
  uint8_t falldir = 6;    // direction in which pieces fall
  uint8_t gravity = 0;    // the side they come from: 0 top, 1 right, 2 bottom, 3 left
  int8_t conveyor = -1;   // direction of belt 0, -1 none
  int8_t conveyor2 = -1;  // direction of belt 1
  bool entry = false;     // new pieces enter here
  bool exit = false;      // pieces standing here are collected
  bool omark = false;     // snail emitter place
  bool percentmark = false;
  int16_t nbr[8];      // grid neighbours, -1 beyond the edge
  int16_t lnk[8];      // passable neighbours: walls cut, portals followed
  int16_t opn[8];      // grid neighbours whose link no wall cuts
  int16_t lnkover[8];  // portals: replaces lnk, -1 none
  uint32_t areacode = 0;
  int decosprite[4] = {};
  int retsprite[retsinas] = {};
  celllayout() {
    for (int k = 0; k < 8; ++k) nbr[k] = lnk[k] = opn[k] = lnkover[k] = -1;
  }
};

// Where the colours of the pieces that enter through a cell come from.
struct colourpool {
  int number[15] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14};  // the first one is drawn from
  int next = 15;                                                        // replaces the first after each kept piece
};

struct cellrec {
  uint32_t prop = 0;  // bits of `bit::`, always icprop(ic1, ic3, ic4, cnt1)
  ic ic1 = 0, ic2 = 0, ic3 = 0, ic4 = 0, ic5 = 0;
  iccount cnt1 = 0, cnt2 = 0, cnt3 = 0, cnt4 = 0, cnt5 = 0;
  int sprite1 = 0, sprite2 = 0, sprite3 = 0, sprite4 = 0, sprite5 = 0;
  uint32_t cellrnd = 0;    // colours the random piece of the cell
  ic pendspecial = 0;      // special piece to create here: a mark ('|', '-', '+', '^', 'o') or a whole code
  int16_t linkcell = -1;   // top left cell of the piece made of "L" and "M" parts
  int16_t gravorder = 0;   // steps along the fall paths from the top
  uint8_t pflags = 0;      // travels with the piece
  uint8_t toolmark = 0;    // what struck the cell and chooses the line of the removal: `meteormark`
  bool totemflag = false;  // a totem here has reacted in this move
  bool matched = false;    // claimed by a match or a hit since the last match scan
  bool exploded = false;   // a spark resolved here and the piece has not left
  bool cbfired = false;    // the colour bomb here has fired
  int hits = 0;            // ignitions since the last match scan

  // Points that wait here until they are booked into the score. `cellidx` names the cell whose buffer takes them.
  int16_t cellidx = 0;
  char bookmark = 0;  // colour letter of the first points
  char l1atinit = 0;  // first letter of ic1 when the buffers were reset
  int bookpts = 0;
  frag booktime = 0;

  frag hittime = 0, hitdur = 0, hitparam = 0;  // start and the two durations of the current explosion
  frag hitlast = 0, hitend = 0;                // busy window; while a piece falls, the window of its motion

  uint8_t cornerkind[4] = {};  // corner tiles: top left, top right, bottom left, bottom right
  int cornersprite[4] = {};
  colourpool lookahead;
};

inline bool canfall(const cellrec& cell) { return (cell.prop & (bit::falls | bit::held)) == bit::falls; }

// A bee takes every hit and stays, so nothing under one may go off by itself: it would never stop.
inline bool underbee(const cellrec& cell) { return cell.ic3 == "bee"_ic || cell.ic3 == "bef"_ic; }

struct cellaux {
  int touchsync = 0;     // syncid of the last motion from or into the cell
  int awayid = 0;        // sprite whose removal the next request announces, 0 none
  int16_t hitfrom = -1;  // cell that hit this one, -1 itself
  hitkind_t hitkind = 0;
  uint8_t swapdirs = 0;   // bit k: the swap along lnk[k] is legal
  bool tutblock = false;  // under the tutorial overlay

  // Directions and destinations of a fall: straight, first and second diagonal.
  uint8_t fdir[3] = {6, 7, 5};
  int16_t fdest[3] = {-1, -1, -1};
  // The cells whose destinations include this one: glogic::feeder(cell, i), i < nfeeders. All lists share the
  // `feederpool` words of the whole board, three a cell.
  int16_t nfeeders = 0, firstfeeder = 0;
  int16_t feederpool[3] = {-1, -1, -1};
};

// Filled by makecnt and makeparfut (board_analysis.cpp); apart from the rest because it is read so often.
struct cellmasks {
  uint16_t pairflags = 0;
  uint8_t runright = 0, runleft = 0, rundown = 0, runup = 0;  // like pieces that follow in that direction
  uint8_t arrivemask = 0, pairleave = 0, wantmask = 0, leavemask = 0, livemask = 0;
  uint8_t nbrcolors[10] = {};
  bool plainmark = false;
};

// What a retsina slot of a cell will do: planned by the falling pass, queued one step later.
struct passage {
  int sync = -1, latch = -1;  // -1 nothing planned
  frag start = 0, plan = 0, end = 0;

  // The latch and the start stay, so that pieces which follow one another make one long passage.
  void expect(int step, frag from, frag until) {
    sync = step;
    plan = from;
    end = until;
  }
};
struct cellpassages {
  passage slot[retsinas];
};

struct cellscratch {
  // Groups of cells (background.cpp): -1 none.
  int teddyanchor = -1, teddynext = -1;  // teddy covering the cell, next cell of it
  int anchor = -1, nextpart = -1;        // the same for big cookies

  // Ignition and explosion.
  bool fired = false;     // the special piece here has gone off and is not fired again
  bool justmade = false;  // a special was created here in this ignition pass
  bool wraphit = false;   // hit by the current wrapped blast
  bool kicked = false;
  bool chained = false;              // reached by a chained hit since the move or match scan began
  bool skipn = false;                // started a chain
  int ignitecell = 0;                // credited with the colour points of the cell's last spark
  const char* smashname = nullptr;   // names what destroys the piece: sound of its removal
  const char* matchsound = nullptr;  // sound queued at the end of the hit
  frag cbdist = 0;

  // Shuffle.
  int home = 0;  // cell in which the piece stood when the shuffle began
  bool swapped = false, movable = false;

  // Board analysis.
  uint8_t snailnear = 0, magnetnear = 0;
  bool philfall = false;
  uint8_t philhold = 0;

  // Distance maps.
  int eesrc = -1, eedist = 0;    // makeepop, makeeepop: fill path
  int magdist = 0, magsrc = -1;  // spreadmagnetism
  int exitdist = 0, goldpass = 0;
  bool inblast = false, nopass = false, fedstraight = false, feddiag = false;

  // Goal progress and refill.
  int worth = 0;  // cost of the cell's goal content
  int cldist = 0, hard = 0, hard2 = 0, hard3 = 0;
  bool teddyarea = false, giftok = false;
  piece fill;                  // best fill found so far
  colourpool amore, amoresel;  // backups of `lookahead`

  // One falling pass.
  int fallonum = 0;  // number of the placeholder in the cell, 0 none
  int actstamp = 0;
  int arrsync = -1;                               // syncid of the last arrival
  int fallsteps = 0;                              // cells the piece has fallen
  frag lastdur = 0;                               // duration of the last motion
  int chainhead = 0, chainlen = 0, chainlim = 0;  // finds pieces that circle through portals
  bool diagflip = false, vacated = false;
  int16_t camefrom = -1;  // cell that the last piece came from
  // The straight way of pieces from an entry: that cell (-1 none), this cell's place on the way, counted from 1, and
  // the syncid of the first entry. The entry keeps in `chainmax` how far the way leads.
  int16_t chainroot = -1, chainpos = 0, chainmax = 0;
  int chainsync = 0;

  // Mechanisms and creatures.
  bool turned = false, whirldone = false, semitmark = false, webmark = false;
};

// The layers of a cell as a table, for code that treats them alike.
struct layerwords {
  ic cellrec::*code;
  iccount cellrec::*count;
  int cellrec::*sprite;
  ic celllayout::*defined;
  iccount celllayout::*definedcount;
};
inline constexpr layerwords layers[5] = {
    {&cellrec::ic1, &cellrec::cnt1, &cellrec::sprite1, &celllayout::dic1, &celllayout::dcnt1},
    {&cellrec::ic2, &cellrec::cnt2, &cellrec::sprite2, &celllayout::dic2, &celllayout::dcnt2},
    {&cellrec::ic3, &cellrec::cnt3, &cellrec::sprite3, &celllayout::dic3, &celllayout::dcnt3},
    {&cellrec::ic4, &cellrec::cnt4, &cellrec::sprite4, &celllayout::dic4, &celllayout::dcnt4},
    {&cellrec::ic5, &cellrec::cnt5, &cellrec::sprite5, &celllayout::dic5, &celllayout::dcnt5},
};
