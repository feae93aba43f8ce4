// One falling pass: pieces drop and slide until the board rests, new ones enter as placeholders, pieces on exits are
// collected; then the refill decides what the placeholders are.
#include "engine/glogic.h"

// While nonzero, a chain of falling pieces breaks where the fall direction turns; extendchain
// reads it.
int ytro = 1;

namespace {

// An empty cell still refuses pieces when it holds ':' or has ice on top.
bool canreceive(const cellrec& cell) { return cell.prop & bit::empty && cell.ic4 != ':' && !icecover(cell.ic3); }

point towards(int k) { return {dx[k] * 256, dy[k] * 256}; }

const char* landingsound(ic below) {
  switch (below) {
    case '!':
      return "hitw";
    case 'g':
      return "hitgg";
    case 'k':
      return "hitmw";
    case "golw"_ic:
      return "hitgw";
    case "golm"_ic:
      return "hitgmw";
  }
  return "hitg";
}

// Works in waves: run seeds both queues, visit lets cells act, and the cells reached by a move
// become the seeds of the next wave. Times, numbers and chains are kept in the engine's cell
// records, so prepare must reset them before the first wave.
struct fallingpass {
  glogic& g;
  int moving = 0;  // cells that a piece left and none has refilled
  bool acted = false;
  frag wavedur = 0;

  bool run();

 private:
  void prepare();
  std::vector<int> firstseeds();
  void choosespidertarget();
  void visit(int c, bool diagonal);
  void enter(int c);
  void move(int c, int to, int k);
  void throughportal(int from, int to, frag start);
  bool collects(int c) const;
  void collect(int c);
  void xmovecellto(int from, int to, bool portal, frag dur, int step);
  void land(int from, int to, bool portal, frag end, point way);
  void animate(int sprite, int from, int to, point start, point end, frag s, frag e, int step);
  void passthrough(int from, int to, point start, point end, frag s, frag e, int step);
  void extendchain(int from, int to, bool portal);
  void watchcircle(int from, int to, frag end);
  int newnumber(int entry);

