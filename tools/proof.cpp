#include "tools/proof.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <utility>

#include "engine/api.h"
#include "tools/console.h"

namespace proof {

namespace {

std::vector<std::string> linesof(int level) {
  std::vector<std::string> lines;
  hearing([&](const std::string& line) { lines.push_back(line.substr(5)); }, [&] { k3peeklevel(level); });
  return lines;
}

bool begins(const std::string& line, const char* text) { return line.rfind(text, 0) == 0; }

int numberafter(const std::string& line, const std::string& word) {
  size_t at = line.find(word);
  return at == std::string::npos ? 0 : std::atoi(line.c_str() + at + word.size());
}

struct Run {
  bool won;
  int moves, score;
};

// What the board scene sends when a level starts, with the refill as it is at a player's attempt (0 the first, -1 the
// last).
void set(int level, const std::vector<std::string>& lines, int attempt) {
  for (const char* line : {"nophilemon 1", "init 9 9 4", "goal score 0", "gflags 0"}) apij2c(line);
  k3loadlevel(level);
  apij2c("k3game 2");
  bool ancientsnails = false;
  for (const std::string& line : lines) {
    ancientsnails |= begins(line, "goal order") && line.find('%') != std::string::npos;
    if (!begins(line, "semt")) continue;
    std::istringstream words(line);
    std::string key, value;
    words >> key;
    for (int at = 0; words >> value && at != attempt;) ++at;
    apij2c((key.substr(1) + " " + value).c_str());
  }
  if (ancientsnails) apij2c("fixstup 50");
}

std::vector<Run> playattempt(int level, const std::vector<std::string>& lines, int attempt, int runs) {
  std::vector<Run> found;
  auto read = [&](const std::string& line) {
    if (!begins(line, "result i:")) return;
    found.push_back(
        {numberafter(line, " gamestatus:") > 0, numberafter(line, " movehapp:"), numberafter(line, " score:")});
  };
  hearing(read, [&] {
    set(level, lines, attempt);
    apij2c("initdone");
    apij2c(("evaluate " + std::to_string(runs)).c_str());
  });
  return found;
}

int wins(const std::vector<Run>& runs) {
  return std::count_if(runs.begin(), runs.end(), [](const Run& run) { return run.won; });
}

int hundredth(std::vector<int> values, int place) {
  if (values.empty()) return 0;
  std::sort(values.begin(), values.end());
  return values[place * values.size() / 101];
}

}  // namespace

const char* const columns = "level\thash\truns\tfirst\tlast\tmoves\tlow\tmiddle\thigh";

void hearing(const std::function<void(const std::string&)>& hear, const std::function<void()>& action) {
  auto before = std::exchange(console::print, [&](const std::string& line) { hear(line.substr(2)); });
  action();
  console::print = before;
}

void set(int level) { set(level, linesof(level), 0); }

bool playable(int level) { return !linesof(level).empty() && begins(linesof(level)[0], "init"); }

std::vector<int> allplayable() {
  std::vector<int> levels;
  for (int level = 1; level < 172000; level = level == 999 ? 10000 : level == 90000 ? 101000 : level + 1) {
    if (playable(level)) levels.push_back(level);
  }
  return levels;
}

uint32_t hash(int level) {
  uint32_t value = 2166136261u;
  for (const std::string& line : linesof(level)) {
    for (char letter : line + "\n") value = (value ^ uint8_t(letter)) * 16777619u;
  }
  return value;
}

Row play(int level, int runs) {
  const std::vector<std::string> lines = linesof(level);
  const std::vector<Run> first = playattempt(level, lines, 0, runs), last = playattempt(level, lines, -1, runs);
  std::vector<int> moves, scores;
  for (const Run& run : first) {
    if (run.won) moves.push_back(run.moves), scores.push_back(run.score);
  }
  for (const Run& run : last) {
    if (run.won) scores.push_back(run.score);
  }
  return {level,
          hash(level),
          runs,
          wins(first),
          wins(last),
          hundredth(moves, 50),
          hundredth(scores, 5),
          hundredth(scores, 50),
          hundredth(scores, 70)};
}

std::string written(const Row& row) {
  char text[200];
  std::snprintf(text, sizeof text, "%d\t%08x\t%d\t%d\t%d\t%d\t%d\t%d\t%d\n", row.level, row.hash, row.runs, row.first,
                row.last, row.moves, row.low, row.middle, row.high);
  return text;
}

Row parsed(const std::string& line) {
  Row row;
  std::sscanf(line.c_str(), "%d %x %d %d %d %d %d %d %d", &row.level, &row.hash, &row.runs, &row.first, &row.last,
              &row.moves, &row.low, &row.middle, &row.high);
  return row;
}

std::map<int, Row> read(const std::string& file) {
  std::map<int, Row> rows;
  std::ifstream text(file);
  for (std::string line; std::getline(text, line);) {
    if (Row row = parsed(line); row.level) rows[row.level] = row;
  }
  return rows;
}

void write(const std::string& file, const std::map<int, Row>& rows) {
  std::ofstream text(file);
  text << columns << "\n";
  for (const auto& [level, row] : rows) text << written(row);
}

}  // namespace proof
