// The records that the engine keeps in order (ordered.h) or hands from one step to another.
#pragma once

#include <cstring>
#include <string>
#include <tuple>

#include "engine/codes.h"
#include "engine/ordered.h"

class glogic;

// One match search: reset it by making a new one.
struct matchinfo {
  enum shape { three = 0x4, four = 0x10, square = 0x40, ell = 0x100, tee = 0x400, five = 0x1000 };
  int flags = 0;                        // shapes found; make_possibilities adds the bits of special swaps
  int cells[5] = {-1, -1, -1, -1, -1};  // the last shape found
  int partner = -1;
  int prio = 0;            // goal points of the last shape
  int colorcount[8] = {};  // shapes found, by colour
};

// One legal swap: the piece in `from` moves to `to`. The best one comes last.
struct possibility {
  int evalkey = 0, shapekey = 0, priokey = 0;
  int from = -1, to = -1;
  matchinfo mfrom, mto;  // shapes that form at either cell
  bool earlier(const possibility& other) const {
    return std::tie(evalkey, shapekey, priokey) < std::tie(other.evalkey, other.shapekey, other.priokey);
  }
};

// What the legal swaps of a board would make.
struct countclass {
  int colormatches[8] = {};
  int maxgrav = 0;  // gravorder of both cells of the lowest swap
  int five = 0, four = 0, three = 0, tshape = 0, lshape = 0, square = 0;
};

// A scheduled ignition of one cell.
struct spark {
  frag key = 0;  // order; t when made
  int tie = 0;
  int cell = -1;
  frag t = 0;
  int src = -1;  // cell that caused the hit, -1 none
  hitkind_t kind = 0;
  frag dur = 0, xdur = 0;
  ic pendspecial = 0;
  int origin = -1;  // credited with the points
  // Sweeps remember the striped piece that they started from.
  frag linet = 0;
  char linecolor = 0;
  int linesprite = 0;
  bool earlier(const spark& other) const { return std::tie(key, tie) < std::tie(other.key, other.tie); }
};

// A board change that waits until all of its kind are found: the highest priority is performed first.
struct action {
  enum priority { chocolate = 119, honey = 120, match = 400 };
  int prio = 0;              // matches: `match` plus the rank of the shape
  uint32_t tie = 0;          // drawn when the action is made; the larger one goes first
  int cell = -1, from = -1;  // chocolate and honey spread into `cell`
  char shape = '?';          // matches: '3', '4', '5', 'S', 'L', 'T'
  bool cbomb = false;
  int mcells[5] = {-1, -1, -1, -1, -1};
  void perform(glogic& g) const;
  static void doit(glogic& g);  // performs what waits, highest priority first, and empties the list
  bool earlier(const action& other) const { return std::tie(prio, tie) > std::tie(other.prio, other.tie); }
};

// One visible effect on its way to the scene. glogic::makerecord makes it, glogic::queue numbers and queues it.
struct outputq {
  int id1 = 0, id2 = 0;  // sprites
  int seq = 0;           // step; makerecord takes syncid
  int order = 0;         // within the step
  frag semi = 0;         // start within the step
  frag time = 0;         // duration
  frag extra = 0;        // added to the written duration only
  int cell = -1, cell2 = -1, cell3 = -1;
  int8_t kind = 0;  // selects the event word
  char subkind = 0;
  int flags = 4;
  frag x = 0, y = 0;  // position of `cell`
  souvla path;
  std::string shorttext;  // new piece, name of an animation, kind of a progress record
  std::string text;       // old piece
  int sufnum = 0;
  std::string suftext;
  const char* sound = nullptr;
  const char* meta = nullptr;  // event word of an 'E' record
  int num1 = 0, num2 = 0;      // its numbers
  int pold = 0, pnew = 0, pgoal = 0, pgoal2 = 0;
  int serial = 0;
  bool earlier(const outputq& other) const {
    return std::tie(seq, order, id1, semi, time, pnew) <
           std::tie(other.seq, other.order, other.id1, other.semi, other.time, other.pnew);
  }
};

struct soundinfo {
  frag when = 0;
  const char* name = "";
  frag dur = 0, pansum = 0, ypansum = 0;
  bool quiet = false;  // merged into an earlier sound
  int count = 1;
  bool earlier(const soundinfo& other) const {
    return when != other.when ? when < other.when : std::strcmp(name, other.name) < 0;
  }
};

// One motion of one piece in a falling pass.
struct animation {
  int key = 0;  // sprite, or minus the fallo number of a piece that has none yet
  frag start = 0, end = 0;
  bool haspath = false;
  bool hasoffset = false;                                                 // `offs` is added to the path
  bool kill = false;                                                      // ends the piece's motions and writes nothing
  bool endin = false, endout = false, startout = false, startin = false;  // choose the marks of the output
  int serial = 0;
  int fromcell = -1, tocell = -1;
  int sync = 0;
  point frompt, topt;
  souvla path, offs;
  std::string text;
  void season(int step);  // the path starts from rest on the first cell of a fall, at full speed from the fourth on
  bool earlier(const animation& other) const {
    return std::tie(key, start, hasoffset, end, serial) <
           std::tie(other.key, other.start, other.hasoffset, other.end, other.serial);
  }
};

// A piece that entered the board in the present falling pass.
struct fallo {
  piece filled;  // what the refill made of it
  int sprite = 0;
  int entry = -1;  // cell through which it entered
  int same = -1;   // number of the record that stands for the same piece (portals give it a new one)
  int cell = -1;   // where it is now
  // Record k also names the k-th placeholder on the board at the end of the pass.
  int placeholder = -1, placeholdercell = -1;
};

// One statement of the turn script; links are indexes into the script, -1 none.
struct k3in {
  std::string text;
  int next = -1, child = -1;
  int jump = -1;                  // the statement that follows in a walk through all of them, children first
  int then = -1, otherwise = -1;  // branches of an "if", whose condition is the child
};
