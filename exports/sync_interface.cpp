// The native methods of SyncInterface: the login, friends, the cloud copy and the connection.
#include "platform/sync_interface.h"

#include "core/discreet.h"
#include "exports/export.h"
#include "exports/records.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/keys.h"

using namespace stage;
using java::toJava;
using java::toText;

namespace {

SyncInterface& social() { return *SyncInterface::getSingleton(); }

// Keeps a state from Java within 0 to 2 and turns the rest into 0: 2 stays 2, while 3 and -1 both
// become 0.
int knownState(jint state) { return state >= 0 && state <= 2 ? state : 0; }

// Empties the value inside the field. It serves texts and lists alike, since both have clear().
void clear(auto& field) {
  field.change([](auto& value) { value.clear(); });
}

// The whole edit is handed to the field as one change. A get followed by a set would lose whatever
// another caller added in between. The lambda refers to the local element, so change() has to run
// it before returning.
void append(auto& field, auto element) {
  field.change([&](auto& list) { list.push_back(std::move(element)); });
}

}  // namespace

// The player

SETTER(SyncInterface_set_1defaultuserid, jstring, social().defaultuserid)
GETTER(SyncInterface_get_1defaultuserid, jstring, social().defaultuserid)
SETTER(SyncInterface_set_1defaultusername, jstring, social().defaultusername)
GETTER(SyncInterface_get_1defaultusername, jstring, social().defaultusername)
SETTER(SyncInterface_set_1userEncodedId, jstring, social().userEncodedId)
GETTER(SyncInterface_userEncodedId, jstring, social().userEncodedId)
SETTER(SyncInterface_set_1userDecodedID, jstring, social().userDecodedID)
SETTER(SyncInterface_set_1giveGemsConnect, jboolean, social().giveGemsConnect)
GETTER(SyncInterface_get_1giveGemsConnect, jboolean, social().giveGemsConnect)
SETTER(SyncInterface_setIsMultipleFacebookAccountPopupActive, jboolean, social().IsMultipleFacebookAccountPopupActive)
GETTER(SyncInterface_getIsMultipleFacebookAccountPopupActive, jboolean, social().IsMultipleFacebookAccountPopupActive)
GETTER(SyncInterface_get_1user_1fb_1current_1state, jint, social().user_fb_current_state)

EXPORT(void, SyncInterface_clear_1defaultuserid)(JNIEnv*, jclass) { clear(social().defaultuserid); }
EXPORT(void, SyncInterface_clear_1defaultusername)(JNIEnv*, jclass) { clear(social().defaultusername); }

EXPORT(void, SyncInterface_set_1user_1fb_1current_1state)(JNIEnv*, jclass, jint state) {
  social().user_fb_current_state = knownState(state);
}

// Java passes no id here: it is read from the settings, so it must be stored under key::facebookId
// before this call. Otherwise an empty id is passed on.
EXPORT(void, SyncInterface_didFinishConnectingWithFacebook)(JNIEnv*, jclass) {
  social().didFinishConnectingWithFacebook(store::get(key::facebookId, ""));
}

EXPORT(void, SyncInterface_showUpdatedProgressPopup)(JNIEnv*, jclass, jboolean variant) {
  social().showUpdatedProgressPopup(variant);
}

// The cloud copy

SETTER(SyncInterface_set_1shouldSyncOnActive, jboolean, social().shouldSyncOnActive)
GETTER(SyncInterface_get_1shouldSyncOnActive, jboolean, social().shouldSyncOnActive)
SETTER(SyncInterface_set_1isSyncRunning, jboolean, social().isSyncRunning)
GETTER(SyncInterface_get_1isSyncRunning, jboolean, social().isSyncRunning)
SETTER(SyncInterface_tempProgressLevel__I, jint, social().tempProgressLevel)
GETTER(SyncInterface_tempProgressLevel__, jint, social().tempProgressLevel)
SETTER(SyncInterface_tempProgressWorld__I, jint, social().tempProgressWorld)
GETTER(SyncInterface_tempProgressWorld__, jint, social().tempProgressWorld)

