// A line of text that the player can change.
#pragma once

#include "stage/label.h"

namespace stage {

class TextField : public Node {
 public:
  TextField(std::string placeholder, std::string font, float points, Size box, Align align);
  Rgb placeholderColour;
  int maxLetters = 0;  // 0: any number
  bool numeric = false, enabled = true;
  const std::string& text() const;
  void setText(std::string utf8);
  void attach();  // gives it the keyboard
  void detach();
  std::function<bool(TextField*, std::string_view typed)> refuse;  // asked before each change; empty = deletion

  void type(std::string_view utf8);
  void erase();
  void onExit() override;

 protected:
  void paint(Painter& painter) override;

 private:
  std::string placeholder, written;
  Label* label;
  Align align;
};

}  // namespace stage
