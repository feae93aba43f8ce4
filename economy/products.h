// What the platform's store sells, and what each product gives.
#pragma once

#include <algorithm>
#include <optional>

#include "economy/item_type.h"
#include "state/configurations.h"

// In the order of the platform's lists of prices.
enum class Product { gems1, gems2, gems3, gems4, gems5, gems6, gems7, firstOffer, buyersOffer, lobbyOffer, adsOff };

// What sold it, which decides how the player is told of a purchase.
enum class PurchaseKind { gems, lobbyOffer, offer, adsOff };

struct ProductRow {
  struct Goods {
    ItemType item = ITEM_NO_PRIZE;
    int count = 0;
  };

  Product product;
  const char* key;      // its name in the game
  const char* storeId;  // its name in the store; the platform may report a purchase under either
  PurchaseKind kind;
  std::optional<configurationKeysIndex> gems = {};  // of a gem pack: the setting that says how many it holds
  Goods goods[3] = {};
};

// clang-format off
inline constexpr ProductRow products[] = {
    {Product::gems1,       "GEMS01",  "gems01",   PurchaseKind::gems,       CONF_GEMS_PACK_1},
    {Product::gems2,       "GEMS02",  "gems02",   PurchaseKind::gems,       CONF_GEMS_PACK_2},
    {Product::gems3,       "GEMS03",  "gems03",   PurchaseKind::gems,       CONF_GEMS_PACK_3},
    {Product::gems4,       "GEMS04",  "gems04",   PurchaseKind::gems,       CONF_GEMS_PACK_4},
    {Product::gems5,       "GEMS05",  "gems05",   PurchaseKind::gems,       CONF_GEMS_PACK_5},
    {Product::gems6,       "GEMS06",  "gems06",   PurchaseKind::gems,       CONF_GEMS_PACK_6},
    {Product::gems7,       "GEMS07",  "gems07",   PurchaseKind::gems,       CONF_GEMS_PACK_7},
    // The store knows the first offer by this misspelt id.
    {Product::firstOffer,  "OFFER01", "offeor01", PurchaseKind::offer,      {}, {{ITEM_GEMS, 50}, {ITEM_MINEBUG, 3}}},
    {Product::buyersOffer, "OFFER02", "offer02",  PurchaseKind::offer,      {}, {{ITEM_GEMS, 100}, {ITEM_MINEBUG, 3}}},
    {Product::lobbyOffer,  "OFFER03", "offer03",  PurchaseKind::lobbyOffer, {}, {{ITEM_GEMS, 100}, {ITEM_MINEBUG, 3},
                                                                                 {ITEM_ROW, 3}}},
    {Product::adsOff,      "ADSOFF",  "adsoff",   PurchaseKind::adsOff},  // any purchase ends the advertisements
};
// clang-format on

constexpr const ProductRow& productRow(Product product) { return products[size_t(product)]; }

static_assert(std::ranges::all_of(products, [](const ProductRow& row) { return &row == &productRow(row.product); }));