  void both(int c) {
    g.fallstraight.push(c);
    g.falldiag.push(c);
  }
  void refilled(int c) {
    // Cells that were empty before the pass never raised the count, so filling them must not lower
    // it. Every change of `moving` is tied to this flag.
    if (!g.cscr[c].vacated) return;
    g.cscr[c].vacated = false;
    --moving;
  }
  void leave(int c) {
    g.cscr[c].vacated = true;
    ++moving;
    acted = true;
  }
};

void fallingpass::prepare() {
  g.seedfeed();
  for (int c = 0; c < g.ncells; ++c) {
    cellrec& cell = g.crec[c];
    cellscratch& work = g.cscr[c];
    // Moves the hit time to the end of the hit and clears the duration, so that a second pass does
    // not add it again.
    cell.hittime += std::exchange(cell.hitdur, 0);
    g.caux[c].touchsync = 0;
    g.cpas[c] = {};
    work.fallonum = work.fallsteps = work.lastdur = 0;
    work.arrsync = -1;
    work.diagflip = work.vacated = false;
    work.camefrom = work.chainroot = -1;
    work.chainsync = work.chainpos = work.chainmax = 0;
    work.chainhead = c;
    work.chainlen = 0;
    work.chainlim = 1;
    // Set to the current stamp, which is raised at the end of prepare and at each wave, so no cell
    // starts out as having acted.
    work.actstamp = g.fallstamp;
  }
  g.fallsync0 = g.syncid;
  g.fallstraight.reset();
  g.falldiag.reset();
  g.fallnext.reset();
  // Record 0 only fills the place, so numbers start at 1. Placeholders use the negated number as
  // their sprite, and 0 already means no sprite.
  g.fallos.assign(1, {});
  g.shuffleorder(g.fallorder);
  choosespidertarget();
  g.popdirty = 1;
  g.makepop();
  g.handleretsinas();
  ++g.fallstamp;
}

void fallingpass::choosespidertarget() {
  int best = 0;
  for (int c : g.fallorder) {
    if (!g.preyat(c)) continue;
    int rank = oneof(second(g.crec[c].ic1), "-|+") ? 2 : 1;
    // Striped and wrapped prey outranks the rest. Among equals the first in the shuffled order
    // stays.
    if (rank <= best) continue;
    best = rank;
    g.spidertarget = c;
  }
}

// All cells, the odd ones in front: work is taken from the back.
std::vector<int> fallingpass::firstseeds() {
  std::vector<int> seeds;
  for (int c = 0; c < g.ncells; ++c)
    if (g.crec[c].ic4 != ':') seeds.push_back(c);
  // Swaps from both ends: cells 0, 1, 2, 3 become 3, 1, 2, 0, so cell 0 is the first one taken.
  // The order within each half is not kept, but it is the same on every run.
  for (size_t front = 0, back = seeds.size(); front < back;) {
    if (seeds[front] % 2)
      ++front;
    else if (seeds[back - 1] % 2 == 0)
      --back;
    else
      std::swap(seeds[front], seeds[back - 1]);
  }
  return seeds;
}

// False when the fall does not end; the engine has halted then.
bool fallingpass::run() {
  prepare();
  bool begun = false;
  for (std::vector<int> seeds = firstseeds();; seeds = g.fallnext.takeall()) {
    // Every wave but the first closes the step before it and opens a new sync number. An empty
    // list of seeds opens none, as run ends below.
    if (!seeds.empty() && std::exchange(begun, true)) {
      g.handleretsinas();
      ++g.syncid;
    }
    for (int c : seeds) both(c);
    ++g.fallstamp;
    if (moving) ++g.popdirty;
    g.makepop();
    wavedur = glogic::durfromstraight(g.syncid - g.fallsync0);
    if (seeds.empty()) break;

    // Straight falls go before all slides.
    while (!g.fallstraight.empty() || !g.falldiag.empty()) {
      // Asked again for each cell, so a straight fall made possible by a slide goes before the
      // next slide.
      bool diagonal = g.fallstraight.empty();
      visit(diagonal ? g.falldiag.pop() : g.fallstraight.pop(), diagonal);
    }
    // A board of 64 cells may take 1024 steps; beyond that the pieces are taken to be running
    // without end and the engine halts.
    if (int steps = g.syncid - g.fallsync0; steps > 16 * g.ncells) {
      g.maydayf(compose("fallsteps %d", steps));
      return false;
    }
  }
  g.handleretsinas();
  ++g.syncid;
  return true;
}

void fallingpass::visit(int c, bool diagonal) {
  const cellrec& cell = g.crec[c];
  // A cell acts once in a wave. Without this stamp a piece could fall several cells in one step.
  if (g.cscr[c].actstamp == g.fallstamp) return;
  if (g.clay[c].entry && canreceive(cell)) return enter(c);
  if (!canfall(cell)) return;

  const cellaux& aux = g.caux[c];
  int below = aux.fdest[0];
  bool waits = false;
  // If the piece below can still fall into a bare empty cell, this one waits for it and does not
  // slide past.
  if (below >= 0 && canfall(g.crec[below]))
    for (int next : g.caux[below].fdest) waits |= next >= 0 && g.crec[next].prop == bit::empty;
  if (!waits) {
    // The first diagonal that is free; the next piece then tries the other one first.
    int firstslide = g.cscr[c].diagflip ? 2 : 1;
    // Slot 0 is straight down, 1 and 2 are the diagonals. After a slide through slot 1 the flip
    // makes the next piece try slot 2 first, so the two sides take turns.
    for (int slot : {diagonal ? firstslide : 0, diagonal ? 3 - firstslide : 0})
      if (int to = aux.fdest[slot]; to >= 0 && canreceive(g.crec[to])) {
        if (diagonal) g.cscr[c].diagflip = slot == 1;
        return move(c, to, aux.fdir[slot]);
      }
  }
  // Reached only when the piece could not move, so an exit takes pieces that have come to rest for
  // this wave.
  if (collects(c)) collect(c);
}

void fallingpass::move(int c, int to, int k) {
  int step = g.cscr[c].fallsteps + 1;
  bool portal = g.clay[c].lnkover[k] >= 0;
  xmovecellto(c, to, portal, glogic::durfromstraight(step), step);
  g.cscr[to].fallsteps = step;
  // xmovecellto has just written the arrival time and the real duration; their difference is the
  // moment the motion starts.
  if (portal) throughportal(c, to, g.crec[to].hitend - g.cscr[c].lastdur);

  leave(c);
  refilled(to);
  if (int feeders = g.caux[c].nfeeders)
    for (int i = 0; i < feeders; ++i) {
      // The starting feeder shifts with each step: with 3 feeders, step 4 begins at number 1. No
      // side is favoured for the whole pass.
      int f = g.feeder(c, (g.syncid - g.fallsync0 + i) % feeders);
      if (g.cscr[f].actstamp != g.fallstamp) both(f);
    }
  if (g.clay[c].entry) both(c);
  g.fallnext.push(to);
  // The piece has made its step for this wave. The cell it left is not stamped and can be refilled
  // at once.
  g.cscr[to].actstamp = g.fallstamp;
}

void fallingpass::throughportal(int from, int to, frag start) {
  g.queuesound("tpd", start, to);
  g.queuesound("tpa", start, from);
  int way = -1;
  for (int k = 0; k < 8; ++k)
    if (g.clay[from].lnkover[k] == to) way = k;
  // Odd directions are diagonals and open no passage. Otherwise the far side uses the opposite
  // direction, so 6 here is 2 there.
  if (way < 0 || way % 2) return;
  for (passage* side : {&g.cpas[from].slot[sideof(way)], &g.cpas[to].slot[sideof((way + 4) % 8)]})
    side->expect(g.syncid, start, g.crec[to].hitend);
}

int fallingpass::newnumber(int entry) {
  fallo record;
  // A new number is its own root in `same`. Growing the list can move the records, so hold indexes
  // across this call and not references.
  record.entry = record.cell = entry;
  record.same = int(g.fallos.size());
  g.growFallos(record.same + 1);
  g.fallos.push_back(record);
  return record.same;
}

void fallingpass::enter(int c) {
  cellrec& cell = g.crec[c];
  cellscratch& work = g.cscr[c];
  int n = newnumber(c);
  cell.ic1 = hidden::placeholder;
  cell.cnt1 = n;
  cell.sprite1 = -n;
  work.fallonum = n;
  g.makeprop(c);
  refilled(c);
  if (!work.chainpos) {
    work.chainroot = int16_t(c);
    work.chainsync = g.syncid;
    work.chainpos = 1;
  }

  // A piece entering in a later wave gets the step of that wave, so it comes in at the pace of the
  // pieces already falling.
  int step = g.syncid + 1 - g.fallsync0;
  frag dur = std::max(work.lastdur, glogic::durfromstraight(step));
  work.actstamp = g.fallstamp;
  // Arrival is set subdelay after the last motion here ends: with 300, a delay of 20 and a
  // duration of 100, the start is 220 and the arrival 320. It never starts before hitlast or zero.
  frag t = std::max({g.settings.subdelay + cell.hitend - dur, cell.hitlast, 0});
  if (!g.putmode) {
    g.cpas[c].slot[entryslot].expect(g.syncid, t, t + dur);
    cell.hitlast = t;
    cell.hitend = t + dur;
  }
  acted = true;
  work.fallsteps = step;
  if (!g.simdepth) xmovecellto(-1, c, false, dur, step);
  g.fallnext.push(c);
}

bool fallingpass::collects(int c) const {
  // With an objective set, exits stop collecting as soon as gamestatus is positive.
  if (!g.clay[c].exit || (!g.noobjective && g.gamestatus > 0)) return false;
  ic code = g.crec[c].ic1, base = collectfilt(code);
  for (const piece& item : g.specs[c])
    if (item.code == code || item.code == base) return true;
  return code == 'k';
}

void fallingpass::collect(int c) {
  const cellrec& cell = g.crec[c];
  for (int i = 0; i < g.caux[c].nfeeders; ++i) both(g.feeder(c, i));
  leave(c);
  if (g.clay[c].entry) both(c);

  frag t = cell.hitend;
  char colour = first(cell.ic1);
  // Text, colour and goals are read before xmovecellto empties the cell; the passage and the
  // record below need the times it writes.
  std::string text = letters(cell.ic1) + (cell.cnt1 ? std::to_string(cell.cnt1) : "");
  if (cell.ic1 == 'k') {
    g.handleorder("k", 1, c, t);
    g.queuesound("dgold", t);
  } else {
    char mark = colour >= 'a' && colour <= 'h' ? colour : 0;
    g.handleorder(std::string{'c', colour}, 1, c, t, false, mark);
    g.handleorder(std::string{'r', colour}, 1, c, t, false, mark);
    if (cell.prop & bit::ginger1) g.handleorder("c@", 1, c, t, false, mark);
  }
  xmovecellto(c, -1, false, wavedur, 0);

  g.cpas[c].slot[exitslot].expect(g.syncid, cell.hitlast, cell.hitend);
  outputq record = g.makerecord(g.clay[c].retsprite[exitslot], 50, cell.hitend - cell.hitlast, c, c, 'Q', 'Q');
  record.shorttext = "gl";
  record.semi = cell.hitlast;
  record.text = text;
  g.queue(std::move(record));
}

void fallingpass::animate(int sprite, int from, int to, point start, point end, frag s, frag e, int step) {
  const cellrec& cell = g.crec[from >= 0 ? from : to];
  animation made;
  made.key = sprite;
  made.start = s;
  made.end = e;
  made.haspath = true;
  made.fromcell = from;
  made.tocell = to;
  made.sync = g.syncid;
  made.frompt = start;
  made.topt = end;
  made.path = {{start, start, start, end}};
  made.season(step);
  made.text = letters(cell.ic1) + (cell.cnt1 ? std::to_string(cell.cnt1) : "");
  g.addanimation(std::move(made));
}

// A portal takes the piece away and gives it back with a new sprite, or a new number while it is a placeholder.
void fallingpass::passthrough(int from, int to, point start, point end, frag s, frag e, int step) {
  cellrec& cell = g.crec[from];
  point way = towards(g.clay[to].falldir);
  if (!g.simdepth) animate(cell.sprite1, from, -1, start, start + way, s, e, step);
  if (cell.sprite1 >= 0) {
    cell.sprite1 = g.callcreate(cell.ic1, cell.cnt1);
  } else {
    // Each new number points to the first one, not to the one before it: 5 becomes 9 at one portal
    // and 12 at the next, and both have `same` 5. Record 5 alone keeps the current cell.
    int piece = g.fallos[-cell.sprite1].same;
    int n = newnumber(g.fallos[piece].entry);
    g.fallos[n].same = piece;
    g.fallos[piece].cell = to;
    cell.sprite1 = -n;
  }
  // Numbers and sprites change in a simulation too; only the drawing is left out.
  if (g.simdepth) return;
  animate(cell.sprite1, -1, to, end - way, end, s, e, step);
}

// What the falling piece hits gives way a little and sounds.
void fallingpass::land(int from, int to, bool portal, frag end, point way) {
  if (g.simdepth) return;
  int fall = g.clay[to].falldir, below = g.lnk(to, fall);
  if (below < 0) return g.queuesound("hitg", end, to);
  bool turned = from >= 0 && g.lnk(from, fall) != to;
  // No bounce when the piece slid or came through a portal, when nothing lies below, or when the
  // piece below arrived in this same step and is itself still settling.
  if (turned || !g.crec[below].ic1 || g.cscr[below].arrsync == g.syncid || g.settings.loweffect || portal) return;
  animation bounce;
  bounce.key = g.crec[below].sprite1;
  bounce.start = end;
  bounce.end = end + 128;
  bounce.hasoffset = true;
  bounce.fromcell = bounce.tocell = below;
  bounce.sync = g.syncid;
  bounce.path = g.pathat(below);
  // The piece below is pushed a quarter of the way, 64 units for a fall of 256, and the offsets
  // end at zero so that it returns to its place.
  point push = {way.x / 4, way.y / 4};
  bounce.offs = {{{}, push, push, {}}};
  g.addanimation(std::move(bounce));
  g.makesound(to, landingsound(g.crec[below].ic1), end);
}

// Moves a piece and records how. Without `from` it enters the board, without `to` it leaves it.
void fallingpass::xmovecellto(int from, int to, bool portal, frag dur, int step) {
  int fall = g.clay[to >= 0 ? to : from].falldir;
  point start = from >= 0 ? g.position(from) : g.position(to) - towards(fall);
  point end = to >= 0 ? g.position(to) : g.position(from) + towards(fall);

  // A piece moves on when its last motion is over and the cell before it is free.
  frag s = 0, e = 0;
  if (!g.putmode) {
    if (from >= 0) {
      s = g.crec[from].hitend;
      e = s + dur;
    }
    if (to >= 0) {
      // From hitend 300 and a duration of 100 the piece would move from 300 to 400. If the target
      // has hitlast 350, hitend 450 and the delay is 20, it starts at 350 and arrives at 470: the
      // motion is stretched and not begun later.
      frag free = g.crec[to].hitlast, left = g.crec[to].hitend + g.settings.subdelay;
      if (s < free) {
        s = free;
        e = s + dur;
      }
      if (e < left) {
        s = left - dur > free ? std::max(free, from >= 0 ? g.crec[from].hitend : free) : left - dur;
        e = left;
      }
    }
    for (int c : {from, to}) {
      if (c < 0) continue;
      g.crec[c].hitlast = s;
      g.crec[c].hitend = e;
    }
  }
  // Keeps the real, perhaps stretched duration; enter and throughportal use it later.
  if (from >= 0) g.cscr[from].lastdur = e - s;
  for (int c : {from, to})
    if (c >= 0) g.caux[c].touchsync = g.syncid;

  if (!g.putmode) {
    if (to >= 0) land(from, to, portal, e, end - start);
    // Drawn before the contents are moved, because animate reads the piece from the cell it
    // leaves. A portal also changes the sprite there, and the copy below carries it over.
    if (portal)
      passthrough(from, to, start, end, s, e, step);
    else if (!g.simdepth)
      animate(g.crec[from >= 0 ? from : to].sprite1, from, to, start, end, s, e, step);
  }

  if (from >= 0) {
    cellrec& left = g.crec[from];
    if (to >= 0) {
      cellrec& reached = g.crec[to];
      // The root record of a placeholder follows it to the new cell.
      if (left.sprite1 < 0) g.fallos[g.fallos[-left.sprite1].same].cell = to;
      g.cscr[to].fallonum = g.cscr[from].fallonum;
      reached.sprite1 = left.sprite1;
      reached.ic1 = left.ic1;
      reached.cnt1 = left.cnt1;
      reached.pflags = left.pflags;
    }
    g.cscr[from].fallonum = 0;
    left.sprite1 = 0;
    left.ic1 = 0;
    left.cnt1 = 0;
    left.pflags = 0;
    left.matched = true;
    g.makeprop(from);
  }
  if (to < 0) return;
  g.crec[to].matched = true;
  g.makeprop(to);
  g.cscr[to].arrsync = g.syncid;
  g.boardchanged = 1;
  if (from < 0) return;
  extendchain(from, to, portal);
  watchcircle(from, to, e);
}

void fallingpass::extendchain(int from, int to, bool portal) {
  cellscratch &left = g.cscr[from], &reached = g.cscr[to];
  const bool turns = ytro && left.camefrom >= 0 && g.clay[left.camefrom].falldir != g.clay[from].falldir;
  reached.camefrom = int16_t(from);
  reached.chainroot = portal || turns ? int16_t(-1) : left.chainroot;
  // A portal or a turn cuts the chain off from its root, and cells reached from here on have none.
  // Otherwise the longest position is noted at the root.
  if (reached.chainroot < 0) return;
  reached.chainpos = int16_t(left.chainpos + 1);
  reached.chainsync = left.chainsync;
  int16_t& longest = g.cscr[reached.chainroot].chainmax;
  longest = std::max(longest, reached.chainpos);
}

// Whoever meets its own mark again is going round in a circle. The mark moves on after twice as many steps each time.
void fallingpass::watchcircle(int from, int to, frag end) {
  cellscratch &left = g.cscr[from], &reached = g.cscr[to];
  // The length is not reset when the mark moves, so marks fall at lengths 1, 2, 4, 8 and so on. In
  // a circle of three cells the piece marks step 4 and meets that mark at step 7. A mark fixed at
  // the start would miss circles entered from outside.
  reached.chainlen = left.chainlen + 1;
  reached.chainlim = left.chainlim;
  reached.chainhead = left.chainhead;
  const bool circling = reached.chainhead == to;
  if (circling) g.stopitdammit(to, end);
  if (!circling && reached.chainlen < reached.chainlim) return;
  reached.chainhead = to;
  reached.chainlim *= 2;
}

void closepass(glogic& g) {
  // Closes the step while the hit times and origins are still there; they are cleared afterwards
  // for the next round.
  g.happen_syncreal(closedby::fall);
  for (int c = 0; c < g.ncells; ++c) {
    g.crec[c].hittime = 0;
    g.caux[c].hitfrom = -1;
  }
  g.cleartemp();
  ++g.fallpasses;
}

// The placeholders that are left, in the order of their cells.
void listplaceholders(glogic& g) {
  g.fallocount = 0;
  for (int c = 0; c < g.ncells; ++c) {
    const cellrec& cell = g.crec[c];
    g.cscr[c].fallonum = cell.ic1 == hidden::placeholder ? cell.cnt1 : 0;
    if (cell.ic1 != hidden::placeholder) continue;
    // Reuses the list from record 0 on. The two fields written describe the placeholder in that
    // position and have nothing to do with the number that has the same index.
    fallo& record = g.fallos[g.fallocount++];
    // The sprite holds the latest number after any portals, while cnt1 above still holds the one
    // given on entry.
    record.placeholder = -cell.sprite1;
    record.placeholdercell = c;
  }
}

// Queues the removal and drops the sprite; the caller clears ic3 and rebuilds the properties.
void removecover(glogic& g, int c, frag start, frag duration) {
  cellrec& cell = g.crec[c];
  outputq record = g.makerecord(cell.sprite3, 0, duration, c, c, 'A', 0);
  record.semi = start;
  record.sound = "cblk";
  record.path = g.pathat(c);
  record.text = charsz(cell.ic1, cell.cnt1);
  g.queue(std::move(record));
  cell.sprite3 = 0;
}

}  // namespace

