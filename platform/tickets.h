// The portals of the map, before levels 31, 61, 91 and so on: the lock, the wait, and the keys of friends, called
// tickets. All but `unlockPortal` may be called from any thread.
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"
#include "state/above.h"

enum PortalWay { PORTAL_BY_GEMS = 1, PORTAL_BY_WAITING = 2, PORTAL_BY_TICKETS = 3, PORTAL_SILENTLY = 4 };

class TicketManager : public Singleton<TicketManager>, public PortalData {
 public:
  static constexpr int episodeLevels = 30;  // from one portal to the next
  static constexpr int keysNeeded = 3;

  bool init();

  bool isTicketMode();  // the player stands before a closed portal
  int getNextPortalLevel();
  void updatePortalProgress();  // away from a portal, closes the next one
  int portalPrice();            // in gems; 0 once the wait is over or all keys are there
  void unlockPortal(int how);   // a PortalWay; who pays compares the price with the gems first

  void startPortalTimer();
  long long getPortalSecondsLeft();  // never below 0
  bool isPortalUnlocking();
  void resetPortalTimer();

  void checkTickets(const std::string& friendId);  // keeps this friend's key: three at most, and one of each friend
  std::vector<std::string> getTickets();           // the file names of the senders' pictures
  bool isTicketExists(const std::string& friendId);
  void addTicket(const std::string& friendId, int slot);
  std::string concatNamePNG(const std::string& name);
  void deleteTickets();

  Shared<bool> isUnlockedWorldPop = false;  // friends' keys have opened the portal

 private:
  std::mutex slots;  // over the search for a free one and its taking
};
