// The engine plays by itself: to judge boards, and to tell level authors how hard a level is.
#include <memory>

#include "engine/glogic.h"

namespace {

// Marks the cells that striped and wrapped pieces on the board would hit.
void markblasts(glogic& g) {
  for (cellscratch& cell : g.cscr) cell.inblast = false;
  for (int c = 0; c < g.ncells; ++c) {
    // Only short codes with a colour letter first and '|', '-' or '+' second mark cells; all other
    // pieces are passed over.
    ic code = g.crec[c].ic1;
    if (!shortcode(code) || !colourletter(first(code)) || !oneof(second(code), "|-+")) continue;
    const int x = g.xof(c), y = g.yof(c);
    for (int other = 0; other < g.ncells; ++other) {
      const int across = g.xof(other) - x, down = g.yof(other) - y;
      // A '|' takes the whole column of the piece, '-' its row and '+' the three by three block
      // around it. The piece's own cell is marked in each case.
      bool hit = second(code) == '|'   ? !across
                 : second(code) == '-' ? !down
                                       : std::abs(across) <= 1 && std::abs(down) <= 1;
      g.cscr[other].inblast |= hit;
    }
  }
}

// Follows every gold piece down and returns all their steps.
int followgold(glogic& g) {
  for (cellscratch& cell : g.cscr) cell.goldpass = 0;
  int steps = 0;
  for (int c = 0; c < g.ncells; ++c) {
    if (g.crec[c].ic1 != 'k') continue;
    int at = c;
    // The number of cells limits the walk, so links that run in a circle cannot hold it forever.
    // The cell where the gold starts adds no step.
    for (int i = 0; i < g.ncells; ++i) {
      at = g.lnk(at, g.clay[at].falldir);
      if (at < 0) break;
      ++g.cscr[at].goldpass;
      ++steps;
    }
  }
  return steps;
}

int worthofcell(const glogic& g, int c) {
  const cellrec& cell = g.crec[c];
  const cellscratch& work = g.cscr[c];
  // So j is 1 or 2: a '#' with hits1 of 1 costs 100000, or 50000 when inblast is set.
  const int j = work.inblast + 1;  // what a special piece can hit weighs half
  const int hits1 = hitcounterofc(cell.cnt1), hits2 = hitcounterofc(cell.cnt2), hits3 = hitcounterofc(cell.cnt3);
  int sum = work.inblast * work.goldpass * 100;
  if (cell.prop & bit::gingers) sum += -5000 / j - (work.magdist ? 100000 / (work.magdist + 1) : 10000);
  if (cell.prop & bit::egg) sum += (-5000 * hits1 - 5000) / j;
  switch (cell.ic1) {
    case '!':
    case 'g':
    case "golm"_ic:
    case "golw"_ic:
      sum += (-1000 * hits1 - 1000) / j;
      break;
    case '#':
      sum += (-50000 * hits1 - 50000) / j;
      break;
    case 'k':
      sum -= 10000 * work.exitdist + 100000;
      break;
    case "iccr"_ic:
      sum -= 5000 * hits1 + 5000;
      break;
    default:
      // A low counter weighs most: 50000 at 1, but 10000 at 5. The test of hits1 also keeps out a
      // division by zero.
      if (cell.ic1 >= 'a' && cell.ic1 <= 'f' && hits1) sum -= 50000 / hits1;
  }
  switch (cell.ic3) {
    case hidden::startcover:
    case hidden::startblock:
    case hidden::stopblock:
    case '/':
    case 'p':
    case 's':
    case "ice"_ic:
      sum += (-2000 * hits3 - 2000) / j;
  }
  if (jellycode(cell.ic2)) sum += (-2000 * hits2 - 2000) / j;
  return sum;
}

// Higher is better, and a won game adds 100000000. markblasts and followgold must both run before
// worthofcell, which multiplies their marks.
int evaluateboardraw(glogic& g) {
  markblasts(g);
  g.calculatedisttocollector();
  g.spreadmagnetism(0);
  int sum = -1000 * followgold(g);
  for (int c = 0; c < g.ncells; ++c) sum += worthofcell(g, c);
  return g.gamestatus > 0 ? sum + 100000000 : sum;
}

// Plays the level once from the given seed. The result is the score, or the moves that a win took.
int evalrnd2(glogic& g, int number, int sort) {
  auto tell = [&] { g.callbackf("evalrnd2 i:%d sort:%d emt:%d hash:%d", number, sort, g.emt, g.hash()); };
  tell();
  // The run number is the seed and the generator goes back to its fixed start, so a run can be
  // repeated by its number.
  g.seed = uint32_t(number);
  g.rngbase = 0;
  g.rng.x = myrand::start;
  // While simdepth is above zero the special pieces queue no display records. The decrement below
  // must stay paired with this.
  ++g.simdepth;
  g.initdone();
  tell();
  g.autopilot = 2;
  g.initgo();
  g.movecur = g.movehapp = g.gamestatus = 0;
  g.match3 = g.match4 = g.match5 = g.matchL = g.matchT = g.matchS = 0;
  g.usestriped = g.usewrapped = g.usemystery = g.diagonal = g.orderhits = g.endrecs = 0;
  g.mp = g.lpu = g.bossb = g.bossf = g.bossbhit = g.bossfhit = g.bossbthrew = g.bossfthrew = 0;
  g.callbackf("here we go happen autopilot:%d", g.autopilot);
  g.happen(1);
  g.autopilot = 0;
  g.rng.next();
  const int result = sort ? g.score : g.movehapp;
  --g.simdepth;
  g.dumpstatus(compose("result i:%d", number));
  return result;
}

// A run of self-play leaves nothing behind: the engine is put back whole, but for its account of the lines it sent.
class levelkept {
 public:
  // The copy includes gamesleft, so whatever has to survive putback must be changed before this
  // object is made.
  explicit levelkept(glogic& g) : g(g), before(std::make_unique<glogic>(g)) {}
  // Copies instead of moving, so one object can put the engine back after each of many runs.
  void putback() {
    before->eventhash = g.eventhash;
    g = *before;
  }

