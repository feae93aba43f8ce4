/*
 * Writes messages to standard error or a sink, and carries tasks from other threads to the stage
 * thread. All state sits in one Shared object: writing guards the sink and the texts said once,
 * posting guards the queue, and the rest is atomic. What logf() and logOnce() have to say goes
 * through log(), while print() writes straight to its own FILE or nowhere.
 */
#include "stage/log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "stage/log_once.h"
#include "stage/reserve.h"

namespace stage {
namespace {

using Sink = std::function<void(std::string_view)>;
using Tasks = std::vector<std::function<void()>>;

// Made at the first call and never torn down: the statics of the game may log and post from first to last.
struct Shared {
  std::recursive_mutex writing;  // a sink may log
  std::shared_ptr<Sink> sink;
  std::set<std::string> saidOnce;
  std::mutex posting;
  Tasks tasks;
  std::atomic<std::thread::id> stageThread;
  std::atomic<bool> reserved = false;
  std::atomic<std::FILE*> prints = std::getenv("GLIMMER_PRINTS") ? stdout : nullptr;
};

Shared& shared() {
  static Shared& it = *new Shared;
  return it;
}

Tasks takeTasks() {
  // The tasks leave under the lock but run or die after it, so a task may itself post; what it
  // posts waits for the next runTasks().
  std::lock_guard lock(shared().posting);
  return std::exchange(shared().tasks, {});
}

}  // namespace

void log(std::string_view text) {
  std::lock_guard lock(shared().writing);
  // The copied pointer keeps the sink alive when the sink itself calls logTo().
  if (auto sink = shared().sink) return (*sink)(text);
  std::string line(text);
  line += '\n';
  std::fwrite(line.data(), 1, line.size(), stderr);
}

void logf(const char* format, ...) {
  va_list values, again;
  va_start(values, format);
  // Measuring the length uses up values, so the writing pass needs its own copy.
  va_copy(again, values);
  int length = std::vsnprintf(nullptr, 0, format, values);
  std::string text(length > 0 ? length : 0, '\0');
  std::vsnprintf(text.data(), text.size() + 1, format, again);
  va_end(again);
  va_end(values);
  log(text);
}

void logOnce(const std::string& text) {
  std::lock_guard lock(shared().writing);
  if (shared().saidOnce.insert(text).second) log(text);
}

void logTo(Sink sink) {
  std::lock_guard lock(shared().writing);
  shared().sink = sink ? std::make_shared<Sink>(std::move(sink)) : nullptr;
}

void print(const char* format, ...) {
  std::FILE* file = shared().prints;
  if (!file) return;
  va_list values;
  va_start(values, format);
  std::vfprintf(file, format, values);
  va_end(values);
}

void printTo(std::FILE* file) { shared().prints = file; }

void post(std::function<void()> task) {
  std::lock_guard lock(shared().posting);
  shared().tasks.push_back(std::move(task));
}

void runTasks() {
  for (auto& task : takeTasks()) task();
}

void dropTasks() { takeTasks(); }

void claimStage() { shared().stageThread = std::this_thread::get_id(); }

void reserveStage() { shared().reserved = true; }

bool onStageThread() {
  std::thread::id claimed = shared().stageThread;
  // Until a thread claims the stage every thread passes, unless reserveStage() was called: then
  // none does.
  return claimed == std::thread::id() ? !shared().reserved : claimed == std::this_thread::get_id();
}

}  // namespace stage
