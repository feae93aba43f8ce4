/*
 * Answers what the game state asks of the layer above it out of one Rooms object, and notes there
 * what it is told. A test sets the answers beforehand and reads the counts afterwards; `rooms`
 * must point to an object before the functions that use it run.
 */
#include "tests/state/player.h"

Rooms* rooms = nullptr;

namespace above {

bool getIsParallel() { return rooms->event; }
int getParallelEventNum() { return rooms->event; }
// Event 2 with event level 3 gives 20003.
int getParallelCurrentLevelOffset() { return rooms->event * 10000 + rooms->eventLevel; }
int getNumLvPerEvent(int) { return 10; }
std::string getQuestNamePerEventWithNum(int event) { return "quest" + std::to_string(event); }
void setPowerUpsLockFlags(int level) { rooms->lockedFor = level; }
int getFullLives() { return rooms->fullLives; }
int getRemainingLives() { return rooms->lives; }
void addLive() { ++rooms->lives; }
void openMap() { ++rooms->maps; }
SocialData& social() { return rooms->social; }
bool isNetworkAvailable() { return rooms->network; }
bool isFacebookSessionActive() { return rooms->session; }
bool UserFriendsPermissions() { return rooms->permission; }
std::string generateUserDecodedID() { return "abc"; }
PortalData& portal() { return rooms->portal; }
bool isTicketMode() { return rooms->ticketMode; }
void startPortalTimer() { ++rooms->portalWaits; }
void updateLevelAchievment(int) { ++rooms->achievementUpdates; }
// Only the name is kept; the pairs that come with it are dropped.
void sendEvent(const std::string& name, std::initializer_list<std::pair<const char*, std::string>>) {
  rooms->events.push_back(name);
}

}  // namespace above
