/*
 * Passes the game's requests to the host activity by method name. The helpers tell and ask log the
 * entry, call the activity object and note when there was none; tellClass and askClass address the
 * activity's class and drop the outcome. Some members call the Java side directly, mostly to log
 * less. Nothing is stored here, and a question that could not be put gives the default value of
 * its type.
 */
#include "platform/jni_manager.h"

#include "platform/java.h"
#include "stage/log.h"

using namespace stage;

namespace {

// Only a missing receiver is logged here. Callers that care about a missing method compare the
// returned outcome themselves.
void logIfUnreached(java::Outcome outcome, const char* entry) {
  if (outcome == java::noReceiver) logf("%s failed getStaticObjectJNI", entry);
}

// Calls the activity, and tells the log of it under the name `entry`.
java::Outcome tell(const char* entry, const char* method, java::Arguments arguments = {}) {
  log(entry);
  const java::Outcome outcome = java::call(java::activity, method, arguments);
  logIfUnreached(outcome, entry);
  return outcome;
}

// `yes` stays false unless the call was done, so false can mean either a Java "no" or a call that
// failed.
bool ask(const char* entry, const char* method, java::Arguments arguments = {}) {
  log(entry);
  const auto [yes, outcome] = java::ask<bool>(java::activity, method, arguments);
  logIfUnreached(outcome, entry);
  return yes;
}

void tellClass(const char* entry, const char* method, java::Arguments arguments) {
  log(entry);
  java::call(java::activityClass, method, arguments);
}

std::string askClass(const char* method) { return java::ask<std::string>(java::activityClass, method).value; }

}  // namespace

void jniManager::connectTappedJNI() { tell("connectTappedJNI", "connectTapped"); }
void jniManager::disconnectTappedJNI() { tell("disconnectTappedJNI", "disconnectTapped"); }
void jniManager::showAchievmentsJNI() { tell("showAchievmentsJNI", "showAchievementsRequested"); }
void jniManager::achievementsTappedJNI() { tell("achievementsTappedJNI", "achievementsTapped"); }
void jniManager::leaderBoardTappedJNI() { tell("leaderBoardTappedJNI", "leaderBoardTapped"); }
void jniManager::showLeaderBoardsJNI() { tell("showLeaderBoardsJNI", "showLeaderboardsRequested"); }
void jniManager::resetAchievmentsJNI() { tell("resetAchievmentsJNI", "resetAchievments"); }
void jniManager::loadLeaderBoardsJNI() { tell("loadLeaderBoardsJNI", "loadLeaderBoards"); }
// Goes past tell, so neither the call nor a missing activity is logged here.
void jniManager::loadAchievementsJNI() { java::call(java::activity, "loadAchievements"); }

void jniManager::setisUpdateAchievementsNeedJNI() {
  tell("setisUpdateAchievementsNeedJNI", "setisUpdateAchievementsNeedJNI");
}

void jniManager::submitScoreLeaderBoardJNI(const std::string& id, int score) {
  // The types and order of the arguments make up the signature: Java must offer
  // submitScoreLeaderBoard with a String and then an int, or the outcome is noMethod.
  tell("submitScoreLeaderBoardJNI", "submitScoreLeaderBoard", {id, score});
}

void jniManager::updateAchievementJNI(const std::string& id, int percent) {
  // An empty id is reported but still sent on.
  if (id.empty()) log("Warning: an achievement without an id");
  // The cast chooses the signature: 50 goes out as 50.0f, and a plain int would look for a method
  // that takes an int.
  if (tell("updateAchievementJNI", "updateAchievement", {id, float(percent)}) == java::noMethod) {
    log("updateAchievementJNI failed updateAchievement");
  }
}

void jniManager::cacheVideoJNI(int video) { tellClass("cacheVideoJNI", "cacheVideo", {video}); }
void jniManager::showVideoJNI(int video) { tellClass("showVideoJNI", "showVideo", {video}); }
void jniManager::showInterstitial() { tell("showInterstitialJNI", "showInterstitial"); }
bool jniManager::isRewardVideoReady() { return ask("isRewardVideoReadyJNI", "isRewardVideoReady"); }

// False also when the question failed, so an unreachable Java side reads as a cap that is not
// reached.
bool jniManager::isPlacementCappedReached(const std::string& placement) {
  return ask("isPlacementCappedReached", "isPlacementCappedReached", {placement});
}

void jniManager::showRewardVideo(const std::string& placement) {
  tell("showRewardVideoJNI", "showRewardVideo", {placement});
}

void jniManager::requestProductsJNI() {
  if (tell("requestProductsJNI", "inAppsRequestProducts") == java::noMethod) {
    log("requestProductsJNI failed inAppsRequestProducts");
  }
}

// True says that the Java method was called and did not throw. It does not say that anything was
// bought; that news comes later through the exports.
bool jniManager::buyProduct(const std::string& productId) {
  logf("buyProduct %s", productId.c_str());
  const java::Outcome outcome = java::call(java::activity, "inAppBuyProduct", {productId});
  logIfUnreached(outcome, "buyProduct");
  return outcome == java::done;
}

void jniManager::openGooglePlayLinkJNI() { java::call(java::activityClass, "openGooglePlayLink"); }
void jniManager::googlePlayClearOpenJNI() { java::call(java::activityClass, "googlePlayClearOpenJNI"); }

void jniManager::simulateHomeButtonJNI() {
  logIfUnreached(java::call(java::activity, "simulateHomeButtonJNI"), "simulateHomeButtonJNI");
}

void jniManager::getAdvId() { java::call(java::activityClass, "getAdvId"); }
std::string jniManager::getDeviceId() { return askClass("getDeviceId"); }
std::string jniManager::getLanguageAndLocale() { return askClass("getLanguageAndLocale"); }

void jniManager::logEventD2DJNI(const std::string& first, const std::string& second) {
  // The log shows logEventJNI while the Java method is logEventD2D, so a search for one will not
  // find the other.
  tellClass("logEventJNI", "logEventD2D", {first, second});
}

void jniManager::playSoundEffect(const std::string& file, bool loop) {
  log("EPEKSA IXON");
  constexpr float pitch = 1, pan = 0, gain = 1;
  // The number is dropped, yet it must be asked for: the return type is part of a JNI signature.
  // The three floats must remain floats for the same reason.
  java::ask<int>(java::soundClass, "playEffect", {file, loop, pitch, pan, gain});
}

// The answer is not used; asking for a bool selects the Java method that returns one.
void jniManager::testBoolJNI() { java::ask<bool>(java::activity, "testBoolJNI"); }
void jniManager::showAlertViewJNI() { java::call(java::activity, "showAlertViewJNI"); }
std::string jniManager::testStaticStringJNI() { return askClass("testStaticStringJNI"); }
