// The library is loaded, and the game is started.
#include "exports/library.h"

#include <atomic>

#include "app/application.h"
#include "platform/java_values.h"
#include "stage/files.h"
#include "stage/http.h"
#include "stage/log.h"
#include "stage/reserve.h"

using namespace stage;

namespace {

std::string systemProperty(JNIEnv* env, const char* name) {
  java::LocalFrame frame(env);
  jclass system = env->FindClass("java/lang/System");
  jmethodID get = env->GetStaticMethodID(system, "getProperty", "(Ljava/lang/String;)Ljava/lang/String;");
  jobject value = env->CallStaticObjectMethod(system, get, java::toJava(env, name));
  return java::caught(env, name) ? "" : java::toText(env, value);
}

// Not at the loading: an application learns of the notch only when it has a window.
void takeNotch() {
  JNIEnv* env = java::environment();
  if (!env) return;
  const auto pixels = files::numbers(systemProperty(env, "glimmertrove.notch"));
  if (pixels.size() == 2) view::setNotch(pixels[0], pixels[1]);
}

}  // namespace

// Folders and certificates are settled here, because exports may use files and the network before the game is started.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void*) {
  void* found = nullptr;
  if (machine->GetEnv(&found, JNI_VERSION_1_6) != JNI_OK) return JNI_ERR;
  auto* env = static_cast<JNIEnv*>(found);
  if (const auto data = systemProperty(env, "glimmertrove.data"); !data.empty()) files::setWritable(data);
  if (const auto assets = systemProperty(env, "glimmertrove.assets"); !assets.empty()) files::setAssets(assets);
  if (const auto file = systemProperty(env, "glimmertrove.certificates"); !file.empty()) http::trust(file);
  reserveStage();
  java::join(machine, env);
  return JNI_VERSION_1_6;
}

extern "C" int glimmertrove_main(int, char**) {
  static std::atomic<bool> started = false;
  if (started.exchange(true)) {
    log("The game starts only once in a process");
    return GLIMMERTROVE_STARTED_BEFORE;
  }
  printTo(stdout);
  takeNotch();
  GameApp app;
  return run(app);
}