EXPORT(void, SyncInterface_tempParseLevels_1Clear)(JNIEnv*, jclass) { clear(social().tempParseLevels); }

// The scores come over one at a time, and their place in the list is the order of the calls. Java
// has to call tempParseLevels_Clear first, or the new scores land behind those of the previous
// transfer.
EXPORT(void, SyncInterface_tempParseLevels_1PushBack)(JNIEnv*, jclass, jint score) {
  append(social().tempParseLevels, score);
}

EXPORT(void, SyncInterface_set_1lastUpdatedAt)(JNIEnv*, jclass, jint time) {
  logf("Time: %d", time);
  social().lastUpdatedAt = time;
}

// The time is kept as an int and widened to a Java long on the way out, though the setter takes an
// int. It is read once, so that the logged value and the returned one agree.
EXPORT(jlong, SyncInterface_get_1lastUpdatedAt)(JNIEnv*, jclass) {
  const int time = social().lastUpdatedAt;
  logf("Time to return: %d", time);
  return time;
}

EXPORT(void, SyncInterface_clear_1ticketSystem)(JNIEnv*, jclass) { clear(social().ticketsystem); }

// Adds one id behind those already there; a fresh list needs clear_ticketSystem first.
EXPORT(void, SyncInterface_ticketsystemPushBack)(JNIEnv* env, jclass, jstring friendId) {
  append(social().ticketsystem, toText(env, friendId));
}

EXPORT(jobject, SyncInterface_ticketsystem)(JNIEnv* env, jclass) {
  log("ticketsystem()");
  jobject tickets = toJava(env, social().ticketsystem.get());
  log("ticketsystem - about to return");
  return tickets;
}

// Friends. The permission crosses as a whole int, so that Java may declare it as an int or as a boolean.

GETTER(SyncInterface_get_1current_1friends_1permission, jint, social().current_friends_permission)
GETTER(SyncInterface_get_1friendsDataState, jint, social().friendsDataState)

EXPORT(void, SyncInterface_set_1current_1friends_1permission)(JNIEnv*, jclass, jint granted) {
  // The change goes through a method of SyncInterface, while the getter above reads the field
  // directly. Assigning the field here would bypass whatever that method does besides.
  social().setUserFriendsPermissions(granted);
}

EXPORT(void, SyncInterface_set_1friendsDataState)(JNIEnv*, jclass, jint state) {
  social().friendsDataState = knownState(state);
}

EXPORT(void, SyncInterface_friendstruct_1Clear)(JNIEnv*, jclass) { clear(social().friendstruct); }

// When the class or a field cannot be found, the friends already held stay as they are. An empty
// Java list is a valid answer and does replace them, with no friends.
EXPORT(void, SyncInterface_friendstruct)(JNIEnv* env, jclass, jobject list) {
  if (auto friends = readFriends(env, list)) social().friendstruct = std::move(*friends);
}

EXPORT(void, SyncInterface_friendsPlayed)(JNIEnv*, jclass, jint count) {
  logf("%s %d", __func__, count);
  social().friendsPlayed = count;
}

// The achievements belong to the stage thread, whose popup reorders them.
EXPORT(void, SyncInterface_saveAndSyncAchievements)(JNIEnv*, jclass) {
  // The work is queued for the stage thread, so the return of this call does not tell Java that
  // the achievements have been saved.
  post([] { social().saveAndSynchAchievments(); });
}

// Java learns just whether a path was found, not the path itself. The name passes through
// discreet() before it is logged; keep it so when changing the message.
EXPORT(jboolean, SyncInterface_findDownloadedPath)(JNIEnv* env, jclass, jstring name) {
  const std::string file = toText(env, name);
  const bool found = !social().findDownloadedPath(file).empty();
  logf("SC->findDownloadedPath: %s | %d", discreet(file).c_str(), found);
  return found;
}

// Requests, invitations and shares

