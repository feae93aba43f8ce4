/*
 * Simulated fingers and keystrokes go in through the input functions, and listeners, buttons and
 * fields answer by appending words to one shared string, heard, so the order of the words proves
 * who was reached and when. The take method hands out the text and empties it for the next check,
 * while tests that compare heard directly go on collecting. Where dragging, gliding or removal
 * needs time, step and pass let it go by between the touches.
 */
#include "scene.h"

namespace {

struct Button : Item {
  std::string& heard;
  Button(std::string& heard, Vec2 at) : heard(heard) {
    position = at;
    size = {20, 20};
    callback = [&](Item*) { heard += "tap "; };
  }
  void selected() override { heard += "down "; }
  void unselected() override { heard += "up "; }
};

}  // namespace

struct Input : OnStage {
  // The word is copied into each function, since they run after this call has returned. What began
  // returns is the claim: with claims false the listener hears the start of a touch and nothing
  // after it.
  Touches named(std::string word, bool claims, bool swallow = false, bool first = false) {
    return {.began = [=, this](Touch) { return heard += word + " ", claims; },
            .moved = [=, this](Touch) { heard += word + "-moved "; },
            .ended = [=, this](Touch) { heard += word + "-ended "; },
            .cancelled = [=, this](Touch) { heard += word + "-cancelled "; },
            .swallow = swallow,
            .first = first};
  }
  Button* button(Vec2 at) { return make<Button>(heard, at); }
  std::string take() { return std::exchange(heard, ""); }
};

TEST_F(Input, GoesFromTheTopmostNodeDown) {
  auto* low = scene->add(make<Node>());
  auto* high = scene->add(make<Node>(), 1);
  low->listen(named("low", true));
  scene->listen(named("scene", true));
  high->add(make<Node>(), -1)->listen(named("behind", true));
  high->listen(named("high", false));
  high->listen(named("high2", true));
  Listener* top = high->add(make<Node>())->listen(named("top", true, true));
  // Being first puts hud ahead of nodes that lie above it. It declines, so its swallow has no
  // effect and the tap goes on to top, which claims it and keeps it from the rest.
  Listener* hud = low->listen(named("hud", false, true, true));
  input::tap({});
  EXPECT_EQ(take(), "hud top top-ended ");
  top->on = false;
  hud->on = false;
  input::down(0, {});
  input::move(0, {1, 1});
  // Listeners of one node are asked in the order they were added, and behind follows its parent
  // because of its z of -1. The moves leave out high, which declined the start.
  EXPECT_EQ(take(), "high high2 behind low scene high2-moved behind-moved low-moved scene-moved ");
  high->remove();
  low->suspend();
  input::up(0, {});
  EXPECT_EQ(take(), "scene-ended ");
}

TEST_F(Input, LeavesOutWhoGoesDuringATouchAndWhoComes) {
  auto* low = scene->add(make<Node>());
  auto* high = scene->add(make<Node>());
  low->listen(named("low", true));
  Listener* off = scene->listen(named("scene", true));
  // The capture is by reference because self gets its value only when listen returns. The claim
  // comes to nothing, as the listener has switched itself off by then, and an end that still
  // reached it would fail the test.
  Listener* self = high->listen({.began =
                                     [&](Touch) {
                                       low->add(make<Node>())->listen(named("new", true));
                                       off->on = false;
                                       self->on = false;
                                       return true;
                                     },
                                 .ended = [](Touch) { FAIL(); },
                                 .swallow = false});
  input::tap({});
  EXPECT_EQ(take(), "low low-ended ");
  // What a listener swallows while it goes stays swallowed.
  high->listen({.began = [&](Touch) { return high->remove(), true; }, .swallow = true});
  input::tap({});
  EXPECT_EQ(take(), "");
  // A node that is removed and added again comes without its listeners.
  scene->listen({.began = [&](Touch) {
    low->remove();
    scene->add(low, -1);
    return false;
  }});
  low->listen(named("old", true));
  // Behind its parent, low has its turn after the scene's own listener, which has removed it and
  // added it again by then.
  low->setZ(-1);
  input::tap({});
  EXPECT_EQ(take(), "");
}

TEST_F(Input, IsCancelledWhenItIsSwitchedOff) {
  auto* node = scene->add(make<Node>());
  node->listen(named("node", true));
  node->clip = true;
  node->size = {10, 10};
  node->add(make<Node>())->listen(named("clipped", true));
  input::down(0, {5, 5});
  input::down(1, {50, 5});
  EXPECT_EQ(take(), "clipped node node ");
  // This cancels three claims: two of finger 0 and one of finger 1, which was outside the clipped
  // width of 10. The ups that follow find nothing to end.
  input::enable(false);
  input::down(2, {5, 5});
  input::up(0, {5, 5});
  input::enable(true);
  input::up(1, {5, 5});
  EXPECT_EQ(take(), "node-cancelled clipped-cancelled node-cancelled ");
}

