/*
 * Holds each translation against the English text of the same number and looks up texts by the
 * stored language. What a caller fills in or relies on must be the same in both, and the widest
 * line may grow only so far. French gets a check of its own for where lines may break. The lookup
 * runs on a settings file in a temporary folder, so the language has to be stored before a text is
 * asked for.
 */
#include "app/texts/texts.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "core/words.h"
#include "stage/label.h"
#include "stage/store.h"
#include "state/keys.h"
#include "tests/stage/folder.h"

namespace {

constexpr int beyondAll = 9999;  // no text has this number

// What a caller fills in, replaces or relies on, in any order.
std::vector<std::string> marks(const std::string& text) {
  // From " Win %d of 10" come the leading blank, "%d" and "10"; blanks between words do not count.
  // Sorting at the end lets a translation change the order of the marks.
  std::vector<std::string> found;
  for (size_t at = 0; at < text.size();) {
    const bool outerBlank = text[at] == ' ' && (at == 0 || at + 1 == text.size());
    size_t length = outerBlank || text[at] == '\n';
    if (text[at] == '%') length = 2;
    if (text[at] == '<') length = text.find('>', at) + 1 - at;
    while (isdigit(text[at]) && at + length < text.size() && isdigit(text[at + length])) ++length;
    if (length) found.push_back(text.substr(at, length));
    at += std::max<size_t>(length, 1);
  }
  std::sort(found.begin(), found.end());
  return found;
}

int width(const std::string& text) {
  int widest = 0;
  // Only the longest line counts, since a text may be broken differently in another language.
  for (const std::string& line : splitWords(text, "\n")) widest = std::max(widest, stage::letters(line));
  return widest;
}

TEST(Texts, TranslationsFitWhereTheEnglishOnesStand) {
  struct {
    const char* (*text)(int);
    int texts;
  } languages[] = {{Texts_De::getTextLanguage_de, 516},
                   {Texts_Es::getTextLanguage_es, 518},
                   {Texts_It::getTextLanguage_it, 518},
                   {Texts_Fr::getTextLanguage_fr, 518}};
  for (auto& language : languages) {
    int texts = 0;
    for (int id = 1; id < beyondAll; ++id) {
      const char* text = language.text(id);
      // Null means that there is no translation, which is allowed; the least number of texts below
      // notices when one is lost.
      if (!text) continue;
      ++texts;
      const char* english = Texts_En::getTextLanguage_en(id);
      ASSERT_TRUE(english) << id;
      if (!*text) continue;  // said by its neighbour
      EXPECT_EQ(marks(text), marks(english)) << id << ' ' << text;
      // Short texts get the most room: 10 letters in English allow 22, and 100 allow 148.
      EXPECT_LE(width(text), 1.4 * width(english) + 8) << id << ' ' << text;
    }
    EXPECT_GE(texts, language.texts) << "a translation has gone";
  }
}

TEST(Texts, FrenchMarksNeverBeginALine) {
  for (int id = 1; id < beyondAll; ++id) {
    const char* text = Texts_Fr::getTextLanguage_fr(id);
    // An ordinary blank lets the line break before the mark; a blank that does not break passes.
    for (const char* breaking : {" !", " ?", " :"})
      EXPECT_FALSE(text && std::string(text).find(breaking) != std::string::npos) << id << ' ' << text;
  }
}

TEST(Texts, AreShownInTheChosenLanguage) {
  Folder folder;
  stage::store::open(folder / "settings.plist");
  struct {
    // Numbers outside 1 to 5 fall back to English, as does a text that the chosen language lacks,
    // such as 551 in German.
    int language, id;
    const char* text;
  } cases[] = {
      {1, 158, "Hammer"},
      {2, 159, "Farbeimer"},
      {3, 159, "Cubo de color"},
      {4, 158, "Martello"},
      {5, 158, "Marteau"},
      {0, 159, "Color Bucket"},
      {6, 163, "Undo"},
      {-7, 163, "Undo"},
      {2, 479, ""},
      {2, 137, "Wow!"},
      {2, 551, "Airship Quest!"},
      {5, 555, "Accept!"},
      {3, 196, ""},
      {3, 0, ""},
      {3, beyondAll, ""},
  };
  EXPECT_STREQ(localisedText(158), "Hammer");
  for (auto& one : cases) {
    stage::store::set(key::language, one.language);
    EXPECT_STREQ(localisedText(one.id), one.text) << one.language << ' ' << one.id;
  }
  stage::store::open("");
}

}  // namespace
