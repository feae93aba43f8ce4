// Everything that is owned, bought, won or given.
#pragma once

enum ItemType {
  ITEM_NO_PRIZE = 0,  // the empty segment of the daily spin
  ITEM_GEMS = 1,
  ITEM_STRIPE = 3,  // chosen before a level
  ITEM_BOMB = 4,
  ITEM_COLORBOMB = 5,
  ITEM_LIVES = 7,  // all of them
  ITEM_EXTRA_LIFE_SLOT = 9,
  ITEM_MINEBUG = 10,  // hammer
  ITEM_KIND = 11,     // colour bucket
  ITEM_UNDO = 12,
  ITEM_ROW = 13,
  ITEM_GRAPPLE = 14,  // glove
  ITEM_COLUMN = 15,
  ITEM_CONTINUE_MOVES = 16,  // five
  ITEM_UNLOCK_EPISODE = 17,
  ITEM_NONE = 18,
  ITEM_PLUS3_MOVES = 19,
  ITEM_EXTRA_LIFE = 20,
  ITEM_UNLIMITED_LIVES = 21,  // for a time
  ITEM_EXTRA_MOVES = 22,      // for a number of plays
  ITEM_EXTRA_GIFTS = 23,      // those that an event's floor still misses
  ITEM_DAILY_SPIN = 30,
  ITEM_SPIN_AGAIN = 31,
  ITEM_PLUS3_STRIPE = 32,
  ITEM_PLUS3_BOMB = 33,
  ITEM_PLUS3_COLORBOMB = 34,
  ITEM_FORTUNE = 35,                 // a paid spin that sent the player to the gem store
  ITEM_UNLOCK_EPISODE_PENDING = 36,  // an episode that did
  ITEM_NO_ADS = 37,
  ITEM_OFFER_LOBBY = 38,
  ITEM_OFFER_BUYER = 39,
  ITEM_OFFER_NO_BUYER = 40,
};
