// The achievements, nine groups of three, and the link to the platform's achievements and leaderboards.
#pragma once

#include <string>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"
#include "platform/leaderboard.h"

enum AchievementGroup {
  GROUP_GIFTS,
  GROUP_LEVELS,
  GROUP_MATCH5,
  GROUP_STARS,
  GROUP_BLOCKS,
  GROUP_BOSS,
  GROUP_DAYS,
  GROUP_BOOSTERS,
  GROUP_FRIENDS
};
enum AchievementState { ACHIEVEMENT_IN_PROGRESS, ACHIEVEMENT_FINISHED, ACHIEVEMENT_CLAIMED };
enum AchievementRewardsType { REWARD_GEMS, REWARD_LIVES, REWARD_MINEBUG, REWARD_KIND, REWARD_ROW, REWARD_COLUMN };

class Achievement {
 public:
  Achievement(std::string id, int titleId, int descriptionId, int counterToReach, int rewardCounter,
              AchievementRewardsType typeOfReward, AchievementGroup achievementGroup, int groupNum);

  const std::string& getId() const { return id; }
  std::string getTitle() const;
  std::string getDescription() const;
  int getCounter() const { return counter; }  // -1 until something is counted
  int getCounterToReach() const { return counterToReach; }
  float getPercentage() const;
  AchievementState getState() const { return state; }
  int getRewardCounter() const { return rewardCounter; }
  AchievementRewardsType getTypeOfReward() const { return typeOfReward; }
  AchievementGroup getAchievementGroup() const { return achievementGroup; }
  void setAchievementGroup(AchievementGroup group) { achievementGroup = group; }
  int getGroupNum() const { return groupNum; }  // the tier, 1 to 3
  void setGroupNum(int tier) { groupNum = tier; }

  void loadState();  // what was reached stays reached until it is claimed, also when a row of days breaks
  void updateAchievement(int value);  // only raises, unless the cloud has replaced the levels
  void setAchievementState(AchievementState next);
  void claimAchievementReward();  // once

  float getGameCenterPercentage() const { return gameCenterPercentage; }  // as the platform told it last
  void setGameCenterPercentage(float percent) { gameCenterPercentage = percent; }
  void setOnlineGameCenterPercentage();  // tells the platform
  void gameCenterCallback();

 private:
  std::string id;
  int descriptionId, titleId;
  int counter = -1, counterToReach;
  AchievementState state = ACHIEVEMENT_IN_PROGRESS;
  Shared<float> gameCenterPercentage = 0;
  int rewardCounter;
  AchievementRewardsType typeOfReward;
  AchievementGroup achievementGroup;
  int groupNum;
};

class GamecenterManager : public Singleton<GamecenterManager> {
 public:
  bool init();

  // Achievements (achievements.cpp)
  void loadAchievementState();
  void updateLevelAchievment(int level);  // counts anew all but the friends
  void updateAchievment(const std::string& id, int count);
  void sortAchievementsBasedOnClaimed();  // groups with a reward to claim move to the front
  int getAvailableAchievementsCount();    // in progress
  int getNumofFinishedAchievments();      // with a reward to claim
  int getClaimedAchievementsCount();
  int getTotalAchievementsCounts() { return int(achievements.size()); }
  std::string getAchievementIconbyGroup(int group);
  void printAll();

  // The platform's achievements (achievements.cpp)
  void setPercentageGameCenter(const std::string& id, float percent);  // from any thread
  void updateAchievementGameCenter(const std::string& id, float percent);
  void updateOneTimeAchievEment(const std::string& id);
  void showAchievments();
  void resetAchievments();
  void synchAchievement() {}
  void retrieveAchievmentMetadata() {}
  void initGameCenter() {}
  void initGameCenterIfIsAuthenticate() {}

  // The platform's leaderboards (leaderboard.cpp)
  void showLeaderboards();
  void loadLeaderBoardsData();
  void sumbitScoreToLeaderboard(int index, int score);
  void synchLeaderBoards();
  void resetFreeAttemptsLeaderBoard();
  LeaderBoard* findLeaderBoard(const std::string& id);  // null when there is none

  std::vector<Achievement*> achievements;  // in the order of the popup
  std::vector<LeaderBoard*> leaderBoards;  // the game keeps none at present

 private:
  std::vector<Achievement> all;  // never reordered, so that Java threads may look one up
};
