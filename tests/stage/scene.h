// A scene that is on stage, without a view: no picture is needed to move nodes and touch them.
#pragma once

#include <gtest/gtest.h>

#include "stage/stage.h"
#include "tests/stage/printed.h"

using namespace stage;

struct OnStage : testing::Test {
  OnStage() {
    reset();
    present(scene = make<Scene>());
    step(0);
  }
  ~OnStage() override { reset(); }

  Ref<Scene> scene;
  std::string heard;  // what happened, in order
  std::function<void()> say(std::string word) {
    return [this, word] { heard += word + " "; };
  }
};
