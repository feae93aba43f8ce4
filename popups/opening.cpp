// Opening a popup by its number: who may open, what has to make room, and how it comes in.
#include "app/above.h"
#include "app/kit/kit.h"
#include "app/loading.h"
#include "economy/inventory.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "popups/popup.h"
#include "stage/input.h"

using namespace stage;

namespace {

// The wait for the social network ends with the popup that tells its outcome, and takes along what led to it.
void makeRoomFor(int id) {
  // `popupStack` runs from the bottom popup at the front to the newest at the back. While the top
  // one is FACEBOOK_LOADING, everything goes except LEVEL_START and the popups that `leadsOn`
  // accepts.
  auto& manager = popups();
  if (manager.topId() == FACEBOOK_LOADING) {
    // The loop walks a copy of the stack, because `removePopUp` is called from inside it and must
    // not change the list being iterated.
    for (Node* popup : std::vector(manager.popupStack))
      if (popup->tag != LEVEL_START && !leadsOn(popup->tag)) manager.removePopUp(popup);
  } else if (id == WIN && manager.bottomId() == FACEBOOK_SHARE_VICTORY) {
    manager.removePopUp(manager.popupStack.front());
  }
}

// `popupParent` is set even when the dim layer already hangs on this parent, since ShowPopUp adds
// the popup to `popupParent` and not to its own argument.
void darken(Node* parent) {
  auto& manager = popups();
  manager.popupParent = parent;
  if (manager.dimLayer && manager.dimLayer->parent() == parent) return;
  manager.dimLayer = parent->add(panel::makeShield(180), POPUP_DIM_Z, POPUP_DIM_TAG);
  BoosterManager::getSingleton()->purchaseOrigin = ITEM_NONE;
}

// The popup grows from nothing to full size in half a second, and touch is locked for that same
// 0.5. The gem store skips the growth and unlocks touch at once.
void enterFirst(Popup* popup) {
  if (popup->tag == GEM_STORE) {
    popups().unlockTouchCallback();
  } else {
    popups().lockTouch(0.5f);
    popup->scale = 0;
    popup->run(scaleTo(1, 0.5f).bounceOut());
  }

  if (popup->tag == LOSE) {
    popup->run(after(0, [] {
      AudioManager::getSingleton()->stopMusic();
      playSound("lose");
    }));
  } else if (popup->tag != POWERUP_UNLCOKED) {
    playSound("popupin");
  }
}

// Over the gem store the new popup stays in place and brings its own shield at depth -1, behind
// its content. Over others it slides in from the right: with a view 320 wide it starts at x 480,
// while the one below leaves for -320 in half the time.
void enterOver(Popup* below, Popup* popup) {
  if (below->tag == GEM_STORE) {
    popups().lockTouch(0);
    playSound("popupin");
    popup->add(panel::makeShield(180), -1);
  } else {
    popups().lockTouch(0.2f);
    playSound("popupsidein");
    popup->position.x = 1.5f * view::size().w;
    popup->slideTo(0, 0.2f);
    below->slideTo(-view::size().w, 0.1f);
  }
  popups().placeStrip();
}

}  // namespace

void PopUpManager::ShowPopUp(int id, Node* parent) {
  if (!parent) parent = stage::scene();
  if (id < 0 || isStartScreen(parent)) return;  // there the pictures of the popups are not loaded yet
  // A popup that is still leaving is finished first, so that the checks on `topId()` and on the
  // stack below are made after it.
  if (Popup* last = Popup::top(); last && last->leaving) last->finishLeaving();
  if (id == topId() || (id == FACEBOOK_PROGRESS_CHANGED && !popupStack.empty())) return;

  makeRoomFor(id);
  // Read only after `makeRoomFor`, which may have emptied the stack. Null means that this popup is
  // the first: then `darken` picks the parent, and later popups join it there, whatever parent
  // they were called with.
  Popup* below = Popup::top();
  if (!below) darken(parent);
  auto* popup = popupParent->add(make<Popup>(id), POPUP_LAYER_Z);
  popupStack.push_back(popup);
  if (popupParent->child("gemBack")) popup->add(panel::makeShield(0));

  if (below) {
    enterOver(below, popup);
  } else {
    enterFirst(popup);
  }
  catalogue::build(*popup);
  HelperAdd::fitMascot(popup);
  input::surprise();
}

void PopUpManager::ShowPopUpCallback(Node*, int id) { ShowPopUp(id, parent()); }

void above::ShowPopUp(int id) { popups().ShowPopUp(id); }

void above::showPopUpOn(int id, Node* parent) { popups().ShowPopUp(id, parent); }
