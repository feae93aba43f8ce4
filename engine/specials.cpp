// Special pieces and board tools: which cells they hit, in which order and when.
#include <cstdlib>

#include "engine/glogic.h"

namespace {

bool colourbomb(const cellrec& cell) { return cell.ic1 == '^' || cell.ic1 == "cbb"_ic; }

constexpr const char* stripesounds[] = {"cbmks1",  "cbmks2",  "cbmks3",  "cbmks4",  "cbmks5",  "cbmks6",  "cbmks7",
                                        "cbmks8",  "cbmks9",  "cbmks10", "cbmks11", "cbmks12", "cbmks13", "cbmks14",
                                        "cbmks15", "cbmks16", "cbmks17", "cbmks18", "cbmks19", "cbmks20"};
constexpr const char* wrapsounds[] = {"cbmkw1",  "cbmkw2",  "cbmkw3",  "cbmkw4",  "cbmkw5",  "cbmkw6",  "cbmkw7",
                                      "cbmkw8",  "cbmkw9",  "cbmkw10", "cbmkw11", "cbmkw12", "cbmkw13", "cbmkw14",
                                      "cbmkw15", "cbmkw16", "cbmkw17", "cbmkw18", "cbmkw19", "cbmkw20"};

// The colour of the most pieces, as the cell with which it took the lead; -1 without coloured pieces.
int commonest(const glogic& g) {
  int count[6] = {}, most = 0, target = -1;
  for (int c = 0; c < g.ncells; ++c) {
    const cellrec& cell = g.crec[c];
    if (!(cell.prop & bit::colours) || !colourletter(first(cell.ic1))) continue;
    // A colour takes the lead only by passing the highest count so far, so a tie stays with the
    // earlier leader: a, b, b gives the third cell.
    if (++count[first(cell.ic1) - 'a'] <= most) continue;
    ++most;
    target = c;
  }
  return target;
}

// How far the brush reaches from the middle of the board.
constexpr frag brushreach = 2896;

// A colour bomb at work: it marks its targets one after the other, then they go off.
class colourblast {
 public:
  // Bit 2 of mode selects painting. Any mode but 0 also ignores a stripe or wrap on the partner,
  // so given stays 0. The four times in each list are pause, interval, hold and extra, in that
  // order.
  colourblast(glogic& g, int bomb, int partner, int mode)
      : g(g), bomb(bomb), partner(partner), painting(mode & 2), twobombs(colourbomb(g.crec[partner])) {
    const engine_settings& s = g.settings;
    if (char mark = mode ? 0 : second(g.crec[partner].ic1); oneof(mark, "|-+")) given = mark;
    if (given)
      time = {s.pcolorspecial, s.icolorspecial, s.colorspecial, s.xcolorspecial};
    else if (painting)
      time = {s.ppaintbrush, s.ipaintbrush, s.colorother, s.xpaintbrush};
    else if (twobombs)
      time = {s.pcolorcolor, s.icolorcolor, s.colorcolor, s.xcolorcolor};
    else
      time = {s.pcolorother, s.icolorother, s.colorother, s.xcolorother};
  }

  // The steps share g.fallorder and count: shuffle fills the list, choosetargets packs the targets
  // to its front, order arranges them and marktargets returns the time from which they may go off.
  // Each step relies on the one before, and since count is never reset, an object can run only
  // once.
  void run() {
    start = g.crec[bomb].hittime;
    // Set before anything is ignited, because docbomb(cell) leaves a bomb with cbfired alone;
    // otherwise a blast that reaches this one could start it again.
    if (colourbomb(g.crec[bomb])) g.crec[bomb].cbfired = true;
    if (!g.cscr[bomb].smashname) g.cscr[bomb].smashname = "color";
    if (twobombs) g.crec[partner].cbfired = true;
    g.enumerategravity();
    centre = g.position(bomb);
    if (twobombs) {
      point other = g.position(partner);
      centre = {(centre.x + other.x) / 2, (centre.y + other.y) / 2};
      start += g.settings.ycolorcolor;
    }

    shuffle();
    choosetargets();
    order();
    frag t = marktargets();
    frag end = std::max(t, 0);
    if (!painting) end = ignitetargets(t);
    showbomb(end);
    // The blasts of the targets may have set exploded on the bomb. Clearing it lets ignitebombs
    // give the bomb its last hit at the end.
    if (colourbomb(g.crec[bomb])) {
      g.crec[bomb].cbfired = true;
      g.crec[bomb].exploded = false;
    }
    if (!painting) ignitebombs(end);
  }

