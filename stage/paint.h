// What turns nodes into GL calls: batches, blending, stencil and clipping. For the layer's own use.
#pragma once

#include <span>

#include "stage/picture.h"
#include "stage/view.h"

namespace stage {

enum class Blend { normal, add, screen, replace, erase };

// An affine map of the plane: x' = a x + c y + tx, y' = b x + d y + ty.
struct Matrix {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  Matrix operator*(const Matrix& m) const {  // first `m`, then this
    return {a * m.a + c * m.b, b * m.a + d * m.b,        a * m.c + c * m.d,
            b * m.c + d * m.d, a * m.tx + c * m.ty + tx, b * m.tx + d * m.ty + ty};
  }
  bool invert(Matrix& into) const {  // false where a scale is 0
    const float det = a * d - b * c;
    if (det == 0) return false;
    into = {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
    return true;
  }
};

// Colour and opacity with which something is drawn: 0 to 1, not premultiplied.
struct Tint {
  float r = 1, g = 1, b = 1, a = 1;
};

struct Corner {
  Vec2 at;     // in the space of the node that draws
  float u, v;  // texture pixels from the upper left corner
  Tint tint;   // on top of the painter's
};

// Walks through the tree with the nodes. `place`, `passed` and `tint` are those of the node that draws; the tree sets
// and restores them. Quads of one texture and blending that follow one another leave in one call.
class Painter {
 public:
  Matrix place;  // from the node's space to the screen, in points
  Tint passed;   // what the nodes above pass on
  Tint tint;     // the same times the node's own colour and opacity

  void picture(const Picture& picture, Blend blend = Blend::normal, bool flipX = false, bool flipY = false);
  void quads(const std::shared_ptr<Texture>& texture, Blend blend, std::span<const Corner> corners);  // four a quad
  void fill(Size size, Blend blend = Blend::normal);  // a plain box from the node's corner
  void clip(Size size);                               // only inside the node's box, and inside earlier clips
  void unclip();
  void beginHoles(float threshold);  // what is drawn now cuts holes where its alpha is above the threshold
  void endHoles();                   // from here on nothing is drawn in the holes
  void closeHoles();
  void flush();
};

}  // namespace stage