int glogic::growFallos(int n) {
  // Doubles the room until n fits: from 4, a need of 5 gives 8. An empty list starts with exactly
  // n.
  int room = fallos.capacity() ? int(fallos.capacity()) : std::max(n, 0);
  while (room < n) room *= 2;
  fallos.reserve(room);
  return room;
}

int glogic::happen_fallingyesforsure() {
  fallingpass pass{*this};
  // Zero here means that the engine has halted, so nothing after the fall is done.
  if (!pass.run()) return 0;
  listplaceholders(*this);

  int result = 0;
  if (pass.acted) {
    seedfeed();
    rng.next();
    rng.next();
    fillfallos_emt2();
    ++syncid;
    boardchanged = 0;
    if (putmode) animtree.clear();  // nothing is seen before the pieces stand
    procanim();
    if (!simdepth) {
      // While the board is first laid out, pieces that fell are put at their final place without
      // motion. putmode ends here, and only outside a simulation.
      for (int c = 0; c < ncells && putmode; ++c)
        if (cscr[c].fallsteps && crec[c].sprite1) callbackf("put %d %d %d", crec[c].sprite1, xof(c), yof(c));
      putmode = 0;
    }
    ++fallseq;
    result = 1;
  } else {
    // Nothing moved, but a primed piece still makes the pass count, so it is closed and the caller
    // carries on.
    for (const cellrec& cell : crec) result |= (cell.prop & bit::primed) != 0;
  }
  if (result) closepass(*this);

  // Stop blocks hold through the whole fall and are lifted at the end of the animations, which
  // lets the pieces above them fall in a later pass.
  for (int c = 0; c < ncells; ++c) {
    if (crec[c].ic3 != hidden::stopblock) continue;
    removecover(*this, c, animend, 2560);
    crec[c].ic3 = 0;
    makeprop(c);
  }
  matrpending = 0;
  // Pieces that were only pushed come to rest before anything else moves them.
  if (procanim()) closestep();
  return result;
}

int glogic::happen_falling() {
  // Read first because a completed pass resets matrpending. The result can be 2 when xhappen_matr
  // leads to a second pass.
  bool first = matrpending;
  int fall = happen_fallingyesforsure();
  if (first && xhappen_matr()) fall += happen_fallingyesforsure();
  return fall;
}

int glogic::happen_fallingcleanphilemon() {
  int removed = 0;
  for (int c = 0; c < ncells; ++c) {
    if (crec[c].ic3 != hidden::startcover && crec[c].ic3 != hidden::startblock) continue;
    // A start block is shown going away, while a start cover is cleared without a record.
    if (crec[c].ic3 == hidden::startblock) removecover(*this, c, 0, 0);
    crec[c].ic3 = 0;
    makeprop(c);
    ++removed;
  }
  if (removed) happen_syncreal(closedby::fall);
  return removed;
}
