// What the chests of the balloon levels hold.
#pragma once

#include <optional>
#include <string_view>

#include "economy/item_type.h"

enum ChestType : int { CHEST_WOODEN = 1, CHEST_PINK, CHEST_GOLDEN };  // any other number is wooden too

// The item that a level's definition calls by this word. Unlimited lives are counted in minutes.
constexpr std::optional<ItemType> chestPrizeNamed(std::string_view word) {
  if (word == "unlimited_lives") return ITEM_UNLIMITED_LIVES;
  if (word == "hammer") return ITEM_MINEBUG;
  if (word == "hor_rocket") return ITEM_ROW;
  if (word == "vert_rocket") return ITEM_COLUMN;
  if (word == "crystals") return ITEM_GEMS;
  return {};
}
