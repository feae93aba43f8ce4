// Store items that last for a time, and small timers of the device's clock. All of it lives in the key-value store.
#pragma once

#include <string>

#include "core/singleton.h"

class ShopManager : public Singleton<ShopManager> {
 public:
  void init();

  // Ends are texts of Unix seconds; a text with anything but digits is no end.
  bool isLocalSecondsSmallerThanSaved(const std::string& end);
  long long getRemainingSecondsFromToday(const std::string& end);  // never below 0
  std::string addXSecondsToToday(long long seconds);
  // Of a wait whose end is stored under this key. When more is left than it can last, the clock was ahead as it began
  // and has been corrected: it begins anew.
  long long getWaitSecondsLeft(const char* key, long long longest);
  std::string convertSecondsToDate(long long seconds, bool = true);  // "5 hrs"

  void unlockUnlimitedLives();
  bool isLivesUnlimited();
  long long getUnlimitedLivesSecondsLeft();
  void checkForCheating();  // an end that has passed does not come back with the clock
  int getNumberOfExtraLiveSlots();

  void lockFreeSpin();
  bool isNotFreeSpin();
  long long getFreeSpinSecondsLeft();
  long long getFreeSpinWait();  // from one to the next

  void resetInvitePopup();
  bool willShowInvitePopUp();

  void saveLastSessionSeconds();
  void resetAllShopItems();  // for developers
};
