// What the pieces are that enter the board: many fills are tried, and the one that suits the player's situation best is
// kept. Players who are behind get moves and goal pieces, those who are ahead do not.
#include <optional>

#include "engine/colour_grid.h"
#include "engine/glogic.h"

namespace {

// How fills are judged. The bonuses count fives and the other big shapes.
struct policy {
  bool avoid = false;     // no piece that would complete a line at once
  bool nice = false;      // reward moves in the goal colours
  bool mean = false;      // and here they count against the fill
  bool below = false;     // so do all other moves
  bool deep = false;      // reward moves far down
  bool gifthelp = false;  // plain random colours
  bool fivebonus = false, fourbonus = false;

  bool weighsswaps() const { return nice || mean || below || deep || fivebonus || fourbonus; }
};

struct census {
  int bombs = 0, fours = 0, inplay = 0;
  bool shaky = false;  // something will still go off by itself
};

census takecensus(const glogic& g) {
  census found;
  for (const cellrec& cell : g.crec) {
    found.bombs += cell.ic1 == '^';
    found.fours += (cell.prop & bit::special) != 0;
    found.inplay += (cell.ic1 == 'k') + ((cell.prop & bit::gingers) != 0);
    found.shaky |= cell.ic1 == "cbb"_ic || cell.prop & bit::primed;
  }
  return found;
}

// The progress that a player should have made by now: a band that narrows from the first move to the last.
struct funnel {
  int low, high;
  explicit funnel(const glogic& g, int left) : low(left), high(left) {
    const int64_t moves = g.movemax, now = g.movecur + g.emtmoveadd;
    if (moves < 1) return;  // without a limit there is no band
    const int64_t start = g.emtleft0, widest = g.emtfunnelstart, narrowest = g.emtfunnelend;
    high = int(((start + widest) * (moves - now) + narrowest * now) / moves - g.emtoffset);
    low = int(((start - widest) * (moves - now) - narrowest * now) / moves - g.emtoffset);
  }
};

policy choosepolicy(const glogic& g, int left, const funnel& band, const census& board, bool steady) {
  const bool lastmove = g.movecur == g.movemax;
  const bool fives = !board.bombs || lastmove, fours = !board.fours || lastmove;
  policy p;
  if (g.matrpending) {
    p.avoid = p.mean = p.deep = true;
  } else if (g.gamestatus >= 1) {
    p.avoid = true;
  } else if (!left) {
    p.avoid = !g.noobjective;
  } else if (g.emtflags & 1) {
    // The level wants no help.
  } else if (g.revived) {
    p.nice = p.gifthelp = true;
    p.fivebonus = fives;
    p.fourbonus = fours;
  } else if (lastmove) {
    p.avoid = p.nice = p.gifthelp = p.fivebonus = p.fourbonus = true;
  } else if (g.movecur < g.emtbegin) {
    p.avoid = true;
  } else if (g.emtdevmode) {
    // Level authors see the plain board.
  } else if (left > band.high) {
    p.nice = true;
    p.fivebonus = fives;
    p.fourbonus = fours;
  } else if (left < band.low) {
    p.avoid = p.mean = p.below = true;
  }
  if (!steady || g.gamestatus) {
    p.avoid = true;
    p.nice = p.mean = p.fivebonus = p.fourbonus = false;
  }
  return p;
}

// Counts the special pieces on the board for the orders that want them.
void countstuffbeforefallos(glogic& g) {
  for (undoable& order : g.orders) order.onboard = 0;
  for (const cellrec& cell : g.crec) {
    if (!(cell.prop & bit::gingers)) continue;
    std::string name = 'e' + letters(cell.ic1), any = {'e', second(cell.ic1)};
    for (int row = 0; row < orderrows; ++row)
      g.orders[row].onboard += glogic::orderkinds[row] == name || glogic::orderkinds[row] == any;
  }
}

// Collects what a gift may be and how much of each colour the goals still need.
struct wanted {
  int colours[8] = {};
  int special = 0;           // special pieces
  bool specialgift = false;  // one of them may be a gift
};

wanted listgifts(glogic& g) {
  wanted w;
  g.giftcodes.clear();
  for (int row = 0; row < orderrows; ++row) {
    const undoable& order = g.orders[row];
    std::string_view kind = glogic::orderkinds[row];
    if (kind[0] != 'e') continue;
    const int left = order.ogoal - order.ocount;
    const bool missing = order.onboard + order.ocount < order.ogoal;
    if (kind[1] >= 'a' && kind[1] <= 'h' && (kind.size() == 2 || (kind.size() == 3 && oneof(kind[2], "%&+-/@_|")))) {
      if (left > 0) w.colours[kind[1] - 'a'] += left;
      if (kind.size() == 3 && oneof(kind[2], "%&_@")) {
        if (missing) g.giftcodes.push_back(makeic(kind.substr(1)));
        w.special += std::max(left, 0);
      }
    } else if (kind.size() == 2 && oneof(kind[1], "%&_@")) {
      for (int i = 0; missing && i < g.ncolors; ++i) g.giftcodes.push_back(withsecond(g.colorletters[i], kind[1]));
      w.special += std::max(left, 0);
    } else if (kind.size() == 3 && kind[1] == 'l' && order.ogoal > 0) {
      w.colours[kind[2] - 'A'] += left;
    }
  }
  w.specialgift = !g.giftcodes.empty();
  if (g.goldgot < g.goal_gold) g.giftcodes.push_back('k');
  return w;
}

// Whether a fill must bring a gift; without one the list of gifts is emptied.
bool needsgift(glogic& g, const wanted& w, const census& board, const funnel& band, int left, bool steady) {
  const int need = w.specialgift ? w.special : g.goal_gold - g.goldgot;
  bool give = false;
  if (board.inplay < need) {
    if (g.revived || g.movecur == g.movemax) {
      give = true;
    } else {
      uint32_t chance = g.rng.x * myrand::multiplier + myrand::increment;
      give = (chance ^ chance >> 14) & 1;
      if (left > band.high) give = true;
      if (left < band.low) give = false;
      if (!board.inplay || board.inplay < g.goldmin) give = true;
      if (g.goldmax && board.inplay >= g.goldmax) give = false;
    }
    if (!g.revived && !steady) give = false;
  }
  if (!give) g.giftcodes.clear();
  return give && !board.inplay;
}

void choosegiftcells(glogic& g, const wanted& w, const funnel& band, int left, bool shaky, bool stable) {
  for (cellscratch& cell : g.cscr) cell.giftok = false;
  if (shaky || g.matrpending || !stable) return;
  const bool broad = w.specialgift || g.revived || g.movecur == g.movemax || left > band.high;
  const bool collecting = g.noobjective || g.gamestatus <= 0;
  for (int c : g.uorder) {
    if (g.crec[c].ic1 != hidden::placeholder || !(broad || g.clay[c].entry)) continue;
    if (!w.specialgift && collecting && g.wouldcollectat(c, 'k')) continue;
    g.cscr[c].giftok = true;
  }
}

void put(glogic& g, int c, piece p) {
  g.crec[c].ic1 = p.code;
  g.crec[c].cnt1 = p.count;
  g.makeprop(c);
}

// Draws a piece for one placeholder, again while it would be collected or complete a line at once.
void drawpiece(glogic& g, int c, const policy& p) {
  const int entry = g.fallos[g.cscr[c].fallonum].entry;
  if (entry < 0) return put(g, c, {'g', 0});
  const piece none = {~0u, 0};
  piece last[3] = {none, none, none};
  const int gifts = g.giftsgiven;
  for (int draw = 0; draw < 100; ++draw) {
    g.giftsgiven = gifts;
    piece drawn;
    g.newnewgift2(entry, drawn.code, drawn.count, c, p.gifthelp);
    put(g, c, drawn);
    if (drawn == last[0] || drawn == last[1] || drawn == last[2]) break;
    last[draw % 3] = drawn;
    if (!g.wouldcollectat(c, drawn.code) && !(p.avoid && g.maybewouldmatchat(c))) break;
  }
  colourpool& pool = g.crec[entry].lookahead;
  pool.number[0] = pool.next++;
}

// Counts what the swaps of the board would make. Most lie too far from the new pieces to change from try to try.
class swapcounter {
 public:
  explicit swapcounter(glogic& g) : g(g) {
    bool near[256] = {};
    for (int c = 0; c < g.ncells; ++c)
      if (g.cscr[c].fallonum) markreach(c, near);
    colourgrid grid(g);
    for (int a = 0; a < g.ncells; ++a)
      for (int k = 0; k < 8; k += g.diagdefault ? 1 : 2) {
        const int b = g.opn(a, k);
        if (b <= a) continue;
        if (near[a] || near[b])
          open.push_back({uint8_t(a), uint8_t(b)});
        else if (grid.promising(b, a))
          g.countswap(b, a, fixed);
      }
  }

