// What the map costs before it is shown: everything that the definitions of all levels say.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <filesystem>

#include "stage/files.h"
#include "stage/log.h"
#include "state/database.h"
#include "state/shared_game_data.h"

namespace {

SharedGameData& game() {
  static auto& it = []() -> SharedGameData& {
    auto folder = std::filesystem::temp_directory_path() / "glimmertrove-bench/";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    stage::files::setWritable(folder);
    stage::logTo([](std::string_view) {});
    DatabaseHelper::getSingleton()->CreateDbV2([] {});
    return *SharedGameData::getSingleton();
  }();
  return it;
}

void loadAllMapLevels(benchmark::State& state) {
  for (auto _ : state) {
    for (int level = 1; level <= 780; ++level) game().resetAndInitMeta(level);
  }
}
BENCHMARK(loadAllMapLevels)->Unit(benchmark::kMillisecond);

void buildMapAgain(benchmark::State& state) {
  for (auto _ : state) game().updateStarsVector();
}
BENCHMARK(buildMapAgain)->Unit(benchmark::kMillisecond);

void askForProgress(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(game().getProgressLevel());
}
BENCHMARK(askForProgress);

}  // namespace
