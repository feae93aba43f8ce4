/*
 * Lists the legal swaps of the board and chooses from them the hints, the tutorial examples or the
 * next move of the autopilot. happen_hints lets make_possibilities fill the shared list, takes it
 * over, and under autopilot thins it out and plays the rest on trial. It then walks the list from
 * its end, where the best move stands. The priority masks are rebuilt from the open orders at the
 * start of each listing, and getpriopoint reads them.
 */
#include "engine/colour_grid.h"
#include "engine/glogic.h"

namespace {

// What the pieces of a swap are, added to the shapes that it makes.
enum swapbit {
  // These bits share one word with the shapes of matchinfo, and the flags of both sides get added.
  // The gaps from bombcolour upwards take up the carry: 0x4000 twice gives 0x8000, which still
  // lies below twostriped.
  diagonalswap = 0x1,
  bombcolour = 0x4000,
  twostriped = 0x10000,
  twowrapped = 0x40000,
  stripedwrapped = 0x100000,
  bombstriped = 0x400000,
  bombwrapped = 0x1000000,
  twobombs = 0x4000000
};

// The lines that point at an example of each kind of move.
struct tutorialrow {
  const char* word;
  int flag;
};
constexpr tutorialrow tutorials[] = {
    {"tut 3", matchinfo::three}, {"tut 4", matchinfo::four}, {"tut 5", matchinfo::five}, {"tut s", matchinfo::square},
    {"tut t", matchinfo::tee},   {"tut l", matchinfo::ell},  {"tut d", diagonalswap},    {"tut cb", bombcolour},
    {"tut cbw", bombwrapped},    {"tut cbs", bombstriped},   {"tut cbcb", twobombs},     {"tut css", twostriped},
    {"tut csw", stripedwrapped}, {"tut cww", twowrapped}};

// The tests are independent, so a bomb with a coloured striped piece sets two bits. Pairs with one
// bomb count only when it is in a; striped and wrapped pairs count either way round.
int swapbits(const cellrec& a, const cellrec& b) {
  auto bomb = [](const cellrec& c) { return c.ic1 == '^'; };
  auto striped = [](const cellrec& c) { return (c.prop & bit::striped) != 0; };
  auto wrapped = [](const cellrec& c) { return (c.prop & bit::wrapped) != 0; };
  int bits = 0;
  if (bomb(a) && bomb(b)) bits |= twobombs;
  if (bomb(a) && wrapped(b)) bits |= bombwrapped;
  if (bomb(a) && striped(b)) bits |= bombstriped;
  if (bomb(a) && b.prop & bit::colours) bits |= bombcolour;
  if ((striped(a) && wrapped(b)) || (wrapped(a) && striped(b))) bits |= stripedwrapped;
  if (wrapped(a) && wrapped(b)) bits |= twowrapped;
  if (striped(a) && striped(b)) bits |= twostriped;
  return bits;
}

// Masks 0 and 1 hold the wanted and unwanted colours of ordinary pieces, 2 and 3 those of gingers.
// An open "eb" sets bit 1 of mask 0, and "c@" fills mask 3. The checks of length keep out kinds
// such as "ebee", whose second letter only looks like a colour.
void makepriomasks(glogic& g) {
  std::fill(std::begin(g.priomask), std::end(g.priomask), 0);
  for (int row = 0; row < orderrows; ++row) {
    const undoable& order = g.orders[row];
    if (order.ogoal <= 0 || order.ocount >= order.ogoal) continue;
    std::string_view kind = glogic::orderkinds[row];
    if (kind[0] != 'e' && kind[0] != 'c') continue;
    int unwanted = kind[0] == 'c';
    auto marked = [](char letter) { return oneof(letter, "%@&"); };
    if (kind[1] >= 'a' && kind[1] <= 'h') {
      uint8_t colour = uint8_t(1 << (kind[1] - 'a'));
      if (kind.size() == 2) g.priomask[unwanted] |= colour;
      if (kind.size() == 3 && marked(kind[2])) g.priomask[2 + unwanted] |= colour;
    } else if (kind.size() == 2 && marked(kind[1])) {
      g.priomask[2 + unwanted] = 0xff;
    }
  }
}

// Neither plain piece would complete a shape in the other cell. Only pieces that the analysis covers are ruled out.
bool hopeless(const glogic& g, int a, int b) {
  const cellmasks &ma = g.cmsk[a], &mb = g.cmsk[b];
  if (!ma.plainmark || !mb.plainmark) return false;
  uint32_t pa = g.crec[a].prop, pb = g.crec[b].prop;
  // The arrive masks are crossed because each piece lands in the cell of the other. Failing either
  // half is enough to drop the swap.
  return !((pa & ma.leavemask) | (pb & mb.leavemask)) || !((pa & mb.arrivemask) | (pb & ma.arrivemask));
}

}  // namespace

