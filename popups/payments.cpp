/*
 * Sells items for gems and decides what follows a sale or a refusal. Each purchase goes through
 * buyWithGems, which asks canAfford, takes the price and calls the given grant; the caller then
 * closes or replaces its popup. Which item is sold by the general buy button depends on the
 * inventory's currentItemType, shared state that sells() sets at the moment of the press. When the
 * gems don't suffice, the caller returns early and leaves its own popup open.
 */
#include "popups/payments.h"

#include <algorithm>

#include "app/kit/audio_manager.h"
#include "app/transition.h"
#include "economy/event_floors.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "economy/videos.h"
#include "platform/analytics.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

BoosterManager& inventory() { return *BoosterManager::getSingleton(); }
SharedGameData& game() { return *SharedGameData::getSingleton(); }

// Has to be called before the charge, so that the figures describe the moment of the decision.
void reportPlayOn() {
  using std::to_string;
  const int level = game().getCurrentLevel();
  AnalyticsManagerV2::getSingleton()->sendEvent("Play_On",
                                                {{"Level", to_string(level)},
                                                 {"Number", to_string(inventory().gameOverCount)},
                                                 {"Price", to_string(inventory().priceOfBooster(ITEM_CONTINUE_MOVES))},
                                                 {"Objects_Left", to_string(above::getObjectsLeft())},
                                                 {"Times_Played", to_string(game().totalFailsLevel)},
                                                 {"Gameplay", to_string(game().levelMeta->goalKind)},
                                                 {"Emt", to_string(game().engineStatus[STATUS_EMTMOVEADD])},
                                                 {"Objects_pos", game().filterdumpObject(game().dumpObjectText)},
                                                 {"Patch", game().getBuildPatchVersion()},
                                                 {"Single_Patch", game().isSinglePatch(level)}});
}

// The gifts that the floor misses are booked to its poorest level.
void fillUpFloor() {
  auto* events = ParallelManager::getSingleton();
  const int floor = event_floors::inPlay();
  // With three levels to a floor, floor 2 starts at (2 - 1) * 3 + 1 = 4, and levels 4, 5 and 6 are
  // compared.
  const int first = (floor - 1) * event_floors::levelsEach + 1;
  // Counts above 1000 are taken as equal, and of equal levels the first one wins.
  const int poorest = std::ranges::min({first, first + 1, first + 2}, {},
                                       [](int level) { return std::min(event_floors::collected(level), 1000); });
  const auto gifts = event_floors::gifts(floor);
  // With a goal of 30, 22 in hand and 4 on the poorest level, that level gets 4 + 8 = 12. A floor
  // beyond its goal adds nothing.
  const int count = event_floors::collected(poorest) + std::max(gifts.goal - gifts.have, 0);
  if (events->getParallelEventNum() == EVENT_MOON) {
    // Levels count from 1 and the counters from 0.
    events->setMoonCounter(poorest - 1, count);
  } else {
    events->setFireworksCounter(poorest - 1, count);
  }
}

// Runs as the grant of buyWithGems, so the filled floor and the step to the next level are stored
// along with the payment.
void grantEventFloor() {
  auto* events = ParallelManager::getSingleton();
  if (event_floors::exist()) fillUpFloor();
  const int next = events->getParallelProgressLevel() + 1;
  events->setParallelProgressLevel(next);
  events->setParallelCurrentLevel(next);
}

void buyEventFloor() {
  // Closes without charging when the event is no longer worth playing.
  if (!ParallelManager::getSingleton()->isWorthPlaying()) return popups().closeCallback();
  if (!buyWithGems(ITEM_EXTRA_GIFTS, "booster_buy", grantEventFloor)) return;
  popups().closeCallback();
  // The flags are set before the map is rebuilt, so that they are already in place for the new
  // one.
  game().levelExitFlags.newLevelUnlocked = game().levelExitFlags.reopenLevelStart = true;
  rebuildMap();
}

}  // namespace

// Exactly the price is enough. Since a refusal opens the store, ask this when the player acts and
// not merely to draw a button.
bool canAfford(int itemType) {
  if (inventory().priceOfBooster(itemType) <= inventory().gems) return true;
  inventory().gemStoreDetour = true;
  popups().ShowPopUpCallback(nullptr, GEM_STORE);
  return false;
}

