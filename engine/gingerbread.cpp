// Pieces that move by themselves after the player: "@" pieces are drawn to magnets and walkers follow paths home; "&",
// "%" and "_" pieces choose the exchange, or the throw of ice, that leaves the player the poorest board.
#include <climits>

#include "engine/glogic.h"

namespace {

// Masking both bits and comparing with one tests two things at once: the piece falls and it is not
// held.
bool loosepiece(const cellrec& cell) { return (cell.prop & (bit::falls | bit::held)) == bit::falls; }

// Without "stup" every mover is weighed. With it the first movers of the visiting order are enough, the fewer the
// higher the percentage.
int carelessness(const glogic& g) {
  // A nonzero fixstup wins over emt, which counts only while stup is set. Negative results are
  // kept; they push the callers' limits beyond the board, so every mover is weighed.
  return std::clamp(g.settings.fixstup ? g.settings.fixstup : g.settings.stup ? g.emt : 0, -10000, 100);
}

// Only the ic1 layer travels, covers stay with their cells. A second call puts the pieces back,
// which the trial exchanges below rely on.
void swappieces(glogic& g, int a, int b) {
  std::swap(g.crec[a].sprite1, g.crec[b].sprite1);
  std::swap(g.crec[a].ic1, g.crec[b].ic1);
  std::swap(g.crec[a].cnt1, g.crec[b].cnt1);
  g.makeprop(a);
  g.makeprop(b);
}

// Both pieces change places on the screen.
void showswap(glogic& g, int a, int b, char kind, frag duration, const char* sound = nullptr) {
  // Call this before swappieces, because the sprites are read from the cells they are leaving.
  // Simulated play queues nothing.
  for (int i = 0; i < 2 && !g.simdepth; ++i) {
    const int from = i ? b : a, to = i ? a : b;
    outputq record = g.makerecord(g.crec[from].sprite1, 0, duration, from, to, kind, char('0' + i));
    record.sound = sound;
    record.path = g.pathfromto(from, to);
    g.queue(std::move(record));
  }
}

// ---- The walks of "@" pieces (to a magnet) and walkers (to a home)

struct walkstep {
  // `source` is the magsrc of the cell stepped to, and `chance` decides between steps of equal
  // distance.
  int from = -1, to = -1, source = -1, distance = 0;
  uint32_t chance = 0;
};

// Where its shortest way is closed a walker waits. From any other way it would turn back at the next step, for ever.
bool shortestway(glogic& g, int from, int to) {
  for (int k = 0; k < 8; k += 2) {
    const int n = g.opn(from, k);
    // A magdist of 0 means that no distance is known there, so such a neighbour does not count as
    // a nearer one.
    if (n >= 0 && g.cscr[n].magdist && g.cscr[n].magdist < g.cscr[to].magdist) return false;
  }
  return true;
}

// Looks at each mover and its open neighbours and keeps the step that ends nearest to a source. It
// only reads the board; makestep carries the step out.
walkstep findstep(glogic& g, bool walker) {
  walkstep best;
  for (int v = 0; v < g.ncells; ++v) {
    const ic mover = g.crec[v].ic1;
    if (walker ? mover != "mosh"_ic : !shortcode(mover) || second(mover) != '@') continue;
    for (int k = 0; k < 8; k += walker ? 2 : 1) {
      // Drawn before any test, so the number of draws depends on the movers alone, 8 for an "@"
      // piece and 4 for a walker, and not on what lies around them.
      const uint32_t chance = g.rng.next();
      const int n = g.opn(v, k);
      if (n < 0) continue;
      const cellrec& there = g.crec[n];
      const int distance = g.cscr[n].magdist;
      const bool open = there.ic1 == "home"_ic || there.ic1 == "magn"_ic || loosepiece(there) || (walker && !there.ic1);
      // The step must lead strictly nearer: from distance 5 only 1 to 4 will do. A mover whose own
      // distance is 0 therefore finds no step.
      if (!open || second(there.ic1) == '@' || there.ic2 == "patb"_ic || !distance || distance >= g.cscr[v].magdist)
        continue;
      if (walker ? !shortestway(g, v, n) : g.willpoofginger(v, n)) continue;
      // Without k3game2 an "@" candidate at distance 1 cannot displace a farther one: after a best
      // of 3, a 2 replaces it but a 1 does not. It is still taken when it comes first.
      const bool nearer = distance < best.distance && (walker || distance > (g.k3game2 ? 0 : 1));
      const bool luckier = distance == best.distance && chance > best.chance;
      if (best.from < 0 || nearer || luckier) best = {v, n, g.cscr[n].magsrc, distance, chance};
    }
  }
  return best;
}

// The path runs from the mover to the source of the attraction, not just to the next cell.
void showeffect(glogic& g, const walkstep& s, frag duration, char kind, const char* name, const char* sound) {
  if (g.simdepth) return;
  outputq record = g.makerecord(g.crec[s.from].sprite1, 50, duration, s.from, s.source, kind, kind);
  record.id2 = g.crec[s.source].sprite1;
  record.path = g.pathfromto(s.from, s.source);
  if (name) record.shorttext = name;
  record.sound = sound;
  g.queue(std::move(record));
}

// The walker leaves the board here and the home's cell is not written. Its sprite and code go into
// the records before they are cleared; in simulated play the records are skipped, but the removal
// and the order still count.
void arrive(glogic& g, const walkstep& s) {
  const frag duration = g.settings.ginger5move;
  if (!g.simdepth) {
    const int sprite = g.crec[s.from].sprite1;
    outputq welcome = g.makerecord(sprite, 50, 0, s.from, s.from, 'o', 'o');
    welcome.sound = "ginger6moveh";
    g.queue(std::move(welcome));
    outputq move = g.makerecord(sprite, 0, duration, s.from, s.to, '0', '0');
    move.path = g.pathfromto(s.from, s.to);
    g.queue(std::move(move));
    outputq away = g.makerecord(sprite, 1, g.settings.explode, -1, s.from, 'A', 0);
    away.text = letters(g.crec[s.from].ic1);
    // The removal waits for the length of the move, so that the piece is seen to reach its home
    // first.
    away.semi = duration;
    g.queue(std::move(away));
  }
  g.crec[s.from].ic1 = 0;
  g.crec[s.from].cnt1 = 0;
  g.crec[s.from].sprite1 = 0;
  g.makeprop(s.from);
  g.handleorder("emosh", 1, s.to, duration);
}

// One step. False when the nearest way leads nowhere.
bool makestep(glogic& g, const walkstep& s, bool walker, bool firststep) {
  // A copy, since the cell holds another piece after the exchange.
  const ic there = g.crec[s.to].ic1;
  if (there == "home"_ic) {
    arrive(g, s);
    return true;
  }
  const bool exchange = shortcode(there) || there == "golm"_ic;
  // Refused before anything is queued or changed, so the caller can simply stop. A magnet can be
  // entered only by an "@" piece, and only with k3game2.
  if (!exchange && (walker || there != "magn"_ic || !g.k3game2)) return false;
  if (walker) {
    showeffect(g, s, 0, 'o', nullptr, firststep ? "ginger6movef" : "ginger6move");
    showswap(g, s.from, s.to, 'W', g.settings.ginger5move);
  } else {
    showeffect(g, s, g.settings.gingermove, 'Q', exchange ? "sm" : "maggot", nullptr);
    showeffect(g, s, g.settings.gingermove, 'o', nullptr, "magnet");
    if (exchange) showswap(g, s.from, s.to, 'g', g.settings.gingermove);
  }
  if (exchange) {
    swappieces(g, s.from, s.to);
    // swappieces leaves pflags alone, so they are exchanged here to stay with their pieces.
    std::swap(g.crec[s.from].pflags, g.crec[s.to].pflags);
  } else {
    g.lose(loss::snailcaught);
  }
  g.swapa = s.from;
  g.swapb = s.to;
  return true;
}

}  // namespace

