/*
 * Moves a container behind a clipped view; the container's position is the offset that the methods
 * read and write. The fingers that are down are kept in a list: one drags, two set the zoom, and
 * the last step of a drag is handed to a timer that carries the glide until it is slow or out of
 * range. Plain moves are held in bounds while clampOffsets is set, whereas timed moves run as an
 * action on the container and are not clamped. The container must be in place before content is
 * added or sized.
 */
#include "map/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "stage/view.h"

using namespace stage;

namespace {

constexpr const char* glideTimer = "glide";
constexpr int scrollAction = 1;
// A third finger is recorded, but a move with three down neither drags nor zooms.
constexpr size_t mostFingers = 3;

// The lowest offset wins: it is above 0 for content that is smaller than the view.
float within(float offset, float lowest) { return std::max(lowest, std::min(offset, 0.0f)); }

// Points become pixels and then inches: with 960 pixels across 320 points at 320 dpi, 10 points
// are 30 / 320, about 0.094 inches.
float inches(float points) { return std::abs(points) * view::pixels().w / view::size().w / view::dpi(); }

}  // namespace

KKScrollView* KKScrollView::create(Size viewSize, Node* container) {
  auto* scroll = make<KKScrollView>();
  return scroll->initWithViewSize(viewSize, container) ? scroll : nullptr;
}

bool KKScrollView::initWithViewSize(Size viewSize, Node* content) {
  size = viewSize;
  clip = true;
  setContainer(content ? content : make<Layer>());
  container->position = {};
  touchListener = listen({.began = [this](Touch touch) { return onTouchBegan(touch); },
                          .moved = [this](Touch touch) { onTouchMoved(touch); },
                          .ended = [this](Touch touch) { onTouchEnded(touch); },
                          .cancelled = [this](Touch touch) { onTouchCancelled(touch); }});
  return true;
}

void KKScrollView::setContainer(Node* node) {
  if (!node) return;
  removeAll();
  // Must be set before add(), because insert() compares the child with it; otherwise the node
  // would go into the old container.
  container = node;
  container->anchor = {};
  add(container);
}

void KKScrollView::insert(Node* child) {
  if (child == container) {
    Layer::insert(child);
  } else {
    container->add(child);
  }
}

void KKScrollView::setContentSize(Size content) {
  container->size = content;
  updateInset();
}

void KKScrollView::updateInset() {
  maxInset = Vec2{size.w, size.h} * insetRatio;
  // A view 500 high with a ratio of 0.2 and unscaled content of 3000 has a maxInset of 100 and a
  // minInset of -2500 - 100 = -2600.
  minInset = minContainerOffset() - maxInset;
}

Rect KKScrollView::getViewRect() const {
  Vec2 a = toWorld({}), b = toWorld({size.w, size.h});
  return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::abs(b.x - a.x), std::abs(b.y - a.y)}};
}

bool KKScrollView::isNodeVisible(const Node* node) const {
  float zoom = getZoomScale();
  // The view's area is turned into the container's coordinates, so the node has to be a direct
  // child of the container: offset -850 with a view of 500 shows 850 to 1350. A box that just
  // touches the edge counts as visible.
  Vec2 low = getContentOffset() * (-1 / zoom);
  Vec2 high = low + Vec2{size.w, size.h} * (1 / zoom);
  Rect box = node->box();
  return box.at.x <= high.x && box.at.y <= high.y && box.at.x + box.size.w >= low.x && box.at.y + box.size.h >= low.y;
}

// ---- offset and zoom ------------------------------------------------------------------------------------------------

Vec2 KKScrollView::minContainerOffset() const {
  return {size.w - container->size.w * container->scale.x, size.h - container->size.h * container->scale.y};
}

void KKScrollView::setContentOffset(Vec2 offset, bool animated) {
  if (animated) return setContentOffsetInDuration(offset, bounceDuration);
  Vec2 lowest = minContainerOffset();
  container->position = clampOffsets ? Vec2{within(offset.x, lowest.x), within(offset.y, lowest.y)} : offset;
}

// Two moves at once would add up and reach neither place, so the later one ends the earlier.
void KKScrollView::setContentOffsetInDuration(Vec2 offset, float seconds) {
  stoppedAnimatedScroll();
  container->run(moveTo(offset, seconds), scrollAction);
}

void KKScrollView::stoppedAnimatedScroll() { container->stop(scrollAction); }

void KKScrollView::relocateContainer(bool animated) {
  Vec2 lowest = minContainerOffset(), offset = getContentOffset();
  // Content smaller than the view is held to 0 sideways but to the view's top in height: 300 in a
  // view of 500 settles at y = 200.
  if (direction != Direction::vertical) offset.x = std::min(std::max(offset.x, lowest.x), 0.0f);
  if (direction != Direction::horizontal) offset.y = within(offset.y, lowest.y);
  if (offset != getContentOffset()) setContentOffset(offset, animated);
}

