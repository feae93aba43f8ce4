// What the economy calls of the rooms above it, besides what the game state does. Each of them defines its functions,
// under the name that the thing has there.
#pragma once

#include <string>

#include "core/text_ids.h"

enum class PurchaseKind;

namespace above {

// Application
std::string englishText(TextId id);

// Board
int getObjectsLeft();  // of the running level

// Popups
void ShowPopUp(int id);  // on the running scene
void reloadPopUps();
bool playOnAfterVideo(int moves);            // ends the offer of more moves; false when it stands no more
void thankInGemStore();                      // if it is open, in place of its line about advertisements
void purchaseSuccesfull(PurchaseKind kind);  // tells the player
void purchaseFailed();
void purchaseFailedAlreadyOwn();

// Platform
int getDaysFromInstall();
void requestProductsJNI();
bool buyProduct(const std::string& storeId);  // false: nobody heard, so no answer will come
bool isRewardVideoReady();
bool isPlacementCappedReached(const std::string& placement);
void showRewardVideo(const std::string& placement);
void showInterstitial();

}  // namespace above
