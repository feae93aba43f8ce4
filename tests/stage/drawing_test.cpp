/*
 * Draws small scenes offscreen and compares single pixels with colours worked out by hand. The
 * tests put nodes into the fixture's scene, and at() takes a new shot on each call, so a changed
 * property shows in the next check without a step; only running actions need time to pass. Points
 * count from the lower left corner, while rows of an image read from a canvas count from the top.
 * The last two tests look at the size of the view instead.
 */
#include "tests/stage/drawn.h"

namespace {

// A layer is placed by its lower left corner, whereas the sprites here are placed by their middle
// unless an anchor is set.
ColourLayer* box(Rgba colour, Rect place) {
  auto* layer = make<ColourLayer>(colour, place.size);
  layer->position = place.at;
  return layer;
}

}  // namespace

TEST_F(Drawn, LowZLiesBehindTheParentsPictureAndTheLastOneOnTop) {
  auto* parent = scene->add(box(white, {{0, 0}, {40, 10}}));
  parent->add(box(red, {{0, 0}, {10, 10}}), -1);
  auto* first = parent->add(box(green, {{10, 0}, {20, 10}}), 1);
  parent->add(box(blue, {{20, 0}, {20, 10}}), 1);
  EXPECT_EQ(at(5, 5), white);
  EXPECT_EQ(at(25, 5), blue);
  // Setting the z it already has still puts the node after its equals, so green now covers blue
  // where they overlap, from x 20 to 30.
  first->setZ(1);
  EXPECT_EQ(at(25, 5), green);
}

TEST_F(Drawn, ALayerGrowsOutOfItsCentreAndASpriteOutOfItsAnchor) {
  // Without a size the layer fills the view of 320 x 480; at half scale it spans 80 to 240 across,
  // so x = 78 is just outside.
  auto* layer = scene->add(make<ColourLayer>(red));
  layer->scale = 0.5f;
  auto* sprite = scene->add(make<Sprite>(picture({blue}, 40, 40)));
  // The lower right corner stays at (40, 0), so half of 40 x 40 covers x 20 to 40 and y 0 to 20.
  sprite->anchor = {1, 0};
  sprite->position = {40, 0};
  sprite->scale = 0.5f;
  EXPECT_EQ(at(160, 240), red);
  EXPECT_EQ(at(78, 240), black);
  EXPECT_EQ(at(30, 10), blue);
  EXPECT_EQ(at(15, 10), black);
}

TEST_F(Drawn, OpacityIsPassedOnOnlyWhereTheNodeSaysSo) {
  // An opacity of 102 is 0.4 of 255, which over black turns red 255 into 102.
  auto* dim = scene->add(box({255, 0, 0, 102}, {{0, 0}, {40, 40}}));
  dim->add(box(green, {{0, 0}, {20, 20}}));
  EXPECT_EQ(at(30, 30), (Rgba{102, 0, 0, 255}));
  EXPECT_EQ(at(10, 10), green);
  // Now green is drawn with 0.4 as well: 255 x 0.4 = 102 green, over 102 x 0.6 = 61 of the red.
  dim->passOpacity = true;
  EXPECT_EQ(at(10, 10), (Rgba{61, 102, 0, 255}));
}

TEST_F(Drawn, BlendingsMixWithWhatIsThere) {
  const Rgba ground{100, 50, 0, 255};
  // Worked for red on the ground's 100: normal at 0.4 gives 80 + 60 = 140, add gives 200, screen
  // gives 100 + 100 x (1 - 100/255) = 161, replace at 0.2 gives 40 with nothing of the ground, and
  // erase at 0.4 leaves 60.
  const struct {
    Blend blend;
    Rgba source, result;
  } cases[] = {{Blend::normal, {200, 0, 0, 255}, {200, 0, 0, 255}},
               {Blend::normal, {200, 0, 0, 102}, {140, 30, 0, 255}},
               {Blend::add, {100, 100, 100, 255}, {200, 150, 100, 255}},
               {Blend::screen, {100, 100, 100, 255}, {161, 130, 100, 255}},
               {Blend::replace, {200, 0, 100, 51}, {40, 0, 20, 255}},
               {Blend::erase, {9, 9, 9, 102}, {60, 30, 0, 255}}};
  scene->add(box(ground, {{0, 0}, {320, 480}}));
  const Picture dot = picture({white}, 10, 10);
  for (int i = 0; const auto& c : cases) {
    auto* sprite = scene->add(make<Sprite>(dot));
    // Ten points apart and ten wide, so the sprites touch but do not overlap and each mixes with
    // the ground alone.
    sprite->position = {5.f + 10 * float(i++), 5};
    sprite->colour = {c.source.r, c.source.g, c.source.b};
    sprite->opacity = c.source.a;
    sprite->blend = c.blend;
  }
  for (int i = 0; const auto& c : cases) {
    const Rgba seen = at(5.f + 10 * float(i), 5);
    // One step of tolerance for rounding; the alpha of the screen has to stay exactly full, even
    // after replace and erase.
    EXPECT_NEAR(seen.r, c.result.r, 1) << i;
    EXPECT_NEAR(seen.g, c.result.g, 1) << i;
    EXPECT_NEAR(seen.b, c.result.b, 1) << i;
    EXPECT_EQ(seen.a, 255) << i;
    ++i;
  }
}

