// The texts of one language, in the order of their numbers. A table keeps the formats, placeholders, line feeds and
// outer blanks of the English one, and fits where the English texts stand. Texts that are shown one above the other
// (`free` and `movesExclaimed`, `gems` and `purchasedSuccessfully`, `lives` and `refilledSuccessfully`) are translated
// as one phrase, in the language's own order of words.
#pragma once

#include <algorithm>
#include <iterator>

#include "app/texts/texts.h"

struct Text {
  TextId id;
  const char* text;
};

template <int count>
const char* find(const Text (&texts)[count], int id) {
  auto* found = std::lower_bound(texts, texts + count, id, [](const Text& text, int id) { return text.id < id; });
  return found != texts + count && found->id == id ? found->text : nullptr;
}
