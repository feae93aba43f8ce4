// Spiders spin webs, the boss throws blocks, bees fly home, meteors fall.
#include "engine/glogic.h"

namespace {

// Leaves sprite3 alone, so the caller must clear or replace it along with the code.
void change(glogic& g, int c, ic code, iccount count) {
  g.crec[c].ic3 = code;
  g.crec[c].cnt3 = count;
  g.makeprop(c);
}

bool isweb(ic code) { return code == "web"_ic || code == "weba"_ic || code == "webb"_ic || code == "webc"_ic; }

// Webs lose strength; those without any break.
int weakenwebs(glogic& g) {
  int weakened = 0;
  for (cellscratch& cell : g.cscr) cell.webmark = false;
  const std::vector<int> order = g.fallorder;
  for (int c : order) {
    cellrec& cell = g.crec[c];
    if (!isweb(cell.ic3) || g.cscr[c].webmark) continue;
    // Keeps a cell from being weakened twice in one call, and later tells spiderscore where a web
    // was.
    g.cscr[c].webmark = true;
    const piece before = {cell.ic3, cell.cnt3};
    // A web of 2 becomes 1, then 0, and goes away at the third weakening, since a count of 0 no
    // longer holds.
    const bool holds = before.count >= 1;
    if (!g.simdepth) {
      outputq record = holds ? g.maketransform(cell.sprite3, before.code, "web"_ic, before.count, before.count - 1)
                             : g.makerecord(cell.sprite3, 0, 0, c, c, 'A', 'A');
      record.time = g.settings.webmove;
      if (!holds) record.text = charsz(before.code, before.count);
      g.queue(std::move(record));
      g.queuesound("freedp", 0, c);
      ++weakened;
    }
    if (!holds) cell.sprite3 = 0;
    change(g, c, holds ? "web"_ic : 0, holds ? before.count - 1 : 0);
  }
  return weakened;
}

// The base outweighs the bonus: a '^' whose web just broke scores 11 and still loses to an
// unmarked plain piece with 1338.
int spiderscore(const glogic& g, int c) {
  const cellrec& cell = g.crec[c];
  const int base = g.cscr[c].webmark ? 1 : 1338;  // a cell whose web broke just now comes last
  if (cell.ic1 == '^') return base + 10;
  if (oneof(second(cell.ic1), "@%&")) return base + 2;
  return oneof(second(cell.ic1), "-+|") ? base + 1 : base;
}

bool spinweb(glogic& g) {
  int best = 0;
  for (int c : g.fallorder) {
    if (!g.preyat(c) || spiderscore(g, c) <= best) continue;
    best = spiderscore(g, c);
    g.spidertarget = c;
  }
  const int c = g.spidertarget;
  if (c < 0 || g.crec[c].ic3) return false;
  // Filling layer 3 makes preyat refuse this cell, so the next round picks another. With no other
  // prey the target stays here, and the test above ends the spinning.
  change(g, c, "web"_ic, 2);
  g.crec[c].sprite3 = g.callcreate("web"_ic, 2);
  if (g.simdepth) return true;
  outputq record = g.makerecord(g.crec[c].sprite3, 110, g.settings.spidermove, c, c, '1', '1');
  record.path = g.pathat(c);
  record.text = charsz("web"_ic, 2);
  g.queue(std::move(record));
  return true;
}

}  // namespace

bool glogic::preyat(int cell) const {
  const cellrec& c = crec[cell];
  return !c.ic3 && !(c.prop & bit::frozen) && (c.ic1 == '^' || (baseofic(c.ic1) && second(c.ic1) != '~'));
}

int glogic::happen_spider() {
  if (!due(once::spider) || !moveserial) return 0;
  // Old webs weaken before new ones are spun, so a fresh web keeps its full 2 until the next call.
  int acted = weakenwebs(*this);
  if (acted) {
    happen_syncreal(closedby::phase);
    happen_matchandfallrepeat(1);
  }
  const auto [rhythm, webs] = spider;
  // With a rhythm of 3 webs are spun at moves 3, 6 and 9. A rhythm of 0 spins none, and testing it
  // first avoids a division by zero.
  if (!rhythm || movecur % rhythm) return acted;
  int spun = 0;
  while (spun < webs && spinweb(*this)) ++spun;
  if (!spun || simdepth) return acted;
  happen_syncreal(closedby::phase);
  return acted + spun;
}

bool glogic::send_bossin(bool hit, bool quiet) {
  if (!boss[0]) return false;
  const bool hitdelays = boss[3];
  const int period = std::max(boss[4], 1);
  const int plussed = hitdelays ? bossb : bossf;
  const int from = hitdelays ? std::max({bossbhit + 1, bossbthrew + 1, bossb}) : std::max(bossfthrew + 1, bossf);
  const int last = from + period - 1;
  // Rounds up to the first multiple of period that is not below from. With period 4, bossf 8 and
  // the last throw at 4, last is 11 and bossnext 8, so bossin is 0 and the throw is due. After it
  // bossfthrew is 8, from 9 and bossnext 12, which leaves 4 to go.
  const int bossnext = last - last % period, bossin = bossnext - plussed;
  if (hit && bosshits >= 1) --bosshits;
  callbackf(
      "raisin B:%d/%d/%d F:%d/%d/%d lpu:%d bhmn:%d/threw:%d,mc:%d,mp:%d,modulo:%d,hm:%s   "
      "plussed:%d,bossnext:%d,bossin:%d",
      bossb, bossbhit, bossbthrew, bossf, bossfhit, bossfthrew, lpu, bhmn, threw, movecur, mp, boss[4], "m", plussed,
      bossnext, bossin);
  if (!bossin) return true;
  if (!quiet) callbackf("bossin %d %s", bossin, "m");
  return false;
}

