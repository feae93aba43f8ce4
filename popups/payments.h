// Selling for gems and for money, as every popup does it.
#pragma once

#include <functional>

#include "app/kit/menu_items.h"

// Takes the item's price and grants; both are stored together. With too few gems it opens the store instead, spends
// nothing and is false.
bool buyWithGems(int itemType, const char* reason, const std::function<void()>& grant);

// What a popup's buy button does. It names the item again, because a deal in between may have offered another.
Press sells(int itemType);

bool canAfford(int itemType);  // opens the store when it is false

bool hasBought();  // anything, for money
// The deal that fits the player, who has or has not bought something before, may be offered: its price is known.
bool canOfferDeal();

void offerInterstitial(const char* place);  // shows one if the rules allow it
