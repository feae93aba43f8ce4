// What the game state calls of the rooms above it: each of them defines its functions, under the name that the thing
// has there.
#pragma once

#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "core/shared.h"
#include "core/text_ids.h"
#include "state/friend_records.h"

// The part of SyncInterface that the platform fills and the local database reads and answers in. It owns the records.
struct SocialData {
  Shared<int> user_fb_current_state = 0;  // 0 not logged in
  Shared<std::string> defaultuserid, defaultusername;
  Shared<int> tempProgressLevel = 0;         // the player's progress in the cloud,
  Shared<std::vector<int>> tempParseLevels;  // and the score of each level there
  Shared<std::vector<friendsdata>> friendstruct;
  std::vector<leaderboardcell*> leaderboardCells;
  std::vector<leaderboardcell*> shareFriend;          // the player, then the friends just passed
  Shared<std::vector<std::string>> shareFriendNames;  // their names, for Java threads
  std::vector<Livesrequestscell*> requestFriendCells;
  std::vector<mapfriendscell*> mapFriendCells;

  ~SocialData() {
    clear(leaderboardCells);
    clear(shareFriend);
    clear(requestFriendCells);
    clear(mapFriendCells);
  }
  void clearShareFriend() {
    clear(shareFriend);
    shareFriendNames = std::vector<std::string>();
  }
  template <class Record>
  static void clear(std::vector<Record*>& records) {
    for (Record* record : records) delete record;
    records.clear();
  }
};

// The part of TicketManager that the cloud restore reads and writes.
struct PortalData {
  Shared<bool> tempPortalStatus = false;          // locked, says the cloud
  Shared<bool> portalStatusChangedCloud = false;  // Java has heard of a change of that status
  Shared<bool> portalCloudUnlocked = false;       // the map offers the new progress
};

namespace above {

// Economy: the parallel events
bool getIsParallel();  // the player is in the event world
int getParallelEventNum();
int getParallelCurrentLevelOffset();
int getParallelProgressLevel();
int getParallelScoreLevel(int level);
int getNumLvPerEvent(int event);
std::string getQuestNamePerEventWithNum(int event);

// Application
std::string localisedText(TextId id);
void openMap();        // through the light transition of 0.3 s
void showNewLevels();  // likewise, from a map that shows the old ones and from a board whose level is gone
void forgetMainWin();  // one that is noted while its shows run

// Platform
SocialData& social();
bool isNetworkAvailable();
bool isFacebookSessionActive();
bool UserFriendsPermissions();
std::string getGameVersion();
std::string getBuildVersion();
std::string generateUserDecodedID();
void updateMailboxLabel();
PortalData& portal();
bool isTicketMode();
void updatePortalProgress();
void startPortalTimer();
void updateLevelAchievment(int level);
void sendEvent(const std::string& name, std::initializer_list<std::pair<const char*, std::string>> parameters = {});

}  // namespace above
