// The pictures of the inventory's items.
#include <algorithm>

#include "app/kit/labels.h"
#include "app/kit/sprites.h"
#include "app/texts/texts.h"
#include "economy/inventory.h"

using namespace stage;

namespace {

// Marks the extra sprite of the bucket, undo, row and column icons, so that whoever holds such an
// icon can find its second part.
constexpr int secondPartTag = 12;

// An item that names no disabled picture shows the empty one when it is disabled.
struct Icon {
  int item;
  const char* frame;
  const char* disabled = "empty.png";
};

constexpr Icon icons[] = {
    {ITEM_GEMS, "gemIc.png", "gemIcDis.png"},
    {ITEM_STRIPE, "boosterStripped.png", "boosterStrippedDis.png"},
    {ITEM_BOMB, "boosterBomb.png", "boosterBombDis.png"},
    {ITEM_COLORBOMB, "boosterColor.png", "boosterColorDis.png"},
    {ITEM_EXTRA_LIFE_SLOT, "bigHeart.png"},
    {ITEM_MINEBUG, "hammer.png", "hammerDis.png"},
    {ITEM_KIND, "bucket.png"},
    {ITEM_UNDO, "undo.png"},
    {ITEM_ROW, "blueRocket.png"},
    {ITEM_GRAPPLE, "grapple.png"},
    {ITEM_COLUMN, "rocketred.png"},
    {ITEM_CONTINUE_MOVES, "plus5.png"},
    {ITEM_PLUS3_MOVES, "plus3.png"},
    {ITEM_EXTRA_LIFE, "bigHeart.png"},
    {ITEM_UNLIMITED_LIVES, "heartlimitless.png"},
    {ITEM_EXTRA_MOVES, "shop/shop_moves.png"},
    {ITEM_PLUS3_STRIPE, "plus3.png"},
    {ITEM_PLUS3_BOMB, "plus3.png"},
    {ITEM_PLUS3_COLORBOMB, "plus3.png"},
};

Icon iconOf(int item) {
  const auto found = std::ranges::find(icons, item, &Icon::item);
  // An item without a row gets an empty picture instead of an error. The two prizes made of words
  // alone depend on this: their text lies on an empty sprite.
  return found == std::end(icons) ? Icon{item, "empty.png"} : *found;
}

void addWords(Sprite* icon, TextId words, Rgb outline) {
  HelperAdd::addTextTitles(icon, icon->centre(), localisedText(words),
                           {.size = 12, .outline = 1, .outlineColour = outline, .tag = 1});
}

void addGiftsBelow(Sprite* icon, std::string_view frame) {
  // The anchor puts the point at 0.8 of the gift's height on the icon's bottom edge, so its upper
  // fifth overlaps the icon and the rest hangs below.
  addSprite(icon, frame, {icon->size.w / 2 + 4, 0}, {.anchor = {0.5f, 0.8f}});
}

}  // namespace

Sprite* BoosterManager::SpriteIconOfBooster(int itemType) {
  const char* frame = iconOf(itemType).frame;
  auto* icon = make<Sprite>(frame);
  switch (itemType) {
    case ITEM_NO_PRIZE:
      addWords(icon, text::noPrize, colour::berry);
      break;
    case ITEM_SPIN_AGAIN:
      addWords(icon, text::spinAgain, {22, 110, 200});
      break;
    case ITEM_KIND:
      // The hole is a sprite of its own behind the bucket, so the bucket's opacity has to reach it
      // when the icon fades.
      icon->passOpacity = true;
      addSprite(icon, "bucketHole.png", icon->size.at(0.5f, 1), {.z = -1, .tag = secondPartTag, .anchor = {0.5f, 1}});
      break;
    case ITEM_UNDO:
      addCentred(icon, "undo-arrows.png", {.z = 1, .tag = secondPartTag});
      break;
    case ITEM_ROW:
      // The icon's position becomes the seam of two rockets: this one extends to the right, and
      // its mirrored twin to the left, ending 3 points inside it.
      icon->anchor = {0, 0.5f};
      addSprite(icon, frame, {3, icon->size.h / 2}, {.z = 1, .tag = secondPartTag, .anchor = {1, 0.5f}, .flipX = true});
      break;
    case ITEM_COLUMN:
      // The same upright: the twin hangs below the seam, with its top 7 points inside this rocket.
      icon->anchor = {0.5f, 0};
      addSprite(icon, frame, {icon->size.w / 2, 7}, {.z = 1, .tag = secondPartTag, .anchor = {0.5f, 1}, .flipY = true});
      break;
    // The three bundles share one main picture, so the gift below is what tells them apart.
    case ITEM_PLUS3_STRIPE:
      addGiftsBelow(icon, "boosterStripped2.png");
      break;
    case ITEM_PLUS3_BOMB:
      addGiftsBelow(icon, "boosterBomb2.png");
      break;
    case ITEM_PLUS3_COLORBOMB:
      addGiftsBelow(icon, "boosterColor2.png");
      break;
  }
  return icon;
}

// A single sprite, without the words, gifts and second parts of the enabled icon.
Sprite* BoosterManager::SpriteIconOfBoosterDisable(int itemType) { return make<Sprite>(iconOf(itemType).disabled); }
