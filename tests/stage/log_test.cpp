/*
 * Checks that log texts arrive unshortened, that posted tasks run in order when runTasks() is
 * called, and that a reserved stage belongs to no thread before claimStage().
 */
#include "stage/log.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "stage/reserve.h"
#include "tests/stage/folder.h"

using namespace stage;

TEST(Log, KeepsEveryTextWhole) {
  Folder folder;
  std::string endless(100000, 'x');
  // log() takes its text as it stands, so the percent sign formats nothing.
  log("100%s\n");
  logf("%s|%d", endless.c_str(), 7);
  EXPECT_EQ(folder.log, (std::vector<std::string>{"100%s\n", endless + "|7"}));
}

TEST(Tasks, OfAllThreadsRunInTheirOrderAndNeverInsideThePost) {
  std::vector<int> last(4, -1);
  int wrong = 0, later = 0;
  std::vector<std::thread> threads;
  for (int thread = 0; thread < 4; ++thread) {
    threads.emplace_back([&, thread] {
      for (int i = 0; i < 1000; ++i) {
        // thread and i are copied, as both are gone when the task runs. The tasks run after the
        // join on one thread, so last needs no lock.
        post([&, thread, i] {
          wrong += last[thread] != i - 1;
          last[thread] = i;
        });
      }
    });
  }
  for (auto& thread : threads) thread.join();
  post([&] {
    post([&] { ++later; });
    EXPECT_EQ(later, 0);
  });
  runTasks();
  EXPECT_EQ(wrong, 0);
  EXPECT_EQ(last, std::vector<int>(4, 999));
  EXPECT_EQ(later, 0);
  runTasks();
  EXPECT_EQ(later, 1);
}

TEST(Tasks, AReservedStageIsNobodysUntilItIsClaimed) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a process where nobody has claimed it yet
  const auto reserveAndClaim = [] {
    reserveStage();
    const bool tooEarly = onStageThread();
    claimStage();
    // Exits with 1 if either answer was wrong.
    std::exit(tooEarly || !onStageThread());
  };
  EXPECT_EXIT(reserveAndClaim(), testing::ExitedWithCode(0), "");
}
