// The gem store with the notices that end a purchase, and the frames around the lives offers and the wheel.
#include <algorithm>

#include "economy/inventory.h"
#include "platform/analytics.h"
#include "popups/catalogue/catalogue.h"
#include "popups/catalogue/notice.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

void thankFor(Popup& popup, TextId what, TextId how) {
  addNotice(popup,
            {.title = {what}, .subtitle = {how}, .mascot = {180}, .buttons = {{text::gemsOk}}, .jingle = "purchase"});
}

Node* addGemHeap(Popup& popup, const char* picture, float right) {
  Node* heap = addSprite(popup.frame, picture, popup.fromTop(210, right), {.z = 10, .scale = 0.8f});
  const auto [w, h] = heap->size;
  addSparkles(heap, {{w / 2 + 4, h / 2}, {w / 3, 0.22f * h}, {0.7f * w, 0.38f * h}, {w / 2 + 5, 0.16f * h}});
  return heap;
}

}  // namespace

// The store is the whole window. It has a close button of its own, which the back key does not find.
void gemStore(Popup& popup) {
  SharedGameData::getSingleton()->hasBoughtThisSession = false;
  logf("Layers: %zu \n", popups().popupStack.size());
  popup.frame->remove();
  popup.closeItem = nullptr;
  popup.frame = popup.add(make<Layer>(), 1, POPUP_FRAME_TAG);
  popup.frame->position = MultiResolutionData::LeftBottomShop({});
  popups().popupSize = popup.frame->size;
  popups().openGemStore(popup.frame);
}

void purchaseGemsDone(Popup& popup) {
  addGemHeap(popup, "gemstore/secondOption.png", -60);
  Node* large = addGemHeap(popup, "gemstore/thirdOption.png", 60);
  addSparkles(large, {large->size.at(0.7f, 0.78f), large->size.at(0.5f, 0.9f) + Vec2{5, 0}});
  thankFor(popup, text::gems, text::purchasedSuccessfully);
}

void purchaseLivesDone(Popup& popup) {
  popups().addLives(popup.fromTop(170), popup.frame);
  thankFor(popup, text::lives, text::refilledSuccessfully);
}

void purchaseOfferDone(Popup& popup) { thankFor(popup, text::hooray, text::purchaseSuccessful); }

void purchaseFail(Popup& popup) {
  popups().showGemsButton(false);
  addNotice(popup, {.title = {text::ohNo},
                    .subtitle = {text::purchaseFailed},
                    .mascot = {190, sad},
                    .buttons = {{text::purchaseTryAgain}},
                    .jingle = "purchaseFailed"});
}

void purchaseFailAlready(Popup& popup) {
  addNotice(popup, {.title = {text::ohNo},
                    .subtitle = {text::purchaseFailed},
                    .mascot = {170, sad},
                    .note = {text::clearStoreData, 225, 10},
                    .buttons = {{text::takeMeThere, 285, &PopUpManager::buttonClearData}},
                    .jingle = "purchaseFailed"});
}

void getLives(Popup& popup) {
  AnalyticsManagerV2::getSingleton()->storePlacement = "Lives";
  BoosterManager::getSingleton()->purchaseOrigin = ITEM_NONE;
  popups().sendLivesMode = false;
  popup.resize({300, 385});
  popup.frame->scale = 1;
  popups().addLivesOffers(popup.frame);
}

// Over the offer to play on, the wheel stands for a continue, so closing it refuses one.
void dailySpin(Popup& popup) {
  enlarge(popup);
  popups().addDailySpin(popup.frame);
  popups().addGemsButton(true);
  if (Popup::find(ABOUT_TO_LOSE)) popup.onClose(runs(&PopUpManager::close_AboutToLose_Callback));
}

}  // namespace catalogue
