// What the board does by itself between moves: chocolate, honey and magnets, snail emitters, growing ice, time bombs;
// and the triggers that go off when no match is left.
#include "engine/glogic.h"

namespace {

void countmagnetdown(glogic& g, int c) {
  cellrec& cell = g.crec[c];
  // Made before the counter drops, so that the line carries both values.
  outputq record = g.maketransform(cell.sprite1, cell.ic1, cell.ic1, cell.cnt1, cell.cnt1 - 1);
  record.time = g.settings.webmove;
  g.queue(std::move(record));
  --cell.cnt1;
  g.makeprop(c);
}

bool takeschocolate(const cellrec& cell) {
  if (cell.ic3 || cell.prop & bit::frozen) return false;
  bool coloured = shortcode(cell.ic1) && colourletter(first(cell.ic1));
  // A coloured piece is taken when it has no second letter or one of + - |; other marks protect
  // it.
  return cell.ic1 == '^' || (coloured && (!second(cell.ic1) || oneof(second(cell.ic1), "+-|")));
}

bool takeshoney(const cellrec& cell) {
  // Compares both bits at once: the piece has to be convertible and must not be held.
  return cell.ic2 != 'h' && (cell.prop & (bit::convertible | bit::held)) == bit::convertible;
}

// Queues the spreading as actions and changes nothing yet, so a cell taken in this turn does not
// spread further in the same turn. Directions 0 and 4 count in board mode 4 only.
void spread(glogic& g, int c, int prio, bool (*takes)(const cellrec&)) {
  for (int k : {6, 2, 0, 4}) {
    if (k % 4 == 0 && g.boardmode != 4) continue;
    if (g.nbr(c, k) < 0) continue;  // no portal leads out of the board
    int to = g.lnk(c, k);
    if (to < 0 || !takes(g.crec[to])) continue;
    action made;
    made.prio = prio;
    made.cell = to;
    made.from = c;
    g.addaction(made);
  }
}

}  // namespace

// Runs once per due phase. Magnets count down and honey spreads in any case, but # and $ pieces
// need a move to have been made and `ghosthits` to be 0.
int glogic::happen_chocolate() {
  if (!due(once::chocolate)) return 0;
  for (int c : uorder) {
    const cellrec& cell = crec[c];
    if (cell.ic1 == "magn"_ic && cell.cnt1) countmagnetdown(*this, c);
    if (oneof(first(cell.ic1), "#$") && moveserial && !ghosthits && !(cell.prop & bit::immovable))
      spread(*this, c, action::chocolate, takeschocolate);
    if (first(cell.ic2) == 'h') spread(*this, c, action::honey, takeshoney);
  }
  // The queued actions are carried out after the whole board was read, so the order of cells
  // cannot make the spreading chain.
  action::doit(*this);
  if (!boardchanged) return 0;
  happen_syncreal(closedby::phase);
  happen_fallrepeat();
  return 1;
}

