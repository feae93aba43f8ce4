// Font files, texts set in them, and the one texture that holds all drawn signs. For labels.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "stage/paint.h"

namespace stage {

constexpr char32_t noBreak = U'\u00a0';  // a blank at which no line breaks

// A sign of a line. Lengths are parts of the font size, from where the line begins.
struct Letter {
  int face;  // below 0: takes its room, but there is no font to draw it with
  unsigned sign;
  float x, y, advance;
  bool blank;  // lines may break here
};

struct Font {
  int face;
  float line;             // from one line to the next
  float ascent, descent;  // above and below the line that letters stand on
};

struct Glyph {
  Vec2 at;             // lower left corner, in texture pixels from where the sign stands
  float u = 0, v = 0;  // upper left corner in the texture
  float w = 0, h = 0;  // 0: nothing to draw
};

Font fontOf(const std::string& name);
void markUnknown(int face, std::u32string& letters);                        // a question mark for each that no font has
void shape(int face, std::u32string_view line, std::vector<Letter>& into);  // appends
std::u32string decodeText(std::string_view utf8);  // without broken characters, and with two blanks only

// The sign, white, with what an outline of that width covers. A hollow one lacks the sign itself. Lengths are texture
// pixels.
Glyph glyph(int face, unsigned sign, float size, float outline, bool hollow);
const std::shared_ptr<Texture>& glyphs();
int glyphEdition();  // changes when all glyphs have lost their places

}  // namespace stage
