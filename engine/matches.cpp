// What may be swapped, and which cells form a match.
#include <bit>

#include "engine/colour_grid.h"
#include "engine/glogic.h"

namespace {

// True when the cells share the matchable bit and at least one colour. The single comparison
// relies on matchable being a higher bit than the colours: matchable alone is equal, not greater,
// and colours alone stay below it.
bool alike(uint32_t shared) { return (shared & (bit::matchable | bit::colours)) > bit::matchable; }

// Parts of the board right of and below an anchor that may hold a single colour.
enum part {
  row0 = 1 << 0,  // three cells each
  row1 = 1 << 1,
  row2 = 1 << 2,
  column0 = 1 << 3,
  column1 = 1 << 4,
  column2 = 1 << 5,
  block = 1 << 6,  // two by two
  across4 = 1 << 7,
  across5 = 1 << 8,
  down4 = 1 << 9,
  down5 = 1 << 10,
};

// Tried in this order; a shape counts only while nothing as good has been found.
struct shaperow {
  char letter;
  int shape;
  int parts;
  int8_t cells[5][2];  // row and column from the anchor; -1 none
};
constexpr int8_t none = -1;
// Rows run from the best shape to the plainest, and `test_all_matches` takes the first that fits.
// At least three cells are given in each row, and the -1 entries come last, because later loops
// stop at the first one.
constexpr shaperow shapes[] = {
    {'5', matchinfo::five, across5, {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {0, 4}}},
    {'5', matchinfo::five, down5, {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}},
    {'T', matchinfo::tee, column1 | row2, {{0, 1}, {1, 1}, {2, 1}, {2, 0}, {2, 2}}},
    {'T', matchinfo::tee, column1 | row0, {{2, 1}, {1, 1}, {0, 1}, {0, 0}, {0, 2}}},
    {'T', matchinfo::tee, row1 | column2, {{1, 0}, {1, 1}, {1, 2}, {0, 2}, {2, 2}}},
    {'T', matchinfo::tee, row1 | column0, {{1, 2}, {1, 1}, {1, 0}, {0, 0}, {2, 0}}},
    {'L', matchinfo::ell, row0 | column2, {{0, 0}, {0, 1}, {0, 2}, {1, 2}, {2, 2}}},
    {'L', matchinfo::ell, column0 | row2, {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}}},
    {'L', matchinfo::ell, column2 | row2, {{0, 2}, {1, 2}, {2, 2}, {2, 1}, {2, 0}}},
    {'L', matchinfo::ell, column0 | row0, {{2, 0}, {1, 0}, {0, 0}, {0, 1}, {0, 2}}},
    {'S', matchinfo::square, block, {{0, 0}, {0, 1}, {1, 0}, {1, 1}, {none}}},
    {'4', matchinfo::four, across4, {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {none}}},
    {'4', matchinfo::four, down4, {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {none}}},
    {'3', matchinfo::three, row0, {{0, 0}, {0, 1}, {0, 2}, {none}, {none}}},
    {'3', matchinfo::three, column0, {{0, 0}, {1, 0}, {2, 0}, {none}, {none}}},
};
constexpr int allshapes =
    matchinfo::three | matchinfo::four | matchinfo::square | matchinfo::ell | matchinfo::tee | matchinfo::five;

// Collects every part in one pass over the properties, so that `test_all_matches` can rule out
// most shapes with a mask. A part has one shared colour, but two parts may differ in theirs;
// `test_match` settles that.
int partsat(const glogic& g, int anchor) {
  const int right = g.boardw - g.xof(anchor), down = g.boardh - g.yof(anchor);
  auto prop = [&](int row, int column) {
    // Beyond the right or lower edge the property counts as 0, which is like nothing, so no part
    // can leave the board or wrap into the next row.
    return row < down && column < right ? g.crec[anchor + row * g.boardw + column].prop : 0;
  };
  const uint32_t a = prop(0, 0), b = prop(0, 1), c = prop(0, 2);
  const uint32_t d = prop(1, 0), e = prop(1, 1), f = prop(1, 2);
  const uint32_t h = prop(2, 0), i = prop(2, 1), j = prop(2, 2);
  int parts = 0;
  if (alike(d & e & f)) parts |= row1;
  if (alike(h & i & j)) parts |= row2;
  if (alike(b & e & i)) parts |= column1;
  if (alike(c & f & j)) parts |= column2;
  // The parts above do not use the anchor itself. Those below do, so an anchor without a colour
  // ends the search here.
  if (!alike(a)) return parts;
  if (alike(a & b & d & e)) parts |= block;
  if (alike(a & b & c)) {
    parts |= row0;
    // A run of five also sets the bit for four, so the shape of four remains open if five is
    // refused.
    if (alike(a & prop(0, 3))) parts |= alike(a & prop(0, 4)) ? across4 | across5 : across4;
  }
  if (alike(a & d & h)) {
    parts |= column0;
    if (alike(a & prop(3, 0))) parts |= alike(a & prop(4, 0)) ? down4 | down5 : down4;
  }
  return parts;
}

