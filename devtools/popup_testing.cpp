/*
 * Builds a scrolling list of popup names in which a tap opens the popup of that name. scene()
 * clears what the popup manager still holds, then makes the layer, whose init fills the list from
 * one table and hooks up the back key. A tap reaches popPop, which turns the item's tag into a
 * table row, shows the popup and adds a close button. That button replaces the whole screen with a
 * new one, while the back key closes popups one at a time.
 */
#include "devtools/popup_testing.h"

#include <optional>

#include "app/kit/kit.h"
#include "app/transition.h"
#include "devtools/controls.h"
#include "economy/popup_id.h"
#include "popups/popup_manager.h"

using namespace stage;

namespace {

constexpr int listTag = 10, closeTag = 120;

// An item's tag is its place in this list, from 1. Some names are of popups that the game no longer has.
constexpr struct {
  const char* name;
  // Empty for a name without a popup. popPop then opens nothing, but still adds the close button.
  std::optional<PopUpId> id = {};
  bool variant = false;  // of FB_MULTIPLE
} entries[] = {
    {"FACEBOOK_SYNC_SUCCEED", FACEBOOK_SYNC_SUCCEED},
    {"FACEBOOK_ERROR", FACEBOOK_ERROR},
    {"FACEBOOK_LOGIN", FACEBOOK_LOGIN},
    {"DAILY"},
    {"FACEBOOK_NO_FRIENDS_PERMISSION", FACEBOOK_NO_FRIENDS_PERMISSION},
    {"FACEBOOK_SHARE_VICTORY", FACEBOOK_SHARE_VICTORY},
    {"FACEBOOK_SUCCESFULLY_LOGOUT", FACEBOOK_SUCCESFULLY_LOGOUT},
    {"FACEBOOK_LOADING", FACEBOOK_LOADING},
    {"FACEBOOK_PROGRESS_CHANGED", FACEBOOK_PROGRESS_CHANGED},
    {"FACEBOOK_UNLOCK_NEW", FACEBOOK_UNLOCK_NEW},
    {"FACEBOOK_BEAT_BOSS"},
    {"FACEBOOK_UPDATE_VERSION", FACEBOOK_UPDATE_VERSION},
    {"FACEBOOK_BENEFITS", FACEBOOK_BENEFITS},
    {"BUY_BOOSTER", BUY_BOOSTER},
    {"EXIT", EXIT},
    {"MORE_SETTINGS", MORE_SETTINGS},
    {"POWERUP_UNLCOKED", POWERUP_UNLCOKED},
    {"FREE_GEMS", FREE_GEMS},
    {"NOT_ENOUGH_STARS"},
    {"PURCHASE_FAIL", PURCHASE_FAIL},
    {"PURCHASE_GEMS_DONE", PURCHASE_GEMS_DONE},
    {"PURCHASE_LIVES_DONE", PURCHASE_LIVES_DONE},
    {"PURCHASE_POWERUP_DONE", PURCHASE_POWERUP_DONE},
    {"RATE_US", RATE_US},
    {"BUY_RECOMMENDED"},
    {"ABOUT_TO_LOSE", ABOUT_TO_LOSE},
    {"WIN_LEADERBOARD"},
    {"INFO_ASSISTANCE"},
    {"INVITE_FRIENDS"},
    {"GET_LIVES", GET_LIVES},
    {"GEM_STORE", GEM_STORE},
    {"REQUEST_LIVES", REQUEST_LIVES},
    {"MAILBOX", MAILBOX},
    {"INFO"},
    {"REQUEST_TICKETS", REQUEST_TICKETS},
    {"CREDITS"},
    {"TUTORIAL"},
    {"INFO_LIVES"},
    {"INFO_GEMS"},
    {"INFO_MAIL"},
    {"INFO_MOVES"},
    {"INFO_PORTALS"},
    {"INFO_TWISTER"},
    {"INFO_FACEBOOK"},
    {"INFO_SYNC"},
    {"WIN", WIN},
    {"FREE POSITION"},
    {"VIDEO_FAIL", VIDEO_FAIL},
    {"PURCHASE_FAIL_ALREADY", PURCHASE_FAIL_ALREADY},
    {"PURCHASE_GOLDEN_TICKET"},
    {"NEW_INVITE", NEW_INVITE},
    {"UNLOCK_PORTAL_INV", UNLOCK_PORTAL_INV},
    {"VIDEO_REWARD", VIDEO_REWARD},
    {"INFO_QUICK_TRAVEL"},
    {"INFO_LEADERBOARDS"},
    {"INFO_ACHIEVEMENTS"},
    {"NEWS_FEEDS", NEWS_FEEDS},
    {"FACEBOOK_ERROR_2", FACEBOOK_ERROR_2},
    {"FB MULTIPLE - TRUE", FB_MULTIPLE, true},
    {"FB MULTIPLE - FALSE", FB_MULTIPLE},
    {"PURCHASE_OFFER_DONE", PURCHASE_OFFER_DONE},
    {"ENABLE_NOTIFICATIONS", ENABLE_NOTIFICATIONS},
    {"UNLOCK PORTAL", UNLOCK_PORTAL},
};

// With popups open, the key closes just the last one through its own close callback. Only when the
// stack is empty does it lead back to the map.
void goBack(Key) {
  PopUpManager& popups = *PopUpManager::getSingleton();
  if (popups.popupStack.empty()) return rebuildMap();
  popups.executeCloseCallbackOfLastPopUp();
}

}  // namespace