static int getpriopoint(const glogic& g, int cell) {
  if (cell < 0) return 0;
  uint32_t prop = g.crec[cell].prop;
  int special = prop & bit::gingers ? 2 : 0;
  // Unwanted is tested first, so a colour that is both wanted and unwanted costs 10 points.
  if (prop & g.priomask[special + 1]) return -10;
  return prop & g.priomask[special] ? 10 : 0;
}

int glogic::getpriopoints(int c1, int c2, int c3, int c4, int c5) {
  int points = 0;
  for (int c : {c1, c2, c3, c4, c5}) points += getpriopoint(*this, c);
  return points;
}

// Directed listing visits each pair from both ends, otherwise only from the lower cell. With
// countonly the counters and swapdirs are renewed but the list stays as it was.
void glogic::make_possibilities(bool directed, bool countonly) {
  if (!countonly) possibilities.clear();
  makepriomasks(*this);
  for (cellaux& cell : caux) cell.swapdirs = 0;
  possmoves = possspecial = possfour = possfive = 0;

  // While matches lie on the board some swaps beside them do not count. Without any, every legal swap does.
  colourgrid grid(*this);
  const bool choosy = grid.hasmatch(ncells);
  if (choosy) {
    makecnt();
    makeparfut();
  }

  for (int k = 0; k < ncells; ++k) {
    int a = uorder[k];
    if (!movablepiece(a)) continue;
    for (int j = 0; j < 8; j += diagdefault ? 1 : 2) {
      int b = lnk(a, j);
      if (b < 0 || (!directed && a > b) || !grid.promising(a, b) || (choosy && hopeless(*this, a, b))) continue;
      matchinfo mb, ma;
      mb.partner = a;
      ma.partner = b;
      if (!legalswapm(b, a, mb, ma, false)) continue;

      caux[a].swapdirs |= uint8_t(1 << j);
      // The partner sees the swap from the opposite side: direction 6 here is (6 + 4) % 8 = 2
      // there.
      caux[b].swapdirs |= uint8_t(1 << (j + 4) % 8);
      int bits = swapbits(crec[a], crec[b]);
      mb.flags |= bits;
      ma.flags |= bits;
      // Odd directions are diagonals. A side without flags stays at zero, so that being diagonal
      // alone never gets a swap listed.
      if (j % 2)
        for (matchinfo* side : {&mb, &ma})
          if (side->flags) side->flags |= diagonalswap;

      ++possmoves;
      for (const matchinfo* side : {&mb, &ma}) {
        for (int c : side->cells) possspecial += c >= 0 && crec[c].prop & bit::gingers;
        if (side->cells[4] >= 0)
          ++possfive;
        else if (side->cells[3] >= 0)
          ++possfour;
      }
      if (countonly) continue;

      // A directed entry describes only the side of the cell moved to. The other side gets its own
      // entry when the pair is visited from its other end.
      if (directed) mb = {};
      if (!(mb.flags + ma.flags)) continue;
      possibility move;
      move.shapekey = mb.flags + ma.flags;
      // k is below ncells and so only settles ties: with 81 cells, priority 10 and k 5 give 815,
      // while priority 11 starts at 891.
      move.priokey = (mb.prio + ma.prio) * ncells + k;
      move.from = b;
      move.to = a;
      move.mfrom = mb;
      move.mto = ma;
      possibilities.insert2(move);
      if (directed || !(bits & (stripedwrapped | twostriped))) continue;
      std::swap(move.from, move.to);
      std::swap(move.mfrom, move.mto);
      possibilities.insert2(move);
    }
  }
}