  countclass countposs() const {
    countclass found = fixed;
    colourgrid grid(g);
    for (auto [a, b] : open)
      if (grid.promising(b, a)) g.countswap(b, a, found);
    return found;
  }

 private:
  // Shapes at a cell reach two columns and rows back and four on.
  void markreach(int c, bool (&near)[256]) const {
    for (int y = g.yof(c) - 4; y <= g.yof(c) + 2; ++y)
      for (int x = g.xof(c) - 4; x <= g.xof(c) + 2; ++x)
        if (g.oncells(x, y)) near[g.cellat(x, y)] = true;
  }

  glogic& g;
  countclass fixed;
  std::vector<std::pair<uint8_t, uint8_t>> open;
};

int scorefill(glogic& g, const swapcounter& swaps, const policy& p, const wanted& w) {
  const countclass found = swaps.countposs();
  const int moves =
      (found.four + found.tshape + found.lshape) * 100 + found.three + (g.quadfish ? 0 : found.square * 10);
  const int quad = g.quadfish ? found.square * 50000 : 0;
  const int total = found.five * 1000 + moves + quad;
  int goalcolours = 0;
  for (int k = 0; k < 8; ++k) goalcolours += std::max(w.colours[k], 0) * found.colormatches[k];

  int score = 0;
  if (p.fivebonus) score += found.five * 1000;
  if (p.fourbonus) score += moves;
  if (p.nice) score += quad + goalcolours;
  if (p.below) score -= total;
  if (p.mean) score -= goalcolours;
  if (p.deep) score += found.maxgrav * 10000 - total;
  return score;
}

// A refill draws from the pools of entry cells only.
void keeppools(glogic& g, colourpool cellscratch::*backup) {
  for (int c = 0; c < g.ncells; ++c)
    if (g.clay[c].entry) g.cscr[c].*backup = g.crec[c].lookahead;
}
void bringpools(glogic& g, colourpool cellscratch::*backup) {
  for (int c = 0; c < g.ncells; ++c)
    if (g.clay[c].entry) g.crec[c].lookahead = g.cscr[c].*backup;
}

// The pools as every try finds them, and as the best one left them.
void saveamore(glogic& g) { keeppools(g, &cellscratch::amore); }
void restoreamore(glogic& g) { bringpools(g, &cellscratch::amore); }
void saveamoresel(glogic& g) { keeppools(g, &cellscratch::amoresel); }
void restoreamoresel(glogic& g) { bringpools(g, &cellscratch::amoresel); }

void keepfill(glogic& g) {
  saveamoresel(g);
  for (int c = 0; c < g.ncells; ++c)
    if (g.cscr[c].fallonum) g.cscr[c].fill = {g.crec[c].ic1, g.crec[c].cnt1};
}

void tryfills(glogic& g, const policy& p, const wanted& w, bool giftneeded) {
  const int tries = g.reevaldepth ? 1 : 1024;
  // Counting swaps is most of the work, and needless where there is no choice or the policy does not ask for them.
  std::optional<swapcounter> swaps;
  if (tries > 1 && p.weighsswaps()) swaps.emplace(g);
  int goal = 64, best = 0, found = 0;
  for (int t = 0; t < tries && (t < goal || (!found && g.matrpending)); ++t) {
    g.giftsgiven = 0;
    restoreamore(g);
    g.makeuorder();
    for (int c : g.uorder) {
      if (!g.cscr[c].fallonum) continue;
      g.rng.next();
      drawpiece(g, c, p);
    }
    const bool stable = g.isstable2(!p.avoid);
    const int score = (swaps ? scorefill(g, *swaps, p, w) : 0) - (stable ? 0 : 100000);
    const bool better = (score > best || t == 0) && (!giftneeded || g.giftsgiven);
    const bool chosen = better || (!found && g.matrpending);
    if (chosen || t == 0) keepfill(g);  // the first try stays if no other is chosen
    if (!chosen) continue;
    found += stable;
    best = score;
    goal = std::max(goal, 2 * t);
  }
}

// Gives the entered pieces their sprites, and the board its pieces.
void handout(glogic& g) {
  for (size_t j = 1; j < g.fallos.size(); ++j) {
    fallo& record = g.fallos[j];
    const cellrec& cell = g.crec[record.cell];
    record.filled = record.same == int(j) ? piece{cell.ic1, cell.cnt1} : g.fallos[record.same].filled;
    record.sprite = g.callcreate(record.filled.code, record.filled.count);
  }
  for (int k = 0; k < g.fallocount; ++k) {
    const fallo& record = g.fallos[g.fallos[k].placeholder];
    const int c = g.fallos[k].placeholdercell;
    g.crec[c].sprite1 = record.sprite;
    put(g, c, record.filled);
  }
}

}  // namespace

