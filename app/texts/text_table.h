// The texts of one language, in the order of their numbers. A table keeps the formats, placeholders, line feeds and
// outer blanks of the English one, and fits where the English texts stand.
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
