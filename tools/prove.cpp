// Plays the level whose lines come on standard input and prints a line for each game: won (1 or 0), moves, score, and
// how many gifts of each colour it collected.
// levels/author.py is its user.

#include <iostream>
#include <map>
#include <string>
#include <vector>

#include "engine/numbers.h"
#include "tools/proof.h"

int main(int count, char** arguments) {
  const std::vector<std::string> words(arguments + 1, arguments + count);
  const std::map<std::string, int> attempts = {{"first", 0}, {"last", proof::lastAttempt}, {"replay", proof::replay}};
  if (words.size() != 3 || !attempts.contains(words[0]) || wholenumber(words[2]) < 1) {
    std::cerr << "prove first|last|replay SEED GAMES < LINES    plays with the help that the refill gives then\n";
    return 2;
  }
  const int seed = wholenumber(words[1]), games = wholenumber(words[2]);
  if (words[1] != std::to_string(seed) || !proof::seedsDiffer(seed, games)) {
    std::cerr << "The seeds of all games must lie between 0 and " << proof::seedLimit - 1 << ".\n";
    return 2;
  }
  proof::Lines level;
  for (std::string line; std::getline(std::cin, line);) level.push_back(line);
  for (const proof::Game& game : proof::play(level, attempts.at(words[0]), seed, games)) {
    std::cout << game.won << ' ' << game.moves << ' ' << game.score;
    for (int gifts : game.gifts) std::cout << ' ' << gifts;
    std::cout << '\n';
  }
}