 private:
  int flags() const { return twobombs || (!painting && !given) ? 3 : 0; }

  // The partner comes first, the others in random order.
  void shuffle() {
    std::vector<int>& order = g.fallorder;
    for (int i = 0; i < g.ncells; ++i) order[i] = i;
    std::swap(order[0], order[partner]);
    // Place 0 is left out to keep the partner first. With a single cell the loop does not run, so
    // below(0) is never asked.
    for (int i = 1; i < g.ncells; ++i) std::swap(order[i], order[1 + g.rng.below(g.ncells - 1)]);
  }

  bool istarget(int c) const {
    const cellrec& cell = g.crec[c];
    if (c == bomb || (twobombs && c == partner) || !(cell.prop & 0xff) || cell.ic3 == "ice"_ic || cell.exploded)
      return false;
    // Two bombs that are not painting take anything that is not bulky, whatever its colour. A
    // single bomb takes convertible pieces with the partner's first letter.
    bool reached = twobombs && !painting ? !(cell.prop & bit::bulky) : (cell.prop & bit::convertible) != 0;
    return reached && (twobombs || first(cell.ic1) == first(g.crec[partner].ic1));
  }

  void choosetargets() {
    // Packs the list in place: count never exceeds i, so no entry is overwritten before it has
    // been read.
    for (int i = 0; i < g.ncells; ++i)
      if (int c = g.fallorder[i]; istarget(c)) g.fallorder[count++] = c;
    const int middle = std::min(40, g.ncells - 1);  // of the usual board
    for (int k = 0; k < count; ++k) g.cscr[target(k)].cbdist = g.fidist(middle, target(k));
  }

  // Marks for striped and wrapped pieces travel from target to target, the others from the top down.
  void order() {
    if (!given) return g.sortlisted(count);
    std::vector<int>& list = g.fallorder;
    for (int i = 0; i + 1 < count; ++i) {
      int nearest = i + 1;
      for (int k = i + 2; k < count; ++k)
        if (g.idist(list[i], list[k]) < g.idist(list[i], list[nearest])) nearest = k;
      std::swap(list[i + 1], list[nearest]);
    }
    // Smooths the path: two inner neighbours change places when that shortens the links to the
    // outer ones. The link between the two is the same either way and is left out of the sums.
    for (int pass = 0; pass < 3; ++pass)
      for (int i = 0; i + 3 < count; ++i)
        if (g.idist(list[i], list[i + 2]) + g.idist(list[i + 1], list[i + 3]) <
            g.idist(list[i], list[i + 1]) + g.idist(list[i + 2], list[i + 3]))
          std::swap(list[i + 1], list[i + 2]);
  }

  frag marktargets() {
    frag t = start + time.pause;
    // The marks last until one common end. With no pause, interval 128, hold 768 and three targets
    // from time 0, they begin at 0, 128 and 256 and end at 1152.
    const frag end = t + time.hold + count * time.interval;
    for (int k = 0; k < count; ++k) {
      // Paint reaches a piece according to its distance from the middle: explodecb 256 and cbdist
      // 512 give a delay of 512. The product is taken in 64 bits so that it cannot overflow.
      if (painting) t = start + time.pause + frag(int64_t(g.settings.explodecb) * g.cscr[target(k)].cbdist / 256);
      // A '+' passes to the targets unchanged, but for a striped partner each target draws its own
      // direction at random.
      char mark = given == '+' || !given ? given : g.rng.next() & 1 ? '-' : '|';
      const cellrec& cell = g.crec[target(k)];
      if (!cell.ic1 && !cell.ic2) continue;
      if (!painting && cell.prop & bit::immovable)
        showcover(target(k), t, end - t);
      else
        marktarget(target(k), k, mark, t, end - t);
      t += time.interval;
    }
    if (painting)
      t = start + frag(int64_t(g.settings.explodecb) * brushreach / 256);
    else
      t += time.hold;
    g.sortlisted(count);
    return t;
  }