namespace {

int bossscore(const glogic& g, int c) {
  const cellrec& cell = g.crec[c];
  int score = cell.ic1 == '^' ? 11 : oneof(second(cell.ic1), "-+|@") ? 2 : 1;
  // An entry or an omark pushes the score below zero, and bosstarget takes only scores above 0.
  if (g.clay[c].entry) score -= 100;
  if (g.clay[c].omark) score -= 100;
  return score;
}

// A careless boss looks at the first cells only.
int bosstarget(const glogic& g) {
  const engine_settings& s = g.settings;
  const int careless = s.fixstup ? s.fixstup : s.stup ? g.emt : 0;
  // With 99 cells and careless 40 the limit is 100 * 60 / 100 = 60: from index 60 on, the search
  // stops once it has a target. With careless 0 the limit lies past the last cell, so the whole
  // board is compared.
  const int limit = int(int64_t(g.ncells + 1) * (100 - careless) / 100);
  int best = -1, most = 0;
  for (int i = 0; i < g.ncells; ++i) {
    const int c = g.uorder[i];
    if (g.crec[c].ic3) continue;
    if (g.preyat(c) && bossscore(g, c) > most) {
      most = bossscore(g, c);
      best = c;
    }
    if (i >= limit && best >= 0) break;
  }
  return best;
}

}  // namespace

int glogic::happen_boss() {
  if (!due(once::boss) || !boss[0] || !send_bossin(true, true)) return 0;
  bosshits = boss[2];
  threw = movecur;
  bossbthrew = bossb;
  bossfthrew = bossf;
  int thrown = 0;
  for (int i = 0; i < std::max(boss[1], 1); ++i) {
    const int c = bosstarget(*this);
    if (c < 0) break;
    // The number is not used, but the draw moves the random sequence on; without it later draws
    // would change.
    rng.next();
    // The highest of the tested bits decides: 6 gives a web, 1 gives '/'.
    const piece block = boss[0] & 8   ? piece{"ice"_ic, 128}
                        : boss[0] & 4 ? piece{"web"_ic, 2}
                        : boss[0] & 2 ? piece{'s', 0}
                                      : piece{'/', 0};
    change(*this, c, block.code, block.count);
    crec[c].sprite3 = callcreate(block.code, block.count);
    if (simdepth) continue;
    outputq record = makerecord(crec[c].sprite3, 110, settings.bossput, c, c, 'b', 'b');
    record.path = pathat(c);
    record.text = charsz(block.code, block.count);
    queue(std::move(record));
    ++thrown;
    handletilesaround(c, settings.bossput, false);
  }
  return thrown;
}

// Bees that were knocked loose settle on the next free hive, or where they are, once the blow is over.
void glogic::happen_bee() {
  bool synced = false;
  for (int i = 0; i < ncells; ++i) {
    const int from = uorder[i];
    if (crec[from].ic3 != "bef"_ic) continue;
    int to = from;
    for (int k = 1; k < ncells && to == from; ++k) {
      // The search starts behind the bee in uorder and wraps round at the end. When it finds
      // nothing, to stays equal to from.
      const cellrec& hive = crec[uorder[(i + k) % ncells]];
      if ((hive.ic1 == "hive"_ic || hive.ic1 == "hivg"_ic) && !hive.ic3) to = uorder[(i + k) % ncells];
    }
    if (!std::exchange(synced, true)) happen_syncreal(closedby::other);
    const int sprite = crec[from].sprite3;
    const iccount count = crec[from].cnt3;
    if (!simdepth) {
      outputq record = maketransform(sprite, "bef"_ic, "bee"_ic, count, count);
      record.path = pathat(from);
      record.time = settings.webmove;
      queue(std::move(record));
      queuesound("freedp", 0, from);
      if (to != from) queue(makerecord(sprite, 0, settings.ginger2move, from, to, 'h', '0'));
    }
    // The old cell is emptied before the new one is filled, because both can be the same cell.
    crec[from].sprite3 = 0;
    change(*this, from, 0, 0);
    crec[to].sprite3 = sprite;
    change(*this, to, "bee"_ic, count);
  }
}

// Fish fly as soon as they are set free, so none is ever left for their phase.
int glogic::happen_fish() {
  due(once::fish);
  return 0;
}

void glogic::happen_meteors() {
  if (!due(once::meteors) || !boost_meteor[0]) return;
  for (int fallen = 0; fallen < ncells;) {
    const int c = rng.below(ncells);
    if (doigniteold(c, 0, -1, hit::plain)) crec[c].toolmark = meteormark;
    // With 5 left and 3 per call, three fall and 2 remain; with 2 left the second one ends the
    // loop. A meteor is used up even when doigniteold returns false.
    if (boost_meteor[0]-- <= 1 || ++fallen >= boost_meteor[1]) break;
  }
  boost_meteor[0] = std::max(boost_meteor[0], 0);
  happen_igniterepeat();
  happen_syncreal(closedby::phase);
  happen_fallrepeat();
}