// Adds to what out already holds, so the caller can sum up many swaps. An illegal swap leaves it
// untouched, and one with a three on both sides adds two to three.
void glogic::countswap(int a, int b, countclass& out) {
  matchinfo ma, mb;
  if (!legalswapm(a, b, ma, mb, false)) return;
  out.maxgrav = std::max(out.maxgrav, crec[a].gravorder + crec[b].gravorder);
  for (const matchinfo* side : {&ma, &mb}) {
    for (int colour = 0; colour < 8; ++colour) out.colormatches[colour] += side->colorcount[colour];
    out.five += (side->flags & matchinfo::five) != 0;
    out.four += (side->flags & matchinfo::four) != 0;
    out.three += (side->flags & matchinfo::three) != 0;
    out.tshape += (side->flags & matchinfo::tee) != 0;
    out.lshape += (side->flags & matchinfo::ell) != 0;
    out.square += (side->flags & matchinfo::square) != 0;
  }
}

namespace {

// Self-play looks closer at a sample of the moves only: each has the same chance.
void reduce_possibilities(glogic& g, ordered<possibility>& list) {
  // 12 moves keep 5, 60 keep 15, and from 100 on it is 25.
  int n = list.count(), keep = n < 20 ? 5 : std::min(n / 4, 25);
  if (n <= keep) return;
  // Drawing from a copy leaves the random sequence of the game itself where it was.
  myrand chance = g.rng;
  chance.next();
  chance.next();
  ordered<possibility> kept;
  for (; !list.empty(); --n) {
    possibility move = list.takefirst();
    // n counts the moves left and keep the places left, so 5 of 12 gives the first move a chance
    // of 5/12. Once both are equal every remaining move is taken, which fills the places exactly.
    if (chance.below(n) >= keep) continue;
    kept.insert2(move);
    --keep;
  }
  list = std::move(kept);
}

// Plays each move for up to four ticks and ranks it by what the board is worth afterwards.
void reevaluate_possibilities(glogic& g, ordered<possibility>& list) {
  ordered<possibility> moves = std::exchange(list, {});
  ordered<possibility> waiting = std::exchange(g.possibilities, {});
  // With evaldepth raised, happen_hints returns at once instead of starting another search from
  // within a trial; simdepth holds back the records.
  ++g.reevaldepth;
  ++g.evaldepth;
  ++g.simdepth;
  ++g.evaluating;
  g.evalticks = 0;
  g.save_deepeval0();
  while (!moves.empty()) {
    possibility move = moves.takefirst();
    g.userabouttomove(0, false);
    g.movefrom = move.from;
    g.moveto = move.to;
    for (int ticks = 0; ticks < 4; ++ticks) {
      g.prevchanged = std::exchange(g.changed, 0);
      g.prevhappychanged = std::exchange(g.happychanged, 0);
      g.happen_xsomething();
      if (!g.changed && !g.happychanged) break;
    }
    // The value has to be read before the restore, which puts back the saved board for the next
    // trial.
    move.evalkey = g.score + g.evaluateboardplus();
    list.insert2(move);
    g.restore_deepeval0();
    g.movefrom = g.moveto = -1;
  }
  --g.evaluating;
  --g.simdepth;
  --g.evaldepth;
  --g.reevaldepth;
  g.possibilities = std::move(waiting);
}

// The word, the two sprites that swap, and the others of either shape: always twelve numbers.
void make_tut(glogic& g, const char* word, const possibility* move) {
  if (!move || g.tutcells[0] >= 0) return;
  bool forced = g.tutfrom[0] >= 0;
  if (forced && (g.tutto[0] < 0 || (move->from != g.tutfrom[0] && !(move->from == g.tutto[0] && g.tutboth[0])))) return;
  std::string line = compose("%s %d %d", word, g.crec[move->to].sprite1, g.crec[move->from].sprite1);
  for (const matchinfo* side : {&move->mto, &move->mfrom}) {
    int written = 0;
    for (int c : side->cells) {
      // The two swapped sprites already lead the line. A side of three that includes one of them
      // adds two sprites and three zeros.
      if (c < 0 || c == move->from || c == move->to) continue;
      line += compose(" %d", g.crec[c].sprite1);
      ++written;
    }
    for (; written < 5; ++written) line += " 0";
  }
  g.callback(line);
}

// While a move is forced, everything but its cells lies under the tutorial overlay.
void blockothers(glogic& g) {
  auto block = [&](bool all) {
    for (cellaux& cell : g.caux) cell.tutblock = all;
  };
  block(g.tutfrom[0] >= 0);
  if (g.tutfrom[0] >= 0) {
    g.caux[g.tutfrom[0]].tutblock = false;
    if (g.tutto[0] >= 0) g.caux[g.tutto[0]].tutblock = false;
  }
  if (g.tutcells[0] < 0) return;
  // A list of tutorial cells overrides the forced move: all is blocked again and only the listed
  // cells are freed, up to the first negative one.
  block(true);
  for (int c : g.tutcells) {
    if (c < 0) break;
    g.caux[c].tutblock = false;
  }
}

}  // namespace

