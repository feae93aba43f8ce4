/*
 * A text box that shows either what the player wrote or a placeholder, through a label that it
 * places and draws itself. At most one field has the keyboard, remembered in `typing`; attach()
 * and detach() switch it together with SDL's text input. Typed and erased letters pass the
 * `refuse` callback and end in setText(), while paint() works out label position, colours and
 * caret anew each time.
 */
#include "stage/field.h"

#include <SDL.h>

#include <algorithm>

#include "stage/view.h"

namespace stage {
namespace {

auto& typing = *new Weak<TextField>;

// Where the letter starts that ends at `end`.
size_t letterBefore(std::string_view utf8, size_t end) {
  // Steps back over UTF-8 continuation bytes (10xxxxxx) to the byte that starts the letter. In
  // "aé", three bytes long, end 3 gives 1; end 0 stays 0.
  while (end > 0 && (uint8_t(utf8[--end]) & 0xC0) == 0x80) {
  }
  return end;
}

// A box as high as three lines or more is written in from the top, line by line.
bool holdsLines(const Label& label, Size box) { return box.h >= 3 * label.lineHeight() / view::contentScale(); }

}  // namespace

// The label reads the member, as the parameter of the same name has been moved from by then. This
// needs `placeholder` to be declared before `label`.
TextField::TextField(std::string placeholder, std::string font, float points, Size box, Align align)
    : placeholder(std::move(placeholder)), label(make<Label>(this->placeholder, font, points)), align(align) {
  anchor = {0.5f, 0.5f};
  size = box;
  if (!holdsLines(*label, box)) return;
  label->setAlign(align);
  label->setBox({box.w, 0});
}

void TextField::setText(std::string utf8) {
  written = std::move(utf8);
  label->setText(written.empty() ? placeholder : written);
}

TextField* TextField::attached() { return typing; }

void TextField::attach() {
  if (!enabled) return;
  typing = this;
  SDL_StartTextInput();
}

void TextField::detach() {
  // A field that leaves the tree must not take the keyboard from another one.
  if (typing != this) return;
  typing = nullptr;
  SDL_StopTextInput();
}

void TextField::onExit() { detach(); }

void TextField::type(std::string_view utf8) {
  if (!enabled || utf8.empty() || (refuse && refuse(this, utf8))) return;
  std::string text(utf8);
  if (numeric) std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
  // The limit counts letters, not bytes, and cuts from the end: with maxLetters 5, "abcd" and a
  // typed "xyz" become "abcdx".
  text = written + text;
  while (maxLetters > 0 && letters(text) > maxLetters) text.resize(letterBefore(text, text.size()));
  setText(std::move(text));
}

void TextField::erase() {
  if (!enabled || written.empty() || (refuse && refuse(this, {}))) return;
  setText(written.substr(0, letterBefore(written, written.size())));
}

// Behind the last letter, or before the placeholder.
void TextField::paintCaret(Painter& painter) const {
  const Size caret{1, std::min(size.h, label->lineHeight() / view::contentScale())};
  const float x = label->position.x + (written.empty() ? -caret.w : label->size.w);
  const Matrix place = painter.place;
  // Kept inside the box: a label of 130 in a box of 100 starts at -30 and ends at 100, so the
  // caret moves back to 99.
  painter.place =
      place * Matrix{1, 0, 0, 1, std::max(0.f, std::min(x, size.w - caret.w)), label->position.y - caret.h / 2};
  painter.fill(caret);
  painter.place = place;
}

void TextField::paint(Painter& painter) {
  // Of a text that is too long for the box its end is seen.
  const float room = size.w - label->size.w;
  const float share = room < 0 || align == Align::right ? 1 : align == Align::centre ? 0.5f : 0;
  const bool lines = holdsLines(*label, size);
  if (lines && !written.empty()) label->setText(typing == this ? written + "|" : written);
  label->anchor = {0, 0.5f};
  // The label's middle is placed. In a box 90 high, 40 of text lie at 70 and touch the top; 120 of
  // text lie at 60, so that the last lines show and the first are cut off.
  label->position = {room * share, lines ? std::max(size.h - label->size.h / 2, label->size.h / 2) : size.h / 2};
  const Tint passed = painter.passed;
  if (written.empty()) {
    painter.passed.r *= float(placeholderColour.r) / 255;
    painter.passed.g *= float(placeholderColour.g) / 255;
    painter.passed.b *= float(placeholderColour.b) / 255;
    painter.passed.a = painter.tint.a;
  } else {
    painter.passed = painter.tint;
  }
  painter.clip(size);
  label->draw(painter);
  painter.unclip();
  if (typing == this && (!lines || written.empty())) paintCaret(painter);
  painter.passed = passed;
}

}  // namespace stage
