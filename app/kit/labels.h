// The factory's labels, and the filling in of texts.
#pragma once

#include <string>
#include <string_view>

#include "app/kit/palette.h"
#include "stage/label.h"

// The fit modes of `addText`, by their numbers. None enlarges.
enum class Fit {
  none = 0,
  box = 1,        // size 14, inside 0.75 x 0.7 of the box
  tallBox = 2,    // size 14, inside 0.75 x 0.8 of the box
  width = 3,      // inside 0.85 of the box's width
  firstWord = 4,  // only the first word, cut with a point after 11 bytes
};

// Name only what differs, in this order.
struct TextStyle {
  float size = 14;
  float outline = 0;  // width, cut to whole points
  stage::Rgb outlineColour = colour::brown;
  stage::Rgb colour = colour::white;
  int z = 0;
  int tag = -1;
  std::string name = {};
  stage::Vec2 anchor = {0.5f, 0.5f};
  stage::Align align = stage::Align::centre;
  float wrapAt = 0;           // the maximum line width
  stage::Size shrinkTo = {};  // then `scaleTextToFit` with this width and height, if there is a width
  Fit fit = Fit::none;        // `addText` only, with its box
  stage::Size box = {};
};

namespace HelperAdd {

// In the title font; a text of several lines gets them closer together.
stage::Label* addTextTitles(stage::Node* parent, stage::Vec2 at, std::string text, const TextStyle& style = {});

// In the body font.
stage::Label* addText(stage::Node* parent, stage::Vec2 at, std::string text, const TextStyle& style = {});

// Never enlarges, and returns the scale. With a height, a label that does not fit is wrapped at the width and shrunk to
// the height; without one it is shrunk to the width.
float scaleTextToFit(stage::Label* label, float maxWidth, float maxHeight = 0);

}  // namespace HelperAdd

// The text with every such placeholder replaced.
std::string filledIn(std::string text, std::string_view placeholder, std::string_view value);

// The text with the value in place of its first %d, %i or %s, and % for %%. No text is ever given to printf.
std::string formatted(std::string_view text, std::string_view value);
std::string formatted(std::string_view text, long long number);
