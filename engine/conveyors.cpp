// Belts carry every piece on them one cell along; whirlpools turn the eight pieces around them.
#include "engine/glogic.h"

namespace {

// What moves from cell to cell.
struct load {
  int sprite = 0;
  piece carried;
  uint8_t pflags = 0;
};

// run starts a walk in each belt cell not yet marked, walk marks the cells it enters, and shift
// then passes the pieces along.
class belt {
 public:
  belt(glogic& g, int number) : g(g), number(number) {}

  int run() {
    for (cellscratch& cell : g.cscr) cell.turned = false;
    int steps = 0;
    for (int c = 0; c < g.ncells; ++c)
      if (!g.cscr[c].turned && direction(c) >= 0)
        if (int end = walk(c); end >= 0) steps += shift(c, end);
    return steps;
  }

 private:
  // Number 0 reads conveyor, any other number reads conveyor2. A negative direction means that no
  // belt leaves the cell.
  int direction(int c) const { return number ? g.clay[c].conveyor2 : g.clay[c].conveyor; }

  // Walls do not stop a belt, and a portal carries it elsewhere.
  int next(int c) const {
    const int k = direction(c);
    return g.lnk(c, k) >= 0 ? g.lnk(c, k) : g.nbr(c, k);
  }

  // The cell from which the last step is taken; -1 when the belt runs off the board.
  int walk(int c) {
    for (;;) {
      const int to = next(c);
      if (to < 0) return -1;
      if (g.cscr[to].turned) return c;
      // The start is not marked here unless the belt comes back to it, and shift reads that as a
      // closed belt. For a ring A, B, C the walk marks B, C, A and returns A.
      g.cscr[to].turned = true;
      // A cell without a direction is not part of the belt: if A leads to B and B to a still cell
      // C, the walk returns B, and C keeps its piece.
      if (direction(to) < 0) return c;
      c = to;
    }
  }

  int shift(int start, int end) {
    const bool closed = g.cscr[start].turned;
    if (!closed && start == end) return 0;
    load carried = take(start);
    int steps = 0;
    // In a ring start and end are the same cell, so the loop has to be let through while steps is
    // 0; a ring of three makes 3 steps. The cap bounds the loop at twice the board.
    for (int c = start; (c != end || !steps) && steps < 2 * g.ncells; ++steps) {
      const int to = next(c);
      // show comes before put because a portal replaces carried.sprite, and the new sprite is the
      // one that the cell must hold.
      show(c, to, carried);
      // The piece in the way is lifted before the carried one is set down, or it would be
      // overwritten.
      load left = take(to);
      put(to, carried);
      carried = left;
      c = to;
    }
    if (!closed) {  // the last piece of an open belt begins again
      show(end, start, carried);
      put(start, carried);
    }
    return steps;
  }

  load take(int c) {
    cellrec& cell = g.crec[c];
    load taken = {std::exchange(cell.sprite1, 0),
                  {std::exchange(cell.ic1, 0), std::exchange(cell.cnt1, 0)},
                  std::exchange(cell.pflags, uint8_t(0))};
    g.makeprop(c);
    return taken;
  }
  void put(int c, const load& what) {
    cellrec& cell = g.crec[c];
    cell.sprite1 = what.sprite;
    cell.ic1 = what.carried.code;
    cell.cnt1 = what.carried.count;
    cell.pflags = what.pflags;
    g.makeprop(c);
  }

  void show(int from, int to, load& carried) {
    if (g.simdepth) return;
    const int way = direction(from);
    if (carried.carried.code && g.clay[from].lnkover[way] >= 0) return throughportal(from, to, carried);
    if (!carried.sprite) return;
    outputq record = g.makerecord(carried.sprite, 50, g.settings.conveyor, from, to, '0', '0');
    record.path = g.pathfromto(from, to);
    g.queue(std::move(record));
  }

  void throughportal(int from, int to, load& carried) {
    // The side stays -1 when no portal of this cell leads to the target, as can happen when the
    // last piece of an open belt returns to the start. Then nothing flashes.
    int way = -1;
    for (int k = 0; k < 8; ++k)
      if (g.clay[from].lnkover[k] == to) way = k;
    // Only even directions flash. The far cell flashes on the opposite side, so 2 here is 6 there.
    if (way >= 0 && way % 2 == 0) {
      flash(from, sideof(way));
      flash(to, sideof((way + 4) % 8));
    }
    const int entered = g.callcreate(carried.carried.code, carried.carried.count);
    auto slide = [&](int sprite, int c, char mark, point start, point end) {
      if (!sprite) return;
      outputq record = g.makerecord(sprite, 50, g.settings.conveyor, c, c, mark, mark);
      record.path = g.pathfromto(start, end);
      if (mark == '2')
        record.text = letters(carried.carried.code) +
                      (carried.carried.count ? std::to_string(carried.carried.count) : std::string());
      g.queue(std::move(record));
    };
    auto step = [](int k) { return k < 0 ? point{} : point{dx[k] * 256, dy[k] * 256}; };
    slide(carried.sprite, from, '2', g.position(from), g.position(from) + step(direction(from)));
    slide(entered, to, '1', g.position(to) - step(direction(to)), g.position(to));
    carried.sprite = entered;
  }

  void flash(int c, int side) {
    const int sprite = g.clay[c].retsprite[side];
    if (sprite < 1) return;
    outputq record = g.makerecord(sprite, 50, g.settings.conveyor, c, c, 'Q', 'Q');
    record.sound = "pocus";
    g.queue(std::move(record));
  }

