#include "stage/label.h"

#include <algorithm>
#include <utility>

#include "stage/font.h"
#include "stage/tree.h"
#include "stage/view.h"

namespace stage {
namespace {

struct Line {
  size_t from, to;  // of the letters
  float width;      // in parts of the font size
};

}  // namespace

struct Label::Private {
  std::string text;
  Font font;
  float points;
  Align align;
  Rgba outline, shadow;
  float outlineWidth = 0;
  Vec2 shadowOffset;  // (0, 0): no shadow
  float maxWidth = 0;
  Size box;
  float line;  // points from one line to the next

  std::vector<Letter> letters;
  std::vector<Line> lines;

  // Shadows, then outlines, then letters; made when first drawn.
  std::vector<Corner> quads;
  size_t shadowEnd = 0, outlineEnd = 0;
  int edition = 0;     // of the glyphs; 0: the quads must be made
  bool faded = false;  // then outlines are hollow, or they would show through the letters

  Size arrange();
  void widenBlanks(size_t from);
  void wrap(size_t from, float limit);
  void makeQuads(Size size);
  void addQuads(Size size, float outline, Vec2 offset);
};

// Finds the lines and returns the size of it all.
Size Label::Private::arrange() {
  Tree::mustBeStageThread();
  edition = 0;
  letters.clear();
  lines.clear();
  const float limit = box.w > 0 ? box.w : maxWidth;
  std::u32string all = decodeText(text);
  markUnknown(font.face, all);
  for (size_t from = 0; from <= all.size() && !all.empty();) {
    const size_t to = std::min(all.find(U'\n', from), all.size());
    const size_t first = letters.size();
    shape(font.face, std::u32string_view(all).substr(from, to - from), letters);
    widenBlanks(first);
    wrap(first, limit > 0 ? limit / points : INFINITY);
    from = to + 1;
  }
  // The last line needs room for its letters only.
  if (box.h > 0) {
    const float fitting = std::max(0.f, (box.h - points) / line + 1.001f);
    lines.resize(std::min(lines.size(), size_t(fitting)));
  }
  Size size;
  if (!lines.empty()) {
    const float edge = 2 * outlineWidth;
    const auto widest =
        std::max_element(lines.begin(), lines.end(), [](auto& a, auto& b) { return a.width < b.width; });
    size = {widest->width * points + edge, float(lines.size()) * line + edge};
  }
  return {box.w > 0 ? box.w : size.w, box.h > 0 ? box.h : size.h};
}

// By what the outlines of the words on both sides take of them.
void Label::Private::widenBlanks(size_t from) {
  const float more = 2 * outlineWidth / points;
  float shift = 0;
  for (Letter& letter : std::span(letters).subspan(from)) {
    letter.x += shift;
    if (!letter.blank) continue;
    letter.advance += more;
    shift += more;
  }
}

// Breaks the letters from `from` on at blanks. A word that is too long stays whole, except in a box.
void Label::Private::wrap(size_t from, float limit) {
  const auto end = [&](size_t letter) { return letters[letter].x + letters[letter].advance; };
  const auto add = [&](size_t to) { lines.push_back({from, to, to > from ? end(to - 1) - letters[from].x : 0}); };
  size_t gap = from;  // the last blank that the line can end before
  for (size_t i = from; i < letters.size(); ++i) {
    if (letters[i].blank) {
      if (i == from || !letters[i - 1].blank) gap = i;
    } else if (gap > from && end(i) - letters[from].x > limit) {
      add(gap);
      for (from = gap; letters[from].blank;) ++from;
      gap = from;
    }
    if (box.w > 0 && !letters[i].blank && i > from && end(i) - letters[from].x > limit) {
      add(i);
      gap = from = i;
    }
  }
  add(letters.size());
}

void Label::Private::makeQuads(Size size) {
  // A full atlas starts anew, and takes the places of the glyphs found so far with it.
  for (int attempt = 0; attempt < 2 && edition != glyphEdition(); ++attempt) {
    edition = glyphEdition();
    quads.clear();
    if (shadowOffset != Vec2{}) addQuads(size, outlineWidth, shadowOffset);
    shadowEnd = quads.size();
    if (outlineWidth > 0) addQuads(size, outlineWidth, {});
    outlineEnd = quads.size();
    addQuads(size, 0, {});
  }
}

void Label::Private::addQuads(Size size, float outline, Vec2 offset) {
  const float scale = view::contentScale(), pixel = 1 / scale;
  const float room = size.w - 2 * outlineWidth;
  const float base = (line + (font.ascent - font.descent) * points) / 2;  // from a line's top to where letters stand
  float y = size.h - outlineWidth - base;
  for (const Line& row : lines) {
    const float free = room - row.width * points;
    const float x = outlineWidth + (align == Align::left ? 0 : align == Align::right ? free : free / 2);
    for (size_t i = row.from; i < row.to; ++i) {
      const Letter& letter = letters[i];
      const Glyph g = glyph(letter.face, letter.sign, points * scale, outline * scale, faded && outline > 0);
      if (g.w == 0) continue;
      const float left = x + (letter.x - letters[row.from].x) * points + g.at.x * pixel + offset.x;
      const float low = y + letter.y * points + g.at.y * pixel + offset.y;
      const float right = left + g.w * pixel, high = low + g.h * pixel;
      quads.insert(quads.end(), {{{left, low}, g.u, g.v + g.h},
                                 {{right, low}, g.u + g.w, g.v + g.h},
                                 {{right, high}, g.u + g.w, g.v},
                                 {{left, high}, g.u, g.v}});
    }
    y -= line;
  }
}

Label::Label(std::string text, std::string font, float points, Align align) : own(new Private) {
  anchor = {0.5f, 0.5f};
  own->text = std::move(text);
  own->font = fontOf(font);
  own->points = points;
  own->align = align;
  own->line = own->font.line * points;
  size = own->arrange();
}

Label::~Label() = default;

const std::string& Label::text() const { return own->text; }

void Label::setText(std::string utf8) {
  if (utf8 == own->text) return;
  own->text = std::move(utf8);
  size = own->arrange();
}

void Label::setAlign(Align align) {
  own->align = align;
  own->edition = 0;
}

void Label::setOutline(Rgba colour, float width) {
  own->outline = colour;
  own->outlineWidth = std::max(0.f, width);
  size = own->arrange();
}

void Label::setOutline(Rgba colour) { own->outline = colour; }

void Label::setShadow(Rgba colour, Vec2 offset) {
  own->shadow = colour;
  own->shadowOffset = offset;
  own->edition = 0;
}

void Label::setMaxWidth(float points) {
  own->maxWidth = points;
  size = own->arrange();
}

void Label::setBox(Size points) {
  own->box = points;
  size = own->arrange();
}

float Label::lineHeight() const { return own->line * view::contentScale(); }

void Label::setLineHeight(float texturePixels) {
  own->line = std::max(1.f, texturePixels) / view::contentScale();
  size = own->arrange();
}

void Label::paint(Painter& painter) {
  // Letters may reach a little beyond their lines.
  const float around = own->points + std::max(std::abs(own->shadowOffset.x), std::abs(own->shadowOffset.y));
  if (own->lines.empty() || !painter.sees({{-around, -around}, {size.w + 2 * around, size.h + 2 * around}})) return;
  const auto& texture = glyphs();
  const bool faded = own->outlineWidth > 0 && painter.tint.a < 0.9f;
  if (std::exchange(own->faded, faded) != faded) own->edition = 0;
  if (own->edition != glyphEdition()) own->makeQuads(size);
  const std::span<const Corner> quads = own->quads;
  const Tint under{painter.passed.r, painter.passed.g, painter.passed.b, painter.tint.a};
  painter.quads(texture, quads.first(own->shadowEnd), under * own->shadow);
  painter.quads(texture, quads.subspan(own->shadowEnd, own->outlineEnd - own->shadowEnd), under * own->outline);
  painter.quads(texture, quads.subspan(own->outlineEnd), painter.tint);
}

}  // namespace stage
