// Closing the top popup with its animation, and popups that give way to the next.
#include <algorithm>

#include "app/kit/kit.h"
#include "economy/lives.h"
#include "platform/above.h"
#include "platform/sync_interface.h"
#include "popups/above.h"
#include "popups/payments.h"
#include "popups/popup.h"
#include "stage/input.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// What belongs to a popup but lives outside its frame.
void tidyUpAfter(Popup* popup) {
  Node* dim = popups().dimLayer;
  popup->remove("theFlags");
  switch (popup->tag) {
    case BUY_BOOSTER:
    case PURCHASE_POWERUP_DONE:  // takes its place
      if (dim) dim->remove("gemsMenu");
      break;
    case PURCHASE_FAIL:
      popups().showGemsButton(true);
      break;
    case GET_LIVES: {
      auto* lives = LivesCounter::getSingleton();
      if (lives->getRemainingLives() < lives->getFullLives()) offerInterstitial("no_lives_");
      break;
    }
    case REQUEST_LIVES:
    case NEW_INVITE:
    case UNLOCK_PORTAL_INV:
      SocialData::clear(SyncInterface::getSingleton()->requestFriendCells);
      SocialData::clear(SyncInterface::getSingleton()->inviteFriendCells);
  }
}

void animateOut(Popup* popup) {
  auto& manager = popups();
  const auto& stack = manager.popupStack;
  auto* below = stack.size() > 1 ? static_cast<Popup*>(stack[stack.size() - 2]) : nullptr;
  // What lies under the close button must not hear the second tap of a double one.
  manager.lockTouch(std::max(0.2f, input::quickLeft()));
  if ((below ? below : popup)->tag == GEM_STORE) return manager.removePopUp(popup);

  playSound(below ? "popupsideout" : "popupout");
  popup->leave(below ? 0.1f : 0.2f);
  if (below) below->slideTo(0, 0.2f);
  manager.placeStrip();
}

// Every other visit of the store without a purchase ends in a deal.
void offerDealAfterStore(Node* parent) {
  auto* game = SharedGameData::getSingleton();
  if (game->storeCloseCounter++ % 2 != 0 || game->hasBoughtThisSession || !canOfferDeal()) return;
  parent->run(after(0.25f, [] { popups().ShowPopUpCallback(nullptr, MAGICAL_DEAL_OFFER); }));
}

}  // namespace

void PopUpManager::closeCallback(Node*) {
  Popup* popup = Popup::top();
  if (!popup || popup->leaving) return;
  Node* home = parent();
  tidyUpAfter(popup);
  AudioManager::getSingleton()->resumeMusic();
  animateOut(popup);
  if (popup->tag == GEM_STORE) offerDealAfterStore(home);
}

void PopUpManager::removeCurrentAndPopCallback(Node*, int id) {
  Popup* popup = Popup::top();
  if (!popup || popup->tag == GEM_STORE) return ShowPopUp(id);
  if (hasFriendsStrip(popup->tag)) removeLeaderBoard();
  lockTouch(0.1f);
  popup->successors.push_back(id);
  popup->leave(0.1f);
}

void PopUpManager::removeCurrent2AndPopCallback(Node*, int id) {
  if (popupStack.size() > 1) removePopUp(popupStack[popupStack.size() - 2]);
  if (topId() == GEM_STORE) removeAllCallback();
  removeCurrentAndPopCallback(nullptr, id);
}

// The screen stays dark for the moment between the old popups and the new one.
void PopUpManager::removeAllAndPopCallback(Node*, int id) {
  Node* home = parent();
  if (!home) return;
  lockTouch(0.1f);
  Node* dim = std::exchange(dimLayer, nullptr);
  clearAllButWayOn();
  dimLayer = dim;
  home->run(after(0.1f, [this, id] {
    ShowPopUpCallback(nullptr, id);
    if (popupStack.empty()) clearPopUps();
  }));
}

void above::removeAllAndPopCallback(int id) { popups().removeAllAndPopCallback(nullptr, id); }
