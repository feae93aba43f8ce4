// The local database: best scores of the unlocked levels, plays and wins of the side levels, friends and their scores.
// Every operation opens the file, does one job and closes it. All of it may be called from any thread.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"

enum LeaderboardState {
  LEADERBOARD_LISTED = 0,
  LEADERBOARD_NO_PERMISSION = 1,
  LEADERBOARD_SIGNED_OUT = 2,  // with the player's own row only
  LEADERBOARD_NEVER_SIGNED_IN = 4,
};

class Connection;

class DatabaseHelper : public Singleton<DatabaseHelper> {
 public:
  ~DatabaseHelper();
  void init();

  bool prepareFile();          // mends it and makes the tables that are missing; false when that cannot be done now
  void doWithoutFile();        // instead: until the process ends, the tables are in memory, with all that could be read
  bool isWithoutFile() const;  // any thread may ask
  // Those of the cloud. Without the file only their number would last, and their scores would be lost.
  bool canTakeOverLevels() const { return dbReadyToOverwriteData && !isWithoutFile(); }

  void CreateDbV2(const std::function<void()>& callback);  // prepares the file, then calls back
  void updateDBSchemaInvitable();
  void updateDBSchemaInvitableSaved();
  void updateDBschemaBalloonUserData();

  // A win that the file cannot take stays due. Whoever asks for levels or scores finds it in them all the same.
  void storeWin(int level, int score, bool newest);  // of a main or a side level; the newest unlocks the next one
  void writeDueWins();

  // Main levels: a row for each unlocked one, so that their number is the player's progress.
  std::vector<int> GetScoresFromDb();  // index = level - 1
  int countLevels();                   // their number, without asking the file again
  void InsertNewUserDataScoresV2(int level, int score);
  bool UpdateUserDataV2(int level, int score, bool = false);  // only raises; false when no row holds it afterwards
  int SelectScoreFromUserDataForXLevel(int level);
  bool UpdateData(const std::vector<int>& scores);  // in place of all rows; when it fails all is as before
  void DeveloperMode(int levels);

  // Side levels
  void InsertBalloonUserDataScores(long level, long score, int plays, int lwon);
  void InsertBalloonLevels(const std::vector<int>& levels);  // unplayed ones, with a single wait for the disk
  // Both modes: -1 zero, 0 keep, else one play more than before.
  bool UpdateBalloonUserDataScores(long level, long score, int playsMode, int winMode);
  std::map<std::string, std::string> getAllBalloonsScores();  // level to score
  int selectBalloonUserDataLevelX(long level);
  int getPlaysForLevel(long level);
  int getLastWinForLevel(long level);
  int getFailsInARow();  // plays of the current level

  // The cloud's scores are complete, or are no longer to be had. Remembered, for until they are taken over the device's
  // levels may be those of another account.
  void setReadyToOverwriteData(bool ready);
  bool awaitsLevels() const;  // and takes them over with the next map
  // Takes over what the cloud holds, when it is ready; then goes to the map, or refreshes the friends.
  void overwriteLocalDataWithParseData(bool goToMap);

  // Friends and their scores
  bool InsertFriendsTable();  // both replace the whole table, or leave it as it was
  bool UpdateFriendsData();
  void DeleteFriendsAndScoreRecords();
  std::vector<std::string> getFriendsIDs();
  void DisplayMapFriends();
  void SelectFriendsDependingFromDateForRequests();
  std::vector<std::string> selectFriendsNamesForLevel(int level);
  int selectCurrentLevelPossition(int level);  // friends that the player has passed
  LeaderboardState LeaderboardNewVersion(int level);
  void SelectFriendScoreToShare(int level, int newScore, int most = 3);  // the best that it beats
  void insertCell(const std::string& name, int score, const std::string& picture, int position, bool pictureIsFile,
                  const std::string& type);
  void insertShareFriendCell(const std::string& name, int score, const std::string& picture, int position,
                             bool pictureIsFile, const std::string& type);

  Shared<bool> dbReadyToOverwriteData = false;         // the cloud's scores wait to be taken over
  Shared<bool> dbReadyToOverwriteFriendsData = false;  // a new list of friends waits
  Shared<bool> safeToShowPopUpNewProgress = true;

 private:
  bool makeTables();  // those that are missing
  bool replaceLevels(const std::vector<int>& scores);
  bool keepPortalInStep();
  bool takeOverLevels();
  void finishInterruptedTakeOver();
  void takeOverFriends();
  void forgetCount();

  Shared<bool> dataOverwriteIdle = true, friendsOverwriteIdle = true;
  bool isPrepared = false;
  std::shared_ptr<Connection> standIn;
  std::recursive_mutex winsGuard;  // a win must not be noted beside levels that are just being replaced
  std::mutex countGuard;
  int levelCount = -1;  // -1: to be counted
};
