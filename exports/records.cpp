/*
 * Copies two kinds of Java record list into C++ vectors. Each reader looks up the record's class
 * and then its fields, and tests the RecordType once after the last lookup, because a failed
 * lookup empties the type for good. The walk over the list starts after that test, so the field
 * ids used in it are valid ones.
 */
#include "exports/records.h"

#include "platform/java_values.h"
#include "stage/log.h"

using namespace stage;

namespace {

// A class of records, and whether all that was asked of it is there.
class RecordType {
 public:
  // Members are initialised in the order of their declaration, so the frame is opened before the
  // class is looked up; keep type declared below frame.
  RecordType(JNIEnv* env, const char* name) : env(env), frame(env), type(java::applicationClass(env, name)) {}
  explicit operator bool() const { return type != nullptr; }

  // A missing field leaves a Java exception pending, which must be dealt with before the next JNI
  // lookup. It also sets type to null, so later calls skip the lookup and return null.
  jfieldID field(const char* name, const char* signature = "Ljava/lang/String;") {
    jfieldID id = type ? env->GetFieldID(type, name, signature) : nullptr;
    if (java::caught(env, name)) type = nullptr;
    return id;
  }

  std::string text(jobject record, jfieldID id) const { return java::toText(env, env->GetObjectField(record, id)); }

  void forEach(jobject list, auto take) const {
    java::forEach(env, list, type, [&](jobject record) {
      if (!record) return log("A record from Java is null or of another class");
      // The strings and lists read from a record are local references; a frame for each record
      // keeps a long list from piling them up.
      java::LocalFrame fieldsOfThisOne(env);
      take(record);
    });
  }

 private:
  JNIEnv* env;
  java::LocalFrame frame;
  jclass type;
};

}  // namespace

std::optional<std::vector<friendsdata>> readFriends(JNIEnv* env, jobject list) {
  log("friendstruct()");
  logf("friendstruct - size: %d", java::sizeOf(env, list));
  RecordType type(env, "StructureTypes$friendsdata");
  const jfieldID name = type.field("name"), id = type.field("friendid"), date = type.field("date");
  const jfieldID scores = type.field("levelscore", "Ljava/util/ArrayList;"), level = type.field("current_level", "I");
  if (!type) return {};

  std::vector<friendsdata> friends;
  type.forEach(list, [&](jobject record) {
    friends.push_back({.name = type.text(record, name),
                       .friendid = type.text(record, id),
                       .levelscore = java::toNumbers(env, env->GetObjectField(record, scores)),
                       .current_level = env->GetIntField(record, level),
                       .date = type.text(record, date)});
  });
  return friends;
}

std::optional<std::vector<Messagerequestscell>> readMessages(JNIEnv* env, jobject list) {
  log("isRequestInFile()");
  logf("requestVecNative - size: %d", java::sizeOf(env, list));
  RecordType type(env, "StructureTypes$Messagerequestscell");
  const jfieldID name = type.field("name"), image = type.field("image"), sender = type.field("iduser");
  const jfieldID kind = type.field("type"), object = type.field("objectid"), received = type.field("isreceived", "Z");
  if (!type) return {};
  log("Messagerequestscell - getting struct field ids");

  log("isRequestInFile - begin for");
  std::vector<Messagerequestscell> messages;
  type.forEach(list, [&](jobject record) {
    // The number counts the records taken so far, not places in the list: with a null in the
    // middle of three, 0 and 1 are logged.
    logf("requestVecNative - i: %zu", messages.size());
    messages.emplace_back(type.text(record, name), type.text(record, image), type.text(record, sender),
                          type.text(record, kind), type.text(record, object), env->GetBooleanField(record, received));
  });
  log("isRequestInFile - done for");
  return messages;
}
