// What a frame and a touch cost in a busy tree.
#include <benchmark/benchmark.h>

#include <atomic>

#include "stage/stage.h"

using namespace stage;

// Counted by the replaced operator new in allocations.cpp, so the two files have to be linked
// together.
extern std::atomic<size_t> allocations;

namespace {

Scene* freshScene() {
  reset();
  auto* scene = make<Scene>();
  present(scene);
  step(0);
  return scene;
}

void endlessActions(benchmark::State& state) {
  Scene* scene = freshScene();
  // Two endless actions run on each node, so 6000 actions need 3000 nodes.
  for (int i = 0; i < state.range(0) / 2; ++i) {
    auto* node = scene->add(make<Node>());
    // The moves add up to zero (2 - 4 + 2) in 0.4 seconds, so the nodes do not drift away however
    // long the benchmark runs.
    node->run(forever(moveBy({0, 2}, 0.1f), moveBy({0, -4}, 0.2f), moveBy({0, 2}, 0.1f)));
    node->run(forever(scaleTo(1.1f, 0.5f), scaleTo(1, 0.5f)));
  }
  step(0);
  // Set back after the first step, so that building the tree and starting the actions are not
  // counted.
  allocations = 0;
  for (auto _ : state) step(1 / 60.0f);
  // A total over the whole run, not a number per frame.
  state.counters["allocations"] = double(allocations.load());
}
BENCHMARK(endlessActions)->Arg(6000)->Unit(benchmark::kMicrosecond);

void runAndStop(benchmark::State& state) {
  Scene* scene = freshScene();
  auto* node = scene->add(make<Node>());
  for (auto _ : state) {
    // The tag 1 is what stop(1) finds the sequence by; it ends before a step has moved it.
    node->run(seq(scaleTo(0, 0.2f), delay(1), [] {}), 1);
    node->stop(1);
    step(1 / 60.0f);
  }
}
BENCHMARK(runAndStop);

void touch(benchmark::State& state) {  // 10,000 nodes, 780 of them listen
  Scene* scene = freshScene();
  for (int i = 0; i < 780; ++i) {
    auto* button = scene->add(make<Node>());
    button->listen({.began = [](Touch) { return false; }});
    // 780 buttons with 12 children each make 10,140 nodes besides the scene.
    for (int j = 0; j < 12; ++j) button->add(make<Node>());
  }
  for (auto _ : state) input::tap({100, 100});
}
BENCHMARK(touch)->Unit(benchmark::kMicrosecond);

}  // namespace
