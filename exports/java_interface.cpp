// The native methods of JavaInterface: progress and lives, popups, the mailbox, portals and downloaded documents.
#include <algorithm>
#include <iterator>

#include "app/loading.h"
#include "app/texts/texts.h"
#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/videos.h"
#include "exports/export.h"
#include "exports/records.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/popup_manager.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;
using java::toJava;
using java::toText;

namespace {

// SETTER and GETTER paste their field expression into the function body, so the singletons behind
// these helpers are fetched anew at each call from Java and not when the library loads.
SharedGameData& game() { return *SharedGameData::getSingleton(); }
Configurations& settings() { return *Configurations::getSingleton(); }
LivesCounter& lives() { return *LivesCounter::getSingleton(); }
PopUpManager& popups() { return *PopUpManager::getSingleton(); }
TicketManager& portals() { return *TicketManager::getSingleton(); }

// Both the number of worlds and the world reached are answered with this constant.
constexpr int worlds = 1;

// Holds ids and not words, so the table can be constexpr; the texts are looked up when an error is
// set.
struct SocialError {
  TextId title, text;
};
// Stands for the codes without a text of their own, 0 and 6, and for codes outside the table.
constexpr SocialError unknownError = {text::somethingWentWrong, text::somethingWentWrongHint};
// The position is the code, so an entry may not be moved or removed: sessionExpired is 5, the
// second unknownError holds place 6, and sharingFailed is 12, the last.
constexpr SocialError socialErrors[] = {  // by their codes, from 0
    unknownError,
    {text::syncFailed, text::syncFailedHint},
    {text::noInternet, text::noInternetHint},
    {text::facebookNotEnabled, text::facebookNotEnabledHint},
    {text::loginCancelled, text::loginCancelledHint},
    {text::sessionExpired, text::sessionExpiredHint},
    unknownError,
    {text::accountError, text::accountErrorHint},
    {text::serverDown, text::serverDownHint},
    {text::passwordChanged, text::passwordChangedHint},
    {text::permissionMissing, text::permissionMissingHint},
    {text::noPermissionToShare, text::noPermissionToShareHint},
    {text::sharingFailed, text::sharingFailedHint}};

// A friend may send any number of lives, but only one key and one request of each kind.
bool isInMailbox(const Messagerequestscell& message) {
  // Decided before the stored messages are read, so a received message that is no key never counts
  // as known, even if an equal one is stored.
  if (message.isreceived && message.type != request_kind::key) return false;
  auto stored = SharedGameData::readMessagerequestscell();
  const bool found = std::ranges::any_of(stored, [&](const auto* other) { return other->isLike(message); });
  // The records are read as plain pointers and handed back here, so the search has to be finished
  // first; that is why its result is kept in `found`.
  SocialData::clear(stored);
  return found;
}

}  // namespace

// The player

SETTER(JavaInterface_setIsFacebookLoginSuccesfull, jboolean, game().isFacebookLoginSuccesfull)
GETTER(JavaInterface_getIsFacebookLoginSuccesfull, jboolean, game().isFacebookLoginSuccesfull)
GETTER(JavaInterface_current_1score, jint, game().currentScore)

EXPORT(jint, JavaInterface_getProgressLevel)(JNIEnv*, jclass) { return game().getProgressLevel(); }
EXPORT(jint, JavaInterface_getCurrentLevel)(JNIEnv*, jclass) { return game().getCurrentLevel(); }
EXPORT(jint, JavaInterface_getProgressWorld)(JNIEnv*, jclass) { return worlds; }
EXPORT(void, JavaInterface_updateStatus)(JNIEnv*, jclass) { lives().updateStatus(); }
EXPORT(jint, JavaInterface_getRemainingLives)(JNIEnv*, jclass) { return lives().getRemainingLives(); }
EXPORT(jint, JavaInterface_getRemainingSeconds)(JNIEnv*, jclass) { return lives().getRemainingSeconds(); }
EXPORT(jint, JavaInterface_getFullLives)(JNIEnv*, jclass) { return lives().getFullLives(); }

EXPORT(jint, JavaInterface_getNumberOfWorlds)(JNIEnv*, jclass) {
  log("jvi.getNumberOfWorlds JNI");
  return worlds;
}

