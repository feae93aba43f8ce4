// What the game typically builds from the layer.
#include "scene.h"

namespace {

// Bounces in and closes itself. The lock is a block() above everything, off at rest.
void openPopup(Node* parent, Listener* lock) {
  // 101 is the order and 25 the tag by which the test finds the popup. The lock is added at 104,
  // above it.
  auto* popup = parent->add(make<Layer>(), 101, 25);
  auto* frame = popup->add(make<ColourLayer>(Rgba{}, Size{254, 329}), 1, 2);
  frame->position = {33, 120};
  popup->scale = 0;
  lock->on = true;
  popup->run(seq(scaleTo(1, 0.5f).bounceOut(), [=] { lock->on = false; }));

  auto* close = make<Item>([=](Item*) {
    lock->on = true;
    // The step after removeSelf() must still run although the popup has left its parent; without
    // it the lock would stay on and hold back every later touch.
    popup->run(seq(scaleTo(0, 0.2f), removeSelf(), [=] { lock->on = false; }));
  });
  close->size = {30, 30};
  // 12 in from the far corner of the frame: 254 - 12 = 242 and 329 - 12 = 317.
  close->position = {frame->size.w - 12, frame->size.h - 12};
  frame->add(make<Menu>(close), 100001, 453);
}

// Presses small and springs back.
class Button : public Item {
 public:
  explicit Button(std::function<void(Item*)> callback) : Item(std::move(callback)) { size = {40, 40}; }
  void selected() override {
    // Takes the scale as the one to return to only while no zoom runs. A press during the spring
    // back would otherwise take a scale that is still too small, and the button would shrink a
    // little with each quick press.
    if (!running(zoom)) rest = scale;
    stop(zoom);
    run(scaleTo({rest.x * 0.9f, rest.y * 0.9f}, 0.1f), zoom);
  }
  void unselected() override {
    stop(zoom);
    run(scaleTo(rest, 0.1f), zoom);
  }

 private:
  static constexpr int zoom = 7;
  Scale rest;
};

// A way of our own, to absolute points.
Action segment(Curve to, float seconds) {
  return along(
      [=](Vec2 p) {
        // The inner function gives the offset from the start p: nothing at t = 0, and e at t = 1,
        // which is the end. From 0, 100 with the curve of the test below, c and e are both 60,
        // -100; half way each counts a quarter, which gives 30, -50 and so the point 30, 50.
        const Vec2 c = to.c1 + to.c2 - p * 2, e = to.end - p;
        return [=](float t) { return c * (t * (1 - t)) + e * (t * t); };
      },
      seconds);
}

void fall(Node* piece, Curve way, float start, float seconds) {
  // The three moves add up to nothing, so the bobbing runs beside the way without carrying the
  // piece off.
  piece->run(forever(moveBy({0, 2}, 0.1f), moveBy({0, -4}, 0.2f), moveBy({0, 2}, 0.1f)), 1);  // bobs all the way
  piece->run(seq(delay(start), segment(way, seconds), [=] {
    // The way may end in the middle of a bob. Stopping that first and then setting the place takes
    // out what is left of it, at most 2 points.
    piece->stop(1);
    piece->position = way.end;
  }));
}

// Plays what is queued until it is told to stop, and shows the gems as they are counted.
void watch(Layer* board, Label* gems, std::function<void()> playNext) {
  board->every(
      0.02f, [=](float) { playNext(); }, "playback");
  // Sets the text first and waits after it, so the count is there at once and then at most half a
  // second old.
  gems->run(forever([=] { gems->setText(std::to_string(store::get("gems", 0))); }, delay(0.5f)));
}

// A tap selects it, a drag scrolls the list.
void makeRow(Node* row, ScrollView* list, std::function<void()> select) {
  // Shared, because the two callbacks are separate copies and the second needs what the first has
  // noted.
  auto from = std::make_shared<float>();
  row->listen({
      .began =
          [=](Touch t) {
            *from = list->offset().y;
            return row->hit(t.at);
          },
      .ended =
          [=](Touch t) {
            // Asks how far the list has moved, not the finger, so a drag that scrolls by 10 or
            // more selects nothing.
            if (std::abs(list->offset().y - *from) < 10 && row->hit(t.at)) select();
          },
  });
}

}  // namespace

