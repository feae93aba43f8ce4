/*
 * Plays boards through the console with `print` replaced, either to fold the output into a number
 * or to time the requests. A layout function fills a new engine, and play() then sends moves
 * through whatever function it is given, so both uses share the same course of play. The former
 * `print` is put back at the end.
 */
#include "tools/measure.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "engine/glogic.h"
#include "tools/boards.h"
#include "tools/console.h"

namespace measure {

namespace {

// Time on the processor: other programs do not count.
double milliseconds() { return std::clock() * 1000.0 / CLOCKS_PER_SEC; }

void strewnboard(int number) {
  console::restart();
  for (const std::string& line : boards::lines(uint32_t(number))) console::run(line);
}

void cataloguelevel(int number) {
  console::restart();
  console::run("vtor");
  // A number without a level leaves the new engine without cells, by which bench() knows to skip
  // it.
  k3loadlevel(number);
}

// Plays the board that was laid out: legal swaps, now and then an undo. Every request goes through `request`.
template <class Request>
void play(int moves, Request request) {
  request("initdone");
  request("go");
  auto settle = [&] {
    // Asks the engine itself whether more is pending; the limit ends boards that never come to
    // rest.
    for (int calls = 0; gl().happpending && calls < 500; ++calls) request("happen");
  };
  settle();
  myrand choice;
  for (int move = 0; move < moves && !gl().gamestatus; ++move) {
    auto [from, to] = boards::swap(choice.next());
    for (const std::string& touch : boards::touches(from, to)) request(touch);
    settle();
    // Follows the moves with index 7, 15 and so on: once in 12 moves, twice in 20.
    if (move % 8 == 7) request("undo");
    settle();
  }
}

}  // namespace

uint32_t signature() {
  uint32_t number = 2166136261;
  auto before = std::exchange(console::print, [&](const std::string& line) {
    // The line end keeps "ab", "c" apart from "a", "bc". Without the cast, letters above 127 would
    // count differently where char is signed.
    for (char letter : line + '\n') number = (number ^ uint8_t(letter)) * 16777619;
  });
  for (int board = 0; board < 40; ++board) {
    strewnboard(board);
    play(12, console::run);
  }
  console::run("evaluate 2");
  console::print = before;
  return number;
}

void bench() {
  // Output is swallowed so that printing does not count as time of the engine.
  auto before = std::exchange(console::print, [](const std::string&) {});
  auto timerequests = [](const char* name, void (*layout)(int), int boards) {
    std::vector<double> times;
    for (int board = 1; board <= boards; ++board) {
      layout(board);
      if (!gl().ncells) continue;
      play(20, [&](const std::string& line) {
        const double start = milliseconds();
        console::run(line);
        // The two opening requests are run but left out of the figures.
        if (line != "initdone" && line != "go") times.push_back(milliseconds() - start);
      });
    }
    std::sort(times.begin(), times.end());
    // Needs the sorted times: of 101, the share 0.99 takes the one at index 99.
    auto part = [&](double share) { return times[size_t(share * double(times.size() - 1))]; };
    std::printf("%s  %zu requests, median %.3f ms, 99%% %.3f ms, longest %.3f ms\n", name, times.size(), part(0.5),
                part(0.99), times.back());
  };
  timerequests("levels     ", cataloguelevel, 300);
  timerequests("odd boards ", strewnboard, 150);

  // Games of 25 moves on plain boards, as level authors have them played.
  constexpr int boardcount = 10, games = 10;
  const double start = milliseconds();
  for (int board = 0; board < boardcount; ++board) {
    console::restart();
    for (const char* line :
         {"vtor", "init 9 9 4", "xf 0,0,9,9 ?", "xf 0,0,9,1 .", "goal score 9000000", "goal moves 25"})
      console::run(line);
    console::run("seed " + std::to_string(board));
    console::run("initdone");
    console::run("evaluate " + std::to_string(games));
  }
  const double seconds = (milliseconds() - start) / 1000;
  console::print = before;
  // 100 games in 4 seconds print as 25.0; laying out the boards is part of the time.
  std::printf("self-play    %.1f games of 25 moves a second\n", boardcount * games / seconds);
}

}  // namespace measure
