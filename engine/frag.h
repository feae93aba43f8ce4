// The engine's fixed-point number: 256 is one cell or one unit of engine time.
#pragma once

#include <algorithm>
#include <cstdint>

using frag = int32_t;

// Truncates toward zero; what no frag can hold becomes the nearest one that can.
inline frag tofrag(double value) {
  if (!(value == value)) return 0;
  return static_cast<frag>(std::clamp(value * 256.0, -2147483648.0, 2147483647.0));
}

inline double real(frag value) { return value / 256.0; }

struct point {
  frag x = 0, y = 0;
  point operator+(point other) const { return {x + other.x, y + other.y}; }
  point operator-(point other) const { return {x - other.x, y - other.y}; }
};

// The path of a motion: it leaves p[0] toward p[1] and reaches p[3] from p[2].
struct souvla {
  point p[4];
};
