// Reactions to changes of the board: corner tiles of ice and jam, teddies that are uncovered, and the slots at the
// sides of a cell that move when pieces pass.
#include "engine/glogic.h"

namespace {

// Corner tiles by kind: 1 to 4 ice, 13 to 16 jam; the four corners are top left, top right, bottom left, bottom right.
constexpr const char* icetiles[] = {"ictl2", "ictl1", "ictl3", "ictl4"};
constexpr const char* jamtiles[] = {"jatl2", "jatl1", "jatl3", "jatl4"};
constexpr int jamkind = 12;

// Kind 0 means no tile and must not come here, as it would index before the table. Kind 14 gives
// jamtiles[1], "jatl1"; kind 3 gives icetiles[2], "ictl3".
const char* tiletostring(int kind) { return kind > jamkind ? jamtiles[kind - jamkind - 1] : icetiles[kind - 1]; }

// A negative cell has no tile, so the result of nbr can be passed in unchecked.
bool hastile(const glogic& g, int c) {
  if (c < 0) return false;
  const cellrec& cell = g.crec[c];
  return cell.ic3 == "ice"_ic || cell.ic1 == "iccr"_ic || cell.ic2 == "jam"_ic;
}

bool hasjam(const glogic& g, int c) { return c >= 0 && g.crec[c].ic2 == "jam"_ic; }

// Reads the text from the old cornerkind, so the caller may store the new kind only afterwards.
// The sprite is taken out of the cell first, which keeps it from being removed twice.
void removetile(glogic& g, int c, int corner, frag time, bool immediate) {
  cellrec& cell = g.crec[c];
  int sprite = std::exchange(cell.cornersprite[corner], 0);
  if (!cell.cornerkind[corner] || !sprite) return;
  if (immediate) {
    g.callbackf("at 0 0 0 away %d", sprite);
    return;
  }
  outputq record = g.makerecord(sprite, 1, cell.hitdur, -1, c, 'A', 0);
  record.semi = time;
  record.extra = cell.hitparam;
  record.text = tiletostring(cell.cornerkind[corner]);
  g.queue(std::move(record));
}

// Overwrites the stored sprite number, so the old sprite has to be removed before. Setting
// cornerkind is left to the caller.
void showtile(glogic& g, int c, int corner, int kind, frag time, bool immediate) {
  int sprite = g.callback(std::string("create ") + tiletostring(kind));
  g.crec[c].cornersprite[corner] = sprite;
  if (immediate) {
    g.callbackf("put %d %d %d", sprite, g.xof(c), g.yof(c));
    return;
  }
  outputq record = g.makerecord(sprite, 0, 0, c, c, '1', '1');
  record.semi = time;
  record.path = g.pathat(c);
  g.queue(std::move(record));
}

// Reads the hit data of the cell as it stands; call it before the sprite number and code are
// cleared.
outputq removal(const glogic& g, int sprite, int c, frag start, const std::string& text) {
  outputq record = g.makerecord(sprite, 1, g.crec[c].hitdur, -1, c, 'A', 0);
  record.semi = start;
  record.extra = g.crec[c].hitparam;
  record.sound = "paper1";
  record.text = text;
  return record;
}

}  // namespace

// Compares each corner with what is drawn and sends only the differences, so calling it again on
// an unchanged board sends nothing.
void glogic::handletilesat(int cell, frag time, bool immediate) {
  if (cell < 0 || simdepth) return;
  // A corner is drawn where the cell continues into a neighbour beside it, or where the three around it close it.
  static constexpr int corners[4][3] = {{2, 3, 4}, {2, 1, 0}, {6, 5, 4}, {6, 7, 0}};
  const bool own = hastile(*this, cell);
  // Jam in the cell, above it or below it turns all four corners to jam; the neighbours left and
  // right are not asked.
  const bool jam = hasjam(*this, cell) || hasjam(*this, nbr(cell, 2)) || hasjam(*this, nbr(cell, 6));
  for (int i = 0; i < 4; ++i) {
    auto [vertical, diagonal, horizontal] = corners[i];
    bool v = hastile(*this, nbr(cell, vertical)), h = hastile(*this, nbr(cell, horizontal));
    // A cell with a tile whose only such neighbour is above gets both top corners, kinds 1 and 2.
    // A cell without one needs all three neighbours around a corner. With jam, the bottom left
    // corner is 2 + 1 + 12 = 15.
    bool drawn = own ? v || h : v && h && hastile(*this, nbr(cell, diagonal));
    int kind = drawn ? i + 1 + (jam ? jamkind : 0) : 0;
    if (kind == crec[cell].cornerkind[i]) continue;
    removetile(*this, cell, i, time, immediate);
    if (kind) showtile(*this, cell, i, kind, time, immediate);
    crec[cell].cornerkind[i] = uint8_t(kind);
  }
}

