/*
 * Gives the device's time unless a test has set a moment; one atomic value holds that moment, or
 * -1 for the device.
 */
#include "state/clock.h"

#include <atomic>

namespace {

constexpr long long device = -1;
std::atomic<long long> standing = device;

}  // namespace

namespace game_clock {

long long now() {
  // Read once, so that the value compared is also the one returned.
  long long at = standing;
  return at == device ? std::time(nullptr) : at;
}

std::tm localTime() { return localTime(now()); }

std::tm localTime(std::time_t at) {
  std::tm calendar{};
  tzset();  // the player may have travelled
  localtime_r(&at, &calendar);
  return calendar;
}

void set(long long at) { standing = at; }
void pass(long long seconds) { standing += seconds; }
void useDevice() { standing = device; }

}  // namespace game_clock
