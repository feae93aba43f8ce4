/*
 * Draws pictures, bars and plain colours as nodes by giving the painter rectangles in the node's
 * own space. Where a constructor takes a frame name, framed() looks it up, reports a missing one
 * and lets the empty picture through. Cutout overrides draw() rather than paint(), since its holes
 * must be in place before its children are drawn.
 */
#include "stage/sprite.h"

#include <algorithm>

#include "stage/tree.h"
#include "stage/view.h"

namespace stage {
namespace {

Picture framed(std::string_view frame) {
  Picture picture = Picture::named(frame);
  if (!picture) tellMissing(frame);
  return picture;
}

}  // namespace

Sprite::Sprite() { anchor = {0.5f, 0.5f}; }
Sprite::Sprite(std::string_view frame) : Sprite(framed(frame)) {}
Sprite::Sprite(Picture picture) : Sprite() { setPicture(std::move(picture)); }

bool Sprite::setPicture(std::string_view frame) {
  Picture picture = framed(frame);
  if (!picture) return false;
  setPicture(std::move(picture));
  return true;
}

void Sprite::setPicture(Picture picture) {
  image = std::move(picture);
  size = image.size();
}

void Sprite::paint(Painter& painter) {
  const Size s = image.size();
  // A flip begins at the far edge and runs back: a picture 100 wide drawn with flipX starts at 100
  // with width -100 and so fills the same box.
  const Rect into{{flipX ? s.w : 0, flipY ? s.h : 0}, {flipX ? -s.w : s.w, flipY ? -s.h : s.h}};
  painter.picture(image, {{}, s}, into, blend);
}

NineSlice::NineSlice(std::string_view frame, Size size) : NineSlice(framed(frame), size) {}

NineSlice::NineSlice(Picture picture, Size size) : picture(std::move(picture)) {
  anchor = {0.5f, 0.5f};
  this->size = size == Size{} ? this->picture.size() : size;
}

void NineSlice::paint(Painter& painter) {
  // Where the three parts begin and end, in the picture and in the box.
  struct Cuts {
    float from[4], to[4];
    Cuts(float picture, float box) {
      // A border takes at most half the box: a picture 90 wide is cut at 30 and 60, and in a box
      // of 40 the borders get 20 each, leaving nothing for the middle.
      const float third = picture / 3, border = std::min(third, box / 2);
      const float in[] = {0, third, picture - third, picture}, out[] = {0, border, box - border, box};
      std::copy_n(in, 4, from);
      std::copy_n(out, 4, to);
    }
  };
  const Cuts x(picture.size().w, size.w), y(picture.size().h, size.h);
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const auto part = [&](const float* across, const float* up) {
        return Rect{{across[column], up[row]}, {across[column + 1] - across[column], up[row + 1] - up[row]}};
      };
      painter.picture(picture, part(x.from, y.from), part(x.to, y.to));
    }
}

Bar::Bar(std::string_view frame) : Bar(framed(frame)) {}

Bar::Bar(Picture fill) : fill(std::move(fill)) {
  anchor = {0.5f, 0.5f};
  size = this->fill.size();
}

void Bar::paint(Painter& painter) {
  // Source and target are the same rectangle, so the picture is cut, not squeezed.
  const Rect left{{}, {fill.size().w * std::clamp(percent, 0.f, 100.f) / 100, fill.size().h}};
  painter.picture(fill, left, left);
}

Layer::Layer() {
  anchor = {0.5f, 0.5f};
  size = view::size();
}

Vec2 Layer::corner() const { return position; }

ColourLayer::ColourLayer(Rgba colour) : ColourLayer(colour, view::size()) {}

ColourLayer::ColourLayer(Rgba colour, Size size) {
  this->colour = {colour.r, colour.g, colour.b};
  this->size = size;
  opacity = colour.a;
}

void ColourLayer::paint(Painter& painter) { painter.fill(size); }

Cutout::Cutout(Node* holes, float threshold) : holes(holes), threshold(threshold) {}

void Cutout::draw(Painter& painter) {
  if (!visible) return;
  Painter hole;
  hole.place = painter.place * matrix();
  // Holes that are shown elsewhere in the tree are cut where they are seen.
  Matrix fromWorld;
  // Holes with a parent lie in that parent's space: the way goes from there to the world and back
  // into the space of this node's parent, where painter.place starts. Without a parent, or if the
  // matrix cannot be inverted, they lie in the cutout's own space.
  if (holes && holes->parent() && Tree::toWorld(parent()).invert(fromWorld))
    hole.place = painter.place * fromWorld * Tree::toWorld(holes->parent());
  painter.beginHoles(threshold);
  if (holes) holes->draw(hole);
  painter.endHoles();
  Node::draw(painter);
  painter.closeHoles();
}

}  // namespace stage
