/*
 * Carries out one command line that has already been split into words. The first word is looked up
 * in a fixed order: words that store a number, words that need no board, words that store a text,
 * then, once a board exists, tool names and the words that act on the board. Handlers turn the
 * other words into bounded values and write them into the one glogic object, or call its methods;
 * nothing else is kept between lines. Commands that make a step open it with beginstep(), set what
 * the step is about and finish with happen_rest(), so that order matters. An unknown word does
 * nothing and gives 0.
 */
#include <cstdlib>
#include <unordered_map>

#include "engine/glogic.h"
#include "engine/numbers.h"

namespace {

// What a level may ask for at most: more would only overflow or take for ever.
constexpr int largest = 1000000, largestscore = 1000000000;
// Real numbers are cut to these bounds before they become a frag.
constexpr double farthest = 1000, latest = 100000;

// Cuts rather than refuses: a parsed 2000000 is stored as 1000000. Callers with a narrower range
// pass their own bounds.
int number(const std::string& text, int low = -largest, int high = largest) {
  return std::clamp(wholenumber(text), low, high);
}
frag coordinate(const std::string& text) { return tofrag(std::clamp(realnumber(text), -farthest, farthest)); }
// "auto" becomes -1, so a written -1 means the same. The bounds are the wider ones for scores.
int atoiauto(const std::string& text) { return text == "auto" ? -1 : number(text, -largestscore, largestscore); }

// The words from `from` on, up to the first empty one.
std::string joined(const arguments& a, int from = 1) {
  // The loop ends at an empty word and has no other bound, so `arguments` must give an empty
  // string past its last word. Most loops over words here rely on that.
  std::string text;
  for (int i = from; !a[i].empty(); ++i) text += (i > from ? " " : "") + a[i];
  return text.substr(0, 999);
}

// "x,y" without a report.
int plaincell(const glogic& g, const std::string& text) {
  // Without a comma the text is x alone and y is 0: "3" is the cell at 3,0. A negative result
  // means no such cell.
  size_t comma = text.find(',');
  return g.cellat(wholenumber(text), comma == text.npos ? 0 : wholenumber(text.substr(comma + 1)));
}

// A sign is no digit, so "-1,2" does not count as a position.
bool startswithdigit(const std::string& text) { return !text.empty() && text[0] >= '0' && text[0] <= '9'; }

// ---- The board as levels describe it

void layerline(glogic& g, const arguments& a, int layer) {
  // Draws with a pen: "l1 a 2,3 >>v" stamps "a" at 2,3, then 3,3, 4,3 and 4,4. A digit word sets
  // the pen down, other words move it, and without a position it starts from 0,0.
  piece stamp = str2piece(a[1]);
  int x = 0, y = 0;
  auto put = [&] {
    int c = g.cellat(x, y);
    // The pen may leave the board and come back; the steps outside just stamp nothing.
    if (c < 0) return;
    g.clay[c].*layers[layer].defined = stamp.code;
    g.clay[c].*layers[layer].definedcount = stamp.count;
  };
  for (int i = 2; !a[i].empty(); ++i) {
    if (startswithdigit(a[i])) {
      size_t comma = a[i].find(',');
      x = number(a[i]);
      y = comma == std::string::npos ? 0 : number(a[i].substr(comma + 1));
      put();
      continue;
    }
    // Each character stamps after its move. One that is no arrow leaves the pen in place and
    // writes the same stamp again.
    for (char move : a[i]) {
      if (move == '>') ++x;
      if (move == '<') --x;
      if (move == 'v') ++y;
      if (move == '^') --y;
      put();
    }
  }
}

// Takes pairs of a rectangle and a piece, as in "xf 0,0,3,2 a 4,0,5,2 b". Words that do not start
// with a digit where a rectangle is due are passed over.
int xf(glogic& g, const arguments& a) {
  for (int i = 1; !a[i].empty(); ++i) {
    if (!startswithdigit(a[i])) continue;
    int corner[4], given = 0;
    for (size_t at = 0; given < 4 && at <= a[i].size(); ++given) {
      corner[given] = number(a[i].substr(at));
      // Without a further comma, find() gives npos, min() cuts that to the size, and adding 1 ends
      // the loop. "1,2" thus stops with given at 2 and fills nothing.
      at = std::min(a[i].find(',', at), a[i].size()) + 1;
    }
    // Steps onto the piece, so that it is never read as a rectangle, even if it starts with a
    // digit.
    ++i;
    if (given == 4) g.fill(corner[0], corner[1], corner[2], corner[3], a[i]);
  }
  return 0;
}

int spec(glogic& g, const arguments& a) {
  int cell = g.readcoord(a[1]);
  if (cell >= 0) g.specs[cell] = readspec(a[2]);
  return 0;
}

// Gives the same list to several emitters: "emit 0,3 a|b" sets emitters 0 and 3.
int emit(glogic& g, const arguments& a) {
  const std::string& list = a[1];
  for (size_t at = 0; at < list.size();) {
    int n = wholenumber(list.substr(at));
    if (n < 0) break;
    // The remainder keeps the index within 0 to 12: 14 sets emitter 1. Negative numbers have
    // already ended the loop.
    g.emitters[n % 13].set(a[2]);
    while (at < list.size() && list[at] >= '0' && list[at] <= '9') ++at;
    if (at >= list.size() || list[at] != ',') break;
    ++at;
  }
  return 0;
}

int colors(glogic& g, const arguments& a) {
  int n = wholenumber(a[1]);
  // "0" is refused by its text, because n is also 0 for a word of letters, which is a valid form.
  if (n < 0 || n > 8 || a[1].empty() || a[1] == "0") return 0;
  // "colors 4" takes the first four of "abcdefgh"; "colors bdf" takes just these letters and makes
  // ncolors 3.
  g.colorletters = n ? "abcdefgh" : a[1].substr(0, 8);
  g.ncolors = n ? n : int(g.colorletters.size());
  // Pads to eight characters with zeros. This must come after the line above, which counts the
  // letters by the size.
  g.colorletters.resize(8);
  g.fixrandom();
  g.generatesprites();
  return 0;
}

int goal(glogic& g, const arguments& a) {
  struct word {
    const char* kind;
    int glogic::*member;
  };
  static const word words[] = {{"score", &glogic::goal_score},
                               {"jelly", &glogic::goal_jelly},
                               {"gold", &glogic::goal_gold},
                               {"ghost", &glogic::goal_ghost},
                               {"pumpkin", &glogic::goal_pumpkin}};
  for (const word& row : words)
    if (a[1] == row.kind) g.*row.member = atoiauto(a[2]);
  if (a[1] == "moves") g.movemax = number(a[2]);
  if (a[1] == "order") g.setordergoal(a[2], atoiauto(a[3]));
  // The number picks a letter: "goal color 2 10" orders 10 of "ec". The bounds 0 and 25 keep it
  // within "a" to "z".
  if (a[1] == "color") g.setordergoal(std::string{'e', char('a' + number(a[2], 0, 25))}, number(a[3]));
  return 0;
}

int boost(glogic& g, const arguments& a) {
  int n = number(a[2]);
  if (a[1] == "bomb") g.boost_bomb = n;
  if (a[1] == "stripe") g.boost_stripe = n;
  if (a[1] == "cbomb") g.boost_cbomb = n;
  if (a[1] == "moves") g.boost_moves = n;
  if (a[1] == "meteor") {
    g.boost_meteor[0] = n;
    g.boost_meteor[1] = number(a[3]);
  }
  return 0;
}

int noboost(glogic& g, const arguments&) {
  g.boost_cbomb = g.boost_bomb = g.boost_stripe = g.boost_meteor[0] = g.boost_moves = 0;
  // The second meteor number rests at 1, not at 0 like the others.
  g.boost_meteor[1] = 1;
  return 0;
}

int bossline(glogic& g, const arguments& a) {
  // The last two values may be left out and are then 1; the first three have no such default.
  for (int i = 0; i < 5; ++i) g.boss[i] = a[i + 1].empty() && i >= 3 ? 1 : number(a[i + 1]);
  return 0;
}

// ---- Moves that the host or a level prepares

int xmove(glogic& g, const arguments& a) {
  // The prepared moves form a list that ends at the first -1.
  int from = plaincell(g, a[1]), to = plaincell(g, a[2]);
  int used = 0;
  while (used < 10 && g.xmovefrom[used] >= 0) ++used;
  // Slot used + 1 must stay free for the end mark, so nine moves fit: the ninth goes into slot 8
  // and the mark into slot 9.
  if (from < 0 || to < 0 || used >= 9) return 0;
  g.xmovefrom[used] = from;
  g.xmoveto[used] = to;
  g.xmovefrom[used + 1] = g.xmoveto[used + 1] = -1;
  return 0;
}

int forcetut(glogic& g, const arguments& a) {
  int slot = wholenumber(a[1]);
  if (slot < 0 || slot > 6) return 0;
  g.tutfrom[slot] = g.readcoord(a[2]);
  // Without a second cell the target is -1, and tutboth keeps its value.
  g.tutto[slot] = a[3].empty() ? -1 : g.readcoord(a[3]);
  if (!a[3].empty()) g.tutboth[slot] = number(a[4]);
  return 0;
}

int forcetuts(glogic& g, const arguments& a) {
  // Writes all seven entries, so a shorter line clears the rest to -1.
  for (int k = 0; k < 7; ++k) g.tutcells[k] = a[k + 1].empty() ? -1 : g.readcoord(a[k + 1]);
  return 0;
}

int testswapx(glogic& g, const arguments& a) {
  g.testswapa = g.readcoord(a[1]);
  g.testswapb = g.readcoord(a[2]);
  return 0;
}

int testswap(glogic& g, const arguments& a) {
  // Unlike "testswapx", this takes cell indices, not coordinates. An index off the board becomes
  // -1.
  auto cell = [&](const std::string& text) {
    int c = wholenumber(text);
    return c >= 0 && c < g.ncells ? c : -1;
  };
  g.testswapa = cell(a[1]);
  g.testswapb = cell(a[2]);
  return 0;
}

int fswap(glogic& g, const arguments& a) {
  int from = g.readcoord(a[1]), to = g.readcoord(a[2]);
  if (from >= 0 && to >= 0) g.doswap(from, to);
  return 0;
}

int turnon(glogic& g, const arguments& a) {
  int cell = g.cellat(wholenumber(a[1]), wholenumber(a[2]));
  if (cell < 0) return 0;
  if (!a[3].empty()) {
    g.crec[cell].ic1 = withsecond(g.crec[cell].ic1, a[3][0]);
    // `prop` has bits that follow from the second letter, such as "-" and "|", so it must be made
    // anew before the cell is set off.
    g.makeprop(cell);
  }
  g.doigniteold(cell, 0, -1, hit::plain);
  g.happen(1);
  return 0;
}

// ---- Steps between the player's moves

int shuffle(glogic& g, int kind) {
  g.beginstep(1);
  // Set after the step is opened and before happen_rest() plays it. The kinds 1, 2 and 3 come from
  // "shuffle", "shuffle2" and "shufflet".
  g.shufflekind = kind;
  g.happen_rest();
  return 0;
}

// The common start of "nullmove", "water", "timesup" and "timesdown". The caller makes its own
// change next and must then call happen_rest().
void movelikestep(glogic& g) {
  g.beginstep(1);
  g.userabouttomove(0, false);
}

int playon(glogic& g) {
  g.gamestatus = g.lastgamestatus = g.timesup = 0;
  return 0;
}

int addmoves(glogic& g, const arguments& a, bool resurrect) {
  g.revived = 1;
  ++g.revivecount;
  playon(g);
  g.beginstep(1);
  // The progress event carries both maxima: with 20 moves, "addmoves 5" reports 20 and 25.
  int before = g.movemax;
  g.movemax += number(a[1]);
  g.setprogress("y", -1, g.movecur, g.movecur, before, g.movemax, 0, 0);
  // The one difference between "resurrect" and "addmoves".
  if (resurrect) g.disablestuff();
  g.processoutputq(false);
  g.happen_rest();
  g.dropundo();
  g.callback("undoable 0 0");
  return 0;
}

// ---- Starting and editing

int newboard(glogic& g, const arguments&) {
  uint32_t value = uint32_t(lrand48());
  // The base and the generator get the same value, so rngbase tells what the generator was seeded
  // with.
  g.rngbase = value;
  g.rng.seed(value);
  g.rndback();
  g.fixrandom();
  g.generatesprites();
  return 0;
}

int play(glogic& g, const arguments&) {
  if (g.editmode) g.callback("editmode 0");
  g.editmode = 0;
  g.gamestatus = 0;
  g.initdone();
  g.initgoreal();
  return 0;
}

int edit(glogic& g, const arguments& a) {
  g.killsprites();
  g.pastourmassprites();
  g.restore_evaluate();
  g.rndback();
  g.fixrandom();
  // The scene hears of a change of mode alone, so the old flag must be tested before it is set.
  if (!g.editmode) g.callback("editmode 1");
  g.editmode = 1;
  g.generatesprites();

  // Forgets the former brush entirely, since each form of the line below sets just some of these
  // fields.
  g.editpalette.clear();
  g.editname.clear();
  g.edittool = 0;
  g.editlayer = 0;
  g.editpiece = {};
  // "edit l3 a b" edits layer 3 with a palette of "a" and "b". Anything else is a tool name.
  if (a[1].size() == 2 && a[1][0] == 'l' && a[1][1] >= '1' && a[1][1] <= '5') {
    g.editlayer = a[1][1] - '0';
    // Goes by the word count, so an empty word does not end the palette.
    for (int i = 2; i < int(a.words.size()); ++i) g.editpalette.push_back(str2piece(a[i]));
    return 0;
  }
  g.editname = a[1].substr(0, 12);
  // A name of one character is also the tool itself; longer names leave edittool at 0.
  if (g.editname.size() == 1) g.edittool = g.editname[0];
  if (g.edittool == 'z') g.testswapa = g.testswapb = -1;
  return 0;
}

int go(glogic& g, const arguments&) {
  g.initgo();
  g.gostarted = 1;
  g.dotutblock();
  g.callbackf("cbreadyset %f %d", 0.0, 1);
  g.cbreadyt = 0;
  return 0;
}

int happen(glogic& g, const arguments& a) {
  g.cbreadyt = -1;
  ++g.happencount;
  g.tbase = tofrag(std::clamp(realnumber(a[1]), -latest, latest));
  return g.happen(0);
}

int begincsv(glogic& g, const arguments&) {
  std::string heads;
  // Makes 101 quoted headings, "0%" to "100%", with a comma before each but the first.
  for (int percent = 0; percent <= 100; ++percent) heads += compose("%s\"%d%%\"", percent ? "," : "", percent);
  g.callback("csv " + heads);
  return 0;
}

// ---- The tables

using handler = int (*)(glogic&, const arguments&);

// Words that store one number.
struct numberrow {
  int glogic::*member;
  int low = -largest, high = largest;
  bool refill = false;  // "emtfreeze" keeps these
};
const std::unordered_map<std::string_view, numberrow> numbers = {
    {"addmovespre", {&glogic::movemax}},
    {"evalpct", {&glogic::evalpct}},
    {"quadfish", {&glogic::quadfish}},
    {"emtdevmode", {&glogic::emtdevmode}},
    {"emtoffset", {&glogic::emtoffset, -largest, largest, true}},
    {"emtmoveadd", {&glogic::emtmoveadd, -largest, largest, true}},
    {"emtbegin", {&glogic::emtbegin, -largest, largest, true}},
    {"emtflags", {&glogic::emtflags, -largest, largest, true}},
    {"emtfunnelstart", {&glogic::emtfunnelstart, -largest, largest, true}},
    {"emtfunnelend", {&glogic::emtfunnelend, -largest, largest, true}},
    {"gflags", {&glogic::gflags, INT32_MIN, INT32_MAX}},
    {"luck", {&glogic::luck}},
    {"lucky", {&glogic::luck}},
    {"l", {&glogic::luck}},
    {"noobjective", {&glogic::noobjective}},
    {"star1", {&glogic::star1, -largestscore, largestscore}},
    {"star2", {&glogic::star2, -largestscore, largestscore}},
    {"star3", {&glogic::star3, -largestscore, largestscore}},
    {"msepr", {&glogic::msepr, -20, 20}},
    {"goldmin", {&glogic::goldmin}},
    {"goldmax", {&glogic::goldmax}},
    {"cmdline", {&glogic::cmdline}},
    {"noshuffle", {&glogic::noshuffle}},
    {"nofix", {&glogic::nofix}},
    {"nophilemon", {&glogic::nophilemon}},
    {"k3game", {&glogic::k3game}},
    {"ninja", {&glogic::ninja}},
};

// The tool that a word takes up, 0 none.
int toolcalled(std::string_view word) {
  if (word == "pop") return tool::minebug;
  // Starts at 1 to pass over the empty entry. "grapple" and "paintbrush" stand in the list twice,
  // and the lower value wins: 12 and 15, which still want their first cell.
  for (int known = tool::minebug; known <= tool::paintbrush; ++known)
    if (word == tool::words[known]) return known;
  return 0;
}

const std::unordered_map<std::string_view, std::string glogic::*> texts = {
    {"comments", &glogic::comments},
    {"flags", &glogic::flagstext},
    {"semt", &glogic::semt},
    {"semt2", &glogic::semt2},
    {"semtoffset", &glogic::semtoffset},
    {"semtfunnelstart", &glogic::semtfunnelstart},
    {"semtfunnelend", &glogic::semtfunnelend},
    {"semtmoveadd", &glogic::semtmoveadd},
    {"semtbegin", &glogic::semtbegin}};

// Wraps statements in a lambda without captures, which converts to a plain `handler` pointer. The
// variadic form lets a body contain commas.
#define DO(...)                                                                \
  []([[maybe_unused]] glogic& g, [[maybe_unused]] const arguments& a) -> int { \
    __VA_ARGS__;                                                               \
    return 0;                                                                  \
  }
// For queries: the value becomes the result of runcommand().
#define GIVE(value) [](glogic& g, const arguments&) -> int { return int(value); }

// Words that need no board.
const std::unordered_map<std::string_view, handler> general = {
    {"init", DO(g.init(wholenumber(a[1]), wholenumber(a[2]), number(a[3])))},
    {"reset", DO(g.reset())},
    {"vtor", DO(g.vantoreltimers())},
    {"time", DO(g.setting(a[1], a[2]))},
    {"setting", DO(g.setting(a[1], a[2]))},
    {"fixstup", DO(g.settings.fixstup = number(a[1]))},
    {"setui", DO(g.setui(coordinate(a[1]), coordinate(a[2]), coordinate(a[3]), coordinate(a[4])))},
    {"chaos", DO(g.chaos = 1)},
    {"echo", DO(apic2j(a.rest.c_str()))},
    {"seed", DO(g.seed = uint32_t(wholenumber(a[1])); g.seedstep = 0)},
    {"emt", DO(g.emt = number(a[1]); g.callbackf("emtreceived %d (%s)", g.emt, a[1].c_str()))},
    {"emtfreeze", DO(g.emtfreeze = 1)},
    {"philemon", DO(g.nophilemon = !wholenumber(a[1]))},
    {"aftermove", DO(g.aftermove = a.rest)},
    {"goal", goal},
    {"boost", boost},
    {"noboost", noboost},
    {"spider", DO(g.spider[0] = number(a[1]); g.spider[1] = number(a[2]))},
    {"boss", bossline},
    {"icegrow", DO(for (int i = 0; i < 4; ++i) g.icegrow[i] = number(a[i + 1]))},
    {"snail", DO(int i = wholenumber(a[1]); if (i >= 0 && i < 6) {
       // The index goes straight into the array, so a line with an index outside 0 to 5 is
       // ignored.
       g.snail[i][0] = number(a[2]);
       g.snail[i][1] = number(a[3]);
     })},
    {"snailtypes", DO(for (int i = 0; i < 3; ++i) g.snailtypes[i] = number(a[i + 1], 0))},
    {"emit", emit},
    {"mystery", DO(g.mystery.set(a[1]))},
    {"fmystery", DO(g.fmystery.set(a[1]))},
    {"testmode", DO(g.eventhash = 0; g.testmode = number(a[1]))},
    {"skiptut", DO(g.skiptut())},
    {"zclear", DO(g.outq.clear())},
    {"begincsv", begincsv},
    {"stats", DO(g.dumpstatus(a[1].empty() ? "stats" : a[1]))},
    {"objs", DO(g.dumpobj(a[1].empty() ? "objs" : a[1]))},
    {"winning", GIVE(g.iswinning())},
    {"hash", GIVE(g.hash())},
    {"hash2", GIVE(g.eventhash & 0x7fffffff)},
    {"problems", GIVE(!g.outq.empty())},
    {"rndpeek", GIVE(g.rng.peek())},
};

// Words that do nothing before the first "init".
const std::unordered_map<std::string_view, handler> onboard = {
    {"l1", DO(layerline(g, a, 0))},
    {"l2", DO(layerline(g, a, 1))},
    {"l3", DO(layerline(g, a, 2))},
    {"l4", DO(layerline(g, a, 3))},
    {"l5", DO(layerline(g, a, 4))},
    {"xf", xf},
    {"fill", DO(g.fill(number(a[1]), number(a[2]), number(a[3]), number(a[4]), a[5]))},
    {"spec", spec},
    {"colors", colors},
    {"diagdefault", DO(g.set_diagdefault(number(a[1])))},
    {"diagplay", DO(g.set_diagplay(number(a[1])))},
    {"xmove", xmove},
    {"fswap", fswap},
    {"testswap", testswap},
    {"testswapx", testswapx},
    {"forcetut", forcetut},
    {"forcetuts", forcetuts},
    {"turnon", turnon},
    {"initdone", DO(g.initdone())},
    {"go", go},
    {"play", play},
    {"restart", DO(g.seed = uint32_t(wholenumber(a[1])); g.seedstep = 0; g.initdone(); g.initgoreal())},
    {"load", DO(g.zload(uint32_t(wholenumber(a[2])), false))},
    {"gload", DO(g.zload(uint32_t(wholenumber(a[2])), true); g.processoutputq(false))},
    {"rand", newboard},
    {"generate", DO(g.generate(uint32_t(wholenumber(a[1]))))},
    {"edit", edit},
    {"savemap", DO(g.savemap())},
    {"dump", DO(g.makecnt(); g.makeparfut())},
    {"user", DO(g.user(a[1].empty() ? 0 : a[1][0], coordinate(a[2]), coordinate(a[3])))},
    {"happen", happen},
    {"cancel", DO(g.tool = 0; g.callbackf("abort %f %f", g.boardw / 2.0, g.boardh / 2.0))},
    {"undo", DO(g.undostep(false))},
    {"shuffle", DO(shuffle(g, 1))},
    {"shuffle2", DO(shuffle(g, 2))},
    {"shufflet", DO(shuffle(g, 3))},
    {"happyending", DO(g.beginstep(1); g.happyending = 1; g.happen_rest())},
    {"nullmove", DO(movelikestep(g); g.happen_rest())},
    {"water", DO(movelikestep(g); --g.movecur; g.water = number(a[1]); g.happen_rest())},
    {"timesup", DO(movelikestep(g); g.timesup = 1; g.happen_rest())},
    {"timesdown", DO(movelikestep(g); playon(g); g.happen_rest())},
    {"addmoves", DO(addmoves(g, a, false))},
    {"resurrect", DO(addmoves(g, a, true))},
    {"addbooster", DO(g.addpowerups(number(a[1]), number(a[2]), number(a[3])); g.dropundo(); g.happen_rest())},
    {"evaluate", DO(g.evaluate(number(a[1]), false, 0))},
    {"revaluate", DO(g.evaluate(number(a[1]), true, 0))},
    {"evaluates", DO(g.evaluate(number(a[1]), false, 1))},
    {"evaluatess", DO(g.star1 = g.star2 = g.star3 = 0; g.evaluate(number(a[1]), false, 2))},
    {"evalrnd", DO(g.evalrnd(number(a[1])))},
};

#undef DO
#undef GIVE

}  // namespace