SETTER(SyncInterface_isFinalFacebookWindowRequest__Z, jboolean, social().isFinalFacebookWindowRequest)
GETTER(SyncInterface_isFinalFacebookWindowRequest__, jboolean, social().isFinalFacebookWindowRequest)
SETTER(SyncInterface_isReadyToReadRequest__Z, jboolean, social().isReadyToReadRequest)
GETTER(SyncInterface_isReadyToReadRequest__, jboolean, social().isReadyToReadRequest)
SETTER(SyncInterface_invitedFriends__I, jint, social().invitedFriends)
GETTER(SyncInterface_invitedFriends__, jint, social().invitedFriends)
SETTER(SyncInterface_unlockPortalInvitedFriends, jint, social().unlockPortalInvitedFriends)
GETTER(SyncInterface_selectedInvitableFriends, jobject, social().selectedInvitableFriends)
GETTER(SyncInterface_sharing_1Type, jint, social().sharing_Type)
GETTER(SyncInterface_friendsPassed, jint, social().friendsPassed)

EXPORT(void, SyncInterface_askForFriendsRequest)(JNIEnv*, jclass, jboolean on) {
  logf("Ask for friends set to: %d", on != JNI_FALSE);
  social().askForFriendsRequest = on;
}

EXPORT(jboolean, SyncInterface_getAskForFriendsRequest)(JNIEnv*, jclass) {
  const bool on = social().askForFriendsRequest;
  logf("Ask for friends get is: %d", on);
  return on;
}

// Replaces the whole list, unlike the methods that push one element, so no clearing is needed
// beforehand.
EXPORT(void, SyncInterface_verifiedRequests)(JNIEnv* env, jclass, jobject ids) {
  social().verifiedRequests = java::toTexts(env, ids);
}

EXPORT(void, SyncInterface_verifiedRequests_1Clear)(JNIEnv*, jclass) { clear(social().verifiedRequests); }
// The argument is an amount to add, not a new total: with the counter at 5, a call with 2 makes it
// 7. shareCount below works the same way.
EXPORT(void, SyncInterface_counterRequestMailbox)(JNIEnv*, jclass, jint more) {
  social().counterRequestMailbox += more;
}
EXPORT(void, SyncInterface_selectedInvitableFriendsClear)(JNIEnv*, jclass) { clear(social().selectedInvitableFriends); }
EXPORT(void, SyncInterface_resetInviteTime)(JNIEnv*, jclass) { social().resetInviteTime(); }
EXPORT(void, SyncInterface_shareCount)(JNIEnv*, jclass, jint more) { social().shareCount += more; }
// Java reads the names by asking for this size and then for each index below it. The list may
// change between those calls, so the reader of names checks the index again.
EXPORT(jint, SyncInterface_shareFriend_1Size)(JNIEnv*, jclass) { return jint(social().shareFriendNames.get().size()); }

// The copy makes the check and the read use the same list, even if the field changes meanwhile. A
// negative index becomes a huge size_t and fails the comparison, so -1 gives an empty string, as
// does an index equal to the size.
EXPORT(jstring, SyncInterface_shareFriend_1GetName)(JNIEnv* env, jclass, jint index) {
  const std::vector<std::string> names = social().shareFriendNames;
  return toJava(env, size_t(index) < names.size() ? names[size_t(index)] : "");
}

// News for the running screen

EXPORT(void, SyncInterface_connectionOn)(JNIEnv*, jclass) {
  // This call and the ones below reach the running screen, which belongs to the stage thread, so
  // they are posted there instead of being run on the Java thread that brings the news.
  post([] { social().connectionOn(); });
}

EXPORT(void, SyncInterface_connectionOff)(JNIEnv*, jclass) {
  post([] { social().connectionOff(); });
}

EXPORT(void, SyncInterface_wifiLost)(JNIEnv*, jclass) {
  post([] { social().wifiLost(); });
}

EXPORT(void, SyncInterface_updateMailboxLabel)(JNIEnv*, jclass) {
  post([] { social().updateMailboxLabel(); });
}

EXPORT(void, SyncInterface_startSyncing)(JNIEnv*, jclass) {
  post([] { social().startSyncing(); });
}

EXPORT(void, SyncInterface_endSyncing)(JNIEnv*, jclass, jboolean succeeded) {
  // The result is captured by value because the lambda may run after this call has returned and
  // its parameters are gone.
  post([succeeded] { social().endSyncing(succeeded); });
}
