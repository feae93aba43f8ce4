/*
 * Checks how pictures are loaded, cut from sheets and replaced. Each test writes its own files
 * into a temporary folder, then asks for them by name and looks at sizes or at single drawn
 * pixels. Requests through textures::load() are answered by callbacks during later steps, so those
 * tests gather the answers in a string and step until it is complete. The same seven requests are
 * run with and without a window.
 */
#include <thread>

#include "tests/stage/drawn.h"

namespace {

Dict row(std::string name, std::string numbers) { return {{std::move(name), std::move(numbers)}}; }

// Seven requests, one for a missing file and one for a loaded one, give seven reports in order.
void loadSeven(Drawn& test, int frames) {
  for (const char* name : {"a.png", "b.png", "c.png", "d.png", "e.png"}) test.file(name, {red}, 32, 32);
  std::string heard;
  // name is copied into the callback because the report comes after this turn of the loop has
  // ended.
  for (const std::string name : {"a", "b", "none", "a", "c", "d", "e"})
    textures::load(name + ".png", [&heard, name] { heard += name; });
  // Not even the missing file is reported from inside load().
  EXPECT_EQ(heard, "");
  // Ten letters are the full answer: four from "none" and one from each of the other six. The
  // sleep gives decoding time to go on between steps.
  for (; frames > 0 && heard.size() < 10; --frames) {
    step(0.01f);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(heard, "abnoneacde");
  // One more step would show a request that is reported twice.
  step(0.01f);
  EXPECT_EQ(heard, "abnoneacde");
  EXPECT_NE(textures::describe().find("a.png: "), std::string::npos);
  textures::remove("a.png");
  textures::remove("never loaded");
  EXPECT_EQ(textures::describe().find("a.png: "), std::string::npos);
}

// The tests draw sheet.png themselves before they call sheet(), which only writes the list and
// adds it.
struct Frames : Drawn {
  // A sheet of one frame.
  bool sheet(const std::string& list, const std::string& frame, const std::string& numbers) {
    files::writeList(folder / list, row(frame, numbers));
    return sheets::add(list, "sheet.png");
  }
};

}  // namespace

TEST_F(Frames, LieWhereTheyLayInTheUntrimmedPicture) {
  file("sheet.png", {clear, red, clear}, 30, 10);
  // The numbers are place and size in the sheet, offset, and untrimmed size. The red 10 x 6 at 10,
  // 2 is drawn from 4 to 13 across and from 3 to 8 in height, within 20 x 12; the points below lie
  // just inside and just outside that.
  ASSERT_TRUE(sheet("a.plist", "odd name/ä.png", "10 2 10 6 4 3 20 12"));
  auto* sprite = scene->add(make<Sprite>("odd name/ä.png"));
  sprite->anchor = {0, 0};
  EXPECT_EQ(sprite->size, (Size{20, 12}));
  for (const Vec2 in : {Vec2{4, 3}, Vec2{13, 3}, Vec2{4, 8}, Vec2{13, 8}}) EXPECT_EQ(at(in.x, in.y), red);
  for (const Vec2 out : {Vec2{3, 5}, Vec2{14, 5}, Vec2{8, 2}, Vec2{8, 9}}) EXPECT_EQ(at(out.x, out.y), black);
}

TEST_F(Frames, BelongToTheSheetAddedLastAndGoWithIt) {
  file("sheet.png", {red}, 30, 30);
  ASSERT_TRUE(sheet("a.plist", "one", "0 0 10 10 0 0 10 10"));
  ASSERT_TRUE(sheet("b.plist", "one", "0 0 20 20 0 0 20 20"));
  // a.plist is already there, so adding it again does not move it ahead of b.plist.
  EXPECT_TRUE(sheets::add("a.plist", "sheet.png"));  // changes nothing
  EXPECT_EQ(Picture::named("one").size(), (Size{20, 20}));
  auto* sprite = scene->add(make<Sprite>("one"));
  sheets::remove("b.plist");
  // Removing a sheet a second time must not uncover or remove another.
  sheets::remove("b.plist");
  EXPECT_EQ(Picture::named("one").size(), (Size{10, 10}));
  sheets::remove("a.plist");
  EXPECT_FALSE(Picture::named("one"));
  sprite->position = {10, 10};
  EXPECT_EQ(at(15, 15), red);  // what is in use keeps its texture
}

TEST_F(Frames, ThatAreMissingOrBrokenMakeEmptySprites) {
  file("sheet.png", {red}, 30, 30);
  // Six numbers instead of eight. Either the list or the frame may be refused; the test leaves
  // open which.
  EXPECT_FALSE(sheet("a.plist", "half", "0 0 20 20 0 0") && Picture::named("half"));
  EXPECT_FALSE(sheet("b.plist", "below", "0 0 20 20 0 -5 20 20") && Picture::named("below"));
  EXPECT_FALSE(sheets::add("none.plist", "sheet.png"));
  files::write(folder / "broken.plist", "<plist><dict><key>");
  EXPECT_FALSE(sheets::add("broken.plist", "sheet.png"));
  files::writeList(folder / "c.plist", row("one", "0 0 20 20 0 0 20 20"));
  EXPECT_FALSE(sheets::add("c.plist", "none.png"));

  folder.log.clear();  // each fault is told once
  // The same three lists have failed above, so they add nothing to the log. The single line
  // counted below comes from the two sprites with the unknown name.
  for (const char* list : {"none.plist", "broken.plist", "c.plist"}) EXPECT_FALSE(sheets::add(list, "none.png"));
  Ref<Sprite> sprite = make<Sprite>("nobody drew this");
  make<Sprite>("nobody drew this");
  EXPECT_EQ(folder.log.size(), 1u);
  EXPECT_EQ(sprite->size, Size{});
  sprite->setPicture(picture({red}, 10, 10));
  // A name that is not found leaves the sprite with the picture it had.
  EXPECT_FALSE(sprite->setPicture("nobody drew this"));
  EXPECT_EQ(sprite->size, (Size{10, 10}));
}

TEST_F(Drawn, AHalfWrittenFileIsNoPictureUntilItIsFinished) {
  Image noise{64, 64, {}};
  // Hardly repeating bytes compress badly, so half of the file's length falls among the pixel
  // data. Byte 1 is 7919 >> 3 = 989, of which the low eight bits, 221, are kept; each fourth byte
  // is an opaque alpha.
  for (int i = 0; i < 64 * 64 * 4; ++i) noise.rgba.push_back(i % 4 == 3 ? 255 : uint8_t(i * 7919 >> 3));
  noise.save(folder / "whole.png");
  const std::string whole = files::read("whole.png").value();
  // Nothing at all, a cut within the PNG header, one half way, and one that takes the 12 bytes of
  // the end chunk and a little more.
  for (const size_t part : {size_t(0), size_t(20), whole.size() / 2, whole.size() - 20}) {
    files::write(folder / "loaded.png", whole.substr(0, part));
    EXPECT_FALSE(Picture::file("loaded.png")) << part;
  }
  // The same name has just failed four times, so a failure must not be remembered once the file is
  // good.
  files::write(folder / "loaded.png", whole);
  EXPECT_EQ(Picture::file(folder / "loaded.png").size(), (Size{64, 64}));
  EXPECT_FALSE(Picture::file("none.png"));

  const std::string webp = files::fromBase64("UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA==").value();
  files::write(folder / "small.webp", webp);
  EXPECT_EQ(Picture::file("small.webp").size(), (Size{1, 1}));
  files::write(folder / "half.webp", webp.substr(0, webp.size() / 2));
  EXPECT_FALSE(Picture::file("half.webp"));

  // A new picture under the same name is seen, while the old one is still in use.
  const Picture old = Picture::file(file("face.png", {red}, 10, 10));
  EXPECT_EQ(Picture::file(file("face.png", {red}, 20, 10)).size(), (Size{20, 10}));
  EXPECT_EQ(old.size(), (Size{10, 10}));
}

TEST_F(Drawn, PicturesComeBackWhenTheContextIsLost) {
  auto* sprite = scene->add(make<Sprite>(picture({red}, 20, 20)));
  sprite->position = {10, 10};
  EXPECT_EQ(at(10, 10), red);
  view::contextLost();
  EXPECT_EQ(at(10, 10), red);
}

TEST_F(Drawn, EveryRequestForAPictureIsReportedInTheNextFrame) {
  loadSeven(*this, 1);
  std::string heard;
  const auto load = [&](const char* word) { textures::load("none.png", [&heard, word] { heard += word; }); };
  // The posted task runs within the first step and makes its request there, so the answer has to
  // wait for the second step.
  post([&] { load("second"); });
  load("first ");  // told in the frame in which the second is asked for
  step(0.01f);
  EXPECT_EQ(heard, "first ");
  step(0.01f);
  EXPECT_EQ(heard, "first second");
}

TEST_F(Windowed, EveryRequestForAPictureIsReportedOnceItIsDecoded) {
  // Decoding may take many frames here. 5000 steps with a millisecond between them are the limit,
  // and the loop ends as soon as the answer is complete.
  loadSeven(*this, 5000);
  auto* sprite = scene->add(make<Sprite>(Picture::file("b.png")));
  sprite->position = {10, 10};
  EXPECT_EQ(at(10, 10), red);
}
