/*
 * Finds a text by its number in the table of the stored language and falls back to English, then
 * to an empty string. The functions in `above` hand the texts out as strings, and `englishText`
 * skips the language setting.
 */
#include "app/texts/texts.h"

#include "app/texts/punctuation.h"
#include "economy/above.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/keys.h"

const char* localisedText(TextId id) {
  constexpr const char* (*languages[])(int) = {Texts_En::getTextLanguage_en, Texts_De::getTextLanguage_de,
                                               Texts_Es::getTextLanguage_es, Texts_It::getTextLanguage_it,
                                               Texts_Fr::getTextLanguage_fr};
  const int language = stage::store::get(key::language, 1);
  // Languages count from 1, so 5 picks index 4, French. A number outside 1 to 5 leaves null, and
  // English steps in.
  const char* text = language >= 1 && language <= 5 ? languages[language - 1](id) : nullptr;
  if (!text) text = Texts_En::getTextLanguage_en(id);
  if (!text) stage::logf("There is no text %d", id);
  return text ? text : "";
}

// French sets a no-break space before the mark, which keeps it on the sentence's last line.
std::string exclaimed(const std::string& sentence) {
  constexpr int french = 5;
  return sentence + (stage::store::get(key::language, 1) == french ? "\u00a0!" : "!");
}

namespace above {

std::string localisedText(TextId id) { return ::localisedText(id); }

std::string englishText(TextId id) {
  const char* text = Texts_En::getTextLanguage_en(id);
  return text ? text : "";
}

}  // namespace above
