// The native methods of UserDefaults and DatabaseHelper: the stored settings and the local database.
#include "exports/export.h"
#include "platform/login_hammer.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/database.h"
#include "state/keys.h"

using namespace stage;
using java::toJava;
using java::toText;

namespace {

DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }

}  // namespace

// A true value for key::isSignedInOnce goes to noteLogin() instead of the store call below; false
// for the same key is stored like any other setting.
EXPORT(void, UserDefaults_setBooleanForKey)(JNIEnv* env, jclass, jstring key, jboolean value) {
  const std::string name = toText(env, key);
  if (value && name == key::isSignedInOnce) return noteLogin();
  store::set(name, value != JNI_FALSE);
}

// An absent key reads as false, so Java cannot tell it from a stored false.
EXPORT(jboolean, UserDefaults_getBooleanForKey)(JNIEnv* env, jclass, jstring key) {
  return store::get(toText(env, key), false);
}

EXPORT(void, UserDefaults_setStringForKey)(JNIEnv* env, jclass, jstring key, jstring value) {
  store::set(toText(env, key), toText(env, value));
}

// An absent key gives an empty string, the same answer as a stored empty one.
EXPORT(jstring, UserDefaults_getStringForKey)(JNIEnv* env, jclass, jstring key) {
  return toJava(env, store::get(toText(env, key), ""));
}

EXPORT(void, UserDefaults_setIntegerForKey)(JNIEnv* env, jclass, jstring key, jint value) {
  store::set(toText(env, key), value);
}

EXPORT(jint, UserDefaults_getIntegerForKey)(JNIEnv* env, jclass, jstring key) {
  return store::get(toText(env, key), 0);
}

// Here the caller chooses the answer for an absent key. Passing -1, for instance, tells a missing
// count from a stored 0, which the method above cannot do.
EXPORT(jint, UserDefaults_getIntegerForKeyWithDefaultValue)(JNIEnv* env, jclass, jstring key, jint absent) {
  return store::get(toText(env, key), absent);
}

EXPORT(void, UserDefaults_flush)(JNIEnv*, jclass) { store::flush(); }

// In JNI names _1 stands for an underscore, so Java knows this method as
// set_safeToShowPopUpNewProgress. A name changed here must change in the Java class too, or the
// call finds no method.
SETTER(DatabaseHelper_set_1safeToShowPopUpNewProgress, jboolean, database().safeToShowPopUpNewProgress)
GETTER(DatabaseHelper_get_1safeToShowPopUpNewProgress, jboolean, database().safeToShowPopUpNewProgress)
EXPORT(void, DatabaseHelper_set_1dbReadyToOverwriteData)(JNIEnv*, jclass, jboolean ready) {
  database().setReadyToOverwriteData(ready);
}
// The answer comes from canTakeOverLevels() and is not simply the flag last passed to the setter,
// so Java should not expect to read back what it wrote.
EXPORT(jboolean, DatabaseHelper_get_1dbReadyToOverwriteData)(JNIEnv*, jclass) { return database().canTakeOverLevels(); }
SETTER(DatabaseHelper_dbReadyToOverwriteFriendsData, jboolean, database().dbReadyToOverwriteFriendsData)

EXPORT(jobject, DatabaseHelper_getScoresFromDb)(JNIEnv* env, jclass) {
  log("getScoresFromDB");
  // Without the file the scores are not known, and the cloud would take zeros for them.
  jobject scores = toJava(env, database().isWithoutFile() ? std::vector<int>() : database().GetScoresFromDb());
  log("getScoresFromDB - about to return");
  return scores;
}

EXPORT(jobject, DatabaseHelper_getFriendsIDs)(JNIEnv* env, jclass) {
  log("getFriendsIDs");
  jobject ids = toJava(env, database().getFriendsIDs());
  log("getFriendsIDs - about to return");
  return ids;
}

EXPORT(void, DatabaseHelper_deleteFriendsAndScoreRecords)(JNIEnv*, jclass) {
  database().DeleteFriendsAndScoreRecords();
}

EXPORT(void, DatabaseHelper_overwriteLocalDataWithParseData)(JNIEnv*, jclass, jboolean goToMap) {
  database().overwriteLocalDataWithParseData(goToMap);
}
