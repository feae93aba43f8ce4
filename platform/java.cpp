/*
 * Calls Java methods by name through JNI and reports what became of each call as an Outcome.
 * `call`, `ask` and `canCall` share one path, `reach`: it finds the receiver and the method, packs
 * the arguments, lets the given function make the call and checks for an exception. They differ in
 * that function, which ignores a result, receives one or does nothing at all.
 */
#include "platform/java.h"

#include <type_traits>

#include "platform/java_values.h"

namespace java {
namespace {

// Where the methods of each receiver are found, in the order of `Receiver`.
struct Home {
  const char* className;
  const char* getter;  // the static method of the activity that gives the object
};
// Indexed by the receiver, so a new one needs its line at the same place. Without a getter the
// methods are static, except for newMailDelegate, which gets a fresh object for each call.
constexpr Home homes[] = {{"AppActivity", "getStaticObjectJNI"},
                          {"AppActivity", nullptr},
                          {"FacebookManagerV4", "getFacebookObject"},
                          {"EmailSMSDelegate", nullptr},
                          {"SoundSupport", nullptr}};

constexpr const char* textType = "Ljava/lang/String;";
constexpr const char* listType = "Ljava/util/ArrayList;";

std::string signature(Arguments arguments, const char* result) {
  // The letters are JNI's type codes: a text and an int with a bool as result give
  // (Ljava/lang/String;I)Z. Both kinds of list reach Java as an ArrayList.
  constexpr const char* types[] = {"Z", "I", "F", textType, listType, listType};  // in the order of `Argument`
  std::string text = "(";
  for (const Argument& argument : arguments) text += types[argument.index()];
  return text + ")" + result;
}

jobject objectFromGetter(JNIEnv* env, const Home& home) {
  jclass type = applicationClass(env, "AppActivity");
  if (!type) return nullptr;
  // JNI matches the declared return type exactly, so the getter must be declared to return this
  // very class, not a base class or Object.
  const std::string gives = std::string("()Lcom/zuvio/glimmertrove/") + home.className + ";";
  jmethodID getter = env->GetStaticMethodID(type, home.getter, gives.c_str());
  if (caught(env, home.getter)) return nullptr;
  jobject object = env->CallStaticObjectMethod(type, getter);
  return caught(env, home.getter) ? nullptr : object;
}

jobject newObject(JNIEnv* env, jclass type) {
  jmethodID constructor = env->GetMethodID(type, "<init>", "()V");
  if (caught(env, "a constructor")) return nullptr;
  jobject object = env->NewObject(type, constructor);
  return caught(env, "a constructor") ? nullptr : object;
}

struct Method {
  // Unless this is `done`, the members below are not to be used.
  Outcome outcome;
  jclass type = nullptr;
  jobject object = nullptr;  // null for a static one
  jmethodID id = nullptr;
};

Method findMethod(JNIEnv* env, Receiver receiver, const char* name, const std::string& signature) {
  const Home& home = homes[receiver];
  jclass type = applicationClass(env, home.className);
  if (!type) return {noReceiver};
  jobject object = nullptr;
  if (home.getter || receiver == newMailDelegate) {
    object = home.getter ? objectFromGetter(env, home) : newObject(env, type);
    if (!object) return {noReceiver};
  }
  // An instance method and a static one are looked up by different functions, so a method that
  // becomes static in Java is no longer found through an object.
  jmethodID id =
      object ? env->GetMethodID(type, name, signature.c_str()) : env->GetStaticMethodID(type, name, signature.c_str());
  return {caught(env, name) ? noMethod : done, type, object, id};
}

// False when the machine has no room for a text or a list.
bool pack(JNIEnv* env, Arguments arguments, std::vector<jvalue>& values) {
  bool whole = true;
  const auto packOne = [&]<class T>(const T& value) -> jvalue {
    if constexpr (std::is_same_v<T, bool>) {
      // The member that is set must fit the letter in the signature, since Java reads the union by
      // that letter alone.
      return {.z = value};
    } else if constexpr (std::is_same_v<T, int>) {
      return {.i = value};
    } else if constexpr (std::is_same_v<T, float>) {
      return {.f = value};
    } else {
      jobject object = toJava(env, value);
      // One failure is remembered to the end, but each argument still gets its value, so positions
      // stay in step with the signature.
      whole = whole && object;
      return {.l = object};
    }
  };
  for (const Argument& argument : arguments) values.push_back(std::visit(packOne, argument));
  return whole;
}

// Finds the method and lets `invoke` call it.
Outcome reach(Receiver receiver, const char* name, Arguments arguments, const char* result, auto invoke) {
  JNIEnv* env = environment();
  if (!env) return noReceiver;
  // Frees the local references on every way out. They are invalid afterwards, so an answer must
  // become a C++ value inside `invoke`.
  LocalFrame frame(env);
  const Method method = findMethod(env, receiver, name, signature(arguments, result));
  if (method.outcome != done) return method.outcome;
  std::vector<jvalue> values;
  // Here `threw` means that the method was never called.
  if (!pack(env, arguments, values)) return threw;
  invoke(env, method, values.data());
  return caught(env, name) ? threw : done;
}

void receive(JNIEnv* env, const Method& method, const jvalue* values, bool& answer) {
  answer = method.object ? env->CallBooleanMethodA(method.object, method.id, values)
                         : env->CallStaticBooleanMethodA(method.type, method.id, values);
}

void receive(JNIEnv* env, const Method& method, const jvalue* values, int& answer) {
  answer = method.object ? env->CallIntMethodA(method.object, method.id, values)
                         : env->CallStaticIntMethodA(method.type, method.id, values);
}

void receive(JNIEnv* env, const Method& method, const jvalue* values, std::string& answer) {
  jobject text = method.object ? env->CallObjectMethodA(method.object, method.id, values)
                               : env->CallStaticObjectMethodA(method.type, method.id, values);
  // With an exception pending, most JNI functions must not be called, so the text is left alone
  // and `reach` reports the exception.
  if (!env->ExceptionCheck()) answer = toText(env, text);
}

}  // namespace

Outcome call(Receiver receiver, const char* name, Arguments arguments) {
  return reach(receiver, name, arguments, "V", [](JNIEnv* env, const Method& method, const jvalue* values) {
    if (method.object) return env->CallVoidMethodA(method.object, method.id, values);
    env->CallStaticVoidMethodA(method.type, method.id, values);
  });
}

template <class T>
Answer<T> ask(Receiver receiver, const char* name, Arguments arguments) {
  const char* result = std::is_same_v<T, bool> ? "Z" : std::is_same_v<T, int> ? "I" : textType;
  T value{};
  const auto invoke = [&](JNIEnv* env, const Method& method, const jvalue* values) {
    receive(env, method, values, value);
  };
  const Outcome outcome = reach(receiver, name, arguments, result, invoke);
  // After an exception the value JNI returned means nothing, so a failed call answers false, 0 or
  // an empty text.
  return {outcome == done ? value : T{}, outcome};
}
// The template's body is visible only here, so each type that callers may ask for needs a line. A
// new type also needs its own `receive` and its code in `result`, which otherwise falls back to
// text.
template Answer<bool> ask(Receiver, const char*, Arguments);
template Answer<int> ask(Receiver, const char*, Arguments);
template Answer<std::string> ask(Receiver, const char*, Arguments);

bool canCall(Receiver receiver, const char* name, Arguments arguments) {
  // Looks for a method that returns void, so one that gives an answer is reported as missing. The
  // receiver is still fetched or created and the arguments are packed.
  return reach(receiver, name, arguments, "V", [](JNIEnv*, const Method&, const jvalue*) {}) == done;
}

}  // namespace java
