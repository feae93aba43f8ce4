// What it costs to build each popup, and the level start with many friends. Drawing is not counted.
#include <benchmark/benchmark.h>

#include <chrono>

#include "popups/popup.h"
#include "stage/frame.h"
#include "tests/popups/specimens.h"

namespace {

// This needs static storage, because the benchmark keeps a pointer to it.
constexpr Specimen manyFriends{"start_300_friends", LEVEL_START, "player 30; java friends 300; java session on"};

void opening(benchmark::State& state, const Specimen* specimen) {
  showSpecimen(*specimen, devices[1], [&](int) {
    for (auto _ : state) {
      // The last popup is removed and a step is run before the clock starts, so that only the
      // building is timed.
      popups().clearPopUps();
      stage::step(0);
      const auto start = std::chrono::steady_clock::now();
      popups().ShowPopUp(specimen->id);
      state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
  });
}

// The address is used when the benchmark runs, long after this returns, so the specimen must
// outlive the registration.
void add(const Specimen& specimen) {
  benchmark::RegisterBenchmark(specimen.name, opening, &specimen)
      ->UseManualTime()
      ->Iterations(10)
      ->Unit(benchmark::kMillisecond);
}

// Initialising this constant registers the benchmarks, which happens before main looks for them.
const bool registered = [] {
  for (const Specimen& specimen : specimens()) add(specimen);
  add(manyFriends);
  return true;
}();

}  // namespace
