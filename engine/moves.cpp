// The player's move: a swap with its special combinations, or a tool.
#include <algorithm>

#include "engine/glogic.h"

namespace {

// Each cell takes part with itself as source; the combinations add the crosswise passes
// themselves.
void jamboth(glogic& g, int a, int b) {
  g.passthejam(a, a, 0);
  g.passthejam(b, b, 0);
}

// Two specials that were swapped combine; anything else is left to the matches.
void checklastmove(glogic& g, int a, int b) {
  g.happen_syncreal(closedby::swap);
  const ic pieces[2] = {g.crec[a].ic1, g.crec[b].ic1};
  auto striped = [](ic code) { return shortcode(code) && oneof(second(code), "|-"); };
  auto wrapped = [](ic code) { return shortcode(code) && second(code) == '+'; };

  if (first(pieces[0]) == 'n') {
    g.doroll(a, b);
  } else if (first(pieces[1]) == 'n') {
    g.doroll(b, a);
  } else if (pieces[0] == '^' || pieces[1] == '^') {
    jamboth(g, a, b);
    // The '^' is passed first and its partner second; if both are '^', the one on a fires.
    if (pieces[0] == '^')
      g.docbomb(a, b, 0);
    else
      g.docbomb(b, a, 0);
  } else if (wrapped(pieces[0]) && wrapped(pieces[1])) {
    jamboth(g, a, b);
    g.handleorder("e++", 1, b, 0, true);
    g.dobomb(b, a);
  } else if (striped(pieces[0]) && striped(pieces[1])) {
    jamboth(g, a, b);
    g.passthejam(b, a, 0);
    g.passthejam(a, b, 0);
    g.handleorder("e//", 1, b, 0, true);
    // Width 1 for two striped pieces, 3 for a striped with a wrapped one, both centred on b.
    g.dohv(b, 1, true, true, a, b);
  } else if ((wrapped(pieces[0]) && striped(pieces[1])) || (striped(pieces[0]) && wrapped(pieces[1]))) {
    jamboth(g, a, b);
    g.handleorder("e/+", 1, b, 0, true);
    g.dohv(b, 3, true, true, a, b);
    g.passthejam(b, a, 0);
    g.passthejam(a, b, 0);
  } else {
    g.happen_matchandfallrepeat(0);
    return;
  }
  g.happen_igniterepeat();
  g.happen_fallrepeat();
  g.happen_syncreal(closedby::other);
  g.happen_fallrepeat();
}

// One piece, or cover, of each cell goes to the other: `word` is the kind of the line that shows it.
void showexchange(glogic& g, int a, int b, int spritea, int spriteb, int order, frag duration, char word) {
  if (spritea) g.queue(g.makerecord(spritea, order, duration, a, b, word, '0'));
  if (spriteb) g.queue(g.makerecord(spriteb, order, duration, b, a, word, '1'));
}

// While a tutorial forces a move, no other is accepted.
bool forbidden(const glogic& g, int a) {
  if (g.simdepth) return false;
  if (g.tutcells[0] >= 0) return true;
  if (g.tutfrom[0] < 0) return false;
  return g.tutto[0] < 0 || (a != g.tutfrom[0] && !(a == g.tutto[0] && g.tutboth[0]));
}

// Plays the swap for good or shows it bouncing back. A refused swap leaves the pieces alone, sets
// `undoafter` and returns false.
bool swap(glogic& g, int a, int b) {
  g.tool = 0;
  matchinfo mia, mib;
  if (a < 0 || forbidden(g, a) || !g.legalswapm(a, b, mia, mib, true)) {
    if (a >= 0 && b >= 0) showexchange(g, a, b, g.crec[a].sprite1, g.crec[b].sprite1, 50, g.settings.userfail, 'u');
    g.undoafter = 1;
    return false;
  }
  // Comes before the first change to the board.
  g.userabouttomove(1, false);
  cellrec &ca = g.crec[a], &cb = g.crec[b];
  // Has to run before the sprites trade places, because it names each sprite with the cell it
  // starts from.
  showexchange(g, a, b, ca.sprite1, cb.sprite1, 0, g.settings.usermove, 'U');
  std::swap(ca.sprite1, cb.sprite1);
  std::swap(ca.ic1, cb.ic1);
  std::swap(ca.cnt1, cb.cnt1);
  std::swap(ca.pflags, cb.pflags);
  g.swapa = a;
  g.swapb = b;
  // The codes have moved, and the match tests that follow read the properties.
  g.makeprop(a);
  g.makeprop(b);
  checklastmove(g, a, b);
  ++g.water;
  ++g.syncid;
  return true;
}

// ---- tools

// Hits that a tool makes on its cell after the plain one.
struct toolsweeps {
  int tool;
  hitkind_t kinds[4];
};
// Unused kinds are zero and are skipped. The row for crossroach makes one plain hit and then four
// sweeps, while minebug stops after the plain hit.
constexpr toolsweeps sweeps[] = {
    {tool::minebug, {}},
    {tool::cleanrow, {hit::startleft, hit::startright}},
    {tool::cleancol, {hit::startup, hit::startdown}},
    {tool::crossroach, {hit::startleft, hit::startright, hit::startup, hit::startdown}},
};

void strike(glogic& g, int used, int cell) {
  const bool broom = tool::broom(used);
  g.happen_syncreal(closedby::other);
  if (!broom) {
    outputq swing = g.makerecord(g.crec[cell].sprite1, 50, g.settings.minebug, cell, cell, 'Q', 'Q');
    swing.shorttext = "mb";
    swing.path = g.pathat(cell);
    g.queue(swing);
  }
  g.happen_syncreal(closedby::other);
  if (broom)
    g.broom(cell, used == tool::brooml ? -1 : used == tool::broomr, used == tool::broomt ? -1 : used == tool::broomb);
  if (used == tool::cleankind) g.docleankind(cell);
  // Tools without a row here, such as the brooms, get nothing from this loop.
  for (const toolsweeps& row : sweeps) {
    if (row.tool != used) continue;
    g.passthejam(cell, cell, 0);
    g.doigniteold(cell, 0, -1, 'm');
    for (hitkind_t kind : row.kinds)
      if (kind) g.doigniteold(cell, 0, -1, kind);
  }
  g.happen_igniterepeat();
  g.happen_fallrepeat();
  g.happen_syncreal(closedby::other);
}

void scissor(glogic& g) {
  // Takes the list out and leaves it empty, so the next use starts afresh.
  const std::vector<int> cells = std::exchange(g.scissorcells, {});
  for (size_t k = 0; k < cells.size(); ++k) {
    const int cell = cells[k];
    // Cuts follow one another: the third, with k = 2, starts two cut lengths after `yscissor`.
    const frag t = g.settings.yscissor + frag(k) * g.settings.scissor;
    outputq cut = g.makerecord(g.crec[cell].sprite1, 50, g.settings.scissor, cell, cell, 'Q', 'Q');
    cut.semi = t;
    cut.path = g.pathat(cell);
    // Three cells are marked scb, sc and sce; a single cell gets scb.
    cut.shorttext = k == 0 ? "scb" : k + 1 == cells.size() ? "sce" : "sc";
    g.queue(cut);
    g.passthejam(cell, cell, t);
    g.doigniteold(cell, t, -1, 's');
  }
  g.happen_igniterepeat();
  g.happen_falling();
  g.happen_syncreal(closedby::other);
  g.happen_fallrepeat();
  g.happen_syncreal(closedby::other);
  g.happen_igniterepeat();
  g.happen_fallrepeat();
  g.happen_syncreal(closedby::other);
}

// One plain hit and what it ignites; no fall is started here, unlike with the other tools.
void roll(glogic& g, int cell) {
  g.doigniteold(cell, 0, -1, hit::plain);
  g.happen_igniterepeat();
  g.happen_syncreal(closedby::other);
}

// Trades one layer of two cells. Flags go along for pieces only, as they belong to the piece and
// not to its cover.
void exchange(glogic& g, int a, int b, const layerwords& layer) {
  cellrec &ca = g.crec[a], &cb = g.crec[b];
  const frag time = g.settings.grapple;
  const bool pieces = layer.code == &cellrec::ic1;
  showexchange(g, a, b, ca.*layer.sprite, cb.*layer.sprite, 50, time, 'r');

  // Both places are empty while the two are on their way.
  const cellrec was[2] = {cb, ca};
  auto put = [&](int cell, const cellrec& from) {
    cellrec& c = g.crec[cell];
    c.*layer.sprite = from.*layer.sprite;
    c.*layer.code = from.*layer.code;
    c.*layer.count = from.*layer.count;
    if (pieces) c.pflags = from.pflags;
    g.makeprop(cell);
  };
  put(a, {});
  put(b, {});
  // The surroundings are handled at half time with both cells empty and again at full time with
  // the new contents.
  g.handletilesaround(a, time / 2, false);
  g.handletilesaround(b, time / 2, false);
  put(a, was[0]);
  put(b, was[1]);
  g.handletilesaround(a, time, false);
  g.handletilesaround(b, time, false);
}

void grapple(glogic& g, int a, int b) {
  if (a < 0 || b < 0) return;
  auto loose = [&](int cell) { return !g.crec[cell].ic3 || g.crec[cell].ic3 == "ice"_ic; };
  // Decided before the covers move, because `exchange` changes the very `ic3` it looks at. Ice
  // does not hold a piece; any other cover does, and then the covers alone change places.
  const bool pieces = g.carriable(a) && g.carriable(b) && loose(a) && loose(b);
  if (g.crec[a].ic3 || g.crec[b].ic3) exchange(g, a, b, layers[2]);
  if (pieces) exchange(g, a, b, layers[0]);
  g.checkteddybearat(a, g.settings.grapple / 2);
  g.checkteddybearat(b, g.settings.grapple / 2);
  g.happen_syncreal(closedby::other);
  g.happen_matchandfallrepeat(1);
}

void push(glogic& g, int cell) {
  g.insertat(cell, 'k');
  g.happen_syncreal(closedby::other);
  g.happen_igniterepeat();
  g.happen_fallrepeat();
  g.happen_syncreal(closedby::other);
}

void paint(glogic& g, int a, int b) {
  g.docbomb(a, b, 2);
  g.happen_syncreal(closedby::other);
  g.happen_matchandfallrepeat(1);
}

}  // namespace

