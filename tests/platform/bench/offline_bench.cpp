// What the game pays for the reports that wait for the network: none, and 5,000 of them. A frame has 16.7 ms.
#include <benchmark/benchmark.h>

#include "economy/inventory.h"
#include "host/session.h"
#include "platform/achievements.h"
#include "platform/analytics.h"
#include "platform/telvo.h"
#include "stage/store.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

void report() {
  AnalyticsManagerV2::getSingleton()->sendEvent("Level_Failed",
                                                {{"Level", "12"}, {"Objects_pos", std::string(1200, 'x')}});
}

struct OfflineGame : Session {
  explicit OfflineGame(long waiting) {
    becomePlayer(12);
    analyticsService = {"https://analytics.example/", "7c3e9a1f", std::string(40, 'a')};
    for (long i = 0; i < waiting; ++i) report();
    // After the restart the measured game is one that found its waiting reports in the store.
    restart();
  }
  ~OfflineGame() { analyticsService = {}; }
};

void flush() {
  // A value that changes each time gives every flush something to write.
  store::set("changing", store::get("changing", 0) + 1);
  store::flush();
}

// All that the end of a won level stores and reports, without its database row.
void levelEnd() {
  auto& game = *SharedGameData::getSingleton();
  ++game.CounterMatch;
  game.savePersistantOnUserDefaults();
  GamecenterManager::getSingleton()->updateLevelAchievment(12);
  BoosterManager::getSingleton()->addFreeGems(1, "bench");
  report();
  report();
}

void withWaitingReports(benchmark::State& state, void (*work)()) {
  // Built before the loop, so that storing the reports and restarting are not timed. The argument
  // is the number of reports.
  OfflineGame game(state.range());
  for (auto _ : state) work();
}

void settingsAtTheStart(benchmark::State& state) {
  OfflineGame game(state.range());
  for (auto _ : state) {
    // The flush is part of the measured time, ahead of opening the store and asking for one value.
    flush();
    store::open("");
    store::get("gems", 0);
  }
}

void bothWays(benchmark::internal::Benchmark* bench) {
  // The fixed number of iterations also bounds the queue: report() adds one entry per pass, so
  // 5,000 waiting reports grow to 5,020 and no further.
  bench->Arg(0)->Arg(5000)->Iterations(20)->Unit(benchmark::kMillisecond);
}

}  // namespace

BENCHMARK_CAPTURE(withWaitingReports, report, report)->Apply(bothWays);
BENCHMARK_CAPTURE(withWaitingReports, flush, flush)->Apply(bothWays);
BENCHMARK_CAPTURE(withWaitingReports, levelEnd, levelEnd)->Apply(bothWays);
BENCHMARK(settingsAtTheStart)->Apply(bothWays);