// An "@" turn is one step at most, with its falls run at once. Walkers take up to ncells * 4
// steps, 324 on 81 cells, and the falls wait until all have stopped. Returns the steps made.
int glogic::happen_ginger(int mode) {
  const bool walker = mode;
  if (!walker && !due(once::ginger)) return 0;
  int steps = 0;
  // Walkers go on until none can come nearer to its home.
  for (const int most = walker ? ncells * 4 : 1; steps < most; ++steps) {
    seedfeed();
    // Repeated for each step, because the last one moved pieces and the distances may have
    // changed.
    spreadmagnetism(mode);
    const walkstep found = findstep(*this, walker);
    if (found.from < 0 || !makestep(*this, found, walker, !steps)) break;
    happen_syncreal(closedby::phase);
    if (!walker) happen_fallrepeat();
  }
  if (!steps) return 0;
  happen_syncreal(closedby::phase);
  happen_fallrepeat();
  return steps;
}

namespace {

// ---- "&" pieces exchange with any piece on the board

struct exchange {
  int mover = -1, partner = -1, score = INT_MAX;
  bool provisional = false;  // taken only because there was none
};

// The lowest score wins. From 10000 or 9500 it rises by 1000 for each mask at the mover's cell
// that the partner fits and by 2000 for each at the partner's cell that the mover fits: one of
// both gives 13000.
int exchangescore(glogic& g, int m, int n) {
  const uint32_t own = g.crec[m].prop, other = g.crec[n].prop;
  const cellmasks &there = g.cmsk[n], &here = g.cmsk[m];
  int score = own & (here.livemask | here.leavemask) & 0xff ? 9500 : 10000;
  if (own & here.pairleave) score -= 125;
  for (uint8_t cellmasks::*mask : {&cellmasks::wantmask, &cellmasks::leavemask, &cellmasks::pairleave}) {
    if (other & here.*mask) score += 1000;
    if (own & there.*mask) score += 2000;
  }
  return score;
}

int movesafterswap(glogic& g, int m, int n) {
  // Kept and put back so that the next pair is scored with the masks of the real board, not those
  // of this trial.
  const std::vector<cellmasks> masks = g.cmsk;
  swappieces(g, m, n);
  g.make_possibilities(false, true);
  const int moves = g.possmoves;
  swappieces(g, m, n);
  g.cmsk = masks;
  return moves;
}

}  // namespace

