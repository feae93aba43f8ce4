// What the game knows of a level without playing it.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

// A side level as a chest of the map lists it.
struct BalloonLvData {
  int levelNumber = 0;
  bool isHard = false, hasDepend = false;
};

// What a level asks for. Analytics report these numbers.
enum GoalKind {
  GOAL_KIND_SCORE = 1,
  GOAL_KIND_JELLY = 2,
  GOAL_KIND_COLOUR_OR_ORDER = 3,
  GOAL_KIND_CREATURES = 4,
  GOAL_KIND_GOLD = 5,
  GOAL_KIND_TIMED_SCORE = 6,
  GOAL_KIND_ALL_GHOSTS = 7,
  GOAL_KIND_GHOSTS = 8,
  GOAL_KIND_PUMPKINS = 9,
  GOAL_KIND_EGGS = 10,
  GOAL_KIND_ICE = 12,
  GOAL_KIND_KEYS = 13,
  GOAL_KIND_TRAINS = 14,
  GOAL_KIND_SQUIRRELS = 15,
  GOAL_KIND_TEDDIES = 16,
  GOAL_KIND_JAM = 17,
  GOAL_KIND_BEES = 18,
  GOAL_KIND_CAKES = 19,
};

// What a level was lost by, where that changes the offer to play on.
enum LoseCause {
  LOSE_CAUSE_NONE = 0,
  LOSE_CAUSE_MOVES = 1,
  LOSE_CAUSE_TIME = 2,
  LOSE_CAUSE_MAGNET = 3,  // has caught a snail
  LOSE_CAUSE_BOMB = 4,
};

// One thing that a level asks for, as every screen shows it.
struct LevelGoal {
  std::string code;     // the rules engine's
  std::string picture;  // for HelperAdd::addIconSprites
  int count = 0;        // -1 for all bunnies
};

// Read from the definition of the level that was loaded last.
struct LevelMeta {
  int goalKind = 0;   // a GoalKind; 0 when the level asks for nothing known
  int goalMode = 0;   // LOSE_CAUSE_TIME for a score within a time
  int loseCause = 0;  // a LoseCause, of the last loss; starts as the goal mode
  std::vector<LevelGoal> goals;
  std::string mainIcon;
  std::array<float, 3> starScoresCopy{};
  int level = 0;
  bool hasBoss = false;
  std::array<int, 5> bossValues{};  // the first is the kind, the last the moves until the boss acts
  bool mapLevelFlag = false;        // a chest stands at this level's or the next level's button
  int timeLimit = 0;                // seconds
};

// All that the lines of a level's definition leave behind when the level is loaded.
struct LoadedLevel {
  int metaLevel = 0;
  std::vector<std::string> levelMetaLines;  // each begins with "meta"
  int boardColumns = 0, boardRows = 0;
  std::array<bool, 3> reskinFlags{};
  int emt = 0;  // how much the engine helps; of the line that told it, the first value and the last
  int emtFirst = 0, emtLast = 0;
  std::array<int, 5> semtValues{};  // offset, funnel start, funnel end, moves added, begin
  int semtFailCount = 0;            // the fails that chose them
  int semtMoveAddCopy = 0;
};

// What the map asks of a level's definition: read once, until a patch changes it.
struct LevelDefinition {
  bool exists = false;
  std::array<float, 3> stars{};  // scores
  bool hard = false, hidden = false;
  bool depends = false;
  std::vector<std::string> dependencies;  // how many must be met, 0 for all; then names such as "main:29-1"
  int chestType = 1;
  std::map<std::string, std::string> rewards;

  int parent() const;  // the main level of the first dependency; 0 without one
};
