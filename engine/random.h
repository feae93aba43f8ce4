// The engine's own random generator: the same numbers for the same seeds on every machine.
#pragma once

#include <cstdint>

class myrand {
 public:
  static constexpr uint32_t multiplier = 1140671485, increment = 12820163;
  static constexpr uint32_t start = 0x529A411D;  // the state after seed(0)

  static constexpr uint32_t step(uint32_t x) {
    uint32_t b = (x * multiplier + increment) & 0xffffff;
    uint32_t c = b ^ (b << 21) ^ (b >> 14);
    return c ^ (c << 4);
  }

  uint32_t next() { return x = step(x); }
  uint32_t peek() const { return step(x); }
  void seed(uint32_t value) { x = step(value); }
  void addseed(uint32_t value) { x = step(step(x) + value); }

  // A number below n; 0 when n is below 1, but the draw is made all the same.
  int below(int n) {
    uint32_t drawn = next();
    return n < 1 ? 0 : int(drawn % uint32_t(n));
  }

  uint32_t x = start;
};

// One 24-bit number out of several.
template <class... Numbers>
constexpr uint32_t modit(uint32_t a, Numbers... others) {
  uint32_t s = myrand::step(a);
  ((s = myrand::step(s * myrand::multiplier + myrand::increment + uint32_t(others))), ...);
  return (s * myrand::multiplier + myrand::increment) & 0xffffff;
}
constexpr uint32_t moditx(uint32_t a) { return modit(a); }
