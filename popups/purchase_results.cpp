// What the player is told when the platform's store has answered. The goods have been granted by then.
#include <algorithm>
#include <utility>

#include "app/kit/actions.h"
#include "app/transition.h"
#include "popups/above.h"
#include "popups/popup.h"

using namespace stage;

namespace {

void soon(std::function<void()> tell) {
  if (Node* parent = popups().parent()) parent->run(after(0.75f, std::move(tell)));
}

void tellSoon(void (PopUpManager::*tell)(Node*)) {
  soon([tell] { (popups().*tell)(nullptr); });
}

// The popups that go when what they offer is sold. The store may answer at any time, so every other popup stays.
constexpr std::pair<PurchaseKind, int> offers[] = {{PurchaseKind::offer, MAGICAL_DEAL_OFFER},
                                                   {PurchaseKind::offer, BALLOON_DEAL_OFFER},
                                                   {PurchaseKind::lobbyOffer, SPECIAL_DEAL_OFFER},
                                                   {PurchaseKind::adsOff, REMOVE_ADS_OFFER}};

bool offerIsOnTop(PurchaseKind kind) { return std::ranges::count(offers, std::pair{kind, popups().topId()}) > 0; }

// The map is built anew without its offer. A late report leaves it as it is, but for the button.
void endLobbyOffer() {
  popups().removeBlocker();
  above::updatePowerUpsLabels();
  if (offerIsOnTop(PurchaseKind::lobbyOffer) && above::isMapLayer(popups().screen())) popups().buttonRestartMap();
}

// An owner's phone reports this purchase at every start, where nobody waits for thanks.
void thankForNoAds() {
  popups().removeBlocker();
  if (offerIsOnTop(PurchaseKind::adsOff)) popups().removeCurrentAndPopCallback(nullptr, PURCHASE_OFFER_DONE);
}

}  // namespace

void PopUpManager::purchaseSuccesfull(PurchaseKind kind) {
  switch (kind) {
    case PurchaseKind::gems:
      return tellSoon(&PopUpManager::purchaseSuccesfullCallback);
    case PurchaseKind::offer:
      return tellSoon(&PopUpManager::purchaseSuccesfullCallbackOffer);
    case PurchaseKind::lobbyOffer:
      return soon(endLobbyOffer);
    case PurchaseKind::adsOff:
      return soon(thankForNoAds);
  }
}

void PopUpManager::purchaseFailed() { tellSoon(&PopUpManager::purchaseFailedCallback); }

void PopUpManager::purchaseFailedAlreadyOwn() { tellSoon(&PopUpManager::purchaseFailedAlreadyOwnCallback); }

void PopUpManager::purchaseSuccesfullCallback(Node* sender) {
  removeBlocker();
  ShowPopUpCallback(sender, PURCHASE_GEMS_DONE);
}

void PopUpManager::purchaseSuccesfullCallbackOffer(Node* sender) {
  removeBlocker();
  above::updatePowerUpsLabels();
  if (topId() == BALLOON_DEAL_OFFER && above::isBoardLayer(screen())) return removeCurrentAndPopCallback(sender, LOSE);
  if (offerIsOnTop(PurchaseKind::offer)) closeCallback(sender);
}

void PopUpManager::purchaseFailedCallback(Node* sender) {
  removeBlocker();
  if (!popupStack.empty() || above::isMapLayer(screen())) ShowPopUpCallback(sender, PURCHASE_FAIL);
}

void PopUpManager::purchaseFailedAlreadyOwnCallback(Node* sender) {
  removeBlocker();
  ShowPopUpCallback(sender, PURCHASE_FAIL_ALREADY);
}

void PopUpManager::buttonRestartMap(Node*) { rebuildMap(); }

void above::purchaseSuccesfull(PurchaseKind kind) { popups().purchaseSuccesfull(kind); }

void above::purchaseFailed() { popups().purchaseFailed(); }

void above::purchaseFailedAlreadyOwn() { popups().purchaseFailedAlreadyOwn(); }
