/*
 * Lets the engine play a level by itself and gathers the outcome from the lines it sends. play()
 * starts a new engine, lays the level out with set() and asks for one game per seed, while
 * hearing() passes the output on to a function that picks out the results. Everything works on the
 * one global engine, so a call to play() discards the board that was there.
 */
#include "tools/proof.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "engine/api.h"
#include "engine/codes.h"
#include "engine/glogic.h"
#include "engine/numbers.h"
#include "tools/console.h"

namespace proof {

namespace {

int numberAfter(std::string_view line, std::string_view word) {
  return wholenumber(line.substr(line.find(word) + word.size()));
}

// "semtmoveadd -5 0 20" becomes "emtmoveadd 0" at the second attempt.
std::string refillAt(const std::string& line, int attempt) {
  // For "semtmoveadd -5 0 20", attempt 0 takes -5. The negative attempts never equal `at`, so they
  // run to the last value, 20, as does an attempt beyond the end.
  std::istringstream words(line);
  std::string key, value;
  words >> key;
  for (int at = 0; words >> value && at != attempt;) ++at;
  return key.substr(1) + " " + value;
}

std::array<int, 6> giftsOf(const glogic& board) {
  std::array<int, 6> gifts = {};
  for (size_t colour = 0; colour < gifts.size(); ++colour) {
    // Looks up "ea" to "ef"; a kind and its count have the same index in both tables.
    const auto* row = std::ranges::find(glogic::orderkinds, std::string{'e', char('a' + colour)});
    gifts[colour] = board.orders[row - glogic::orderkinds].ocount;
  }
  return gifts;
}

}  // namespace

void hearing(const std::function<void(const std::string&)>& hear, const std::function<void()>& action) {
  // Cuts off the "< " that the console puts in front.
  auto before = std::exchange(console::print, [&](const std::string& line) { hear(line.substr(2)); });
  action();
  console::print = before;
}

Lines linesOf(int level) {
  Lines lines;
  hearing([&](const std::string& line) { lines.push_back(line.substr(5)); }, [&] { k3peeklevel(level); });
  return !lines.empty() && lines[0].starts_with("init") ? lines : Lines();
}

// The general lines go first, then the level's own, and last the help, which is worked out from
// the level's lines and depends on the attempt.
void set(const Lines& level, int attempt) {
  for (const char* line : {"nophilemon 1", "init 9 9 4", "goal score 0"}) apij2c(line);
  apij2c(attempt == replay ? "gflags 1" : "gflags 0");
  for (const std::string& line : level) apij2c(line.c_str());
  apij2c("k3game 2");
  for (const std::string& line : level) {
    if (line.starts_with("goal order") && line.find('%') != line.npos) apij2c("fixstup 50");
    if (line.starts_with("semt")) apij2c(refillAt(line, attempt).c_str());
  }
}

std::vector<Game> play(const Lines& level, int attempt, int firstSeed, int games) {
  std::vector<Game> played;
  auto hear = [&](const std::string& line) {
    if (!line.starts_with("result i:")) return;
    played.push_back({.won = numberAfter(line, " gamestatus:") > 0,
                      .moves = numberAfter(line, " movehapp:"),
                      .score = numberAfter(line, " score:"),
                      .gifts = giftsOf(gl())});  // the board is put back only after this line
  };
  hearing(hear, [&] {
    console::restart();
    set(level, attempt);
    apij2c("initdone");
    // First seed 7 with 3 games plays 7, 8 and 9 on the level laid out once above.
    for (int seed = firstSeed; seed < firstSeed + games; ++seed) apij2c(compose("evalrnd %d", seed).c_str());
  });
  return played;
}

}  // namespace proof
