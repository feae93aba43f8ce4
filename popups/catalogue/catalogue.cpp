/*
 * Finds the function that fills a popup by the popup's id. A single constant table pairs ids with
 * builders, and both the question whether an id is known and the building itself search it, so the
 * two can't disagree. The builder runs at once on the popup it is given, and nothing is kept
 * between calls.
 */
#include "popups/catalogue/catalogue.h"

#include <algorithm>

#include "stage/log.h"

namespace catalogue {
namespace {

struct Entry {
  PopUpId id;
  void (*builder)(Popup&);
};

// A new popup needs a row here besides its builder, or build only logs its id. The order of the
// rows doesn't matter as long as each id stands once; of two equal ids the first would win. Two
// ids may share a builder, which can then tell them apart by the popup's tag, as askFriends does
// for REQUEST_LIVES and REQUEST_TICKETS.
constexpr Entry entries[] = {
    {LEVEL_START, levelStart},
    {WIN, win},
    {LOSE, lose},
    {ABOUT_TO_LOSE, aboutToLose},
    {EXIT, exitLevel},
    {EVENT_QUIT_CONFIRM, eventQuitConfirm},

    {GEM_STORE, gemStore},
    {PURCHASE_GEMS_DONE, purchaseGemsDone},
    {PURCHASE_LIVES_DONE, purchaseLivesDone},
    {PURCHASE_OFFER_DONE, purchaseOfferDone},
    {PURCHASE_FAIL, purchaseFail},
    {PURCHASE_FAIL_ALREADY, purchaseFailAlready},
    {GET_LIVES, getLives},
    {DAILY_SPIN, dailySpin},

    {BUY_BOOSTER, buyBooster},
    {POWERUP_UNLCOKED, powerUpUnlocked},
    {PURCHASE_POWERUP_DONE, purchasePowerUpDone},
    {FREE_GEMS, freeGems},
    {VIDEO_REWARD, videoReward},
    {VIDEO_FAIL, videoFail},

    {REMOVE_ADS_OFFER, removeAdsOffer},
    {MAGICAL_DEAL_OFFER, magicalDealOffer},
    {SPECIAL_DEAL_OFFER, specialDealOffer},
    {BALLOON_DEAL_OFFER, balloonDealOffer},

    {FACEBOOK_LOGIN, facebookLogin},
    {FACEBOOK_NO_FRIENDS_PERMISSION, facebookNoFriendsPermission},
    {FACEBOOK_LOADING, facebookLoading},
    {FACEBOOK_SYNC_SUCCEED, facebookSyncSucceed},
    {FACEBOOK_ERROR, facebookError},
    {FACEBOOK_ERROR_2, facebookError2},
    {FACEBOOK_SUCCESFULLY_LOGOUT, facebookLogout},
    {FACEBOOK_PROGRESS_CHANGED, facebookProgressChanged},
    {FACEBOOK_UPDATE_VERSION, facebookUpdateVersion},
    {FACEBOOK_BENEFITS, facebookBenefits},
    {FB_MULTIPLE, multipleAccounts},
    {FACEBOOK_SHARE_VICTORY, shareVictory},

    {REQUEST_LIVES, askFriends},
    {REQUEST_TICKETS, askFriends},
    {NEW_INVITE, inviteFriends},
    {UNLOCK_PORTAL_INV, inviteFriends},
    {MAILBOX, mailbox},

    {MORE_SETTINGS, moreSettings},
    {SELECT_LANGUAGE, selectLanguage},
    {RATE_US, rateUs},
    {FEEDBACK, feedback},
    {TERMS_CONSENT, termsConsent},
    {ACHIEVEMENTS, achievements},
    {ENABLE_NOTIFICATIONS, enableNotifications},
    {NEWS_FEEDS, newsFeeds},

    {UNLOCK_PORTAL, unlockPortal},
    {NEW_LEVELS_UNLOCKED, newLevelsUnlocked},
    {FACEBOOK_UNLOCK_NEW, facebookUnlockNew},

    {PARALLEL_START, parallelStart},
    {PARALLEL_PRIZE, parallelPrize},
    {PARALLEL_FLOOR_COMPLETE, parallelFloorComplete},
    {PARALLEL_GET_MORE, parallelGetMore},

    {BALLOON_POP_START, balloonPopStart},
    {BALLOON_POP_REWARDS, balloonPopRewards},
    {BALLOON_POP_INFO, balloonPopInfo},
    {BALLOON_POP_WELCOME, balloonPopWelcome},
};

}  // namespace

bool has(int id) { return std::ranges::find(entries, id, &Entry::id) != std::end(entries); }

// The tag of the popup is its id, so it must be set before this call.
void build(Popup& popup) {
  const auto* entry = std::ranges::find(entries, popup.tag, &Entry::id);
  if (entry == std::end(entries)) return stage::logf("There is no popup %d", popup.tag);
  entry->builder(popup);
}

}  // namespace catalogue