// No wall stands between two neighbours among the cells.
bool orly(const glogic& g, const int (&cells)[5]) {
  for (int a : cells) {
    if (a < 0) break;
    for (int k = 0; k < 8; k += 2) {
      int b = g.nbr(a, k);
      if (b < 0 || (g.opn(a, k) == b && g.opn(b, (k + 4) % 8) == a)) continue;
      for (int other : cells)
        if (other == b) return false;
    }
  }
  return true;
}

// Added to `action::match` as the priority, so an L queues at 40 above the base and a plain three
// at 10.
int rankof(char shape) {
  switch (shape) {
    case '3':
      return 10;
    case '4':
      return 20;
    case 'S':
      return 30;
    case 'L':
      return 40;
    case 'T':
      return 50;
    case '5':
      return 60;
    default:
      return 0;
  }
}

// Two pieces change places as long as this lives. Only the codes move, their counters stay.
class trialswap {
 public:
  trialswap(cellrec& a, cellrec& b) : a(a), b(b), propa(a.prop), propb(b.prop) {
    std::swap(a.ic1, b.ic1);
    // The properties are worked out anew from the visiting code together with the cell's own cover
    // and counter; the match tests read `prop`, not the codes.
    for (cellrec* c : {&a, &b}) c->prop = icprop(c->ic1, c->ic3, c->ic4, c->cnt1);
  }
  // Puts back the saved properties instead of computing them, so the cells end exactly as they
  // were, whichever way the caller returns.
  ~trialswap() {
    std::swap(a.ic1, b.ic1);
    a.prop = propa;
    b.prop = propb;
  }

 private:
  cellrec &a, &b;
  uint32_t propa, propb;
};

// The link has to lead both ways: a one-way portal from a to b does not allow a swap.
bool passable(const glogic& g, int a, int b) {
  for (int k = 0; k < 8; ++k)
    if (g.lnk(a, k) == b && g.lnk(b, (k + 4) % 8) == a) return true;
  return false;
}

// Pairs that may be swapped without making a match: two pieces marked with +, - or |, or a '^' or
// n piece with a coloured one or another of its kind.
bool swappablespecial(const cellrec& a, const cellrec& b) {
  if (oneof(second(a.ic1), "+-|") && oneof(second(b.ic1), "+-|")) return true;
  auto bomb = [](const cellrec& c) { return c.ic1 == '^' || first(c.ic1) == 'n'; };
  auto target = [&](const cellrec& c) { return bomb(c) || colourletter(first(c.ic1)); };
  return (bomb(a) && target(b)) || (bomb(b) && target(a));
}

}  // namespace

// Tests one given set of cells and, with `create`, queues the match as an action. The first three
// cells are required, and -1 ends the list early. A `mustcell` of 0 or more has to be among the
// cells; a negative one lifts that demand. `info.cells` is written on success only.
bool glogic::test_match(int mustcell, matchinfo& info, char shape, bool create, int c1, int c2, int c3, int c4, int c5,
                        bool cbomb) {
  const int cells[5] = {c1, c2, c3, c4, c5};
  if (c1 < 0 || c2 < 0 || c3 < 0) return false;
  uint32_t shared = ~0u;
  bool hasmust = mustcell < 0;
  for (int cell : cells) {
    if (cell < 0) break;
    const cellrec& c = crec[cell];
    // Starts with all bits set and loses those a cell lacks. Colours 1 and 2 on one cell beside
    // colour 2 on the others leaves colour 2, so the match holds.
    shared &= c.prop;
    if (c.prop & bit::frozen || c.ic3 == 'p' || c.ic3 == 's') return false;
    hasmust |= cell == mustcell;
  }
  if (!alike(shared) || !hasmust || !orly(*this, cells)) return false;

  if (create) {
    action match;
    match.prio = action::match + rankof(shape);
    match.cell = c1;
    match.shape = shape;
    match.cbomb = cbomb && c4 >= 0 && c5 >= 0;
    std::copy(cells, cells + 5, match.mcells);
    addaction(match);
  }
  std::copy(cells, cells + 5, info.cells);
  return true;
}

