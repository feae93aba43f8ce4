/*
 * Works out the look of the playing area and links the cells of large pieces. pastourmas computes
 * a code for each cell, sends the outline part to the host in blocks and keeps it with the corner
 * decorations in areacode. pastourmassprites reads those codes, so it has to run afterwards; it
 * replaces the corner sprites and the markers of links, entries, exits, tiles and belts.
 * findteddybears stands apart and fills the anchor and next fields of the scratch cells.
 */
#include <array>

#include "engine/glogic.h"

namespace {

// Decoration bits of an area code, by corner q: up-right, up-left, down-left, down-right. Corner q lies in
// direction 2 q + 1, between the sides 2 q and 2 q + 2.
constexpr uint32_t corner(int q) { return 0x2000000u << q; }
// The four values of corner(q) together.
constexpr uint32_t corners = 0x1E000000;

// Which quarters, sides and walls of the playing area meet in a cell.
uint32_t outline(const glogic& g, int c) {
  auto inside = [&](int k) { return g.ispastourmas(g.nbr(c, k % 8)); };
  // Bit 0 says that the cell belongs to the area; above it lie six groups of four bits, one bit
  // per q. A cell of the area with no neighbours in it gets 0x20 and 0x20000 for every q, which
  // makes 0x1E01E1.
  uint32_t code = 0;
  bool own = g.ispastourmas(c);
  for (int q = 0; q < 4; ++q) {
    bool side = inside(2 * q), diagonal = inside(2 * q + 1), next = inside(2 * q + 2);
    if (!own) {
      // A cell outside the area is marked just where both sides of a corner belong to it, in an
      // inner bend.
      if (side && next) code |= (0x2u | 0x20000u) << q;
      continue;
    }
    if (side || diagonal || next) code |= 0x2u << q;
    if (!side) code |= 0x20u << q;
    if (!side && !diagonal && next) code |= 0x200u << q;
    if (!next && !diagonal && side) code |= 0x2000u << q;
    if (!side && !diagonal && !next) code |= 0x20000u << q;
    // Both cells belong to the area but have no link: a wall stands between them.
    if (side && g.lnk(c, 2 * q) < 0) code |= 0x200000u << q;
  }
  return own ? code | 1 : code;
}

// A corner is decorated where walls or the edge of the area keep pieces from sliding across it.
uint32_t decorations(const glogic& g, int c) {
  uint32_t code = 0;
  bool own = g.ispastourmas(c);
  for (int q = 0; q < 4; ++q) {
    int k = 2 * q + 1, a = 2 * q, b = (2 * q + 2) % 8;
    // Starts from a missing diagonal link; the tests below take back corners that need no
    // decoration.
    bool set = own && g.lnk(c, k) < 0;
    auto aroundthewall = [&](int there, int across) {
      int beside = g.lnk(c, there);
      // The wall runs straight on beside the next cell, so there is no corner here.
      return g.lnk(c, across) < 0 && beside >= 0 && g.lnk(beside, across) < 0;
    };
    if (aroundthewall(a, b) || aroundthewall(b, a)) set = false;
    int sidea = g.lnk(c, a), sideb = g.lnk(c, b);
    // The two side cells are linked diagonally both ways, so pieces can slide past this corner
    // from one to the other.
    if (sidea >= 0 && sideb >= 0 && g.lnk(sidea, (k + 2) % 8) >= 0 && g.lnk(sideb, (k + 6) % 8) >= 0) set = false;

    int inside = 0;
    for (int d : {a, k, b}) inside += g.ispastourmas(g.nbr(c, d));
    if (!inside) set = false;
    // For a cell outside the area: its three neighbours at this corner are inside, and the way
    // between the two side cells is closed.
    if (!own && inside == 3 && g.opn(g.nbr(c, a), (k + 2) % 8) < 0) set = true;
    if (set) code |= corner(q);
  }

  // Portals pass through walls: no decoration where one begins.
  for (int d = 0; d < 8; d += 2) {
    int next = d / 2, last = (d / 2 + 3) % 4;  // the corners at either end of the side
    // A link that exists where the plain way is closed is a portal, and it clears the corners at
    // both ends of its side.
    if (g.lnk(c, d) >= 0 && g.opn(c, d) < 0) code &= ~(corner(next) | corner(last));
    int beside = g.opn(c, d);
    if (beside < 0) continue;
    auto portal = [&](int e) { return g.lnk(beside, e) >= 0 && g.opn(beside, e) < 0; };
    // A portal in the neighbour's adjoining side touches the same corner, seen from the other
    // cell.
    if (portal((d + 2) % 8)) code &= ~corner(next);
    if (portal((d + 6) % 8)) code &= ~corner(last);
  }
  return code;
}

int place(glogic& g, int sprite, int cell) {
  if (sprite) g.callbackf("put %d %d %d", sprite, g.xof(cell), g.yof(cell));
  return sprite;
}

void marker(glogic& g, int cell, int slot, const std::string& text) {
  // In a simulation no sprite is created, but the old marker is still cleared.
  int sprite = g.simdepth ? 0 : place(g, g.callback("create ." + text), cell);
  g.setretsina(cell, slot, sprite);
}

// Corners that several cells share are drawn once, by the lowest and rightmost of them.
void decorate(glogic& g, int c, std::vector<uint32_t>& mask) {
  // Tells whether a cell has the corner and removes it from the mask, so that the cell does not
  // draw it again in its turn.
  auto take = [&](int cell, int q) {
    bool has = cell >= 0 && mask[cell] & corner(q);
    if (has) mask[cell] &= ~corner(q);
    return has;
  };
  enum { upright, upleft, downleft, downright };
  int left = g.nbr(c, 4), above = g.nbr(c, 2), diagonal = g.nbr(c, 3);
  uint32_t own = mask[c];
  auto draw = [&](int slot, const char* name, int variant) {
    g.clay[c].decosprite[slot] = place(g, g.callcreate(makeic(name), variant), c);
  };

  if (own & corner(upleft)) {
    bool fromleft = left >= 0 && mask[left] & corner(upright), fromabove = above >= 0 && mask[above] & corner(downleft);
    if (fromleft && fromabove) {
      // With left and above both sharing the corner, it is drawn here if the diagonal cell has it
      // too. Otherwise nothing is taken, and those two draw theirs later.
      if (take(diagonal, downright)) {
        take(left, upright);
        take(above, downleft);
        draw(0, "deca", 3);
      }
    } else {
      // At most one of the two has it here, so the variant tells which: 1 left, 0 above, 2
      // neither.
      draw(0, "deca", take(left, upright) ? 1 : take(above, downleft) ? 0 : 2);
    }
  }
  if (own & corner(upright)) draw(1, "decb", take(above, downright) ? 0 : 2);
  if (own & corner(downleft)) draw(2, "decc", take(left, downright) ? 1 : 2);
  // The cells to the right and below came earlier and have already taken what they share, so this
  // one stands alone.
  if (own & corner(downright)) draw(3, "decd", 2);
}

void clearsprite(glogic& g, int& sprite) {
  if (sprite > 0) g.callbackf("at 0 0 0 away %d", sprite);
  // Set to 0 so that a second call sends nothing.
  sprite = 0;
}

}  // namespace

