/*
 * Plays numbered boards with input seeded by the board's number and compares two views of each:
 * the engine's own cells, and the sprites that Screen builds from the printed events. Player sends
 * its touches through request, which runs the line, lets the screen play the events and keeps the
 * first difference. A game ends at that difference, when the engine reports its end, or after 50
 * moves.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/glogic.h"
#include "tests/engine/screen.h"
#include "tools/boards.h"
#include "tools/console.h"

namespace {

// Plays as a careless player: mostly legal swaps, some that are refused, now and then a tool or a step back.
class Player {
 public:
  explicit Player(uint32_t board) {
    random.seed(board);
    before = std::exchange(console::print, [this](const std::string& line) {
      if (line[0] == '<') screen.receive(line.substr(2));
    });
    console::restart();
    for (const std::string& line : boards::lines(board)) {
      console::run(line);
      level += line + '\n';
    }
    request("initdone");
    request("go");
    settle();
  }
  ~Player() { console::print = before; }

  void move() {
    static const char* const tools[] = {"minebug", "cleanrow",   "cleancol", "cleankind",  "grapple", "scissor",
                                        "roll",    "paintbrush", "push",     "crossroach", "brooml"};
    // Of 40 draws, 0 is an undo, 1 and 2 are a tool, 3 joins two cells picked blindly, and the
    // other 36 are swaps from boards::swap.
    const int kind = random.below(40), from = cell(), to = cell();
    if (kind == 0) {
      request("undo");
    } else if (kind < 3) {
      console::run(tools[random.below(int(std::size(tools)))]);
      for (int twice = 0; twice < 2; ++twice)
        for (const std::string& touch : boards::touches(from, twice ? from : to)) request(touch);
      console::run("cancel");
    } else {
      auto [a, b] = kind == 3 ? std::pair{from, to} : boards::swap(random.next());
      for (const std::string& touch : boards::touches(a, b)) request(touch);
    }
    settle();
  }

  bool over() const { return gl().gamestatus != 0 || !problem.empty(); }

  std::string level, problem;

 private:
  int cell() { return random.below(gl().ncells); }

  void settle() {
    // The limit ends a board that never comes to rest.
    for (int calls = 0; gl().happpending && calls < 500; ++calls) request("happen");
  }

  void request(const std::string& line) {
    console::run(line);
    screen.play();
    // Later differences may only follow from the first, so that one stays.
    if (!problem.empty()) return;
    problem = screen.difference();
    if (!problem.empty()) problem += " after \"" + line + "\"";
  }

  myrand random;
  Screen screen;
  std::function<void(const std::string&)> before;
};

}  // namespace

// After every request the sprites that the event lines describe are the pieces of the board, one for one. BOARDS plays
// more of them.
TEST(Engine, ScreenShowsTheBoardAfterRandomMoves) {
  const char* more = std::getenv("BOARDS");
  const uint32_t boards = more ? uint32_t(std::atoi(more)) : 50;
  int moves = 0;
  for (uint32_t board = 0; board < boards; ++board) {
    Player player(board);
    for (int move = 0; move < 50 && !player.over(); ++move, ++moves) player.move();
    EXPECT_EQ(player.problem, "") << "board " << board << '\n' << player.level;
  }
  // The default 50 boards allow 2500 moves at most. With BOARDS below 31 this cannot be reached,
  // since 30 boards make 1500.
  EXPECT_GT(moves, 1500);
}