namespace {

// A colour that the board still lacks, -1 none.
int choosesnailcolour(glogic& g, const int (&count)[6]) {
  int order[8];
  for (int i = 0; i < g.ncolors; ++i) order[i] = i;
  // The shuffle settles ties, since a later colour has to score strictly more to replace the
  // first.
  for (int i = 0; i < g.ncolors; ++i) std::swap(order[i], order[g.rng.below(g.ncolors)]);
  int best = -1, most = 0;
  for (int i = 0; i < g.ncolors; ++i) {
    int colour = order[i];
    // The counts and targets hold six colours, though `ncolors` may be larger.
    if (colour >= 6) continue;
    int wanted = (count[colour] < g.snail[colour][0]) + (count[colour] < g.snail[colour][1]);
    if (wanted <= most) continue;
    most = wanted;
    best = colour;
  }
  return best;
}

// The piece that an emitter place would push in, 0 none.
ic choosesnail(glogic& g, int place, const int (&count)[6]) {
  // The colour is drawn even if the place has its own list. Moving this below the test would
  // change the sequence of random numbers for everything after it.
  const int colour = choosesnailcolour(g, count);
  if (!g.specs[place].empty()) {
    piece drawn;
    g.newnewgift2(place, drawn.code, drawn.count, place, false);
    return drawn.code == '.' ? 0 : drawn.code;
  }
  if (colour < 0) return 0;
  const int* weights = g.snailtypes;
  const int sum = weights[0] + weights[1] + weights[2];
  char mark = '@';
  if (sum) {
    int drawn = g.rng.below(sum);
    // Weights 2, 1, 1 give a sum of 4: 0 and 1 mean '@', 2 means '&' and 3 means '%'. With no
    // weights it stays '@'.
    mark = drawn < weights[0] ? '@' : drawn < weights[0] + weights[1] ? '&' : '%';
  }
  return withsecond(ic('a' + colour), mark);
}

struct placement {
  int cell = -1;
  ic code = 0;
  int score = 0;
};

// Tries every free place three times and keeps the calmest board.
placement bestplacement(glogic& g, int& trials) {
  int count[6] = {};
  for (const cellrec& cell : g.crec)
    if (cell.prop & (bit::ginger1 | bit::ginger2 | bit::ginger3))
      for (int i = 0; i < 6; ++i) count[i] += cell.prop >> i & 1;

  placement best;
  // Works on a copy, so the loop keeps its order even if the trials reorder `uorder`.
  const std::vector<int> order = g.uorder;
  for (int m : order) {
    if (g.cscr[m].semitmark || !g.clay[m].omark) continue;
    for (int attempt = 0; attempt < 3; ++attempt) {
      ic code = choosesnail(g, m, count);
      if (!code) continue;
      ++trials;
      // A raised `simdepth` marks the insertion as a trial, and the saved board is brought back
      // whether or not the piece went in.
      ++g.simdepth;
      g.save_snail();
      bool in = g.insertat(m, code) == 0;
      --g.simdepth;
      if (in) {
        int score = g.makecnt() + 10 * g.snailbadness();
        // Lower is calmer. Equal scores keep the earlier find.
        if (best.cell < 0 || score < best.score) best = {m, code, score};
      }
      g.restore_snail();
    }
    if (!g.specs[m].empty()) {
      colourpool& pool = g.crec[m].lookahead;
      pool.number[0] = pool.next++;
    }
  }
  return best;
}

}  // namespace

// Plays up to `msepr` insertions. Each round judges the board that the round before left, and
// `semitmark` keeps a place from being used twice.
int glogic::happen_semit() {
  seedfeed();
  if (!due(once::semit) || !moveserial) return 0;
  for (cellscratch& cell : cscr) cell.semitmark = false;
  int trials = 0;
  for (int i = 0; i < msepr; ++i) {
    placement best = bestplacement(*this, trials);
    if (best.cell < 0) break;
    insertat(best.cell, best.code);
    cscr[best.cell].semitmark = true;
    happen_syncreal(closedby::other);
  }
  if (!trials) return 0;
  ++boardchanged;
  happen_syncreal(closedby::phase);
  happen_fallrepeat();
  return trials;
}

namespace {

bool growable(ic code, iccount count, ic kind) { return code == kind && hitcounterofc(count) < maxcounterofc(count); }

}  // namespace

