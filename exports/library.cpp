// The library is loaded, and the game is started.
#include "exports/library.h"

#include "app/application.h"
#include "platform/java_values.h"
#include "stage/files.h"

using namespace stage;

extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void*) {
  void* env = nullptr;
  if (machine->GetEnv(&env, JNI_VERSION_1_6) != JNI_OK) return JNI_ERR;
  java::join(machine, static_cast<JNIEnv*>(env));
  return JNI_VERSION_1_6;
}

extern "C" int glimmertrove_main(int count, char** words) {
  if (count > 1) files::setAssets(words[1]);
  GameApp app;
  return run(app);
}
