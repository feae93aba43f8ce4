// Purchases at the platform's store: prices, buying, and what a purchase gives.
#pragma once

#include <array>
#include <mutex>
#include <string>

#include "core/shared.h"
#include "core/singleton.h"
#include "economy/products.h"

class inAppManager : public Singleton<inAppManager> {
 public:
  void init();

  void requestProducts();  // asks for prices as long as one of the gem packs has none
  void setProductVectorData(const std::string& prices, const std::string& others);  // lists parted by '#'
  std::string priceText(Product product);                                           // "Loading" until known
  bool hasPrice(Product product);

  void buyProduct(const std::string& key);  // "GEMS01"
  // For reports of the platform, from any thread. The purchase is noted first and granted once, on the stage thread or,
  // when the process ends before, at the next start.
  void purchaseReported(const std::string& key);
  void purchaseSuccesfull(const std::string& key);  // grants it now
  void purchaseFailed();
  void purchaseFailedAlreadyOwn();
  void restorePurchases() {}  // they come back as reports

  bool getproductPurchasedButNotConsumed() { return purchasedButNotConsumed; }
  void setproductPurchasedButNotConsumed(bool on);

 private:
  void grantReported();
  void grant(const std::string& key);
  void tell(const std::string& key);

  std::array<std::string, std::size(products)> prices;
  Shared<bool> purchasedButNotConsumed = false;
  std::mutex notes;     // over the list of reported purchases in the store
  size_t leftOver = 0;  // how much of that list is from the last process
};
