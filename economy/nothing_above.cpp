// The economy without rooms above it: no screen, no store, no videos. Weak, so that a room only has to define what it
// answers itself.
#include "economy/above.h"

#define WITHOUT_ROOM __attribute__((weak))

namespace above {

WITHOUT_ROOM std::string englishText(int) { return ""; }

WITHOUT_ROOM int getObjectsLeft() { return 0; }
WITHOUT_ROOM void aboutToLosePlus(int) {}

WITHOUT_ROOM std::vector<stage::Node*> popupStack() { return {}; }
WITHOUT_ROOM void ShowPopUp(int) {}
WITHOUT_ROOM void reloadPopUps() {}
WITHOUT_ROOM void closePopUp() {}
WITHOUT_ROOM void purchaseSuccesfull(int) {}
WITHOUT_ROOM void purchaseFailed() {}
WITHOUT_ROOM void purchaseFailedAlreadyOwn() {}

WITHOUT_ROOM int getDaysFromInstall() { return 0; }
WITHOUT_ROOM void requestProductsJNI() {}
WITHOUT_ROOM void buyProduct(const std::string&) {}
WITHOUT_ROOM bool isRewardVideoReady() { return false; }
WITHOUT_ROOM bool isPlacementCappedReached(const std::string&) { return false; }
WITHOUT_ROOM void showRewardVideo(const std::string&) {}
WITHOUT_ROOM void showInterstitial() {}

}  // namespace above