void KKScrollView::setZoomScale(float zoom, bool animated) {
  if (animated) return setZoomScaleInDuration(zoom, bounceDuration);
  if (zoom == getZoomScale()) return;
  Vec2 centre = touchLength == 0 ? toWorld({size.w / 2, size.h / 2}) : touchPoint;
  Vec2 inContent = container->toLocal(centre);
  // Both limits are 1, so a pinch or a tween leaves the scale at 1.
  container->scale = std::clamp(zoom, minScale, maxScale);
  setContentOffset(getContentOffset() + centre - container->toWorld(inContent));
}

void KKScrollView::setZoomScaleInDuration(float zoom, float seconds) {
  if (seconds <= 0) return setZoomScale(zoom);
  if (zoom != getZoomScale()) run(tween(getZoomScale(), zoom, seconds, [this](float now) { updateTweenAction(now); }));
}

// ---- fingers --------------------------------------------------------------------------------------------------------

void KKScrollView::setTouchEnabled(bool on) {
  touchListener->on = on;
  if (on) return;
  dragging = touchMoved = false;
  touches.clear();
}

bool KKScrollView::onTouchBegan(Touch touch) {
  // A finger that comes down again was lost on its way, while the view was suspended.
  onTouchCancelled(touch);
  // A new finger is refused once a drag is under way, so a drag cannot turn into a pinch.
  if (!shown() || touches.size() >= mostFingers || touchMoved || !getViewRect().has(touch.at)) return false;
  touches.push_back(touch);
  if (touches.size() == 1) {
    touchPoint = toLocal(touch.at);
    // This also ends a glide that is still running: deaccelerateScrolling() cancels its timer when
    // it finds a finger dragging.
    dragging = true;
    scrollDistance = {};
    touchLength = 0;
  } else if (touches.size() == 2) {
    touchPoint = toLocal((touches[0].at + touches[1].at) * 0.5f);
    touchLength = fingerDistance();
    dragging = false;
  }
  return true;
}

float KKScrollView::fingerDistance() const {
  return (container->toLocal(touches[0].at) - container->toLocal(touches[1].at)).length();
}

void KKScrollView::onTouchMoved(Touch touch) {
  auto held = std::ranges::find(touches, touch.finger, &Touch::finger);
  if (!visible || held == touches.end()) return;
  *held = touch;
  if (touches.size() == 1 && dragging) {
    drag(toLocal(touch.at));
  } else if (touches.size() == 2 && !dragging && touchLength > 0) {
    setZoomScale(getZoomScale() * fingerDistance() / touchLength);
  }
}

void KKScrollView::drag(Vec2 to) {
  Vec2 move = to - touchPoint;
  if (direction == Direction::vertical) move = {0, move.y * dragSpeedFactor};
  if (direction == Direction::horizontal) move.y = 0;
  if (!touchMoved) {
    // touchPoint stays put until the threshold is passed, so small moves add up. The step that
    // passes it moves nothing, which keeps the map from jumping by that distance.
    if (inches(move.length()) < moveInch) return;
    move = {};
  }

  Vec2 lowest = minContainerOffset(), offset = getContentOffset();
  if (offset.x < lowest.x || offset.x > 0) move.x *= edgeResistance;
  if (offset.y < lowest.y || offset.y > 0) move.y *= edgeResistance;
  touchPoint = to;
  touchMoved = true;
  scrollDistance = move;
  setContentOffset(offset + move);
}

void KKScrollView::onTouchEnded(Touch touch) {
  // Asked before onTouchCancelled(), which removes the finger and clears touchMoved.
  bool alone = touches.size() == 1 && touches[0].finger == touch.finger;
  auto glide = [this](float) { deaccelerateScrolling(); };
  if (visible && alone && touchMoved) every(0, glide, glideTimer);
  onTouchCancelled(touch);
}

void KKScrollView::onTouchCancelled(Touch touch) {
  std::erase_if(touches, [&](Touch held) { return held.finger == touch.finger; });
  // After a pinch the finger that stays down does not drag, since the second finger cleared
  // dragging; it takes a fresh touch.
  if (touches.empty()) dragging = touchMoved = false;
}

void KKScrollView::deaccelerateScrolling() {
  if (dragging) return cancel(glideTimer);
  setContentOffset(getContentOffset() + scrollDistance);
  scrollDistance = scrollDistance * deaccelRate;

  Vec2 at = getContentOffset();
  // Clamping already holds the offset at the bounds, and the test below counts equality as
  // outside. With the bare bounds, content as wide as the view would sit at x = 0 and end the
  // glide after one step; the insets leave it room.
  Vec2 low = clampOffsets ? minInset : minContainerOffset();
  Vec2 high = clampOffsets ? maxInset : maxContainerOffset();
  bool slow = std::abs(scrollDistance.x) <= deaccelDistance && std::abs(scrollDistance.y) <= deaccelDistance;
  bool outside = at.x <= low.x || at.x >= high.x || at.y <= low.y || at.y >= high.y;
  if (!slow && !outside) return;
  cancel(glideTimer);
  relocateContainer(true);
}