  glogic& g;
  const int number;
};

}  // namespace

int glogic::happen_conveyor(int number) {
  seedfeed();
  const int steps = belt(*this, number).run();
  if (!steps) return 0;
  happen_syncreal(closedby::phase);
  happen_fallrepeat();
  boardchanged = 1;
  ++syncid;
  return steps;
}

namespace {

// The counter of a whirlpool: countdown, period, extra steps. "whil" and "whjl" turn anticlockwise.
bool whirlpool(ic code) { return code == "whil"_ic || code == "whjl"_ic || code == "whir"_ic || code == "whjr"_ic; }

void countwhirldown(glogic& g, int c, frag t) {
  cellrec& cell = g.crec[c];
  iccount next = cell.cnt4;
  sethitcounterofc(next, hitcounterofc(next) - 1);
  outputq record = g.maketransform(cell.sprite4, cell.ic4, cell.ic4, cell.cnt4, next);
  record.semi = t;
  record.time = g.settings.whirl;
  g.queue(std::move(record));
  outputq tick = g.makerecord(cell.sprite4, 50, g.settings.whirl, c, c, 'o', 'o');
  tick.semi = t;
  tick.sound = "whirltick";
  g.queue(std::move(tick));
  cell.cnt4 = next;
  g.makeprop(c);
}

// Needs all eight neighbours on the board, which happen_whirl checks beforehand, because the
// results of nbr are used as indexes without a test.
void turnwhirl(glogic& g, int c, frag t) {
  cellrec& whirl = g.crec[c];
  const int steps = versionofc(whirl.cnt4) + 1;
  // The other way round is written as the rest of a full circle: 3 steps become 5, and 8 steps
  // become 8, which the % 8 below turns into 0.
  const int turn = whirl.ic4 == "whil"_ic || whirl.ic4 == "whjl"_ic ? steps : 8 - steps % 8;
  const frag duration = steps * g.settings.whirl;
  const std::string text = charsz(whirl.ic4, whirl.cnt4);

  // All eight are copied before any is written, since each target cell is also a source.
  load saved[8];
  for (int k = 0; k < 8; ++k) {
    const cellrec& from = g.crec[g.nbr(c, k)];
    saved[k] = {from.sprite1, {from.ic1, from.cnt1}, 0};
    // The mark makes a later whirlpool that shares one of these cells wait for another pass.
    g.cscr[g.nbr(c, k)].turned = true;
  }
  for (int k = 0; k < 8; ++k) {
    const int from = g.nbr(c, k), to = g.nbr(c, (k + turn) % 8);
    if (!g.simdepth && saved[k].sprite) {
      outputq record = g.makerecord(saved[k].sprite, 50, duration, from, to, '0', '0');
      record.semi = t;
      record.path = g.pathfromto(from, to);
      record.sufnum = whirl.sprite4;
      record.suftext = text;
      g.queue(std::move(record));
    }
    g.crec[to].sprite1 = saved[k].sprite;
    g.crec[to].ic1 = saved[k].carried.code;
    g.crec[to].cnt1 = saved[k].carried.count;
    g.makeprop(to);
  }

  iccount wound = whirl.cnt4;
  sethitcounterofc(wound, maxcounterofc(wound));
  if (!g.simdepth) {
    outputq show = g.makerecord(whirl.sprite4, 50, duration, c, c, 'Q', 'Q');
    show.semi = t;
    show.path = g.pathat(c);
    show.shorttext = text;
    g.queue(std::move(show));
    outputq sound = g.makerecord(whirl.sprite4, 50, duration, c, c, 'o', 'o');
    sound.semi = t;
    sound.sound = "whirl";
    g.queue(std::move(sound));
    outputq record = g.maketransform(whirl.sprite4, whirl.ic4, whirl.ic4, whirl.cnt4, wound);
    record.semi = t + duration;
    record.time = g.settings.whirl;
    g.queue(std::move(record));
  }
  whirl.cnt4 = wound;
  g.makeprop(c);
}

}  // namespace

void glogic::happen_whirl() {
  for (cellscratch& cell : cscr) cell.whirldone = false;
  frag t = 0;
  int total = 0;
  // Another pass is needed only after a pass with a turn: without one no cell is marked, so no
  // whirlpool can be waiting.
  for (int turned = 1; turned; t += settings.whirl) {
    turned = 0;
    for (cellscratch& cell : cscr) cell.turned = false;
    for (int c : uorder) {
      if (cscr[c].whirldone || !whirlpool(crec[c].ic4)) continue;
      bool blocked = crec[c].ic3 != 0, waits = false;
      for (int k = 0; k < 8; ++k) {
        blocked |= nbr(c, k) < 0;
        waits |= nbr(c, k) >= 0 && cscr[nbr(c, k)].turned;
      }
      const bool counts = hitcounterofc(crec[c].cnt4) > 0;
      if (!counts && !blocked && waits) continue;  // its turn comes in the next pass
      // A whirlpool acts at most once per call. With a counter of 1 it counts to 0 now and can
      // turn in a later call. A blocked one still counts down, but at 0 it sits out the call.
      cscr[c].whirldone = true;
      if (counts) {
        countwhirldown(*this, c, t);
      } else if (!blocked) {
        turnwhirl(*this, c, t);
        ++turned;
      }
    }
    total += turned;
  }
  if (!total) return;
  ++boardchanged;
  happen_syncreal(closedby::phase);
  happen_fallrepeat();
}
