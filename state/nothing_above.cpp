// The game state without rooms above it: no network, no session, no event, no screen. Weak, so that a room only has to
// define what it answers itself.
#include "engine/api.h"
#include "state/above.h"
#include "state/shared_game_data.h"

// The linker drops a weak definition when an ordinary one of the same function exists. The
// parameters must match exactly: with others the room defines a different function, and callers
// still get the one from here.
#define WITHOUT_ROOM __attribute__((weak))

namespace above {

WITHOUT_ROOM bool getIsParallel() { return false; }
WITHOUT_ROOM int getParallelEventNum() { return 5; }
// The first level of event 5, in step with getParallelEventNum above.
WITHOUT_ROOM int getParallelCurrentLevelOffset() { return 50001; }
WITHOUT_ROOM int getParallelScoreLevel(int) { return 0; }
// With 0 levels per event, updateLevelInternalNumberIds enters no event names.
WITHOUT_ROOM int getNumLvPerEvent(int) { return 0; }
WITHOUT_ROOM std::string getQuestNamePerEventWithNum(int) { return ""; }
WITHOUT_ROOM void resetPowerUpsLockFlags() {}
WITHOUT_ROOM void setPowerUpsLockFlags(int) {}
WITHOUT_ROOM int getFullLives() { return 0; }
WITHOUT_ROOM int getRemainingLives() { return 0; }
WITHOUT_ROOM void addLive() {}

WITHOUT_ROOM std::string localisedText(int) { return ""; }
WITHOUT_ROOM void openMap() {}

WITHOUT_ROOM void resetTutorialsForcedNonForced() {}
WITHOUT_ROOM void resetTutorialsPowerUps(int) {}
WITHOUT_ROOM GoalLabels goalLabels() { return {}; }

// Hands out the same object on each call, so what a caller writes into it is still there for the
// next.
WITHOUT_ROOM SocialData& social() {
  static auto& nobody = *new SocialData;
  return nobody;
}
WITHOUT_ROOM bool isNetworkAvailable() { return false; }
WITHOUT_ROOM bool isFacebookSessionActive() { return false; }
WITHOUT_ROOM bool UserFriendsPermissions() { return false; }
WITHOUT_ROOM std::string getGameVersion() { return "0"; }
WITHOUT_ROOM std::string getBuildVersion() { return "0"; }
WITHOUT_ROOM std::string generateUserDecodedID() { return ""; }
WITHOUT_ROOM void updateMailboxLabel() {}
WITHOUT_ROOM PortalData& portal() {
  static auto& closed = *new PortalData;
  return closed;
}
WITHOUT_ROOM bool isTicketMode() { return false; }
WITHOUT_ROOM void updatePortalProgress() {}
WITHOUT_ROOM void startPortalTimer() {}
WITHOUT_ROOM void updateLevelAchievment(int) {}
WITHOUT_ROOM void sendEvent(const std::string&, std::initializer_list<std::pair<const char*, std::string>>) {}

}  // namespace above

// Passes the line straight back to the game, so whatever hearEngine stores is in place when the
// call returns; patchMetak3 relies on that when it compares sizes.
WITHOUT_ROOM int apic2j(const char* line) {
  SharedGameData::getSingleton()->hearEngine(line);
  return 0;
}
