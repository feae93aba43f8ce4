/*
 * Works out where a node's centre must lie to rest at an edge, in a corner or in the middle of the
 * screen. initScreenPositioningVariables measures the window and may switch the safe area on; the
 * anchors read these shared values at each call, so it has to run before them and again when the
 * window changes. Small helpers give one coordinate each, and the public functions pair them and
 * add the offset.
 */
#include "app/kit/anchors.h"

#include <cmath>

#include "stage/log.h"
#include "stage/view.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

Rect visible() { return MultiResolutionData::getVisibleRect(); }
float safeTop() { return view::safeArea().at.y + view::safeArea().size.h; }

// Takes both candidates for one edge and lets the shared flag choose, so that callers need not ask
// for it themselves.
float edge(float ofVisibleArea, float ofSafeArea) {
  logf("YYYY:%f", ofVisibleArea);
  if (!SharedGameData::getSingleton()->useSafeArea) return ofVisibleArea;
  logf("YYYY:%f", ofSafeArea);
  return ofSafeArea;
}

float top() { return edge(visible().size.h, safeTop()); }

// Where the centre of a node lies that rests at an edge or in the middle.
float atLeft(Size node) { return visible().at.x + node.w / 2; }
float atRight(Size node) { return visible().at.x + visible().size.w - node.w / 2; }
// top() is a height, which serves as a coordinate because the visible area starts at 0. With a
// safe area from 20 to 600, a node 40 high gets its centre at 580.
float atTop(Size node) { return visible().at.y + top() - node.h / 2; }
float atBottom(Size node) { return edge(visible().at.y, view::safeArea().at.y) + node.h / 2; }
float middleX() { return visible().at.x + visible().size.w / 2; }
// Halfway up to the usable top, measured from the window's bottom: a top of 600 gives 300,
// whatever the inset below.
float middleY() { return visible().at.y + top() / 2; }

}  // namespace

void MultiResolutionData::initScreenPositioningVariables() {
  winSize = view::size();
  s_visibleRect = {{}, winSize};
  print("oringin %f %f\n", s_visibleRect.at.x, s_visibleRect.at.y);
  print("Visible Size %f %f\n", s_visibleRect.size.w, s_visibleRect.size.h);

  bool& useSafeArea = SharedGameData::getSingleton()->useSafeArea;
  // Rounding up keeps a difference within one point from counting: 639.4 against 639.8 leaves the
  // flag alone. Only the top is compared.
  if (std::ceil(safeTop()) < std::ceil(s_visibleRect.size.h)) useSafeArea = true;
  logf("GETMAXY:%f%d", safeTop(), useSafeArea);
}

Vec2 MultiResolutionData::leftTop(Size node, Vec2 offset) { return offset + Vec2{atLeft(node), atTop(node)}; }
Vec2 MultiResolutionData::CenterTop(Size node, Vec2 offset) { return offset + Vec2{winSize.w / 2, atTop(node)}; }
Vec2 MultiResolutionData::rightTop(Size node, Vec2 offset) { return offset + Vec2{atRight(node), atTop(node)}; }
Vec2 MultiResolutionData::leftCenter(Size node, Vec2 offset) { return offset + Vec2{atLeft(node), middleY()}; }
Vec2 MultiResolutionData::CenterCenter(Vec2 offset) { return offset + Vec2{middleX(), middleY()}; }
Vec2 MultiResolutionData::rightCenter(Size node, Vec2 offset) { return offset + Vec2{atRight(node), middleY()}; }
Vec2 MultiResolutionData::LeftBottom(Size node, Vec2 offset) { return offset + Vec2{atLeft(node), atBottom(node)}; }
Vec2 MultiResolutionData::CenterBottom(Size node, Vec2 offset) { return {winSize.w / 2, offset.y + atBottom(node)}; }
Vec2 MultiResolutionData::rightBottom(Size node, Vec2 offset) { return offset + Vec2{atRight(node), atBottom(node)}; }

Vec2 MultiResolutionData::CenterTopGameScene(Size node, Vec2 offset) {
  return offset + Vec2{winSize.w / 2, s_visibleRect.at.y + s_visibleRect.size.h - node.h / 2};
}

Vec2 MultiResolutionData::CenterCenterGameScene(Vec2 offset) {
  return offset + Vec2{middleX(), s_visibleRect.at.y + winSize.h / 2};
}

Vec2 MultiResolutionData::LeftBottomShop(Size node, Vec2 offset) {
  return offset + Vec2{atLeft(node), s_visibleRect.at.y + node.h / 2};
}

float MultiResolutionData::getSafeMaxY() { return top(); }

float MultiResolutionData::getOffsetX() {
  const auto* game = SharedGameData::getSingleton();
  // Half the spare width, then half a cell to reach the first centre: nine columns of 34 in a
  // width of 320 leave 14, so the result is 7 + 17 = 24.
  return game->tileSize.w / 2 + (winSize.w - game->tileSize.w * float(game->boardColumns)) / 2;
}

// The board lies 0.8 of a cell off the middle, to make room for the HUD.
float MultiResolutionData::getOffsetY() {
  const auto* game = SharedGameData::getSingleton();
  // The 1.3 is the half cell to the first centre plus the 0.8 of the shift. As this counts from
  // the top, the board moves down.
  return game->tileSize.h * 1.3f + (winSize.h - game->tileSize.h * float(game->boardRows)) / 2;
}