 private:
  glogic& g;
  std::unique_ptr<glogic> before;
};

// The distribution of the results; those of 0 count as the worst.
struct statistics {
  std::vector<int> results;
  int at(int place) const { return results[place]; }
  // Dividing by 101 keeps the index inside the list: with 100 results, 100 percent gives place 99.
  // The list must not be empty.
  int part(int percent) const { return at(percent * int(results.size()) / 101); }

  explicit statistics(std::vector<int> all) : results(std::move(all)) {
    // Ascending, but with zeros last: 0, 7, 3 becomes 3, 7, 0.
    std::sort(results.begin(), results.end(), [](int a, int b) { return a && (!b || a < b); });
  }
};

void setstars(glogic& g, const statistics& runs) {
  // The third star is the 70th percentile, and the others are held between shares of it. With top
  // 1000, a 5th percentile of 300 and a median of 900, star1 is raised to 500 and star2 lowered to
  // 875. std::max keeps the bounds in order, as std::clamp requires.
  const int top = runs.part(70);
  g.star1 = std::clamp(runs.part(5), top / 2, std::max(top / 2, 3 * top / 4));
  const int room = top - g.star1;
  g.star2 =
      std::clamp(runs.at(int(runs.results.size()) / 2), g.star1 + room / 4, g.star1 + std::max(room / 4, 3 * room / 4));
  g.star3 = top;
}

}  // namespace

int glogic::evaluateboardplus() {
  int missing = std::max(goal_gold - goldgot, 0);
  return evaluateboardraw(*this) + 10000 * usemystery + 100000 * (ghosthits + icehits + bosshits - missing);
}

void glogic::evalrnd(int number) {
  if (gamesleft < 1) return;
  // Paid before the copy is made, or putback would give the game back.
  --gamesleft;
  levelkept level(*this);
  evalrnd2(*this, number, 0);
  level.putback();
}

void glogic::evaluate(int runs, bool adapt, int mode) {
  runs = std::min(runs, gamesleft);
  if (runs < 1) return;
  gamesleft -= runs;
  callbackf("hash %d", hash());
  killsprites();
  rng.x = myrand::start;
  callbackf("fyi evaluate t:%d seeder:%d", runs, 0);

  // With `adapt` the refill learns from the runs: losses in a row make it kinder, early wins harder.
  levelkept level(*this);
  std::vector<int> results;
  int kindness = luck, lastwin = luck, lost = 0, fails = 0;
  for (int i = 0; i < runs; ++i) {
    emt = kindness;
    results.push_back(evalrnd2(*this, i, mode));
    // Read before putback, which overwrites gamestatus.
    const int status = gamestatus;
    // The first ten losses in a row change nothing; the eleventh and later ones add 1 each. From
    // luck 5, twelve losses lead to a kindness of 7, and a win after them sets lastwin and
    // kindness to 6.
    if (adapt && status < 0 && lost++ > 9) ++kindness;
    if (adapt && status > 0) {
      kindness = lastwin += lost < 10 ? -1 : 1;
      lost = 0;
    }
    level.putback();
    fails += status < 0;
  }

  const statistics sorted(std::move(results));
  std::string columns;
  for (int k = 0; k <= 100; ++k) {
    int value = sorted.part(k);
    columns += (k ? "," : "") + (value ? std::to_string(value) : "\"\"");
  }
  callback("csv " + columns);
  generatesprites();

  int64_t total = 0;
  for (int value : sorted.results) total += value;
  callbackf(
      "evaluated totw:%d i:%d average:%d best:%d 5th:%d 10th:%d quartile:%d median:%d 70th:%d 80th:%d 90th:%d 95th:%d "
      "worst:%d luck:%d total:%d fails:%d",
      int(total), runs, int(total / runs), sorted.at(0), sorted.part(5), sorted.at(runs / 10), sorted.at(runs / 4),
      sorted.at(runs / 2), sorted.part(70), sorted.part(80), sorted.part(90), sorted.part(95), sorted.at(runs - 1),
      luck, runs, fails);
  if (mode == 2) setstars(*this, sorted);
}
