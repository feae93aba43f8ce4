/*
 * Turns text patterns into the layout of a board and later tidies that layout for play. `fill`
 * walks a rectangle row by row and hands each pattern character to `applyletter`, or a bracketed
 * code to `applycode`; both write to the cell's record in `clay`. Characters joined on one cell
 * build on each other, so a piece letter has to come before its digits and marks. A portal needs
 * two cells, so its source waits in `overcell` and `overdir` until the target character arrives.
 * `katharizo` rewrites shorthand codes and drops leftovers before it has the properties rebuilt.
 */
#include "engine/glogic.h"

namespace {

// Pattern letters that stand for a direction, by direction 0, 2, 4, 6.
int directionof(char letter, const char* four) {
  // The place among the four letters, times two, is the direction: in "XYZW" the Z stands at place
  // 2 and gives 4. A letter that is not there gives -1.
  std::string_view letters = four;
  size_t place = letters.find(letter);
  return letter && place != letters.npos ? int(place) * 2 : -1;
}

void emptycell(celllayout& cell) {
  for (const layerwords& layer : layers) {
    cell.*layer.defined = 0;
    cell.*layer.definedcount = 0;
  }
  cell.falldir = 6;
  cell.gravity = 0;
  cell.conveyor = cell.conveyor2 = -1;
  cell.walls = 0;
  cell.entry = cell.exit = cell.omark = cell.percentmark = false;
}

void cutportals(glogic& g, int c) {
  for (int16_t& target : g.clay[c].lnkover) {
    if (target < 0) continue;
    // The link back is cut while `target` still names the other cell; once it is -1 the far side
    // could no longer be found.
    for (int16_t& back : g.clay[target].lnkover)
      if (back == c) back = -1;
    target = -1;
  }
}

// The effect of one pattern character on a cell.
void applyletter(glogic& g, int c, uint8_t letter) {
  celllayout& cell = g.clay[c];
  switch (letter) {
    case '!':
    case '#':
    case '$':
    case '?':
    case '^':
    case 'a':
    case 'b':
    case 'c':
    case 'd':
    case 'e':
    case 'f':
    case 'g':
    case 'k':
    case 'n':
    case 'o':
      cell.dic1 = letter;
      cell.dcnt1 = 0;
      return;
    case '0':
    case '1':
    case '2':
    case '3':
    case '4':
    case '5':
    case '6':
    case '7':
    case '8':
    case '9':
      // Digits append in decimal. A piece letter has set the counter to 0, so '1' and then '2'
      // make 12.
      cell.dcnt1 = iccount(uint32_t(cell.dcnt1) * 10 + (letter - '0'));
      return;
    case '\'':
    case '+':
    case '-':
    case '@':
    case 'i':
    case 'j':
    case '~':
    case '|':
      // The mark depends on the piece already in the cell: it is kept for '?' or a piece with a
      // colour among its properties, and dropped otherwise.
      if (first(cell.dic1) == '?' || icprop(cell.dic1, cell.dic3, cell.dic4, cell.dcnt1) & bit::colours)
        cell.dic1 = withsecond(cell.dic1, char(letter));
      return;
    case 'G':
    case 'H':
    case 'I':
    case 'J':
    case 'h':
    case 'l':
    case 'm':
      cell.dic2 = (cell.dic2 & 0xffff0000) | letter;
      // The upper 16 bits stay as they were; just the lower half of the code is replaced.
      return;
    case 'A':
    case 'B':
    case 'C':
    case 'D':
    case 'E':
    case 'F':
      if (cell.dic2) cell.dic2 = withsecond(cell.dic2, char(letter));
      return;
    case '/':
    case 'p':
    case 's':
      cell.dic3 = letter;
      return;
    case ':':
    case 'q':
    case 'r':
      // 'r' is stored as 'q' with counter 1, while 'q' and ':' get counter 0.
      cell.dic4 = letter == 'r' ? 'q' : letter;
      cell.dcnt4 = letter == 'r';
      return;
    case '%':
      cell.percentmark = true;
      return;
    case '&':
      cell.exit = true;
      return;
    case '.':
      cell.entry = true;
      return;
    case 'O':
      cell.omark = true;
      return;
    case 't':
      cell.walls |= 1;
      return;
    case 'u':
      cell.walls |= 2;
      return;
    case 'v':
      cell.walls |= 4;
      return;
    case '=':
      emptycell(cell);
      return;
    case '*':
      // Completes the link begun by x, y, z or w. The source stays remembered, so a second '*'
      // moves the same link to a new target.
      if (g.overcell >= 0) g.clay[g.overcell].lnkover[g.overdir] = int16_t(c);
      return;
    // The editor's rubbers.
    case 0xC1:
    case 0xC2:
    case 0xC3:
    case 0xC4:
      cell.*layers[letter - 0xC1].defined = 0;
      cell.*layers[letter - 0xC1].definedcount = 0;
      return;
    case 0xC6:
      cutportals(g, c);
      [[fallthrough]];
    case 0xC7:
      cell.walls = 0;
      return;
    case 0xC8:
      cell.conveyor = -1;
      return;
    case 0xC9:
      cell.conveyor2 = -1;
      return;
    case 0xD1:
      cell.dic1 = withsecond(cell.dic1, 0);
      return;
  }
  if (int k = directionof(char(letter), "XYZW"); k >= 0) {
    cell.falldir = uint8_t(k);
    // W gives direction 6 and gravity 0, the pair that `emptycell` sets; X gives 0 and 3.
    cell.gravity = uint8_t(3 - k / 2);
  }
  if (int k = directionof(char(letter), "TUVS"); k >= 0) cell.conveyor = int8_t(k);
  if (int k = directionof(char(letter), "LMNK"); k >= 0) cell.conveyor2 = int8_t(k);
  if (int k = directionof(char(letter), "xyzw"); k >= 0) {
    g.overcell = c;
    g.overdir = k;
  }
}

// "(golm12)": a whole code for layer 1 with its counter.
void applycode(celllayout& cell, std::string_view text) {
  std::string code;
  uint32_t count = 0;
  for (char letter : text)
    if (letter >= '0' && letter <= '9')
      count = count * 10 + uint32_t(letter - '0');
    else
      code += letter;
  cell.dic1 = makeic(code);
  cell.dcnt1 = iccount(count);
}

}  // namespace

