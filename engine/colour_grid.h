// The colours of the board with a margin around them: tells quickly which swaps cannot make a match.
#pragma once

#include <utility>

#include "engine/glogic.h"

class colourgrid {
 public:
  explicit colourgrid(const glogic& g) {
    for (int c = 0; c < g.ncells; ++c) {
      place[c] = uint16_t((g.yof(c) + 2) * stride + g.xof(c) + 2);
      const cellrec& cell = g.crec[c];
      colour[place[c]] = cell.prop & bit::matchable ? uint8_t(cell.prop & bit::colours) : 0;
      kind[c] = cell.ic1 == '^' || first(cell.ic1) == 'n' ? bomb : oneof(second(cell.ic1), "+-|") ? marked : plain;
    }
  }

  // A swap without a line of three or a square at either cell afterwards makes no shape at all. Two special pieces
  // and colour bombs may always try.
  bool promising(int a, int b) {
    if (kind[a] == bomb || kind[b] == bomb || (kind[a] == marked && kind[b] == marked)) return true;
    uint8_t &ca = colour[place[a]], &cb = colour[place[b]];
    if (!ca && !cb) return false;
    std::swap(ca, cb);
    const bool found = matches(&ca) || matches(&cb);
    std::swap(ca, cb);
    return found;
  }

  // Some line of three or square lies on the board, walls and covers aside.
  bool hasmatch(int cells) const {
    for (int c = 0; c < cells; ++c) {
      const uint8_t* p = &colour[place[c]];
      if (*p & ((p[1] & p[2]) | (p[stride] & p[2 * stride]) | (p[1] & p[stride] & p[stride + 1]))) return true;
    }
    return false;
  }

 private:
  static constexpr int stride = 20;
  enum : uint8_t { plain, marked, bomb };

  static bool matches(const uint8_t* p) {
    const int l = p[-1], r = p[1], u = p[-stride], d = p[stride];
    const int lines = (l & r) | (l & p[-2]) | (r & p[2]) | (u & d) | (u & p[-2 * stride]) | (d & p[2 * stride]);
    const int squares =
        (l & u & p[-stride - 1]) | (r & u & p[-stride + 1]) | (l & d & p[stride - 1]) | (r & d & p[stride + 1]);
    return *p & (lines | squares);
  }

  uint16_t place[256];
  uint8_t colour[stride * stride] = {};
  uint8_t kind[256];
};
