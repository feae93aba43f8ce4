// What definitions say: a level is peeked, its lines arrive through hearMeta, and are read here.
#include "state/level_meta.h"

#include <algorithm>
#include <charconv>

#include "engine/api.h"
#include "stage/log.h"
#include "state/above.h"
#include "state/database.h"
#include "state/level_numbers.h"
#include "state/line_words.h"
#include "state/shared_game_data.h"

namespace {

using Stars = std::array<float, 3>;

// Later lines win: the shares of a score goal, or what the level sets itself.
void readStars(const LineWords& words, Stars& stars) {
  // A score goal of 500 gives 100, 300 and 500.
  if (int goal = words.number(3); words[2] == "score" && goal >= 1) {
    const float shares[] = {20, 60, 100};
    for (int i = 0; i < 3; ++i) stars[i] = float(goal) * shares[i] / 100;
  }
  // Accepts star1 to star3, so the index stays within 0 to 2. A score below 1 leaves the earlier
  // value.
  if (words[1].size() == 5 && words[1].starts_with("star") && words[1][4] >= '1' && words[1][4] <= '3') {
    if (int score = words.number(2); score >= 1) stars[words[1][4] - '1'] = float(score);
  }
}

// With no thresholds set even a score of 0 would reach all three, hence the first check. With 100,
// 300 and 500, a score of 300 earns two stars.
int starsOf(int score, const Stars& stars) {
  if (stars == Stars{}) return 0;  // the catalogue has no such level
  if (float(score) >= stars[2]) return 3;
  if (float(score) >= stars[1]) return 2;
  return float(score) >= stars[0] ? 1 : 0;
}

// from_chars takes no plus sign, so one is removed. The word must be used up to its end: 12a, an
// empty word and a number too large for int all fail.
bool wholeNumber(std::string_view word, int& number) {
  if (word.starts_with('+')) word.remove_prefix(1);
  auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
  return error == std::errc() && end == word.data() + word.size();
}

// Gathers a definition in one pass, with a different rule for repeated flags: one hard 1 is
// enough, dependencies add up, the first readable noplay and chest_type win, and the last value of
// a reward stays. Whether the level exists cannot be seen here; definitionOf fills that in.
LevelDefinition read(const std::vector<std::string>& lines) {
  LevelDefinition definition;
  bool hiddenKnown = false, chestKnown = false;
  for (const std::string& line : lines) {
    LineWords words(line);
    readStars(words, definition.stars);
    if (words[1] != "flags") continue;

    std::string_view flag = words[2];
    int number = 0;
    if (flag == "hard") {
      definition.hard |= words.number(3) == 1;
    } else if (flag == "depend") {
      definition.depends = true;
      for (size_t i = 3; i < words.count(); ++i) definition.dependencies.emplace_back(words[i]);
    } else if (flag == "noplay" && !hiddenKnown && wholeNumber(words[3], number)) {
      // Set after the number was read, so a line with an unreadable one leaves the choice to a
      // later line.
      hiddenKnown = true;
      definition.hidden = number == 1;
    } else if (flag == "chest_type" && !chestKnown && wholeNumber(words[3], number)) {
      chestKnown = true;
      definition.chestType = number;
    } else if (flag == "reward") {
      for (size_t i = 3; !words[i].empty(); ++i) {
        // gems:5 stores 5 under gems; a word without a colon stores an empty text.
        auto parts = splitWords(words[i], ":");
        definition.rewards[parts[0]] = parts.size() > 1 ? parts[1] : "";
      }
    }
  }
  return definition;
}

// The binary search needs the ascending order in which updateHardDependVector has to fill the
// lists.
bool holds(const std::vector<int>& ascending, int level) {
  return std::binary_search(ascending.begin(), ascending.end(), level);
}

}  // namespace

// The parent is the number behind the colon in the second dependency, or 0 if there is no such
// word or colon.
int LevelDefinition::parent() const {
  if (dependencies.size() < 2) return 0;
  auto parts = splitWords(dependencies[1], ":");
  return parts.size() > 1 ? toInt(parts[1]) : 0;
}

bool SharedGameData::loadMeta(int level) {
  levelMetaLines.clear();
  metaLevel = level;  // before the lines come: they are patched by it
  // The peek fills levelMetaLines, which is why they were emptied before it. A result of 0 means
  // that the level was found.
  bool exists = k3peeklevel(level) == 0;
  patchMetak3(level);
  return exists;
}

