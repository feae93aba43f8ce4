/*
 * Turns a store purchase into goods that survive a crash. A report is first written as a line of a
 * list in the key-value store, then grantReported, posted to the stage, grants the lines from the
 * front and crosses each off together with its goods. init picks up a list left by the last
 * process. Prices take another path: requestProducts asks for them, and setProductVectorData files
 * the answer by the order of Product.
 */
#include "economy/purchases.h"

#include <algorithm>
#include <iterator>

#include "core/words.h"
#include "economy/above.h"
#include "economy/inventory.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/keys.h"

using namespace stage;

namespace {

const std::string unknown = "Loading";

// Takes the game's name or the store's, so "OFFER01" and "offeor01" give the same row; null for
// anything else.
const ProductRow* find(const std::string& name) {
  auto* found = std::ranges::find_if(products, [&](auto& row) { return name == row.key || name == row.storeId; });
  return found == std::end(products) ? nullptr : found;
}

}  // namespace

void inAppManager::init() {
  prices.fill(unknown);
  purchasedButNotConsumed = store::get(key::productPurchasedButNotConsumed, false);
  // A doubtful list is dropped before it is read below, so leftOver becomes 0 and nothing is
  // posted for it.
  if (store::isDoubtful(key::purchasesToGrant)) {
    log("The purchases to grant may have been granted: none is granted twice");
    store::remove(key::purchasesToGrant);
    store::flush();
  }
  const std::string due = store::get(key::purchasesToGrant, "");
  leftOver = due.size();
  if (leftOver) post([] { getSingleton()->grantReported(); });
}

void inAppManager::requestProducts() {
  const auto isPackWithoutPrice = [this](const ProductRow& row) { return row.gems && !hasPrice(row.product); };
  if (std::ranges::any_of(products, isPackWithoutPrice)) above::requestProductsJNI();
  if (purchasedButNotConsumed) above::requestProductsJNI();
}

void inAppManager::setProductVectorData(const std::string& first, const std::string& second) {
  log(first);
  log(second);
  auto texts = splitWords(first, "#");
  // The position in the list is the Product value. Surplus texts are ignored, and an empty one
  // leaves the earlier price in place.
  for (size_t i = 0; i < std::min(texts.size(), prices.size()); ++i) {
    if (!texts[i].empty()) prices[i] = texts[i];
  }
  for (const ProductRow& row : products) {
    if (row.gems) logf("PRO %s\n", priceText(row.product).c_str());
  }
}

std::string inAppManager::priceText(Product product) { return prices[size_t(product)]; }

bool inAppManager::hasPrice(Product product) { return priceText(product) != unknown; }

void inAppManager::buyProduct(const std::string& key) {
  auto* product = find(key);
  const std::string storeId = product ? product->storeId : "";
  logf("androidproductID %s\n", storeId.c_str());
  if (!above::buyProduct(storeId)) purchaseFailed();
}

void inAppManager::purchaseReported(const std::string& key) {
  auto* product = find(key);
  const std::string note = product ? product->key : "unknown";  // any other text might read as lines of keys
  {
    // Reading, appending and writing back must be one step, or two reports at once could lose a
    // line.
    std::lock_guard lock(notes);
    store::set(key::purchasesToGrant, store::get(key::purchasesToGrant, "") + note + "\n");
    store::flush();
  }
  post([] { getSingleton()->grantReported(); });
}

void inAppManager::grantReported() {
  for (;;) {
    const std::string due = store::get(key::purchasesToGrant, "");
    if (due.empty()) return;
    const std::string key = due.substr(0, due.find('\n'));
    // The name and its line break, or just the name if the break is missing.
    const size_t length = std::min(key.size() + 1, due.size());
    {
      // Declared before together, so it is destroyed after it: the lock outlasts the end of the
      // joint write.
      std::unique_lock lock(notes, std::defer_lock);  // held until the disk has both, the goods and the crossed note
      store::Together together;
      grant(key);
      lock.lock();
      // Read again, because a report may have added a line during grant. New lines go to the end,
      // so the first length characters are still this purchase.
      store::set(key::purchasesToGrant, store::get(key::purchasesToGrant, "").substr(length));
    }
    // What the last process left over is granted while the game starts, which has nowhere to say it.
    if (leftOver == 0) tell(key);
    // Counted in characters and lowered after the test above. With "GEMS01" and "OFFER01" left
    // over it goes 15, 8, 0, and both stay silent; a purchase noted later is told.
    leftOver -= std::min(leftOver, length);
  }
}

void inAppManager::purchaseSuccesfull(const std::string& key) {
  grant(key);
  tell(key);
}

void inAppManager::tell(const std::string& key) {
  if (auto* product = find(key)) return above::purchaseSuccesfull(product->kind);
  log("Warning: a purchase was reported that the game does not sell");
  above::purchaseFailed();
}

void inAppManager::grant(const std::string& key) {
  if (auto* product = find(key)) {
    auto& inventory = *BoosterManager::getSingleton();
    const char* reason = "payment";
    if (product->gems)
      inventory.addRemoveItem(ITEM_GEMS, Configurations::getSingleton()->intValue(*product->gems), reason);
    for (auto& goods : product->goods) {
      if (goods.count) inventory.addRemoveItem(goods.item, goods.count, reason);
    }
    if (product->kind == PurchaseKind::lobbyOffer) store::set(key::isLobbyOffer, true);
  }
  // Set for every grant, whatever the product; VideoManager stops interstitials by it.
  store::set(key::isFirstTimeBuy, true);
  store::flush();
}

void inAppManager::purchaseFailed() { above::purchaseFailed(); }

void inAppManager::purchaseFailedAlreadyOwn() { above::purchaseFailedAlreadyOwn(); }

void inAppManager::setproductPurchasedButNotConsumed(bool on) {
  purchasedButNotConsumed = on;
  store::set(key::productPurchasedButNotConsumed, on);
}
