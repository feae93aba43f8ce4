/*
 * Checks skeleton animations and particle bursts by the pixels they leave. Figure writes its own
 * atlas, picture and skeleton file before each test and loads them at a tenth of their size, so
 * the expected points follow from the bone lengths and angles in the JSON. Steps of chosen length
 * move the clock, and at() then looks where the hand, the foot or a particle ought to be. Broken
 * files have to give an empty figure that still takes calls.
 */
#include "tests/stage/drawn.h"

namespace {

struct Figure : Drawn {
  Skeleton* skeleton = nullptr;

  // A red square 10 x 10 at the end of an arm 40 long, ten times larger in the file, and a green and a blue one.
  Figure() {
    file("parts.png", {red, green, blue, white}, 40, 10);
    // The columns are 10 pixels wide and each region starts 1 pixel in and takes 8, which keeps
    // the neighbours' colours off the edges.
    files::write(folder / "figure.atlas",
                 "\nparts.png\nred\n  xy: 1, 1\n  size: 8, 8\ngreen\n  xy: 11, 1\n  size: 8, 8\n"
                 "white\n  xy: 31, 1\n  size: 8, 8\n");
    // At scale 0.1 the hand lies 400 x 0.1 = 40 to the right of the root and the foot 90 below it.
    // With the skeleton at (100, 200) that is (140, 200) and (100, 110).
    files::write(folder / "figure.json", R"({
      "bones": [{"name": "root"}, {"name": "arm", "parent": "root", "rotation": 0},
                {"name": "hand", "parent": "arm", "x": 400}],
      "slots": [{"name": "hand", "bone": "hand", "attachment": "red"},
                {"name": "foot", "bone": "root", "attachment": "white", "color": "ff0000ff", "dark": "0000ff"}],
      "skins": {"default": {
        "hand": {"red": {"width": 100, "height": 100}, "green": {"width": 100, "height": 100}},
        "foot": {"white": {"y": -900, "width": 100, "height": 100}}}},
      "animations": {
        "Wave": {
          "bones": {"arm": {"rotate": [{"time": 0, "angle": 0}, {"time": 1, "angle": 90}]},
                    "hand": {"scale": [{"time": 0, "x": 1, "y": 1, "curve": "stepped"}, {"time": 1, "x": 3, "y": 1}]}},
          "slots": {"hand": {"attachment": [{"time": 0.6, "name": "green"}]}}},
        "Rest": {"bones": {"arm": {"rotate": [{"time": 0, "angle": -90}, {"time": 1, "angle": -90}]}}}}})");
    skeleton = scene->add(make<Skeleton>("figure.json", "figure.atlas", 0.1f));
    skeleton->position = {100, 200};
    step(0);  // its clock begins
  }
};

}  // namespace

TEST_F(Figure, MovesAsItsAnimationsSay) {
  EXPECT_EQ(at(140, 200), red);
  skeleton->remove();
  scene->add(skeleton);  // goes on as before
  pass(0.1f);
  skeleton->play("Wave", false);
  // An unknown name must leave Wave running, as the next checks show.
  skeleton->play("No such one", true);
  skeleton->queue("Rest", true);
  step(0.5f);
  // At 0.5 seconds the arm stands at 45 degrees, and 40 x 0.707 = 28 gives (128, 228).
  EXPECT_EQ(at(128, 228), red);  // half way up, counter-clockwise
  EXPECT_EQ(at(128, 237), black);
  step(0.2f);
  // At 0.7 seconds the angle is 63 degrees, which gives 18 across and 36 up; the hand changed to
  // green at 0.6.
  EXPECT_EQ(at(118, 235), green);
  step(0.4f);
  // Wave ends after 1 second and Rest holds the arm at -90 degrees, straight down.
  EXPECT_EQ(at(100, 160), red);  // the next one has begun, with nothing left of the first
  step(50);
  EXPECT_EQ(at(100, 160), red);
  skeleton->play("Wave", false);
  EXPECT_EQ(at(140, 200), red);  // at once
  step(50);
  EXPECT_EQ(at(100, 240), green);  // stays in its last pose
  // The scale 3 along the arm makes the hand 30 long, from y 225 to 255.
  EXPECT_EQ(at(100, 254), green);  // which is three times as long
}

TEST_F(Figure, DrawsItsDarkColourWhereThePictureIsBlack) {
  // White times the slot's light colour is red; the dark colour adds nothing to white.
  EXPECT_EQ(at(100, 110), red);
  file("parts.png", {black}, 40, 10);
  // A second skeleton is loaded after the picture was rewritten; black takes nothing from the
  // light colour, so the dark blue remains.
  auto* other = scene->add(make<Skeleton>("figure.json", "figure.atlas", 0.1f));
  other->position = {200, 200};
  EXPECT_EQ(at(200, 110), blue);
}

TEST_F(Figure, IsEmptyWhenItsFilesAreBroken) {
  const std::string json = files::read("figure.json").value();
  // In turn: cut in the middle, empty, a list instead of an object, values of the wrong kind, and
  // bones that do not exist. The atlas is missing too, and playing and stepping still have to come
  // back.
  const std::string broken[] = {
      json.substr(0, json.size() / 2), "", "[]", R"({"bones": 3, "slots": [5, {"bone": []}]})",
      R"({"slots": [{"bone": "none"}], "animations": {"Wave": {"bones": {"none": {"rotate": 1}}}}})"};
  for (const std::string& text : broken) {
    files::write(folder / "broken.json", text);
    auto* figure = scene->add(make<Skeleton>("broken.json", "none.atlas", 1));
    figure->play("Wave", true);
    step(1);
    figure->play("Wave", false);
    step(1);
  }
  EXPECT_EQ(at(300, 300), black);
}

TEST_F(Drawn, ABurstMovesWithItsNodeAndEndsByItself) {
  file("sheet.png", {white}, 8, 8);
  files::writeList(folder / "sheet.plist", Dict{{"spark", std::string("0 0 8 8 0 0 8 8")}});
  ASSERT_TRUE(sheets::add("sheet.plist", "sheet.png"));
  const auto text = [](const char* value) { return std::string(value); };
  files::writeList(folder / "burst.plist", Dict{{"picture", text("spark")},
                                                {"count", text("5")},
                                                {"seconds", text("0.5")},
                                                {"life", text("1 1")},
                                                {"speed", text("100")},
                                                {"angle", text("-90 -90")},
                                                {"size", text("20 20")},
                                                {"colours", text("255 0 0 255 255 0 0 255")},
                                                {"add", true}});
  auto* burst = scene->add(make<Particles>("burst.plist"), 0, 2);
  burst->position = {100, 100};
  burst->remove();
  scene->add(burst, 0, 2);  // goes on as before
  step(0);
  // Five particles in 0.5 seconds at speed 100, and angle -90 is up: the first is now 50 higher.
  // Its size 20 reaches to y 160, so 165 is empty.
  step(0.5f);
  EXPECT_EQ(at(100, 150), red);  // the first one, half a second on its way up
  EXPECT_EQ(at(100, 165), black);
  burst->position = {200, 100};
  EXPECT_EQ(at(200, 150), red);
  // 1.3 seconds have passed. Particles born late in the first half second live for 1 second, so
  // the node stays until they are gone, at 1.5 at the latest.
  step(0.8f);
  EXPECT_TRUE(scene->child(2));
  step(0.2f);
  EXPECT_FALSE(scene->child(2));

  // Without its file there is nothing to emit, and the node leaves the tree by itself.
  scene->add(make<Particles>("none.plist"), 0, 3);
  pass(0.1f);
  EXPECT_FALSE(scene->child(3));
}