// Returns true only when the autopilot has set automovefrom and automoveto.
bool glogic::happen_hints(bool quiet) {
  if (evaldepth) return false;
  const int before = gamestatus;
  send_bossin(false, false);
  if (!quiet && !simdepth) callback("clearhint");
  blockothers(*this);
  if (before >= 1) return false;

  check_winlose(false);
  make_possibilities(true, false);
  ordered<possibility> list = std::exchange(possibilities, {});
  if (autopilot && !evaluating) {
    reduce_possibilities(*this, list);
    reevaluate_possibilities(*this, list);
  }
  if (!gamestatus && happyending) gamestatus = std::exchange(happyending, 0);
  if (!simdepth && !endrecs && explodecount != blastprev) {
    outputq record = makerecord(0, 99, 0, -1, -1, 'E', 0);
    record.meta = "shout match";
    record.num1 = explodecount - blastprev;
    queue(std::move(record));
    ++endrecs;
  }

  const bool forced = tutfrom[0] >= 0 && tutto[0] >= 0;
  auto accepted = [&](const possibility& move) {
    if (!forced) return true;
    bool both = tutboth[0];
    return (move.from == tutfrom[0] || (both && move.from == tutto[0])) &&
           (move.to == tutto[0] || (both && move.to == tutfrom[0]));
  };
  constexpr int kinds = int(std::size(tutorials));
  const possibility *best = nullptr, *worst = nullptr, *examples[kinds] = {};
  for (auto move = list.rbegin(); move != list.rend(); ++move) {
    if (!accepted(*move)) continue;
    if (!best) best = &*move;
    worst = &*move;
    // Later moves overwrite earlier ones, so each tutorial line shows the lowest ranked move of
    // its kind. The pointers lead into list, which must stay unchanged until the hints are sent.
    for (int i = 0; i < kinds; ++i)
      if (move->mto.flags & tutorials[i].flag) examples[i] = worst;
  }

  if (best && !gamestatus && autopilot) {
    automovefrom = best->from;
    automoveto = best->to;
    if (autopilot == 4) autopilot = 0;
    boardchanged = 1;
    return true;
  }
  if (!quiet && best) {
    if (!simdepth) {
      callback("clearhint");
      for (int i = 0; i < kinds; ++i) make_tut(*this, tutorials[i].word, examples[i]);
      make_tut(*this, "hintw", worst);
      make_tut(*this, "hintb", best);
      make_tut(*this, "hint", best);
    }
    if (forced) {
      caux[tutfrom[0]].tutblock = caux[tutto[0]].tutblock = false;
      for (int c : best->mto.cells)
        if (c >= 0) caux[c].tutblock = false;
    }
  }
  // Some legal swaps are too odd to be listed; a shuffle would be content with them.
  if (!gamestatus && list.empty() && !hasswap()) {
    shufflekind = 2;
    return false;
  }
  if (!quiet && !simdepth) dotutblock();
  return false;
}
