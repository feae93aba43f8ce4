// Which levels there are, the other names that they go by, and what opens and resets the side levels.
#include "state/level_numbers.h"

#include <algorithm>
#include <cmath>

#include "core/words.h"
#include "stage/log.h"
#include "state/above.h"
#include "state/database.h"
#include "state/shared_game_data.h"

// Chest and number of its levels.
const char* const SharedGameData::chestLevelTable =
    "1-3$2-5$3-6$4-4$5-3$6-4$7-2$8-5$9-6$10-4$11-3$12-4$13-2$14-5$15-6$16-4$17-3$18-4$19-2$20-5$21-6$22-4$23-3$24-4$"
    "25-2$26-5$27-6$28-4$29-3$30-4$31-2$32-5$33-6$34-4$35-3$36-4$37-2$38-5$39-6$40-4$41-3$42-4$43-2$44-5$45-6$46-4$"
    "47-3$48-4$49-2$50-5$51-6$52-4$53-3$54-4$55-2$56-5$57-6$58-4$59-3$60-4$61-2$62-5$63-6$64-4$65-3$66-4$67-2$68-5$"
    "69-6$70-4$71-3";

// Built once, on the first call, by spelling out the table: "2-5" gives 102001 to 102005. The
// vector is never deleted, so references to it stay good until the program ends.
const std::vector<int>& SharedGameData::sideLevels() {
  static const auto& levels = *new std::vector<int>([] {
    std::vector<int> levels;
    for (const std::string& chest : splitWords(chestLevelTable, "$")) {
      auto numbers = splitWords(chest, "-");
      for (int j = 1; j <= toInt(numbers[1]); ++j) levels.push_back(sideLevel(toInt(numbers[0]), j));
    }
    return levels;
  }());
  return levels;
}

// While a parallel event is being played, even a side level's number gets false here.
bool SharedGameData::isBalloonLevel(int level) { return isSideLevel(level) && !above::getIsParallel(); }

// Gives -1 for a name that updateLevelInternalNumberIds has not entered.
int SharedGameData::getInternalNumberOfLevel(const std::string& id) {
  auto found = internalLevelIds.find(id);
  return found == internalLevelIds.end() ? -1 : toInt(found->second);
}

// Rebuilds the table of names from nothing. A side level is named after its parent, not its chest:
// 102001 with the first dependency "main:29" becomes "main:29-1". emplace keeps the first entry,
// so a name that comes up twice stays with the level entered earlier.
void SharedGameData::updateLevelInternalNumberIds() {
  internalLevelIds.clear();
  auto name = [&](const std::string& id, int level) { internalLevelIds.emplace(id, std::to_string(level)); };
  for (int event = 1; event <= 8; ++event) {
    std::string quest = above::getQuestNamePerEventWithNum(event) + ":";
    for (int k = 1; k <= above::getNumLvPerEvent(event); ++k) name(quest + std::to_string(k), eventLevel(event, k));
  }
  for (int n = 1; n <= mainLevels; ++n) name("main:" + std::to_string(n), n);
  for (int level : sideLevels()) {
    const LevelDefinition& definition = definitionOf(level);
    if (definition.depends)
      name("main:" + std::to_string(definition.parent()) + "-" + std::to_string(numberInWorld(level)), level);
    else
      stage::print("\nThere is no parent Level so level is not stored into data!\n");
  }
}

// Keeps the last decimal digits by a remainder: 102003 with 3 digits gives 3. Ten digits already
// hold the largest int, so the clamp loses nothing and keeps the power within long long; 0 digits
// give 0.
int SharedGameData::getLevelFromInternalUsingLastDigits(int n, int digits) {
  return n < 1 ? 0 : int(n % std::llround(std::pow(10, std::clamp(digits, 0, 10))));
}

// Examples: 30005 becomes 21005, 40005 becomes 22005, 50005 becomes 23005, and side level 102003
// becomes 30023. The last form leaves one digit for the number within the chest, which holds as
// long as no chest has more than 9 levels.
int SharedGameData::convertLevelFormat(int level) {
  if (level > 30000 && level < 40000) return level - 9000;
  if (level > 40000 && level < 50000) return level - 18000;
  if (level <= 50000) return level;
  if (!isBalloonLevel(level)) return level - 27000;
  return 30000 + 10 * chestOf(level) + numberInWorld(level);
}

// The first reference is the number of conditions to meet, 0 meaning all the others. A level
// without references stays locked.
bool SharedGameData::okToUnlockLevel(int level) {
  auto references = getDepentLevelsLevels(level);
  if (references.empty()) return false;
  int needed = toInt(references[0]), met = 0;
  auto& database = *DatabaseHelper::getSingleton();

  for (size_t i = 1; i < references.size(); ++i) {
    auto parts = splitWords(references[i], ":");
    auto numbers = splitWords(parts.size() > 1 ? parts[1] : "", "-");
    if (numbers.size() == 1 && !numbers[0].empty()) {
      // A plain main level such as "main:29" is met once countLevels() is above 29.
      met += database.countLevels() > toInt(numbers[0]);
      continue;
    }
    // A name with two numbers, such as "main:29-1", is a side level and needs a score above 0. An
    // unknown name turns into "-1" and normally ends in the warning below, unmet.
    std::string id = std::to_string(getInternalNumberOfLevel(references[i]));
    auto sideScores = database.getAllBalloonsScores();
    auto score = sideScores.find(id);
    if (score == sideScores.end())
      stage::print("Warning: No score for level %s was found in database.", id.c_str());
    else
      met += toInt(score->second) > 0;
  }
  return met >= (needed ? needed : int(references.size()) - 1);
}

void SharedGameData::resetChestScoresForLevel(int level) {
  auto& database = *DatabaseHelper::getSingleton();
  // A copy, so the loop does not depend on what the updates do to the database's own records.
  auto scores = database.getAllBalloonsScores();
  database.UpdateBalloonUserDataScores(level, 0, 1, 0);
  for (const auto& [side, score] : scores) {
    if (chestOf(toInt(side)) == chestOf(level)) database.UpdateBalloonUserDataScores(toInt(side), 0, 0, 0);
  }
}
