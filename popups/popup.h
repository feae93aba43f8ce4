// One open popup: a window-sized layer, tagged with its PopUpId, that holds a frame with a close button. The builders
// of the catalogue get it with the frame of its size class, and fill it.
#pragma once

#include <functional>
#include <vector>

#include "app/kit/menu_items.h"
#include "popups/popup_manager.h"

inline PopUpManager& popups() { return *PopUpManager::getSingleton(); }

// A member of the manager as what a button does: `runs(&PopUpManager::closeCallback)`.
inline Press runs(void (PopUpManager::*button)(stage::Node*)) {
  return [button](stage::Item* item) { (popups().*button)(item); };
}

class Popup : public stage::Layer {
 public:
  explicit Popup(int id);
  ~Popup() override;

  stage::Node* frame = nullptr;
  stage::Item* closeItem = nullptr;
  std::function<void()> whenGone;  // by whatever road

  // Places in the frame: from the middle of its upper edge downwards, or of its lower edge upwards.
  stage::Vec2 fromTop(float down, float right = 0) const { return {frame->size.w / 2 + right, frame->size.h - down}; }
  stage::Vec2 fromBottom(float up, float right = 0) const { return {frame->size.w / 2 + right, up}; }

  // The close button moves to the new corner, less this share of its own size.
  void resize(stage::Size size, stage::Vec2 closeInset = {0.5f, 0.5f});
  void centreFrame(float up);                                 // above the middle of the screen
  void onClose(Press press, int tag = POPUP_CLOSE_ITEM_TAG);  // also what the back key does
  void closeAfter(float seconds);                             // this one, whatever has opened over it by then
  void playJingle(const char* sound);  // in the next frame, in place of the music, which closing brings back

  // For the stack.
  static Popup* top();  // null while none is open
  static Popup* find(int id);
  void slideTo(float x, float seconds);
  void leave(float seconds);  // shrinks away and takes no more touches
  void finishLeaving();       // goes now, and opens its successors
  bool leaving = false;
  std::vector<int> successors;

  void onExit() override;

 private:
  void applySizeClass();
  float restX = 0;  // where it stands, or is on its way to
};

constexpr bool hasFriendsStrip(int id) { return id == LEVEL_START || id == WIN || id == LOSE; }

// The popups that are the only way on, from a level that is over or through a portal that has opened. News from outside
// never takes them away.
constexpr bool leadsOn(int id) {
  return id == WIN || id == LOSE || id == ABOUT_TO_LOSE || id == EVENT_QUIT_CONFIRM || id == BALLOON_DEAL_OFFER ||
         id == FACEBOOK_SHARE_VICTORY || id == RATE_US || id == FEEDBACK || id == FREE_GEMS ||
         id == ENABLE_NOTIFICATIONS || id == NEW_LEVELS_UNLOCKED || id == FACEBOOK_UNLOCK_NEW;
}
