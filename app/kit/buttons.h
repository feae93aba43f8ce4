// The factory's buttons. Each is an item in a menu of its own at the parent's origin, so the item's position counts in
// the parent and `item->parent()` is the menu. The callback may also be set later, with `setCallback`.
#pragma once

#include <string>
#include <string_view>

#include "app/kit/menu_items.h"
#include "app/kit/palette.h"
#include "economy/products.h"

// Name only what differs, in this order.
struct ButtonStyle {
  std::string frame = "green_button.png";
  float scale = 1;
  int tag = -1;                              // of the item
  stage::Rgb outlineColour = colour::brown;  // of the caption; the usual green and blue frames bring their own
  stage::Rgb colour = colour::white;         // of the caption
};

struct PermissionStyle {
  std::string frame = "green_button.png";
  float scale = 1;
  int tag = -1;
  Needs needs = {};
  bool socialIcon = false;  // left of the caption
  stage::Rgb outlineColour = colour::brown;
  stage::Rgb colour = colour::white;
};

struct VideoButtonStyle {
  float scale = 1;
  int tag = -1;
  bool keepChecking = false;  // every 10 s it shows or hides itself, as a video is ready or not
};

namespace HelperAdd {

// The caption is scaled up or down to fill the frame. Menu: z 12, with the item's tag.
CustomMenuItemSprite* addButton(stage::Node* parent, stage::Vec2 at, std::string caption, const ButtonStyle& style = {},
                                Press press = {});

// With a price in gems. Children: "butLb" (caption), "gemIcon" (tag 10) and in that "priceLbl". Both texts are white,
// in the outline colour given whatever the frame. Menu: z 10, no tag.
CustomMenuItemSprite* addButtonWithPrice(stage::Node* parent, stage::Vec2 at, std::string caption, std::string price,
                                         const ButtonStyle& style = {}, Press press = {});

// Runs its callback only when its needs are met. Menu: z 12, with the item's tag.
PermissionMenuItemSprite* addButtonPermission(stage::Node* parent, stage::Vec2 at, std::string caption,
                                              const PermissionStyle& style, Press press = {});

// Shows a video of this RewardedVideoType. NULL below progress level 18. Menu: z 12, with the item's tag.
CustomMenuItemSprite* addButtonVideo(stage::Node* parent, stage::Vec2 at, int videoType,
                                     const VideoButtonStyle& style = {});

// Shows the store's price of the product in its child 10, and is pale until that is known. Needs the network.
// The frame may be named with or without ".png"; the colours are not used. Menu: z 12, no tag.
PermissionMenuItemSprite* addButtonLoadingAsynch(stage::Node* parent, stage::Vec2 at, Product product,
                                                 const ButtonStyle& style = {}, Press press = {});

}  // namespace HelperAdd

struct ItemPlacing {
  int z = 0;  // of the menu
  int menuTag = -1;
  int tag = -1;  // of the item
  float scale = 1;
};

// A button that is only a picture.
CustomMenuItemSprite* addPictureButton(stage::Node* parent, std::string_view frame, stage::Vec2 at,
                                       const ItemPlacing& placing, Press press = {});

// Any item, as it is, into a menu of its own.
stage::Menu* addInMenu(stage::Node* parent, stage::Item* item, int z = 0, int menuTag = -1);