// Finds the best shape at one anchor that beats what `info` already holds. Callers pass the same
// `info` for several anchors, so the result improves from call to call.
bool glogic::test_all_matches(int anchor, matchinfo& info, int mustcell) {
  if (anchor < 0 || boardmode != 4) return false;
  if (int parts = partsat(*this, anchor)) {
    for (const shaperow& row : shapes) {
      // Needs the shape values to rise with their worth: once a four is recorded, another four or
      // a three is passed over.
      if ((parts & row.parts) != row.parts || info.flags >= row.shape) continue;
      int c[5];
      for (int i = 0; i < 5; ++i) c[i] = row.cells[i][0] < 0 ? -1 : anchor + row.cells[i][0] * boardw + row.cells[i][1];
      if (!test_match(mustcell, info, row.letter, false, c[0], c[1], c[2], c[3], c[4])) continue;
      info.flags |= row.shape;
      info.prio = getpriopoints(c[0], c[1], c[2], c[3], c[4]);
      ++info.colorcount[color07ati(c[0])];
      return true;
    }
  }
  // When nothing better turns up, the recorded shapes shrink to the highest: three and five
  // together leave five.
  if (int found = info.flags & allshapes) info.flags = int(std::bit_floor(unsigned(found)));
  return false;
}

// Every shape has a line of three or a square at each of its cells.
static bool hasneighbours(const glogic& g, int cell) {
  const int x = g.xof(cell), y = g.yof(cell), w = g.boardw;
  const uint32_t own = g.crec[cell].prop;
  if (!alike(own)) return false;
  auto same = [&](int dx, int dy) {
    return x + dx >= 0 && x + dx < w && y + dy >= 0 && y + dy < g.boardh ? own & g.crec[cell + dx + dy * w].prop : 0;
  };
  const uint32_t l = same(-1, 0), r = same(1, 0), u = same(0, -1), d = same(0, 1);
  if (alike(l) && (alike(l & r) || alike(l & same(-2, 0)) || alike(l & u & same(-1, -1)) || alike(l & d & same(-1, 1))))
    return true;
  if (alike(r) && (alike(r & same(2, 0)) || alike(r & u & same(1, -1)) || alike(r & d & same(1, 1)))) return true;
  return alike(u & d) || (alike(u) && alike(u & same(0, -2))) || (alike(d) && alike(d & same(0, 2)));
}

int glogic::test_all_matches_extra(int cell, matchinfo& info) {
  if (!hasneighbours(*this, cell)) return 0;
  constexpr int8_t anchors[][2] = {{0, 0}, {0, 1}, {0, 2}, {1, 0}, {2, 0}, {2, 2}, {2, 1}, {1, 2}, {1, 1}};
  const int x = xof(cell), y = yof(cell);
  int found = 0;
  // Each pair is the way up and left to an anchor. The edge test stops the index from slipping
  // into the row above. The sum counts improvements of `info`, not separate matches.
  for (const auto& [up, left] : anchors)
    if (y >= up && x >= left) found += test_all_matches(cell - up * boardw - left, info, cell);
  return found;
}