bool glogic::domove(int a, int b) {
  makeprop(a);
  makeprop(b);
  bool slanted = false;
  // Odd directions are the slanted ones, and a link from either side is enough.
  for (int k = 1; k < 8 && a >= 0 && b >= 0; k += 2) slanted |= lnk(a, k) == b || lnk(b, k) == a;
  diagonal += slanted;
  if (!simdepth) callbackf("at 0 0 0 match %d %s %d %d %d", 0, slanted ? "d" : "n", 2, a, b);
  seedfeed();

  const int used = tool;
  // These two tools go through an ordinary swap, which clears `tool`; their second forms are
  // handled in the switch below.
  if (!used || used == tool::grapple || used == tool::paintbrush) return swap(*this, a, b);

  // Only the roll can be taken back.
  userabouttomove(0, used != tool::roll);
  if (used != tool::roll) dropundo();
  tool = 0;
  // The scissors work on a list of cells, so no pair is remembered.
  swapa = used == tool::scissor ? -1 : a;
  swapb = used == tool::scissor ? -1 : b;
  switch (used) {
    case tool::scissor:
      scissor(*this);
      break;
    case tool::roll:
      roll(*this, a);
      break;
    case tool::grapple2:
      grapple(*this, a, b);
      break;
    case tool::push:
      push(*this, a);
      break;
    case tool::paintbrush2:
      paint(*this, a, b);
      break;
    default:
      strike(*this, used, a);
  }
  return true;
}

