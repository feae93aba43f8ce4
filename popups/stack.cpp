// The stack of popups, with the touch lock, the back key and the blocker that lie over it.
#include <algorithm>
#include <string>

#include "app/above.h"
#include "app/kit/above.h"
#include "app/kit/screen_layer.h"
#include "core/words.h"
#include "platform/above.h"
#include "popups/above.h"
#include "popups/panels/pieces.h"
#include "popups/popup.h"

using namespace stage;

namespace {

// A finger that is down already would get past the touch lock, and buy from a popup that is no longer on top.
void letGoOfButtons(Node* frame) {
  if (!frame || frame->isSuspended()) return;
  frame->suspend();
  frame->resume();
}

}  // namespace

Node* PopUpManager::parent() const { return popupParent && !popupStack.empty() ? popupParent.get() : stage::scene(); }

int PopUpManager::topId() const { return popupStack.empty() ? -1 : popupStack.back()->tag; }

int PopUpManager::bottomId() const { return popupStack.empty() ? -1 : popupStack.front()->tag; }

Node* PopUpManager::topFrame() const {
  return popupStack.empty() ? nullptr : popupStack.back()->child(POPUP_FRAME_TAG);
}

Node* PopUpManager::bottomFrame() const {
  return popupStack.empty() ? nullptr : popupStack.front()->child(POPUP_FRAME_TAG);
}

Node* PopUpManager::screen() const { return parent() ? parent()->child(MAP_LAYER_TAG) : nullptr; }

void PopUpManager::forgetPopUps() {
  popupStack.clear();
  dimLayer = leaderboardStrip = blocker = nullptr;
}

// Every way out of the stack ends here, so that what stays is always in reach: the new top popup comes back to the
// middle, the strip goes with its popup and the dark background with the last one.
void PopUpManager::removePopUp(Node* layer) {
  std::erase(popupStack, layer);
  layer->remove();
  if (std::ranges::none_of(popupStack, hasFriendsStrip, &Node::tag)) removeLeaderBoard();
  placeStrip();
  if (Popup* last = Popup::top()) {
    last->slideTo(0, 0.2f);
  } else if (dimLayer) {
    dimLayer->remove();
  }
}

void PopUpManager::removeAllCallback(Node*) {
  if (!popupStack.empty()) removePopUp(popupStack.back());
}

void PopUpManager::removeAllPopsCallback(Node*) {
  while (!popupStack.empty()) removeAllCallback();
}

void PopUpManager::clearPopUps(Node*) {
  removeAllPopsCallback();
  if (dimLayer) dimLayer->remove();
  dimLayer = nullptr;
}

void PopUpManager::clearAllButWayOn() {
  for (Node* popup : std::vector(popupStack))
    if (!leadsOn(popup->tag)) removePopUp(popup);
}

void PopUpManager::clearUnderTop() {
  for (Node* popup : std::vector(popupStack))
    if (popup != popupStack.back() && !leadsOn(popup->tag)) removePopUp(popup);
}

void PopUpManager::removeAllExceptFrontLayer(Node*) {
  while (popupStack.size() > 1) removePopUp(popupStack.front());
}

void PopUpManager::removeAllExceptFirst(Node*) {
  while (popupStack.size() > 1) removeAllCallback();
}

// The lock counts its own time: it ends even when the popup that it was set for is taken away meanwhile.
void PopUpManager::lockTouch(float seconds) {
  if (!parent()) return;
  for (Node* popup : popupStack) letGoOfButtons(popup->child(POPUP_FRAME_TAG));
  if (!touchLockLayer || touchLockLayer->parent() != parent()) {
    unlockTouchCallback();
    touchLockLayer = parent()->add(make<Layer>(), POPUP_LOCK_Z);
    touchLockListener = touchLockLayer->block();
  }
  touchLockListener->on = true;
  touchLockLayer->stop();
  touchLockLayer->run(after(seconds, [lock = touchLockListener.get()] { lock->on = false; }));
}

void PopUpManager::unlockTouchCallback(Node*) {
  if (touchLockListener) touchLockListener->on = false;
}

void PopUpManager::executeCloseCallbackOfLastPopUp() {
  if (popupStack.empty() || topId() == FACEBOOK_LOADING || Popup::top()->leaving) return;
  if (touchLockListener && touchLockListener->on) return;
  auto* menu = topFrame() ? topFrame()->child<Menu>(POPUP_CLOSE_MENU_TAG) : nullptr;
  Item* close = menu ? menu->first() : nullptr;
  if (close && close->visible) close->activate();
}

void PopUpManager::addBlocker() {
  if (!parent()) return;
  removeBlocker();
  blocker = parent()->add(panel::makeShield(180), POPUP_BLOCKER_Z, POPUP_BLOCKER_TAG);
  panel::addSpinner(blocker);
}

void PopUpManager::removeBlocker() {
  if (blocker) blocker->remove();
}

void PopUpManager::countTime(Label* label) {
  const int left = toInt(label->text()) - 1;
  label->setText(std::to_string(left));
  if (left == 0) close_AboutToLose_Callback(label);
}

void PopUpManager::watchTextField(TextField* field) {
  field->refuse = [this](TextField* edited, std::string_view typed) {
    return typed.empty() ? onTextFieldDeleteBackward(edited) : onTextFieldInsertText(edited, typed);
  };
}

bool PopUpManager::onTextFieldInsertText(TextField* field, std::string_view) {
  textFieldText = field->text();
  return letters(textFieldText) > (field->tag == POPUP_SEARCH_FIELD_TAG ? 54 : 254);
}

bool PopUpManager::onTextFieldDeleteBackward(TextField* field) {
  textFieldText = field->text();
  return false;
}

void above::setFbMultipleVariant(bool variant) { popups().fbMultipleVariant = variant; }

void above::setSocialError(const std::string& title, const std::string& text) {
  popups().fbErrorTitle = title;
  popups().fbErrorText = text;
}

void above::forgetPopUps() { popups().forgetPopUps(); }
