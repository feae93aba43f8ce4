// Taking over 3,000 friends with 800 scores each, and what a reader and a win on other threads wait meanwhile.
#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <future>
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
  // Starts a thread that does the work, pauses 20 ms and begins again, and that gives back its
  // longest single turn in milliseconds.
  const auto longestWait = [&](auto use) {
    // The flag is shared by reference, while the work is copied, because the thread runs on after
    // longestWait has returned.
    return std::async(std::launch::async, [&done, use] {
      std::chrono::duration<double, std::milli> longest{};
      for (int turn = 1; !done; ++turn) {
        const auto start = std::chrono::steady_clock::now();
        use(turn);
        longest = std::max<decltype(longest)>(longest, std::chrono::steady_clock::now() - start);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
      }
      return longest.count();
    });
  };
  auto reading = longestWait([&](int) { database.GetScoresFromDb(); });
  // The turn serves as the score, so each write brings a higher one than the last.
  auto winning = longestWait([&](int score) { database.UpdateUserDataV2(12, score); });
  for (auto _ : state) benchmark::DoNotOptimize(database.InsertFriendsTable() && database.UpdateFriendsData());
  // Has to come before get(), which waits for threads that run until the flag is set.
  done = true;
  state.counters["a reader waits, ms"] = reading.get();
  state.counters["a win waits, ms"] = winning.get();
}

}  // namespace

BENCHMARK(manyFriends)->Iterations(2)->Unit(benchmark::kMillisecond);
