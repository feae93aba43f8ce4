/*
 * Counts the player's lives and gives missing ones back, one per half hour. No timer runs: the
 * start of the current interval is stored, and updateStatus() turns the time since then into
 * lives, so it has to run before the count or the seconds are read. The lock is recursive because
 * the methods call one another while holding it. A second stored time runs the wait after friends
 * were asked, and life gifts from the mailbox fill only what is missing.
 */
#include "economy/lives.h"

#include <algorithm>
#include <utility>

#include "core/words.h"
#include "economy/timed_items.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/clock.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int baseMaxLives = 5;
constexpr long long lifeRefillSeconds = 1800;
constexpr long long latest = 1LL << 40;  // no clock shows more

// The bounds keep later sums and differences of times from overflowing.
long long storedTime(const char* key) { return std::clamp(toLong(store::get(key, "0")), 0LL, latest); }

}  // namespace

void LivesCounter::init() {
  lives = store::get(key::lives, getFullLives());
  if (lives < 0) lives = getFullLives();
  refillStart = storedTime(key::lastRecordedTime);
  askFriendsStart = storedTime(key::lastRecordedTimeAskFriends);
  store::set(key::lastRecordedTimeAskFriends, std::to_string(askFriendsStart));
  store::flush();
  askedFriends = store::get(key::askFriendsCooldownRuns, false);
}

int LivesCounter::getFullLives() { return baseMaxLives + ShopManager::getSingleton()->getNumberOfExtraLiveSlots(); }

void LivesCounter::updateStatus() {
  std::lock_guard lock(guard);
  const int missing = getFullLives() - lives;
  if (missing <= 0) return;
  const long long now = game_clock::now(), elapsed = now - refillStart;
  // A clock that was set back gives lives rather than let the player wait.
  if (elapsed < 0 || elapsed >= missing * lifeRefillSeconds) return replenishAllLives();

  // With three lives missing and 4000 seconds gone, two lives return, the start moves to 400
  // seconds ago and 1400 seconds remain. The count cannot become full here, so the new start does
  // not overwrite the 0 of a full one.
  if (elapsed > lifeRefillSeconds) {
    replenishNumOfLives(int(elapsed / lifeRefillSeconds));
    countFrom(now - elapsed % lifeRefillSeconds);
    secondsToNextLife = int(lifeRefillSeconds - elapsed % lifeRefillSeconds);
    return;
  }
  secondsToNextLife = int(lifeRefillSeconds - elapsed);
  if (secondsToNextLife > 0) return;
  addLive();
  countFrom(now);
}

bool LivesCounter::canPlay() {
  if (ShopManager::getSingleton()->isLivesUnlimited()) return true;
  updateStatus();
  return lives > 0;
}

void LivesCounter::addLive() { replenishNumOfLives(1); }

void LivesCounter::replenishNumOfLives(int n) {
  if (n < 1) return;
  std::lock_guard lock(guard);
  const int missing = getFullLives() - lives;
  if (missing < 0) return;
  // Filling up also clears the start; a smaller refill leaves the running interval alone.
  if (n >= missing) return replenishAllLives();
  lives = lives + n;
  newLifeAdded = true;
  store::set(key::lives, lives.get());
  store::flush();
}

void LivesCounter::replenishAllLives() {
  std::lock_guard lock(guard);
  secondsToNextLife = 0;
  lives = getFullLives();
  newLifeAdded = true;
  store::set(key::lives, lives.get());
  countFrom(0);
  logf("Replenished Life - %i", lives.get());
  logf("Last Recorded Time Id%lli", refillStart);
}

void LivesCounter::deductLive() {
  if (ShopManager::getSingleton()->isLivesUnlimited()) return;
  std::lock_guard lock(guard);
  if (lives >= 1) {
    lives = lives - 1;
    store::set(key::lives, lives.get());
  }
  // Only the first loss from a full count starts an interval. Going from 4 to 3 of 5 keeps the
  // running one, or each loss would put off the next life.
  if (lives == getFullLives() - 1) {
    countFrom(game_clock::now());
  } else {
    store::flush();
  }
  logf("Lost Life - %i", lives.get());
  logf("Last Recorded Time Id - %lli", refillStart);
}

// The caller holds the guard.
void LivesCounter::countFrom(long long start) {
  refillStart = start;
  store::set(key::lastRecordedTime, std::to_string(start));
  store::flush();
}

bool LivesCounter::addedNewLife() {
  std::lock_guard lock(guard);
  return std::exchange(newLifeAdded, false);
}

void LivesCounter::startCoolDownTime() {
  std::lock_guard lock(guard);
  askedFriends = true;
  askFriendsStart = game_clock::now();
  store::set(key::askFriendsCooldownRuns, true);
  store::set(key::lastRecordedTimeAskFriends, std::to_string(askFriendsStart));
  store::flush();
}

int LivesCounter::getCoolDownTimeRemain() {
  const long long wait = Configurations::getSingleton()->intValue(CONF_ASK_FRIENDS_SECONDS);
  std::lock_guard lock(guard);
  if (!askedFriends) return 0;
  const long long left = askFriendsStart + wait - game_clock::now();
  // With a wait of 3600 and 4600 seconds left, the start lies in the future, so the wait begins
  // anew and 3600 is returned.
  if (left > wait) startCoolDownTime();  // the clock was ahead
  if (left > 0) return int(std::min(left, wait));
  askedFriends = false;
  store::set(key::askFriendsCooldownRuns, false);
  store::set(key::lastRecordedTimeAskFriends, "0");
  store::flush();
  return 0;
}

void SharedGameData::useLivesOfMailbox() {
  auto& counter = *LivesCounter::getSingleton();
  int room = counter.getFullLives() - counter.getRemainingLives();
  keepMessages([&](const Messagerequestscell& message) {
    // With two lives missing and three gifts, the third gift stays in the mailbox.
    if (!message.isLifeGift() || room < 1) return true;
    --room;
    counter.addLive();
    return false;
  });
  above::updateMailboxLabel();
}
