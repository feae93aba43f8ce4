// The whole game for a test: a new player's folder, no window, and time that passes when the test says so.
//
//   TEST_F(Game, TheStoreOpens) {
//     PLAY("player 12; popup 20; wait 1");
//     EXPECT_TRUE(sight::shows("Gem Store"));
//   }
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "host/script.h"
#include "host/sight.h"
#include "stage/stage.h"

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

#define PLAY(steps) ASSERT_TRUE(play(steps))