Scene* PopupTesting::scene() {
  // The manager is a singleton that outlives a screen, and goBack goes by its stack. It is cleared
  // before the new layer exists, so that the new screen does not start with popups of the old one.
  PopUpManager::getSingleton()->forgetPopUps();
  auto* layer = make<PopupTesting>();
  // The caller gets an empty scene here and never a null pointer.
  if (!layer->init()) return make<Scene>();
  Scene* screen = layer->intoNewScene();
  layer->checkSynchProgress();
  return screen;
}

bool PopupTesting::init() {
  initInterface();
  onKey(goBack);
  return true;
}

void PopupTesting::initInterface() {
  // The view ends at the safe limit, but the page has a fixed height, so a longer table needs a
  // larger number here.
  const Size window{MultiResolutionData::getWinSize().w, MultiResolutionData::getSafeMaxY()}, page{window.w, 1098};
  auto* list = add(make<ScrollView>(window, page), 20, listTag);
  // Shows the upper end first: a view 500 high gives an offset of 500 - 1098 = -598.
  list->setOffset({0, window.h - page.h});
  auto* menu = list->add(make<Menu>());

  int itemTag = 0;
  for (const auto& entry : entries) {
    auto* item = menu->add(make<TextItem>(entry.name, 15, popPop), 0, ++itemTag);
    item->anchor = {0.5f, 1};
    // With items 20 high, the first one's upper edge is at 1098 + 20 - 20 = 1098, exactly the top
    // of the page, and the second's is at 1078.
    item->position = {page.w / 2, page.h + 20 - float(itemTag) * item->size.h};
  }
}

void PopupTesting::popPop(Item* item) {
  const auto& entry = entries[item->tag - 1];
  PopUpManager& popups = *PopUpManager::getSingleton();
  // Two rows share this id and differ only in the variant, so it has to be set before ShowPopUp
  // runs. An empty id is unequal to it.
  if (entry.id == FB_MULTIPLE) popups.fbMultipleVariant = entry.variant;
  if (entry.id) popups.ShowPopUp(*entry.id);

  // This method is static and has no layer at hand, so the button goes on the running scene, with
  // a z far above that of the list.
  auto* close = addPictureButton(stage::scene(), "x_button.png", {}, {.z = 30000, .menuTag = closeTag}, closeFunc);
  close->position = MultiResolutionData::rightTop(close->size);
}

void PopupTesting::closeFunc() { present(scene()); }
