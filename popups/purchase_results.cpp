// What the player is told when the platform's store has answered. The goods have been granted by then.
#include "app/kit/actions.h"
#include "app/transition.h"
#include "popups/above.h"
#include "popups/popup.h"

using namespace stage;

namespace {

void tellSoon(void (PopUpManager::*tell)(Node*)) {
  if (Node* parent = popups().parent()) parent->run(after(0.75f, [=] { (popups().*tell)(nullptr); }));
}

// The store may answer at any time. A popup that the player cannot simply close is not closed for them either.
bool topMustStay() {
  const Popup* top = Popup::top();
  return top && (endsLevel(top->tag) || (top->closeItem && !top->closeItem->visible));
}

}  // namespace

void PopUpManager::purchaseSuccesfull(PurchaseKind kind) {
  // The store may report a purchase late, during the loading or a level: neither is left for the map.
  if (kind == PurchaseKind::lobbyOffer && above::isMapLayer(screen())) return tellSoon(&PopUpManager::buttonRestartMap);
  tellSoon(kind == PurchaseKind::gems ? &PopUpManager::purchaseSuccesfullCallback
                                      : &PopUpManager::purchaseSuccesfullCallbackOffer);
}

void PopUpManager::purchaseFailed() { tellSoon(&PopUpManager::purchaseFailedCallback); }

void PopUpManager::purchaseFailedAlreadyOwn() { tellSoon(&PopUpManager::purchaseFailedAlreadyOwnCallback); }

void PopUpManager::purchaseSuccesfullCallback(Node* sender) {
  removeBlocker();
  if (topMustStay()) return ShowPopUpCallback(sender, PURCHASE_GEMS_DONE);
  removeCurrentAndPopCallback(sender, PURCHASE_GEMS_DONE);
}

void PopUpManager::purchaseSuccesfullCallbackOffer(Node* sender) {
  removeBlocker();
  const bool onBoard = above::isBoardLayer(screen());
  if (topId() == BALLOON_DEAL_OFFER) return onBoard ? removeCurrentAndPopCallback(sender, LOSE) : closeCallback(sender);
  if (onBoard) above::updatePowerUpsLabels();
  if (!topMustStay()) closeCallback(sender);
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