int glogic::happen_ginger2() {
  if (!due(once::ginger2)) return 0;
  const int careless = carelessness(*this);
  // With 0 the limit is ncells + 1, never reached, and the threshold 1000 lets every pair pass.
  // With 50 on 81 cells the limit is 41 and the threshold 500, about half the pairs.
  const int limit = (100 - careless) * (ncells + 1) / 100, threshold = careless ? (100 - careless) * 1001 / 100 : 1000;
  bool any = false;
  for (const cellrec& cell : crec) any |= (cell.prop & (bit::ginger2 | bit::held)) == bit::ginger2;
  if (!any) return 0;

  seedfeed();
  // Drawing from a copy leaves the engine's own generator where seedfeed put it.
  myrand chance = rng;
  chance.next();
  makecnt();
  makeparfut();
  exchange best;
  for (int i = 0; i < ncells; ++i) {
    const int m = uorder[i];
    if ((crec[m].prop & (bit::ginger2 | bit::held)) != bit::ginger2) continue;
    for (int k = 1; k < ncells; ++k) {
      // Partners start behind the mover in the visiting order and wrap round; k from 1 leaves out
      // the mover itself.
      const int n = uorder[(i + k) % ncells];
      const bool drawn = int(chance.next() % 1000) < threshold;
      // Until something is found, pairs that failed the draw are still weighed, so a legal
      // exchange is not missed. Such a provisional pair gives way to the next one that passes,
      // whatever its score.
      if (best.mover >= 0 && !drawn) continue;
      const uint32_t own = crec[m].prop, other = crec[n].prop;
      if ((other & (bit::exchangeable | bit::held)) != bit::exchangeable || (own & 0xff) == (other & 0xff) ||
          other & cmsk[m].arrivemask || own & cmsk[n].arrivemask)
        continue;
      const int score = exchangescore(*this, m, n) + movesafterswap(*this, m, n);
      if (best.mover < 0 || best.provisional || score < best.score) best = {m, n, score, !drawn};
    }
    if (i >= limit && best.mover >= 0) break;
  }
  if (best.mover < 0) return 0;
  swapa = best.mover;
  swapb = best.partner;
  showswap(*this, swapa, swapb, 'h', settings.ginger2move);
  swappieces(*this, swapa, swapb);
  happen_syncreal(closedby::phase);
  happen_matchandfallrepeat(0);
  return 1;
}