bool glogic::test_matches_at_point(int cell) {
  const int x = xof(cell), y = yof(cell), w = boardw;
  matchinfo info;
  auto line = [&](int position, int size, int step) {
    for (int i = 2; i >= 0; --i) {
      int start = cell - i * step;
      // `i` is the cell's place in the line. At position 1 of 5, i = 2 would start off the board
      // and is skipped, while i = 1 covers positions 0 to 2.
      if (position >= i && position - i + 2 < size &&
          test_match(cell, info, '3', false, start, start + step, start + 2 * step))
        return true;
    }
    return false;
  };
  if (line(x, w, 1) || line(y, boardh, w)) return true;
  for (int up = 0; up < 2; ++up)
    for (int left = 0; left < 2; ++left) {
      int corner = cell - up * w - left;
      if (y >= up && y - up + 1 < boardh && x >= left && x - left + 1 < w &&
          test_match(cell, info, 'S', false, corner, corner + 1, corner + w, corner + w + 1))
        return true;
    }
  return false;
}

bool glogic::movablepiece(int cell) const {
  const cellrec& c = crec[cell];
  if (c.prop & (bit::frozen | bit::immovable | bit::held)) return false;
  if (c.ic4 == ':' || c.ic3 == '/' || c.ic3 == 'p' || c.ic3 == 's' || oneof(first(c.ic2), "IJ")) return false;
  if (c.ic1 == "golm"_ic || c.ic1 == hidden::trialpiece) return true;
  return shortcode(c.ic1) && !oneof(second(c.ic1), "ij") && oneof(first(c.ic1), "abcdefgkon^");
}

// Gives 0 for no, 1 for a swap that still has to make a match, and 2 for a special pair that needs
// none.
int glogic::swappable(int a, int b) {
  if (a < 0 || b < 0 || a == b) return 0;
  const cellrec &ca = crec[a], &cb = crec[b];
  if ((ca.prop | cb.prop) & bit::immovable) return 0;
  for (const cellrec* c : {&ca, &cb})
    if (!shortcode(c->ic1) && c->ic1 != "golm"_ic) return 0;
  if (!passable(*this, a, b)) return 0;
  if (swappablespecial(ca, cb)) return 2;
  return movablepiece(a) && movablepiece(b);
}

int glogic::legalswapm(int a, int b, matchinfo& mia, matchinfo& mib, bool play) {
  if (a < 0 || b < 0) return 0;
  if (!(play ? diagplay : diagdefault) && isdiagview(a, b)) return 0;
  // For 0 and 2 the answer is final and both infos stay untouched. With 1, the result is above 0
  // if the trial swap makes a match at either cell.
  if (int kind = swappable(a, b); kind != 1) return kind;
  trialswap swapped(crec[a], crec[b]);
  return test_all_matches_extra(a, mia) + test_all_matches_extra(b, mib);
}

bool glogic::willpoofginger(int a, int b) {
  if (crec[a].ic1 == "magn"_ic || crec[b].ic1 == "magn"_ic) return false;
  trialswap swapped(crec[a], crec[b]);
  return test_matches_at_point(b) || test_matches_at_point(a);
}

// The lasting swap: sprite, counter and home travel with the code, unlike in `trialswap`.
void glogic::doswap(int a, int b) {
  if (a < 0 || b < 0) return;
  std::swap(crec[a].sprite1, crec[b].sprite1);
  std::swap(crec[a].ic1, crec[b].ic1);
  std::swap(crec[a].cnt1, crec[b].cnt1);
  std::swap(cscr[a].home, cscr[b].home);
  for (int cell : {a, b}) {
    makeprop(cell);
    cscr[cell].swapped = true;
  }
}

extern "C" {
unsigned stbcnt = 0;  // how many boards were tested for stability: a figure for whoever loads the library
}

bool glogic::isstable2(bool nomatch) {
  ++stbcnt;
  for (int cell = 0; cell < ncells; ++cell)
    if (!(crec[cell].prop & bit::held) && wouldcollectat(cell, crec[cell].ic1)) return false;
  // The grid answers for the whole board first; anchors are tried one by one just when it reports
  // a match.
  const bool search = !nomatch && colourgrid(*this).hasmatch(ncells);
  for (int cell = 0; cell < ncells && search; ++cell) {
    matchinfo info;
    if (test_all_matches(cell, info, -1)) return false;
  }
  return !checksnailmagnet();
}

int glogic::color07ati(int cell) const {
  // The colours are the low eight bits. Bits 2 and 4 give 2, the lowest; no colour gives 0, the
  // same as the first colour.
  const uint8_t colours = uint8_t(crec[cell].prop);
  return colours ? std::countr_zero(colours) : 0;
}