bool glogic::ispastourmas(int cell) const {
  return cell >= 0 && crec[cell].ic4 != ':' && crec[cell].ic4 != 'q' && crec[cell].ic4 != 'r';
}

void glogic::pastourmas() {
  callbackf("pareabegin %d %d", boardw, boardh);
  for (int y0 = 0; y0 < boardh; y0 += 4)
    for (int x0 = 0; x0 < boardw; x0 += 4) {
      // Blocks at the edge are cut short: on a board nine wide the last one covers x from 8 up to,
      // but not including, 9.
      int x1 = std::min(x0 + 4, boardw), y1 = std::min(y0 + 4, boardh);
      std::string line = compose("parea %d %d %d %d ", x0, y0, x1, y1);
      for (int y = y0; y < y1; ++y)
        for (int x = x0; x < x1; ++x) {
          int c = x + y * boardw;
          uint32_t code = outline(*this, c);
          // The decorations are kept here but not sent; the line carries the outline alone.
          clay[c].areacode = code | decorations(*this, c);
          line += std::to_string(code) + ',';
        }
      line.pop_back();
      callback(line);
    }
  callback("pareaend");
}

void glogic::setretsina(int cell, int slot, int sprite) {
  // The old sprite goes first, or its number would be lost and it would stay on the screen.
  clearsprite(*this, clay[cell].retsprite[slot]);
  clay[cell].retsprite[slot] = sprite;
}

