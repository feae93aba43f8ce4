// What the platform services answer to the game state and the economy.
#include "economy/above.h"
#include "platform/achievements.h"
#include "platform/analytics.h"
#include "platform/jni_manager.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "state/above.h"

namespace above {

// Gives the live SyncInterface object itself, seen as SocialData, so what a caller changes through
// the reference changes in the service too.
SocialData& social() { return *SyncInterface::getSingleton(); }
bool isNetworkAvailable() { return SyncInterface::getSingleton()->isNetworkAvailable(); }
bool isFacebookSessionActive() { return SyncInterface::getSingleton()->isFacebookSessionActive(); }
bool UserFriendsPermissions() { return SyncInterface::getSingleton()->UserFriendsPermissions(); }
std::string getGameVersion() { return SyncInterface::getSingleton()->getGameVersion(); }
std::string getBuildVersion() { return SyncInterface::getSingleton()->getBuildVersion(); }
std::string generateUserDecodedID() { return SyncInterface::getSingleton()->generateUserDecodedID(); }
// This goes down and up again: SyncInterface passes it on to the map's
// updateInboxReadFileActionCallback.
void updateMailboxLabel() { SyncInterface::getSingleton()->updateMailboxLabel(); }

// The TicketManager doubles as the portal's data in the same way, so the data and the three calls
// below share one state.
PortalData& portal() { return *TicketManager::getSingleton(); }
bool isTicketMode() { return TicketManager::getSingleton()->isTicketMode(); }
void updatePortalProgress() { TicketManager::getSingleton()->updatePortalProgress(); }
void startPortalTimer() { TicketManager::getSingleton()->startPortalTimer(); }

// Expects the level the player has reached, not the number passed, because the count takes one
// off.
void updateLevelAchievment(int level) { GamecenterManager::getSingleton()->updateLevelAchievment(level); }

// The list becomes a Parameters vector, which copies the values but only the pointers of the
// names. That is enough, as the JSON text is built before sendEvent returns. The values must
// already be text, numbers included.
void sendEvent(const std::string& name, std::initializer_list<std::pair<const char*, std::string>> parameters) {
  AnalyticsManagerV2::getSingleton()->sendEvent(name, parameters);
}
int getDaysFromInstall() { return AnalyticsManagerV2::getSingleton()->getDaysFromInstall(); }

void requestProductsJNI() { jniManager::getSingleton()->requestProductsJNI(); }
bool buyProduct(const std::string& storeId) { return jniManager::getSingleton()->buyProduct(storeId); }
bool isRewardVideoReady() { return jniManager::getSingleton()->isRewardVideoReady(); }
bool isPlacementCappedReached(const std::string& placement) {
  return jniManager::getSingleton()->isPlacementCappedReached(placement);
}
void showRewardVideo(const std::string& placement) { jniManager::getSingleton()->showRewardVideo(placement); }
void showInterstitial() { jniManager::getSingleton()->showInterstitial(); }

}  // namespace above
