// The map's window onto a larger container: it follows a finger, glides on, and keeps the container inside its bounds.
// What is added to the view lands in the container.
#pragma once

#include <string>
#include <vector>

#include "stage/sprite.h"

class KKScrollView : public stage::Layer {
 public:
  enum class Direction { horizontal, vertical, both };

  static KKScrollView* create(stage::Size viewSize = {200, 200}, stage::Node* container = nullptr);
  bool initWithViewSize(stage::Size viewSize, stage::Node* container);

  void setDirection(Direction way) { direction = way; }
  void setViewSize(stage::Size viewSize) { size = viewSize; }
  stage::Rect getViewRect() const;  // in the world
  stage::Node* getContainer() const { return container; }
  void setContainer(stage::Node* node);
  stage::Size getContentSize() const { return container->size; }
  void setContentSize(stage::Size content);
  bool isNodeVisible(const stage::Node* node) const;
  bool hasVisibleParents() const { return !parent() || parent()->shown(); }
  void pause() { container->suspend(); }
  void resume() { container->resume(); }

  // The offset is the container's position: (0, 0) shows the bottom of the content.
  stage::Vec2 getContentOffset() const { return container->position; }
  void setContentOffset(stage::Vec2 offset, bool animated = false);
  void setContentOffsetInDuration(stage::Vec2 offset, float seconds);
  void stoppedAnimatedScroll();  // ends that move where it is
  stage::Vec2 minContainerOffset() const;
  stage::Vec2 maxContainerOffset() const { return {}; }
  void relocateContainer(bool animated);  // back inside the bounds

  float getZoomScale() const { return container->scale.x; }
  void setZoomScale(float zoom, bool animated = false);
  void setZoomScaleInDuration(float zoom, float seconds);
  void updateTweenAction(float zoom) { setZoomScale(zoom); }  // one step of that

  void setTouchEnabled(bool on);
  bool isTouchEnabled() const { return touchListener->on; }

  // The creator sets all seven.
  float deaccelRate = 0;      // what is left of the glide's speed after a frame
  float deaccelDistance = 0;  // points a frame at which the glide ends
  float bounceDuration = 0;   // seconds of an animated change
  float insetRatio = 0;       // share of the view by which a glide may pass the bounds
  float moveInch = 0;         // how far a finger goes before the view follows
  float edgeResistance = 0;   // share of a drag that counts outside the bounds
  float dragSpeedFactor = 0;  // of a vertical view

  bool clampOffsets = true;
  stage::Listener* touchListener = nullptr;

 protected:
  void insert(stage::Node* child) override;

 private:
  bool onTouchBegan(stage::Touch touch);
  void onTouchMoved(stage::Touch touch);
  void onTouchEnded(stage::Touch touch);
  void onTouchCancelled(stage::Touch touch);
  void drag(stage::Vec2 to);
  float fingerDistance() const;
  void deaccelerateScrolling();
  void updateInset();

  static constexpr float minScale = 1, maxScale = 1;

  Direction direction = Direction::both;
  stage::Node* container = nullptr;
  bool dragging = false;
  bool touchMoved = false;  // the finger has gone far enough
  stage::Vec2 maxInset, minInset;
  stage::Vec2 scrollDistance;  // the last step of a drag, then the glide's speed
  stage::Vec2 touchPoint;
  float touchLength = 0;  // between two fingers when they came down
  std::vector<stage::Touch> touches;
};
