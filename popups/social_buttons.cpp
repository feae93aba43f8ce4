// The buttons of the popups around the login, the cloud's progress and sharing.
#include "app/application.h"
#include "app/kit/above.h"
#include "app/kit/kit.h"
#include "app/transition.h"
#include "economy/timed_items.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace catalogue;

namespace {

constexpr int actionTag = 1;  // of a popup's own button

SharedGameData& game() { return *SharedGameData::getSingleton(); }
SyncInterface& social() { return *SyncInterface::getSingleton(); }

bool onMap() { return above::isMapLayer(popups().screen()); }

void standAtProgress() { game().setcurrentLevel(game().getProgressLevel()); }

void leaveForNewMap() {
  popups().clearPopUps();
  rebuildMap();
}

// Only the popup that tells the outcome ends the wait, so a call that has not reached the Java side is an error at
// once.
void awaitOutcome(bool asked) {
  popups().ShowPopUpCallback(nullptr, FACEBOOK_LOADING);
  if (asked) return;
  above::setSocialError("", "");
  popups().ShowPopUpCallback(nullptr, FACEBOOK_ERROR);
}

void endSharing() {
  social().clearShareFriend();
  if (!above::isLevelWon()) return popups().closeCallback();
  popups().ShowPopUpCallback(nullptr, WIN);
}

}  // namespace

void PopUpManager::buttonConnect(Node*) { awaitOutcome(social().signInToFacebook()); }

void PopUpManager::buttonNoFriendsPermission(Node*) { awaitOutcome(social().callFriendsPermission()); }

// "Try again" after the network was missing.
void PopUpManager::facebookCallbackSpecial(Node* sender) {
  if (popupStack.empty()) return;
  playSound("popupout");
  popupStack.back()->run([this] { clearUnderTop(); });
  if (social().isNetworkAvailable()) buttonConnect(sender);
}

// The wait opens at once: any later, it could come after its own outcome and never end.
void PopUpManager::syncCallback(Node* sender) {
  const int choice = sender->tag == ACCOUNT_CLOUD_PROGRESS ? 1 : sender->tag == ACCOUNT_DEVICE_PROGRESS ? 2 : 0;
  const bool asked = social().continueFacebookLoginForNewUser(fbMultipleVariant, choice);
  clearAllButWayOn();
  if (choice != 0) awaitOutcome(asked);
}

void PopUpManager::syncFailedClb(Node*) {
  social().cancelLogin();
  closeCallback();
}

void PopUpManager::buttonFbSuccess(Node*) {
  auto& database = *DatabaseHelper::getSingleton();
  database.safeToShowPopUpNewProgress = true;
  if (onMap() || database.awaitsLevels()) {
    standAtProgress();
    return leaveForNewMap();
  }
  above::updatePowerUpsLabels();  // a hammer may have come with the login
  reload();
  closeCallback();
}

void PopUpManager::buttonFbSessionError(Node*) {
  if (onMap()) return leaveForNewMap();
  if (above::isBoardLayer(screen())) closeCallback();
}

void PopUpManager::buttonFbErrorPopUp(Node*) { closeCallback(); }

void PopUpManager::buttonFbSuccesfullyLogOut(Node*) {
  if (onMap()) return leaveForNewMap();
  closeCallback();
}

// "Play offline"
void PopUpManager::playCallback(Node*) {
  standAtProgress();
  game().resetMapFlags();
  game().increaseCounterPlay();
  rebuildMap();
}

void PopUpManager::buttonNewProgress(Node*) {
  DatabaseHelper::getSingleton()->overwriteLocalDataWithParseData(true);
  standAtProgress();
  clearPopUps();
}

void PopUpManager::buttonUpdateVersion(Node* sender) {
  if (sender->tag == POPUP_CLOSE_ITEM_TAG) return clearAllButWayOn();
  ignoreSecondTap(sender);
  iOSBridge::CommonInterface::openURI();
}

void PopUpManager::buttonShowMap(Node*) {
  removeAllCallback();
  ShopManager::getSingleton()->resetInvitePopup();
}

void PopUpManager::buttonUnlockNWorld(Node* sender) {
  if (sender->tag != actionTag && sender->tag != POPUP_CLOSE_ITEM_TAG) return;
  clearUnderTop();
  closeCallback();
  if (sender->tag != actionTag) return;
  if (screen()) TicketManager::getSingleton()->unlockPortal(PORTAL_SILENTLY);
  removeCurrentAndPopCallback(sender, NEW_LEVELS_UNLOCKED);
}

void PopUpManager::buttonShareVicory(Node* sender) {
  if (sender->tag == POPUP_CLOSE_ITEM_TAG) return endSharing();
  if (sender->tag != actionTag) return;
  ignoreSecondTap(sender);
  social().sharing_Type = 1;
  social().ShareDialog();
}

void PopUpManager::facebookSharedSucceedRemovePopUpShare() {
  if (topId() == FACEBOOK_SHARE_VICTORY) endSharing();
}

void PopUpManager::sharedIsSuccesfull() {
  if (bottomId() == WIN) return reload();
  if (bottomId() == FACEBOOK_SHARE_VICTORY) endSharing();
}

// The application may ask its questions at any time.
void PopUpManager::openWin(Node*) {
  if (!above::isLevelWon()) return closeCallback();
  Node* home = parent();
  removeAllCallback();
  ShowPopUp(WIN, home);
}
