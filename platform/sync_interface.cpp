// The network, friends' pictures, the login, the cloud copy and invitations.
#include "platform/sync_interface.h"

#include <fstream>

#include "core/discreet.h"
#include "economy/timed_items.h"
#include "platform/achievements.h"
#include "platform/analytics.h"
#include "platform/java.h"
#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Pictures are named after ids that come from outside.
bool isPlainFileName(const std::string& name) {
  // The length is spelled out because a view made from the bare literal would end before the zero
  // character, which would then be allowed in names.
  constexpr std::string_view forbidden("/\\\0", 3);
  // Two dots in a row are refused anywhere, so "a..b.png" fails as well as "..".
  return !name.empty() && name.find_first_of(forbidden) == name.npos && name.find("..") == name.npos;
}

// Hands back the outcome of the call itself. Callers compare it with `java::done` or
// `java::noMethod`, or drop it when nothing depends on it.
java::Outcome tellSocial(const char* method, java::Arguments arguments = {}) {
  return java::call(java::socialManager, method, arguments);
}

}  // namespace

bool SyncInterface::init() {
  // Until this has run, the three fields hold their defaults of 0 and false, not what the store
  // remembers from earlier runs.
  retrieveAchievmentsCounters();
  unlockPortalInvitedFriends = store::get(key::friendsInvitedForPortal, 0);
  current_friends_permission = store::get(key::friendsPermission, 0) != 0;
  return true;
}

bool SyncInterface::isNetworkAvailable() {
  // Asks the Java side afresh each time and keeps nothing, so two calls in a row may differ.
  const bool available = java::ask<bool>(java::activity, "isNetworkAvailable").value;
  logf("isNetworkAvailable()? %d", available);
  log(available ? "Network on" : "Network off");
  return available;
}

std::string SyncInterface::getImagesDirectory() { return files::writable(); }

std::string SyncInterface::findDownloadedPath(const std::string& file) {
  const std::string path = getImagesDirectory() + file;
  logf("FindDownloadedPath: %s%s", getImagesDirectory().c_str(), discreet(file).c_str());
  // The name is checked before the disk is touched. Opening the file as well rules out one that
  // exists but cannot be read.
  return isPlainFileName(file) && files::exists(path) && std::ifstream(path) ? path : "";
}

Picture SyncInterface::friendPicture(const std::string& file) {
  const std::string directory = getImagesDirectory();
  // Leaderboard rows carry the whole path, whose slashes would fail the check below. Cutting the
  // directory off first brings both forms to the same plain name, and the path is then rebuilt
  // from our own directory.
  const std::string name = file.starts_with(directory) ? file.substr(directory.size()) : file;
  // An empty picture stands both for a refused name and for a file that is not there yet, so the
  // caller cannot tell them apart.
  if (!isPlainFileName(name) || !files::exists(directory + name)) return {};
  return Picture::file(directory + name);
}

bool SyncInterface::isFacebookSessionActive() {
  const bool active = java::ask<bool>(java::socialManager, "isSessionActive").value;
  logf("Session Active?: %d", active);
  return active;
}

bool SyncInterface::signInToFacebook() { return tellSocial("parseFacebookLoginV4") == java::done; }
void SyncInterface::signOutOfFacebook() { tellSocial("parseFacebookLogOut", {false}); }
void SyncInterface::cancelLogin() { tellSocial("parseFacebookCancelLogout"); }

// Passes both values on unchanged. The result is true for `java::done` alone, so a missing method
// counts as a failure.
bool SyncInterface::continueFacebookLoginForNewUser(bool variant, int choice) {
  return tellSocial("resetDifferentUserProgress", {variant, choice}) == java::done;
}

// The id is not used. Once the flag is found set in the store, no event goes out; otherwise the
// event carries the level at this moment, and an empty installation date if none was stored.
void SyncInterface::didFinishConnectingWithFacebook(const std::string&) {
  log("Analytics Correct");
  if (store::get(key::isSignedInOnceForAnalytics, false)) return;
  const int level = SharedGameData::getSingleton()->getProgressLevel();
  AnalyticsManagerV2::getSingleton()->sendEvent("Social_Network_Connect",
                                                {{"Name", "Facebook"},
                                                 {"Level", std::to_string(level)},
                                                 {"Installation_Date", store::get(key::installTimestamp, "")}});
}

bool SyncInterface::UserFriendsPermissions() {
  return java::ask<bool>(java::socialManager, "userFriendsPermissions").value;
}

bool SyncInterface::callFriendsPermission() { return tellSocial("requestUserFriendsPermission") == java::done; }

// Sets the field and the store together, so that the next `init` restores the same answer.
// Anything but 0 counts as granted: a 2 is stored as 1. The flush keeps the choice from waiting
// for a later write.
void SyncInterface::setUserFriendsPermissions(int granted) {
  current_friends_permission = granted != 0;
  store::set(key::friendsPermission, granted ? 1 : 0);
  store::flush();
}

void SyncInterface::updateUserDataParse() {
  auto& database = *DatabaseHelper::getSingleton();
  // This has to come before the scores are read: while levels are awaited from the cloud, the
  // local progress must not replace them there.
  if (database.awaitsLevels()) return log("The cloud's levels come first, so it gets none");
  const std::vector<int> scores = database.GetScoresFromDb();
  // An empty list or a database without its file says nothing about the player's real scores, and
  // uploading it would put that in place of the cloud's copy.
  if (scores.empty() || database.isWithoutFile())
    return log("The scores cannot be read, so the cloud keeps what it has");
  constexpr int world = 1;
  tellSocial("updateUserCloud", {SharedGameData::getSingleton()->getProgressLevel(), world, scores, false});
}

// Unlike `updateUserDataParse`, this has no guards and sends just what it is given, so the caller
// answers for the scores.
void SyncInterface::updateResetedUserParse(int first, int second, const std::vector<int>& scores) {
  tellSocial("updateUserParseReset", {first, second, scores});
}

void SyncInterface::developModeSetParseObject(int first, int second) {
  tellSocial("developModeUpdate", {first, second});
}

void SyncInterface::InviteFriends() { tellSocial("inviteFacebookFriendsViaWebDialog"); }
void SyncInterface::InviteFriendsViaFBMessenger() { tellSocial("inviteFriendsViaFBMessenger"); }
void SyncInterface::sendSmsInv() { java::call(java::newMailDelegate, "inviteViaEmail"); }

void SyncInterface::ShareDialog() {
  // Only a missing method is logged; other failures of the call pass silently, as there is no
  // result to return.
  if (tellSocial("shareActions") == java::noMethod) log("Couldn't get ShareActions method");
}

void SyncInterface::resetInviteTime() { ShopManager::getSingleton()->resetInvitePopup(); }

// Hands the same count to every achievement of the friends group and leaves other groups alone.
// The count comes from `friendsPlayed`, not from the store, so `retrieveAchievmentsCounters` or a
// Java thread must have set it first.
void SyncInterface::saveAndSynchAchievments() {
  auto& manager = *GamecenterManager::getSingleton();
  for (const Achievement* achievement : manager.achievements) {
    if (achievement->getAchievementGroup() == GROUP_FRIENDS)
      manager.updateAchievment(achievement->getId(), friendsPlayed);
  }
}

// Overwrites the field, so a newer count that was not stored is lost here.
void SyncInterface::retrieveAchievmentsCounters() { friendsPlayed = store::get(key::friendsPlayed, 0); }
