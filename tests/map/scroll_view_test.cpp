/*
 * Drives the scroll view with single touches and checks how far the map follows, glides and stops.
 * Offsets run from 0 at the bottom of the world down to a negative value at its top, so a finger
 * moving downwards makes them smaller.
 */
#include "tests/map/on_map.h"

using namespace stage;

namespace {

struct Scrolling : OnMap {
  Scrolling() { begin(1); }
  KKScrollView& view() { return *map().scrollView; }

  // The finger stays down, and its last step is `speed` points downwards.
  void swing(float speed) {
    // The first ten points use up the threshold and do not move the map, so just the last step
    // counts, both as distance and as the speed of the glide.
    input::down(0, {10, 350});
    input::move(0, {10, 340});
    input::move(0, {10, 340 - speed});
  }
};

// The 80 points sideways do not help to pass the threshold. After it the map moves by 30, from 290
// to 260, and the sideways part of that step is ignored.
TEST_F(Scrolling, TheMapFollowsAFingerThatHasGoneFarEnough) {
  input::down(0, {10, 300});
  input::move(0, {90, 295});
  input::move(0, {90, 290});
  EXPECT_EQ(offset(), 0) << "neither the short way nor the step over the threshold counts";
  input::move(0, {20, 260});
  EXPECT_EQ(view().getContentOffset(), Vec2(0, -30));
  input::move(0, {20, 400});
  EXPECT_EQ(offset(), 0) << "the bottom of the world";
}

TEST_F(Scrolling, AGlideRunsOutOrIsCaught) {
  swing(20);
  input::up(0, {10, 320});
  pass(3);
  // The drag itself gives 20. The glide would add up to 20 / 0.05 = 400, and stopping below one
  // point a frame cuts off about 1 / 0.05 = 20 of that.
  EXPECT_NEAR(offset(), -20 - 380, 1) << "20 x 0.95^n, down to a point a frame";

  swing(20);
  input::up(0, {10, 320});
  pass(0.1f);
  input::down(0, {10, 300});
  float caught = offset();
  pass(1);
  EXPECT_EQ(offset(), caught);
}

TEST_F(Scrolling, AGlideEndsAtTheTopOfTheWorld) {
  float top = view().minContainerOffset().y;
  view().setContentOffset({0, top + 100});
  swing(50);
  input::up(0, {10, 290});
  // Checking each frame also catches a glide that shoots past the top and springs back.
  for (int frame = 0; frame < 100; ++frame) {
    pass(1 / 60.f);
    ASSERT_GE(offset(), top);
  }
  EXPECT_EQ(offset(), top);
}

TEST_F(Scrolling, TwoFingersNeitherScrollNorZoom) {
  auto* screen = make<Scene>();  // the map itself lets only one finger through
  auto* alone = screen->add(KKScrollView::create({320, 400}));
  alone->setContentSize({320, 2000});
  present(screen);
  pass(0.1f);
  // The first pair of fingers starts at the same point, where the distance between them is zero
  // and a zoom factor taken from it would have no meaning.
  for (Vec2 second : {Vec2{100, 100}, Vec2{150, 150}}) {
    input::down(0, {100, 100});
    input::down(1, second);
    input::move(1, {200, 300});
    input::move(0, {100, 20});
    EXPECT_EQ(alone->getZoomScale(), 1);
    EXPECT_NEAR(alone->getContentOffset().length(), 0, 0.01);
    input::up(0, {});
    input::up(1, {});
  }
}

}  // namespace
