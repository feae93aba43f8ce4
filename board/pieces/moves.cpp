// A piece takes its cell and changes it: by a swap, a fall, the glove or a shuffle.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"

using namespace stage;

namespace {

constexpr float rest = GameScene::pieceScale;

// Every ten seconds a shine runs over the exits, from left to right.
void startShining(object& exit, float col) {
  // The lead is taken off the final pause again, so every round lasts 10.4 seconds in any column
  // and the exits keep their order. Column 4 starts 0.2 seconds after column 0.
  const float lead = col * 0.05f;
  Sprite* shine = addSprite(&exit, exit.name, exit.size.at(0.5f, 1), {.anchor = {0.5f, 1}, .opacity = 0});
  shine->blend = Blend::add;
  shine->run(forever(delay(lead), fadeIn(0.1f), delay(0.2f), fadeOut(0.1f), delay(10 - lead)));
  exit.run(forever(delay(lead), scaleTo({rest, rest + 0.05f}, 0.1f), scaleTo({rest, rest - 0.05f}, 0.2f),
                   scaleTo(rest, 0.1f), delay(10 - lead)),
           object::IDLE_ACTION);
}

// Entries, exits and portals sit on the board's frame.
Vec2 nudgeOf(TypeSpecial side) {
  if (mark::oneOf(side, "AaRr")) return {-2, 0};
  if (mark::oneOf(side, "DdLl")) return {2, 0};
  if (mark::oneOf(side, "Kk")) return {0, -1.5f};
  if (mark::oneOf(side, "Pp")) return {0, 3};
  return {};
}

Vec2 companionOffset(Type type) {
  if (type == kind::magnet) return {0, -4};
  return type == kind::whirl ? Vec2{-1, -1} : Vec2{};
}

bool litByLesson(float col, float row) {
  const auto& steps = TutorialManager::getSingleton()->pendingSteps;
  if (steps.empty()) return false;
  const TutorialData& step = *steps.front();
  // Columns and rows are paired by index; the shorter list sets the end, so neither is read past
  // its last entry.
  for (size_t i = 0; i < std::min(step.columns.size(), step.rows.size()); ++i)
    if (float(step.columns[i]) == col && float(step.rows[i]) == row) return true;
  return false;
}

// The piece that passes over grows, the one that passes under shrinks.
Action crossing(object::SwapMode mode, float seconds) {
  return seq(scaleTo(mode == object::OVER ? rest + 0.4f : rest - 0.6f, seconds / 2), scaleTo(rest, seconds / 2));
}

}  // namespace

void object::put(float column, float line) {
  if (mark::isExit(typeSpecial)) startShining(*this, column);
  const bool slice = type == kind::cake && name.starts_with("cake");
  setXY2(column, line, slice ? Vec2{0.5f, 0.5f} : anchor);
  // The order matters: the nudge is added to the position that setXY2 leaves, and the companion
  // then follows the nudged piece.
  position = position + nudgeOf(typeSpecial);
  if (companionNode) companionNode->position = position + companionOffset(type);
  if (type == kind::tutorialTile && litByLesson(col, row)) visible = false;
}

// Two actions run side by side after the same wait: one swells or shrinks the piece, the other
// carries it across and gives it back its own drawing order at the end.
void object::usermove(Route route, When when, SwapMode mode) {
  route = route.played(when);
  deact();
  run(after(when.wait(), mode == OVER ? toTop() : Action(), crossing(mode, when.seconds())));
  run(after(when.wait(), arrive(route.from), moveTo(placeAt(route.to), when.seconds()), arrive(route.to),
            toOwnOrder()));
}

// Goes there and back in the time of one swap: of 0.4 seconds each way takes 0.2, with a full
// crossing of its own, and the piece ends in the cell it left.
void object::userFailmove(Route route, When when, SwapMode mode) {
  const float half = when.seconds() / 2;
  deact();
  // The mode's number is itself the shift in z, so changing the enum's values changes the drawing
  // order.
  setZ(z() + mode);
  run(after(when.wait(), mode == OVER ? Action() : zInFrontCallback, crossing(mode, half), crossing(mode, half)));
  run(after(when.wait(), arrive(route.from), moveTo(placeAt(route.to), half), moveTo(placeAt(route.from), half),
            arrive(route.from), toOwnOrder()));
}

