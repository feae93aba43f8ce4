#include "stage/base.h"

#include <mutex>
#include <vector>

namespace stage {
namespace {

std::mutex guard;

// Made at the first call and never torn down: the statics of the game may make and drop objects from first to last.
std::vector<const Object*>& unheld() {
  static auto& objects = *new std::vector<const Object*>;
  return objects;
}

}  // namespace

// The last holder leaves under the lock, so that a sweep never sees an object whose release is still under way.
void Object::release() const {
  int others = holders;
  while (others > 1) {
    if (holders.compare_exchange_weak(others, others - 1)) return;
  }
  std::lock_guard lock(guard);
  if (--holders > 0 || awaiting) return;
  awaiting = true;
  unheld().push_back(this);
}

void Object::await() const {
  std::lock_guard lock(guard);
  if (awaiting) return;
  awaiting = true;
  unheld().push_back(this);
}

void sweep() {
  std::vector<const Object*> round;
  for (;;) {
    {
      std::lock_guard lock(guard);
      round.swap(unheld());
      std::erase_if(round, [](const Object* object) {
        object->awaiting = object->holders == 0;
        return !object->awaiting;
      });
    }
    if (round.empty()) return;
    for (const Object* object : round) delete object;  // may leave others without a holder
    round.clear();
  }
}

}  // namespace stage
