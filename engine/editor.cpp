// Touches in the level editor: a touch picks what comes after the piece that it meets, a drag paints on with it.
#include "engine/glogic.h"

namespace {

constexpr std::string_view nolayer1 = "\xC1", nolayer2 = "\xC2", nolayer3 = "\xC3", nolayer4 = "\xC4", nowalls = "\xC7",
                           nobelt = "\xC8", nomark = "\xD1", noportal = "\xC6";

// What the cell holds -> what the tool makes of it. The first row is for cells that hold nothing listed.
struct step {
  int held;
  std::string_view pattern;
};
constexpr step colours[] = {{0, "a"}, {'a', "b"}, {'b', "c"}, {'c', "d"}, {'d', "e"}, {'e', "f"}};
constexpr step ghosts[] = {{0, "k"}, {'k', "k<i"}, {int("ki"_ic), "k<j"}, {int("kj"_ic), "\xC1<?"}};
constexpr step random[] = {{0, "?"}, {'?', nolayer1}};
constexpr step others[] = {{0, "g"},   {'g', "!"}, {'!', "#"}, {'#', "$"},
                           {'$', "?"}, {'?', "^"}, {'^', "o"}, {'o', nolayer1}};
constexpr step marks[] = {{0, "+"}, {'+', "-"}, {'-', "|"}, {'|', "@"}, {'@', nomark}};
constexpr step papers[] = {{0, "l"}, {'l', "m"}, {'m', nolayer2}};
constexpr step papercolours[] = {{0, "A"}, {'A', "B"}, {'B', "C"}, {'C', "D"}, {'D', "E"}, {'E', "F"}};
constexpr step covers[] = {{0, "/"}, {'/', "s"}, {'s', "p"}, {'p', nolayer3}};
constexpr step holes[] = {{0, ":"}, {':', nolayer4}};
constexpr step falls[] = {{0, "Y"}, {6, "X"}, {2, "Z"}, {4, "W"}};
constexpr step belts[] = {{-1, "S"}, {6, "T"}, {0, "U"}, {2, "V"}, {4, nobelt}};

// A held value without a row gets the first pattern. So in colours an 'f' leads back to "a" and
// closes the circle, and in falls an odd direction starts at "Y".
template <int n>
std::string after(const step (&steps)[n], int held) {
  for (const step& row : steps)
    if (row.held == held) return std::string(row.pattern);
  return std::string(steps[0].pattern);
}

// Steps through the walls as a three bit number: the pattern starts with nowalls and adds one part
// for each set bit. Walls of 2 become 3 and add "<t<u"; 7 becomes 8, whose low three bits are 0,
// so nowalls stands alone.
std::string wallsafter(int walls) {
  std::string pattern(nowalls);
  for (int i = 0; i < 3; ++i)
    if ((walls + 1) >> i & 1) pattern += std::string("<") + "tuv"[i];
  return pattern;
}

// Portals are drawn with two touches: an entrance on the side to which the cell leads, then the exit.
std::string entrance(const celllayout& cell) {
  const int way = cell.conveyor2 >= 0 ? cell.conveyor2 : cell.conveyor >= 0 ? cell.conveyor : cell.falldir;
  // An odd direction has no letter, and the empty pattern makes edittouch paint nothing. Direction
  // 4 gives 'z'.
  return way % 2 ? "" : std::string(1, "xyzw"[way / 2]);
}

// Called once for each touch down and not while dragging, because some tools change state here:
// 'T' and 't' take turns, and 'z' leads to 'Z' and then to no tool.
std::string choosepattern(glogic& g, int c) {
  celllayout& cell = g.clay[c];
  switch (g.edittool) {
    case 'C':
      return after(colours, first(cell.dic1));
    case 'G':
      return after(ghosts, int(cell.dic1));
    case 'T':
      g.edittool = 't';
      return "*";
    case 't':
      g.edittool = 'T';
      return entrance(cell);
    case 'W':
      return wallsafter(cell.walls);
    case 'c':
      return after(random, int(cell.dic1));
    case 'e':
      return after(covers, int(cell.dic3));
    case 'g':
      return after(falls, cell.falldir);
    case 'j':
      return after(papers, first(cell.dic2));
    case 'k':
      return after(papercolours, second(cell.dic2));
    case 'm':
      return after(marks, second(cell.dic1));
    case 'o':
      return after(others, int(cell.dic1));
    case 'u':
      return std::string(noportal);
    case 'v':
      return after(belts, cell.conveyor);
    case 'w':
      return after(holes, int(cell.dic4));
    case 'x':
      // Nothing, an entry, an exit.
      cell.omark = false;
      // exchange hands exit the old value of entry, so neither becomes entry, entry becomes exit,
      // and exit becomes neither. A drag repeats only the "," and not this change.
      cell.exit = std::exchange(cell.entry, !cell.entry && !cell.exit);
      return ",";
    case 'z':
      g.testswapa = c;
      g.edittool = 'Z';
      return "";
    case 'Z':
      g.testswapb = c;
      g.edittool = 0;
      return "";
  }
  return "";
}

// The palette entry after the one in the cell, then none.
piece choosepiece(const std::vector<piece>& palette, piece held) {
  auto place = std::find(palette.begin(), palette.end(), held);
  if (place == palette.end())
    place = palette.begin();
  else
    ++place;
  // With an empty palette begin equals end, so this gives an empty piece and reads nothing out of
  // range.
  return place == palette.end() ? piece{} : *place;
}

// Changes the layout and the sprite but not the live code, which the caller has to bring into
// line.
void paintlayer(glogic& g, int c, int layer, piece p) {
  const layerwords& words = layers[layer];
  int& sprite = g.crec[c].*words.sprite;
  if (sprite) g.callbackf("at 0 0 0 away %d %f %f", sprite, g.xpos(c), g.ypos(c));
  g.clay[c].*words.defined = p.code;
  g.clay[c].*words.definedcount = p.count;
  sprite = p.code ? g.callcreate(p.code, p.count) : 0;
  if (sprite) g.callbackf("put %d %f %f", sprite, g.xpos(c), g.ypos(c));
}

bool takesmark(ic code) { return shortcode(code) && (first(code) == '?' || colourletter(first(code))); }

void paint(glogic& g, int c) {
  const celllayout& cell = g.clay[c];
  cellrec& live = g.crec[c];
  if (g.editlayer) {
    paintlayer(g, c, g.editlayer - 1, g.editpiece);
    // The live cell takes over every layer from its layout here, not just the painted one.
    for (const layerwords& layer : layers) {
      live.*layer.code = cell.*layer.defined;
      live.*layer.count = cell.*layer.definedcount;
    }
    return;
  }
  const bool unmarks = g.edittext == nomark;
  if (!unmarks && (g.edittext.size() != 1 || !oneof(g.edittext[0], "%&+-@_|")))
    return g.fill(g.xof(c), g.yof(c), g.xof(c) + 1, g.yof(c) + 1, g.edittext);
  if (!takesmark(cell.dic1)) return;
  const char mark = unmarks ? 0 : g.edittext[0];
  paintlayer(g, c, 0, {withsecond(cell.dic1, mark), cell.dcnt1});
  // The live piece can differ from the one in the layout, so it is tested by itself and keeps its
  // own first letter.
  if (takesmark(live.ic1)) live.ic1 = withsecond(live.ic1, mark);
}

}  // namespace

void glogic::edittouch(char kind, int cell) {
  const bool down = kind == 'b', end = kind == 'e';
  // Without this reset a second touch on the same cell would be ignored like a drag that has not
  // left it.
  if (down || end) editlast = -1;
  // With the pattern gone, a drag that comes without a touch down paints nothing, unless a layer
  // is being edited.
  if (end) edittext.clear();
  if (cell < 0 || cell == editlast) return;

  if (editname.size() >= 2) {
    // A named piece is put down where the touch begins and where it ends, not on the way between.
    if (!down && !end) return;
    fill(xof(cell), yof(cell), xof(cell) + 1, yof(cell) + 1, "(" + editname + ")");
  } else {
    if (down && editlayer) {
      const layerwords& words = layers[editlayer - 1];
      editpiece = choosepiece(editpalette, {clay[cell].*words.defined, clay[cell].*words.definedcount});
    }
    if (down) edittext = choosepattern(*this, cell);
    if (end || (!editlayer && edittext.empty())) return;
    paint(*this, cell);
  }
  makepropreal();
  save_evaluate();
  editlast = cell;
  handletilesaround(cell, 0, true);
}