int glogic::runcommand(const arguments& line) {
  const std::string& word = line[0];
  if (auto row = numbers.find(word); row != numbers.end()) {
    const numberrow& to = row->second;
    int value = number(line[1], to.low, to.high);
    // Added after the bounds are applied: with movemax at 20, "addmovespre 5" stores 25.
    if (word == "addmovespre") value += movemax;
    // After "emtfreeze" the rows marked `refill` keep their values, and the line is dropped
    // without a report.
    if (!to.refill || !emtfreeze) this->*to.member = value;
  } else if (auto row = general.find(word); row != general.end()) {
    return row->second(*this, line);
  } else if (auto row = texts.find(word); row != texts.end()) {
    this->*row->second = joined(line);
  } else if (!ncells) {
    // Without cells the tools and board words are ignored, so their handlers may count on a board.
    return 0;
  } else if (int taken = toolcalled(word)) {
    // Just takes the tool up; "cancel" puts it down again.
    tool = taken;
  } else if (auto row = onboard.find(word); row != onboard.end()) {
    return row->second(*this, line);
  }
  return 0;
}

void glogic::skiptut() {
  // Undoes "forcetut" and "forcetuts" for all seven slots; -1 stands for no cell.
  for (int k = 0; k < 7; ++k) {
    tutfrom[k] = tutto[k] = tutcells[k] = -1;
    tutboth[k] = 0;
  }
}
