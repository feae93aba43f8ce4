/*
 * Keeps timers as end times in the key-value store, written as text, and works out what is left by
 * comparing them with the game clock. Starting a timer stores now plus a span; asking subtracts
 * now and stops at 0. Waits for the free spin and the invitation also pass through
 * getWaitSecondsLeft, which shortens an end that lies too far ahead, so asking can write to the
 * store.
 */
#include "economy/timed_items.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/words.h"
#include "economy/lives.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/clock.h"
#include "state/configurations.h"
#include "state/first_run.h"
#include "state/keys.h"

using namespace stage;

namespace {

constexpr long long minute = 60, hour = 60 * minute, day = 24 * hour;
constexpr double longestSpan = 1e12;  // whatever a remote document asks for
constexpr int mostSlots = 1000;

// An empty text, a sign or a letter gives 0, an end long past, so a damaged entry counts as run
// out.
long long endOf(const std::string& text) {
  const bool digits =
      !text.empty() && std::all_of(text.begin(), text.end(), [](char c) { return c >= '0' && c <= '9'; });
  return digits ? toLong(text) : 0;
}

// NaN is caught first because clamp would let it through, and converting it or a huge value to an
// integer is undefined. Fractions are cut: 2.9 becomes 2.
long long wholeSeconds(double seconds) {
  return std::isnan(seconds) ? 0 : (long long)(std::clamp(seconds, -longestSpan, longestSpan));
}

}  // namespace

void ShopManager::init() {
  // Without a stored end the wait would count as over and the invitation would be due at once.
  if (isFirstRun()) resetInvitePopup();
}

bool ShopManager::isLocalSecondsSmallerThanSaved(const std::string& end) { return game_clock::now() < endOf(end); }

long long ShopManager::getRemainingSecondsFromToday(const std::string& end) {
  return std::max(0LL, endOf(end) - game_clock::now());
}

std::string ShopManager::addXSecondsToToday(long long seconds) { return std::to_string(game_clock::now() + seconds); }

long long ShopManager::getWaitSecondsLeft(const char* key, long long longest) {
  const long long left = getRemainingSecondsFromToday(store::get(key, "0"));
  // With a wait of 86400 and an end 90000 ahead, the end is moved to now + 86400 and 86400 is
  // returned. Shortening the setting during a wait has the same effect.
  longest = std::max(0LL, longest);
  if (left <= longest) return left;
  store::set(key, addXSecondsToToday(longest));
  store::flush();
  return longest;
}

std::string ShopManager::convertSecondsToDate(long long seconds, bool) {
  // The comparisons are strict and the count is rounded up: 3600 seconds are 60 minutes, 3601 are
  // 2 hours, 86400 are 24 hours. Hours and days therefore start at 2 and need no singular.
  const long long unit = seconds > day ? day : seconds > hour ? hour : minute;
  const auto n = (long long)(std::ceil(float(seconds) / float(unit)));
  if (unit == day) logf("time1:%lld", n);
  if (unit == hour) logf("time2:%lld", n);
  const TextId word = unit == day ? text::days : unit == hour ? text::hrs : n > 1 ? text::mins : text::min;
  return std::to_string(n) + " " + above::localisedText(word);
}

void ShopManager::unlockUnlimitedLives() {
  LivesCounter::getSingleton()->replenishAllLives();
  const double seconds = Configurations::getSingleton()->realValue(CONF_UNLIMITED_LIVES_SECONDS);
  // Overwrites the old end; time still left is not added.
  store::set(key::livesUnDate, addXSecondsToToday(wholeSeconds(seconds)));
  store::flush();
}

bool ShopManager::isLivesUnlimited() { return isLocalSecondsSmallerThanSaved(store::get(key::livesUnDate, "0")); }

long long ShopManager::getUnlimitedLivesSecondsLeft() {
  return getRemainingSecondsFromToday(store::get(key::livesUnDate, "0"));
}

void ShopManager::checkForCheating() {
  if (!isLivesUnlimited()) store::set(key::livesUnDate, "0");
  store::flush();
}

int ShopManager::getNumberOfExtraLiveSlots() { return std::clamp(store::get(key::extraLives, 0), 0, mostSlots); }

void ShopManager::lockFreeSpin() {
  store::set(key::freeSpinUnDate, addXSecondsToToday(getFreeSpinWait()));
  store::flush();
}

bool ShopManager::isNotFreeSpin() { return getFreeSpinSecondsLeft() > 0; }

long long ShopManager::getFreeSpinSecondsLeft() {
  return getWaitSecondsLeft(key::freeSpinUnDate, getFreeSpinWait());
}

long long ShopManager::getFreeSpinWait() {
  const double days = Configurations::getSingleton()->realValue(CONF_SPIN_DAYS);
  // Half a day gives 43200.
  return wholeSeconds(float(days) * float(day));
}

void ShopManager::resetInvitePopup() {
  store::set(key::mapInvitePopUp, addXSecondsToToday(Configurations::getSingleton()->intValue(CONF_INVITE_SECONDS)));
  store::flush();
}

bool ShopManager::willShowInvitePopUp() {
  // A missing entry reads as "0", so it counts as a finished wait.
  return getWaitSecondsLeft(key::mapInvitePopUp, Configurations::getSingleton()->intValue(CONF_INVITE_SECONDS)) == 0;
}

void ShopManager::saveLastSessionSeconds() {
  const std::string now = addXSecondsToToday(0);
  store::set(key::lastSessionSeconds, now);
  store::flush();
  logf("Seconds Saved %s", now.c_str());
}

void ShopManager::resetAllShopItems() {
  auto& counter = *LivesCounter::getSingleton();
  counter.replenishAllLives();
  store::set(key::livesUnDate, "0");
  store::set(key::extraLives, 0);
  counter.lives = counter.getFullLives();
  store::set(key::lives, counter.lives.get());
  store::set(key::extraMovesUnTries, 0);
  store::set(key::allRanksUnDate, "0");
  for (int i = 0; i < 5; ++i) store::set(key::numbered(key::allRanksUnDate, i), "0");
  store::flush();
}