  outputq marking(int sprite, int c, char subkind, frag t, frag duration) const {
    outputq record = g.makerecord(sprite, 1, duration, bomb, c, 'C', subkind);
    record.semi = t;
    record.x = centre.x;
    record.y = centre.y;
    return record;
  }

  void showcover(int c, frag t, frag duration) {
    if (g.simdepth) return;
    const cellrec& cell = g.crec[c];
    outputq record = marking(cell.sprite3, c, 'x', t, duration);
    record.text = record.shorttext = charsz(cell.ic3, cell.cnt3);
    g.queue(std::move(record));
  }

  void marktarget(int c, int k, char mark, frag t, frag duration) {
    cellrec& cell = g.crec[c];
    constexpr uint32_t marked = bit::special | bit::fish | bit::gingers;
    // Specials, fish, gingers and pieces with a counter keep their code when a mark is given, yet
    // they are still shown and later ignited.
    const bool takesmark = cell.prop & bit::convertible && !(cell.prop & marked) && !cell.cnt1 && cell.prop & 0xff;
    const std::string before = g.simdepth ? "" : charsz(cell.ic1, cell.cnt1);
    if (takesmark && mark) {
      cell.ic1 = withsecond(cell.ic1, mark);
      cell.hittime = std::max(cell.hittime, t);  // other blasts wait until the mark can be seen
    }
    if (painting) cell.ic1 = withfirst(cell.ic1, first(g.crec[bomb].ic1));
    g.makeprop(c);
    if (g.simdepth) return;

    outputq record = marking(cell.sprite1, c, painting ? 'c' : 'x', t, painting ? time.hold : duration);
    if (painting) record.extra = time.extra;
    record.text = before;
    record.shorttext = charsz(cell.ic1, cell.cnt1);
    if (takesmark) {
      record.sound = painting ? "spraymk" : !given ? "cbmkn" : given == '+' ? g.wrapsound(k) : g.stripesound(k);
      if (given) {
        g.setprogress("s", c, g.score, g.score + 200, g.goal_score, g.goal_score, first(cell.ic1), t);
        g.earn(200);
      }
    }
    g.queue(std::move(record));
  }

  // One target after the other; two bombs set off growing groups at once.
  frag ignitetargets(frag t) {
    // For two bombs the group grows to about the square root of the count: 12 targets go off as 4,
    // 4 and 4, and 10 as 3, 3, 3 and 1. Otherwise one target goes per interval. The group is at
    // least 1, so dividing by it is possible.
    int group = 1;
    if (twobombs)
      while (group < count && group * (group + 1) <= count) ++group;
    frag end = std::max(t, 0);
    for (int k = 0; k < count; ++k) {
      const int c = target(k);
      const frag at = t + (k / group + 1) * time.interval;
      end = std::max(end, at + time.hold + time.extra);
      if (!g.crec[c].ic1 && !g.crec[c].ic2) continue;
      g.doignite(c, at, c, twobombs ? 'X' : 'x', time.hold, time.extra, flags());
      // With the same cell as source and target, passthejam does no more than turn berries into
      // jam.
      g.passthejam(c, c, at);
      if (!given) g.cscr[c].smashname = "wrap";
    }
    return end;
  }

  void showbomb(frag end) {
    if (g.simdepth) return;
    const int sprite = g.crec[bomb].sprite1;
    const frag duration = painting ? frag(int64_t(g.settings.explodecb) * brushreach / 256) : end - start;
    outputq record = g.makerecord(sprite, 50, duration, bomb, partner, 'Q', 'Q');
    record.semi = start;
    record.id2 = g.crec[partner].sprite1;
    record.path = g.pathfromto(centre, centre);
    record.shorttext = twobombs ? "cc" : painting ? "pb" : "cs";
    g.queue(std::move(record));
    outputq sound = g.makerecord(sprite, 99, duration, -1, -1, 'o', 0);
    sound.semi = start;
    sound.sound = painting ? "spray" : "cbomb";
    g.queue(std::move(sound));
  }

  void ignitebombs(frag end) {
    auto last = [&](int c) {
      g.raisewindow(c, end, end);
      g.doignite2(c, end, -1, hit::plain, 0, 0, flags() | 4);
    };
    g.passthejam(bomb, bomb, 0);
    if (twobombs) {
      g.passthejam(partner, partner, 0);
      last(partner);
      last(bomb);
      return;
    }
    if (!g.crec[bomb].exploded) last(bomb);
    g.crec[bomb].hitparam = 0;
    g.crec[bomb].hittime = end;
  }

