/*
 * Sets up, empties and releases the board, and works out which cells are linked. init gives the
 * per-cell arrays one entry for each cell, restores defaults and then runs the start routines;
 * dealloc gives the storage back. make_trbl turns the grid, closed cells, portals and walls into
 * the neighbour tables nbr, lnk and opn, so it has to run again after a change to any of these.
 * Small helpers place a cell on the scene, read one from text and reset the points buffers.
 */
#include <type_traits>

#include "engine/glogic.h"

glogic::glogic() {
  resettimers();
  skiptut();
}

void glogic::reset() {
  k3game = cmdline = nofix = noshuffle = nophilemon = 0;
  ninja = 1;
  rng.x = myrand::start;
  // -1 means no cell here, since 0 is the top left one.
  automovefrom = automoveto = -1;
  std::fill(std::begin(xmovefrom), std::end(xmovefrom), -1);
  std::fill(std::begin(xmoveto), std::end(xmoveto), -1);
  dropundo();
  resettimers();
}

void glogic::dealloc() {
  // Assigning a newly made object frees the memory that clear() on a vector would keep.
  auto release = [](auto&... lists) { ((lists = std::remove_reference_t<decltype(lists)>()), ...); };
  release(clay, crec, caux, cscr, cmsk, cpas, specs, uorder, fallorder, actcells, scissorcells);
  release(evaluateslot, philemonslot, snailslot, deepevalslot, evaluatelayout, evaluatespecs);
  release(fallos, undochain, possibilities, k3script);
  boardw = boardh = ncells = 0;
  k3pc = overcell = toolcell = -1;
}

void glogic::init(int width, int height, int mode) {
  // A size outside 1 to 16 returns before anything is touched, so the previous board stays as it
  // was.
  if (width < 1 || width > 16 || height < 1 || height > 16) return;

  emtfreeze = k3game = nophilemon = noshuffle = 0;
  diagdefault = 1;
  boost_cbomb = boost_bomb = boost_stripe = boost_moves = 0;
  evalpct = 100;
  settings.fixstup = 0;
  for (std::string* text :
       {&comments, &flagstext, &semt, &semt2, &semtoffset, &semtfunnelstart, &semtfunnelend, &semtmoveadd})
    text->clear();
  callback("killsprites");

  boardmode = mode;
  seed = 0;
  emt = 0;
  k3script.clear();
  aftermove.clear();
  initdones = 0;
  skiptut();

  boardw = width;
  boardh = height;
  ncells = width * height;
  clay.assign(ncells, {});
  crec.assign(ncells, {});
  caux.assign(ncells, {});
  cscr.assign(ncells, {});
  cmsk.assign(ncells, {});
  cpas.assign(ncells, {});
  specs.assign(ncells, {});
  for (int c = 0; c < ncells; ++c) {
    clay[c].x = uint8_t(c % width);
    clay[c].y = uint8_t(c / width);
  }
  for (todolist* list : {&worklist, &fallstraight, &falldiag, &fallnext, &exitlist}) list->allocate(ncells);
  actcells.clear();
  scissorcells.clear();
  fallos.clear();
  overcell = toolcell = -1;

  // The palette has to stand before initreset, whose fixrandom picks letters from it.
  ncolors = 6;
  colorletters = "abcdefgh";
  fmystery.set("");
  mystery.set("?<-?<|?<+?<+");
  for (cemitter& emitter : emitters) emitter.set("");

  ginit();
  initreset();
  makepropreal();
  seedfeed();
  rndback();
  save_evaluate();
  seedfeed();
}

frag glogic::fypos(int cell) const {
  frag y = yof(cell) * 256;
  if (boardmode != 6) return y;
  // Neighbouring columns are half a row apart: in row 2, column 0 gives 512 - 64 = 448 and column
  // 1 gives 512 + 64 = 576.
  return xof(cell) % 2 ? y + 64 : y - 64;
}

// On a board 9 wide "3,2" gives 3 + 2 * 9 = 21, and so does "21" alone, since a missing number
// reads as 0. Empty text therefore means cell 0, and a cell past the last gives -1.
int glogic::readcoord(const std::string& text) {
  size_t at = 0;
  auto number = [&] {
    int value = 0;
    // The cap of 100000 keeps long digit strings from overflowing, here and in the sum below.
    for (; at < text.size() && text[at] >= '0' && text[at] <= '9'; ++at)
      value = std::min(value * 10 + (text[at] - '0'), 100000);
    return value;
  };
  int x = number();
  if (at < text.size() && text[at] == ',') ++at;
  int y = number();
  // A plain index is a coordinate too, so only the cell is checked.
  int cell = x + y * boardw;
  callbackf("readcoord (%s) parsed as %d,%d = %d", text.c_str(), x, y, cell);
  return cell < ncells ? cell : -1;
}

