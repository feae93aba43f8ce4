// A line of text that the player can change.
#pragma once

#include "stage/label.h"

namespace stage {

class TextField : public Node {
 public:
  TextField(std::string placeholder, std::string font, float points, Size box, Align align);
  Rgb placeholderColour{127, 127, 127};
  int maxLetters = 0;  // 0: any number
  bool numeric = false, enabled = true;
  const std::string& text() const { return written; }
  void setText(std::string utf8);
  void attach();  // gives it the keyboard
  void detach();
  std::function<bool(TextField*, std::string_view typed)> refuse;  // asked before each change; empty = deletion

  static TextField* attached();  // the field that has the keyboard, or null
  void type(std::string_view utf8);
  void erase();
  void onExit() override;

 protected:
  void paint(Painter& painter) override;

 private:
  void paintCaret(Painter& painter) const;

  const std::string placeholder;
  std::string written;
  const Ref<Label> label;  // shows either; no child, so that the tree holds only what the game put there
  const Align align;
};

}  // namespace stage
