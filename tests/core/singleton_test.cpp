/*
 * Checks singletons whose inits ask for one another: eight threads may see the bank only when it
 * is ready, and work put off by an init may wait for another thread. Each test ends with endAll,
 * so the next begins with new objects.
 */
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

// The total tells who came first. If the bank is asked first, it is not yet open here, so 1 + 5 =
// 6; if the purse is, the bank finishes inside this call, so 5 + 100 = 105.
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

// Who is asked by an init may wait for a thread that wants a singleton itself.
struct Caller : Singleton<Caller> {
  void init() {
    Bank::getSingleton();
    SingletonRegistry::afterCreation([this] {
      std::thread([this] { coins = Purse::getSingleton()->coins; }).join();
    });
  }
  int coins = 0;
};

TEST(Singleton, WhatItPutsOffIsDoneWithoutTheLockBeforeAnyoneHasIt) {
  EXPECT_EQ(Caller::getSingleton()->coins, 6);
  SingletonRegistry::endAll();
}

}  // namespace
