// Plays the level whose lines come on standard input and prints a line for each game: won (1 or 0), moves, score.
// levels/author.py is its user.

#include <iostream>
#include <string>
#include <vector>

#include "engine/numbers.h"
#include "tools/proof.h"

int main(int count, char** arguments) {
  const std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() != 3 || (words[0] != "first" && words[0] != "last") || wholenumber(words[2]) < 1) {
    std::cerr << "prove first|last SEED GAMES < LINES    plays with the help that the refill gives at that attempt\n";
    return 2;
  }
  const int seed = wholenumber(words[1]), games = wholenumber(words[2]);
  if (words[1] != std::to_string(seed) || !proof::seedsDiffer(seed, games)) {
    std::cerr << "The seeds of all games must lie between 0 and " << proof::seedLimit - 1 << ".\n";
    return 2;
  }
  proof::Lines level;
  for (std::string line; std::getline(std::cin, line);) level.push_back(line);
  const int attempt = words[0] == "first" ? 0 : proof::lastAttempt;
  for (const proof::Game& game : proof::play(level, attempt, seed, games))
    std::cout << game.won << ' ' << game.moves << ' ' << game.score << '\n';
}
