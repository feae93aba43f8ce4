/*
 * Checks what a label measures, and how one looks once it is drawn. The fixture opens no view, so
 * the first three tests compare sizes, often those of two labels that should come out alike. A
 * font that is missing or unreadable is replaced by the fallback named in the fixture. The last
 * test opens a view itself and counts the pixels of one colour in a row of a shot.
 */
#include "tests/stage/drawn.h"

namespace {

// Two texture pixels a point, as in the game; no picture is drawn unless a test opens a view.
struct Text : testing::Test {
  Folder folder;
  Text() {
    reset();
    files::setSearch({folder.path, "/usr/share/fonts/truetype/dejavu"});
    fonts::setFallback({"DejaVuSans.ttf"});
  }
  // The body runs before the members are destroyed, so the search has let go of the folder by the
  // time it goes.
  ~Text() override {
    reset();
    files::setSearch({});
  }
  static Size sizeOf(const std::string& text, float points = 20) {
    return make<Label>(text, "DejaVuSans-Bold.ttf", points)->size;
  }
};

const std::string smile = "\xF0\x9F\x98\x80";

}  // namespace

TEST_F(Text, IsMeasuredAtOnceAfterEachChange) {
  Ref<Label> label = make<Label>("Play", "DejaVuSans-Bold.ttf", 20);
  const Size plain = label->size;
  EXPECT_GT(plain.w, 30);
  EXPECT_FLOAT_EQ(plain.h * 2, label->lineHeight());

  // 1.5 on each side adds 3 to both measures. The call after it names no width and keeps the 1.5.
  label->setOutline({0, 0, 0, 255}, 1.5f);
  EXPECT_EQ(label->size, (Size{plain.w + 3, plain.h + 3}));
  label->setOutline({9, 9, 9, 255});
  EXPECT_EQ(label->size, (Size{plain.w + 3, plain.h + 3}));
  // Each word brings its own 3, which makes 6.
  label->setText("Play on");  // the outlines of two words keep their distance
  EXPECT_FLOAT_EQ(label->size.w, sizeOf("Play on").w + 6);
  label->setOutline({0, 0, 0, 255}, 0);

  label->setText("Play\nPlay Play");
  EXPECT_GT(label->size.w, 2 * plain.w);
  EXPECT_FLOAT_EQ(label->size.h, 2 * plain.h);
  // Given in pixels: 50 are 25 points a line, so two lines measure 50. The narrower width below
  // breaks the second line at its blank, and three lines measure 75.
  label->setLineHeight(50);
  EXPECT_FLOAT_EQ(label->size.h, 50);
  label->setMaxWidth(plain.w + 1);
  EXPECT_FLOAT_EQ(label->size.h, 75);
  EXPECT_FLOAT_EQ(label->size.w, plain.w);
  label->setMaxWidth(plain.w / 2);  // a word stays whole
  EXPECT_FLOAT_EQ(label->size.w, plain.w);
  label->setText("Play\u00a0Play");
  EXPECT_GT(label->size.w, 2 * plain.w);  // and so do two that no blank parts
  label->setBox({200, 60});
  EXPECT_EQ(label->size, (Size{200, 60}));
  // An empty box hands the size back to the text; otherwise the empty text would still measure 200
  // x 60.
  label->setBox({0, 0});
  label->setText("");
  EXPECT_EQ(label->size, Size{});
}

TEST_F(Text, ShowsNoBrokenCharacters) {
  const struct {
    // A literal is split where a hex digit follows an escape, since \xFE and b in one piece would
    // be read as a single number.
    std::string text, shown;
  } cases[] = {{"Zo\xC3", "Zo"},
               {"Zo\xC3\xAB!", "Zo\xC3\xAB!"},
               {"a\xFF\xFE"
                "b",
                "ab"},
               {"a\xE2\x82z", "az"},
               {"\xC0\xAF"
                "a",
                "a"},
               {"a\xED\xA0\x80", "a"},
               {"\x80", ""},
               {"1\xC2\xA0\xE2\x82\xAC", "1 \xE2\x82\xAC"}};
  for (const auto& c : cases) {
    EXPECT_EQ(sizeOf(c.text), sizeOf(c.shown)) << c.shown;
    EXPECT_EQ(letters(c.text), letters(c.shown)) << c.shown;
    EXPECT_EQ(make<Label>(c.text, "Arial", 15)->text(), c.text);
  }
  // Seven bytes, 1 + 2 + 4, are three letters.
  EXPECT_EQ(letters("a\xC3\xAB" + smile), 3);
}

TEST_F(Text, TakesWhatAFontLacksFromTheFallback) {
  Ref<Label> arial = make<Label>("Level 1", "Arial", 15);
  EXPECT_GT(arial->size.h, 17);
  EXPECT_LT(arial->size.h, 18);
  files::write(folder / "no font.ttf", "something else");
  EXPECT_EQ(make<Label>("Level 1", "no font.ttf", 15)->size, arial->size);

  // The mono font has no double-struck F, the fallback has.
  const std::string rare = "\xF0\x9D\x94\xBD";
  EXPECT_GT(make<Label>(rare, "DejaVuSansMono.ttf", 20)->size.w, 5);
  EXPECT_EQ(sizeOf("a\xEE\x80\x80"), sizeOf("a?"));  // no font has this one
  EXPECT_EQ(sizeOf("a\U000E0100"), sizeOf("a"));     // nor this, which only chooses a variant

  // The ratio is line height to points: 1.45 * 10 = 14.5.
  fonts::setLineRatio("DejaVuSans-Bold.ttf", 1.45f);
  EXPECT_FLOAT_EQ(sizeOf("a", 10).h, 14.5f);
}

TEST_F(Text, TintsLettersAloneUnlessTheParentPassesItOn) {
  ASSERT_TRUE(view::open("test", 320, 480, false));
  Ref<Scene> scene = make<Scene>();
  present(scene);
  step(0);
  auto* parent = scene->add(make<ColourLayer>(white));
  auto* label = parent->add(make<Label>("\xE2\x96\xA0", "Arial", 100));  // a black square
  label->position = {160, 240};
  label->colour = {255, 0, 0};
  label->setOutline(blue, 4);
  // Counts the columns of row 250 that have exactly this colour; blended pixels at an edge count
  // for neither side.
  const auto seen = [&](Rgba colour) {
    const Image image = shot();
    int count = 0;
    for (int x = 0; x < image.w; ++x) count += image.at(x, 250) == colour;
    return count;
  };
  EXPECT_GT(seen(red), 30);
  EXPECT_NEAR(seen(blue), 8, 2);
  // Half red over the white parent keeps 255 of red, while blue behind the letter would pull it
  // down to about 128.
  label->opacity = 128;
  EXPECT_EQ(shot().at(160, 250).r, 255) << "the outline shows through a faded letter";
  label->opacity = 255;
  parent->colour = {0, 0, 0};
  EXPECT_GT(seen(red), 30);
  parent->passColour = true;
  EXPECT_EQ(seen(black), 320);

  parent->colour = {};
  view::contextLost();
  EXPECT_GT(seen(red), 30);
  // More signs than the texture holds push each other out, and each is still drawn whole.
  for (int size = 90; size < 400; size += 5)
    scene->add(make<Label>("@", "Arial", float(size)), -1)->position = {160, 240};
  // 62 sizes, from 90 to 395, have been asked for since the square was last drawn.
  EXPECT_GT(seen(red), 30);
}
