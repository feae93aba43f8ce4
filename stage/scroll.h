// A window onto a larger layer that follows the finger.
#pragma once

#include "stage/sprite.h"

namespace stage {

class ScrollView : public Layer {
 public:
  ScrollView(Size view, Size content, bool horizontal = false);
  Layer* content() const;  // what is added to the view lands here
  void setContentSize(Size size);
  Vec2 offset() const;
  void setOffset(Vec2 offset);  // at once, without correction

 protected:
  void insert(Node* child) override;

 private:
  Layer* inner = nullptr;
  bool horizontal;
};

}  // namespace stage
