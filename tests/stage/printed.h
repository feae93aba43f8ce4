// How a failing test prints the layer's values.
#pragma once

#include <ostream>

#include "stage/base.h"

namespace stage {

inline void PrintTo(Vec2 v, std::ostream* out) { *out << v.x << ", " << v.y; }
inline void PrintTo(Size s, std::ostream* out) { *out << s.w << " x " << s.h; }
inline void PrintTo(Rgba c, std::ostream* out) {
  *out << int(c.r) << ' ' << int(c.g) << ' ' << int(c.b) << ' ' << int(c.a);
}

}  // namespace stage