// Points still waiting are discarded, so they must be booked before this runs.
void glogic::resetscorebuf() {
  for (int c = 0; c < ncells; ++c) {
    cellrec& cell = crec[c];
    cell.cellidx = int16_t(c);
    cell.bookpts = 0;
    cell.bookmark = 0;
    cell.booktime = 0;
    cell.l1atinit = first(cell.ic1);
  }
}

namespace {

constexpr int topwall = 1, leftwall = 2, cornerwall = 4;

// Whether the walls of a cell and of its right, lower and lower right neighbours close the cell's link k.
bool walled(int k, int own, int right, int below, int belowright) {
  // A cell stores only its top side, left side and top left corner, so its right and lower borders
  // are read from the neighbours there. For k = 1, own 1 with right 2 closes the diagonal, because
  // the two walls meet at the corner it passes; own 1 with right 0 leaves it open.
  switch (k) {
    case 0:
      return right & leftwall;
    case 1:
      return right & cornerwall || (own & topwall && right & (topwall | leftwall));
    case 2:
      return own & topwall;
    case 3:
      return own & cornerwall || (own & topwall && own & leftwall);
    case 4:
      return own & leftwall;
    case 5:
      return below & cornerwall || (own & leftwall && below & (topwall | leftwall));
    case 6:
      return below & topwall;
    default:
      return belowright & cornerwall || (below & topwall && right & leftwall);
  }
}

}  // namespace

// Starts from the bare grid on every call, so a link comes back once its wall is gone. opn is made
// after all cuts, as it compares the finished lnk with nbr.
void glogic::make_trbl() {
  auto cut = [&](int c, int k) {
    int there = clay[c].nbr[k];
    if (there < 0) return;
    // Both ends are cut, so the way back is blocked too: the opposite of 1 is (1 + 4) % 8 = 5.
    clay[c].lnk[k] = -1;
    clay[there].lnk[(k + 4) % 8] = -1;
  };

  for (int c = 0; c < ncells; ++c)
    for (int k = 0; k < 8; ++k) clay[c].nbr[k] = clay[c].lnk[k] = int16_t(cellat(xof(c) + dx[k], yof(c) + dy[k]));
  for (int c = 0; c < ncells; ++c)
    if (crec[c].ic4 == ':')
      for (int k = 0; k < 8; ++k) cut(c, k);

  // Portals lead out of closed cells too, but a wall still closes one.
  for (celllayout& cell : clay)
    for (int k = 0; k < 8; ++k)
      if (cell.lnkover[k] >= 0) cell.lnk[k] = cell.lnkover[k];
  auto walls = [&](int c) { return c < 0 ? 0 : int(clay[c].walls); };
  for (int c = 0; c < ncells; ++c)
    for (int k = 0; k < 8; ++k) {
      const celllayout& cell = clay[c];
      if (!walled(k, cell.walls, walls(cell.nbr[0]), walls(cell.nbr[6]), walls(cell.nbr[7]))) continue;
      cut(c, k);
      // A straight wall above or left of two cells also closes the diagonal that leads back across it.
      if (k == 1 && cell.walls & topwall && walls(cell.nbr[0]) & topwall) cut(cell.nbr[0], 3);
      // Needed because walled, asked about link 3, sees only that cell's own walls and not that
      // the wall goes on beyond it.
      if (k == 5 && cell.walls & leftwall && walls(cell.nbr[6]) & leftwall) cut(cell.nbr[6], 3);
    }
  // A portal to a cell elsewhere leaves opn at -1 although lnk is open, so code that walks opn
  // stays on the grid.
  for (celllayout& cell : clay)
    for (int k = 0; k < 8; ++k) cell.opn[k] = cell.lnk[k] == cell.nbr[k] ? cell.nbr[k] : int16_t(-1);

  // Every part of a piece that spreads over several cells points at its top left cell.
  for (int c = 0; c < ncells; ++c) {
    // Cells come in rising order, so the neighbour above or to the left is already settled. On a
    // board 9 wide with the head at 10, an 'L' at 11 takes 10, an 'M' at 19 takes it from above,
    // and an 'L' at 20 takes it from 19.
    int head = c;
    if (crec[c].ic1 == 'M' && nbr(c, 2) >= 0) head = crec[nbr(c, 2)].linkcell;
    if (crec[c].ic1 == 'L' && nbr(c, 4) >= 0) head = crec[nbr(c, 4)].linkcell;
    crec[c].linkcell = int16_t(std::min(head, c));
  }
}

void glogic::set_diagdefault(int on) {
  diagdefault = on;
  make_trbl();
}

void glogic::set_diagplay(int on) {
  diagplay = on;
  make_trbl();
}
