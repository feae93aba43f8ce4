// What the map costs a player who has won all 780 levels and left every chest standing.
#include <benchmark/benchmark.h>

#include <chrono>
#include <iostream>

#include "host/session.h"
#include "map/map_layer.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/no_pixels.h"

using namespace stage;

namespace {

// The game's prints go nowhere, and the figures to standard error.
struct Veteran : Session {
  Veteran() {
    std::cout.rdbuf(std::cerr.rdbuf());
    logFile = std::freopen("/dev/null", "w", stdout);
    becomePlayer(781);
    store::set(key::chestForFirstTime, false);
    store::set(key::parallelState, 4);
    launch();
    SharedGameData::getSingleton()->dailyOfferPending = false;
    SharedGameData::getSingleton()->achievementsOfferPending = false;
    arrive();
    pass(1);
  }
};

Session& session() {
  static auto* veteran = new Veteran;
  return *veteran;
}

double millisecondsToArrive() {
  auto start = std::chrono::steady_clock::now();
  present(MapLayer::scene());
  step(1 / 60.f);  // it enters, and the old one is destroyed
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

void building(benchmark::State& state) {
  session();
  std::vector<double> times;
  for (auto _ : state) times.push_back(millisecondsToArrive());
  state.counters["chests"] = double(MapLayer::onScreen()->levelsLayer->children().size() - 780);
  state.counters["second"] = times[1];
  state.counters["hundredth"] = times[99];
}
BENCHMARK(building)->Iterations(100)->Unit(benchmark::kMillisecond);

// A frame without its drawing, and with it up to the point where the graphics card takes over.
void gliding(benchmark::State& state) {
  session().pass(1);
  int frame = 0;
  for (auto _ : state) {
    if (frame % 60 == 0) {
      float way = frame / 300 % 2 ? -60 : 60;
      input::down(0, {2, 250});
      input::move(0, {2, 250 + way});
      input::move(0, {2, 250 + 2 * way});
      input::up(0, {2, 250 + 2 * way});
    }
    ++frame;
    step(1 / 60.f);
    if (state.range(0)) draw();
  }
}
BENCHMARK(gliding)->Arg(0)->Arg(1)->Iterations(600)->Unit(benchmark::kMillisecond);

}  // namespace