EXPORT(void, JavaInterface_addFreeGems)(JNIEnv*, jclass, jint count) {
  // Only negative counts are refused; 0 goes through to the manager.
  if (count < 0) return logf("%d gems are no gift", count);
  BoosterManager::getSingleton()->addFreeGems(count, "unknown");
}

EXPORT(jint, JavaInterface_datesDifferenceNotifications)(JNIEnv*, jclass) {
  // Parts of the date that were never stored are passed as 0.
  return SharedGameData::daysSince(store::get(key::notificationYear, 0), store::get(key::notificationMonth, 0),
                                   store::get(key::notificationDay, 0));
}

// Screens and popups

SETTER(JavaInterface_setNOAdsPopup__Z, jboolean, VideoManager::getSingleton()->noAdsPopupRequested)

EXPORT(jboolean, JavaInterface_isGameScene)(JNIEnv*, jclass) { return OLayer::isCurrent<GameScene>(); }
EXPORT(jboolean, JavaInterface_isLoadingScene)(JNIEnv*, jclass) { return OLayer::isCurrent<LoadingScene>(); }

EXPORT(void, JavaInterface_showPopUp)(JNIEnv*, jclass, jint id) {
  // The id is captured by value, since this call has usually returned by the time the task runs.
  post([id] { popups().ShowPopUp(id); });
}

EXPORT(void, JavaInterface_setFBErrorMessage)(JNIEnv*, jclass, jint code) {
  logf("SetFBErrorMessage: %d", code);
  // The cast turns a negative code into a huge number, so one comparison covers both ends: -1 and
  // 13 both give unknownError, while 12 is still found in the table.
  const SocialError error = size_t(code) < std::size(socialErrors) ? socialErrors[code] : unknownError;
  // The words are fetched now, so a popup opened later shows them in the language that was set
  // when the error arrived.
  popups().fbErrorTitle = std::string(localisedText(error.title));
  popups().fbErrorText = std::string(localisedText(error.text));
}

EXPORT(void, JavaInterface_facebookSharedSucceedRemovePopUpShare)(JNIEnv*, jclass) {
  post([] { popups().facebookSharedSucceedRemovePopUpShare(); });
}

EXPORT(void, JavaInterface_faceBookRequestRespond)(JNIEnv*, jclass, jboolean failed, jboolean closeNow) {
  // Both flags are copied into the task, which does not depend on this call any longer.
  post([=] { popups().faceBookRequestRespond(failed, closeNow); });
}

// The mailbox

EXPORT(jboolean, JavaInterface_isRequestInFile)(JNIEnv* env, jclass, jobject list) {
  const auto messages = readMessages(env, list);
  // The order of the tests matters: the result of reading may hold no list, and back() may not be
  // called on an empty one. Both cases answer false.
  const bool known = messages && !messages->empty() && isInMailbox(messages->back());  // the last one decides
  log("isRequestInFile - returning...");
  return known;
}

EXPORT(void, JavaInterface_insertMessagerequestscell)(JNIEnv* env, jclass, jobject list) {
  auto messages = readMessages(env, list);
  // A list that could not be read stores nothing, while an empty one still goes on as an empty set
  // of records.
  if (!messages) return;
  std::vector<Messagerequestscell*> records;
  // These pointers lead into `messages`, which must not grow from here on and is destroyed when
  // the function returns.
  for (auto& message : *messages) records.push_back(&message);
  SharedGameData::insertMessagerequestscell(records);
}

EXPORT(void, JavaInterface_respondRequestMailbox)(JNIEnv* env, jclass, jstring kind, jboolean accepted) {
  // verifiedRequests is read now and travels with the task, so the answer applies to the requests
  // verified at the time of the call, even if the field changes before the task runs. The kind is
  // converted now because its jstring does not outlive the call.
  post([kind = toText(env, kind), accepted, ids = SyncInterface::getSingleton()->verifiedRequests.get()] {
    popups().respondRequestMailbox(kind, accepted, ids);
  });
}

EXPORT(void, JavaInterface_clear_1mailRequests)(JNIEnv*, jclass) {
  post([] { popups().clearMailMessages(); });
}

EXPORT(void, JavaInterface_filterMessageRequestFileLogOut)(JNIEnv*, jclass) {
  SharedGameData::filterMessageRequestFileLogOut();
}

