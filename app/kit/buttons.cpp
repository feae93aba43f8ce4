/*
 * Builds menu items that serve as buttons, each in a menu of its own. The builders all end in
 * addItem, which places the item and wraps it; captions, icons and prices then become children of
 * the item, fitted to the size of its picture. Two kinds run a repeating action on themselves: the
 * video button can hide while it has nothing to show, and the store button keeps asking for its
 * price.
 */
#include "app/kit/buttons.h"

#include <algorithm>
#include <initializer_list>

#include "app/kit/labels.h"
#include "app/kit/sprites.h"
#include "app/texts/texts.h"
#include "economy/purchases.h"
#include "economy/videos.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;
using HelperAdd::addTextTitles;

namespace {

constexpr int menuOrder = 12;
constexpr int captionOrder = 462;
constexpr int firstLevelWithVideos = 18;

// The position, scale and tag belong to the item, while z and menuTag go to the menu around it.
// The template lets each builder get its own item type back.
template <class Kind>
Kind* addItem(Node* parent, Kind* item, Vec2 at, const ItemPlacing& placing) {
  item->position = at;
  item->tag = placing.tag;
  item->scale = placing.scale;
  addInMenu(parent, item, placing.z, placing.menuTag);
  return item;
}

// Menu and item carry the same tag, so one number finds first the menu and then the item in it.
ItemPlacing inTaggedMenu(int tag, float scale) { return {.z = menuOrder, .menuTag = tag, .tag = tag, .scale = scale}; }

// The two green frames decide before anything else. Which frames count as blue differs between the
// kinds of button, so the caller lists them; only for the rest does the style's own colour apply.
Rgb outlineOn(std::string_view frame, std::initializer_list<std::string_view> blueFrames, Rgb otherwise) {
  if (frame == "green_button.png" || frame == "longGreen.png") return colour::green;
  return std::ranges::count(blueFrames, frame) > 0 ? colour::blue : otherwise;
}

void addSocialIcon(Item* item, Label* caption, std::string_view frame) {
  addSprite(item, "fbicon.png", item->size.at(0.2f, 0.5f), {.z = 10});
  caption->position.x += 11;
  // The icon takes room on the left, so the caption moves right and may fill only 0.45 or 0.6 of
  // the width: 90 or 120 points on a picture 200 wide.
  const float scale = shrinkToWidth(caption, (frame == "fb_new_blue.png" ? 0.45f : 0.6f) * item->size.w);

  // Corrections for single captions, added to what the fitting gave. The share caption ends up 11
  // - 7 = 4 points right of the centre, at 0.1 above its fitted scale.
  struct Tuning {
    TextId caption;
    float larger, further;
  };
  constexpr Tuning tunings[] = {{text::giveFriendsAccess, -0.05f, 0},
                                {text::portalConnect, 0.1f, 0},
                                {text::unlockNow, -0.1f, 0},
                                {text::share, 0.1f, -7}};
  for (const Tuning& tuning : tunings) {
    // Compares with the localised text, so a correction holds in whatever language the caption was
    // made. The first match ends the search.
    if (caption->text() != localisedText(tuning.caption)) continue;
    caption->scale = scale + tuning.larger;
    caption->position.x += tuning.further;
    return;
  }
}

void addVideoPromise(Item* item, int videoType) {
  const auto addWord = [item](TextId word, Vec2 at, float size, float width) {
    addTextTitles(item, at, localisedText(word),
                  {.size = size, .outline = 1, .outlineColour = colour::black, .z = 2, .shrinkTo = {width, 0}});
  };
  // Other video types get no words or picture, and the button stays as its frame shows it.
  if (videoType == REWARDED_MOVES) {
    addWord(text::free, {34, 33}, 12, 54);
    addWord(text::movesExclaimed, {34, 20}, 12, 54);
  } else if (videoType == REWARDED_LIVES || videoType == REWARDED_GEMS) {
    addSprite(item, videoType == REWARDED_LIVES ? "cheart.png" : "gemouli.png", {}, {.anchor = {}, .rotation = -5});
    addWord(text::freeExclaimed, {50, 20}, 12, 80);
  }
}

void showOnlyWhileVideoIsReady(Item* item, int videoType) {
  stage::log("checkVisibility");
  const auto check = [item, videoType] {
    item->visible = VideoManager::getSingleton()->canShowRewardedVideo(videoType);
    stage::log(item->visible ? "checkVisibility1" : "checkVisibility2");
  };
  // Checks first and then waits ten seconds, over and over, as a video may become ready or be used
  // up later. The hidden item has to go on running its actions, or it would not show again.
  item->run(forever(check, delay(10)));
}

constexpr int priceTag = 10;

void showStorePrice(Item* item, Product product) {
  auto* label = item->child<Label>(priceTag);
  // Without the tagged label nothing changes, not even the opacity.
  if (!label) return;
  label->setText(inAppManager::getSingleton()->priceText(product));
  // Fitted again after each change of text, since a price can be longer than the one before it.
  fitWidth(label, 0.6f * item->size.w);
  // Dimmed until the price is known, the state in which a tap does not reach the purchase.
  item->opacity = inAppManager::getSingleton()->hasPrice(product) ? 255 : 100;
}

}  // namespace

