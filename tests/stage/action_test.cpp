/*
 * Checks how actions and timers advance frame by frame: when they start, how they share out time,
 * how they combine, and how they end. `step` passes a single frame of the given length, while
 * `pass` lets a stretch of time go by. Calls made by `say` append their word and a blank to
 * `heard`, so that string shows both what ran and in which order.
 */
#include "scene.h"

using Actions = OnStage;

TEST_F(Actions, RunInALaterFrameThanTheirHandler) {
  scene->listen({.began = [&](Touch) {
    scene->run(seq(delay(0), say("call")));
    say("handler")();
    return false;
  }});
  input::tap({});
  EXPECT_EQ(heard, "handler ");
  // Even a frame of no length is enough to start the sequence and finish a delay of 0.
  step(0);
  EXPECT_EQ(heard, "handler call ");
}

TEST_F(Actions, FinishTheirCallsAfterTheNodeIsGone) {
  auto* popup = scene->add(make<Node>());
  // After the removal the calls that take no time still run, but the first delay ends the
  // sequence, so "late" is never heard. The second sequence finds the node already removed and
  // says nothing.
  popup->run(seq(scaleTo(0, 0.2f), removeSelf(), say("release"), say("next"), delay(0.01f), say("late")));
  popup->run(seq(scaleTo(0, 0.2f), removeSelf(), say("again")));
  pass(1);
  EXPECT_EQ(heard, "release next ");
  EXPECT_TRUE(scene->children().empty());
}

TEST_F(Actions, EndWhenTheyStopThemselves) {
  int ticks = 0;
  scene->run(forever(delay(0.1f), [&](Node* node) {
    if (++ticks == 3) node->stop();
  }));
  // Speaks at 0, 0.1 and 0.2 seconds. The third tick at 0.3 stops the node with all its actions,
  // this one included, before a fourth word.
  scene->run(all(delay(0.15f), forever(say("other"), delay(0.1f))), 4);
  pass(2);
  EXPECT_EQ(ticks, 3);
  EXPECT_EQ(heard, "other other other ");
  EXPECT_FALSE(scene->running(4));
}

TEST_F(Actions, KeepTimeThroughUnevenFrames) {
  int ticks = 0;
  scene->run(forever(delay(1), [&] { ++ticks; }));
  step(0);
  double passed = 0;
  for (int i = 0; passed < 100; ++i) {
    // Frames last between 0.003 and 0.309 seconds, and the final one is cut to end at 100. If the
    // rest of a frame were lost at each tick, fewer than 100 would be counted.
    const float seconds = std::min(0.003f + 0.017f * float(i % 19), float(100 - passed));
    step(seconds);
    passed += seconds;
  }
  EXPECT_EQ(ticks, 100);
}

TEST_F(Actions, GiveWhatIsLeftOfAFrameToTheNextStep) {
  scene->run(seq(moveBy({10, 0}, 0.25f), say("turn"), moveBy({0, 10}, 0.5f)));
  // The first frame only starts the actions, so its nine seconds move nothing.
  step(9);
  EXPECT_EQ(scene->position, Vec2());
  // 0.25 seconds finish the first move; the other 0.25 are half of the second, hence 5 of 10.
  step(0.5f);
  EXPECT_EQ(heard, "turn ");
  EXPECT_EQ(scene->position, Vec2(10, 5));
}

TEST_F(Actions, AddTheirMovesUp) {
  scene->run(moveBy({100, 0}, 1));
  scene->run(moveTo({0, 50}, 0.5f));
  scene->run(jumpBy({0, 0}, 30, 0.7f));
  pass(0.3f);
  scene->position.x += 7;
  pass(1);
  // 100 from the first move, 7 set by hand and 0 from `moveTo`, which was already at its x. The
  // jump comes down where it began and adds nothing to y.
  EXPECT_NEAR(scene->position.x, 107, 1e-4);
  EXPECT_NEAR(scene->position.y, 50, 1e-4);
}

TEST_F(Actions, EndExactlyOnTheirPlaceFromAnywhere) {
  const Vec2 end{33.3f, 0.1f};
  const Action ways[] = {moveTo(end, 0.3f), jumpTo(end, 20, 0.3f), curveTo({end, {7, 90}, {-50, 1.7f}}, 0.3f)};
  for (const Action& way : ways) {
    // Each action is run twice from different places, so it must not keep its first start. The
    // comparison is exact, since adding up steps from 1234.567 could miss the end by rounding.
    for (const Vec2 start : {Vec2{0, 0}, Vec2{1234.567f, -0.7f}}) {
      scene->position = start;
      scene->run(way);
      pass(0.15f);
      EXPECT_NE(scene->position, end);
      pass(0.3f);
      EXPECT_EQ(scene->position, end);
    }
  }
}

