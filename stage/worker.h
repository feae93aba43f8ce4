// Work that a frame cannot wait for, such as reading large files.
#pragma once

#include <deque>
#include <functional>
#include <mutex>

namespace stage {

// Does its jobs one after another on a thread that lives while there are any. Must itself live as long as the program.
class Worker {
 public:
  void add(std::function<void()> job);  // any thread

 private:
  static int work(void* worker);

  std::mutex guard;
  std::deque<std::function<void()>> jobs;
  bool working = false;
};

}  // namespace stage
