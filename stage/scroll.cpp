#include "stage/scroll.h"

#include <algorithm>
#include <cmath>

#include "stage/tree.h"

namespace stage {
namespace {

constexpr float slack = 5;     // points that a finger moves before the content follows
constexpr float friction = 3;  // a glide loses this share of its speed a second, and a return its way, exponentially
constexpr float comeback = 12;
constexpr float standing = 0.5f;  // points, and points a frame, that nobody sees
constexpr char gliding[] = "glide";

}  // namespace

ScrollView::ScrollView(Size view, Size content, bool horizontal) : horizontal(horizontal) {
  size = view;
  clip = true;
  inner = make<Layer>();
  addInside(inner);
  setContentSize(content);
  Tree::hear(this,
             {.began = [this](Touch touch) { return press(touch); },
              .moved = [this](Touch touch) { follow(touch.at); },
              .ended = [this](Touch) { touchLost(); },
              .cancelled = [this](Touch) { touchLost(); }},
             true);
}

void ScrollView::setContentSize(Size content) {
  inner->size = content;
  if (content.h < size.h) inner->position.y = size.h - content.h;
}

void ScrollView::setOffset(Vec2 offset) {
  cancel(gliding);
  velocity = {};
  inner->position = offset;
}

// The nearest offset at which the content fills the view; content that is too small for that lies at the top left.
Vec2 ScrollView::inRange(Vec2 offset) const {
  const Vec2 end{std::min(size.w - inner->size.w, 0.0f), size.h - inner->size.h};
  return {std::clamp(offset.x, end.x, 0.0f), std::max(std::min(offset.y, 0.0f), end.y)};
}

bool ScrollView::press(Touch touch) {
  if (finger != -1 || !shown() || !hit(touch.at)) return false;
  finger = touch.finger;
  dragged = false;
  setOffset(offset());
  pressed = toLocal(touch.at);
  from = before = offset();
  every(
      0, [this](float seconds) { glide(seconds); }, gliding);
  return true;
}

void ScrollView::follow(Vec2 world) {
  Vec2 way = toLocal(world) - pressed;
  (horizontal ? way.y : way.x) = 0;
  if (!dragged && way.length() < slack) return;
  dragged = true;
  const Vec2 wanted = from + way, allowed = inRange(wanted);
  inner->position = allowed + (wanted - allowed) * 0.5f;
}

void ScrollView::touchLost() { finger = -1; }

// Runs from the touch on until the content rests: first it measures the finger, then it goes on alone.
void ScrollView::glide(float seconds) {
  if (seconds <= 0) return;
  const Vec2 now = offset();
  if (finger != -1) {
    velocity = (velocity + (now - before) * (1 / seconds)) * 0.5f;
    before = now;
    return;
  }
  const Vec2 edge = inRange(now);
  if (edge != now) {
    velocity = {};
    const Vec2 away = (now - edge) * std::exp(-comeback * seconds);
    inner->position = away.length() < standing ? edge : edge + away;
  } else {
    inner->position = now + velocity * seconds;
    velocity = velocity * std::exp(-friction * seconds);
  }
  if (velocity.length() * seconds < standing && inRange(offset()) == offset()) cancel(gliding);
}

}  // namespace stage
