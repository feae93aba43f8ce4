// Board changes that compete for the same cells are collected first and then performed, the most valuable first.
#include <algorithm>

#include "engine/glogic.h"

namespace {

// Indexed by the cascade, held at 7, so the eighth sound repeats for longer cascades.
constexpr const char* matchsounds[] = {"match1", "match2", "match3", "match4", "match5", "match6", "match7", "match8"};

// What a match of a shape makes and earns.
struct reward {
  // The defaults are the reward of a plain match of three: no special piece, 50 points.
  ic special = 0;
  const char* sound = nullptr;
  int points = 50;
  bool repeats = true;  // the points grow with every fall since the move
};

// Size is tested before shape, so L and T matches of five cells are rewarded like a straight five.
// Of the fours, a square is told by its letter. A line is judged by its first two cells: 12 and 13
// lie side by side and make '|', while 12 and 21 on a board nine wide make '-'.
reward rewardof(const glogic& g, const action& match, int size) {
  if (size == 3) return {};
  if (size == 5) return match.cbomb ? reward{'^', "ccolor", 200, false} : reward{'+', "cwrap", 200, false};
  if (match.shape == 'S') return g.quadfish ? reward{"quad"_ic, "quad", 200} : reward{'o', "cmyst", 200};
  bool across = match.mcells[1] == match.mcells[0] + 1;
  return {ic(across ? '|' : '-'), "cstr", 100};
}

// Returns a reference for the caller to raise; any letter not listed counts as a five.
int& counterof(glogic& g, char shape) {
  switch (shape) {
    case '3':
      return g.match3;
    case '4':
      return g.match4;
    case 'S':
      return g.matchS;
    case 'L':
      return g.matchL;
    case 'T':
      return g.matchT;
    default:
      return g.match5;
  }
}

// The cell in which the special piece appears: where the player moved, else where something fell last.
int findcentre(glogic& g, const action& match) {
  int slots[5] = {0, 1, 2, 3, 4};
  // Shuffles the order in which the cells are weighed. Together with the test below, where a later
  // equal cell replaces the earlier one, this settles ties by the game's own random numbers.
  for (int& slot : slots) std::swap(slot, slots[g.rng.below(5)]);
  int centre = -1, best = 0;
  for (int slot : slots) {
    int cell = match.mcells[slot];
    if (cell < 0) continue;
    int worth = g.caux[cell].touchsync;
    // With equal touchsync, a free cell at the end of a five that the player moved gets 4011 +
    // 8022 + 6685 = 18718 and beats a free middle with 17381. If the moved cell is immovable it
    // falls to 10696 and loses to any free one.
    if (cell == g.swapa || cell == g.swapb) worth += 4011;
    if (match.shape == '5') worth += slot == 2 ? 2674 : slot == 1 || slot == 3 ? 1337 : 0;
    if (match.shape == '4' && (slot == 1 || slot == 2)) worth += 1337;
    if (!(g.crec[cell].prop & bit::immovable)) worth += 8022;
    if (!(g.crec[cell].prop & bit::wrapped)) worth += 6685;
    if (worth < best) continue;
    best = worth;
    centre = cell;
  }
  return centre;
}

void spreadjam(glogic& g, const action& match, int size) {
  // Every cell is first passed to itself, before any pair of different cells.
  for (int i = 0; i < size; ++i) g.passthejam(match.mcells[i], match.mcells[i], 0);
  // The middle cell leads the outer loop: a match of five takes its cells in the order 2, 3, 4, 0,
  // 1, a match of three in the order 1, 2, 0.
  const int middle = size == 5 ? 2 : 1;
  for (int from = 0; from < size; ++from)
    for (int to = 0; to < size; ++to)
      g.passthejam(match.mcells[(middle + to) % size], match.mcells[(middle + from) % size], 0);
}

void countcolour(glogic& g, int cell) {
  const cellrec& c = g.crec[cell];
  // Simulated moves must not touch the player's goals. Letters outside a to f have no slot in the
  // arrays.
  if (g.simdepth || c.ic1 < 'a' || c.ic1 > 'f') return;
  const int colour = int(c.ic1 - 'a'), goal = g.colorgoal[colour];
  if (!goal) return;
  // The count goes on past the goal.
  const int before = g.colorgot[colour]++;
  g.setprogress(std::string(1, char('A' + colour)), cell, before, before + 1, goal, goal, 0, c.hittime);
}

void performmatch(glogic& g, const action& match) {
  int size = 0, sprites[5] = {};
  for (; size < 5 && match.mcells[size] >= 0; ++size) {
    // One cell taken by an earlier action cancels the whole match. This has to happen before
    // anything is changed, as nothing is undone.
    if (g.crec[match.mcells[size]].matched) return;
    sprites[size] = g.crec[match.mcells[size]].sprite1;
  }
  const int* cells = match.mcells;
  const int* end = cells + size;
  const reward won = rewardof(g, match, size);
  ++counterof(g, match.shape);

  bool special = std::any_of(cells, end, [&](int cell) {
    return g.crec[cell].prop & (bit::special | bit::ginger1 | bit::ginger2 | bit::ginger3);
  });
  // A plain three sounds by the cascade; others get null here, and a new special piece sets its
  // own sound below.
  const char* sound = size == 3 && !special ? matchsounds[std::min(g.cascade, 7)] : nullptr;
  for (int i = 0; i < size; ++i) g.cscr[cells[i]].matchsound = sound;

  // Also called for a match of three, whose centre is then replaced by the middle cell. The call
  // draws from g.rng, so skipping it would change the later random choices.
  int centre = findcentre(g, match);
  if (size == 3) {
    centre = cells[1];
    ++g.m3count;
  }
  if (won.special) {
    g.crec[centre].pendspecial = won.special;
    g.cscr[centre].matchsound = won.sound;
    // In a square of this kind all its cells are marked, not just the centre.
    if (won.special == "quad"_ic) {
      for (int i = 0; i < size; ++i) {
        g.crec[cells[i]].pendspecial = won.special;
        g.cscr[cells[i]].matchsound = won.sound;
      }
    }
  }
  // After two falls a match of three earns 50 * 3 = 150 points and a line of four 300; a five
  // stays at 200.
  g.addscore(centre, won.points * (won.repeats ? g.fallpasses + 1 : 1), first(g.crec[centre].ic1),
             g.crec[centre].hittime);

  // The pieces fly to the special one, or toward the piece that the player exchanged.
  int source = centre;
  frag t = 0;
  for (int i = 0; i < size; ++i) {
    g.crec[cells[i]].cellidx = int16_t(centre);
    // The latest hit time among the cells, so that they all ignite together. The first cell sets
    // it outright instead of competing with the initial 0.
    t = i ? std::max(t, g.crec[cells[i]].hittime) : g.crec[cells[i]].hittime;
    if (won.special || g.fallpasses) continue;
    // The exchange is known by its two cells; if one is in the match, the pieces head for the
    // other.
    if (cells[i] == g.swapa) source = g.swapb;
    if (cells[i] == g.swapb) source = g.swapa;
  }
  const hitkind_t kind = won.special ? '*' : 'J';
  for (int i = 0; i < size; ++i) {
    countcolour(g, cells[i]);
    // Marked so that later actions leave these cells alone. The colour is counted first, while the
    // cell still holds its letter.
    g.crec[cells[i]].matched = true;
    g.doignite(cells[i], t, source, kind, g.settings.explode, g.settings.xexplode, 1);
  }
  spreadjam(g, match, size);
  // doit skips whatever ranks below this for the rest of its pass.
  g.actionfloor = 200;
  g.boardchanged = 1;
  if (!g.simdepth)
    g.callbackf("at 0 0 0 match %d %c %d %d %d %d %d %d", g.fallpasses, match.shape, size, sprites[0], sprites[1],
                sprites[2], sprites[3], sprites[4]);
}

void performhoney(glogic& g, const action& spread) {
  cellrec& target = g.crec[spread.cell];
  // Honey neither starts from nor enters a cell that has been used in this pass.
  if (target.matched || g.crec[spread.from].matched) return;
  // The old sprite must be sent off before its number is overwritten below.
  if (target.sprite2) {
    outputq gone = g.makerecord(target.sprite2, 1, g.settings.explode, -1, spread.cell, 'A', 0);
    gone.text = papersz(target.ic2, target.cnt2);
    g.queue(gone);
  }
  target.ic2 = withfirst(target.ic2, 'h');
  target.cnt2 = 0;
  target.sprite2 = g.callcreate('h');
  target.matched = true;
  outputq record = g.makerecord(target.sprite2, 110, 0, spread.from, spread.cell, '1', '1');
  record.path = g.pathfromto(spread.from, spread.cell);
  g.queue(record);
  g.boardchanged = 1;
  // Other honey actions still reach this floor, so several can spread in one pass.
  g.actionfloor = action::honey;
}

void performchocolate(glogic& g, const action& spread) {
  cellrec& target = g.crec[spread.cell];
  const cellrec& source = g.crec[spread.from];
  if (!(target.prop & bit::convertible) || !colourletter(first(target.ic1)) || target.matched || source.matched) return;

  // Made while the cell still holds the old sprite, letter and count.
  outputq leaving = g.makerecord(target.sprite1, 111, g.settings.ghost, spread.cell, spread.cell, 'y', 0);
  leaving.text = charsz(target.ic1, target.cnt1);
  g.queue(leaving);
  // The old maximum has to be read before ghostsmade grows, since the progress line reports the
  // step from one to the other.
  const int before = g.realghostmax();
  ++g.ghostsmade;
  g.setprogress("g", spread.cell, g.ghostsdone, g.ghostsdone, before, g.realghostmax(), 0, 0);

  target.ic1 = '#';
  target.cnt1 = source.cnt1;
  target.sprite1 = g.callcreate('#', target.cnt1);
  target.matched = true;
  // The properties still describe the old piece until they are made anew from the new letter.
  g.makeprop(spread.cell);

  const bool tombstone = source.ic1 == '$';
  g.makesound(spread.from, tombstone ? "tombstone" : "ghost", 0);
  outputq ghost = g.makerecord(source.sprite1, 50, g.settings.ghost, spread.cell, spread.cell, 'Q', 'Q');
  ghost.id2 = target.sprite1;
  ghost.path = g.pathfromto(spread.from, spread.cell);
  ghost.shorttext = tombstone ? "ngf" : "ng";
  g.queue(ghost);
  outputq coming = g.makerecord(target.sprite1, 110, 0, spread.from, spread.cell, '1', '1');
  coming.path = g.pathfromto(spread.from, spread.cell);
  g.queue(coming);
  // One above its own rank, which shuts out the next chocolate action.
  g.actionfloor = action::chocolate + 1;
  ++g.boardchanged;
}

}  // namespace

void glogic::addaction(action made) {
  made.tie = rng.next();
  actions.insert2(made);
}

void action::perform(glogic& g) const {
  if (prio >= match) performmatch(g, *this);
  if (prio == honey) performhoney(g, *this);
  if (prio == chocolate) performchocolate(g, *this);
}

// Every performed action sets the floor: chocolate spreads once and not beside honey, and both wait for matches.
void action::doit(glogic& g) {
  // The list is emptied before the loop, so an action added while others are performed goes to
  // g.actions for a later call and does not disturb this one.
  ordered<action> waiting;
  std::swap(waiting, g.actions);
  for (const action& next : waiting)
    if (next.prio >= g.actionfloor) next.perform(g);
}
