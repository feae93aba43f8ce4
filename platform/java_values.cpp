/*
 * Carries texts and lists between the Java machine and C++, and hands each thread its JNI
 * environment. join stores the machine and the application's class loader in two atomics;
 * environment reads the first, applicationClass the second. A failed Java call goes through
 * caught, which clears the exception, as JNI forbids nearly every further call while one is
 * pending. Lists are built by makeList and read by forEach, which asks sizeOf once and then takes
 * the elements one by one.
 */
#include "platform/java_values.h"

#include <pthread.h>

#include <algorithm>
#include <atomic>

#include "stage/log.h"
#include "stage/utf8.h"

using namespace stage;

namespace java {
namespace {

constexpr char32_t brokenLetter = 0xfffd;

std::atomic<JavaVM*> machine = nullptr;
std::atomic<jobject> classLoader = nullptr;  // of the application: a thread that we attach knows only the system's

// Android declares the first argument as JNIEnv**, the JDK as void**.
template <class Env>
JNIEnv* attach(JavaVM* vm, jint (JavaVM::*attachAsDaemon)(Env**, void*)) {
  Env* env = nullptr;
  if ((vm->*attachAsDaemon)(&env, nullptr) != JNI_OK) return nullptr;
  // Made once, at the first attachment. Its destructor runs as a thread ends, because Android
  // aborts when a native thread exits while still attached. A thread that was attached elsewhere
  // does not come here, so it is not detached by this key either.
  static const pthread_key_t attached = [] {
    pthread_key_t key;
    pthread_key_create(&key, [](void* from) { static_cast<JavaVM*>(from)->DetachCurrentThread(); });
    return key;
  }();
  // The destructor of a key runs just for threads whose value is not null; the value is also the
  // machine to detach from.
  pthread_setspecific(attached, vm);
  return static_cast<JNIEnv*>(env);
}

// The lead byte takes the topmost bits, and each following byte six more. 0xe9 has one following
// byte: 0xc0 | 3 gives 0xc3, then 0x80 | 0x29 gives 0xa9.
void appendUtf8(std::string& text, char32_t letter) {
  const int following = letter < 0x80 ? 0 : letter < 0x800 ? 1 : letter < 0x10000 ? 2 : 3;
  constexpr char32_t leads[] = {0x00, 0xc0, 0xe0, 0xf0};
  text += char(leads[following] | letter >> 6 * following);
  for (int i = following - 1; i >= 0; --i) text += char(0x80 | (letter >> 6 * i & 0x3f));
}

bool isHighHalf(char32_t unit) { return (unit & 0xfc00) == 0xd800; }
bool isLowHalf(char32_t unit) { return (unit & 0xfc00) == 0xdc00; }

std::string readText(JNIEnv* env, jstring text) {
  std::vector<jchar> units(size_t(env->GetStringLength(text)));
  if (!units.empty()) env->GetStringRegion(text, 0, jsize(units.size()), units.data());
  std::string utf8;
  for (size_t i = 0; i < units.size(); ++i) {
    char32_t letter = units[i];
    if (isHighHalf(letter) && i + 1 < units.size() && isLowHalf(units[i + 1])) {
      // Each half carries ten bits: 0xd83d and 0xde00 give 0x10000 + 0xf400 + 0x200 = 0x1f600. The
      // increment skips the low half, which would otherwise be read again as a broken letter.
      letter = 0x10000 + ((letter & 0x3ff) << 10) + (units[++i] & 0x3ff);
    } else if (isHighHalf(letter) || isLowHalf(letter)) {
      letter = brokenLetter;
    }
    appendUtf8(utf8, letter);
  }
  return utf8;
}

// makeElement returns a local reference or null, and must leave no exception pending. Each element
// is released once the list holds it, so a long list does not fill the table of local references.
template <class T>
jobject makeList(JNIEnv* env, const std::vector<T>& values, auto makeElement) {
  jclass type = env->FindClass("java/util/ArrayList");
  jmethodID add = env->GetMethodID(type, "add", "(Ljava/lang/Object;)Z");
  jobject list = env->NewObject(type, env->GetMethodID(type, "<init>", "()V"));
  // Releasing a reference is one of the few things JNI allows with an exception pending, so it may
  // come before the check.
  env->DeleteLocalRef(type);
  if (caught(env, "a new list")) return nullptr;
  const bool whole = std::ranges::all_of(values, [&](const T& value) {
    jobject element = makeElement(value);
    if (!element) return false;
    env->CallBooleanMethod(list, add, element);
    const bool added = !caught(env, "a new list");
    env->DeleteLocalRef(element);
    return added;
  });
  if (whole) return list;
  env->DeleteLocalRef(list);  // a part of the scores must not pass for all of them
  return nullptr;
}

}  // namespace

void join(JavaVM* vm, JNIEnv* env) {
  LocalFrame frame(env);
  // Set before the lookup of the class, so environment works even when AppActivity is not found;
  // applicationClass then returns null.
  machine = vm;
  jclass known = env->FindClass("com/zuvio/glimmertrove/AppActivity");
  if (caught(env, "AppActivity")) return;
  // A jclass is itself an object, of the type java.lang.Class, and that type has getClassLoader.
  jmethodID getLoader = env->GetMethodID(env->GetObjectClass(known), "getClassLoader", "()Ljava/lang/ClassLoader;");
  jobject loader = env->CallObjectMethod(known, getLoader);
  // The frame releases the local reference on return, and other threads could not use it anyway;
  // the global one stays valid for all of them.
  if (!caught(env, "getClassLoader")) classLoader = env->NewGlobalRef(loader);
}

void leave() { machine = nullptr; }

JNIEnv* environment() {
  JavaVM* vm = machine;
  if (!vm) return nullptr;
  void* env = nullptr;
  if (vm->GetEnv(&env, JNI_VERSION_1_6) == JNI_OK) return static_cast<JNIEnv*>(env);
  return attach(vm, &JavaVM::AttachCurrentThreadAsDaemon);
}

bool caught(JNIEnv* env, const char* what) {
  if (!env->ExceptionCheck()) return false;
  env->ExceptionClear();
  logf("Java exception at %s", what);
  return true;
}

// loadClass wants dots between the packages, where FindClass wants slashes. Before join has stored
// a loader the answer is null. The caller owns the local reference that comes back.
jclass applicationClass(JNIEnv* env, const char* name) {
  jobject loader = classLoader;
  jstring fullName = loader ? toJava(env, std::string("com.zuvio.glimmertrove.") + name) : nullptr;
  if (!fullName) return nullptr;
  jclass loaderType = env->GetObjectClass(loader);
  jmethodID load = env->GetMethodID(loaderType, "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
  jobject found = env->CallObjectMethod(loader, load, fullName);
  const bool missing = caught(env, name);
  env->DeleteLocalRef(loaderType);
  env->DeleteLocalRef(fullName);
  return missing ? nullptr : static_cast<jclass>(found);
}

// When no frame could be pushed, the exception is cleared and `pushed` stays false. The destructor
// must not pop then, as it would release the references of the frame around it.
LocalFrame::LocalFrame(JNIEnv* env) : env(env), pushed(env->PushLocalFrame(16) == JNI_OK) {
  caught(env, "a new frame");
}

LocalFrame::~LocalFrame() {
  if (pushed) env->PopLocalFrame(nullptr);
}

jstring toJava(JNIEnv* env, std::string_view text) {
  std::vector<jchar> units;
  units.reserve(text.size() + 1);  // never a null pointer
  while (!text.empty()) {
    char32_t letter = 0;
    const size_t length = firstLetter(text, letter);
    if (length == 0) letter = brokenLetter;
    // A length of 0 marks a broken start. Skipping at least one byte keeps the loop moving and
    // lets reading resume at the next byte.
    text.remove_prefix(std::max<size_t>(length, 1));
    if (letter >= 0x10000) units.push_back(jchar(0xd800 + ((letter - 0x10000) >> 10)));
    // Subtracting 0x10000 leaves the low ten bits as they are, so the low half can do without it:
    // 0x1f600 gives 0xd83d above and 0xde00 here.
    units.push_back(jchar(letter >= 0x10000 ? 0xdc00 + (letter & 0x3ff) : letter));
  }
  jstring made = env->NewString(units.data(), jsize(units.size()));
  return caught(env, "a new text") ? nullptr : made;
}

jobject toJava(JNIEnv* env, const std::vector<int>& numbers) {
  jclass type = env->FindClass("java/lang/Integer");
  jmethodID construct = env->GetMethodID(type, "<init>", "(I)V");
  jobject list = makeList(env, numbers, [&](int number) {
    jobject made = env->NewObject(type, construct, number);
    return caught(env, "a new number") ? nullptr : made;
  });
  env->DeleteLocalRef(type);
  return list;
}

jobject toJava(JNIEnv* env, const std::vector<std::string>& texts) {
  return makeList(env, texts, [&](const std::string& text) { return toJava(env, text); });
}

// The cast checks nothing, so the object must be a Java string or null; toTexts gets that
// assurance from forEach.
std::string toText(JNIEnv* env, jobject text) { return text ? readText(env, static_cast<jstring>(text)) : ""; }

// An element that is no Integer reads as 0 and keeps its place, so the later indexes still fit. If
// reading breaks off, the numbers up to there are returned.
std::vector<int> toNumbers(JNIEnv* env, jobject list) {
  LocalFrame frame(env);
  jclass type = env->FindClass("java/lang/Integer");
  jmethodID intValue = env->GetMethodID(type, "intValue", "()I");
  std::vector<int> numbers;
  forEach(env, list, type, [&](jobject number) {
    numbers.push_back(number ? env->CallIntMethod(number, intValue) : 0);
    caught(env, "intValue");
  });
  return numbers;
}

std::vector<std::string> toTexts(JNIEnv* env, jobject list) {
  LocalFrame frame(env);
  std::vector<std::string> texts;
  forEach(env, list, env->FindClass("java/lang/String"), [&](jobject text) { texts.push_back(toText(env, text)); });
  return texts;
}

int sizeOf(JNIEnv* env, jobject list) {
  if (!list) return 0;
  LocalFrame frame(env);
  const jint size = env->CallIntMethod(list, env->GetMethodID(env->FindClass("java/util/ArrayList"), "size", "()I"));
  return caught(env, "the size of a list") ? 0 : size;
}

void forEach(JNIEnv* env, jobject list, jclass type, const std::function<void(jobject)>& take) {
  LocalFrame frame(env);
  jmethodID get = env->GetMethodID(env->FindClass("java/util/ArrayList"), "get", "(I)Ljava/lang/Object;");
  // A null list has size 0, so `get` is not called on it. The size is read once; if the list
  // shrinks meanwhile, `get` throws and the loop ends.
  for (int i = 0, size = sizeOf(env, list); i < size; ++i) {
    jobject element = env->CallObjectMethod(list, get, i);
    if (caught(env, "an element of a list")) return;
    take(element && env->IsInstanceOf(element, type) ? element : nullptr);
    // The frame closes only after the loop, so without this each element would hold a reference
    // until then. `take` must not keep the element.
    if (element) env->DeleteLocalRef(element);
  }
}

}  // namespace java
