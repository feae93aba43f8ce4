// The one clock of the game: every rule that depends on time or date asks here, so that tests can set it.
#pragma once

#include <ctime>

namespace game_clock {

long long now();      // Unix seconds
std::tm localTime();  // the same moment in the calendar of the device
std::tm localTime(std::time_t at);
void set(long long at);        // for tests: stands still at this moment from now on
void pass(long long seconds);  // for tests: moves a clock that was set
void useDevice();              // the device's clock again

}  // namespace game_clock
