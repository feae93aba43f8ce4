// The Java machine, and texts and lists as they cross between it and the game. What is null reads as
// empty. Whatever returns an object returns a local reference, or null when the machine has no room for it.
#pragma once

#include <jni.h>

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace java {

// For JNI_OnLoad, where the application's classes can be found from.
void join(JavaVM* machine, JNIEnv* env);
void leave();  // for tests: as if there were no Java side

JNIEnv* environment();  // of this thread, which is attached as long as it lives; null without a machine
bool caught(JNIEnv* env, const char* what);              // clears and logs the pending exception, if there is one
jclass applicationClass(JNIEnv* env, const char* name);  // "AppActivity"; null when it is missing

// Releases all local references that are made during its life.
class LocalFrame {
 public:
  explicit LocalFrame(JNIEnv* env);
  ~LocalFrame();
  LocalFrame(const LocalFrame&) = delete;
  LocalFrame& operator=(const LocalFrame&) = delete;

 private:
  JNIEnv* env;
  bool pushed;
};

// Texts go by way of UTF-16, since Java's own UTF-8 is not the standard one. What is broken becomes U+FFFD.
jstring toJava(JNIEnv* env, std::string_view text);
jobject toJava(JNIEnv* env, const std::vector<int>& numbers);
jobject toJava(JNIEnv* env, const std::vector<std::string>& texts);
std::string toText(JNIEnv* env, jobject text);
std::vector<int> toNumbers(JNIEnv* env, jobject list);
std::vector<std::string> toTexts(JNIEnv* env, jobject list);

int sizeOf(JNIEnv* env, jobject list);
// Hands over each element, or null for one that is no `type`, and releases it afterwards.
void forEach(JNIEnv* env, jobject list, jclass type, const std::function<void(jobject)>& take);

}  // namespace java
