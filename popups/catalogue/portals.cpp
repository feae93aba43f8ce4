// The three ways through a closed portal, and the news that it is open.
#include "economy/inventory.h"
#include "economy/item_type.h"
#include "economy/timed_items.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/catalogue/catalogue.h"
#include "popups/catalogue/notice.h"
#include "popups/payments.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// Builds the popup that opens a portal by waiting, by friends' keys or by payment, and two notices
// for levels that are already open. unlockPortal lays the three ways out from top to bottom, and
// each ends in TicketManager::unlockPortal with a constant that says how it was opened. The
// label's own action does this when the time runs out, askForKeys when enough keys are in, and
// payForPortal on its button. Keys and captions are read once while the popup is built; the time
// text is read again as it runs.
TicketManager& tickets() { return *TicketManager::getSingleton(); }
SyncInterface& social() { return *SyncInterface::getSingleton(); }

std::string timeLeft() { return ShopManager::getSingleton()->convertSecondsToDate(tickets().getPortalSecondsLeft()); }

void addWait(Popup& popup) {
  addBody(popup.frame, popup.fromTop(70), text::waitFor, 12);
  addClock(popup.frame, popup.fromTop(97, -40), {.z = 11, .scale = 0.75f}, 0.85f, "gialada.png");
  auto* bar = addSprite(popup.frame, "timebar-portal.png", popup.fromTop(103, 10), {.z = 10, .passOpacity = true});
  auto* time = HelperAdd::addText(bar, bar->centre(), timeLeft(), {.size = 10, .colour = colour::darkBrown, .z = 1});
  // The label carries the countdown, so the check for zero runs beside the text it refreshes.
  // stop() comes before the unlock, so that a later tick cannot unlock the portal again.
  time->run(forever(delay(1), [time] {
    time->setText(timeLeft());
    if (tickets().getPortalSecondsLeft() > 0) return;
    time->stop();
    tickets().unlockPortal(PORTAL_BY_WAITING);
  }));
}

// The session is asked for first, so even a full set of keys leads to the login while nobody is
// logged in.
void askForKeys(bool enough) {
  if (!social().isFacebookSessionActive()) {
    popups().buttonConnect(nullptr);
  } else if (enough) {
    tickets().unlockPortal(PORTAL_BY_TICKETS);
  } else {
    popups().ShowPopUpCallback(nullptr, REQUEST_TICKETS);
  }
}

void addKeys(Popup& popup) {
  addBody(popup.frame, popup.fromTop(160), text::askFriendsForKeys, 12, {250, 0});
  const auto keys = tickets().getTickets();
  for (int i = 0; i < TicketManager::keysNeeded; ++i) {
    // Slots 0, 1 and 2 land at -52, 0 and 52 from the middle. The row is centred for three keys;
    // another keysNeeded needs another offset.
    auto* slot = addSprite(popup.frame, "white_frame.png", popup.fromTop(200, 52.f * i - 52), {.z = 2});
    // A slot beyond the keys held gets an empty Picture, which tests false and so shows the
    // placeholder.
    const Picture photo = i < std::ssize(keys) ? social().friendPicture(keys[i]) : Picture();
    addPhoto(slot, photo ? make<Sprite>(photo) : make<Sprite>("imageprofile.png"));
  }
  const bool enough = std::ssize(keys) >= TicketManager::keysNeeded;
  TextId caption = enough ? text::unlockNow : text::askKeysNow;
  // This overrides both other captions, in the same order of precedence as askForKeys.
  if (!social().isFacebookSessionActive()) caption = text::portalConnect;
  HelperAdd::addButtonPermission(
      popup.frame, popup.fromTop(255), localisedText(caption),
      {.frame = "fb_new_blue.png", .tag = 1, .needs = {.network = true, .socialSession = true}, .socialIcon = true},
      [enough] { askForKeys(enough); });
}

void payForPortal() {
  // A price of zero skips canAfford. When the gems do not suffice, the pending item below is noted
  // and the portal stays closed.
  if (tickets().portalPrice() == 0 || canAfford(ITEM_UNLOCK_EPISODE)) return tickets().unlockPortal(PORTAL_BY_GEMS);
  BoosterManager::getSingleton()->currentItemType = ITEM_UNLOCK_EPISODE_PENDING;
}

Notice::Button okToMap(TextId caption, float down, float scale) {
  return {
      .caption = caption, .down = down, .press = &PopUpManager::buttonRestartMap, .scale = scale, .alsoOnClose = true};
}

}  // namespace

void unlockPortal(Popup& popup) {
  enlarge(popup);
  addStarPattern(popup.frame);
  addTitle(popup.frame, popup.fromTop(40), text::unlockMoreLevels, 18, {180, 0});
  addWait(popup);
  addKeys(popup);
  for (const float down : {130, 290}) addTitle(popup.frame, popup.fromTop(down), text::orElse, 18, {220, 0});
  HelperAdd::addButtonWithPrice(
      popup.frame, popup.fromTop(340), localisedText(text::unlockNow), std::to_string(tickets().portalPrice()),
      {.frame = "longGreen.png", .scale = 1.2f, .tag = 1, .outlineColour = colour::green}, payForPortal);
  popup.onClose(runs(&PopUpManager::buttonUnlockNWorld));
}

void newLevelsUnlocked(Popup& popup) {
  addTitle(popup.frame, popup.fromTop(47), text::newLevelsUnlocked, 19, {200, 0});
  addNotice(popup, {.buttons = {okToMap(text::ok, 273, 1)}});
}

void facebookUnlockNew(Popup& popup) {
  addNotice(popup, {.title = {text::unlockedHooray, 32},
                    .subtitle = {text::unlockedNewLevels, 65},
                    .mascot = {185},
                    .buttons = {okToMap(text::unlockedOk, 270, 0.9f)}});
}

}  // namespace catalogue
