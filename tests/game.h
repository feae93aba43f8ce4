// The whole game for a test: a new player's folder, no window, and time that passes when the test says so.
//
//   TEST_F(Game, TheStoreOpens) {
//     PLAY("player 12; popup 20; wait 1");
//     EXPECT_TRUE(sight::shows("Gem Store"));
//   }
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <sstream>

#include "host/script.h"
#include "host/sight.h"
#include "stage/stage.h"
#include "tests/stage/printed.h"

struct Game : testing::Test, Session {
  explicit Game(Options options = {}) : Session(std::move(options)) {}
  void TearDown() override { EXPECT_EQ(takeMissing(), ""); }

  // Steps of a script, parted by line feeds or semicolons.
  testing::AssertionResult play(std::string steps) {
    std::ranges::replace(steps, ';', '\n');
    std::istringstream script(steps);
    const std::string problem = playScript(*this, script, "step");
    return problem.empty() ? testing::AssertionSuccess() : testing::AssertionFailure() << problem;
  }
};

// The same with the stand-in for the Java side, which the step `java` tells how to behave:
//
//   PLAY("player 12; java purchase fails; popup 20; wait 1; press $0.99");
//   EXPECT_THAT(javaCalls("inAppBuyProduct"), ElementsAre("gems01"));
struct GameWithJava : Game {
  GameWithJava() : Game({.java = true}) {}

  void TearDown() override {
    Game::TearDown();
    javaSide->takeCalls();  // throws when the Java machine has warned
  }

  // What an export returns: callExport("JavaInterface.getProgressLevel") is "12".
  std::string callExport(const std::string& words) { return javaSide->tell("call " + words); }

  // The arguments of each call that this method got since it was last asked for.
  std::vector<std::string> javaCalls(const std::string& method) {
    for (const std::string& call : javaSide->takeCalls()) {
      const size_t end = call.find(' ');
      callsByMethod[call.substr(0, end)].push_back(end == call.npos ? "" : call.substr(end + 1));
    }
    return std::exchange(callsByMethod[method], {});
  }

 private:
  std::map<std::string, std::vector<std::string>> callsByMethod;
};

#define PLAY(steps) ASSERT_TRUE(play(steps))
