#include <gtest/gtest.h>

#include <random>

#include "engine/glogic.h"
#include "tests/engine/screen.h"
#include "tools/console.h"

namespace {

// Plays as a careless player: mostly legal swaps, some that are refused, now and then a tool or a step back.
class Player {
 public:
  explicit Player(unsigned seed) : random(seed) {
    before = std::exchange(console::print, [this](const std::string& line) {
      if (std::getenv("TRACE") && wrong.empty()) puts(line.c_str());
      if (line[0] == '<') screen.receive(line.substr(2));
    });
  }
  ~Player() { console::print = before; }

  // A board of 9 x 9 with a few kinds of elements strewn over it.
  void start() {
    console::restart();
    std::vector<std::string> lines = {
        "vtor",         "init 9 9 4",  "seed " + std::to_string(random() % 1000), "goal score 9000000", "goal moves 60",
        "xf 0,0,9,9 ?", "xf 0,0,9,1 ."};
    static const char* const elements[] = {
        "l1 a| %s",    "l1 b- %s",   "l1 c+ %s",         "l1 ^ %s",       "l1 d@ %s",      "l1 e& %s",
        "l1 a% %s",    "l1 b_ %s",   "l1 c~ %s",         "l1 o %s",       "l1 g %s",       "l1 ! %s",
        "l1 # %s",     "l1 $ %s",    "l1 golm1 %s",      "l1 golw2 %s",   "l1 cook1 %s",   "l1 pump %s",
        "l1 tote %s",  "l1 totf %s", "l1 egga1 %s",      "l1 egh@ %s",    "l1 iccr1,3 %s", "l1 a9 %s",
        "l1 magn5 %s", "l1 hive %s", "l1 home %s",       "l1 mosh %s",    "l1 k %s",       "l1 aj %s",
        "l1 quad %s",  "l1 n %s",    "l1 cook,,,1,1 %s", "l2 l %s",       "l2 lB1 %s",     "l2 jam %s",
        "l2 berr %s",  "l2 patb %s", "l2 pata %s",       "l2 h %s",       "l3 ice1 %s",    "l3 ice,2 %s",
        "l3 web1 %s",  "l3 bee %s",  "l3 / %s",          "l3 s1 %s",      "l3 p %s",       "l4 : %s",
        "l4 q1 %s",    "l4 tedd %s", "l4 tede,,,1,1 %s", "l4 whil1,1 %s", "l4 whir,2,1 %s"};
    for (int kinds = 0; kinds < 6; ++kinds) {
      std::string line = elements[random() % std::size(elements)];
      for (int pieces = 1 + int(random() % 5); pieces; --pieces) {
        std::string more = place() + (pieces > 1 ? " %s" : "");
        line.replace(line.find("%s"), 2, more);
      }
      lines.push_back(line);
    }
    static const char* const rules[] = {"xf 0,8,9,9 &",
                                        "xf 4,2,5,3 w 4,5,5,6 *",
                                        "xf 1,6,8,7 T",
                                        "xf 2,2,3,5 S 2,5,5,6 T 5,2,6,6 U 3,2,6,3 V",
                                        "spider 2 2",
                                        "boss 13 2 3",
                                        "boss 1 1 1 1 3",
                                        "icegrow 1 2 0 0",
                                        "snail 0 2 3",
                                        "snailtypes 1 1 1",
                                        "xf 3,3,6,4 O",
                                        "goal order e% 9",
                                        "goal gold 3",
                                        "goal order eice auto",
                                        "goal order ea 20",
                                        "quadfish 1",
                                        "boost meteor 3 1",
                                        "colors 4",
                                        "xf 0,0,9,9 t 0,4,9,5 u",
                                        "emtfunnelstart 100",
                                        "xf 0,0,4,9 X",
                                        "k3game 2",
                                        "philemon 0"};
    for (int i = 0; i < 4; ++i) lines.push_back(rules[random() % std::size(rules)]);
    for (const std::string& line : lines) {
      console::run(line);
      level += line + "\n";
    }
    request("initdone");
    request("go");
    settle();
  }

  void move() {
    static const char* const tools[] = {"minebug",    "cleanrow", "cleancol", "cleankind",  "grapple", "scissor",
                                        "paintbrush", "push",     "brooml",   "crossroach", "roll"};
    const unsigned kind = random() % 40;
    if (kind == 0) {
      request("undo");
    } else if (kind < 3) {
      console::run(tools[random() % std::size(tools)]);
      touch('b', cell());
      touch('m', cell());
      touch('b', cell());
      touch('e', cell());
      console::run("cancel");
    } else {
      auto [from, to] = swap();
      touch('b', from);
      touch('m', to);
      touch('e', to);
    }
    settle();
  }

  const std::string& board() const { return level; }
  bool over() const { return gl().gamestatus != 0; }
  const std::string& problem() const { return wrong; }

 private:
  int cell() { return int(random() % gl().ncells); }
  std::string place() { return std::to_string(random() % 9) + "," + std::to_string(random() % 9); }

  std::pair<int, int> swap() {
    for (int tries = 0; tries < 200; ++tries) {
      int from = cell(), k = int(random() % 8);
      if (gl().caux[from].swapdirs >> k & 1) return {from, gl().lnk(from, k)};
    }
    int from = cell(), to = gl().nbr(from, 0);
    return {from, to < 0 ? from : to};
  }

  void touch(char kind, int cell) {
    request(compose("user %c %f %f", kind, gl().xof(cell) + 0.5, gl().yof(cell) + 0.5));
  }

  void settle() {
    for (int calls = 0; gl().happpending && calls < 500; ++calls) request("happen");
  }

  void request(const std::string& line) {
    if (std::getenv("TRACE") && wrong.empty()) puts(("> " + line).c_str());
    console::run(line);
    screen.play();
    if (wrong.empty())
      if (std::string difference = screen.difference(); !difference.empty())
        wrong = "after \"" + line + "\": " + difference;
  }

  std::mt19937 random;
  Screen screen;
  std::function<void(const std::string&)> before;
  std::string level, wrong;
};

}  // namespace

// After every request the sprites that the event lines describe are the pieces of the board, one for one.
TEST(Engine, ScreenShowsTheBoardAfterRandomMoves) {
  const int first = std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 0;
  const int last = std::getenv("LAST") ? std::atoi(std::getenv("LAST")) : first + 1;
  int moves = 0, bad = 0;
  for (int seed = first; seed < last; ++seed) {
    Player player{unsigned(seed)};
    player.start();
    int made = 0;
    for (; made < 60 && !player.over() && player.problem().empty(); ++made) player.move();
    moves += made;
    if (!player.problem().empty()) ++bad;
    EXPECT_EQ(player.problem(), "") << "seed " << seed << ", move " << made << "\n" << player.board();
  }
  printf("%d moves, %d bad of %d\n", moves, bad, last - first);
}
