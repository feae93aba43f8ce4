#include "core/singleton.h"

#include <mutex>

namespace {

using Works = std::vector<std::function<void()>>;

// Never torn down: singletons may be asked for while the program exits.
Works& ends = *new Works;

std::recursive_mutex& guard() {
  static auto& lock = *new std::recursive_mutex;
  return lock;
}

thread_local int creations = 0;  // under way on this thread, one within the other
thread_local Works putOff;

}  // namespace

SingletonRegistry::Creation::Creation() {
  guard().lock();
  ++creations;
}

SingletonRegistry::Creation::~Creation() {
  --creations;
  guard().unlock();
  if (creations > 0) return;
  for (const auto& work : std::exchange(putOff, {})) work();
}

void SingletonRegistry::afterCreation(std::function<void()> work) {
  if (creations > 0) {
    putOff.push_back(std::move(work));
  } else {
    work();
  }
}

void SingletonRegistry::keep(std::function<void()> end) { ends.push_back(std::move(end)); }

void SingletonRegistry::endAll() {
  std::lock_guard lock(guard());
  while (!ends.empty()) {
    auto end = std::move(ends.back());
    ends.pop_back();
    end();
  }
}
