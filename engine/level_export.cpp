// Writes the level back in the command language, between "mapdatabegin" and "mapdataend".
#include "engine/glogic.h"

namespace {

// Turns the engine's level data into command lines. run fixes their order, the private methods
// each write one group, and everything leaves through line. It works from the layout in clay and
// the specs rather than the running board in crec, and expects savemap to have refreshed the
// counts beforehand.
class exporter {
 public:
  explicit exporter(glogic& g) : g(g) {}

  void run() {
    g.callback("mapdatabegin");
    line(compose("init %d %d %d", g.boardw, g.boardh, 4));
    line("// always set dimensions in levels!");
    nonzero("snailgold", g.snailgold);
    texts();
    goals();
    elements();
    for (const auto& [word, emitter] : {std::pair{"mystery", &g.mystery}, {"fmystery", &g.fmystery}})
      if (!emitter->text.empty()) line(word, emitter->text);
    orders();
    dumponscreen();
    numbers();
    for (int layer = 0; layer < 5; ++layer) layerlines(layer);
    line("xf", patterns());
    for (int c = 0; c < g.ncells; ++c)
      if (!g.specs[c].empty()) line(compose("spec %d,%d", g.xof(c), g.yof(c)), writespec(g.specs[c]));
    if (!g.aftermove.empty()) line("aftermove", g.aftermove);
    line("// the end");
    g.callback("mapdataend");
  }

 private:
  // The "c " prefix sets level lines apart from the begin and end markers, which go to the
  // callback bare.
  void line(const std::string& text) { g.callback("c " + text); }
  void line(const std::string& word, const std::string& text) { line(word + ' ' + text); }
  // Zero values are left out, so a reader of the text has to take a missing line as zero.
  void nonzero(const char* word, int value) {
    if (value) line(word, std::to_string(value));
  }

  void texts() {
    const std::pair<const char*, const std::string*> rows[] = {{"flags", &g.flagstext},
                                                               {"semt", &g.semt},
                                                               {"semt2", &g.semt2},
                                                               {"semtoffset", &g.semtoffset},
                                                               {"semtfunnelstart", &g.semtfunnelstart},
                                                               {"semtfunnelend", &g.semtfunnelend},
                                                               {"semtmoveadd", &g.semtmoveadd},
                                                               {"semtbegin", &g.semtbegin},
                                                               {"comments", &g.comments}};
    for (const auto& [word, text] : rows)
      if (!text->empty()) line(word, *text);
  }

  void goals() {
    line("goal moves", std::to_string(g.movemax));
    line("// maximum moves");
    nonzero("goal score", g.goal_score);
    nonzero("goal gold", g.goal_gold);
    nonzero("goal ghost", g.goal_ghost);
    if (g.goal_pumpkin) {
      // A goal of -1 stands for "auto"; the supply line follows in either case, but not when the
      // goal is 0.
      line("goal pumpkin", g.goal_pumpkin == -1 ? "auto" : std::to_string(g.goal_pumpkin));
      line("supp pumpkin", std::to_string(g.pumptotal));
    }
    nonzero("noobjective", g.noobjective);
  }

  void elements() {
    // Only departures from the usual values are written: 1 here, and 1 0 0 for the snail types
    // below.
    if (g.msepr != 1) line("msepr", std::to_string(g.msepr));
    for (int i = 0; i < 6; ++i)
      if (g.snail[i][0] || g.snail[i][1]) line(compose("snail %d %d %d", i, g.snail[i][0], g.snail[i][1]));
    const int* types = g.snailtypes;
    if (types[0] != 1 || types[1] || types[2]) line(compose("snailtypes %d %d %d", types[0], types[1], types[2]));
  }

  void orders() {
    for (int row = 0; row < orderrows; ++row) {
      const undoable& order = g.orders[row];
      // A negative goal means no order, so a goal of 0 is still written. With oauto set the number
      // is ignored.
      if (order.oauto || order.ogoal >= 0)
        line(std::string("goal order ") + glogic::orderkinds[row], order.oauto ? "auto" : std::to_string(order.ogoal));
    }
  }

