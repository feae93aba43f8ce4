/*
 * Makes title and body labels through one common builder and then shrinks them to the room that
 * the style allows; the string functions below put values into texts before they are shown.
 * Everything that changes a label's measure, such as font size, outline, wrapping and line height,
 * has to be set before the shrinking, which works from the measured size.
 */
#include "app/kit/labels.h"

#include <algorithm>
#include <cmath>

#include "app/kit/sprites.h"
#include "stage/view.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

Label* addLabel(Node* parent, Vec2 at, std::string text, const char* font, float size, const TextStyle& style) {
  auto* label = make<Label>(std::move(text), font, size, style.align);
  label->position = at;
  label->anchor = style.anchor;
  label->colour = style.colour;
  label->name = style.name;
  // The width is cut to a whole number: 2.8 draws as 2.
  if (style.outline > 0) label->setOutline(opaque(style.outlineColour), std::trunc(style.outline));
  if (style.wrapAt > 0) label->setMaxWidth(style.wrapAt);
  return parent->add(label, style.z, style.tag);
}

void shrinkAsAsked(Label* label, const TextStyle& style) {
  // A width of 0 means that no shrinking was asked for; a height of 0 means that only the width
  // counts.
  if (style.shrinkTo.w > 0) HelperAdd::scaleTextToFit(label, style.shrinkTo.w, style.shrinkTo.h);
}

void shrinkInto(Label* label, Size box) {
  // Capped at 1, so a short text is not blown up to fill the box.
  label->scale = std::min(1.f, SharedGameData::scaleToFit(label->size, box, {}));
}

std::string firstWord(const std::string& text) {
  constexpr const char* blanks = " \t\n";
  // A text of nothing but blanks begins at its own end and gives an empty word; `substr` would
  // throw on the position "not found".
  const size_t begin = std::min(text.find_first_not_of(blanks), text.size());
  const std::string word = text.substr(begin, text.find_first_of(blanks, begin) - begin);
  // Counted in bytes, not characters. A word of up to 10 bytes stays whole; "Congratulations"
  // becomes "Congratulat.".
  size_t kept = 11;
  if (word.size() < kept) return word;
  while (kept < word.size() && (word[kept] & 0xC0) == 0x80) ++kept;  // no character is cut in two
  return word.substr(0, kept) + ".";
}

}  // namespace

Label* HelperAdd::addTextTitles(Node* parent, Vec2 at, std::string text, const TextStyle& style) {
  Label* label = addLabel(parent, at, std::move(text), font::title, style.size, style);
  // Asks the label, since `text` has been moved from. Comes before the shrinking because it
  // changes the label's height.
  if (label->text().find('\n') != std::string::npos) label->setLineHeight((view::contentScale() + 0.3f) * style.size);
  shrinkAsAsked(label, style);
  return label;
}

Label* HelperAdd::addText(Node* parent, Vec2 at, std::string text, const TextStyle& style) {
  if (style.fit == Fit::firstWord) text = firstWord(text);
  const bool boxed = style.fit == Fit::box || style.fit == Fit::tallBox;
  Label* label = addLabel(parent, at, std::move(text), font::body, boxed ? 14 : style.size, style);
  // The box modes start from font size 14, not from the style's size. A box of 100 x 40 leaves 75
  // x 28, or 75 x 32 for the tall one.
  if (boxed) shrinkInto(label, {0.75f * style.box.w, (style.fit == Fit::box ? 0.7f : 0.8f) * style.box.h});
  if (style.fit == Fit::width) shrinkToWidth(label, 0.85f * style.box.w);
  shrinkAsAsked(label, style);
  return label;
}

// Wraps first and shrinks only if the lines are then too high: 60 high with 40 allowed gives 0.67.
// A text that fits is not touched and gives 1. Without a height it stays unwrapped and is shrunk
// to the width.
float HelperAdd::scaleTextToFit(Label* label, float maxWidth, float maxHeight) {
  if (label->size.w < maxWidth && label->size.h < maxHeight) return 1;
  if (maxHeight <= 0) return shrinkToWidth(label, maxWidth);
  label->setMaxWidth(maxWidth);
  const float scale = label->size.h > maxHeight ? maxHeight / label->size.h : 1;
  label->scale = scale;
  return scale;
}

std::string filledIn(std::string text, std::string_view placeholder, std::string_view value) {
  SharedGameData::replaceAll(text, std::string(placeholder), std::string(value));
  return text;
}

// Fills the first placeholder only and turns "%%" into "%": "%d of %d, 50%%" with 3 gives "3 of
// %d, 50%". The value is copied as it is, so a percent sign in it has no effect.
std::string formatted(std::string_view text, std::string_view value) {
  std::string result;
  bool filled = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const std::string_view pair = text.substr(i, 2);
    if (!filled && (pair == "%d" || pair == "%i" || pair == "%s")) {
      result += value;
      filled = true;
      ++i;
    } else {
      result += text[i];
      if (pair == "%%") ++i;
    }
  }
  return result;
}

std::string formatted(std::string_view text, long long number) { return formatted(text, std::to_string(number)); }