namespace {

// ---- "%" and "_" pieces act on a neighbour

struct neighbouraction {
  int mover = -1, neighbour = -1, score = INT_MAX;
  bool ice = false;
};

// How much the board offers: special swaps weigh most, and no move at all is worst.
int offer(glogic& g) {
  g.make_possibilities(true, true);
  // Low is good for the mover: one special, two fours and 6 moves give 10206, while a board
  // without moves gets at least 100000 on top.
  const int score = 10000 * g.possspecial + 1000 * g.possfive + 100 * g.possfour + g.possmoves;
  return g.possmoves ? score : score + 100000;
}

// Carries the action out on the real board, rates it and takes it back, so each change needs its
// reversal below.
void tryaction(glogic& g, int m, int n, bool ice, neighbouraction& best) {
  // A cell that already has a cover is left alone; otherwise the reversal would wipe that cover
  // away.
  const bool covers = ice && !g.crec[n].ic3;
  auto setcover = [&](ic code, iccount count) {
    g.crec[n].ic3 = code;
    g.crec[n].cnt3 = count;
    g.makeprop(n);
  };
  if (!ice) swappieces(g, m, n);
  if (covers) setcover("ice"_ic, 128);
  // An action that leaves ready-made shapes is no candidate. Among equal scores the first one
  // found stays.
  if (!g.makecnt())
    if (int score = offer(g); score < best.score) best = {m, n, score, ice};
  if (!ice) swappieces(g, m, n);
  if (covers) setcover(0, 0);
}

// The cover is in the rules at once, also in simulated play; only what follows the simdepth test
// is left out there.
void throwice(glogic& g, int m, int n, frag duration) {
  cellrec& cell = g.crec[n];
  if (cell.ic3) return;
  cell.ic3 = "ice"_ic;
  cell.cnt3 = 128;
  cell.sprite3 = g.callcreate(cell.ic3, cell.cnt3);
  g.makeprop(n);
  if (g.simdepth) return;
  outputq record = g.makerecord(cell.sprite3, 110, duration, n, n, '1', '1');
  record.semi = duration;
  record.path = g.pathfromto(m, n);
  record.sound = "ginger4throw";
  record.sufnum = g.crec[m].sprite1;
  record.suftext = "icethrow";
  record.text = charsz(cell.ic3, cell.cnt3);
  g.queue(std::move(record));
  g.handletilesaround(n, 2 * duration, false);
}

}  // namespace

// kind 3: "%", kind 4: "_"; actions: bit 1 exchange, bit 0 ice.
int glogic::happen_gingers(int kind, int actions) {
  const uint32_t mark = kind == 3 ? bit::ginger3 : bit::ginger4;
  const frag duration = kind == 3 ? settings.ginger3move : settings.ginger4move;
  auto moves = [&](int c) { return (crec[c].prop & (mark | bit::held)) == mark; };
  const int limit = (100 - carelessness(*this)) * (ncells + 1) / 100;
  seedfeed();
  neighbouraction best;
  for (int i = 0; i < ncells; ++i) {
    const int m = uorder[i];
    if (!moves(m)) continue;
    // Exchanges are tried before ice, so an exchange wins a tie. "%" pieces come with actions 2
    // and skip the ice round; "_" pieces come with 3 and try both.
    for (int action : {2, 1})
      for (int k = 0; k < 8 && actions & action; ++k) {
        const int n = opn(m, k);
        if (n < 0 || (crec[n].prop & (bit::exchangeable | bit::held)) != bit::exchangeable) continue;
        tryaction(*this, m, n, action == 1, best);
      }
    // Tested after a mover's neighbours are all weighed. At 100 percent the limit is 0, and the
    // first mover that has an action ends the search.
    if (i >= limit && best.mover >= 0) break;
  }
  if (best.mover < 0) return 0;
  swapa = best.mover;
  swapb = best.neighbour;
  if (best.ice) {
    throwice(*this, swapa, swapb, duration);
  } else {
    showswap(*this, swapa, swapb, kind == 3 ? 'i' : 'j', duration, kind == 3 ? "ginger3move" : "ginger4move");
    swappieces(*this, swapa, swapb);
  }
  // Closes the step with the action's records before the matches and falls that it causes are
  // worked out.
  happen_syncreal(closedby::phase);
  happen_matchandfallrepeat(0);
  return 1;
}
