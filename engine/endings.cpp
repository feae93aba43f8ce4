// How a level ends: the win test, the report to the scene and the bonus that spends the moves left.
#include "engine/glogic.h"

namespace {

bool goalsmet(const glogic& g) {
  // A goal of 0 is not asked for. With no goals at all the function returns true, so check_winlose
  // has to look at noobjective as well.
  auto open = [](int goal, int got) { return goal && got < goal; };
  if (open(g.realpumpmax(), g.pumpson) || open(g.realghostmax(), g.ghostsdone) || open(g.goal_score, g.score) ||
      open(g.goal_gold, g.goldgot))
    return false;
  for (const undoable& order : g.orders)
    if (order.ogoal >= 0 && order.ocount < order.ogoal) return false;
  return true;
}

// An event that the scene acts on: "fail0", "won0" ...
outputq endrecord(const glogic& g, const char* word) {
  outputq record = g.makerecord(0, 99, 0, -1, -1, 'E', 0);
  record.meta = word;
  return record;
}

// Turns one plain piece into a special for each move that is left. Returns how many.
int convertpieces(glogic& g) {
  // Keeps the number of movable specials at 30 or less: with 4 there already, no more than 26
  // pieces are converted.
  int room = 30;
  for (const cellrec& cell : g.crec)
    room -= !(cell.prop & bit::immovable) && (cell.prop & bit::special || cell.ic1 == '^' || cell.ic1 == 'o');

  frag t = g.settings.happyd;
  int converted = 0;
  for (int c : g.uorder) {
    cellrec& cell = g.crec[c];
    if (cell.prop & bit::immovable) continue;
    if (g.movecur >= g.movemax) break;
    if (cell.prop & bit::special || cell.pendspecial || !shortcode(cell.ic1) || second(cell.ic1) ||
        !colourletter(first(cell.ic1)))
      continue;
    if (room < 1) break;
    // Both numbers are drawn for each piece, even when '+' makes stripe useless; drawing it only
    // on demand would change the later draws. Remainders 0 to 3 of 27 give '+', otherwise the low
    // bit of stripe picks '-' or '|'.
    uint32_t kind = g.rng.next(), stripe = g.rng.next();
    char mark = kind % 27 < 4 ? '+' : stripe & 1 ? '-' : '|';
    char colour = first(cell.ic1);
    if (!g.simdepth) {
      // The record is made while the cell still holds the old code, because text shows that one
      // and shorttext the new one.
      outputq record = g.makerecord(cell.sprite1, 1, g.settings.colorother, c, c, 'C', 'y');
      record.text = charsz(cell.ic1, cell.cnt1);
      record.shorttext = charsz(withsecond(cell.ic1, mark));
      record.semi = t;
      record.extra = g.settings.xcolorother;
      record.sound = mark == '+' ? g.wrapsound(converted) : g.stripesound(converted);
      g.queue(std::move(record));
    }
    cell.ic1 = withsecond(cell.ic1, mark);
    cell.cnt1 = 0;
    g.makeprop(c);

    g.addscore(c, 2000, colour, t);
    g.setprogress("y", c, g.movecur, g.movecur + 1, g.movemax, g.movemax, 0, t);
    // Each special costs one move, so the loop also ends when movecur reaches movemax.
    ++g.movecur;
    t += g.settings.happyc;
    ++converted;
    --room;
  }
  return converted;
}

bool goesoff(const cellrec& cell) {
  return !underbee(cell) && (oneof(second(cell.ic1), "+-=|") || oneof(first(cell.ic1), "o^"));
}

}  // namespace

int glogic::countplain() const {
  int plain = 0;
  for (const cellrec& cell : crec) plain += !cell.cnt1 && ((cell.ic1 >= 'a' && cell.ic1 <= 'f') || cell.ic1 == '?');
  return plain;
}

void glogic::check_winlose(bool incascade) {
  if (halted) {
    lose(loss::fatalerror);
    return;
  }
  // The first outcome stays: once gamestatus is set, the tests in this block are skipped. A
  // positive value is a win, a negative one is minus the reason for the loss.
  if (!gamestatus) {
    count_stuff();
    // A win outweighs whatever else happened in the same step.
    if (goalsmet(*this) && (!noobjective || movecur >= movemax)) gamestatus = 1;
    if (checksnailmagnet()) lose(loss::snailcaught);
    if (bombsout) {
      bombsout = 0;
      if (!gamestatus) gamestatus = -loss::bombwentoff;
    }
    if (!gamestatus) {
      // Running out of moves counts only outside a cascade, since a cascade can still meet a goal.
      // A movemax below 1 sets no limit here.
      if (movemax >= 1 && !incascade && movecur >= movemax)
        gamestatus = -loss::outofmoves;
      else if (timesup)
        gamestatus = -loss::outoftime;
    }
  }
  if (autopilot == 3) gamestatus = 0;
}

