// One leaderboard of the platform: what is stored of it here, and what the platform has told.
#pragma once

#include <string>
#include <utility>

#include "core/shared.h"

// High score and best rank are read from the store at each call. What the platform told lives in
// memory alone and starts as untold with every new object. Free attempts are held in both, and
// setFreeAttempts keeps them equal.
class LeaderBoard {
 public:
  // Lies below zero, so a first world best of 0 already counts as a raise.
  static constexpr int untold = -1;

  LeaderBoard(std::string id, std::string title, std::string iconName, int unlockLevel);

  const std::string& getID() const { return id; }
  const std::string& getTitle() const { return title; }
  const std::string& getIconName() const { return iconName; }
  void setIconName(std::string name) { iconName = std::move(name); }
  int getUnlockLevel() const { return unlockLevel; }

  int getGameCenterHighScore() const { return gameCenterHighScore; }
  void setGameCenterHighScore(int score) { gameCenterHighScore = score; }
  int getgameCenterWorldBest() const { return gameCenterWorldBest; }
  void setGameCenterWorldBest(int score);  // only raises
  int getgameCenterRank() const { return gameCenterRank; }
  void setgameCenterRank(int rank) { gameCenterRank = rank; }

  int getFreeAttempts() const { return freeAttempts; }
  void setFreeAttempts(int n);
  int getHighScore() const;
  void setHighScore(int score);
  int getBestRank() const;
  void setBestRank(int rank);

 private:
  std::string id, title, iconName;
  Shared<int> gameCenterHighScore = untold, gameCenterWorldBest = untold, gameCenterRank = untold;
  // Must stay declared after `id`: members are initialised in this order, and the constructor
  // reads the attempts under that id.
  int freeAttempts, unlockLevel;
};
