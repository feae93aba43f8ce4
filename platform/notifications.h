// Plans the reminders that would call the player back, whenever the game goes to the background. This platform delivers
// none of them: what lasts is the date of the planning, which the Java side reads.
#pragma once

#include <string>
#include <vector>

#include "core/singleton.h"
#include "core/text_ids.h"

class NotificationManagerV2 : public Singleton<NotificationManagerV2> {
 public:
  struct Plan {
    std::string id, title, text;
  };

  bool init();

  void scheduleNotifications();
  void registerForNotifications() {}

  // The planners. Their delays, in seconds, are for a platform that delivers.
  void scheduleLives();
  void scheduleDailyGift(int delay = 0);
  void scheduleLevelRetry(int delay = 0);
  void scheduleBeatFriendLevel(int delay = 0);
  void scheduleAchievements(int delay = 0);
  void schedulePersonal(int delay = 0);
  void scheduleGifts(int delay = 0);
  void scheduleGeneral(int delay = 0);

  float getSecondsNextDayUntil(float secondsAfterMidnight);
  void createNotification(const std::string&, int, const std::string&, int);

  int generalPlanCount = 0;  // in this pass
  std::vector<Plan> plans;   // of this pass
  std::string lastPlanId;

 private:
  Plan& plan(const char* id, TextId title, TextId text);
};
