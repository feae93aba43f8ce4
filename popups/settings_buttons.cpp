// The buttons of the settings, and of the questions that stand between a won level and its result.
#include "app/application.h"
#include "economy/purchases.h"
#include "platform/analytics.h"
#include "platform/jni_manager.h"
#include "platform/notifications.h"
#include "platform/sync_interface.h"
#include "popups/catalogue/catalogue.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace catalogue;

namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }

// The last won level, and as many more as the setting says.
int levelAfterPause(configurationKeysIndex pause) {
  // With a progress level of 21 and a setting of 5, the last won level is 20 and the result 25.
  return game().getProgressLevel() - 1 + Configurations::getSingleton()->intValue(pause);
}

void noteRated() {
  store::set(key::isRated, true);
  store::flush();
}

// The rating is noted before the link opens, so agreeing to rate is what counts, whatever the
// player then does on the page.
void openRatingPage() {
  noteRated();
  iOSBridge::CommonInterface::openURIRateLink();
}

// A refusal and a mere closing each bring their own setting, so the two can wait for different
// numbers of levels.
void postponeRating(configurationKeysIndex pause) {
  game().isRatedAlgoStart = true;
  game().rateAskLevel = levelAfterPause(pause);
  game().savePersistantOnUserDefaults();
}

void reportRating(const char* choice) {
  AnalyticsManagerV2::getSingleton()->sendEvent(
      "Rate", {{"Level", std::to_string(game().getCurrentLevel())}, {"Choice", choice}});
}

void sendFeedback(Node* frame) {
  auto* field = frame ? frame->child<TextField>("textFieldRate") : nullptr;
  // Without a frame or its text field nothing is sent, and the caller still goes on to the result.
  if (!field) return;
  AnalyticsManagerV2::getSingleton()->sendEvent("Feedback",
                                                {{"Comments", field->text()},
                                                 {"Level", std::to_string(game().getProgressLevel())},
                                                 {"Installation_Date", store::get(key::installTimestamp, "")}});
}

}  // namespace

// The sender is read only for its tag, before any popup goes, since removing the popup can take
// the button with it.
void PopUpManager::buttonRateUsPopUp(Node* sender) {
  // Kept before the popup goes: once the stack is empty, parent() falls back to the running scene,
  // and FEEDBACK could open on another node than this popup stood on.
  Node* home = parent();
  switch (sender->tag) {
    case RATE_YES:
      openRatingPage();
      openWin();
      return reportRating("Yes");
    case RATE_DONE:
      noteRated();
      openWin();
      return reportRating("");
    case RATE_NO:
      postponeRating(CONF_RATE_NO);
      removeAllCallback();
      ShowPopUp(FEEDBACK, home);
      return reportRating("No");
    case FEEDBACK_SEND:
      // The text has to be read before openWin(), which takes away the popup that holds the field.
      sendFeedback(topFrame());
      return openWin();
    case FEEDBACK_CLOSE:
      return openWin();
    // Every other tag counts as closing without an answer, so the question is put off and the
    // result still follows.
    default:
      postponeRating(CONF_RATE_CLOSE);
      openWin();
      return reportRating("Close_Rate");
  }
}

void PopUpManager::buttonMoreSettingsPopUp(Node* sender) {
  auto* social = SyncInterface::getSingleton();
  ignoreSecondTap(sender);
  switch (sender->tag) {
    case SETTINGS_RATE:
      return openRatingPage();
    case SETTINGS_SUPPORT:
      return social->sendMail("General");
    case SETTINGS_ID:
      return social->showIDPopup();
    case SETTINGS_LOG_OUT:
      // Hidden at once, without waiting for the sign-out; reload() later sets the visibility of
      // the row's first button from the connection's state.
      sender->visible = false;
      return social->signOutOfFacebook();
    case SETTINGS_LANGUAGE:
      return ShowPopUpCallback(sender, SELECT_LANGUAGE);
    case SETTINGS_RESTORE:
      return inAppManager::getSingleton()->restorePurchases();
    default:
      return closeCallback();
  }
}

void PopUpManager::buttonClearData(Node* sender) {
  ignoreSecondTap(sender);
  jniManager::getSingleton()->googlePlayClearOpenJNI();
}

void PopUpManager::changeLanguage(Node* sender) {
  selectedLanguage = sender->tag;
  // The choice is kept even when no popup is open to show the tick.
  if (Node* frame = topFrame()) tickLanguage(frame, selectedLanguage);
}

void PopUpManager::enableNotifications(Node*, int choice) {
  if (choice == NOTIFICATIONS_ENABLE) {
    store::set(key::notificationsPermissions, 1);
    NotificationManagerV2::getSingleton()->registerForNotifications();
  } else {
    game().notificationAskLevel = levelAfterPause(CONF_NOTIFICATION_OFFSET);
  }
  // Both answers lead on to WIN, or just close the popup when no level was won.
  openWin();
}
