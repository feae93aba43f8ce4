// The native methods of the activity: the store, videos, game services, and the life of the process.
#include "economy/purchases.h"
#include "economy/videos.h"
#include "exports/export.h"
#include "platform/achievements.h"
#include "platform/telvo.h"
#include "popups/popup_manager.h"
#include "stage/frame.h"
#include "stage/log.h"
#include "state/configurations.h"
#include "state/shared_game_data.h"

using namespace stage;
using java::toText;

namespace {

// Callers pass __func__, which inside an EXPORT is the whole JNI name with its Java_ prefix, so
// the log shows exactly the symbol that Java called.
void enter(const char* name) { logf("JNICALL %s", name); }

inAppManager& purchases() { return *inAppManager::getSingleton(); }

// Callers must be ready for a null result, which means that no board has this id.
LeaderBoard* leaderBoard(JNIEnv* env, jstring id) {
  return GamecenterManager::getSingleton()->findLeaderBoard(toText(env, id));
}

}  // namespace

// Videos

EXPORT(void, AppActivity_videoCantPlay)(JNIEnv*, jobject) { enter(__func__); }
// Of the video calls only succesfullyWatched does anything; the others leave a line in the log.
EXPORT(void, AppActivity_videoEnded)(JNIEnv*, jobject) { enter(__func__); }
EXPORT(void, AppActivity_willDisplayVideo)(JNIEnv*, jobject) { enter(__func__); }
EXPORT(void, AppActivity_unsuccesfullyWatched)(JNIEnv*, jobject) { enter(__func__); }

EXPORT(void, AppActivity_succesfullyWatched)(JNIEnv*, jobject) {
  enter(__func__);
  VideoManager::getSingleton()->giveReward();
}

// The store

EXPORT(void, AppActivity_setinAppsData)(JNIEnv* env, jobject, jstring prices, jstring others) {
  enter(__func__);
  // The texts are copied before posting, because a jstring and the JNIEnv belong to the current
  // call and thread and may not be used when the task runs later.
  post([prices = toText(env, prices), others = toText(env, others)] {
    purchases().setProductVectorData(prices, others);
  });
}

EXPORT(void, AppActivity_logPurchaseTelvo)
(JNIEnv* env, jobject, jstring item, jstring price, jstring currency, jstring transactionId, jstring receipt) {
  enter(__func__);
  Telvo::logPurchase(toText(env, item), toText(env, price), toText(env, currency), toText(env, transactionId),
                     toText(env, receipt));
}

EXPORT(void, AppActivity_purchaseSuccesfully)(JNIEnv* env, jobject, jstring key) {
  enter(__func__);
  // purchaseReported runs before Java gets control back, whereas the two failures below are
  // posted.
  purchases().purchaseReported(toText(env, key));
}

EXPORT(void, AppActivity_purchaseFailed)(JNIEnv*, jobject) {
  enter(__func__);
  // The task captures nothing and looks up the manager only when it runs.
  post([] { purchases().purchaseFailed(); });
}

EXPORT(void, AppActivity_purchaseFailedAlreadyOwn)(JNIEnv*, jobject) {
  enter(__func__);
  post([] { purchases().purchaseFailedAlreadyOwn(); });
}

EXPORT(void, AppActivity_removeBlocker)(JNIEnv*, jobject) {
  enter(__func__);
  post([] { PopUpManager::getSingleton()->removeBlocker(); });
}

EXPORT(void, AppActivity_setproductPurchasedButNotConsumed)(JNIEnv*, jobject, jboolean on) {
  enter(__func__);
  purchases().setproductPurchasedButNotConsumed(on);
}

// Game services. That the platform knows no value does not wipe out the one that it told before.

EXPORT(void, AppActivity_setGameCenterHighScore)(JNIEnv* env, jobject, jstring id, jint score) {
  enter(__func__);
  logf("setGameCenterHighScore %s %d", toText(env, id).c_str(), score);
  LeaderBoard* board = leaderBoard(env, id);
  if (!board) return;
  // The untold value is skipped only when the board holds something else; if the board is itself
  // untold, storing it again changes nothing.
  if (score == LeaderBoard::untold && board->getGameCenterHighScore() != score) return log("ignore it");
  logf("submit %s %d", board->getID().c_str(), score);
  board->setGameCenterHighScore(score);
}

EXPORT(void, AppActivity_setGameCenterRank)(JNIEnv* env, jobject, jstring id, jint rank) {
  enter(__func__);
  // An untold rank is dropped whatever the board holds, and so is a rank for an unknown id.
  if (LeaderBoard* board = leaderBoard(env, id); board && rank != LeaderBoard::untold) board->setgameCenterRank(rank);
}

EXPORT(void, AppActivity_setGameCenterWorldBest)(JNIEnv* env, jobject, jstring id, jint score) {
  enter(__func__);
  if (LeaderBoard* board = leaderBoard(env, id)) board->setGameCenterWorldBest(score);
}

EXPORT(void, AppActivity_setPercentageGameCenter)(JNIEnv* env, jobject, jstring id, jfloat percent) {
  enter(__func__);
  // The id goes straight to the manager, with no leaderboard looked up first.
  GamecenterManager::getSingleton()->setPercentageGameCenter(toText(env, id), percent);
}

EXPORT(void, AppActivity_synchLeaderBoards)(JNIEnv*, jobject) {
  enter(__func__);
  GamecenterManager::getSingleton()->synchLeaderBoards();
}

EXPORT(void, AppActivity_synchAchievement)(JNIEnv*, jobject) {
  enter(__func__);
  GamecenterManager::getSingleton()->synchAchievement();
}

// The process

EXPORT(void, AppActivity_initialiseNativeSingletons)(JNIEnv*, jobject) {
  enter(__func__);
  // The returned pointer is not needed; the call is made for its effect. The log lines ending in 2
  // and 3 follow the two calls, so the last one written shows how far the start has come.
  Configurations::getSingleton();
  logf("JNICALL %s2", __func__);
  GamecenterManager::getSingleton();
  logf("JNICALL %s3", __func__);
}

EXPORT(void, AppActivity_retreiveUserDefaultsAnalytic)(JNIEnv*, jobject) {
  enter(__func__);
  // Nothing is read or returned here; fetching the singleton is all that this call does.
  SharedGameData::getSingleton();
}

// Whatever the name says, this calls quit and does nothing to the music itself.
EXPORT(void, AppActivity_stopMusicPlease)(JNIEnv*, jobject) {
  enter(__func__);
  quit();
}

EXPORT(void, AppActivity_clearMemory)(JNIEnv*, jobject) {
  enter(__func__);
  // Posted, so the cleaning has not necessarily happened when Java gets control back.
  post([] { SharedGameData::getSingleton()->cleanMemory(); });
}

EXPORT(void, AppActivity_enableSoundAllergy)(JNIEnv*, jobject) {
  enter(__func__);
  // The flag can only be switched on from here; there is no export in this group that clears it.
  SharedGameData::getSingleton()->soundAllergy = true;
}