void glogic::pastourmassprites() {
  enumerategravity();
  std::vector<uint32_t> mask(ncells);
  for (int c = 0; c < ncells; ++c) {
    for (int& sprite : clay[c].decosprite) clearsprite(*this, sprite);
    // A copy, because decorate uses the bits up while areacode must keep them for the next call.
    mask[c] = clay[c].areacode & corners;
  }
  // Backwards, so that the left, upper and diagonal neighbours which decorate looks at are still
  // to come.
  for (int c = ncells - 1; c >= 0; --c) decorate(*this, c, mask);

  // Cleared in a loop of its own: the next one also sets markers in the target cells of links, and
  // clearing cell by cell would wipe some of them.
  for (celllayout& cell : clay)
    for (int& sprite : cell.retsprite) clearsprite(*this, sprite);
  for (int c = 0; c < ncells; ++c) {
    const celllayout& cell = clay[c];
    for (int d = 0; d < 8; d += 2) {
      int target = cell.lnkover[d], back = (d + 4) % 8;
      if (target < 0) continue;
      // A link to the right puts "R" in this cell and "l" in its target.
      marker(*this, c, sideof(d), std::string(1, "RTLB"[d / 2]));
      marker(*this, target, sideof(back), std::string(1, "rtlb"[back / 2]));
    }
    std::string list = writespec(specs[c]);
    // The cell's list, or a stand-by text if it has none: an entry with gravity 0 and no list
    // becomes "p-?", such an exit "K-k".
    auto listor = [&](const char* other) { return '-' + (specs[c].empty() ? other : list); };
    int gravity = cell.gravity % 4;
    if (cell.entry) marker(*this, c, entryslot, "pdka"[gravity] + listor("?"));
    if (cell.exit) marker(*this, c, exitslot, "PDKA"[(gravity + 2) % 4] + listor("k"));
    if (cell.omark) marker(*this, c, omarkslot, specs[c].empty() ? "O" : "O-" + list);
    // Entries, exits and omarks are shown outside the area too, tiles and belts are not.
    if (!ispastourmas(c)) continue;
    std::string order = crec[c].gravorder ? std::to_string(crec[c].gravorder) : "";
    marker(*this, c, tileslot, "WXYZ"[gravity] + order);
    if (cell.conveyor >= 0) marker(*this, c, beltslot, std::string(1, "zyxw"[cell.conveyor / 2]));
    if (cell.conveyor2 >= 0) marker(*this, c, beltslot + 1, std::string(1, "zyxw"[cell.conveyor2 / 2]));
  }
}

void glogic::findteddybears() {
  for (cellscratch& cell : cscr) cell.teddyanchor = cell.teddynext = cell.anchor = cell.nextpart = -1;

  // Teddies with a number belong together wherever they lie.
  for (int c = 0; c < ncells; ++c) {
    int number = hitcounterofc(crec[c].cnt4);
    if (cscr[c].teddyanchor >= 0 || crec[c].ic4 != "tedd"_ic || !number) continue;
    int last = c;
    cscr[c].teddyanchor = c;
    // Looking forward is enough: an earlier cell with this number would already have claimed this
    // one. Cells 3, 10 and 20 all get anchor 3 and the chain 3, 10, 20, ended by -1.
    for (int f = c + 1; f < ncells; ++f) {
      if (cscr[f].teddyanchor >= 0 || crec[f].ic4 != "tedd"_ic || hitcounterofc(crec[f].cnt4) != number) continue;
      cscr[f].teddyanchor = c;
      last = cscr[last].teddynext = f;
    }
  }

  // Links the cells that a piece of the given size covers from its top left cell.
  auto cover = [&](int c, iccount size, int cellscratch::*anchor, int cellscratch::*next) {
    int last = -1;
    // The size holds the extent less one: 0 and 0 cover one cell, 1 and 1 cover two by two.
    for (int y = yof(c); y <= yof(c) + yofc(size); ++y)
      for (int x = xof(c); x <= xof(c) + xofc(size); ++x) {
        int part = cellat(x, y);
        // Parts beyond the board are left out and the chain closes over them.
        if (part < 0) continue;
        cscr[part].*anchor = c;
        cscr[part].*next = -1;
        if (last >= 0) cscr[last].*next = part;
        last = part;
      }
  };
  // Rows run from the top, so a piece's top left cell is met first and the cells it covers are
  // then skipped as already anchored.
  for (int c = 0; c < ncells; ++c)
    if (cscr[c].teddyanchor < 0 && teddycode(crec[c].ic4) && !hitcounterofc(crec[c].cnt4))
      cover(c, crec[c].cnt4, &cellscratch::teddyanchor, &cellscratch::teddynext);
  // Uses its own pair of fields, so such a piece may share cells with a teddy.
  for (int c = 0; c < ncells; ++c)
    if (cscr[c].anchor < 0 && crec[c].ic1 == "cook"_ic)
      cover(c, crec[c].cnt1, &cellscratch::anchor, &cellscratch::nextpart);
}