// What is met stays met, except that ghosts spread and pumpkins go out again.
bool glogic::iswinning() const {
  if (gamestatus) return gamestatus > 0;
  // Under noobjective a win also waits for the last move, so it is not certain before then.
  return !noobjective && !realghostmax() && !realpumpmax() && goalsmet(*this);
}

void glogic::queuefail() {
  // Counted before processoutputq runs and stored after it, so the report gives the board as it
  // was on entry.
  int plain = countplain();
  processoutputq(false);
  available = plain;
  outputq record = endrecord(*this, "fail0");
  record.num1 = -gamestatus;
  record.num2 = available;
  queue(std::move(record));
}

void glogic::happen_last() {
  // Comparing with lastgamestatus keeps the same outcome from being reported again on the next
  // call.
  if (!gamestatus || gamestatus == lastgamestatus) return;
  dropundo();
  if (!simdepth) callback("undoable 0 0");
  lastgamestatus = gamestatus;
  if (gamestatus < 0) {
    if (simdepth) return;
    ++endrecs;
    happen_syncreal(closedby::other);
    queuefail();
    happen_syncreal(closedby::other);
  } else if (gamestatus == 2) {
    ++endrecs;
    queue(endrecord(*this, movemax > 0 ? "won0" : "twon0"));
  } else {
    if (!simdepth) {
      ++endrecs;
      happen_syncreal(closedby::other);
      outputq record = endrecord(*this, "happy0");
      record.time = settings.happy0;
      queue(std::move(record));
      happen_syncreal(closedby::other);
      changed = 1;
    }
    boardchanged = 1;
    // The move count is kept now because convertpieces raises movecur during the bonus.
    movehapp = movecur;
  }
}

int glogic::xhappen_happyimplode() { return ignitecells(goesoff); }

int glogic::happen_happyending() {
  seedfeed();
  if (gamestatus != 1) return 0;
  const int before = hash();
  makeuorder();
  bool converted = convertpieces(*this) > 0;
  emptyscorebuf();
  if (converted) happen_syncreal(closedby::phase);
  happychanged += xhappen_happyimplode();
  // Moves that are left ask for another pass even when no piece went off in this one.
  if (movecur < movemax) ++happychanged;
  happen_igniterepeat();
  happen_falling();
  if (!changed) happen_matchandfallrepeat(0);
  // A pass that changes nothing is the last one, whatever moves and special pieces are left.
  if (hash() == before) changed = happychanged = 0;
  if (changed || happychanged) return 1;

  // Setting both to 2 keeps happen_last from reporting the win a second time.
  gamestatus = lastgamestatus = 2;
  happen_syncreal(closedby::other);
  outputq record = endrecord(*this, "won0");
  record.time = settings.happy0;
  queue(std::move(record));
  happen_syncreal(closedby::other);
  return 0;
}

void glogic::disablestuff() {
  auto bomb = [](const cellrec& cell) { return cell.cnt1 && cell.prop & bit::convertible; };
  int late = 0;
  // One bomb at 1 takes a step off the charge of all bombs, so this has to be known before any
  // counter changes. Bombs at 1 and 3 become 5 and 7; bombs at 2 and 3 become 7 and 8.
  for (const cellrec& cell : crec) late |= cell.cnt1 == 1 && bomb(cell);
  for (int c : uorder) {
    cellrec& cell = crec[c];
    bool magnet = cell.ic1 == "magn"_ic;
    if (!magnet && !bomb(cell)) continue;
    // A magnet gets the full 5. One at 0 becomes 5 and stops pulling, because spreadmagnetism
    // starts only from magnets with a count of 0.
    iccount charged = cell.cnt1 + 5 - (magnet ? 0 : late);
    outputq record = maketransform(cell.sprite1, cell.ic1, cell.ic1, cell.cnt1, charged);
    record.time = settings.webmove;
    queue(std::move(record));
    cell.cnt1 = charged;
    makeprop(c);
  }
  happen_syncreal(closedby::other);
}