TEST_F(Drawn, FlipsBarsAndNineSlicesShowTheRightParts) {
  const Picture columns = picture({red, green, blue}, 30, 30);
  auto* flipped = scene->add(make<Sprite>(columns));
  flipped->position = {15, 15};
  flipped->flipX = true;
  EXPECT_EQ(at(5, 15), blue);
  EXPECT_EQ(at(25, 15), red);

  auto* bar = scene->add(make<Bar>(columns));
  bar->position = {15, 115};
  // Percentages outside 0 to 100 act like the nearer end. At 50 the bar is cut at x = 15, in the
  // middle of the green column, so x = 12 is green and x = 25 is empty.
  for (const auto& [percent, left, right] :
       {std::tuple{-5.f, black, black}, {50.f, green, black}, {50.f, green, black}, {170.f, green, blue}}) {
    bar->percent = percent;
    EXPECT_EQ(at(12, 115), left) << percent;
    EXPECT_EQ(at(25, 115), right) << percent;
  }

  // The outer columns keep their 10 points and the middle one stretches from x 10 to 90.
  auto* slices = scene->add(make<NineSlice>(columns, Size{100, 60}));
  slices->position = {50, 230};
  EXPECT_EQ(at(8, 230), red);
  EXPECT_EQ(at(20, 230), green);
  EXPECT_EQ(at(80, 230), green);
  EXPECT_EQ(at(92, 230), blue);
  // Both borders shrink to 5 points, and no green is left between them.
  slices->size = {10, 60};  // narrower than its borders
  slices->position = {5, 230};
  EXPECT_EQ(at(2, 230), red);
  EXPECT_EQ(at(7, 230), blue);
}

TEST_F(Drawn, AClipCutsTurnedAndNestedBoxes) {
  auto* outer = scene->add(make<Node>());
  outer->position = {100, 100};
  outer->size = {40, 40};
  // Positive degrees turn clockwise here, so the box's own x axis points down to the right and its
  // y axis up to the right.
  outer->rotation = 45;
  outer->clip = true;
  auto* inner = outer->add(make<Node>());
  inner->size = {20, 100};
  inner->clip = true;
  inner->add(box(red, {{-100, -100}, {300, 300}}));
  // The outer box reaches from its corner to the right; the inner one keeps the half on its left side.
  EXPECT_EQ(at(110, 103), red);
  // In the turned axes this point is about (3, 23), within 20 x 100 and 40 x 40; the next one is
  // (23, 3), beyond the inner width of 20.
  EXPECT_EQ(at(118, 114), red);
  EXPECT_EQ(at(118, 86), black);   // outside the inner box
  EXPECT_EQ(at(104, 112), black);  // outside the outer box
  // A box without width has no area, so nothing of its much larger content may show.
  outer->scale = {0, 1};
  EXPECT_EQ(at(100, 103), black);
}

TEST_F(Drawn, HolesOpenAsTheirOpacityRisesPastTheThreshold) {
  scene->add(box(white, {{0, 0}, {320, 480}}));
  auto* holes = make<Node>();
  auto* hole = holes->add(make<Sprite>(picture({black}, 20, 20)));
  hole->position = {50, 50};
  auto* cutout = scene->add(make<Cutout>(holes, 0.5f));
  auto* dim = cutout->add(make<ColourLayer>(red));
  // The threshold 0.5 lies at 127.5 of 255: 120 keeps the hole shut and 135 opens it. The point
  // (65, 50) is outside the hole, which spans 40 to 60.
  for (const auto& [opacity, seen] : {std::pair{0, red}, {120, red}, {135, white}, {255, white}}) {
    hole->opacity = uint8_t(opacity);
    EXPECT_EQ(at(50, 50), seen) << opacity;
    EXPECT_EQ(at(65, 50), red) << opacity;
  }
  // The hole is not in the scene's own tree, yet its action has to run; at opacity 0 the hole
  // closes and red returns.
  hole->run(fadeOut(0.5f));  // the holes live with the cutout
  pass(1);
  EXPECT_EQ(at(50, 50), red);
  dim->visible = false;
  EXPECT_EQ(at(65, 50), white);

  // A hole that is shown elsewhere cuts where it is seen, and what follows the cutout is whole.
  auto* button = scene->add(make<Sprite>(picture({blue}, 20, 20)), -1);
  // With z -1 the button itself is hidden beneath the white box, so white is what shows through
  // the hole it cuts.
  button->position = {150, 150};
  scene->add(make<Cutout>(button, 0.5f))->add(make<ColourLayer>(green));
  scene->add(box(black, {{0, 0}, {10, 10}}));
  EXPECT_EQ(at(150, 150), white);
  EXPECT_EQ(at(50, 50), green);
  EXPECT_EQ(at(5, 5), black);

  // Also in a canvas, where everything lies elsewhere.
  auto* group = scene->add(make<Node>());
  group->position = {100, 100};
  cutout = group->add(make<Cutout>(button, 0.5f));
  cutout->add(box(red, {{0, 0}, {100, 100}}));
  Ref<Canvas> canvas = make<Canvas>(Size{100, 100});
  // The button is at (150, 150) in the scene and the group at (100, 100), so the hole has to
  // appear at (50, 50) of the canvas.
  canvas->draw(cutout);
  EXPECT_EQ(canvas->read().at(50, 50), clear);
  EXPECT_EQ(canvas->read().at(70, 50), red);
}

