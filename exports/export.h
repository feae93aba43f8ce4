// How the functions that Java calls are written. Their names follow JNI's scheme: "_1" is an underscore of the Java
// name, and an overloaded method ends in "__" and the letters of its arguments. They are entered on any thread at any
// time, so what touches the stage is posted to it.
#pragma once

#include <string>
#include <type_traits>

#include "platform/java_values.h"

#define EXPORT(Result, name) extern "C" JNIEXPORT Result JNICALL Java_com_zuvio_glimmertrove_##name

// An export that writes a `Shared` field, and one that reads it.
#define SETTER(name, Type, field) \
  EXPORT(void, name)(JNIEnv * env, jclass, Type value) { field = fromJava(env, value); }
#define GETTER(name, Type, field) \
  EXPORT(Type, name)(JNIEnv * env, jclass) { return forJava(env, field.get()); }

template <class Number>
Number fromJava(JNIEnv*, Number value) {
  return value;
}
inline std::string fromJava(JNIEnv* env, jstring text) { return java::toText(env, text); }

template <class T>
auto forJava(JNIEnv* env, const T& value) {
  if constexpr (std::is_arithmetic_v<T>) {
    return value;
  } else {
    return java::toJava(env, value);
  }
}
