// The player's finger: it selects cells, drags a piece to its neighbour and points the armed tool at its target.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/glogic.h"

namespace {

frag sign(frag value) { return (value > 0) - (value < 0); }
// Coordinates count 256 to a cell, and the result is the squared length on that same scale: (256,
// 0) gives 256 and (128, 128) gives 64 + 64 = 128. A limit compared with it must be squared and
// shifted right by 8 too.
uint32_t squared(frag x, frag y) { return (uint32_t(x * x) >> 8) + (uint32_t(y * y) >> 8); }

// Ice is not among these codes; takesgrapple asks for it separately, while the roll tool takes no
// account of it here.
bool wrappedup(const cellrec& c) { return c.ic3 == '/' || c.ic3 == 'p' || c.ic3 == 's'; }

// Either cell can veto the pair. After that both must be carriable, or one of them held, and then
// the other need not be carriable.
bool takesgrapple(const glogic& g, int a, int b) {
  const cellrec &ca = g.crec[a], &cb = g.crec[b];
  for (const cellrec* c : {&ca, &cb})
    if (c->ic1 == "dama"_ic || c->ic4 == ':') return false;
  auto held = [](const cellrec& c) { return wrappedup(c) || c.ic3 == "ice"_ic; };
  return (g.carriable(a) && g.carriable(b)) || held(ca) || held(cb);
}

// The brush takes its colour from the first piece and gives it to the pieces like the second.
bool takespaint(const cellrec& c) { return c.ic3 != "ice"_ic && c.prop & 0xff; }

// Keeps the first `from` cells and drops the rest, telling the display about each one before the
// list shrinks.
void deselect(glogic& g, int from = 0, bool sound = false) {
  for (int i = from; i < int(g.actcells.size()); ++i) {
    g.callbackf("deact %d", g.crec[g.actcells[i]].sprite1);
    point side = g.balance(g.actcells[i]);
    if (sound) g.callbackf("at 0 0 0 sound moveerror 1 %f %f", real(side.x), real(side.y));
  }
  // Without the test a `from` beyond the end would lengthen the list with cells numbered 0.
  if (from < int(g.actcells.size())) g.actcells.resize(from);
}

// Looks for the legal move whose cell and direction are nearest to a short flick.
bool checklaphroaig(const glogic& g, point& from, point& to) {
  // Less than a quarter of a cell, across and down together, is not yet a flick.
  if (!g.settings.aimbot || std::abs(from.x - to.x) + std::abs(from.y - to.y) < 64) return false;
  const point d = to - from;
  // Undoes the scale of squared: a drag of (192, 0) gives 144, 144 / 256 is 0.5625, its root 0.75,
  // and the length 192 again.
  const frag length = frag(256 * std::sqrt(squared(d.x, d.y) / 256.0));
  // A slanted drag can pass the sum above and still be too short: (40, 40) sums to 80 but has a
  // length of 55. This also keeps the division below from meeting a zero.
  if (length < 64) return false;
  const point way = {256 * d.x / length, 256 * d.y / length};

  constexpr int farthest = INT32_MAX;
  int best = farthest, second = farthest, cell = -1, direction = 0;
  for (int c = 0; c < g.ncells; ++c)
    for (int k = 0; k < 8; ++k) {
      if (!(g.caux[c].swapdirs >> k & 1)) continue;
      // Odd directions are diagonal. 180 is about 256 / √2, so that a diagonal step compares
      // fairly with the flick, which is scaled to a length of 256.
      const int unit = k % 2 ? 180 : 256;
      const point off = {g.xof(c) * 256 + 128 - from.x, g.yof(c) * 256 + 128 - from.y};
      // Lower is better. A flick from the exact centre straight in the direction of the move
      // scores 0; starting 50 to the side adds 100, as the offset counts in both halves; a
      // direction at right angles costs 2048.
      int score = std::abs(off.x) + std::abs(off.y) + std::abs(off.x + 4 * (dx[k] * unit - way.x)) +
                  std::abs(off.y + 4 * (dy[k] * unit - way.y));
      if (score < best) {
        second = std::exchange(best, score);
        cell = c;
        direction = k;
      } else {
        second = std::min(second, score);
      }
    }
  // The best move must be near enough and beat the runner-up by at least 256. With no legal move
  // `best` is still `farthest`, so this also stops `cell` from being used as -1.
  if (best > 512 || (second != farthest && second - best < 256)) return false;
  from = {g.xof(cell) * 256 + 128, g.yof(cell) * 256 + 128};
  to = from + point{dx[direction] * 256, dy[direction] * 256};
  return true;
}

// A margin of half a cell around the board still counts as the border cells; beyond it the answer
// is -1.
int cellunder(const glogic& g, point p, bool corners) {
  const int w = g.boardw * 256, h = g.boardh * 256;
  if (p.x < -128 || p.y < -128 || p.x > w + 128 || p.y > h + 128) return -1;
  // Near a corner nobody can tell which cell is meant.
  auto edge = [](frag value) { return std::min(value & 255, 256 - (value & 255)); };
  // Adds the distances to the nearest grid lines. (40, 50) gives 90 and is refused, (40, 128)
  // gives 168 and passes.
  if (!corners && edge(p.x) + edge(p.y) < 128) return -1;
  return g.cellat(std::clamp(p.x, 0, w - 1) / 256, std::clamp(p.y, 0, h - 1) / 256);
}

// The neighbour toward which a piece is dragged; the cell itself while the direction is in doubt.
int draggedto(const glogic& g, int cell, point d) {
  // Until the drag is longer than uigeom[0] the piece stays where it is.
  if (squared(d.x, d.y) <= uint32_t(g.uigeom[0] * g.uigeom[0]) >> 8) return cell;
  frag sx = sign(d.x), sy = sign(d.y);
  bool doubt = false;
  auto settle = [&](frag along, frag across, frag& crosssign) {
    // Both limits are ratios in 1/256. From uigeom[2] upwards the sideways part is kept and the
    // drag is a diagonal; below uigeom[3] it is dropped and the drag is straight; in between the
    // direction is in doubt.
    if (!along || std::abs(across) >= g.uigeom[2] * std::abs(along) / 256) return;
    if (std::abs(across) < g.uigeom[3] * std::abs(along) / 256)
      crosssign = 0;
    else
      doubt = true;
  };
  settle(d.y, d.x, sx);
  settle(d.x, d.y, sy);
  if (doubt || (!g.diagplay && sx && sy)) return cell;
  // A straight drag over the border of the board is clamped back to the cell itself.
  return g.cellat(std::clamp(g.xof(cell) + sx, 0, g.boardw - 1), std::clamp(g.yof(cell) + sy, 0, g.boardh - 1));
}

// Tutorials allow certain cells only.
bool allowed(glogic& g, int cell) {
  // The list ends at the first negative entry or after seven, and an empty one allows every cell.
  if (g.tutcells[0] >= 0) {
    int found = 0;
    for (int k = 0; k < 7 && g.tutcells[k] >= 0; ++k) found += g.tutcells[k] == cell;
    g.callbackf("hey forcetuts foundit:%d okmove:%d", found, found > 0);
    if (!found) return false;
  }
  if (g.tutfrom[0] < 0) return true;
  int wanted = g.tutfrom[0], other = g.tutto[0];
  // This runs before the cell joins actcells, so a selection that is not empty means that the
  // target of the taught move is now due.
  if (!g.actcells.empty()) std::swap(wanted, other);
  // A nonzero tutboth lets the move be made from either end.
  return cell == wanted || (g.tutboth[0] && other >= 0 && cell == other);
}

void select(glogic& g, int cell) {
  const bool cutting = g.tool == tool::scissor;
  const bool striking = g.tool && g.tool < tool::scissor;
  const bool fits = g.targetable(cell);
  // The scissors take cells they can target, five at most. Otherwise the piece must be movable,
  // unless a tool numbered below the scissors can target the cell.
  if (cutting ? !fits || g.actcells.size() >= 5 : !g.movablepiece(cell) && !(striking && fits)) return;
  // Each further cell must touch the last one; outside a cut the two must also be swappable.
  if (!g.actcells.empty()) {
    const int last = g.actcells.back();
    bool beside = false;
    for (int k = 0; k < 8; ++k) beside |= g.nbr(last, k) == cell;
    if (!beside || (!cutting && !g.swappable(cell, last))) return;
  }
  if (!allowed(g, cell)) return;
  g.actcells.push_back(cell);
  if (int sprite = g.crec[cell].sprite1) g.callbackf("%s %d", cutting ? "sact" : "act", sprite);
}

// A step of the player: the board moves at once and the tool is spent.
void makestep(glogic& g, int from, int to, const char* use) {
  // Must come first: it clears the selection and saves the board for undo before anything changes.
  g.beginstep(1);
  if (use) {
    g.callbackf("at 0 0 0 use %s", use);
    ++g.mp;
    g.musttomake |= once::boss;
  }
  g.movefrom = from;
  g.moveto = to;
  g.happen_rest();
  // Cleared after happen_rest, so the tool is still set while the move runs.
  g.tool = 0;
}

// The tools that work on two cells keep the first one until the second is chosen.
void choosefirst(glogic& g, int cell, const char* word, int next) {
  g.callbackf("at 0 0 0 %s %d %f %f", word, g.crec[cell].sprite1, g.xpos(cell), g.ypos(cell));
  g.toolcell = cell;
  g.tool = next;
}

// The first cell becomes movefrom and the second moveto, so the order of the two taps matters.
void choosesecond(glogic& g, int cell, const char* word) {
  g.callbackf("at 0 0 0 %s %d %f %f", word, g.crec[cell].sprite1, g.xpos(cell), g.ypos(cell));
  makestep(g, g.toolcell, cell, nullptr);
}

void usetool(glogic& g, int cell) {
  const cellrec& c = g.crec[cell];
  const int used = g.tool;
  switch (used) {
    case 0:
    case tool::scissor:
      return;
    case tool::roll:
      // An unsuitable cell is passed over without an abort, so the tool stays armed. The first tap
      // of the paintbrush works the same way.
      if (c.prop & bit::frozen || wrappedup(c) || !shortcode(c.ic1) || !colourletter(first(c.ic1))) return;
      return makestep(g, cell, cell, tool::words[used]);
    case tool::push:
      return g.targetable(cell) ? makestep(g, cell, cell, nullptr) : g.abortpowerup(cell);
    case tool::grapple:
      return g.isgrappleable(cell) ? choosefirst(g, cell, "grapple0", tool::grapple2) : g.abortpowerup(cell);
    case tool::grapple2:
      if (cell == g.toolcell) g.callback("fyi abort same pos");
      // toolcell is tested for a negative value before takesgrapple uses it as an index.
      if (cell == g.toolcell || g.toolcell < 0 || !takesgrapple(g, g.toolcell, cell)) return g.abortpowerup(cell);
      return choosesecond(g, cell, "grapple1");
    case tool::paintbrush:
      if (takespaint(c)) choosefirst(g, cell, "paintbrush0", tool::paintbrush2);
      return;
    case tool::paintbrush2: {
      const cellrec* brush = g.toolcell < 0 ? nullptr : &g.crec[g.toolcell];
      // The low bytes of prop must both be set and differ; equal ones abort the tool.
      if (!brush || !takespaint(*brush) || !takespaint(c) || !((brush->prop ^ c.prop) & 0xff))
        return g.abortpowerup(cell);
      return choosesecond(g, cell, "paintbrush1");
    }
  }
  // A broom fits any cell; cleankind needs only a base code, and the remaining tools a cell they
  // can target.
  const bool fits = tool::broom(used) || (used == tool::cleankind ? baseofic(c.ic1) != 0 : g.targetable(cell));
  if (fits)
    makestep(g, cell, cell, tool::words[used]);
  else
    g.abortpowerup(cell);
}

void cut(glogic& g) {
  int wanted = 0;
  while (wanted < 7 && g.tutcells[wanted] >= 0) ++wanted;
  const std::vector<int> cells = g.actcells;
  // Only as many cells as were taught are compared, in either direction: for 3, 4, 5 both 3, 4, 5
  // and 5, 4, 3 are accepted.
  const bool taught =
      !wanted || (int(cells.size()) >= wanted &&
                  (std::equal(g.tutcells, g.tutcells + wanted, cells.begin()) ||
                   std::equal(g.tutcells, g.tutcells + wanted, std::make_reverse_iterator(cells.begin() + wanted))));
  if (cells.size() < 2 || !taught) return g.abortpowerup(-1);
  // Stored before makestep, whose beginstep empties actcells and whose happen_rest plays the move.
  g.scissorcells = cells;
  makestep(g, -1, -1, tool::words[tool::scissor]);
}

void touchdown(glogic& g, point p, int cell) {
  // With tutboth at 2 a touch anywhere but on the two taught cells goes no further, and the
  // current selection stays.
  if (g.tutboth[0] == 2 && g.tutfrom[0] >= 0) {
    const bool from = cell == g.tutfrom[0], to = cell == g.tutto[0];
    g.callback(from ? "hey forcetut b" : to ? "hey forcetuto b" : "hey forcetut fail");
    if (!from && !to) return;
  }
  g.downx = p.x;
  g.downy = p.y;
  g.dragarmed = true;
  if (cell < 0) return;
  g.makeprop(cell);
  // Each touch starts a new selection, which is why the tools with two targets remember their
  // first one in toolcell.
  deselect(g);
  select(g, cell);
  usetool(g, cell);
}

void drag(glogic& g, point p, int cell, bool end) {
  const bool cutting = g.tool == tool::scissor;
  // With one piece held, the target follows from the direction of the drag and not from the cell
  // under the finger. A cut follows the finger itself.
  if (g.actcells.size() == 1 && !cutting) {
    const point d = p - point{g.downx, g.downy};
    const uint32_t length = squared(d.x, d.y);
    if (length > uint32_t(g.uigeom[1] * g.uigeom[1]) >> 8) {
      g.callbackf("userfail 1 ddr:%f", length / 256.0);
      return g.abortmove(0, true);
    }
    cell = draggedto(g, g.actcells[0], d);
  }
  if (end) g.dragarmed = false;

  // Going back to a selected cell drops those chosen after it, so a cut can be shortened by
  // retracing it. A drag still in doubt yields its own cell and changes nothing.
  auto known = std::find(g.actcells.begin(), g.actcells.end(), cell);
  if (known != g.actcells.end()) {
    deselect(g, int(known - g.actcells.begin()) + 1);
  } else if (cell >= 0 && !g.actcells.empty()) {
    if (g.tool && !cutting) return g.abortpowerup(cell);
    select(g, cell);
  }
  if (end && cutting) return cut(g);
  // A successful first choice has already moved the tool on to its second stage, so finding the
  // first stage here means that the touch chose nothing.
  if (g.tool == tool::grapple || g.tool == tool::paintbrush) return g.abortpowerup(cell);
  // The swap starts during the drag, as soon as the second cell is selected; lifting the finger
  // starts none.
  if (!end && !g.tool && g.actcells.size() == 2) {
    const int from = g.actcells[0], to = g.actcells[1];
    makestep(g, from, to, nullptr);
  }
}

void user_x(glogic& g, char kind, point p) {
  const bool end = kind == 'e', down = kind == 'b';
  // Once a step or an abort has cleared dragarmed, the rest of the gesture is ignored until the
  // next touch.
  if (!down && !g.dragarmed) return;
  if (end) p = {g.lastx, g.lasty};
  // Kept before the shift below, as the end of the gesture reuses this point and would otherwise
  // be shifted twice.
  g.lastx = p.x;
  g.lasty = p.y;
  if (g.boardmode == 6) p.y += p.x / 256 % 2 ? -64 : 64;

  // In the editor a finger paints and moves nothing.
  if (g.editmode && (!g.tool || g.tool == tool::scissor)) {
    g.dragarmed = !end;
    return g.edittouch(kind, cellunder(g, p, true));
  }
  // Only boardmode 4 ignores points near corners, and only once a cell is selected; a first touch
  // always counts.
  const int cell = cellunder(g, p, g.boardmode != 4 || g.actcells.empty());
  if (down) touchdown(g, p, cell);
  if (kind == 'm' || end) drag(g, p, cell, end);
}

}  // namespace

