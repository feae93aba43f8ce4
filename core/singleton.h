// The template behind every `getSingleton()`: managers that live for the whole process and are made on first use.
#pragma once

#include <atomic>
#include <functional>
#include <utility>
#include <vector>

// One lock for the creation of all singletons: they create one another, from any thread.
class SingletonRegistry {
 public:
  static void keep(std::function<void()> end);

  // For what an `init` would ask of Java, which may itself be waiting for a thread that wants a singleton. Runs on this
  // thread when no singleton is being created any more, before it gets the one that it has asked for.
  static void afterCreation(std::function<void()> work);

  // Held while a singleton is created.
  class Creation {
   public:
    Creation();
    ~Creation();
    Creation(const Creation&) = delete;
  };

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
    SingletonRegistry::Creation creation;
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
