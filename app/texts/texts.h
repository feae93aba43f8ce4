// Every text that the player reads, by number, in the language that the player has chosen.
#pragma once

#include "core/text_ids.h"

// Never null: a text that the language lacks is English, one that English lacks as well is empty.
const char* localisedText(TextId id);

// Null for a text that the language lacks.
struct Texts_En {
  static const char* getTextLanguage_en(int id);
};
struct Texts_De {
  static const char* getTextLanguage_de(int id);
};
struct Texts_Es {
  static const char* getTextLanguage_es(int id);
};
struct Texts_It {
  static const char* getTextLanguage_it(int id);
};
struct Texts_Fr {
  static const char* getTextLanguage_fr(int id);
};