TEST_F(OnStage, APopupOpensAndClosesItself) {
  auto* lock = scene->add(make<Layer>(), 104)->block();
  openPopup(scene, lock);
  auto* popup = scene->child(25);
  auto* close = popup->child(2)->child<Menu>(453)->first();
  pass(0.1f);
  const Vec2 small = close->worldPosition(), middle{view::size().w / 2, view::size().h / 2};
  // Without the lock this tap would start the closing while the popup is still growing.
  input::tap(small);  // the lock holds it back
  pass(0.5f);
  EXPECT_TRUE(popup->scale == Scale(1) && !lock->on);
  // It grows out of the middle of the screen.
  const Vec2 full = close->worldPosition() - middle, part = small - middle;
  EXPECT_NEAR(part.x / full.x, part.y / full.y, 1e-4);
  input::tap(close->worldPosition());
  pass(0.3f);
  EXPECT_TRUE(!scene->child(25) && !lock->on);
}

TEST_F(OnStage, AButtonSpringsBackHoweverOftenItIsPressed) {
  auto* button = make<Button>([this](Item*) { say("tap")(); });
  button->scale = 0.5f;
  scene->add(make<Menu>(button));
  for (int i = 0; i < 3; ++i) {
    // Down and up last 0.05 seconds each, half a zoom, so each press meets a spring back that is
    // not finished.
    input::down(0, {5, 5});
    pass(0.05f);
    input::up(0, {5, 5});
    pass(0.05f);
  }
  EXPECT_LT(button->scale.x, 0.5f);
  pass(0.2f);
  EXPECT_EQ(button->scale, Scale(0.5f));
  EXPECT_EQ(heard, "tap tap tap ");
}

TEST_F(OnStage, APieceBobsAlongItsWay) {
  auto* piece = scene->add(make<Node>());
  piece->position = {0, 100};
  fall(piece, {{60, 0}, {0, 50}, {60, 50}}, 0.25f, 1);
  step(0);
  step(0.1f);
  EXPECT_EQ(piece->position, Vec2(0, 102));
  // 0.1 + 0.65 - 0.25 of delay is 0.5 of the one second. The 3 allowed in y covers the bob.
  step(0.65f);  // half way
  EXPECT_NEAR(piece->position.x, 30, 1e-4);
  EXPECT_NEAR(piece->position.y, 50, 3);
  pass(0.6f);
  EXPECT_EQ(piece->position, Vec2(60, 0));
}

TEST_F(OnStage, ABoardPlaysItsQueueAndShowsTheGems) {
  auto* board = scene->add(make<Layer>());
  auto* gems = board->add(make<Label>("", "Arial", 15));
  int played = 0;
  watch(board, gems, [&] { ++played; });
  store::set("gems", 40);
  pass(0.1f);
  EXPECT_EQ(gems->text(), "40");
  store::set("gems", 35);
  pass(0.9f);
  EXPECT_EQ(gems->text(), "35");
  // One second in steps of 0.02 makes 50 calls.
  EXPECT_NEAR(played, 50, 2);
  board->cancel("playback");
  played = 0;
  pass(0.5f);
  EXPECT_EQ(played, 0);
  store::remove("gems");
}

TEST_F(OnStage, ARowIsSelectedByATapAndScrolledByADrag) {
  auto* list = scene->add(make<ScrollView>(Size{100, 100}, Size{100, 300}));
  auto* row = list->add(make<Node>());
  row->size = {100, 40};
  makeRow(row, list, say("selected"));
  input::tap({50, 20});
  EXPECT_EQ(heard, "selected ");
  list->setOffset({0, -20});
  input::down(0, {50, 5});
  input::move(0, {50, 18});
  input::up(0, {50, 18});
  // The finger moved 13, from 5 to 18, and took the offset from -20 to -7; that is over the 10 of
  // makeRow().
  EXPECT_EQ(list->offset(), Vec2(0, -7));
  EXPECT_EQ(heard, "selected ");
}
