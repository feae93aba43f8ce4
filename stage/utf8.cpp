/*
 * Decodes the first character of a UTF-8 text strictly: overlong forms, surrogates and values
 * above 0x10ffff give 0.
 */
#include "stage/utf8.h"

#include <cstdint>

namespace stage {

size_t firstLetter(std::string_view utf8, char32_t& letter) {
  if (utf8.empty()) return 0;
  const auto lead = uint8_t(utf8[0]);
  if (lead < 0x80) return letter = lead, 1;
  if (lead < 0xc2 || lead > 0xf4) return 0;
  const size_t length = lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : 4;
  if (utf8.size() < length) return 0;
  // Keeps the lead byte's own bits: for 0xe2 0x82 0xac length is 3, the mask 0x0f leaves 2, and
  // the loop makes 0x20ac.
  letter = lead & (0x7f >> length);
  for (const char next : utf8.substr(1, length - 1)) {
    if ((next & 0xc0) != 0x80) return 0;
    letter = letter << 6 | (next & 0x3f);
  }
  constexpr char32_t least[] = {0x80, 0x800, 0x10000};  // fewer bytes would do for those below
  const bool real = letter >= least[length - 2] && letter <= 0x10ffff && (letter < 0xd800 || letter > 0xdfff);
  return real ? length : 0;
}

}  // namespace stage
