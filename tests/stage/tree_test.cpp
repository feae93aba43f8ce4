/*
 * Nodes write to a shared string when they enter, leave and die, and the tests run single frames
 * with step and compare the order of what was written. Removal and a change of scene take effect
 * in stages: a node leaves at once or with its scene, but is destroyed only at the end of the
 * frame, and later if something still holds it.
 */
#include "scene.h"

namespace {

// Tells its life.
struct Witness : Node {
  // The destructor writes here too, so the string must outlive the last witness.
  std::string& heard;
  std::string word;
  Witness(std::string& heard, std::string word) : heard(heard), word(std::move(word)) {}
  ~Witness() override { heard += "~" + word + " "; }
  void onEnter() override { heard += "+" + word + " "; }
  void onExit() override { heard += "-" + word + " "; }
};

}  // namespace

struct Nodes : OnStage {
  Witness* witness(std::string word) { return make<Witness>(heard, std::move(word)); }
};

TEST_F(Nodes, LiveToTheEndOfTheFrameThatRemovesThem) {
  auto* node = scene->add(witness("node"));
  node->add(witness("child"), 0, 3);
  Weak<Node> weak = node, child = node->child(3);
  Ref<Node> held = node->child(3);
  scene->run([&] {
    node->run(say("never"));
    node->remove();
    node->remove();
    EXPECT_EQ(heard, "+node +child -node -child ");
    EXPECT_TRUE(weak && node->child(3) && !node->parent());
  });
  heard.clear();
  heard = "+node +child ";
  step(0);
  // The action never is not heard, as its node went in the same frame. The child outlives its
  // parent because held still refers to it, which is why ~child is missing.
  EXPECT_EQ(heard, "+node +child -node -child ~node ");
  EXPECT_TRUE(!weak && child && !child->parent());
  held = nullptr;
  step(0);
  EXPECT_FALSE(child);
}

TEST_F(Nodes, ChangeScenesAtTheEndOfTheFrame) {
  auto* old = witness("old");
  present(old);
  step(0);
  old->add(witness("child"));
  old->run(forever(say("tick")));
  heard.clear();
  scene = nullptr;
  post([&] {
    present(witness("first"));
    present(witness("second"));
    EXPECT_EQ(stage::scene(), old);
    old->add(witness("late"));
  });
  step(0);
  // The posted task runs before the actions, and old stays the scene for the whole frame, so late
  // still enters and tick is heard. Of two scenes presented, the last one wins and first dies
  // without entering.
  EXPECT_EQ(heard, "+late tick -old -child -late +second ~first ~old ~child ~late ");
  heard.clear();
  step(0);
  EXPECT_EQ(heard, "");
}

TEST_F(Nodes, StandStillWhileSuspended) {
  auto* popup = scene->add(make<Node>());
  auto* child = popup->add(make<Node>());
  child->run(moveBy({10, 0}, 1));
  child->every(
      1, [&](float) { say("timer")(); }, "timer");
  popup->listen({.began = [&](Touch) {
    say("touch")();
    return false;
  }});
  child->onKey([&](Key) { say("key")(); });
  auto touch = [] {
    input::tap({});
    input::key(Key::back);
  };
  step(0);
  step(0.5f);
  popup->suspend();
  popup->suspend();
  touch();
  step(5);
  EXPECT_EQ(child->position.x, 5);
  EXPECT_EQ(heard, "");
  popup->resume();
  touch();
  step(0.25f);
  // Being suspended twice takes one resume. The 5 seconds in between do not count: 0.5 + 0.25 of
  // the way is 7.5, and the timer is due after another 0.25.
  EXPECT_EQ(child->position.x, 7.5f);
  step(0.25f);
  EXPECT_EQ(heard, "touch key timer ");
}

TEST_F(Nodes, StandInDrawingOrder) {
  auto* a = scene->add(make<Node>(), 1, 5);
  auto* b = scene->add(make<Node>(), 0, 5);
  auto* c = scene->add(make<Node>(), 1, "c");
  auto* d = scene->add(make<Node>(), -1);
  EXPECT_EQ(scene->children(), (std::vector<Node*>{d, b, a, c}));
  EXPECT_EQ(scene->child(5), b);
  EXPECT_EQ(scene->child("c"), c);
  EXPECT_EQ(scene->child(-1), nullptr);
  // Setting the z it already has still moves a node behind its equals, so a now follows c.
  a->setZ(1);
  b->setZ(7);
  EXPECT_EQ(scene->children(), (std::vector<Node*>{d, c, a, b}));
  EXPECT_EQ(scene->child(5), a);
  d->add(a);
  EXPECT_TRUE(scene->remove(5));
  EXPECT_FALSE(scene->remove(5));
  EXPECT_EQ(scene->children(), (std::vector<Node*>{d, c}));
}

TEST_F(Nodes, KnowTheirPlaceThroughAllAboveThem) {
  auto* outer = scene->add(make<Node>());
  outer->position = {100, 100};
  outer->rotation = 90;
  auto* box = outer->add(make<Node>());
  box->size = {20, 10};
  box->anchor = {0.5f, 0};
  box->position = {30, 0};
  box->scale = {2, 1};
  // Turned clockwise, what lay to the right lies below, and what lay above lies to the right.
  const Vec2 corner = box->toWorld({0, 10});
  EXPECT_NEAR(corner.x, 110, 1e-4);
  EXPECT_NEAR(corner.y, 90, 1e-4);
  EXPECT_NEAR(box->worldPosition().y, 70, 1e-4);
  EXPECT_NEAR(box->toLocal({110, 90}).y, 10, 1e-4);
  EXPECT_EQ(box->box().at, Vec2(10, 0));
  EXPECT_EQ(box->box().size, Size(40, 10));
  EXPECT_TRUE(box->hit({105, 55}));
  EXPECT_FALSE(box->hit({105, 45}));
  // A scale of 0 cannot be inverted, so even the box's own position is no hit.
  outer->scale = {1, 0};
  EXPECT_FALSE(box->hit({100, 70}));
}

TEST_F(Nodes, KeepTasksWhileHalted) {
  halt();
  post(say("task"));
  scene->run(say("action"));
  step(1);
  EXPECT_EQ(heard, "");
  resume();
  step(1);
  EXPECT_EQ(heard, "task action ");
}
