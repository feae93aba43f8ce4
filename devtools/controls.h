// The two plain controls that the tools share.
#pragma once

#include <string>

#include "app/kit/menu_items.h"
#include "stage/field.h"

// A line of text in the system's font that can be pressed.
class TextItem : public stage::Item {
 public:
  TextItem(std::string text, float points, Press press);
  void setText(std::string text);
  void selected() override;
  void unselected() override;

 private:
  stage::Label* label;
};

// A yellow box for digits, placed by its upper left corner. A tap gives it the keyboard.
stage::TextField* addNumberBox(stage::Node* parent, stage::Vec2 at, stage::Size size, int digits,
                               std::string placeholder = "");
