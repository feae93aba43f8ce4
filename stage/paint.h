// What turns nodes into GL calls: batches, blending, holes and clipping. For the layer's own use.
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
  Tint() = default;
  Tint(float r, float g, float b, float a) : r(r), g(g), b(b), a(a) {}
  Tint(Rgba c) : r(c.r / 255.f), g(c.g / 255.f), b(c.b / 255.f), a(c.a / 255.f) {}
  Tint operator*(const Tint& t) const { return {r * t.r, g * t.g, b * t.b, a * t.a}; }
};

// A picture on the graphics card. It is put there when it is first drawn, and again after the context was lost.
struct Texture {
  Texture() = default;
  Texture(const Texture&) = delete;
  virtual ~Texture();
  bool bind();  // false when there is nothing to show
  bool onCard() const { return id && context == view::context(); }

  int w = 0, h = 0;  // pixels

 protected:
  virtual bool fill(bool fresh) = 0;  // the bound texture; `fresh`: it holds nothing yet

  unsigned id = 0;
  int context = 0;
};

// Where painting goes: the screen, or the texture of a canvas.
struct Target {
  Size points;
  int w = 0, h = 0;    // pixels
  unsigned frame = 0;  // GL's number of the frame buffer
  bool canvas = false;
  int x = 0, y = 0;  // where it begins in the frame buffer
};

struct Corner {
  Vec2 at;     // in the space of the node that draws
  float u, v;  // texture pixels from the upper left corner
};

// Walks through the tree with the nodes. `place`, `passed` and `tint` are those of the node that draws; the tree sets
// and restores them. Quads of one texture and blending that follow one another leave in one call, whichever painter
// they come from.
class Painter {
 public:
  Matrix place;  // from the node's space to the screen, in points
  Tint passed;   // what the nodes above pass on
  Tint tint;     // the same times the node's own colour and opacity

  // `part` of the untrimmed picture, stretched over `into`: points, and a negative width or height mirrors. `dark` is
  // what black becomes.
  void picture(const Picture& picture, Rect part, Rect into, Blend blend = Blend::normal, Rgb dark = {0, 0, 0});
  // Four corners a quad. The tint stands in for the painter's.
  void quads(const std::shared_ptr<Texture>& texture, std::span<const Corner> corners, Tint tint,
             Blend blend = Blend::normal, Rgb dark = {0, 0, 0});
  void fill(Size size, Blend blend = Blend::normal);  // a plain box from the node's corner
  bool sees(Rect box) const;                          // some of a box in the node's space may be on the screen

  void clip(Size size);  // only inside the node's box, and inside earlier clips
  void unclip();
  void beginHoles(float threshold);  // what is drawn now cuts holes where its alpha is above the threshold
  void endHoles();                   // from here on nothing is drawn in the holes
  void closeHoles();
  void flush();
};

// Painting goes there from now on; nothing: to nowhere. The target must stay until another one is chosen.
void paintOn(const Target* target);
bool paintsOn(const Target& target);
void wipe(Rgba colour);  // the whole target
Image readBack();        // the target's picture
void forgetPainting();   // the context goes: drops what waits and what GL knows

}  // namespace stage