bool buyWithGems(int itemType, const char* reason, const std::function<void()>& grant) {
  if (!canAfford(itemType)) return false;
  // Lives until the function returns and so spans both the charge and the grant. A grant that put
  // off its work would fall outside it.
  store::Together whole;
  // A price of 90 changes the gems by -90; a negative price counts as 0, so that a purchase can't
  // add gems.
  inventory().addRemoveItem(ITEM_GEMS, -std::max(inventory().priceOfBooster(itemType), 0), reason);
  grant();
  return true;
}

Press sells(int itemType) {
  return [itemType](Item* button) {
    inventory().currentItemType = itemType;
    popups().useGemsBuyBoosterCallback(button);
  };
}

bool hasBought() { return store::get(key::isFirstTimeBuy, false); }

Product dealForPlayer() { return hasBought() ? Product::buyersOffer : Product::firstOffer; }

// The price must be known for the very deal that dealForPlayer picks; the other one's doesn't
// help.
bool canOfferDeal() { return game().getProgressLevel() >= 11 && popups().pricesAreLoaded(dealForPlayer()); }

void offerInterstitial(const char* place) {
  auto* videos = VideoManager::getSingleton();
  if (videos->canShowInterstitial(place)) videos->showInterstitial(place);
}

void PopUpManager::useGemsAboutToLoseCallback(Node* sender) {
  if (!game().runningGameScene) return closeCallback(sender);
  if (!ParallelManager::getSingleton()->isWorthPlaying()) return removeCurrentAndPopCallback(sender, LOSE);
  // buyWithGems would ask this too, but by then the report would have gone out for a purchase that
  // fails.
  if (!canAfford(ITEM_CONTINUE_MOVES)) {
    inventory().currentItemType = ITEM_CONTINUE_MOVES;
    return;
  }
  reportPlayOn();
  buyWithGems(ITEM_CONTINUE_MOVES, "playon", [=] {
    if (sender->tag == catalogue::CONTINUE_WITH_HAMMER) inventory().addRemoveItem(ITEM_MINEBUG, 1, "playon_gift");
  });
  above::aboutToLosePlus(5);
  // Comes last, because the grant above still reads the tag of the pressed button.
  closeCallback(sender);
}

// The reward may come late. Once the loss has been booked there is no level left to go on with.
bool above::playOnAfterVideo(int moves) {
  Popup* offer = Popup::find(ABOUT_TO_LOSE);
  // False means that nothing was given: the offer is missing, already closing, or followed by the
  // lose popup.
  if (!offer || offer->leaving || Popup::find(LOSE)) return false;
  while (Popup::top() != offer) popups().removeAllCallback();
  // Touches are locked for as long as the offer waits to close, so no tap reaches it in between.
  popups().lockTouch(0.2f);
  offer->closeAfter(0.2f);
  aboutToLosePlus(moves);
  return true;
}

// Giving up a balloon level is questioned each time. Every other refusal meets a deal before the lose popup.
void PopUpManager::close_AboutToLose_Callback(Node* sender) {
  if (game().isOnBalloonLevel() && !quitConfirmShown) {
    print("Pop Are you sure popUp\n");
    quitConfirmShown = true;
    return ShowPopUpCallback(sender, EVENT_QUIT_CONFIRM);
  }
  // Each refusal that gets here is counted, whether or not a deal is possible. Starting from 0,
  // the first leads to LOSE and the second to the deal, if canOfferDeal agrees.
  const bool deal = ++game().loseCloseCounter % 2 == 0 && canOfferDeal();
  removeCurrentAndPopCallback(sender, deal ? BALLOON_DEAL_OFFER : LOSE);
}

void PopUpManager::useGemsBuyBoosterCallback(Node* sender) {
  // Copied once, so the grant and the choice below speak of the same item even if the shared value
  // changes.
  const int item = inventory().currentItemType;
  if (item == ITEM_EXTRA_GIFTS) return buyEventFloor();
  auto grant = [=] { inventory().addRemoveItem(item, inventory().quantityBuyingBuster(item), "Payment"); };
  if (!buyWithGems(item, "booster_buy", grant)) return;

  removeCurrentAndPopCallback(sender, PURCHASE_POWERUP_DONE);
  // Both ranges rely on the order of the item constants; an item inserted between their ends joins
  // that branch.
  if (item >= ITEM_MINEBUG && item <= ITEM_COLUMN) {
    above::updatePowerUpsLabels();
    playSound("popupout");
  } else if (item >= ITEM_STRIPE && item <= ITEM_COLORBOMB) {
    reload();
  }
}

void PopUpManager::addRemoveGemsCallback(Node*, int delta, const char* reason) {
  inventory().addRemoveItem(ITEM_GEMS, delta, reason);
}