void glogic::fillfallos_emt2() {
  const int left = calcprogressleftint();
  const funnel band(*this, left);
  abovetarget = left > band.high;
  belowtarget = left < band.low;
  const bool stable = isstable2(false);
  const census board = takecensus(*this);
  const bool steady = stable && !board.shaky;
  enumerategravity();
  const policy p = choosepolicy(*this, left, band, board, steady);
  if (!simdepth) callbackf("CSV,%d,%d,%d,%d", movecur, left, band.low, band.high);

  saveamore(*this);
  saveamoresel(*this);
  countstuffbeforefallos(*this);
  const wanted w = listgifts(*this);
  const bool giftneeded = needsgift(*this, w, board, band, left, steady);
  choosegiftcells(*this, w, band, left, board.shaky, stable);
  for (int c = 0; c < ncells; ++c)
    if (cscr[c].fallonum) put(*this, c, {});

  tryfills(*this, p, w, giftneeded);
  restoreamoresel(*this);
  for (int c = 0; c < ncells; ++c)
    if (cscr[c].fallonum) put(*this, c, cscr[c].fill);
  handout(*this);
  if (!movecur) emtleft0 = calcprogressleftint();
}

namespace {

bool markedcolour(ic code) {
  char letter = first(code);
  return shortcode(code) && ((letter >= 'a' && letter <= 'g') || letter == '?') && oneof(second(code), "%&+-/@_|");
}

bool plaincolour(ic code) { return (code >= 'a' && code <= 'g') || code == '?'; }

// The pieces that may enter through a cell. At the first fall lists with special pieces give only their colours.
std::vector<piece> candidates(const glogic& g, int entry) {
  if (g.emtflags & 2) return {};
  const std::vector<piece>& items = g.specs[entry];
  bool special = false;
  for (const piece& item : items) special |= markedcolour(item.code) || (plaincolour(item.code) && item.count);
  if (!g.matrpending || !special) return items;
  std::vector<piece> colours;
  for (const piece& item : items)
    if (markedcolour(item.code) || plaincolour(item.code)) colours.push_back({ic(first(item.code)), 0});
  return colours;
}

}  // namespace

