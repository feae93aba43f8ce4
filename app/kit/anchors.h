// Places at the edges, corners and centre of the screen. Each gives the CENTRE of a node of the given size that rests
// there, moved by the offset. They keep to the safe area unless their comment says otherwise.
#pragma once

#include "stage/base.h"

class MultiResolutionData {
  using Vec2 = stage::Vec2;
  using Size = stage::Size;

 public:
  static void initScreenPositioningVariables();  // once the design resolution is set

  static Vec2 leftTop(Size node, Vec2 offset = {});
  static Vec2 CenterTop(Size node, Vec2 offset = {});
  static Vec2 CenterTopGameScene(Size node, Vec2 offset = {});  // ignores the safe area
  static Vec2 rightTop(Size node, Vec2 offset = {});
  static Vec2 leftCenter(Size node, Vec2 offset = {});
  static Vec2 CenterCenter(Vec2 offset = {});
  static Vec2 CenterCenterGameScene(Vec2 offset = {});  // ignores the safe area
  static Vec2 rightCenter(Size node, Vec2 offset = {});
  static Vec2 LeftBottom(Size node, Vec2 offset = {});
  static Vec2 LeftBottomShop(Size node, Vec2 offset = {});  // ignores the safe area
  static Vec2 CenterBottom(Size node, Vec2 offset = {});    // ignores the offset's x
  static Vec2 rightBottom(Size node, Vec2 offset = {});

  static Size getWinSize() { return winSize; }
  static stage::Rect getVisibleRect() { return s_visibleRect; }
  static float getSafeMaxY();

  // The centre of the board's first cell, from the left and from the top of the window.
  static float getOffsetX();
  static float getOffsetY();

 private:
  static inline Size winSize;
  static inline stage::Rect s_visibleRect;
};