EXPORT(void, JavaInterface_updateInboxReadFileActionCallback)(JNIEnv*, jclass) {
  // Only the label of the mailbox is refreshed here; no messages are passed along.
  post([] { SyncInterface::getSingleton()->updateMailboxLabel(); });
}

// Portals

SETTER(JavaInterface_isUnlockedWorldPop, jboolean, portals().isUnlockedWorldPop)
SETTER(JavaInterface_portalStatusChangedCloud, jboolean, portals().portalStatusChangedCloud)
SETTER(JavaInterface_tempPortalStatus, jboolean, portals().tempPortalStatus)

EXPORT(jboolean, JavaInterface_isTicketMode)(JNIEnv*, jclass) { return portals().isTicketMode(); }
EXPORT(jint, JavaInterface_checkFBPortalStatus)(JNIEnv*, jclass) { return 0; }  // serves a boolean as well

EXPORT(void, JavaInterface_checkTickets)(JNIEnv* env, jclass, jstring friendId) {
  // The result is dropped; the call only makes sure that the singleton has been fetched before
  // checkTickets runs.
  SyncInterface::getSingleton();
  portals().checkTickets(toText(env, friendId));
}

EXPORT(jstring, JavaInterface_concatNamePNG)(JNIEnv* env, jclass, jstring name) {
  // The name makes a round trip: it is copied out of Java, extended by the manager and returned as
  // a new Java string.
  return toJava(env, portals().concatNamePNG(toText(env, name)));
}

EXPORT(jobject, JavaInterface_getTickets)(JNIEnv* env, jclass) {
  log("getTickets()");
  // The conversion stands between two log lines, so a first line without the second points to
  // getTickets or toJava. The result is returned to Java as a reference made during this call.
  jobject tickets = toJava(env, portals().getTickets());
  log("ticketsystem - about to return");
  return tickets;
}

// Remote settings

SETTER(JavaInterface_friends_1data_1time_1threshold, jdouble, settings().friendsDataTimeThreshold)
GETTER(JavaInterface_get_1friends_1data_1time_1threshold, jdouble, settings().friendsDataTimeThreshold)

EXPORT(jint, JavaInterface_invitable_1enabled)(JNIEnv*, jclass) { return settings().intValue(CONF_INVITATIONS); }

EXPORT(void, JavaInterface_handleJSONConfigurations)(JNIEnv* env, jclass, jstring path) {
  // Java passes a path and not the JSON itself, and the work is done before the call returns.
  settings().getConfigurationsJSON(toText(env, path));
}

EXPORT(void, JavaInterface_handleJSONLevels)(JNIEnv* env, jclass, jstring path) {
  settings().getLevelPatchesJSON(toText(env, path));
}

// What the Java side tells and the game has no use for

EXPORT(void, JavaInterface_TelvoSaveAttribution)(JNIEnv*, jclass, jstring) { log("TELVOAAA"); }
// The empty bodies have to stay as long as Java declares these methods: calling a native method
// whose symbol is not found throws an UnsatisfiedLinkError.
EXPORT(void, JavaInterface_updatePortalFbPictures)(JNIEnv*, jclass) {}
EXPORT(void, JavaInterface_unlockWorld)(JNIEnv*, jclass) {}
EXPORT(void, JavaInterface_updateInvitedFriends)(JNIEnv*, jclass) {}
EXPORT(void, JavaInterface_registerParseErrorEvent)(JNIEnv*, jclass) {}
EXPORT(void, JavaInterface_registerFacebookErrorEvent)(JNIEnv*, jclass) {}
EXPORT(void, JavaInterface_registerInviteEvent)(JNIEnv*, jclass) {}
EXPORT(void, JavaInterface_registerFriendsCount)(JNIEnv*, jclass) {}
// The unnamed parameters keep the signature in step with the Java declaration, though their values
// are not used.
EXPORT(void, JavaInterface_registerInvitationAcceptedEvent)(JNIEnv*, jclass, jstring, jstring) {}
EXPORT(void, JavaInterface_registerHarvestingEvent)(JNIEnv*, jclass, jstring) {}
EXPORT(void, JavaInterface_registerLocalNotificationEvent)(JNIEnv*, jclass, jstring, jstring) {}