const LevelDefinition& SharedGameData::definitionOf(int level) {
  // The entry is made even for a level that does not exist, so that one is not peeked again
  // either. The reference handed out lasts no longer than the entry, which forgetDefinitions
  // removes.
  auto [found, isNew] = definitions.try_emplace(level);
  if (isNew) {
    LoadedLevel& loaded = *this;
    // Peeking overwrites the lines of the level being played, so these are set aside and put back
    // once read has used the new ones.
    LoadedLevel before = std::move(loaded);
    bool exists = loadMeta(level);
    found->second = read(levelMetaLines);
    // Must come after the assignment above, which replaces the whole definition.
    found->second.exists = exists;
    loaded = std::move(before);
  }
  return found->second;
}

void SharedGameData::forgetDefinitions() { definitions.clear(); }

// Clears before loading, because parsek3Meta adds to the goals and calculateStars overwrites just
// the thresholds it finds. Without this, values of the level before would remain.
void SharedGameData::resetAndInitMeta(int level) {
  meta.goalKind = meta.goalMode = 0;
  meta.goals.clear();
  meta.level = level;
  starScores = {};
  reskinFlags = {};
  loadMeta(level);
  calculateStars();
  meta.starScoresCopy = starScores;
  parsek3Meta();
}

void SharedGameData::calculateStars() {
  for (const std::string& line : levelMetaLines) readStars(LineWords(line), starScores);
  stage::print("SCORES %f %f %f\n", starScores[0], starScores[1], starScores[2]);
}

int SharedGameData::getStarsScore(int score) { return starsOf(score, starScores); }

// Reads the lines now loaded, unlike the getters below, which take a level number and use the
// stored definitions.
bool SharedGameData::findHard() { return read(levelMetaLines).hard; }
bool SharedGameData::findDepent() { return read(levelMetaLines).depends; }

std::vector<std::string> SharedGameData::getDepentLevelsLevels(int level) { return definitionOf(level).dependencies; }
int SharedGameData::findParentdependLevel(int level) { return definitionOf(level).parent(); }
bool SharedGameData::getIsLevelHiden(int level) { return definitionOf(level).hidden; }
int SharedGameData::getChestType(int level) { return definitionOf(level).chestType; }
std::map<std::string, std::string> SharedGameData::getLevelRewards(int level) { return definitionOf(level).rewards; }

void SharedGameData::updateStarsVector() {
  starsPerLevel.clear();
  updateHardDependVector();
  updateLevelInternalNumberIds();
  stage::print("\n\nupdateStarsVector\n");

  std::vector<int> scores;
  int first = 1;
  if (above::getIsParallel()) {
    // Scores of an event are asked for by the number within it, definitions by the catalogue's:
    // score k belongs to first + k - 1.
    first = eventLevel(above::getParallelEventNum(), 1);
    for (int k = 1; k <= 10; ++k) scores.push_back(above::getParallelScoreLevel(k));
  } else {
    scores = DatabaseHelper::getSingleton()->GetScoresFromDb();
  }
  for (size_t i = 0; i < scores.size(); ++i) {
    const Stars& stars = definitionOf(first + int(i)).stars;
    stage::print("STARS %f %f %f\n", stars[0], stars[1], stars[2]);
    starsPerLevel.push_back(starsOf(scores[i], stars));
  }
  // The achievements count the main map's.
  if (!above::getIsParallel()) CounterStars = int(std::ranges::count(starsPerLevel, 3));
  // CounterStars is among the stored numbers, so the new count is written here.
  savePersistantOnUserDefaults();
}

// Peeks each level not yet known, so the first call is the costly one. During an event
// dependLevels stays empty.
void SharedGameData::updateHardDependVector() {
  hardLevels.clear();
  dependLevels.clear();
  if (above::getIsParallel()) {
    int event = above::getParallelEventNum();
    for (int k = 1; k <= above::getNumLvPerEvent(event); ++k) {
      if (const int level = eventLevel(event, k); definitionOf(level).hard) hardLevels.push_back(level);
    }
    return;
  }
  auto sort = [&](int level) {
    const LevelDefinition& definition = definitionOf(level);
    if (definition.hard) hardLevels.push_back(level);
    if (definition.depends) dependLevels.push_back(level);
  };
  // Main levels go in before side levels; checkIsHard and checkHasDepent find nothing reliably
  // unless the lists ascend.
  for (int level = 1; level <= mainLevels; ++level) sort(level);
  for (int level : sideLevels()) sort(level);
}

// Answers from the last updateHardDependVector: if that ran during an event, the list holds levels
// of that event and none of the main map.
bool SharedGameData::checkIsHard(int level) { return holds(hardLevels, level); }
bool SharedGameData::checkHasDepent(int level) { return holds(dependLevels, level); }