void glogic::user(char kind, frag x, frag y) {
  if (!editmode && gamestatus) return;
  if (kind == 'b') {
    rawdownx = x;
    rawdowny = y;
    rawdown = true;
  }
  if (kind == 'e') rawdown = false;
  point from = {rawdownx, rawdowny}, to = {x, y};
  // When a single move is clearly meant, the gesture is played again as a touch and a drag between
  // the centres of its two cells. Clearing rawdown allows this once per touch.
  if (kind == 'm' && !tool && rawdown && dragarmed && checklaphroaig(*this, from, to)) {
    deselect(*this);
    user_x(*this, 'b', from);
    user_x(*this, 'm', to);
    rawdown = false;
    return;
  }
  // checklaphroaig changes its points only when it succeeds, so `to` is still the finger's own
  // position here.
  user_x(*this, kind, to);
}

// Only an abort of the whole selection disarms the drag; with a positive `start` the first cells
// stay and the gesture goes on.
void glogic::abortmove(int start, bool sound) {
  deselect(*this, start, sound);
  if (!start) dragarmed = false;
}

void glogic::abortpowerup(int cell) {
  // The last selected cell replaces the one given, and must be read before abortmove empties the
  // list.
  if (!actcells.empty()) cell = actcells.back();
  abortmove(0, true);
  // Without a cell the abort is shown at the middle of the board: a width of 9 gives 4.5.
  if (tool) callbackf("abort %f %f", cell < 0 ? boardw / 2.0 : xpos(cell), cell < 0 ? boardh / 2.0 : ypos(cell));
  tool = 0;
}

void glogic::beginstep(int kind) {
  deselect(*this);
  happened = 0;
  dragarmed = false;
  saveundoarea(kind);
}

// Moves the taught steps up by one and fills the freed last place with "none". The list of allowed
// cells is dropped as a whole.
void glogic::droptut() {
  for (int k = 0; k < 7; ++k) {
    tutfrom[k] = k < 6 ? tutfrom[k + 1] : -1;
    tutto[k] = k < 6 ? tutto[k + 1] : -1;
    tutboth[k] = k < 6 ? tutboth[k + 1] : 0;
  }
  tutcells[0] = -1;
}

// With a tool armed, abortpowerup has already cleared the selection with its sound, so the second
// call finds nothing left to sound.
void glogic::abortwhatever(int cell) {
  if (tool) abortpowerup(cell);
  abortmove(0, cell >= 0);
}
