// The library is loaded, and the game is started.
#include "exports/library.h"

#include "app/application.h"
#include "platform/java_values.h"
#include "stage/files.h"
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

}  // namespace

// The folders are settled here, because exports may read and write the player's files before the game is started.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void*) {
  void* found = nullptr;
  if (machine->GetEnv(&found, JNI_VERSION_1_6) != JNI_OK) return JNI_ERR;
  auto* env = static_cast<JNIEnv*>(found);
  if (const auto data = systemProperty(env, "glimmertrove.data"); !data.empty()) files::setWritable(data);
  if (const auto assets = systemProperty(env, "glimmertrove.assets"); !assets.empty()) files::setAssets(assets);
  reserveStage();
  java::join(machine, env);
  return JNI_VERSION_1_6;
}

extern "C" int glimmertrove_main(int, char**) {
  GameApp app;
  return run(app);
}
