// The template behind every `getSingleton()`: managers that live for the whole process and are made on first use.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <utility>
#include <vector>

// One lock for the creation of all singletons: they create one another, from any thread.
class SingletonRegistry {
 public:
  static std::recursive_mutex& creation();
  static void keep(std::function<void()> end);

  // Destroys all of them, the newest first, so that a test can start the game anew.
  static void endAll();
};

// `class Store : public Singleton<Store>` with an `init()`. The pointer is published to its own thread before `init`
// runs, so that what `init` calls may ask for the singleton again; other threads wait until `init` is over.
template <class T>
class Singleton {
 public:
  static T* getSingleton() {
    if (T* ready = readyContext.load(std::memory_order_acquire)) return ready;
    std::lock_guard lock(SingletonRegistry::creation());
    if (!sharedContext) {
      sharedContext = new T;
      SingletonRegistry::keep([] {
        readyContext = nullptr;
        delete std::exchange(sharedContext, nullptr);
      });
      sharedContext->init();
      readyContext.store(sharedContext, std::memory_order_release);
    }
    return sharedContext;
  }

 private:
  static inline T* sharedContext = nullptr;
  static inline std::atomic<T*> readyContext = nullptr;
};
