// What a frame of the board costs the stage thread: the engine's answers, their playback, the actions, and the draw
// calls up to the point where the graphics card takes over.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <utility>
#include <vector>

#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "host/board_steps.h"
#include "stage/stage.h"
#include "tests/no_pixels.h"

namespace {

// Of this thread alone, so that other programs on the machine do not count.
double milliseconds() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

Session& session() {
  static Session* game = [] {
    auto* made = new Session;
    made->becomePlayer(40);
    made->arrive();
    stage::draw();
    return made;
  }();
  return *game;
}

// Times every frame from the touch of a move until the turn is back, or the level has ended.
class FrameTimes {
 public:
  void move(Route swap) {
    const GameScene& board = *runningBoard();
    stage::input::down(0, hudPoint(swap.from));
    double last = milliseconds();
    stage::input::move(0, hudPoint(swap.to));
    stage::input::up(0, hudPoint(swap.to));
    while (!board.touchEnabled && !board.levelEnded && !board.lossSignalled) {
      stage::step(1.f / 60);
      stage::draw();
      const double now = milliseconds();
      times.push_back(now - std::exchange(last, now));
    }
    session().takeLog();
  }

  void report(benchmark::State& state) {
    std::ranges::sort(times);
    state.counters["frames"] = double(times.size());
    state.counters["median_ms"] = times[times.size() / 2];
    state.counters["p99_ms"] = times[times.size() * 99 / 100];
    state.counters["worst_ms"] = times.back();
  }

 private:
  std::vector<double> times;
};

void waitForFirstTurn() {
  awaitTurn(session());
  stage::draw();
}

void framesOfLevels(benchmark::State& state) {
  FrameTimes frames;
  for (auto _ : state) {
    for (int level = 31; level <= 100; level += 3) {
      openLevel(session(), level);
      waitForFirstTurn();
      for (int moves = 0; moves < 8 && awaitTurn(session()); ++moves) frames.move(bestSwap());
    }
  }
  frames.report(state);
}
BENCHMARK(framesOfLevels)->Iterations(1);

void framesOfTwoColourBombs(benchmark::State& state) {
  FrameTimes frames;
  for (auto _ : state) {
    openBoard(session(), {"l1 ^ 4,4 5,4", "goal order ea 900", "goal order eb 900"});
    waitForFirstTurn();
    frames.move({{4, 4}, {5, 4}});
  }
  frames.report(state);
}
BENCHMARK(framesOfTwoColourBombs)->Iterations(10);

void drawCallsAtRest(benchmark::State& state) {
  int most = 0;
  for (auto _ : state) {
    for (int level = 1; level <= 780; level += level < 100 ? 1 : 7) {
      if (!isPlayable(level)) continue;
      openLevel(session(), level);
      awaitTurn(session());
      for (int look = 0; look < 8; ++look) {
        session().pass(0.9f);
        drawCalls = 0;
        stage::draw();
        most = std::max(most, drawCalls);
      }
    }
  }
  state.counters["most"] = most;
}
BENCHMARK(drawCallsAtRest)->Iterations(1);

// As on the way from the map, with the HUD's pictures still to be read.
void buildScene(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    openLevel(session(), 64);
    runningBoard()->removeAssets();
    stage::present(stage::make<stage::Scene>());
    session().pass(0.1f);
    state.ResumeTiming();
    stage::present(GameScene::scene());
    session().pass(1.f / 60);
    stage::draw();
  }
}
BENCHMARK(buildScene)->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace
