/*
 * Puts together the list of reminders to show the player later. scheduleNotifications stores
 * today's date, empties the plans and lets each schedule method add its own through plan; some of
 * them then fill a placeholder in the title. Where there is no friend or achievement to speak of,
 * scheduleGeneral steps in, and generalPlanCount sees to it that each general text is used at most
 * once per round.
 */
#include "platform/notifications.h"

#include <algorithm>
#include <cstdlib>

#include "core/text_ids.h"
#include "economy/lives.h"
#include "platform/achievements.h"
#include "platform/sync_interface.h"
#include "stage/store.h"
#include "state/clock.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int hour = 3600, day = 24 * hour;

int progress() { return SharedGameData::getSingleton()->getProgressLevel(); }

}  // namespace

bool NotificationManagerV2::init() {
  generalPlanCount = 0;
  return true;
}

void NotificationManagerV2::scheduleNotifications() {
  store::set(key::notificationYear, SharedGameData::getTimeYearNow());
  store::set(key::notificationMonth, SharedGameData::getTimeMonthNow());
  store::set(key::notificationDay, SharedGameData::getTimeDayNow());
  store::flush();
  // Must go back to 0 together with the plans; a count left at 2 or more would keep the general
  // texts out of the new round.
  generalPlanCount = 0;
  plans.clear();
  scheduleLives();
  scheduleDailyGift();
  scheduleLevelRetry();
  // 21:30 on the day after tomorrow. At 20:00 there are 14400 seconds to midnight, and 86400 +
  // 77400 more make 178200.
  scheduleBeatFriendLevel(int(getSecondsNextDayUntil(day + 21.5f * hour)));
  scheduleAchievements(int(getSecondsNextDayUntil(2 * day + 18 * hour)));
  schedulePersonal();
  scheduleGifts();
  // Called twice for the two general texts. If a fallback above has used one already, the surplus
  // call adds nothing.
  scheduleGeneral();
  scheduleGeneral();
}

void NotificationManagerV2::scheduleLives() {
  auto& lives = *LivesCounter::getSingleton();
  lives.updateStatus();
  if (lives.getRemainingLives() == 0) plan("TEXT_LIVES_NOTF", text::notifyLives, text::notifyLivesAction);
}

void NotificationManagerV2::scheduleDailyGift(int) {
  plan("TEXT_DAILY_REWARD_NOTF", text::notifyDailyReward, text::notifyDailyRewardAction);
}

void NotificationManagerV2::scheduleLevelRetry(int) {
  Plan& made = plan("TEXT_RETRY_A_LEVEL_NOTF", text::notifyHardLevel, text::notifyHardLevelAction);
  // `made` refers to the entry inside plans, so the title is finished before another plan is
  // added, which might move it.
  SharedGameData::replaceString(made.title, "<level>", std::to_string(progress()));
}

void NotificationManagerV2::scheduleBeatFriendLevel(int delay) {
  const auto names = DatabaseHelper::getSingleton()->selectFriendsNamesForLevel(progress() + 1);
  // The early return also keeps the size from being 0 in the remainder below.
  if (names.empty()) return scheduleGeneral(delay);
  srand48(game_clock::now());
  Plan& made = plan("TEXT_BEAT_A_FRIEND_LEVEL_NOTF", text::notifyFriendAhead, text::notifyFriendAheadAction);
  // lrand48 gives no negative numbers, so the remainder is a valid index.
  SharedGameData::replaceString(made.title, "<friend>", names[size_t(lrand48()) % names.size()]);
}

void NotificationManagerV2::scheduleAchievements(int delay) {
  if (GamecenterManager::getSingleton()->getAvailableAchievementsCount() < 1) return scheduleGeneral(delay);
  plan("TEXT_ACHIEVEMENTS_NOTF", text::notifyAchievements, text::notifyAchievementsAction);
}

void NotificationManagerV2::schedulePersonal(int) {
  auto& sync = *SyncInterface::getSingleton();
  // Without an active session the name is empty, and the placeholder simply vanishes from the
  // title.
  const std::string name = sync.isFacebookSessionActive() ? sync.defaultusername.get() : "";
  Plan& made = plan("TEXT_PERSONAL_NOTF", text::notifyComeBack, text::notifyComeBackAction);
  SharedGameData::replaceString(made.title, "<username>", name);
}

void NotificationManagerV2::scheduleGifts(int) {
  plan("TEXT_GIFTS_NOTF", text::notifyGiftsAwait, text::notifyGiftsAwaitAction);
}

void NotificationManagerV2::scheduleGeneral(int) {
  if (generalPlanCount == 0) plan("TEXT_GENERAL_2_NOTF", text::notifyEvilBear, text::notifyEvilBearAction);
  if (generalPlanCount == 1)
    plan("TEXT_GENERAL_3_NOTF", text::notifyGiftsStillAwait, text::notifyGiftsStillAwaitAction);
  // Raised after both checks, so one call adds one plan at most: the first call the one text, the
  // second call the other.
  ++generalPlanCount;
}

float NotificationManagerV2::getSecondsNextDayUntil(float secondsAfterMidnight) {
  const std::tm now = game_clock::localTime();
  // Seconds left until midnight plus the given ones: at 20:00, 86400 - 72000 = 14400. A result
  // below 0 counts as 0.
  return float(std::max(day - hour * now.tm_hour - 60 * now.tm_min - now.tm_sec, 0)) + secondsAfterMidnight;
}

void NotificationManagerV2::createNotification(const std::string&, int, const std::string&, int) {
  Configurations::getSingleton()->getValueFromJSON(CONF_NOTIFICATIONS);
}

// The texts are looked up now, so a plan keeps the language of this moment. The reference returned
// is for filling in the title at once.
NotificationManagerV2::Plan& NotificationManagerV2::plan(const char* id, TextId title, TextId text) {
  lastPlanId = id;
  return plans.emplace_back(Plan{id, above::localisedText(title), above::localisedText(text)});
}