void glogic::fill(int x0, int y0, int x1, int y1, std::string_view pattern) {
  x0 = std::max(x0, 0);
  y0 = std::max(y0, 0);
  x1 = std::min(x1, boardw);
  y1 = std::min(y1, boardh);
  if (pattern.empty() || x0 >= x1 || y0 >= y1) return;

  // `at` lives across cells, so the pattern runs on over row ends and restarts when used up. With
  // "a<1b" the first cell gets a with counter 1, the second b, the third a with 1 again.
  size_t at = 0;
  for (int y = y0; y < y1; ++y)
    for (int x = x0; x < x1; ++x) {
      int c = x + y * boardw;
      // "<" joins the next character to the same cell. A pattern that never lets go is left after one turn.
      bool joined = true;
      // `read` counts the characters spent on this cell, joins included. For "a<" it reaches 2
      // after one turn and ends a join that would otherwise go round for ever.
      for (size_t read = 0; joined && read < pattern.size();) {
        size_t from = at;
        if (pattern[at] == '(') {
          // Without a closing bracket the code runs to the end of the pattern.
          size_t end = std::min(pattern.find(')', at), pattern.size());
          applycode(clay[c], pattern.substr(at + 1, end - at - 1));
          at = end;
        } else {
          applyletter(*this, c, uint8_t(pattern[at]));
        }
        ++at;
        joined = at < pattern.size() && pattern[at] == '<';
        if (joined) ++at;
        read += at - from;
        if (at >= pattern.size()) at = 0;
      }
    }

  // In the editor the change shows at once; the scene may leave the editor while it handles a line.
  if (editmode) fixrandom(x0, y0, x1, y1, false);
  if (editmode) generatesprites(x0, y0, x1, y1);
  if (editmode) make_trbl();
  if (editmode) pastourmas();
  if (editmode) pastourmassprites();
}

void glogic::katharizo() {
  for (int c = 0; c < ncells; ++c) {
    celllayout& cell = clay[c];
    // The counter can hold extra columns and rows that the piece covers. Those cells become daen
    // with counter 0, so they cover nothing themselves when the loop reaches them.
    for (int y = 0; y <= yofc(cell.dcnt1); ++y)
      for (int x = 0; x <= xofc(cell.dcnt1); ++x) {
        int part = cellat(cell.x + x, cell.y + y);
        if (part < 0 || part == c) continue;
        clay[part].dic1 = "daen"_ic;
        clay[part].dcnt1 = 0;
      }

    // A fourth letter is a grade: iceb becomes ice with maximum 1, iced becomes ice with maximum
    // 3.
    if (char grade = char(cell.dic3 >> 24); (cell.dic3 & 0xffffff) == "ice"_ic && grade >= 'a' && grade <= 'd') {
      cell.dic3 = "ice"_ic;
      setmaxcounterofc(cell.dcnt3, grade - 'a');
    }
    if (cell.dic1 == "iccr"_ic)
      setmaxcounterofc(cell.dcnt1, std::max(hitcounterofc(cell.dcnt1), maxcounterofc(cell.dcnt1)));
    // Digits can be written to a cell without a piece, so a counter whose layer has no code is
    // dropped.
    for (const layerwords& layer : layers)
      if (!(cell.*layer.defined)) cell.*layer.definedcount = 0;
    if (first(cell.dic2) == 'm') {
      cell.dic2 = withfirst(cell.dic2, 'l');
      cell.dcnt2 = 1;
    }
    // Here the grade becomes the whole counter: webc turns into web with 2.
    if (char grade = char(cell.dic3 >> 24); (cell.dic3 & 0xffffff) == "web"_ic && grade >= 'a' && grade <= 'c') {
      cell.dic3 = "web"_ic;
      cell.dcnt3 = grade - 'a';
    }
    if (!cell.exit && !cell.entry && !cell.omark) specs[c].clear();
  }
  makepropreal();
}