  // What lies on the board, as comments.
  void dumponscreen() {
    const std::string shown = "abcdef?";
    int colours[7] = {}, snailsof[7] = {};
    int nonnull = 0, snails = 0, colored = 0, berries = 0, jam = 0, wrap = 0, egg = 0, ice = 0, iccr = 0;
    for (const celllayout& cell : g.clay) {
      // The properties are worked out afresh from the layout codes, so the counts describe the
      // level as designed and not the state of play.
      const uint32_t prop = icprop(cell.dic1, cell.dic3, cell.dic4, cell.dcnt1);
      const bool snail = prop & bit::gingers;
      // The index in shown doubles as the index of both arrays, with '?' as 6. Longer codes that
      // merely begin with one of these letters are kept out by shortcode.
      if (size_t i = shown.find(first(cell.dic1)); cell.dic1 && shortcode(cell.dic1) && i != shown.npos) {
        ++colours[i];
        snailsof[i] += snail;
      }
      nonnull += cell.dic1 != 0;
      snails += snail;
      colored += (prop & bit::colours) != 0;
      berries += cell.dic2 == "berr"_ic;
      jam += cell.dic2 == "jam"_ic;
      wrap += cell.dic2 == 'l';
      egg += (prop & bit::egg) != 0;
      ice += cell.dic3 == "ice"_ic;
      iccr += cell.dic1 == "iccr"_ic;
    }
    for (size_t i = 0; i < shown.size(); ++i)
      if (colours[i]) line(compose("// onscreen color %c:%d snails:%d", shown[i], colours[i], snailsof[i]));
    const std::pair<const char*, int> counts[] = {{"nonnull", nonnull}, {"snails", snails}, {"colored", colored},
                                                  {"berries", berries}, {"jam", jam},       {"wrap", wrap},
                                                  {"egg", egg},         {"ice", ice},       {"iccr", iccr}};
    for (const auto& [name, count] : counts)
      if (count) line(compose("// onscreen %s:%d", name, count));
  }

  void numbers() {
    line("star1", std::to_string(g.star1));
    line("star2", std::to_string(g.star2));
    line("star3", std::to_string(g.star3));
    line("available", std::to_string(g.available));
    nonzero("l", g.luck);
    // The max keeps a negative ncolors from turning into a huge size_t, which would take the whole
    // string.
    std::string palette(g.colorletters, 0, size_t(std::max(g.ncolors, 0)));
    // The first letters of the alphabet in order are written as a number: "abcd" becomes "colors
    // 4", while "abce" must be spelled out.
    bool usual = std::string_view("abcdefgh").substr(0, palette.size()) == palette;
    line("colors", usual ? std::to_string(g.ncolors) : palette);
    line("philemon", g.nophilemon ? "0" : "1");
    int entering = 0;
    // Only items at entry cells count, and each adds one however large its own count is.
    for (int c = 0; c < g.ncells; ++c)
      for (const piece& item : g.specs[c])
        entering += g.clay[c].entry && item.count && ((item.code >= 'a' && item.code <= 'h') || item.code == '?');
    if (g.cntpieces || entering) line(compose("timebombs %d %d", g.cntpieces, entering));
    nonzero("totemmax", g.totems);
    nonzero("goldmax", g.goldmax);
    nonzero("goldmin", g.goldmin);
    if (g.spider[0] || g.spider[1]) line(compose("spider %d %d", g.spider[0], g.spider[1]));
    const int* boss = g.boss;
    if (boss[0] || boss[1]) line(compose("boss %d %d %d %d %d", boss[0], boss[1], boss[2], boss[3], boss[4]));
    if (g.testswapa >= 0) line(compose("testswap %d %d", g.testswapa, g.testswapb));
  }

  // ---- One line for each piece of a layer, with a path through all its cells

  void layerlines(int number) {
    const layerwords& layer = layers[number];
    // A piece is code and count together, so cells with the same code but different counts land on
    // separate lines.
    auto defined = [&](int c) { return piece{g.clay[c].*layer.defined, g.clay[c].*layer.definedcount}; };
    std::vector<bool> listed(g.ncells);
    for (int start = 0; start < g.ncells; ++start) {
      if (listed[start]) continue;
      listed[start] = true;
      const piece what = defined(start);
      std::string path = coordinate(start) + ' ';
      auto take = [&](int c) { return c >= 0 && !listed[c] && defined(c) == what; };
      // The pen goes on to a neighbour where it can, else to the next cell that the scan finds.
      int pen = start, at = start;
      // The scan index moves only when no neighbour of at fits. Then at follows the scan while pen
      // stays on the last cell drawn, because stroke must start from there. For a row "a a b a"
      // the pen goes right once and gets stuck; the scan reaches the b, whose right neighbour
      // fits, and the path becomes "0,0 > 3,0". Every matching cell is reached, as the scan itself
      // runs over the rest of the board.
      for (int scan = start; scan < g.ncells;) {
        int next = -1;
        for (int k : {6, 0, 4, 2})
          if (next < 0 && take(g.nbr(at, k))) next = g.nbr(at, k);
        if (next < 0) {
          at = scan++;
          if (!take(at)) continue;
          next = at;
        }
        listed[next] = true;
        path += stroke(pen, next, path.back() != ' ');
        pen = at = next;
      }
      if (path.back() == ' ') path.pop_back();
      // Empty cells are walked as well, which marks them as listed, but they produce no line.
      if (what.code) line(compose("l%d %s", number + 1, charsz(what.code, what.count).c_str()), path);
    }
  }

