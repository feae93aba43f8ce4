// The popups around the login to the social network and the cloud's copy of the progress.
#include <algorithm>
#include <array>

#include "economy/inventory.h"
#include "platform/login_hammer.h"
#include "platform/sync_interface.h"
#include "popups/catalogue/catalogue.h"
#include "popups/catalogue/notice.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

using Manager = PopUpManager;
using Deed = void (Manager::*)(Node*);

// Builds the notices for login, syncing, errors and logout, most of them as a Notice description
// handed to addNotice with PopUpManager methods for the buttons. Small helpers supply the
// recurring buttons, and addSyncNotice adds the sign with arrows to the two popups without a close
// button. Where a popup needs more, it works on the mascot that addNotice returns, so that call
// comes first. Texts of an error and the pending gift are read from shared state while the popup
// is built.
constexpr VippaPose sadlyHolding{.sad = true, .fullBody = true, .handsOnBody = true};

// A network is required unless the caller passes other needs; facebookProgressChanged passes an
// empty set.
Notice::Button socialButton(TextId caption, Deed press, Needs needs = {.network = true}) {
  return {.caption = caption, .press = press, .picture = "blue_big.png", .scale = 1, .needs = needs};
}

Notice::Button plainButton(TextId caption, float down, Deed press, bool alsoOnClose = false) {
  return {.caption = caption, .down = down, .press = press, .scale = 0.8f, .alsoOnClose = alsoOnClose};
}

// The same picture serves as the promise before the login and as the gift after the sync, so the
// two stay alike.
void holdUpHammer(Node* mascot) { holdUp(mascot, BoosterManager::getSingleton()->SpriteIconOfBooster(ITEM_MINEBUG)); }

// Neither of the two popups with this sign can be closed. Returns its arrows.
Node* addSyncNotice(Popup& popup, const Notice& notice) {
  popup.closeItem->visible = false;
  Node* mascot = addNotice(popup, notice);
  mascot->scale = 1.1f;
  auto* plate = make<Sprite>("sign_plate.png");
  // The mascot holds the plate and the arrows sit on the plate, so the arrows can turn while the
  // plate stays still.
  holdUp(mascot, plate);
  return addCentred(plate, "sign_arrows.png");
}

// The error arrives as finished text and not as a TextId, so it is compared with the three texts
// in the language in use. The match must be exact.
bool tellsOfEndedSession(const std::string& title) {
  return std::ranges::any_of(std::array{text::sessionExpired, text::accountError, text::passwordChanged},
                             [&](TextId id) { return title == localisedText(id); });
}

// A row describes a pocket, the picture in it and the caption over it. A negative horizontal scale
// mirrors the picture.
struct Benefit {
  TextId caption;
  const char* picture;
  bool wide;
  float right, down;  // of the pocket
  float up;           // of the picture, as a share of the pocket's height
  Scale scale;
};
constexpr Benefit benefits[] = {
    {text::syncAcrossDevices, "sync.png", false, -68, 110, 0.65f, 0.8f},
    {text::moreLives, "heartlimitless.png", false, 0, 110, 0.6f, 1},
    {text::keyToMoreLevels, "key.png", false, 68, 110, 0.65f, {-0.9f, 0.9f}},
    {text::competeWithFriends, "lboard.png", true, -50.375f, 200, 0.65f, 0.85f},
    {text::shareYourProgress, "fbshare.png", true, 50.375f, 200, 0.65f, {-0.85f, 0.85f}},
};

}  // namespace

void facebookLogin(Popup& popup) {
  Node* mascot = addNotice(popup, {.title = {text::notConnected, 45},
                                   .mascot = {170},
                                   .note = {text::notConnectedHint, 220},
                                   .buttons = {socialButton(text::portalConnect, &Manager::buttonConnect)}});
  if (loginEarnsHammer()) holdUpHammer(mascot);
}

void facebookNoFriendsPermission(Popup& popup) {
  Node* mascot =
      addNotice(popup, {.title = {text::friendsPermissionMissing, 45, 18, {175, 0}},
                        .mascot = {170, holding},
                        .note = {text::friendsPermissionMissingHint, 230},
                        .buttons = {socialButton(text::giveFriendsAccess, &Manager::buttonNoFriendsPermission)}});
  holdUp(mascot, make<Sprite>("sign_warning.png"), 10);
}

void facebookLoading(Popup& popup) {
  // Without a button and with the close button hidden, this popup offers the player no way out;
  // other code has to take it away.
  addSyncNotice(popup, {.title = {text::syncing, 55, 20, {200, 60}}, .mascot = {200, holding}})->run(spinning(2, -360));
}

