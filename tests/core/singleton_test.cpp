#include "core/singleton.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

struct Purse : Singleton<Purse> {
  void init();
  int coins = 0;
};

struct Bank : Singleton<Bank> {
  void init() {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    Purse::getSingleton()->coins += 5;  // asks for the bank again
    open = true;
  }
  std::atomic<bool> open = false;
};

void Purse::init() { coins += Bank::getSingleton()->open ? 100 : 1; }

TEST(Singleton, IsReadyForOtherThreadsOnlyAfterInit) {
  std::vector<std::thread> threads;
  std::atomic<int> early = 0;
  for (int i = 0; i < 8; ++i) {
    threads.emplace_back([&] {
      if (!Bank::getSingleton()->open) ++early;
    });
  }
  for (auto& thread : threads) thread.join();
  EXPECT_EQ(early, 0);
  EXPECT_EQ(Purse::getSingleton()->coins, 6);

  SingletonRegistry::endAll();
  EXPECT_EQ(Purse::getSingleton()->coins, 105) << "a new life starts from nothing";
  SingletonRegistry::endAll();
}

}  // namespace