void object::move(Route route, When when, int serial) {
  route = route.played(when);
  // Remembers the serial of the move that ends last. One that ends earlier, or at the same time,
  // does not replace it.
  if (pendingMoveEnd < when.start + when.duration) {
    pendingMoveEnd = when.start + when.duration;
    pendingMoveId = serial;
  }
  if (running(WOBBLE_ACTION)) {
    // An emitter keeps its rotation, which tells the edge of the cell it belongs to.
    if (type != kind::emitter) rotation = 0;
    run(tintTo(colour::white, 0.05f));
  }
  // A wrap is set in its new cell at once, with no flight along the curve.
  if (type == kind::wrap) return setXY(route.to.col, route.to.row);

  // The target and serial are captured by value, because the route is gone when the flight ends.
  run(after(when.wait(), arrive(route.from), SouvlaTo(curveOf(route, anchor), when.seconds()),
            [this, to = route.to, serial] { setXYWithFinalCheck(to.col, to.row, serial); }),
      PATH_ACTION);
}

Curve object::curveOf(const Route& route, Vec2 controlOffset) const {
  return {placeAt(route.to), boardPoint(route.control1, controlOffset), boardPoint(route.control2, controlOffset)};
}

void object::grapplemove(Route route, When when, int marker) {
  route = route.played(when);
  stopIddleAnimation();
  GameScene* board = runningBoard();
  Node* icon = board->grappleButton ? board->grappleButton->child(GameScene::BOOSTER_ICON_TAG) : nullptr;
  if (!icon) return;
  if (Node* armed = board->grappleButton->child(GameScene::BOOSTER_ARMED_ICON_TAG)) armed->visible = false;

  const float wait = when.wait(), whole = when.seconds();
  // The hook reaches the piece at 0.4 of the time, rests until 0.5, is at the target by 0.9 and
  // fades out by 1.
  addSprite(board->hudLayer, "grapple.png", icon->worldPosition(), {.z = 45, .scale = icon->scale})
      ->run(after(wait, moveTo(hudPoint(route.from), 0.4f * whole), delay(0.1f * whole),
                  moveTo(hudPoint(route.to), 0.4f * whole), fadeOut(0.1f * whole), removeSelf()));
  // The piece waits for 0.5 and then moves for 0.4, the same stretch as the hook, so the two
  // travel together. Change these shares only in both places.
  run(after(
      wait, toTop(), delay(0.5f * whole), moveTo(placeAt(route.to), 0.4f * whole), [this] { startIddleAnimation(); },
      arrive(route.to), delay(0.5f), toOwnOrder()));
  // The marker's number is added to both base tags to find its ring and glow. They fade between
  // 0.2 and 0.4 of the time and are gone as the hook arrives.
  for (int first : {TARGET_TAG, TARGET_GLOW_TAG})
    if (Node* target = board->hudLayer->child(first + marker))
      target->run(after(wait + 0.2f * whole, fadeOut(0.2f * whole), removeSelf()));
}

// Gathers the piece in the middle of the screen, holds it there and sends it to its new cell; the
// shares 0.35, 0.4 and 0.25 make up the whole time.
void object::shufflemove(Route route, When when) {
  const float whole = when.seconds();
  run(after(when.wait(), toTop(), moveTo(MultiResolutionData::CenterCenter(), 0.35f * whole).easeIn(2),
            delay(0.4f * whole), moveTo(placeAt(route.to), 0.25f * whole).easeOut(2), toOwnOrder(), arrive(route.to)));
}

// The direct form: straight to the new cell, with no stop in the middle.
void object::shufflemove2(Route route, When when) {
  const Cell to = route.played(when).to;
  run(after(when.wait(), toTop(), moveTo(placeAt(to), when.seconds()), toOwnOrder(), arrive(to)));
}
