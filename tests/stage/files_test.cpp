/*
 * Checks how files are found, written and removed, and that property lists and Base64 survive the
 * way out and back. Each test that touches the disk works in a Folder of its own, whose log also
 * shows how many lines a failure costs. Search sets the folders to look in for the length of a
 * scope. Malformed input has to give an empty result rather than a part of the data.
 */
#include "stage/files.h"

#include <gtest/gtest.h>

#include "tests/stage/folder.h"

using namespace stage;

namespace {

// The search folders are shared by the whole process, so the destructor clears them even when a
// test returns early.
struct Search {
  explicit Search(std::vector<std::string> folders) { files::setSearch(std::move(folders)); }
  ~Search() { files::setSearch({}); }
};

// One character of four UTF-8 bytes, so its first three make an incomplete one.
const std::string grin = "\xF0\x9F\x98\x80";

}  // namespace

TEST(Files, AreFoundInTheFirstSearchFolderThatHoldsThem) {
  Folder folder;
  std::filesystem::create_directories(folder / "one/sub");
  std::filesystem::create_directories(folder / "two");
  Search search({folder / "one", folder / "two"});
  files::write(folder / "one/a", "first");
  files::write(folder / "two/a", "second");
  files::write(folder / "two/b", "only here");
  EXPECT_EQ(files::read("a"), "first");
  EXPECT_EQ(files::find("b"), folder / "two/b");
  // A full path is taken as it is, although "one" comes first in the search.
  EXPECT_EQ(files::read(folder / "two/a"), "second");
  // A name that leads to a folder, like "sub", does not count as a file.
  for (const char* none : {"c", "", "sub"}) EXPECT_FALSE(files::exists(none)) << none;
}

TEST(Files, KeepTheOldOneWhenTheNewOneCannotBeWritten) {
  Folder folder;
  files::write(folder / "a", "old");
  // write() goes to a.new first and puts it in place of the old file at the end, so a failure
  // there leaves "a" untouched.
  std::filesystem::create_directory(folder / "a.new");  // in the way of the new file
  EXPECT_FALSE(files::write(folder / "a", "new"));
  EXPECT_EQ(files::read(folder / "a"), "old");
  EXPECT_EQ(folder.log.size(), 1u);
  EXPECT_TRUE(files::remove(folder / "a"));
  EXPECT_TRUE(files::remove(folder / "a"));  // gone already
}

TEST(PropertyLists, ComeBackAsTheyWereWritten) {
  Folder folder;
  // These are values that text formats tend to change: a lone space, markup, "]]>", carriage
  // returns, which XML readers turn into line feeds, and the smallest 64-bit number.
  Value list = Dict{
      {"texts", Array{std::string(), std::string(" "), std::string("<&>\"]]>\r\n\tend\r"), "Z\xC3\xBC" + grin}},
      {"numbers", Array{INT64_MIN, int64_t{0}, 0.1, -1e300}},
      {"a <key>", Dict{{"yes", true}, {"no", false}, {"none", Array{}}, {"empty", Dict{}}}},
  };
  ASSERT_TRUE(files::writeList(folder / "list", list));
  EXPECT_EQ(files::readList(folder / "list"), list);

  // Half a character, a lone surrogate and control characters would make the file unreadable for others.
  files::writeList(folder / "list", std::string("a\x01") + grin.substr(0, 3) + "b\xED\xA0\xBD\x1B" + "c\xFF" + grin);
  // What is not proper text is left out and its neighbours close up: a, b, c and the whole
  // character remain.
  EXPECT_EQ(files::readList(folder / "list"), Value("abc" + grin));
}

TEST(PropertyLists, ThatAreBrokenGiveNothingAndOneLine) {
  Folder folder;
  std::string deep;
  // 100,000 levels would use up the stack of a reader that calls itself for each level without a
  // limit.
  for (int i = 0; i < 100000; ++i) deep += "<array>";
  const std::string broken[] = {
      "",
      "no list",
      "<plist></plist>",
      "<plist><dict><key>a</key><string>cut",
      "<plist><dict><key>a</key></dict></plist>",
      "<plist><dict><string>a</string><string>b</string></dict></plist>",
      "<plist><array><integer>12 apples</integer></array></plist>",
      "<plist><integer>99999999999999999999</integer></plist>",
      "<plist><unknown/></plist>",
      "<plist>" + deep,
  };
  for (int number = 0; const auto& text : broken) {
    // Each text gets a path of its own, because a broken file is logged once: the second reading
    // of the same path must add no line.
    const std::string path = folder / ("list" + std::to_string(++number));
    files::write(path, text);
    folder.log.clear();
    for (int reading = 0; reading < 2; ++reading) EXPECT_FALSE(files::readList(path)) << text.substr(0, 80);
    EXPECT_EQ(folder.log.size(), 1u) << text.substr(0, 80);
  }
  folder.log.clear();
  EXPECT_FALSE(files::readList(folder / "missing"));
  EXPECT_EQ(folder.log.size(), 1u);
}

TEST(Base64, CarriesAnyBytes) {
  std::string all;
  for (int i = 0; i < 256; ++i) {
    // Tested before the next byte is added, so the lengths run from 0 to 255 and cover each
    // remainder by three.
    EXPECT_EQ(files::fromBase64(files::toBase64(all)), all);
    all += static_cast<char>(i);
  }
  // Seven bytes are two groups of three and one left over, hence two signs of padding.
  EXPECT_EQ(files::toBase64("light w"), "bGlnaHQgdw==");
  // The bits split into 63, 62, 62 and 62, which reaches the last two signs of the alphabet.
  EXPECT_EQ(files::toBase64("\xFF\xEF\xBE"), "/+++");
  for (const char* none : {"-1", "a", "ab=c", "====", "a===", "bGln\n", "bG ln"}) {
    EXPECT_FALSE(files::fromBase64(none)) << none;
  }
}
