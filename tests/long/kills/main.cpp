// Kills the running game, and proves that nothing is lost or doubled.
//
//   kill_game [KILLS [SEED]]     the seed also chooses the errand
//
// The player first carries an errand out in peace, and a diary is kept of all that they are shown: gems, boosters,
// progress, wins. Then they do it again and again while the game is killed under them. The diary over all lives of
// such a trial may leave out values of the peaceful one, but must never go back or beyond, and must end as it does.
#include <algorithm>
#include <filesystem>
#include <map>
#include <random>

#include "core/words.h"
#include "tests/long/kills/life.h"

namespace fs = std::filesystem;

namespace {

using Histories = std::map<std::string, std::vector<std::string>>;  // the values of each thing, one after another

void add(const Life& life, Histories& histories) {
  for (const Sighting& seen : life.diary) {
    auto& values = histories[seen.what];
    if (values.empty() || values.back() != seen.value) values.push_back(seen.value);
  }
}

bool follows(const std::vector<std::string>& values, const std::vector<std::string>& peaceful) {
  auto at = peaceful.begin();
  for (const std::string& value : values) {
    at = std::find(at, peaceful.end(), value);
    if (at++ == peaceful.end()) return false;
  }
  if (peaceful.back() == "won") return !values.empty();  // killed in the winning frame; the progress tells of that win
  return !values.empty() && values.back() == peaceful.back();
}

std::string listed(const std::vector<std::string>& values) {
  std::string text;
  for (const std::string& value : values) text += " " + value;
  return text;
}

class Killer {
 public:
  Killer(const Errand& errand, int seed) : errand(errand), dice(seed) {
    std::string name = fs::temp_directory_path() / "glimmertrove-kills-XXXXXX";
    if (!mkdtemp(name.data())) throw StepError("no folder can be made");
    home = name;
  }
  ~Killer() { fs::remove_all(home); }

  void watchInPeace() {
    prepareFolder(home / "start", errand);
    peace = live(freshFolder(), errand, 0, {});
    add(peace, peaceful);
    for (auto seen = peace.diary.begin(); seen != peace.diary.end(); ++seen) {
      if (seen->value == peaceful[seen->what].front()) continue;
      // A win is written down again and again until its popup opens.
      const auto next = std::next(seen);
      const int last = seen->value == "won" && next != peace.diary.end() ? next->writesBefore : seen->writesAfter;
      for (int write = seen->writesBefore + 1; write <= last; ++write) criticalWrites.push_back(write);
    }
    if (criticalWrites.empty()) throw StepError("the errand changes nothing");
    std::ranges::shuffle(criticalWrites, dice);
  }

  // One kill, and every other time a second one while the game starts again and mends what the first has left.
  void trial() {
    const std::string folder = freshFolder();
    std::vector<Kill> plan = {chooseKill()};
    if (upTo(2) == 1) plan.push_back({.afterWrites = upTo(peace.diary.front().writesAfter + 20)});
    plan.emplace_back();

    Histories histories;
    story.clear();
    for (int lives = 0; const Kill& kill : plan) {
      const Life life = live(folder, errand, lives++, kill);
      add(life, histories);
      if (!life.killed) break;
      ++(kill.afterWrites ? atWrites : byClock);
      story += kill.afterWrites ? ", killed at write " + std::to_string(kill.afterWrites)
                                : ", killed after " + std::to_string(kill.afterTime.count()) + " ms";
    }
    compare(histories);
  }

  double coverage() const { return std::min(1.0, double(criticalKills) / double(criticalWrites.size())); }

  int atWrites = 0, byClock = 0;
  std::string story;  // of the last trial

 private:
  int upTo(long long most) { return 1 + int(dice() % most); }

  std::string freshFolder() {
    fs::remove_all(home / "player");
    fs::copy(home / "start", home / "player");
    return home / "player";
  }

  Kill chooseKill() {
    const int choice = upTo(4);
    if (choice == 1) return {.afterTime = std::chrono::milliseconds(upTo(peace.time.count()))};
    if (choice == 2) return {.afterWrites = upTo(peace.writes)};
    return {.afterWrites = criticalWrites[criticalKills++ % criticalWrites.size()]};
  }

  void compare(Histories& histories) {
    std::string faults;
    for (const auto& [what, values] : peaceful) {
      if (follows(histories[what], values)) continue;
      faults += "\n  " + what + " went" + listed(histories[what]) + ", but in peace" + listed(values);
    }
    if (!faults.empty()) throw StepError("something is lost or doubled" + faults);
  }

  const Errand& errand;
  std::mt19937 dice;
  fs::path home;
  Life peace;
  Histories peaceful;
  std::vector<int> criticalWrites;  // those of the frames in which the player wins, gets or spends something
  size_t criticalKills = 0;
};

}  // namespace

int main(int count, char** words) {
  std::vector<int> numbers = {30, 0};
  if (!readNumbers({words + 1, words + count}, numbers)) {
    std::fputs("kill_game [KILLS [SEED]]    the seed also chooses the errand\n", stderr);
    return 2;
  }
  const int kills = numbers[0], seed = numbers[1];
  const Errand& errand = errands()[seed % errands().size()];
  Killer killer(errand, seed);
  try {
    killer.watchInPeace();
    while (killer.atWrites + killer.byClock < kills) killer.trial();
  } catch (const StepError& error) {
    std::fprintf(stderr, "%s%s: %s\n", errand.name, killer.story.c_str(), error.what());
    return 1;
  }
  std::printf(
      "%s: %d kills at a write and %d by the clock; %.0f%% of the critical writes hit, nothing lost or doubled\n",
      errand.name, killer.atWrites, killer.byClock, 100 * killer.coverage());
}