  std::string coordinate(int c) const { return compose("%d,%d", g.xof(c), g.yof(c)); }

  // A step to a direct neighbour is one arrow, with even directions 0, 2, 4, 6 as right, up, left,
  // down. Any other step is a jump written as coordinates. These end in a blank already, so a
  // leading one is needed only after an arrow.
  std::string stroke(int from, int to, bool afterarrow) const {
    for (int k = 0; k < 8; k += 2)
      if (g.nbr(from, k) == to) return std::string(1, ">^<v"[k / 2]);
    return (afterarrow ? " " : "") + coordinate(to) + ' ';
  }

  // ---- Marks, walls, gravity, belts and portals as pattern rectangles

  std::string patterns() const {
    std::string text;
    for (int y0 = 0; y0 < g.boardh; y0 += 3)
      for (int x0 = 0; x0 < g.boardw; x0 += 3) {
        // The far corner is exclusive and clipped to the board: with a width of 7 the last block
        // runs from 6 to 7 and holds one column.
        const int x1 = std::min(x0 + 3, g.boardw), y1 = std::min(y0 + 3, g.boardh);
        text += compose("%d,%d,%d,%d ", x0, y0, x1, y1);
        for (int y = y0; y < y1; ++y)
          for (int x = x0; x < x1; ++x) text += marks(g.clay[x + y * g.boardw]);
        text += ' ';
      }
    auto onecell = [&](int c, char letter) {
      text += compose("%d,%d,%d,%d %c ", g.xof(c), g.yof(c), g.xof(c) + 1, g.yof(c) + 1, letter);
    };
    for (int c = 0; c < g.ncells; ++c)
      for (int k : {0, 2, 4, 6}) {
        const int target = g.clay[c].lnkover[k];
        if (target < 0) continue;
        // An overridden link takes two entries, and the '*' for the target must directly follow
        // the letter of its source, since nothing else pairs them.
        onecell(c, "xyzw"[k / 2]);
        onecell(target, '*');
      }
    // Drops the closing blank. This needs a board of at least one cell, or the text would be empty
    // here.
    text.pop_back();
    return text;
  }

  // Gives one cell's marks, joined by '<' when there are several: an entry with wall bit 1 becomes
  // ".<u". A cell without marks yields ",", so each cell in the rectangle keeps its place.
  static std::string marks(const celllayout& cell) {
    std::string all;
    if (cell.entry) all += '.';
    if (cell.omark) all += 'O';
    if (cell.exit) all += '&';
    for (int wall = 0; wall < 3; ++wall)
      if (cell.walls >> wall & 1) all += "tuv"[wall];
    // Gravity 0 writes nothing, so 'W' comes only from a nonzero multiple of 4; 1, 2 and 3 give
    // 'Z', 'Y' and 'X'.
    if (cell.gravity) all += "WZYX"[cell.gravity % 4];
    // A negative value means no belt. Directions are even and below 8, so halving 6 picks 'S'.
    if (cell.conveyor >= 0) all += "TUVS"[cell.conveyor / 2];
    if (all.empty()) return ",";
    std::string joined(1, all[0]);
    for (size_t i = 1; i < all.size(); ++i) joined += std::string("<") + all[i];
    return joined;
  }

  glogic& g;
};

}  // namespace

void glogic::savemap() {
  katharizo();
  ordersinit = 0;
  count_stuff();
  // Counted anew from the layout before the export runs, because numbers writes it out. Cells with
  // a dcnt1 are left out.
  available = 0;
  for (const celllayout& cell : clay)
    available += !cell.dcnt1 && ((cell.dic1 >= 'a' && cell.dic1 <= 'f') || cell.dic1 == '?');
  processoutputq(false);
  exporter(*this).run();
}