TEST_F(Input, OfASecondFingerCanBeHeldBack) {
  auto* layer = scene->add(make<Node>());
  // Being first outranks the z of 9 that map has. Finger 0 is declined and goes on to map, finger
  // 1 is swallowed.
  layer->listen({.began = [](Touch touch) { return touch.finger > 0; }, .swallow = true, .first = true});
  scene->add(make<Node>(), 9)->listen(named("map", true));
  input::down(0, {});
  input::down(1, {});
  EXPECT_EQ(take(), "map ");
  layer->remove();
  input::down(1, {});
  EXPECT_EQ(take(), "map ");
}

TEST_F(Input, PressesButtons) {
  auto* menu = scene->add(make<Menu>(button({50, 50})));
  scene->add(make<Node>(), -1)->listen(named("behind", true));
  // Leaving a held button lets it up and coming back presses it again, and the tap counts only if
  // the finger is lifted on it. A touch that starts beside the button, at x 90, stays with behind
  // even when it slides over the button.
  struct {
    std::vector<Vec2> way;
    const char* heard;
  } cases[] = {
      {{{50, 50}, {90, 50}, {50, 55}, {51, 55}}, "down up down up tap "},
      {{{50, 50}, {90, 50}}, "down up "},
      {{{90, 50}, {50, 50}}, "behind behind-moved behind-ended "},
  };
  for (const auto& [way, expected] : cases) {
    input::down(0, way.front());
    for (size_t i = 1; i < way.size(); ++i) input::move(0, way[i]);
    input::up(0, way.back());
    EXPECT_EQ(take(), expected);
  }
  // A menu that is suspended during a touch forgets it and can be pressed afterwards.
  input::down(0, {50, 50});
  menu->suspend();
  menu->resume();
  input::up(0, {50, 50});
  EXPECT_EQ(take(), "down up ");
  input::tap({50, 50});
  EXPECT_EQ(take(), "down up tap ");
  menu->first()->setEnabled(false);
  input::tap({50, 50});
  menu->first()->setEnabled(true);
  scene->visible = false;
  input::tap({50, 50});
  EXPECT_EQ(take(), "behind behind-ended behind behind-ended ");
}

TEST_F(Input, ReachesButtonsThatRemoveOrReplaceThemselves) {
  auto* menu = scene->add(make<Menu>(button({50, 50})));
  menu->first()->callback = [=, this](Item* item) {
    // This replaces the function that is running, whose captures are still needed afterwards, so
    // whoever calls it has to keep it alive until it returns.
    item->callback = [=, this](Item*) {
      menu->remove();
      say("gone")();
    };
    say("replaced")();
  };
  for (int i = 0; i < 3; ++i) {
    input::tap({50, 50});
    step(0);
  }
  EXPECT_EQ(heard, "down up replaced down up gone ");
  // The same menu works again where it is added again.
  Ref<Menu> again = make<Menu>(button({50, 50}));
  scene->add(again.get())->remove();
  scene->add(again.get());
  take();
  input::tap({50, 50});
  EXPECT_EQ(take(), "down up tap ");
}

TEST_F(Input, TurnsToggles) {
  auto* toggle = make<Toggle>(button({}), button({}));
  toggle->callback = [&](Item* item) { heard += std::to_string(static_cast<Toggle*>(item)->index()) + " "; };
  scene->add(make<Menu>(toggle));
  input::tap({5, 5});
  EXPECT_EQ(take(), "down up 1 ");
  toggle->setIndex(0);
  EXPECT_EQ(take(), "");
  EXPECT_TRUE(toggle->children()[0]->visible && !toggle->children()[1]->visible);
}