void facebookProgressChanged(Popup& popup) {
  // The empty needs put no condition on the button, which is the one way out that this popup
  // offers.
  addSyncNotice(popup, {.title = {text::savedProgressAvailable, 45, 16, {200, 60}},
                        .mascot = {190, holding},
                        .buttons = {socialButton(text::syncNow, &Manager::buttonNewProgress, {})}});
}

void facebookSyncSucceed(Popup& popup) {
  Node* mascot = addNotice(popup, {.title = {text::syncSucceeded, 45, 16},
                                   .mascot = {170, holding},
                                   .note = {text::playWithYourFriends, 220},
                                   .buttons = {plainButton(text::syncContinue, 265, &Manager::buttonFbSuccess, true)}});
  // exchange reads the flag and clears it in one step, so one gift is shown once even if this
  // popup opens again.
  if (SyncInterface::getSingleton()->giveGemsConnect.exchange(false)) holdUpHammer(mascot);
}

void facebookError(Popup& popup) {
  const std::string title = popups().fbErrorTitle, reason = popups().fbErrorText;
  // An ended session changes two things: the button gets the handler for session errors, and
  // closing the popup runs that handler too. For other errors closing does not run the button's
  // handler.
  const bool sessionEnded = tellsOfEndedSession(title);
  const Deed press = sessionEnded ? &Manager::buttonFbSessionError : &Manager::buttonFbErrorPopUp;
  // An empty title or reason is replaced by a general text, each on its own, so one can be given
  // without the other.
  addNotice(popup, {.title = {title.empty() ? Phrase(text::somethingWentWrong) : Phrase(title), 47},
                    .mascot = {172, sadlyHolding},
                    .note = {reason.empty() ? Phrase(text::somethingWentWrongHint) : Phrase(reason), 232},
                    .buttons = {plainButton(text::errorOk, 277, press, sessionEnded)}});
}

void facebookError2(Popup& popup) {
  addNotice(popup, {.title = {text::noInternet, 47},
                    .mascot = {172, sadlyHolding},
                    .buttons = {plainButton(text::errorTryAgain, 242, &Manager::facebookCallbackSpecial),
                                {text::playOffline, 282, &Manager::playCallback, "grey_btn.png", 0.8f}}});
}

void facebookLogout(Popup& popup) {
  addNotice(popup, {.title = {text::loggedOut, 45, 18, {180, 60}},
                    .mascot = {170, sad},
                    .note = {text::loggedOutHint, 230},
                    .buttons = {{.caption = text::loggedOutOk,
                                 .down = 278,
                                 .press = &Manager::buttonFbSuccesfullyLogOut,
                                 .alsoOnClose = true}}});
}

void facebookUpdateVersion(Popup& popup) {
  addNotice(popup, {.title = {text::updateAvailable, 50, 18, {180, 60}},
                    .mascot = {175},
                    .note = {text::visitStore, 235},
                    .buttons = {plainButton(text::update, 280, &Manager::buttonUpdateVersion, true)}});
}

void facebookBenefits(Popup& popup) {
  addNotice(popup, {.title = {text::facebookBenefits, 40, 16, {180, 60}},
                    .buttons = {{text::connectNow, 285, &Manager::buttonConnect, "connect_button.png", 1,
                                 Needs{.network = true, .socialSession = true}}}});
  // Closing gets a handler apart from the button's, so refusing the login leads to buttonShowMap.
  popup.onClose(runs(&Manager::buttonShowMap));
  for (const Benefit& benefit : benefits) {
    const Vec2 at = popup.fromTop(benefit.down, benefit.right);
    // Narrow pockets 68 apart and 65.5 wide leave a gap of 2.5. The wide ones are 100.75 apart and
    // 98.25 wide, which leaves the same gap, so width and position must change together.
    Node* pocket = addPocket(popup.frame, {benefit.wide ? 98.25f : 65.5f, 84.5f}, at, {.z = 10});
    // The picture is a child of the pocket and is placed in the pocket's own measure: 0.65 of 84.5
    // is about 55 above its lower edge. The caption below belongs to the frame and is placed from
    // the pocket's centre.
    addSprite(pocket, benefit.picture, pocket->size.at(0.5f, benefit.up), {.scale = benefit.scale});
    addSmallTitle(popup.frame, at - Vec2{0, 22}, benefit.caption, 8, {benefit.wide ? 90 : 60, 26});
  }
}

}  // namespace catalogue
