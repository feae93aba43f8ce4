#include "core/singleton.h"

namespace {

// Never torn down: singletons may be asked for while the program exits.
std::vector<std::function<void()>>& ends = *new std::vector<std::function<void()>>;

}  // namespace

std::recursive_mutex& SingletonRegistry::creation() {
  static auto& lock = *new std::recursive_mutex;
  return lock;
}

void SingletonRegistry::keep(std::function<void()> end) { ends.push_back(std::move(end)); }

void SingletonRegistry::endAll() {
  std::lock_guard lock(creation());
  while (!ends.empty()) {
    auto end = std::move(ends.back());
    ends.pop_back();
    end();
  }
}