// Pushes a piece in at a cell and shifts the row of pieces along `eesrc`. Returns 1 if there is no
// way on from the cell and 0 once the piece is in. With k pushed into a cell holding a, whose next
// cell holds b and is the last, the cells end as k and a, and b leaves.
int glogic::insertat(int cell, ic code) {
  makeepop();
  if (cell < 0 || cscr[cell].eesrc < 0) return 1;
  struct {
    piece content;
    int sprite;
  } carried = {{code, 0}, callcreate(code)};
  outputq coming = makerecord(carried.sprite, 111, settings.semit, cell, cell, '1', '1');
  coming.sound = "semi";
  coming.path = pathat(cell);
  coming.text = charsz(code);
  queue(coming);

  // Every piece on the way to the next gap or entry moves one cell on.
  frag t = settings.isemit;
  // The step count is bounded by the board, so a ring of links cannot hold the loop.
  for (int at = cell, steps = 0; steps < ncells; ++steps) {
    cellrec& c = crec[at];
    caux[at].touchsync = syncid;
    const int next = cscr[at].eesrc;
    const piece was = {c.ic1, c.cnt1};
    // The cell takes what is carried and hands over what it had, so `carried` is the next cell's
    // newcomer.
    std::swap(c.ic1, carried.content.code);
    std::swap(c.cnt1, carried.content.count);
    std::swap(c.sprite1, carried.sprite);
    makeprop(at);

    // A cell that is its own next is the way out. If it was a gap there is no sprite and nothing
    // to show.
    if (next == at && carried.sprite) {
      const int back = clay[at].falldir;
      outputq leaving = makerecord(carried.sprite, 111, settings.semit, at, at, '2', '2');
      leaving.semi = t;
      // The path leads against the fall direction of that cell.
      leaving.path = pathfromto(position(at), position(at) - point{dx[back] * 256, dy[back] * 256});
      leaving.text = charsz(was.code, was.count);
      queue(leaving);
    }
    if (next == at || next < 0) break;

    const point start = position(at), end = position(next), middle = {(start.x + end.x) / 2, (start.y + end.y) / 2};
    // The way to the next cell is shown in two halves of equal length that meet at the middle
    // point.
    outputq moving = makerecord(carried.sprite, 111, settings.semit / 2, at, at, '0', 0);
    moving.semi = t;
    moving.path = pathfromto(start, middle);
    queue(moving);
    moving.semi = t + settings.semit / 2;
    moving.path = pathfromto(middle, end);
    queue(moving);
    t += settings.isemit;
    at = next;
  }
  return 0;
}

// Folds the codes and counters of the five layers into one number, to tell boards apart. The
// multiplication makes the order count, so two swapped pieces normally change it, and 999 closes
// each cell. Unsigned arithmetic may wrap. The final mask clears the top bit, so the result is not
// negative.
int glogic::hash() const {
  uint32_t h = 0;
  for (const cellrec& c : crec) {
    h += c.ic1;
    for (uint32_t word : {uint32_t(c.cnt1), c.ic2, uint32_t(c.cnt2), c.ic3, uint32_t(c.cnt3), c.ic4, uint32_t(c.cnt4),
                          c.ic5, uint32_t(c.cnt5), 999u})
      h = h * 1337 + word;
  }
  return int((h + uint32_t(score)) & 0x7fffffff);
}
