// Actions and timers: how nodes start and stop them, and how a frame takes them further.
#include <algorithm>

#include "stage/tree.h"

namespace stage {
namespace {

// In the order in which they were set going. What has ended stays, marked, until the clean-up: its code may be running.
// Never torn down, like the rest of the layer.
auto& runs = *new std::vector<std::unique_ptr<Run>>;
auto& timers = *new std::vector<std::unique_ptr<Timer>>;
bool someEnded = false;

template <class T>
void end(T*& first, T* one) {
  Tree::mustBeStageThread();
  T** link = &first;
  while (*link && *link != one) link = &(*link)->next;
  if (*link) *link = one->next;
  one->ended = someEnded = true;
}

template <class T>
void freeEnded(std::vector<std::unique_ptr<T>>& all) {
  std::vector<std::unique_ptr<T>> ended;  // what their functions hold may itself end others
  const auto keeps = std::stable_partition(all.begin(), all.end(), [](const auto& one) { return !one->ended; });
  std::move(keeps, all.end(), std::back_inserter(ended));
  all.erase(keeps, all.end());
}

}  // namespace

void Node::run(Action action, int tag) {
  Tree::mustBeStageThread();
  if (!action) return;
  runs.push_back(std::make_unique<Run>(Run{this, action.step->copy(), tag, Tree::frame + 1}));
  runs.back()->next = std::exchange(firstRun, runs.back().get());
}

void Node::stop() {
  while (firstRun) end(firstRun, firstRun);
}

void Node::stop(int tag) {
  for (Run* run = firstRun; run;) {
    Run* next = run->next;
    if (run->tag == tag) end(firstRun, run);
    run = next;
  }
}

bool Node::running(int tag) const {
  for (const Run* run = firstRun; run; run = run->next) {
    if (run->tag == tag) return true;
  }
  return false;
}

void Node::every(float seconds, std::function<void(float)> call, std::string_view key) {
  Tree::mustBeStageThread();
  cancel(key);
  timers.push_back(std::make_unique<Timer>(Timer{this, std::string(key), std::move(call), seconds, Tree::frame + 1}));
  timers.back()->next = std::exchange(firstTimer, timers.back().get());
}

void Node::cancel(std::string_view key) {
  for (Timer* timer = firstTimer; timer; timer = timer->next) {
    if (timer->key == key) return end(firstTimer, timer);
  }
}

void Tree::endAll(Node* node) {
  node->stop();
  while (node->firstTimer) end(node->firstTimer, node->firstTimer);
}

void Tree::startAll(Node* node) {
  for (Run* run = node->firstRun; run; run = run->next) run->from = frame + 1;
  for (Timer* timer = node->firstTimer; timer; timer = timer->next) timer->from = frame + 1;
}

// Both loops grow under the calls; what is new waits for its first frame.
void Tree::callTimers(double seconds) {
  for (size_t i = 0; i < timers.size(); ++i) {
    Timer& timer = *timers[i];
    if (timer.ended || timer.from > frame || !timer.node->staged || timer.node->suspended) continue;
    if (!std::exchange(timer.begun, true)) continue;
    timer.due += seconds;
    timer.since += seconds;
    if (timer.due + moment < timer.interval) continue;
    timer.due = std::min(timer.due - timer.interval, timer.interval);
    timer.call(float(std::exchange(timer.since, 0)));
  }
}

void Tree::stepActions(double seconds) {
  for (size_t i = 0; i < runs.size(); ++i) {
    Run& run = *runs[i];
    if (run.ended || run.from > frame || !run.node->staged || run.node->suspended) continue;
    double time = std::exchange(run.begun, true) ? seconds : 0;
    if (run.step->go(run, time) && !run.ended) end(run.node->firstRun, &run);
  }
}

void Tree::cleanUp() {
  do {
    if (std::exchange(someEnded, false)) {
      freeEnded(runs);
      freeEnded(timers);
    }
    sweep();
  } while (someEnded);  // by nodes that were destroyed
}

}  // namespace stage
