/*
 * Makes sprites and nine-slices, gives them their placing and adds them to a parent, and scales
 * nodes to a wanted size. The adding functions end in put, which sets the fields before the node
 * joins its parent; sprites pass through putSprite first for their flips. The fitting functions
 * work out a factor from the node's size and store it as the scale.
 */
#include "app/kit/sprites.h"

#include "state/shared_game_data.h"

using namespace stage;

namespace {

template <class T>
T* put(Node* parent, T* node, Vec2 at, const Placing& placing) {
  node->position = at;
  node->name = placing.name;
  node->anchor = placing.anchor;
  node->scale = placing.scale;
  node->rotation = placing.rotation;
  // Keep the value within 0 to 255: the cast wraps, so 256 would become 0.
  node->opacity = uint8_t(placing.opacity);
  node->colour = placing.colour;
  node->visible = placing.visible;
  node->passOpacity = placing.passOpacity;
  return parent->add(node, placing.z, placing.tag);
}

Sprite* putSprite(Node* parent, Sprite* sprite, Vec2 at, const Placing& placing) {
  sprite->flipX = placing.flipX;
  sprite->flipY = placing.flipY;
  return put(parent, sprite, at, placing);
}

// A length of 0 gives 1 instead of a division by zero; 100 wanted of 50 gives 2.
float ratio(float wanted, float length) { return length > 0 ? wanted / length : 1; }

float scaled(Node* node, float scale) {
  node->scale = scale;
  return scale;
}

}  // namespace

Sprite* addSprite(Node* parent, std::string_view frame, Vec2 at, const Placing& placing) {
  return putSprite(parent, make<Sprite>(frame), at, placing);
}

Sprite* addSprite(Node* parent, Picture picture, Vec2 at, const Placing& placing) {
  return putSprite(parent, make<Sprite>(std::move(picture)), at, placing);
}

Sprite* addCentred(Node* parent, std::string_view frame, const Placing& placing) {
  return addSprite(parent, frame, parent->centre(), placing);
}

NineSlice* addNineSlice(Node* parent, std::string_view frame, Size size, Vec2 at, const Placing& placing) {
  return put(parent, make<NineSlice>(frame, size), at, placing);
}

Size frameSize(std::string_view frame) {
  const Picture picture = Picture::named(frame);
  if (!picture) tellMissing(frame);
  return picture.size();
}

// The new scale replaces the old one and is not multiplied with it, so a second call with the same
// width changes nothing.
float fitWidth(Node* node, float width) { return scaled(node, ratio(width, node->size.w)); }
float fitHeight(Node* node, float height) { return scaled(node, ratio(height, node->size.h)); }

float fitInside(Node* node, Size box, Size margin) {
  return scaled(node, SharedGameData::scaleToFit(node->size, box, margin));
}

Scale stretchTo(Node* node, Size size) {
  return node->scale = {ratio(size.w, node->size.w), ratio(size.h, node->size.h)};
}

float shrinkToWidth(Node* node, float width) {
  return scaled(node, SharedGameData::scaleWithLineToFit(node->size.w, width));
}