CustomMenuItemSprite* HelperAdd::addButton(Node* parent, Vec2 at, std::string caption, const ButtonStyle& style,
                                           Press press) {
  auto* item = addPictureButton(parent, style.frame, at, inTaggedMenu(style.tag, style.scale), std::move(press));
  const Rgb outline =
      outlineOn(style.frame, {"blue_big.png", "blue_button.png", "fbmainbutton.png"}, style.outlineColour);
  Label* label =
      addTextTitles(item, item->centre(), std::move(caption),
                    {.size = 28, .outline = 2, .outlineColour = outline, .colour = style.colour, .z = captionOrder});
  // The caption may take 0.8 of the width and 0.9 of the height: 160 by 54 points on a picture of
  // 200 by 60.
  fitInside(label, {0.8f * item->size.w, 0.9f * item->size.h}, {10, 10});
  return item;
}

CustomMenuItemSprite* HelperAdd::addButtonWithPrice(Node* parent, Vec2 at, std::string caption, std::string price,
                                                    const ButtonStyle& style, Press press) {
  auto* item = addPictureButton(parent, style.frame, at, {.z = 10, .tag = style.tag, .scale = style.scale},
                                paid(std::move(press)));

  Sprite* gem =
      addSprite(item, "gemIc.png", item->size.at(0.97f, 0.65f),
                {.z = 10, .tag = 10, .name = "gemIcon", .anchor = {0.55f, 0.48f}, .scale = 0.45f, .rotation = 10});
  // The price is a child of the gem and so shares its tilt and scale: size 28 at 0.45 appears as
  // 12.6. For the same reason it is fitted to the gem's own size, not to the button's.
  Label* priceLabel =
      addTextTitles(gem, gem->size.at(0.5f, 0.48f), std::move(price),
                    {.size = 28, .outline = 1, .outlineColour = style.outlineColour, .z = 1, .name = "priceLbl"});
  fitInside(priceLabel, gem->size * 0.8f, {10, 10});

  // Moved 5 points left, away from the gem at the right edge.
  Label* label =
      addTextTitles(item, item->centre() - Vec2{5, 0}, std::move(caption),
                    {.size = 24, .outline = 1, .outlineColour = style.outlineColour, .z = 1, .name = "butLb"});
  fitInside(label, item->size * 0.75f, {10, 10});
  return item;
}

PermissionMenuItemSprite* HelperAdd::addButtonPermission(Node* parent, Vec2 at, std::string caption,
                                                         const PermissionStyle& style, Press press) {
  auto* item = addItem(parent, PermissionMenuItemSprite::create(style.frame, std::move(press), style.needs), at,
                       inTaggedMenu(style.tag, style.scale));
  const Rgb outline = outlineOn(
      style.frame, {"blue_big.png", "fb_new_blue.png", "fbmainbutton.png", "connect_button.png"}, style.outlineColour);
  Label* label =
      addTextTitles(item, item->centre(), std::move(caption),
                    {.size = 15, .outline = 1, .outlineColour = outline, .colour = style.colour, .z = captionOrder});
  shrinkToWidth(label, 0.8f * item->size.w);
  // This comes after the general fitting, because the icon needs a narrower caption and its
  // corrections start from the scale found then.
  if (style.socialIcon) addSocialIcon(item, label, style.frame);
  return item;
}

CustomMenuItemSprite* HelperAdd::addButtonVideo(Node* parent, Vec2 at, int videoType, const VideoButtonStyle& style) {
  // Null below level 18, so callers have to check the result before they use it.
  if (SharedGameData::getSingleton()->getProgressLevel() < firstLevelWithVideos) return nullptr;
  auto* item =
      addPictureButton(parent, "videoButton.png", at, inTaggedMenu(style.tag, style.scale), [videoType](Item* button) {
        ignoreSecondTap(button);
        auto* videos = VideoManager::getSingleton();
        // Asked again at the tap: the last check may be ten seconds old, and without keepChecking
        // there was none.
        if (videos->canShowRewardedVideo(videoType)) videos->showRewardedVideo(videoType);
      });
  addVideoPromise(item, videoType);
  if (style.keepChecking) showOnlyWhileVideoIsReady(item, videoType);
  return item;
}

PermissionMenuItemSprite* HelperAdd::addButtonLoadingAsynch(Node* parent, Vec2 at, Product product,
                                                            const ButtonStyle& style, Press press) {
  // The frame may be named with or without its ending: "gold" and "gold.png" both give "gold.png".
  const std::string frame = style.frame.ends_with(".png") ? style.frame : style.frame + ".png";
  // A tap before the price is known still tells of a missing network.
  Press buy = [product, press = paid(std::move(press))](Item* button) {
    if (inAppManager::getSingleton()->hasPrice(product)) press(button);
  };
  auto* item = addItem(parent, PermissionMenuItemSprite::create(frame, std::move(buy), {.network = true}), at,
                       {.z = menuOrder, .tag = style.tag, .scale = style.scale});
  // Empty at first, but it has to exist before showStorePrice looks for it by its tag.
  addTextTitles(item, item->centre(), "",
                {.size = 22, .outline = 1, .outlineColour = colour::black, .z = 10, .tag = priceTag});
  // Sets the text and the dimming at once, before the action below takes its first step.
  showStorePrice(item, product);
  const auto refresh = [item, product] {
    // Goes on every second even when the price is known, so a price that arrives late or changes
    // still reaches the label.
    inAppManager::getSingleton()->requestProducts();
    showStorePrice(item, product);
  };
  item->run(forever(refresh, delay(1)));
  return item;
}

CustomMenuItemSprite* addPictureButton(Node* parent, std::string_view frame, Vec2 at, const ItemPlacing& placing,
                                       Press press) {
  return addItem(parent, CustomMenuItemSprite::create(frame, std::move(press)), at, placing);
}

// Returns the new menu, not the item. With one item to a menu, each button can have its own
// drawing order.
Menu* addInMenu(Node* parent, Item* item, int z, int menuTag) { return parent->add(make<Menu>(item), z, menuTag); }
