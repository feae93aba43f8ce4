/*
 * Lets Java start the game and read SDL's orientation hint, which arrives as an empty string when
 * it is unset.
 */
#include <SDL_hints.h>
#include <jni.h>

#include "exports/library.h"

extern "C" JNIEXPORT jint JNICALL Java_com_zuvio_glimmertrove_Launcher_runGame(JNIEnv*, jclass) {
  return glimmertrove_main(0, nullptr);
}

extern "C" JNIEXPORT jstring JNICALL Java_com_zuvio_glimmertrove_Launcher_orientations(JNIEnv* env, jclass) {
  const char* allowed = SDL_GetHint(SDL_HINT_ORIENTATIONS);
  return env->NewStringUTF(allowed ? allowed : "");
}
