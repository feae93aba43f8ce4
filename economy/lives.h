// The player's lives. Missing ones come back with time, which is counted whenever somebody asks. From any thread.
#pragma once

#include <mutex>

#include "core/shared.h"
#include "core/singleton.h"

class LivesCounter : public Singleton<LivesCounter> {
 public:
  void init();

  int getFullLives();
  int getRemainingLives() { return lives; }                // as of the last updateStatus()
  int getRemainingSeconds() { return secondsToNextLife; }  // likewise, to the next life; 0 when full
  void updateStatus();
  bool canPlay();

  void addLive();
  void replenishNumOfLives(int n);
  void replenishAllLives();
  void deductLive();
  bool addedNewLife();  // since the last call

  void startCoolDownTime();  // friends were asked for lives
  int getCoolDownTimeRemain();

  Shared<int> lives = 0;

 private:
  void countFrom(long long start);  // the next life

  std::recursive_mutex guard;
  Shared<int> secondsToNextLife = 0;
  bool newLifeAdded = false;
  long long refillStart = 0;  // 0 when full
  bool askedFriends = false;
  long long askFriendsStart = 0;
};
