// Nothing is destroyed directly: whatever hits a cell makes a spark, and the ignition loop resolves the sparks in the
// order of their times.
#include <cmath>
#include <cstdlib>
#include <utility>

#include "engine/glogic.h"

namespace {

// Blockers beside a match or blast that feel it one time unit later.
bool feelsneighbour(const cellrec& c, uint32_t colours) {
  if (underbee(c)) return true;
  if (c.prop & bit::egg) {
    // Eggs "egga" to "eggh" want their own colour beside them.
    char letter = char(c.ic1 >> 24);
    // The first three letters of a code sit in the low bytes and the fourth in the top one, so
    // "eggc" gives 'c' and line up with bit 2 of colours. An egg with any other ending feels every
    // colour, and a coloured egg that hears the wrong one still gets the frozen test below.
    bool coloured = (c.ic1 & 0xffffff) == "egg"_ic && letter >= 'a' && letter <= 'h';
    if (!coloured || colours >> (letter - 'a') & 1) return true;
  }
  if (c.prop & bit::frozen || c.ic3 == 's') return true;
  // Order matters: frozen cells and an 's' cover have already answered, so any other cover shields
  // the cell whatever its ic1 is.
  if (c.ic3) return false;
  switch (c.ic1) {
    case "!"_ic:
    case "#"_ic:
    case "$"_ic:
    case "g"_ic:
    case "o"_ic:
    case "dama"_ic:
    case "tote"_ic:
    case "totf"_ic:
    case "cook"_ic:
    case "golm"_ic:
    case "daen"_ic:
    case "pump"_ic:
    case "iccr"_ic:
    case "golw"_ic:
      return true;
    default:
      return false;
  }
}

}  // namespace

bool glogic::ignitable(int cell) const {
  if (cell < 0) return false;
  const cellrec& c = crec[cell];
  if (c.prop & (bit::egg | bit::immovable)) return true;
  // "cook" is settled before the marks are looked at, so it ignites even with ':' in ic4, while
  // "tote" or "golm" with that mark is refused.
  switch (c.ic1) {
    case "cook"_ic:
      return true;
    case "cbb"_ic:
    case "L"_ic:
    case "M"_ic:
    case "%"_ic:
    case "v"_ic:
      return false;
  }
  if (oneof(second(c.ic1), "'`") || c.ic4 == ':' || first(c.ic1) == '$') return false;
  switch (c.ic1) {
    case "tote"_ic:
    case "totf"_ic:
    case "golm"_ic:
    case "golw"_ic:
    case "pump"_ic:
    case "iccr"_ic:
      return true;
    default:
      return shortcode(c.ic1);
  }
}

// Both ends only grow, each on its own: hits of 256 to 512 and 300 to 400 leave hitlast 300 and
// hitend 512.
void glogic::raisewindow(int cell, frag start, frag end) {
  if (cell < 0) return;
  crec[cell].hitlast = std::max(crec[cell].hitlast, start);
  crec[cell].hitend = std::max(crec[cell].hitend, end);
}

spark* glogic::doigniteold(int cell, frag t, int src, hitkind_t kind) {
  return doignite(cell, t, src, kind, settings.explode, settings.xexplode);
}

// The window is raised before the cell may refuse, so a refused hit still leaves its times behind;
// kind 'n' leaves them alone. Flag 4 skips the ignitable test. The result is null for a refused or
// negative cell, so callers must check it.
spark* glogic::doignite(int cell, frag t, int src, hitkind_t kind, frag dur, frag xdur, int flags, int origin) {
  if (kind != 'n') raisewindow(cell, t, t + dur);
  if (!(flags & 4) && !ignitable(cell)) return nullptr;
  return doignite2(cell, t, src, kind, dur, xdur, flags, origin);
}

// The sparks start 256 apart in the order of fallorder, the third one at 512. Going straight to
// doignite2 means that neither ignitable is asked nor the hit window raised.
int glogic::ignitecells(bool (*wanted)(const cellrec& cell)) {
  const int count = listcells(wanted);
  for (int k = 0; k < count; ++k) {
    const int c = fallorder[k];
    caux[c].hitkind = hit::plain;
    caux[c].hitfrom = -1;
    doignite2(c, k * 256, -1, hit::plain, settings.explode, settings.xexplode);
  }
  return count;
}