  int target(int k) const { return g.fallorder[k]; }

  glogic& g;
  const int bomb, partner;
  const bool painting, twobombs;
  char given = 0;  // mark of the partner, which the targets take over
  struct {
    frag pause, interval, hold, extra;
  } time;
  frag start = 0;
  point centre;
  int count = 0;
};

}  // namespace

const char* glogic::stripesound(int k) { return stripesounds[std::min(k, 19)]; }
const char* glogic::wrapsound(int k) { return wrapsounds[std::min(k, 19)]; }

// Fires a bomb that has no partner: mode 1 aims at the commonest colour. Without coloured pieces
// nothing happens, and cbfired stays as it is.
void glogic::docbomb(int cell) {
  if (crec[cell].cbfired) return;
  if (int target = commonest(*this); target >= 0) docbomb(cell, target, 1);
}

void glogic::docbomb(int bomb, int partner, int mode) {
  if (bomb >= 0 && partner >= 0) colourblast(*this, bomb, partner, mode).run();
}

void glogic::dobomb(int a, int b) {
  callbackf("fu dobomb %d,%d", a, b);
  if (crec[a].prop & crec[b].prop & bit::wrapped)
    for (int c : {a, b}) {
      crec[c].ic1 = withsecond(crec[c].ic1, '=');
      makeprop(c);
    }
  // The first two calls turn each piece's own berries into jam; the next two spread jam from a to
  // b and from b to a. A cell that already has jam is left alone.
  passthejam(a, a, 0);
  passthejam(b, b, 0);
  passthejam(b, a, 0);
  passthejam(a, b, 0);
  doigniteold(a, settings.ignite, b, '+');
  doigniteold(b, settings.ignite, a, '+');
}

void glogic::dowrap(int cell, int size) {
  const frag duration = size == 25 ? settings.explode5x5 : settings.explode3x3, t = crec[cell].hittime;
  // With size 25 the neighbourhoods overlap, and wraphit lets each cell be struck only once.
  for (cellscratch& other : cscr) other.wraphit = false;
  passthejam(cell, cell, t);
  doignite(cell, t, -1, hit::plain, duration, 0);
  if (!cscr[cell].smashname) cscr[cell].smashname = "wrap";

  auto strike = [&](int c) {
    if (c < 0 || c == cell || cscr[c].wraphit) return;
    cscr[c].wraphit = true;
    doignite(c, t + duration, cell, '+', settings.explode, settings.xexplode, 0, cell);
    passthejam(c, cell, t);
  };
  for (int k = 0; k < 8; ++k) strike(nbr(cell, k));
  if (size != 25) return;
  // The second ring is reached through the first, as the neighbours of each neighbour. A cell
  // behind a guard can still be struck by way of another neighbour.
  for (int k = 0; k < 8; ++k) {
    int n = nbr(cell, k);
    if (n < 0 || crec[n].prop & bit::guards) continue;  // a guard shields what lies behind it
    for (int turn = 0; turn < 8; ++turn) strike(nbr(n, turn));
  }
}

void glogic::dohv(int cell, int size, bool rows, bool columns, int c, int d) {
  const frag t = crec[cell].hittime;
  // Colour and sprite are read before the first ignition, so the sweeps all carry the same ones
  // even if the piece changes.
  const char colour = first(crec[cell].ic1);
  const int sprite = crec[cell].sprite1, x = xof(cell), y = yof(cell);
  auto ignite = [&](int at, int src, hitkind_t kind) {
    return doignite2(at, t, src, kind, settings.explode, settings.xexplode);
  };
  auto sweep = [&](int at, hitkind_t kind) {
    spark* made = ignite(at, at, kind);
    made->linet = t;
    made->linecolor = colour;
    made->linesprite = sprite;
  };

  // Ignites the piece itself, then c and d, each with the other as its source. A negative index
  // means that there is no such cell.
  for (auto [at, src] : {std::pair{cell, cell}, {c, d}, {d, c}}) {
    if (at < 0) continue;
    unarm(at);
    ignite(at, src, hit::line);
  }
  const bool wide = size == 3;
  // Size 3 also ignites the four cells straight beside the piece, and the loop below sweeps three
  // neighbouring rows or columns instead of one.
  if (wide) {
    ignite(cell, cell, hit::line);
    for (int k : {4, 2, 0, 6})
      if (nbr(cell, k) >= 0) ignite(nbr(cell, k), cell, hit::line);
  }
  for (int j = wide ? -1 : 0; j <= (wide ? 1 : 0); ++j) {
    if (int at = cellat(x, y + j); rows && at >= 0) {
      sweep(at, hit::startright);
      sweep(at, hit::startleft);
    }
    if (int at = cellat(x + j, y); columns && at >= 0) {
      sweep(at, hit::startup);
      sweep(at, hit::startdown);
    }
  }
}

