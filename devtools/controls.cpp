/*
 * Builds the tools' pressable text and digit box out of stage nodes. A TextItem wraps a label and
 * takes over its size; addNumberBox dresses a text field and lets touches give it the keyboard or
 * take it away.
 */
#include "devtools/controls.h"

#include <utility>

#include "app/kit/palette.h"
#include "app/kit/sprites.h"

using namespace stage;

namespace {

constexpr const char* systemFont = "Arial";

}  // namespace

TextItem::TextItem(std::string text, float points, Press press)
    : Item(std::move(press)), label(add(make<Label>("", systemFont, points))) {
  label->anchor = {0, 0};
  setText(std::move(text));
}

void TextItem::setText(std::string text) {
  label->setText(std::move(text));
  // A new text may change the label's size, so the item's size is copied again each time.
  size = label->size;
}

void TextItem::selected() { colour = {255, 210, 60}; }
void TextItem::unselected() { colour = colour::white; }

TextField* addNumberBox(Node* parent, Vec2 at, Size size, int digits, std::string placeholder) {
  auto* box = parent->add(make<TextField>(std::move(placeholder), systemFont, 11, size, Align::centre), 2, 2);
  box->position = at;
  box->anchor = {0, 1};
  box->colour = colour::darkBrown;
  box->numeric = true;
  box->maxLetters = digits;
  addNineSlice(box, "yellow_edit.png", size, box->centre(), {.z = -1});
  // A touch outside takes the keyboard away and is not claimed; one that began inside gives it on
  // release.
  box->listen({.began =
                   [box](Touch touch) {
                     if (box->hit(touch.at)) return true;
                     box->detach();
                     return false;
                   },
               .ended = [box](Touch) { box->attach(); },
               .swallow = true});
  return box;
}
