/*
 * Runs one Java machine in this process and drives the class StandIn in it by static calls that
 * pass texts. The first JavaSide starts the machine, which stays for later ones; each JavaSide
 * then hands it to JNI_OnLoad before it opens its folder, and calls java::leave at its end. The
 * other methods go through callStandIn, which throws a pending Java exception as a StepError. It
 * does the same when hearMachine, the machine's print hook, has seen a warning since the last
 * call.
 */
#include "host/java_side.h"

#include <dlfcn.h>

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <string_view>

#include "core/words.h"
#include "host/session.h"
#include "platform/java_values.h"

// A program that shows this name counts as the loaded library.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad_glimmertrove(JavaVM*, void*) { return JNI_VERSION_1_8; }

namespace {

// Atomic, since the machine may print from threads of its own, while callStandIn reads the flag on
// the calling thread.
std::atomic<bool> machineHasWarned = false;

jint JNICALL hearMachine(std::FILE*, const char* format, va_list values) {
  char text[4096];
  const int length = std::vsnprintf(text, sizeof text, format, values);
  if (std::string_view(text).find("WARNING") != std::string_view::npos) machineHasWarned = true;
  std::fputs(text, stderr);
  return length;
}

JavaVM* startMachine() {
  void* library = dlopen(JAVA_MACHINE, RTLD_NOW | RTLD_GLOBAL);
  auto* create = reinterpret_cast<decltype(JNI_CreateJavaVM)*>(library ? dlsym(library, "JNI_CreateJavaVM") : nullptr);
  if (!create) throw StepError("there is no Java machine at " JAVA_MACHINE);

  const std::string more = JavaSide::moreClasses.empty() ? "" : ":" + JavaSide::moreClasses;
  std::string words[] = {"vfprintf",
                         "-Djava.class.path=" STAND_IN + more,
                         "-Djava.awt.headless=true",
                         "--enable-native-access=ALL-UNNAMED",
                         "-Xcheck:jni",
                         "-Xss8m",  // the game's thread is attached, and keeps its usual stack
                         "-Xrs",
                         "-XX:+AllowUserSignalHandlers",
                         "-XX:+UseSerialGC",
                         "-XX:TieredStopAtLevel=1",
                         "-XX:-UsePerfData"};
  std::vector<JavaVMOption> options;
  for (std::string& word : words) options.push_back({word.data(), nullptr});
  // The machine expects the function with the option named vfprintf, so that word must stay first.
  // The options point into words, which must live until create returns.
  options.front().extraInfo = reinterpret_cast<void*>(hearMachine);

  // JNI_FALSE makes the machine refuse an option it does not know instead of passing over it.
  JavaVMInitArgs arguments = {JNI_VERSION_1_8, jint(options.size()), options.data(), JNI_FALSE};
  JavaVM* machine = nullptr;
  void* env = nullptr;
  if (create(&machine, &env, &arguments) != JNI_OK) throw StepError("the Java machine does not start");
  return machine;
}

void throwWhatJavaThrew(JNIEnv* env) {
  jthrowable thrown = env->ExceptionOccurred();
  if (!thrown) return;
  // Cleared first, as JNI allows hardly any call while an exception is pending.
  env->ExceptionClear();
  jclass type = env->GetObjectClass(thrown);
  const auto ask = [&](jobject object, const char* method, const char* signature) {
    jobject answer = env->CallObjectMethod(object, env->GetMethodID(type, method, signature));
    return java::caught(env, method) ? nullptr : answer;
  };
  type = env->FindClass("java/lang/Throwable");
  jobject cause = ask(thrown, "getCause", "()Ljava/lang/Throwable;");
  throw StepError(java::toText(env, ask(cause ? cause : thrown, "toString", "()Ljava/lang/String;")));
}

// The methods of StandIn take one text or none, and return a text.
std::string callStandIn(const char* method, const std::string* text = nullptr) {
  JNIEnv* env = java::environment();
  java::LocalFrame frame(env);
  jclass type = java::applicationClass(env, "StandIn");
  if (!type) throw StepError("the stand-in is not built");
  jmethodID id =
      env->GetStaticMethodID(type, method, text ? "(Ljava/lang/String;)Ljava/lang/String;" : "()Ljava/lang/String;");
  // A method that StandIn lacks is reported here, before its null id could be used.
  throwWhatJavaThrew(env);
  jobject result = env->CallStaticObjectMethod(type, id, text ? java::toJava(env, *text) : nullptr);
  throwWhatJavaThrew(env);
  // exchange also resets the flag, so that one warning fails one call and not all that follow.
  if (machineHasWarned.exchange(false)) throw StepError("the Java machine has warned of a wrong use of JNI");
  return java::toText(env, result);
}

}  // namespace

extern "C" jint JNI_OnLoad(JavaVM* machine, void*);

JavaSide::JavaSide(const std::string& folder) {
  static JavaVM* const machine = startMachine();
  JNI_OnLoad(machine, nullptr);
  callStandIn("open", &folder);
}

JavaSide::~JavaSide() { java::leave(); }

void JavaSide::startProcess() { callStandIn("startProcess"); }
void JavaSide::endProcess() { callStandIn("endProcess"); }
void JavaSide::frame() { callStandIn("frame"); }
std::string JavaSide::tell(const std::string& words) { return callStandIn("tell", &words); }

std::vector<std::string> JavaSide::takeCalls() {
  const std::string lines = callStandIn("takeCalls");
  return lines.empty() ? std::vector<std::string>() : splitWords(lines, "\n");
}