TEST_F(Input, DragsAScrollView) {
  auto* view = scene->add(make<ScrollView>(Size{100, 100}, Size{100, 500}));
  view->position = {50, 50};
  // The content is 500 high in a view of 100, so 100 - 500 = -400 shows its top and 0 its bottom.
  view->setOffset({0, -400});
  auto drag = [](std::initializer_list<float> way) {
    input::down(0, {60, *way.begin()});
    for (const float y : way) {
      input::move(0, {80, y});
      step(0.05f);
    }
    input::up(0, {80, *(way.end() - 1)});
  };
  drag({100, 104});
  EXPECT_EQ(view->offset(), Vec2(0, -400));
  drag({160, 190});
  EXPECT_EQ(view->offset(), Vec2(0, -400));
  // Moving up by 40 turns -400 into -360. The long rest at 140 takes the speed out of the release,
  // so nothing glides on.
  drag({100, 120, 140, 140, 140, 140, 140, 140, 140, 140, 140});
  EXPECT_EQ(view->offset(), Vec2(0, -360));
  drag({100, 80, 60});
  EXPECT_LT(view->offset().y, -399);
  pass(0.3f);
  drag({60, 80, 100, 120});  // glides on
  const float released = view->offset().y;
  pass(1);
  EXPECT_GT(view->offset().y, released + 20);
  view->setOffset({0, -400});
  input::down(0, {60, 140});
  input::move(0, {60, 100});
  EXPECT_EQ(view->offset(), Vec2(0, -420));  // half as far beyond the edge
  input::up(0, {60, 100});
  pass(1);
  EXPECT_EQ(view->offset(), Vec2(0, -400));
}

TEST_F(Input, ScrollsFromAButtonWithoutPressingIt) {
  auto* view = scene->add(make<ScrollView>(Size{100, 100}, Size{100, 500}));
  auto* button = make<Item>([this](Item*) { heard += "pressed "; });
  button->position = view->centre();
  button->size = view->size;
  view->add(make<Menu>(button), 0, 7);
  // A move of 4 is still a press and leaves the offset at 0, while one of 30 scrolls and takes the
  // press from the button.
  for (const int way : {4, 30}) {
    input::down(0, {50, 60});
    input::move(0, {50, 60 - way});
    input::up(0, {50, 60 - way});
  }
  EXPECT_EQ(heard, "pressed ");
  EXPECT_EQ(view->offset(), Vec2(0, -30));

  // What is added to the view lives in its content but is found through the view. Emptying the
  // view keeps the content for later children.
  EXPECT_EQ(view->child(7), button->parent());
  view->removeAll();
  step(0);
  EXPECT_EQ(view->add(make<Node>())->parent(), view->content());
  view->setContentSize({100, 40});
  EXPECT_EQ(view->offset(), Vec2(0, 60));
}

TEST_F(Input, IsLostByWhoStopsListeningForAMoment) {
  struct Suspending : Item {
    using Item::Item;
    bool first = true;
    void selected() override {
      // Only the first press suspends the menu, so the first tap loses its end and the second one
      // is whole.
      if (std::exchange(first, false)) parent()->suspend();
    }
  };
  auto* button = make<Suspending>([this](Item*) { heard += "pressed "; });
  button->size = {20, 20};
  auto* menu = scene->add(make<Menu>(button));
  input::tap({5, 5});
  menu->resume();
  input::tap({5, 5});
  EXPECT_EQ(heard, "pressed ");

  Listener* listener =
      scene->listen({.began = [](Touch) { return true; }, .ended = [this](Touch) { heard += "end "; }});
  input::down(0, {50, 50});
  listener->on = false;
  listener->on = true;
  input::up(0, {50, 50});
  EXPECT_EQ(heard, "pressed ");
}

TEST_F(Input, TypesIntoTheFieldThatHasTheKeyboard) {
  auto* name = scene->add(make<TextField>("Name", "Arial", 14.0f, Size{100, 18}, Align::left));
  auto* level = scene->add(make<TextField>("", "Arial", 14.0f, Size{100, 18}, Align::left));
  level->numeric = true;
  level->maxLetters = 3;
  name->refuse = [&](TextField*, std::string_view typed) { return heard += std::string(typed) + "|", typed == "x"; };
  input::type("a");
  name->attach();
  for (const char* typed : {"b", "x", "é"}) input::type(typed);
  input::erase();
  input::type("ü");
  EXPECT_EQ(name->text(), "bü");
  // The a is missing because no field had the keyboard yet. Erasing asks with an empty text, hence
  // the two bars in a row, and takes the whole é, not one of its bytes.
  EXPECT_EQ(heard, "b|x|é||ü|");
  level->attach();
  level->suspend();
  input::type("9");
  // The keyboard comes back without a new attach, but the 9 typed meanwhile is lost. The a is
  // dropped as no digit, and the 4 would be one letter too many.
  level->resume();
  input::type("1a23");
  input::type("4");
  EXPECT_EQ(level->text(), "123");
  level->remove();
  input::type("5");
  EXPECT_EQ(name->text(), "bü");
}
