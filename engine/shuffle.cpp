/*
 * Rearranges the pieces when a shuffle is due and queues records that show where each one went.
 * happen_shuffle passes the request in shufflekind to doshuffle, which has willitmove note the
 * home of each cell and then lets realshuffle or the host swap pieces. Cells marked as swapped
 * then become movements from home to the new place. A stuck board that finds no arrangement loses
 * the game, while the other kinds end in an abort. checksnailmagnet stands apart and counts pieces
 * beside magnets.
 */
#include "engine/colour_grid.h"
#include "engine/glogic.h"

namespace {

enum { booster = 1, stuck = 2, byhost = 3 };  // kinds of shuffle

bool canshuffle(const glogic& g, int cell) {
  const cellrec& c = g.crec[cell];
  return g.cscr[cell].movable && (shortcode(c.ic1) || c.ic1 == "golm"_ic) && colourletter(first(c.ic1)) &&
         !(c.prop & (bit::frozen | bit::immovable | bit::held)) && c.ic4 != ':' && !oneof(second(c.ic1), "ij") &&
         !oneof(first(c.ic2), "IJ") && c.ic3 != '/' && c.ic3 != 'p' && c.ic3 != 's';
}

// Looks for an arrangement without matches but with a move. When there is none the board stays as it was.
bool realshuffle(glogic& g) {
  std::vector<cellrec> before = g.crec;
  // Adds up the swaps tried over all attempts, so a crowded board can run out of shufflepatience
  // long before 999 attempts.
  int tries = 0;
  for (int attempt = 0; attempt < 999 && tries < glogic::shufflepatience; ++attempt) {
    for (int c : g.uorder)
      if (g.cscr[c].movable) tries += g.randswap(c);
    if (g.isstable2(false) && g.hasswap()) return true;
  }
  g.crec = before;
  // The cells were replaced as a whole, so the version moves on, as it does after restoring a
  // snapshot.
  ++g.propversion;
  return false;
}

bool doshuffle(glogic& g) {
  if (g.evaluating && g.evalticks % 100 == 0) g.callback("fxi doshuffle");
  const bool own = g.shufflekind == stuck;
  const frag duration = own ? g.settings.shuffle2 : g.settings.shuffle;
  const frag delay = own ? g.settings.yshuffle2 : g.settings.yshuffle;
  g.seedfeed();
  // Must run before the first swap: the records below depend on home and swapped.
  g.willitmove();
  if (g.shufflekind == byhost)
    g.callback("feedshuffle");  // the host answers with "fswap" lines before it returns
  else if (!realshuffle(g))
    return false;

  bool moved = false;
  for (int c = 0; c < g.ncells; ++c) {
    if (!g.cscr[c].swapped) continue;
    moved = true;
    outputq record = g.makerecord(g.crec[c].sprite1, 1, duration, g.cscr[c].home, c, own ? 'S' : 'z', 0);
    record.semi = delay;
    g.queue(std::move(record));
  }
  outputq animation = g.makerecord(-1, 50, duration + delay, -1, -1, 'Q', 'Q');
  animation.shorttext = own ? "sh2" : "sh";
  g.queue(std::move(animation));
  outputq sound = g.makerecord(-1, 99, duration + delay, -1, -1, 'o', 0);
  sound.sound = own ? "shuffle2" : "shuffle";
  g.queue(std::move(sound));
  return moved;
}

}  // namespace

void glogic::willitmove() {
  for (int c = 0; c < ncells; ++c) {
    cscr[c].home = c;
    cscr[c].swapped = false;
    // The low eight bits of prop must not be empty, and a piece with a counter stays put.
    cscr[c].movable = !(crec[c].prop & (bit::gingers | bit::held)) && crec[c].prop & 0xff && !crec[c].cnt1;
  }
}

bool glogic::hasswap() {
  colourgrid grid(*this);
  for (int c = 0; c < ncells; ++c)
    for (int k = 0; k < 8; ++k) {
      matchinfo a, b;
      const int other = lnk(c, k);
      if (other < 0 || !grid.promising(other, c) || !movablepiece(c) || !movablepiece(other)) continue;
      if (legalswapm(other, c, a, b, false)) return true;
    }
  return false;
}

int glogic::randswap(int cell) {
  if (!canshuffle(*this, cell)) return 0;
  int partner = cell;
  for (int tries = 1; tries <= 101; ++tries) {
    // The cell itself is a partner too, so this ends; the limit is for a generator caught in a short cycle.
    for (int draws = 0; draws < 10000; ++draws)
      if (canshuffle(*this, partner = rng.below(ncells))) break;
    if (!canshuffle(*this, partner)) return 0;
    doswap(cell, partner);
    // A swap that makes a match at either end is undone and another partner is drawn. The number
    // of tries is returned, 101 at most, and counts against the patience of realshuffle.
    if (!test_matches_at_point(cell) && !test_matches_at_point(partner)) return tries;
    doswap(cell, partner);
  }
  callbackf("fyi guru meditation SWP %c (%d,%d) - %c (%d,%d)", first(crec[cell].ic1), xof(cell), yof(cell),
            first(crec[partner].ic1), xof(partner), yof(partner));
  return 101;
}

bool glogic::happen_shuffle() {
  if (noshuffle || !shufflekind) return false;
  happen_syncreal(closedby::other);
  bool done = doshuffle(*this);
  if (shufflekind == stuck) {
    if (!done) lose(loss::stuck);
  } else if (done) {
    userabouttomove(0, true);
    dropundo();
    callback("at 0 0 0 use shuffle");
    ++mp;
    musttomake |= once::boss;
  } else {
    callback("abort");
  }
  shufflekind = 0;
  happen_syncreal(closedby::other);
  return true;
}

int glogic::checksnailmagnet() {
  if (k3game2) return 0;
  int caught = 0;
  for (int c = 0; c < ncells; ++c) {
    if (crec[c].ic1 != "magn"_ic || crec[c].cnt1) continue;
    for (int k = 0; k < 8; k += 2) {
      int n = opn(c, k);
      // ginger1 must be set and held clear. A piece beside two magnets is counted twice.
      caught += n >= 0 && (crec[n].prop & (bit::ginger1 | bit::held)) == bit::ginger1;
    }
  }
  return caught;
}