void glogic::kokakaffe(int cell, kaffe stripe) {
  if (cell < 0) return;
  cellrec& c = crec[cell];
  if (!shortcode(c.ic1) || first(c.ic1) < 'a' || first(c.ic1) > 'f') return;
  if (stripe == kaffe::vertical) c.ic1 = withsecond(c.ic1, '|');
  if (stripe == kaffe::horizontal) c.ic1 = withsecond(c.ic1, '-');
  makeprop(cell);
  outputq record = makerecord(c.sprite1, 1, 0, cell, cell, 'C', 0);
  record.shorttext = letters(c.ic1);
  queue(std::move(record));
}

namespace {

// Most fish fly anywhere; those that are to help or to hold back look for what the goals need most or least.
int choosefishtarget(glogic& g, int cell) {
  // With abovetarget set, one fish in four goes for the highest worth and three go for the lowest.
  // With belowtarget alone, three still go for the lowest, but the fourth takes the first
  // targetable cell in uorder, as all fish do when neither is set.
  const bool fourth = g.psaricount++ % 4 == 0;
  const bool high = g.abovetarget && fourth, low = !fourth && (g.belowtarget || g.abovetarget);
  int best = -1;
  for (int c : g.uorder) {
    if (c == cell || g.crec[c].hits || !g.targetable(c)) continue;
    const int worth = g.cscr[c].worth;
    if (best < 0 || (high && worth > g.cscr[best].worth) || (low && worth < g.cscr[best].worth)) best = c;
  }
  return best;
}

void showflight(glogic& g, int cell, int target, frag t, frag flight) {
  g.queuesound("qfhit", t + flight, cell);
  outputq record = g.makerecord(g.crec[cell].sprite1, 50, flight, cell, cell, 'Q', 'Q');
  record.shorttext = "qf";
  record.semi = t;
  record.path = g.pathfromto(cell, target);
  g.queue(std::move(record));
  g.kickgift(cell, cell, t, 256);
}

}  // namespace

void glogic::dopsari(int cell) {
  const frag t = crec[cell].hittime;
  calcprogressleftint();
  const int target = choosefishtarget(*this, cell);
  frag flight = 0;
  // In a simulated game flight stays 0, so the target is hit without delay and no flight is queued
  // for display.
  if (!simdepth && target >= 0) {
    flight = idist(cell, target) * 512;
    showflight(*this, cell, target, t, flight);
  }
  // The hit that set the fish off shows its removal.
  crec[cell].ic1 = 0;
  makeprop(cell);
  doignite(cell, t, cell, '~', settings.explode, settings.xexplode, 0, cell);
  if (target < 0) return;
  doignite(target, t + flight, cell, '~', settings.explode, settings.xexplode, 0, cell);
  passthejam(target, cell, t + flight);
}

bool glogic::doroll(int cell, int partner) {
  int way = -1;
  for (int k : {6, 4, 2, 0})
    if (lnk(cell, k) == partner) way = k;
  // A missing link is negative too, so a partner of -1 could match one and yield a way; hence the
  // second test.
  if (way < 0 || partner < 0) return false;
  doigniteold(cell, 0, -1, hit::plain);
  int at = cell;
  // Rolls over up to four cells, the partner first, at 256, 512, 768 and 1024, and stops early
  // where the links end.
  for (int i = 1; i <= 4; ++i) {
    at = lnk(at, way);
    if (at < 0) break;
    // Ways 0 and 4 run along x, so a roll along a row leaves '|' and one along a column leaves
    // '-'.
    crec[at].pendspecial = way % 4 ? '-' : '|';
    doigniteold(at, i * 256, cell, 'r');
    crec[at].pflags |= 3;
  }
  return true;
}