void glogic::newnewgift2(int entry, ic& code, iccount& count, int cell, bool plain) {
  count = 0;
  if (reevaldepth) {
    code = hidden::trialpiece;
    return;
  }
  if (!giftcodes.empty() && !giftsgiven && !matrpending && cscr[cell].giftok) {
    code = giftcodes[rng.below(int(giftcodes.size()))];
    ++giftsgiven;
    return;
  }
  const celllayout& defined = clay[cell];
  if (matrpending && first(defined.dic1) != '?') {
    code = defined.dic1;
    count = defined.dcnt1;
    return;
  }

  // The same entry draws the same colours in the same order, whatever happened elsewhere on the board.
  auto draw = [&](int n) {
    if (plain) return rng.below(n);
    colourpool& pool = crec[entry].lookahead;
    std::swap(pool.number[0], pool.number[rng.below(15)]);
    return n < 1 ? 0 : int(modit(seed, uint32_t(pool.number[0]), uint32_t(entry)) % uint32_t(n));
  };
  const std::vector<piece> items = candidates(*this, entry);
  for (int draws = 0; draws < 100; ++draws) {
    piece drawn = items.empty() ? piece{'?', 0} : items[draw(int(items.size()))];
    if (!drawn.code || drawn.code == ',') drawn = {};  // nothing enters
    if (first(drawn.code) == '?') drawn.code = withfirst(drawn.code, colorletters[draw(ncolors)]);
    if (gamestatus || matrpending) {
      if (oneof(second(drawn.code), "%&+-@_|")) drawn.code = withsecond(drawn.code, 0);
      if (plaincolour(drawn.code)) drawn.count = 0;
      if (matrpending && drawn.code >= 'a' && drawn.code <= 'f')
        drawn = {withfirst(defined.dic1, first(drawn.code)), defined.dcnt1};
    }
    code = drawn.code;
    count = drawn.count;
    if (!wouldcollectat(cell, code)) return;
    plain = true;
  }
}

bool glogic::wouldcollectat(int cell, ic code) {
  if (!clay[cell].exit || (!noobjective && gamestatus > 0)) return false;
  if (crec[cell].ic1 == hidden::trialpiece || crec[cell].prop & bit::immovable) return false;
  const ic base = collectfilt(code);
  bool collected = specs[cell].empty() && code == 'k';
  for (const piece& item : specs[cell]) collected |= item.code == code || item.code == base;
  if (evaluating && evalticks % 100 == 0) callbackf("wouldcoll @%d:%d", collected, cell);
  return collected;
}

bool glogic::maybewouldmatchat(int cell) const {
  const uint32_t own = crec[cell].prop & 0xff;
  if (crec[cell].prop & (bit::frozen | bit::immovable) || !own) return false;
  auto colours = [&](int c) { return c < 0 ? 0 : crec[c].prop & 0xff; };
  uint32_t near[8], far[8];
  for (int k = 0; k < 8; ++k) {
    int n = opn(cell, k);
    near[k] = colours(n);
    far[k] = k % 2 || n < 0 ? 0 : colours(opn(n, k));
  }
  for (int k = 0; k < 8; k += 2) {
    int next = (k + 2) % 8;
    if ((near[k] & far[k]) == own || (near[k] & near[k + 1] & near[next]) == own) return true;
  }
  return (near[0] & near[4]) == own || (near[2] & near[6]) == own;
}
