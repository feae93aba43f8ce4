// The engine plays a level by itself, as a fair middling player who looks one move ahead.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

namespace proof {

using Lines = std::vector<std::string>;

// The first attempt is 0.
constexpr int lastAttempt = -1;
constexpr int replay = -2;  // the level has been won before, which the levels of collecting events tell by their lines

struct Game {
  bool won = false;
  int moves = 0, score = 0;
  std::array<int, 6> gifts = {};  // collected, by colour
};

// Runs the action; meanwhile every line that leaves the engine is heard.
void hearing(const std::function<void(const std::string&)>& hear, const std::function<void()>& action);

// The lines of a level of the catalogue; none for a number without a board.
Lines linesOf(int level);

// Puts a level into the engine as the board scene does at that attempt, short of the seed, the lessons and "initdone".
void set(const Lines& level, int attempt);

// The engine reads every larger number as this one, so from here on all seeds give one and the same game.
constexpr int seedLimit = 1'000'000;
constexpr bool seedsDiffer(int firstSeed, int games) { return firstSeed >= 0 && games <= seedLimit - firstSeed; }

// One game for each seed from the first on.
std::vector<Game> play(const Lines& level, int attempt, int firstSeed, int games);

}  // namespace proof