void glogic::passthejam(int to, int from, frag t) {
  // A negative side stands for the other one; with both negative there is nothing to do.
  const int source = from < 0 ? to : from, target = to < 0 ? from : to;
  if (source < 0 || target < 0) return;
  cellrec& cell = crec[target];
  auto jam = [](ic code) { return code == "jam"_ic; };
  auto berry = [](ic code) { return code == "berr"_ic; };
  // A cell gets jam from a source with jam or berries, or from its own berries. A cell that has
  // jam returns here, so it cannot count again towards the order while it keeps it.
  if (jam(cell.ic2) || !(jam(crec[source].ic2) || berry(crec[source].ic2) || berry(cell.ic2))) return;
  if (!takesjam(cell.ic1) || cell.prop & bit::immovable || cell.ic4 == 'q' || cell.ic4 == 'r' || cell.ic4 == ':')
    return;

  if (berry(cell.ic2)) {
    outputq record = maketransform(cell.sprite2, cell.ic2, "jam"_ic, cell.cnt2, 0);
    record.cell2 = target;
    record.path = pathat(target);
    record.x = fxpos(target);
    record.y = fypos(target);
    record.semi = std::max(cell.hittime, t);
    record.time = cell.hitdur;
    record.extra = cell.hitparam;
    record.sound = "berry";
    queue(std::move(record));
  } else {
    // What lay here before gets its own record first, because sprite2 is overwritten just below.
    if (cell.sprite2) {
      outputq record = makerecord(cell.sprite2, 1, cell.hitdur, -1, target, 'A', 0);
      record.text = papersz(cell.ic2, cell.cnt2);
      record.semi = t;
      record.extra = cell.hitparam;
      queue(std::move(record));
    }
    cell.sprite2 = callcreate("jam"_ic);
    outputq record = makerecord(cell.sprite2, 110, 2560, target, target, '1', '1');
    record.path = pathfromto(source, target);
    record.semi = t;
    record.text = "jam";
    record.sound = "jam";
    queue(std::move(record));
  }
  cell.ic2 = "jam"_ic;
  cell.cnt2 = 0;
  makeprop(target);
  checkteddybearat(target, 2560);
  handletilesaround(target, 2560, false);
  handleorder("jam", 1, target, t);
}

void glogic::broom(int cell, int towardx, int towardy) {
  // The broom starts at the edge and sweeps back across the whole board.
  const int walk = towardy > 0 ? 6 : towardy < 0 ? 2 : towardx > 0 ? 0 : towardx < 0 ? 4 : 2, back = (walk + 4) % 8;
  // Walks until there is no further neighbour. A towardy above 0 walks by 6 and sweeps back by 2.
  // towardy decides when both directions are set, and with both at 0 the walk is 2.
  int edge = cell;
  while (nbr(edge, walk) >= 0) edge = nbr(edge, walk);

  auto show = [&](const char* name, frag start, frag duration, int to) {
    outputq record = makerecord(crec[edge].sprite1, 50, duration, edge, edge, 'Q', 'Q');
    record.semi = start;
    record.shorttext = name;
    record.path = pathfromto(edge, to);
    queue(std::move(record));
  };
  show("pbro", 0, settings.prebroom, edge);
  frag t = settings.prebroom;
  int last = edge;
  // The cells go off one broom apart: nine cells at 256 take 2304, which becomes the length of the
  // second record below.
  for (int c = edge; c >= 0; c = nbr(c, back)) {
    passthejam(last, c, t);
    doignite(c, t, -1, 's', settings.explode, settings.xexplode);
    t += settings.broom;
    last = c;
  }
  passthejam(last, last, t);
  show("bro", settings.prebroom, t - settings.prebroom, last);
}

void glogic::docleankind(int cell) {
  // Read once before the loop, since an ignition may change the piece itself. A colour of 0
  // ignites nothing; without that test it would match each cell whose base is also 0.
  const ic colour = baseofic(crec[cell].ic1);
  for (int c : uorder)
    if (colour && baseofic(crec[c].ic1) == colour) doignite(c, 0, cell, 'k', settings.explode, settings.xexplode);
}