TEST_F(Actions, WaitForTheStageHoweverLongItsBuildingTakes) {
  Ref<Scene> next = make<Scene>();
  auto* child = next->add(make<Node>());
  child->run(moveTo({100, 0}, 1));
  child->every(
      0.5f, [&](float) { say("timer")(); }, "timer");
  // One long frame before the scene is presented and two after it must not count toward the move
  // or the timer.
  step(5);
  present(next);
  step(5);
  step(5);
  EXPECT_EQ(child->position, Vec2());
  EXPECT_EQ(heard, "");
  step(0.5f);
  EXPECT_EQ(child->position, Vec2(50, 0));
  EXPECT_EQ(heard, "timer ");
}

TEST_F(Actions, LastOneFrameForARoundWithoutLength) {
  scene->run(seq(repeat(3, say("x")), say("end")));
  scene->run(repeat(0, say("never")));
  scene->run(Action());
  step(0.1f);
  // A round takes a frame even if nothing in it takes time, so the three words need three frames;
  // "end" follows in the same frame as the last.
  EXPECT_EQ(heard, "x ");
  step(0.1f);
  step(0.1f);
  EXPECT_EQ(heard, "x x x end ");
}

TEST_F(Actions, EaseAStepOrAWholeSequence) {
  // With t as the share of time passed, easeIn(2) is t squared, 0.75 giving 0.5625, and easeOut(2)
  // its root. The last two rows ease the time of the whole group: after 0.5 the sequence is at
  // 0.25, half way through its first move.
  const struct {
    Action action;
    float half, most;  // where it is after 0.5 and 0.75 of its time
  } cases[] = {
      {moveBy({1, 0}, 1).easeIn(2), 0.25f, 0.5625f},
      {moveBy({1, 0}, 1).easeOut(2), 0.70711f, 0.86603f},
      {moveBy({1, 0}, 1).easeInOut(2), 0.5f, 0.875f},
      {moveBy({1, 0}, 1).easeInExp(), 0.03125f, 0.17678f},
      {moveBy({1, 0}, 1).easeInOutSine(), 0.5f, 0.85355f},
      {moveBy({1, 0}, 1).bounceOut(), 0.765625f, 0.97266f},
      {moveBy({1, 0}, 1).bounceInOut(), 0.5f, 0.88281f},
      {seq(moveBy({0.5f, 0}, 0.5f), moveBy({0.5f, 0}, 0.5f)).easeIn(2), 0.25f, 0.5625f},
      {all(delay(0.2f), moveBy({1, 0}, 1)).easeInOut(2), 0.5f, 0.875f},
  };
  for (const auto& [action, half, most] : cases) {
    scene->position = {};
    scene->run(action, 1);
    step(0);
    step(0.5f);
    EXPECT_NEAR(scene->position.x, half, 1e-5);
    step(0.25f);
    EXPECT_NEAR(scene->position.x, most, 1e-5);
    step(0.25f);
    EXPECT_FLOAT_EQ(scene->position.x, 1);
    EXPECT_FALSE(scene->running(1));
  }
}

TEST_F(Actions, TurnTheShorterWayAndFadeFromWhereTheyAre) {
  scene->rotation = 350;
  scene->opacity = 100;
  scene->run(all(rotateTo(10, 1), fadeOut(1), scaleBy({2, 0.5f}, 1), tintTo({0, 55, 255}, 1)));
  step(0);
  step(0.5f);
  // From 350 to 10 the short way is 20 forward, so half of it is 360 and not 180.
  EXPECT_FLOAT_EQ(scene->rotation, 360);
  EXPECT_EQ(scene->opacity, 50);
  EXPECT_EQ(scene->scale, Scale(1.5f, 0.75f));
  // Red goes from 255 to 0, and its half, 127.5, is rounded up.
  EXPECT_EQ(scene->colour, (Rgb{128, 155, 255}));
}

TEST_F(Actions, CallTimersAtTheirPace) {
  std::vector<float> slow, quick;
  scene->every(
      9, [](float) { FAIL(); }, "slow");
  // The same name replaces the timer before it, whose call would fail the test.
  scene->every(
      0.25f, [&](float seconds) { slow.push_back(seconds); }, "slow");
  scene->every(
      0, [&](float seconds) { quick.push_back(seconds); }, "quick");
  // Stops actions but leaves timers running.
  scene->stop();
  for (const float seconds : {7.0f, 0.125f, 0.25f, 0.125f, 2.0f, 0.0625f, 0.125f}) step(seconds);
  scene->cancel("quick");
  scene->cancel("unknown");
  step(0.0625f);
  // The frame of 7 seconds only starts the timers. The first call comes late at 0.375, so the next
  // is due after just 0.125. The 2 seconds bring one call and not eight, and one more follows in
  // the next frame.
  EXPECT_EQ(slow, (std::vector<float>{0.375f, 0.125f, 2.0f, 0.0625f, 0.1875f}));
  EXPECT_EQ(quick, (std::vector<float>{0.125f, 0.25f, 0.125f, 2.0f, 0.0625f, 0.125f}));
}
