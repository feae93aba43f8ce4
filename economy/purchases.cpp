#include "economy/purchases.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "core/words.h"
#include "economy/above.h"
#include "economy/inventory.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/keys.h"

using namespace stage;

namespace {

struct Goods {
  ItemType item = ITEM_NO_PRIZE;
  int count = 0;
};
enum Notice { GEMS_BOUGHT, MAP_CHANGES, OFFER_BOUGHT };

// In the order of the platform's lists.
struct Product {
  const char *key, *storeId;
  int priceSlot;
  std::optional<configurationKeysIndex> gems;  // how many are in the pack
  Goods goods[3];
  Notice notice;
};
constexpr Product table[] = {
    {"GEMS01", "gems01", 0, CONF_GEMS_PACK_1, {}, GEMS_BOUGHT},
    {"GEMS02", "gems02", 1, CONF_GEMS_PACK_2, {}, GEMS_BOUGHT},
    {"GEMS03", "gems03", 2, CONF_GEMS_PACK_3, {}, GEMS_BOUGHT},
    {"GEMS04", "gems04", 3, CONF_GEMS_PACK_4, {}, GEMS_BOUGHT},
    {"GEMS05", "gems05", 4, CONF_GEMS_PACK_5, {}, GEMS_BOUGHT},
    {"GEMS06", "gems06", 5, CONF_GEMS_PACK_6, {}, GEMS_BOUGHT},
    {"GEMS07", "gems07", 6, CONF_GEMS_PACK_7, {}, GEMS_BOUGHT},
    {"OFFER01", "offeor01", 9, {}, {{ITEM_GEMS, 50}, {ITEM_MINEBUG, 3}}, OFFER_BOUGHT},
    {"OFFER02", "offer02", 10, {}, {{ITEM_GEMS, 100}, {ITEM_MINEBUG, 3}}, OFFER_BOUGHT},
    {"OFFER03", "offer03", 11, {}, {{ITEM_GEMS, 100}, {ITEM_MINEBUG, 3}, {ITEM_ROW, 3}}, MAP_CHANGES},
    {"ADSOFF", "adsoff", 8, {}, {}, GEMS_BOUGHT},
};
constexpr int gemPacks = 7;

const std::string unknown = "Loading";

const Product* find(const std::string& key) {
  auto* found = std::find_if(std::begin(table), std::end(table), [&](auto& product) { return key == product.key; });
  return found == std::end(table) ? nullptr : found;
}

}  // namespace

void inAppManager::init() {
  static_assert(std::size(table) == products);
  prices.fill(unknown);
  purchasedButNotConsumed = store::get(key::productPurchasedButNotConsumed, false);
  const std::string due = store::get(key::purchasesToGrant, "");
  leftOver = due.size();
  if (leftOver) post([] { getSingleton()->grantReported(); });
}

void inAppManager::requestProducts() {
  if (std::count(prices.begin(), prices.begin() + gemPacks, unknown) > 0) above::requestProductsJNI();
  if (purchasedButNotConsumed) above::requestProductsJNI();
}

void inAppManager::setProductVectorData(const std::string& first, const std::string& second) {
  log(first);
  log(second);
  auto texts = splitWords(first, "#");
  for (size_t i = 0; i < std::min(texts.size(), prices.size()); ++i) {
    if (!texts[i].empty()) prices[i] = texts[i];
  }
  for (int i = 0; i < gemPacks; ++i) logf("PRO %s\n", prices[size_t(i)].c_str());
}

std::string inAppManager::priceText(int priceSlot) {
  for (size_t i = 0; i < prices.size(); ++i) {
    if (table[i].priceSlot == priceSlot) return prices[i];
  }
  return unknown;
}

void inAppManager::buyProduct(const std::string& key) {
  auto* product = find(key);
  const std::string storeId = product ? product->storeId : "";
  logf("androidproductID %s\n", storeId.c_str());
  above::buyProduct(storeId);
}

void inAppManager::purchaseReported(const std::string& key) {
  {
    std::lock_guard lock(notes);
    store::set(key::purchasesToGrant, store::get(key::purchasesToGrant, "") + key + "\n");
    store::flush();
  }
  post([] { getSingleton()->grantReported(); });
}

void inAppManager::grantReported() {
  for (;;) {
    const std::string due = store::get(key::purchasesToGrant, "");
    if (due.empty()) return;
    const std::string key = due.substr(0, due.find('\n'));
    const size_t length = std::min(key.size() + 1, due.size());
    {
      std::unique_lock lock(notes, std::defer_lock);  // held until the disk has both, the goods and the crossed note
      store::Together together;
      grant(key);
      lock.lock();
      store::set(key::purchasesToGrant, store::get(key::purchasesToGrant, "").substr(length));
    }
    // What the last process left over is granted while the game starts, which has nowhere to say it.
    if (leftOver == 0) tell(key);
    leftOver -= std::min(leftOver, length);
  }
}

void inAppManager::purchaseSuccesfull(const std::string& key) {
  grant(key);
  tell(key);
}

void inAppManager::tell(const std::string& key) {
  auto* product = find(key);
  above::purchaseSuccesfull(product ? product->notice : GEMS_BOUGHT);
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
    if (product->notice == MAP_CHANGES) store::set(key::isLobbyOffer, true);
  }
  store::set(key::isFirstTimeBuy, true);
  store::flush();
}

void inAppManager::purchaseFailed() { above::purchaseFailed(); }

void inAppManager::purchaseFailedAlreadyOwn() { above::purchaseFailedAlreadyOwn(); }

void inAppManager::setproductPurchasedButNotConsumed(bool on) {
  purchasedButNotConsumed = on;
  store::set(key::productPurchasedButNotConsumed, on);
}
