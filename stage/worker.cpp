/*
 * Runs queued jobs in order on a detached SDL thread, which ends when the queue is empty; the next
 * job starts a new one.
 */
#include "stage/worker.h"

#include <SDL.h>

#include <utility>

namespace stage {

void Worker::add(std::function<void()> job) {
  std::lock_guard lock(guard);
  jobs.push_back(std::move(job));
  if (std::exchange(working, true)) return;
  // Only SDL's own threads free what SDL keeps for each.
  SDL_DetachThread(SDL_CreateThread(work, "worker", this));
}

int Worker::work(void* worker) {
  auto& own = *static_cast<Worker*>(worker);
  for (;;) {
    std::unique_lock lock(own.guard);
    // Decided under the lock: a job added meanwhile is either seen here or starts a new thread.
    own.working = !own.jobs.empty();
    if (!own.working) return 0;
    const auto job = std::move(own.jobs.front());
    own.jobs.pop_front();
    lock.unlock();
    job();
  }
}

}  // namespace stage
