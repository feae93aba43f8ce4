// The content of every popup. A builder gets the popup on top of the stack, with the frame of its size class and the
// close button, and fills the frame. Each family has a file of its own.
#pragma once

#include "popups/popup.h"

namespace catalogue {

bool has(int id);
void build(Popup& popup);  // by its id; an id without a builder keeps its empty frame

// level.cpp
void levelStart(Popup& popup);
void win(Popup& popup);
void lose(Popup& popup);
enum WinButton { WIN_REPLAY = 1, WIN_SHARE, WIN_NEXT, WIN_CLOSE };
enum LoseButton { LOSE_REPLAY = 1, LOSE_CLOSE };
enum ObjectivePanel { PANEL_GOAL, PANEL_WON, PANEL_LOST };

// giving_up.cpp
void aboutToLose(Popup& popup);
void exitLevel(Popup& popup);
void eventQuitConfirm(Popup& popup);
enum ContinueButton { CONTINUE_PLAIN = 2, CONTINUE_WITH_HAMMER };
enum ExitButton { EXIT_PLAY_ON = 1, EXIT_QUIT };

// store.cpp
void gemStore(Popup& popup);
void purchaseGemsDone(Popup& popup);
void purchaseLivesDone(Popup& popup);
void purchaseOfferDone(Popup& popup);
void purchaseFail(Popup& popup);
void purchaseFailAlready(Popup& popup);
void getLives(Popup& popup);
void dailySpin(Popup& popup);

// items.cpp
void buyBooster(Popup& popup);
void powerUpUnlocked(Popup& popup);
void purchasePowerUpDone(Popup& popup);
void freeGems(Popup& popup);
void videoReward(Popup& popup);
void videoFail(Popup& popup);

// offers.cpp
void removeAdsOffer(Popup& popup);
void magicalDealOffer(Popup& popup);
void specialDealOffer(Popup& popup);
void balloonDealOffer(Popup& popup);

// social.cpp, accounts.cpp, share_victory.cpp
void facebookLogin(Popup& popup);
void facebookNoFriendsPermission(Popup& popup);
void facebookLoading(Popup& popup);
void facebookSyncSucceed(Popup& popup);
void facebookError(Popup& popup);
void facebookError2(Popup& popup);
void facebookLogout(Popup& popup);
void facebookProgressChanged(Popup& popup);
void facebookUpdateVersion(Popup& popup);
void facebookBenefits(Popup& popup);
void multipleAccounts(Popup& popup);
void shareVictory(Popup& popup);
enum AccountButton {
  ACCOUNT_CANCEL = POPUP_CLOSE_ITEM_TAG,
  ACCOUNT_CLOUD_PROGRESS = 1111,
  ACCOUNT_DEVICE_PROGRESS = 2222
};

// friends.cpp
void askFriends(Popup& popup);     // for lives or keys
void inviteFriends(Popup& popup);  // from the map or a portal
void mailbox(Popup& popup);

// settings.cpp
void moreSettings(Popup& popup);
void selectLanguage(Popup& popup);
void rateUs(Popup& popup);
void feedback(Popup& popup);
enum SettingsButton {
  SETTINGS_RATE = 1,
  SETTINGS_SUPPORT,
  SETTINGS_ID,
  SETTINGS_LOG_OUT,
  SETTINGS_LANGUAGE,
  SETTINGS_RESTORE
};
enum RateButton { RATE_YES = 1, RATE_DONE, RATE_NO, FEEDBACK_SEND, FEEDBACK_CLOSE = 120 };
void tickLanguage(stage::Node* frame, int language);  // in SELECT_LANGUAGE

// information.cpp
void termsConsent(Popup& popup);
void achievements(Popup& popup);
void enableNotifications(Popup& popup);
void newsFeeds(Popup& popup);
enum NotificationChoice { NOTIFICATIONS_ENABLE = 1, NOTIFICATIONS_NOT_NOW, NOTIFICATIONS_CLOSE };

// portals.cpp
void unlockPortal(Popup& popup);
void newLevelsUnlocked(Popup& popup);
void facebookUnlockNew(Popup& popup);

// events.cpp
void parallelStart(Popup& popup);
void parallelPrize(Popup& popup);
void parallelFloorComplete(Popup& popup);
void parallelGetMore(Popup& popup);

// balloons.cpp
void balloonPopStart(Popup& popup);
void balloonPopRewards(Popup& popup);
void balloonPopInfo(Popup& popup);
void balloonPopWelcome(Popup& popup);

}  // namespace catalogue
