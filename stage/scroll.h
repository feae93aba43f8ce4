// A window onto a larger layer that follows the finger.
#pragma once

#include "stage/sprite.h"

namespace stage {

class ScrollView : public Layer {
 public:
  ScrollView(Size view, Size content, bool horizontal = false);
  Layer* content() const { return inner; }  // what is added to the view lands here
  void setContentSize(Size size);           // content lower than the view goes to its top
  Vec2 offset() const { return inner->position; }
  void setOffset(Vec2 offset);  // at once, without correction

 protected:
  void touchLost() override;

 private:
  friend class Menu;  // which swallows its touches, and hands them on to the view that it lies in
  bool press(Touch touch);
  void follow(Vec2 world);
  void glide(float seconds);
  Vec2 inRange(Vec2 offset) const;

  Layer* inner = nullptr;
  bool horizontal;
  int finger = -1;        // the one that the content follows
  Vec2 pressed, from;     // where it came down, in the view, and the offset then
  bool dragged = false;   // it has moved far enough
  Vec2 before, velocity;  // the offset a frame ago, and points a second
};

}  // namespace stage