TEST_F(Drawn, ACanvasKeepsItsStampsAlsoWhenTheContextIsLost) {
  auto* canvas = scene->add(make<Canvas>(Size{60, 20}));
  canvas->position = {30, 10};
  const Picture square = picture({red}, 20, 20);
  // Held by a Ref because the stamp never joins the tree.
  Ref<Sprite> stamp = make<Sprite>(square);
  for (float x : {10, 30, 50}) {
    stamp->position = {x, 10};
    canvas->draw(stamp);
  }
  stamp->blend = Blend::erase;
  // Its square now reaches from y 10 to 30, of which the canvas, 20 high, holds 10 to 20.
  stamp->position = {30, 20};  // the upper half of the middle
  canvas->draw(stamp);
  const auto check = [&](const char* when) {
    EXPECT_EQ(at(10, 15), red) << when;
    EXPECT_EQ(at(30, 15), black) << when;
    EXPECT_EQ(at(30, 5), red) << when;
    EXPECT_EQ(canvas->read().at(30, 4), clear) << when;  // rows from the top
  };
  check("at first");
  pass(0.5f);
  halt();
  view::contextLost();
  resume();
  // The content has to come back with the erased part still erased, which is why the same checks
  // run again.
  canvas->restore();
  check("after the loss");
  stamp->blend = Blend::normal;
  stamp->position = {30, 10};
  canvas->draw(stamp);
  EXPECT_EQ(at(30, 15), red);
  canvas->clear();
  EXPECT_EQ(at(10, 15), black);
}

TEST_F(Drawn, AFieldShowsACaretWhileItHasTheKeyboard) {
  auto* field = scene->add(make<TextField>("", "Arial", 14.0f, Size{100, 18}, Align::left));
  field->position = {160, 240};
  // The text is empty, so the caret is what can make the two shots differ.
  const auto without = shot().rgba;
  field->attach();
  EXPECT_TRUE(shot().rgba != without);
}

TEST_F(Drawn, ASceneIsSavedAsAPicture) {
  scene->add(box({0, 200, 0, 128}, {{0, 0}, {10, 10}}));
  Ref<Canvas> canvas = make<Canvas>(view::size());
  canvas->draw(stage::scene());
  ASSERT_TRUE(canvas->read().save(folder / "saved.png"));
  Ref<Sprite> sprite = make<Sprite>(Picture::file("saved.png"));
  EXPECT_EQ(sprite->size, (Size{320, 480}));
  // Emptied first, so that what is read next comes from the saved file and not from the first
  // drawing.
  canvas->clear();
  sprite->position = {160, 240};
  canvas->draw(sprite);
  // Row 474 of 480 from the top is the height 5 from the bottom, inside the small box.
  const Rgba seen = canvas->read().at(5, 474);
  // Some precision goes when colours are multiplied by a half opacity and divided again: 200
  // becomes 100 and comes back as 199.
  EXPECT_NEAR(seen.g, 200, 2);
  EXPECT_EQ(seen.a, 128);
  EXPECT_EQ(canvas->read().at(50, 474), clear);
}

TEST_F(Drawn, TheHeightOfTheViewFollowsItsShape) {
  ASSERT_TRUE(view::open("test", 720, 1280, false));
  EXPECT_FLOAT_EQ(view::size().w, 320);
  // The width stays 320 points, so the height is 320 x 1280 / 720 = 568.9.
  EXPECT_NEAR(view::size().h, 568.9, 0.1);
  EXPECT_EQ(view::pixels(), (Size{720, 1280}));
  EXPECT_EQ(view::safeArea().size, view::size());
  reset();
  // After a reset there is nothing to take a picture of, but the view keeps its pixel size.
  EXPECT_TRUE(shot().rgba.empty());
  EXPECT_EQ(view::pixels(), (Size{720, 1280}));
}

TEST_F(Windowed, ThatIsTooLargeForTheScreenBecomesSmallerInItsShape) {
  ASSERT_TRUE(view::open("test", 5400, 9600, true));
  EXPECT_LT(view::pixels().h, 9600);
  // 5400 x 9600 has the same shape as 720 x 1280; the wider tolerance allows for sides cut to
  // whole pixels.
  EXPECT_NEAR(view::size().h, 568.9, 1);
}
