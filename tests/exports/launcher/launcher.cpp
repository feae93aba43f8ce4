#include <jni.h>

#include "exports/library.h"

extern "C" JNIEXPORT void JNICALL Java_com_zuvio_glimmertrove_Launcher_runGame(JNIEnv*, jclass) {
  glimmertrove_main(0, nullptr);
}
