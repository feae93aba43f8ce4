// What the map costs before it is shown: everything that the definitions of all levels say.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <filesystem>

#include "engine/api.h"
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

// As many as the map has, main and side levels: those of the catalogue, again and again until it is complete.
void loadAllMapLevels(benchmark::State& state) {
  SharedGameData& loaded = game();
  std::vector<int> levels;
  for (int level = 1; level <= 780; ++level) {
    if (k3peeklevel(level) == 0) levels.push_back(level);
  }
  for (auto _ : state) {
    for (int i = 0; i < 780 + 285; ++i) loaded.resetAndInitMeta(levels[i % levels.size()]);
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
