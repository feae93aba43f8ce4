// The calendar of the daily reward: one gift a day, a day further after each claim, and back to the first after the
// fifth or after a day that was missed. All of its state is in the key-value store.
#pragma once

#include <string>
#include <vector>

class DailyCalendar {
 public:
  struct Gift {
    int type, amount;  // an ItemType
  };
  static std::vector<Gift> plan();  // a gift for each day; never empty
  static int unlockLevel();
  static bool isUnlocked();

  static int getDailyState();  // today's day, from 1 to the length of the plan
  static void setDailyState(int day);
  static bool getIsClaimed();  // today's gift
  static void setIsClaimed(bool claimed);
  static std::string getSavedDate();  // of the last claim
  static void setSavedDate(const std::string& date);

  static bool followDate();  // true when another gift waits than before
  static void claim();
  static std::string convertTypeToString(int type);  // as analytics know it
};
