// The whole layer at work: the program's loop with the events of a window, and a popup as the game builds them.
#include <SDL.h>

#include "scene.h"

namespace {

struct Program : App {
  std::string heard;
  Ref<Scene> first = make<Scene>();

  bool launch() override {
    heard += "launch ";
    EXPECT_TRUE(view::open("test", 720, 1280, false));
    auto* button = make<Item>([this](Item*) { heard += "tap "; });
    button->position = {80, 100};
    button->size = {40, 40};
    first->add(make<Menu>(button));
    first->onKey([this](Key) {
      heard += "back ";
      quit();
    });
    first->run(seq(delay(0), [this] { events(); }));
    present(first);
    return true;
  }
  void background() override { heard += "background "; }
  void foreground() override { heard += "foreground "; }

  static void events() {
    auto push = [](Uint32 type, auto fill) {
      SDL_Event event{};
      event.type = type;
      fill(event);
      SDL_PushEvent(&event);
    };
    const auto at = [](float x, float y) {  // fractions of the screen, y down
      return [=](SDL_Event& event) { event.tfinger = {event.type, 0, 0, 77, x, y, 0, 0, 1, 0}; };
    };
    push(SDL_FINGERDOWN, at(0.25f, 1 - 100 / view::size().h));
    push(SDL_FINGERMOTION, at(0.26f, 1 - 100 / view::size().h));
    push(SDL_FINGERUP, at(0.25f, 1 - 100 / view::size().h));
    push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_MINIMIZED; });
    push(SDL_APP_WILLENTERBACKGROUND, [](SDL_Event&) {});
    push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_RESTORED; });
    push(SDL_KEYUP, [](SDL_Event& event) { event.key.keysym.sym = SDLK_ESCAPE; });
  }
};

void openPopup(Node* parent, Listener* lock) {
  auto* popup = parent->add(make<Layer>(), 101, 25);
  auto* frame = popup->add(make<ColourLayer>(Rgba{}, Size{254, 329}), 1, 2);
  frame->position = {33, 120};
  popup->scale = 0;
  lock->on = true;
  popup->run(seq(scaleTo(1, 0.5f).bounceOut(), [=] { lock->on = false; }));

  auto* close = make<Item>([=](Item*) {
    lock->on = true;
    popup->run(seq(scaleTo(0, 0.2f), removeSelf(), [=] { lock->on = false; }));
  });
  close->size = {30, 30};
  close->position = {frame->size.w - 12, frame->size.h - 12};
  frame->add(make<Menu>(close), 100001, 453);
}

}  // namespace

TEST(Loop, TurnsEventsIntoTouchesAndKeys) {
  reset();
  Program program;
  EXPECT_EQ(run(program), 0);
  EXPECT_EQ(program.heard, "launch tap background foreground back ");
  reset();
}

TEST_F(OnStage, APopupOpensAndClosesItself) {
  auto* lock = scene->add(make<Layer>(), 104)->block();
  openPopup(scene, lock);
  auto* popup = scene->child(25);
  auto* close = popup->child(2)->child<Menu>(453)->first();
  pass(0.1f);
  const Vec2 small = close->worldPosition(), middle{view::size().w / 2, view::size().h / 2};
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
