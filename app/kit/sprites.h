// Putting pictures on the screen in one call. A frame that does not exist gives an empty sprite and a line in the log,
// never null.
#pragma once

#include <string>
#include <string_view>

#include "stage/sprite.h"

// How a node sits in its parent. Name only what differs, in this order.
struct Placing {
  int z = 0;
  int tag = -1;
  std::string name = {};
  stage::Vec2 anchor = {0.5f, 0.5f};
  stage::Scale scale = 1.0f;
  float rotation = 0;
  int opacity = 255;
  stage::Rgb colour = {};
  bool flipX = false, flipY = false;  // sprites only
  bool visible = true;
  bool passOpacity = false;  // its opacity cascades to its children
};

stage::Sprite* addSprite(stage::Node* parent, std::string_view frame, stage::Vec2 at, const Placing& placing = {});
stage::Sprite* addSprite(stage::Node* parent, stage::Picture picture, stage::Vec2 at, const Placing& placing = {});
stage::Sprite* addCentred(stage::Node* parent, std::string_view frame, const Placing& placing = {});
stage::NineSlice* addNineSlice(stage::Node* parent, std::string_view frame, stage::Size size, stage::Vec2 at,
                               const Placing& placing = {});

stage::Size frameSize(std::string_view frame);

// Each sets the node's scale, up or down, and returns it. A node without a size gets 1.
float fitWidth(stage::Node* node, float width);
float fitHeight(stage::Node* node, float height);
float fitInside(stage::Node* node, stage::Size box, stage::Size margin = {});  // by SharedGameData::scaleToFit
stage::Scale stretchTo(stage::Node* node, stage::Size size);                   // each axis by itself
float shrinkToWidth(stage::Node* node, float width);                           // never above 1