void glogic::handletiles(frag time, bool immediate) {
  for (int c = 0; c < ncells; ++c) handletilesat(c, time, immediate);
}

void glogic::handletilesaround(int cell, frag time, bool immediate) {
  if (cell < 0 || simdepth) return;
  handletilesat(cell, time, immediate);
  // The diagonal cells are included because a cell without a tile looks at its diagonal neighbours
  // too.
  for (int k : {2, 4, 0, 6, 3, 1, 5, 7}) handletilesat(nbr(cell, k), time, immediate);
}

// Works in two passes: the first only looks and gives up if any part is still covered, the second
// removes. Nothing may change before the whole chain has been checked.
void glogic::checkteddybearat(int cell, frag time) {
  const int anchor = cell < 0 ? -1 : cscr[cell].teddyanchor;
  if (anchor < 0 || !teddycode(crec[anchor].ic4)) return;
  frag free = time;
  for (int c = anchor; c >= 0; c = cscr[c].teddynext) {
    const cellrec& part = crec[c];
    // The parts leave together, once the last of them is at rest: with a time of 100 and one part
    // busy until 300, all go at 300.
    free = std::max({free, part.hittime, part.hitlast, part.hitend});
    if (part.ic3 || (part.ic2 && part.ic2 != "jam"_ic && part.ic2 != "berr"_ic)) return;
  }

  bool first = true;
  for (int c = anchor; c >= 0; c = cscr[c].teddynext) {
    cellrec& part = crec[c];
    part.hittime = std::max(part.hittime, free);
    part.hitlast = std::max(part.hitlast, free);
    part.hitend = std::max(part.hitend, free);
    if (teddycode(part.ic4)) {
      if (!simdepth) queue(removal(*this, part.sprite4, c, free, charsz(part.ic4, part.cnt4)));
      std::string kind = letters(part.ic4);
      int points = handleorder('e' + kind, 1, c, free, true);
      // The 'e' goal counts every part that holds a teddy code, the 'f' goal only the first, so
      // once for the whole teddy. A simulation counts goals and score too, but queues no records.
      if (std::exchange(first, false)) points += handleorder('f' + kind, 1, c, free, true);
      addscore(c, points, 0, free);
      part.ic4 = 0;
      part.sprite4 = 0;
      part.cnt4 = 0;
      makeprop(c);
    }
    if (part.ic1 == "dama"_ic) {
      if (!simdepth) queue(removal(*this, part.sprite1, c, part.hittime, "dama"));
      part.sprite1 = 0;
      part.ic1 = 0;
      part.cnt1 = 0;
      makeprop(c);
    }
  }
}

void glogic::handleretsinas() {
  if (simdepth) return;
  for (int c = 0; c < ncells; ++c)
    for (int k = 0; k < retsinas; ++k) {
      passage& way = cpas[c].slot[k];
      if (!clay[c].retsprite[k] || way.sync < 0) continue;
      // Still in use in the current step: the start is latched once and the record waits. When a
      // later step finds the old number, the passage is over and goes out as one motion from start
      // to end.
      if (way.sync == syncid) {
        if (way.latch >= 0) continue;
        way.latch = way.sync;
        way.start = way.plan;
        continue;
      }
      outputq record = makerecord(clay[c].retsprite[k], 50, way.end - way.start, c, c, 'Q', 'Q');
      record.semi = way.start;
      if (k <= leftside) record.shorttext = "tpdc";
      queue(std::move(record));
      if (k == exitslot) {
        outputq bag = makerecord(crec[c].sprite1, 99, way.end - way.start, -1, -1, 'o', 0);
        bag.sound = "bag";
        bag.semi = way.start;
        queue(std::move(bag));
      }
      // Emptied after sending, so that the next call does not send the same motion again.
      way = {};
    }
}
