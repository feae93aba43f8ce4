/*
 * Decides whether the player stands before a closed portal and what opening it costs, from the
 * progress level and a few entries in the key-value store: the lock, the end of the wait and three
 * slots for keys. The wait and the keys each bring the price to 0, and `unlockPortal` settles the
 * price, opens the lock and empties the slots. Since one lock entry serves all portals,
 * `updatePortalProgress` has to close it again once the player has moved past one.
 */
#include "platform/tickets.h"

#include <algorithm>

#include "economy/inventory.h"
#include "economy/popup_id.h"
#include "economy/timed_items.h"
#include "platform/above.h"
#include "platform/sync_interface.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int firstPortal = TicketManager::episodeLevels + 1;
constexpr const char* none = "0";  // in a slot, and for the end of the wait

int progress() { return SharedGameData::getSingleton()->getProgressLevel(); }

// A slot never written and one holding "0" both read as empty.
std::string ticketIn(int slot) {
  std::string ticket = store::get(key::numbered(key::Ticket, slot), "");
  return ticket == none ? "" : ticket;
}

long long wholeWait() {
  constexpr double century = 3.2e9;
  const double seconds = Configurations::getSingleton()->realValue(CONF_PORTAL_SECONDS);
  // The cap comes before the cast, because converting a double too large for the integer is
  // undefined. Zero, negative and NaN settings all give no wait, as none of them is greater than
  // 0.
  return static_cast<long long>(seconds > 0 ? std::min(seconds, century) : 0);
}

void payForPortal() {
  const int price = TicketManager::getSingleton()->portalPrice();
  if (price > 0) BoosterManager::getSingleton()->addRemoveItem(ITEM_GEMS, -price, "unlock_episode");
}

}  // namespace

bool TicketManager::init() {
  // Later starts must skip this, or an opened portal would close and the collected keys would
  // vanish.
  if (isFirstRun()) {
    store::set(key::isPortalLocked, true);
    deleteTickets();
  }
  return true;
}

bool TicketManager::isTicketMode() {
  const int level = progress();
  // Levels 31 and 61 leave 1 when divided by 30. Level 1 does too, but lies below `firstPortal`.
  const bool atPortal = level >= firstPortal && level <= SharedGameData::mainLevels && level % episodeLevels == 1;
  return atPortal && store::get(key::isPortalLocked, false);
}

int TicketManager::getNextPortalLevel() {
  const int level = progress();
  // Level 45 gives 44 / 30 * 30 + 31 = 61, and level 30 gives 31. At 31 a closed portal is itself
  // the next one; once open, the sum gives 61. Levels below 1 count as 1.
  return isTicketMode() ? level : (std::max(level, 1) - 1) / episodeLevels * episodeLevels + firstPortal;
}

void TicketManager::updatePortalProgress() {
  // At a portal level the lock stays as it is; closing it here would shut a portal that was just
  // opened.
  if (progress() % episodeLevels == 1) return log("updatePortalProgress:true");
  store::set(key::isPortalLocked, true);
  store::flush();
}

int TicketManager::portalPrice() {
  // Either a finished wait or three keys is enough.
  const bool free = !isPortalUnlocking() || int(getTickets().size()) >= keysNeeded;
  return free ? 0 : BoosterManager::getSingleton()->priceOfBooster(ITEM_UNLOCK_EPISODE);
}

void TicketManager::unlockPortal(int how) {
  if (!isTicketMode()) return;
  {
    store::Together openAndPaid;
    // Payment comes first because the price depends on the wait: after `resetPortalTimer` the wait
    // counts as over and the price would be 0. The braces end `openAndPaid` before the upload and
    // the popups.
    if (how == PORTAL_BY_GEMS) payForPortal();
    resetPortalTimer();
    store::set(key::isPortalLocked, false);
  }
  auto& sync = *SyncInterface::getSingleton();
  // `PORTAL_SILENTLY` skips the upload, the popup and the clearing of the cloud's tickets, yet
  // still opens the lock and empties the slots.
  if (how == PORTAL_BY_GEMS || how == PORTAL_BY_WAITING || how == PORTAL_BY_TICKETS) {
    if (how == PORTAL_BY_WAITING) sync.updateUserDataParse();
    above::removeAllAndPopCallback(FACEBOOK_UNLOCK_NEW);
    if (how != PORTAL_BY_WAITING) sync.updateUserDataParse();
    sync.ticketsystem = std::vector<std::string>();
  }
  deleteTickets();
}

void TicketManager::startPortalTimer() {
  // Counts the whole wait from now, so a second call starts it over.
  store::set(key::portalUnDate, ShopManager::getSingleton()->addXSecondsToToday(wholeWait()));
  store::flush();
}

long long TicketManager::getPortalSecondsLeft() {
  return ShopManager::getSingleton()->getWaitSecondsLeft(key::portalUnDate, wholeWait());
}

bool TicketManager::isPortalUnlocking() { return getPortalSecondsLeft() > 0; }

void TicketManager::resetPortalTimer() {
  store::set(key::portalUnDate, none);
  store::flush();
}

void TicketManager::checkTickets(const std::string& friendId) {
  if (friendId.empty()) return log("A key without a sender is ignored");
  // Held from the search to the write, so that two threads cannot pick the same free slot or both
  // add one friend. The methods called below do not take it, and must not, as a `std::mutex`
  // cannot be locked twice by one thread.
  std::lock_guard lock(slots);
  if (isTicketExists(friendId)) return;
  // The first free slot wins. With all three taken the loop runs out and the key is dropped.
  for (int slot = 1; slot <= keysNeeded; ++slot) {
    if (ticketIn(slot).empty()) return addTicket(friendId, slot);
  }
}

std::vector<std::string> TicketManager::getTickets() {
  std::vector<std::string> tickets;
  for (int slot = 1; slot <= keysNeeded; ++slot) {
    if (std::string ticket = ticketIn(slot); !ticket.empty()) tickets.push_back(ticket);
  }
  return tickets;
}

bool TicketManager::isTicketExists(const std::string& friendId) {
  // Slots hold names with ".png", so the id needs the same ending before it can match.
  return std::ranges::count(getTickets(), concatNamePNG(friendId)) > 0;
}

void TicketManager::addTicket(const std::string& friendId, int slot) {
  store::set(key::numbered(key::Ticket, slot), concatNamePNG(friendId));
  store::flush();
}

std::string TicketManager::concatNamePNG(const std::string& name) {
  // An ending already there is kept, so applying this twice changes nothing.
  return name.find(".png") == name.npos ? name + ".png" : name;
}

void TicketManager::deleteTickets() {
  // Writes the empty mark instead of removing the entries; `ticketIn` reads both alike.
  for (int slot = 1; slot <= keysNeeded; ++slot) store::set(key::numbered(key::Ticket, slot), none);
  store::flush();
}
