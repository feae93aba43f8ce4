/*
 * Frames a popup, sizes it by its id, and manages its place in the shared stack until it has gone.
 * The constructor builds the frame and close button and then applies the size class; top() and
 * find() read the stack. On the way out, leave() shrinks the popup, and finishLeaving() removes it
 * and opens its successors under the same parent.
 */
#include "popups/popup.h"

#include <algorithm>
#include <utility>

#include "app/kit/kit.h"
#include "economy/inventory.h"
#include "platform/analytics.h"
#include "popups/panels/pieces.h"
#include "stage/input.h"

using namespace stage;

namespace {

constexpr int slideTag = 1;

// These lay a pattern of their own, once their frame has its size.
bool patternsItself(int id) {
  constexpr int ids[] = {EXIT,         NEW_INVITE,    UNLOCK_PORTAL_INV,  REQUEST_LIVES,      MAILBOX,
                         NEWS_FEEDS,   GET_LIVES,     MAGICAL_DEAL_OFFER, SPECIAL_DEAL_OFFER, BALLOON_DEAL_OFFER,
                         ACHIEVEMENTS, MORE_SETTINGS, UNLOCK_PORTAL};
  return std::ranges::count(ids, id) > 0;
}

const char* framePicture(int id) {
  if (id == MAGICAL_DEAL_OFFER) return "newPops/purpleBoxPopup.png";
  if (id == BALLOON_DEAL_OFFER) return "newPops/pinkBoxPopup.png";
  return "box7.png";
}

}  // namespace

Popup::Popup(int id) {
  tag = id;
  frame = add(make<NineSlice>(framePicture(id)), 1, POPUP_FRAME_TAG);
  closeItem = CustomMenuItemSprite::create("x_button.png", runs(&PopUpManager::closeCallback));
  closeItem->tag = POPUP_CLOSE_ITEM_TAG;
  frame->add(make<Menu>(closeItem), 100001, POPUP_CLOSE_MENU_TAG);
  applySizeClass();
}

// A popup on a scene that never ran gets no onExit.
Popup::~Popup() { std::erase(popups().popupStack, this); }

void Popup::onExit() {
  std::erase(popups().popupStack, this);
  // The popup is off the stack before the callback runs, and whenGone is emptied first, so it
  // can't be called twice.
  if (whenGone) std::exchange(whenGone, nullptr)();
}

// The id modulo 4 is the size class: 0 nearly the whole screen, 1 and 2 a note, 3 as wide as the screen.
void Popup::applySizeClass() {
  const Size screen = view::safeArea().size;
  const bool tablet = AnalyticsManagerV2::getSingleton()->getDeviceType() == 1;
  auto fitNote = [&](Size size, float closeInset) {
    resize(size, {closeInset, closeInset});
    // On a phone of 320 x 480 a note of 254 x 329 may grow to 1.26 - 0.15 = 1.11 in width and 1.46
    // - 0.1 = 1.36 in height; the smaller one, 1.11, is taken.
    frame->scale = std::min(screen.w / size.w - (tablet ? 0.35f : 0.15f), screen.h / size.h - 0.1f);
  };

  centreFrame(0);
  switch (tag % 4) {
    case 0:
      resize({340.5f, 448.5f}, {0.6f, 0.6f});
      frame->scale = std::min(screen.w / 340.5f, screen.h / 448.5f) - 0.05f;
      // Only after resize, which sets the button's position afresh.
      closeItem->position.y -= 40;
      closeItem->scale = 1.1f;
      break;
    case 1: {
      const bool oneOffer = tag == ABOUT_TO_LOSE && !BoosterManager::isLearnt(ITEM_MINEBUG);
      fitNote({254, oneOffer ? 262.f : 329.f}, 0.4f);
      closeItem->scale = 0.9f;
      if (!patternsItself(tag)) panel::addStarPattern(frame);
      break;
    }
    case 2:
      fitNote({254, 329}, 0.5f);
      // This class gets its fainter pattern whatever the id; patternsItself is asked for class 1
      // alone.
      panel::addStarPattern(frame, 90);
      break;
    default: {
      constexpr float strip = 77, mascot = 18;  // the friends' pictures below the frame, the ears above it
      resize({320, 390});
      const float scale = std::min(screen.w / 320 - (tablet ? 0.17f : 0.05f), (screen.h - strip - mascot) / 390);
      frame->scale = scale;
      // On 360 x 480 the height decides: the scale is 385 / 390, half the frame is 192.5, and it
      // moves up by 77 + 192.5 - 240 = 29.5. That leaves exactly 77 below and 18 above.
      centreFrame(std::max(25.f, strip + 390 * scale / 2 - screen.h / 2));
      closeItem->scale = 1.1f;
    }
  }
}

// The inset is a share of the button's own size: 0.4 of a button 30 wide puts it 12 in from the
// right edge. The shared popupSize follows whichever popup was resized last.
void Popup::resize(Size size, Vec2 closeInset) {
  popups().popupSize = frame->size = size;
  closeItem->position = {size.w - closeInset.x * closeItem->size.w, size.h - closeInset.y * closeItem->size.h};
}

void Popup::centreFrame(float up) {
  const Rect screen = view::safeArea();
  frame->position = screen.at + Vec2{screen.size.w / 2, screen.size.h / 2 + up};
}

void Popup::onClose(Press press, int itemTag) {
  closeItem->callback.swap(press);
  closeItem->tag = itemTag;
}

void Popup::closeAfter(float seconds) {
  run(after(seconds, [this] {
    // With another popup on top, this one is removed directly, so that the upper one stays.
    if (top() == this) return popups().closeCallback();
    popups().removePopUp(this);
  }));
}

void Popup::playJingle(const char* sound) {
  run(after(0, [sound] {
    AudioManager::getSingleton()->pauseMusic();
    playSound(sound);
  }));
}

Popup* Popup::top() {
  const auto& stack = popups().popupStack;
  return stack.empty() ? nullptr : static_cast<Popup*>(stack.back());
}

// Searches from the bottom of the stack. A popup that is shrinking away is still found, so check
// `leaving` where that matters.
Popup* Popup::find(int id) {
  const auto& stack = popups().popupStack;
  const auto found = std::ranges::find(stack, id, &Node::tag);
  return found == stack.end() ? nullptr : static_cast<Popup*>(*found);
}

void Popup::slideTo(float x, float seconds) {
  // A repeated call doesn't restart a slide under way. If the popup was moved from its resting
  // place and no slide runs, it slides again.
  if (x == restX && (running(slideTag) || position.x == x)) return;
  restX = x;
  stop(slideTag);
  run(moveTo({x, 0}, seconds), slideTag);
  if (x == 0) input::surprise();
}

void Popup::leave(float seconds) {
  leaving = true;
  frame->suspend();
  // Earlier actions end here, before the shrinking starts, or it would be stopped with them.
  stop();
  run(seq(scaleTo(0, seconds), [this] { finishLeaving(); }));
}

void Popup::finishLeaving() {
  // Read while the popup still has its parent; the successors need it after the removal.
  Node* home = parent();
  popups().removePopUp(this);
  // The ids are moved out of the popup first, so the loop doesn't depend on its member while new
  // popups open.
  for (int id : std::exchange(successors, {})) popups().ShowPopUp(id, home);
}
