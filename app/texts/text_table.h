// The texts of one language, in the order of their numbers. A table keeps the formats, placeholders, line feeds and
// outer blanks of the English one, and fits where the English texts stand. Texts that are shown one above the other
// (`free` and `movesExclaimed`, `gems` and `purchasedSuccessfully`, `lives` and `refilledSuccessfully`) are translated
// as one phrase, in the language's own order of words.
#pragma once

#include <algorithm>
#include <functional>
#include <iterator>

#include "app/texts/texts.h"

struct Text {
  TextId id;
  const char* text;
};

template <const auto& texts>
const char* find(int id) {
  static_assert(std::ranges::adjacent_find(texts, std::greater_equal(), &Text::id) == std::end(texts),
                "the rows must stand in the order of their numbers, each number once");
  auto* found = std::ranges::lower_bound(texts, id, {}, &Text::id);
  return found != std::end(texts) && found->id == id ? found->text : nullptr;
}
