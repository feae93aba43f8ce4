// Plays levels on screen, by touches, and compares with the rules engine at every rest.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "core/words.h"
#include "host/board_steps.h"
#include "state/shared_game_data.h"
#include "tests/board/element_boards.h"
#include "tests/board/shown.h"

namespace {

// Plays either a range of catalogue levels or the element boards. Each board is opened from a
// fixed seed, played by `play` and counted in one tally that decides the exit status.
const char help[] =
    R"(Plays levels on screen and compares with the rules engine at every rest. Prints one line for a fault.

  play_catalogue [FIRST LAST [TURNS [SEED]]]     levels of the catalogue; all of them, to their end, unless told
  play_catalogue elements [TURNS [SEED]]         the boards with every element
)";

struct Tally {
  int played = 0, faulty = 0;
};

// A StepError becomes this board's fault, so the run goes on with the next one. Text from
// takeMissing is added after it, which makes a board faulty even if the comparison found nothing.
void play(Session& session, const std::string& name, int turns, int seed, Tally& tally) {
  std::string fault;
  try {
    fault = playAndCompare(session, turns, unsigned(seed));
  } catch (const StepError& error) {
    fault = error.what();
  }
  fault += session.takeMissing();
  session.takeLog();
  ++tally.played;
  if (fault.empty()) return;
  ++tally.faulty;
  std::fprintf(stderr, "%s: %s\n", name.c_str(), fault.c_str());
}

}  // namespace

int main(int count, char** words) {
  const bool elements = count > 1 && std::string_view(words[1]) == "elements";
  // Defaults in the order of the help: turns and seed for the element boards; first, last, turns
  // and seed for the catalogue.
  std::vector<int> numbers = elements ? std::vector{25, 1} : std::vector{1, 199999, 200, 0};
  // `elements` adds 0 or 1 here, so the keyword itself is not read as a number.
  if (!readNumbers({words + 1 + elements, words + count}, numbers)) {
    std::fputs(help, stderr);
    return 2;
  }
  Session session;
  session.becomePlayer(40);
  session.arrive();

  Tally tally;
  if (elements) {
    for (const ElementBoard& board : elementBoards) {
      srand48(numbers[1]);
      openBoard(session, board.lines);
      play(session, board.name, numbers[0], numbers[1], tally);
    }
  } else {
    for (int level = numbers[0]; level <= numbers[1]; ++level) {
      if (!isPlayable(level)) continue;
      // Level 12 with SEED 3 plays from 3012, alone or within a range, so a fault can be replayed
      // by naming its level with the same turns and seed.
      const int seed = level + 1000 * numbers[3];
      srand48(seed);
      openLevel(session, level);
      play(session, "level " + std::to_string(level), numbers[2], seed, tally);
    }
  }
  std::fprintf(stderr, "%d played, %d with a fault\n", tally.played, tally.faulty);
  // A range without a playable level gives 1 as well, since nothing was compared.
  return tally.played && !tally.faulty ? 0 : 1;
}
