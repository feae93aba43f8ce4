// Taking over 3,000 friends with 800 scores each, and what a win on another thread waits meanwhile.
#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "host/session.h"
#include "platform/sync_interface.h"
#include "state/database.h"

namespace {

void manyFriends(benchmark::State& state) {
  Session session;
  session.becomePlayer(12);
  session.launch();
  std::vector<friendsdata> friends;
  for (int i = 0; i < 3000; ++i)
    friends.push_back({"Ann", std::to_string(1000000000 + i), std::vector(800, 4200), 801, ""});
  SyncInterface::getSingleton()->friendstruct = friends;
  auto& database = *DatabaseHelper::getSingleton();

  std::atomic<bool> done = false;
  std::chrono::duration<double, std::milli> longest{};
  std::thread player([&] {
    for (int score = 1; !done; ++score) {
      const auto start = std::chrono::steady_clock::now();
      database.UpdateUserDataV2(12, score);
      longest = std::max<decltype(longest)>(longest, std::chrono::steady_clock::now() - start);
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
  });
  for (auto _ : state) benchmark::DoNotOptimize(database.InsertFriendsTable() && database.UpdateFriendsData());
  done = true;
  player.join();
  state.counters["longest wait in ms"] = longest.count();
}

}  // namespace

BENCHMARK(manyFriends)->Iterations(2)->Unit(benchmark::kMillisecond);
