// Selling for gems and for money, as every popup does it.
#pragma once

#include <functional>

#include "app/kit/menu_items.h"
#include "economy/products.h"

// Takes the item's price and grants; both are stored together. With too few gems it opens the store instead, spends
// nothing and is false.
bool buyWithGems(int itemType, const char* reason, const std::function<void()>& grant);

// What a popup's buy button does. It names the item again, because a deal in between may have offered another.
Press sells(int itemType);

bool canAfford(int itemType);  // opens the store when it is false

bool hasBought();         // anything, for money
Product dealForPlayer();  // one for those who have bought before, another for the rest
bool canOfferDeal();      // the player is far enough, and the price of that deal is known

void offerInterstitial(const char* place);  // shows one if the rules allow it