spark* glogic::doignite2(int cell, frag t, int src, hitkind_t kind, frag dur, frag xdur, int flags, int origin) {
  if (cell < 0) return nullptr;
  cellrec& c = crec[cell];
  ++c.hits;
  spark made;
  made.key = made.t = t;
  made.tie = sparkcount++;
  made.cell = cell;
  made.src = src;
  made.kind = kind;
  made.dur = dur;
  made.xdur = xdur;
  // The pending special moves into this spark and is cleared, so a second spark on the same cell
  // cannot carry it again.
  made.pendspecial = std::exchange(c.pendspecial, 0);
  made.origin = origin >= 0 ? origin : cell;
  // The loop below inserts more sparks while this pointer is held, so insert2 must keep the
  // addresses of its elements stable.
  spark* result = &sparks.insert2(made);

  bool chains = flags & 1 && !(c.prop & bit::immovable) && (c.prop & bit::colours || c.ic1 == '^');
  if (!chains) return result;
  cscr[cell].skipn = cscr[cell].chained = true;
  // The neighbours all get the time t + 256, so this order decides their ties: right, left, up,
  // down.
  for (int k : {0, 4, 2, 6}) {
    int n = opn(cell, k);
    // A neighbour already chained is passed over unless flag 2 is set, which keeps two adjoining
    // matches from sparking it twice.
    if (n < 0 || (cscr[n].chained && !(flags & 2)) || !feelsneighbour(crec[n], c.prop & bit::colours)) continue;
    cscr[n].chained = true;
    doignite2(n, t + 256, cell, 'n', dur, xdur);
  }
  return result;
}

bool glogic::targetable(int cell) const {
  const cellrec& c = crec[cell];
  if (c.prop & (bit::egg | bit::immovable)) return true;
  switch (c.ic1) {
    case "cook"_ic:
    case "golm"_ic:
    case "golw"_ic:
    case "iccr"_ic:
    case "!"_ic:
    case "#"_ic:
      return true;
    case "k"_ic:
      return false;
    default:
      return c.prop & bit::falls;
  }
}

bool glogic::carriable(int cell) const {
  const cellrec& c = crec[cell];
  return c.prop & bit::falls || c.ic1 == '#' || c.ic1 == "iccr"_ic;
}

// Whether the grapple takes what is in the cell.
bool glogic::isgrappleable(int cell) {
  if (cell < 0) return false;
  // carriable reads prop, so the properties are brought up to date first.
  makeprop(cell);
  const cellrec& c = crec[cell];
  if (c.ic1 == "dama"_ic) return false;
  return carriable(cell) || c.ic3 == '/' || c.ic3 == 'p' || c.ic3 == 's' || c.ic3 == "ice"_ic;
}

// Dividing the squares by 256 early keeps the sum small, and the root is scaled back to position
// units: an offset of 768 and 1024 gives 2304 + 4096 = 6400, then 25, 5 and 1280.
frag glogic::fidist(int a, int b) const {
  point d = position(b) - position(a);
  return frag(256 * std::sqrt((d.x * d.x / 256 + d.y * d.y / 256) / 256.0));
}

int glogic::idist(int a, int b) const { return std::abs(xof(a) - xof(b)) + std::abs(yof(a) - yof(b)); }

// The angle is measured from the y axis at 256 units per radian, so 804 is half a turn and the
// range starts at 0. Straight along x gives 402 + 804 = 1206; with ref 1300 one full turn is
// added, making 2814. A ref more than a turn ahead is not reached.
frag glogic::irad(int a, int b, frag ref) const {
  constexpr frag halfturn = 804;
  const point d = position(b) - position(a);
  const frag angle = frag(std::atan2(real(d.x), real(d.y)) * 256) + halfturn;
  return angle < ref ? angle + 2 * halfturn : angle;
}

// Odd directions are the diagonals. Links are counted from both sides, so a mutual link gives 2
// and a one-way link 1.
int glogic::isdiagonal(int a, int b) const {
  if (a < 0 || b < 0) return 0;
  int links = 0;
  for (int k = 1; k < 8; k += 2) links += (lnk(a, k) == b) + (lnk(b, k) == a);
  return links;
}

// The given cell is cleared whatever it holds; from there 'L' and 'M' cells are followed to the
// right by recursion and downwards by the loop. Each cell is emptied before its neighbours are
// looked at, which is what ends the walk.
void glogic::spcall(int cell) {
  auto continues = [this](int c) { return c >= 0 && (crec[c].ic1 == 'L' || crec[c].ic1 == 'M'); };
  do {
    crec[cell].ic1 = 0;
    crec[cell].exploded = false;
    makeprop(cell);
    if (continues(nbr(cell, 0))) spcall(nbr(cell, 0));
    cell = nbr(cell, 6);
  } while (continues(cell));
}
