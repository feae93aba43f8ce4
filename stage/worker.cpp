#include "stage/worker.h"

#include <thread>
#include <utility>

namespace stage {

void Worker::add(std::function<void()> job) {
  std::lock_guard lock(guard);
  jobs.push_back(std::move(job));
  if (!std::exchange(working, true)) std::thread([this] { work(); }).detach();
}

void Worker::work() {
  for (;;) {
    std::unique_lock lock(guard);
    working = !jobs.empty();
    if (!working) return;
    const auto job = std::move(jobs.front());
    jobs.pop_front();
    lock.unlock();
    job();
  }
}

}  // namespace stage