int glogic::happen_ice() {
  if (!due(once::ice) || icehits || !moveserial) return 0;
  int able = 0;
  for (const cellrec& cell : crec)
    able += growable(cell.ic3, cell.cnt3, "ice"_ic) + growable(cell.ic1, cell.cnt1, "iccr"_ic);
  const auto [share, of, least, most] = icegrow;
  // With 7 able pieces and a share of 1 in 2, the limit is 3, rounded down. If `of` is 0, the cell
  // count serves as the limit. `most` is applied before `least`, so `least` wins if they clash.
  int limit = of ? able * share / of : ncells;
  if (most > 0) limit = std::min(limit, most);
  limit = std::max(limit, least);

  int grown = 0, records = 0;
  auto grow = [&](int c, ic code, iccount& count, int sprite) {
    iccount before = count;
    sethitcounterofc(count, hitcounterofc(count) + 1);
    makeprop(c);
    // In a simulation the counter grows but no line is queued, and the returned number counts
    // lines.
    if (simdepth) return;
    outputq record = maketransform(sprite, code, code, before, count);
    record.time = settings.webmove;
    record.sound = "incrice";
    queue(std::move(record));
    ++records;
  };
  for (int i = 0; i < ncells && grown < limit; ++i) {
    const int c = fallorder[i];
    cellrec& cell = crec[c];
    if (growable(cell.ic3, cell.cnt3, "ice"_ic)) {
      grow(c, cell.ic3, cell.cnt3, cell.sprite3);
      ++grown;
    }
    if (cell.ic1 != "iccr"_ic) continue;
    if (growable(cell.ic1, cell.cnt1, "iccr"_ic)) grow(c, cell.ic1, cell.cnt1, cell.sprite1);
    ++grown;  // a full one uses up its turn
  }
  return records;
}

// A bomb at 1 runs out; higher ones lose one. A 3 therefore goes to 2, then to 1, and runs out at
// the third call. Once `bombsout` is set the others no longer tick. If the game already has a
// status, a bomb at 1 simply stays there.
int glogic::happen_timebombs() {
  if (!due(once::timebombs) || !moveserial) return 0;
  auto bomb = [](const cellrec& cell) { return cell.ic1 >= 'a' && cell.ic1 <= 'f' && cell.cnt1 > 0; };
  int acted = 0;
  for (const cellrec& cell : crec) {
    if (!bomb(cell) || cell.cnt1 != 1) continue;
    ++acted;
    if (!gamestatus) ++bombsout;
  }
  if (bombsout) return acted;
  for (int c : uorder) {
    cellrec& cell = crec[c];
    if (!bomb(cell) || cell.cnt1 < 2) continue;
    if (!simdepth) {
      outputq record = makerecord(cell.sprite1, 0, 0, c, c, 'C', 0);
      record.text = charsz(cell.ic1, cell.cnt1);
      record.shorttext = charsz(cell.ic1, cell.cnt1 - 1);
      queue(std::move(record));
      queuesound("bombtick", 0, -1, cell.sprite1);
    }
    --cell.cnt1;
    makeprop(c);
    ++acted;
  }
  return acted;
}

// Whether hits remove the piece in the end. Others would go off for ever.
static bool givesway(const cellrec& cell) {
  // Ruled out first, whatever the code is.
  if (underbee(cell)) return false;
  switch (cell.ic1) {
    case "cook"_ic:
    case "golm"_ic:
    case "golw"_ic:
    case "iccr"_ic:
    case "quad"_ic:
      return true;
  }
  return cell.prop & bit::egg || (shortcode(cell.ic1) && !oneof(first(cell.ic1), "$kv"));
}

int glogic::xhappen_2nd() {
  return ignitecells([](const cellrec& cell) { return oneof(second(cell.ic1), "`'") && givesway(cell); });
}

int glogic::xhappen_bridge() {
  return ignitecells([](const cellrec& cell) { return cell.ic4 == ':' && cell.ic1 && givesway(cell); });
}

// Colour bombs that were hit fire by themselves, one in each matching step.
int glogic::xhappen_cbb() {
  if (!listcells([](const cellrec& cell) { return cell.ic1 == "cbb"_ic && !underbee(cell); })) return 0;
  // `listcells` has just put its finds into `fallorder`, so the first entry is the one to fire.
  const int c = fallorder[0];
  caux[c].hitkind = hit::plain;
  caux[c].hitfrom = -1;
  const int before = sparkcount;
  docbomb(c);
  // Reports 1 only if the sparks grew, so a bomb that achieves nothing does not count as a step.
  return sparkcount != before;
}

int glogic::xhappen_matr() {
  const int count = listcells([](const cellrec& cell) { return cell.ic1 == "matr"_ic; });
  for (int i = 0; i < count; ++i) {
    crec[fallorder[i]].ic1 = 0;
    makeprop(fallorder[i]);
  }
  return count;
}
