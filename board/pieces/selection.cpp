// A piece under the player's finger, as a booster's target, and as part of a hint.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "stage/log.h"

using namespace stage;

namespace {

// Shows that a piece is selected, targeted or hinted at. act starts an endless wobble under
// WOBBLE_ACTION and deact ends it and puts the piece back; hints run under HINT_ACTION, so the two
// can be told apart and stopped separately. Markers live on the board's HUD layer, not on the
// piece. A sway adds up to no movement, 2 - 4 + 2 = 0, so repeating it does not make the piece
// drift.
Action sway(Vec2 way, float secondsOut) {
  return seq(moveBy(way, secondsOut), moveBy(way * -2, 2 * secondsOut), moveBy(way, secondsOut));
}

bool boosterWaitsForTarget(const GameScene& board) {
  return std::ranges::any_of(board.slots, [](const auto& slot) { return slot.armed && !slot.inUse; });
}

void markTarget(const object& piece, int index) {
  // The index keeps the tags of several grapple targets apart; act uses 0 and looks for that tag
  // before it adds a marker.
  addTargetMarker(runningBoard()->hudLayer, hudPoint({piece.col, piece.row}), object::TARGET_TAG + index,
                  object::TARGET_GLOW_TAG + index);
}

struct HintPace {
  float out, back, hold, turn;  // seconds
  int share;                    // a piece goes this fraction of the way to its partner
};

// A lesson shows its move more slowly and more plainly.
HintPace hintPace() {
  if (TutorialManager::getSingleton()->pendingSteps.empty()) return {0.4f, 0.2f, 0.6f, 0.1f, 4};
  return {0.6f, 0.4f, 0.8f, 0.15f, 2};
}

void shine(object& piece, const HintPace& pace) {
  // An overlay left by an earlier hint is used again, so repeated hints do not pile up copies.
  Node* overlay = piece.child(object::OVERLAY_TAG);
  if (!overlay) {
    Sprite* copy = addCentred(&piece, piece.name, {.tag = object::OVERLAY_TAG, .opacity = 0});
    copy->blend = Blend::screen;
    overlay = copy;
  }
  overlay->run(flash(pace.back, pace.hold, 0.1f));
}

}  // namespace

void object::act() {
  GameScene* board = runningBoard();
  selected = true;
  // With the grapple armed the piece counts as selected but gets neither tint nor wobble; deact
  // recognises such a pick by the missing wobble.
  if (board->grappleArmed) return;
  run(tintTo({175, 175, 175}, 0.05f));
  if (typeSpecial == mark::fluffy || mark::isSnail(typeSpecial)) {
    stop(IDLE_ACTION);
    if (Node* lids = child(CLOSED_EYES_TAG)) {
      lids->opacity = 0;
      lids->stop(IDLE_ACTION);
    }
  }
  run(forever(all(sway({0, 2}, 0.1f), sway({2, 0}, 0.2f))), WOBBLE_ACTION);
  if (!board->hudLayer->child(TARGET_TAG) && boosterWaitsForTarget(*board)) markTarget(*this, 0);
}

void object::actGrap(int index) {
  playSound("tGrapple");
  markTarget(*this, index);
}

void object::sact() {
  playSound("tGrapple");
  GameScene* board = runningBoard();
  Sprite* scissors = addSprite(board->hudLayer, "psalidia.png", hudPoint({col, row}), {.opacity = 0});
  scissors->run(fadeIn(0.2f));
  // Filed under the piece's tag, by which deact finds the scissors again.
  board->sactMarkers[tag] = scissors;
}

void object::deact() {
  GameScene* board = runningBoard();
  selected = false;
  if (board->grappleArmed && !running(WOBBLE_ACTION)) return;  // the glove's picks never looked selected
  if (mark::isSnail(typeSpecial)) startIddleAnimation();
  stop(WOBBLE_ACTION);
  if (type != kind::emitter) rotation = 0;
  // The wobble may be stopped halfway, so the piece is set back on its cell. A running hint is
  // left alone, as hintMove itself ends at home.
  if (!running(HINT_ACTION)) position = placeAt({col, row});
  run(tintTo(colour::white, 0.05f));
  if (!board->rowArmed) return;
  // Extracting drops the entry as well, so a marker is removed once; a missing or null entry is
  // passed over.
  if (auto marker = board->sactMarkers.extract(tag); marker && marker.mapped()) marker.mapped()->run(removeSelf());
}

void object::hintMove(int partnerTag) {
  if (!kind::takesHints(type)) {
    print("ERROR hintMove not allowed object\n");
    return;
  }
  const object* partner = runningBoard()->piece(partnerTag);
  if (!partner) return;

  const HintPace pace = hintPace();
  const Vec2 apart = boardPoint({col, row}) - boardPoint({partner->col, partner->row});
  // Whole-number division: with the partner 81 to the right, apart.x is -81 and the nudge -20, or
  // -40 in a lesson. Subtracting it moves the piece towards the partner.
  const Vec2 nudge{float(int(apart.x) / pace.share), float(int(apart.y) / pace.share)};
  // Taken from the cell, not from the present position, which a wobble may have shifted.
  const Vec2 home = placeAt({col, row});
  // The piece is raised above the others for the trip and gets its own order back at home. Outside
  // a lesson the move takes 0.6 s and the swelling 0.8 s.
  run(all(seq(zInFrontCallback, moveTo(home - nudge, pace.out).easeInOut(2), moveTo(home, pace.back).easeIn(2),
              toOwnOrder()),
          seq(scaleTo(GameScene::pieceScale + 0.1f, pace.out), scaleTo(GameScene::pieceScale, pace.out))),
      HINT_ACTION);
  shine(*this, pace);
}

void object::hint() {
  if (!kind::takesHints(type)) {
    print("ERROR hint not allowed object\n");
    return;
  }
  const HintPace pace = hintPace();
  // The pause and four turns take 0.2 + 4 x 0.1 = 0.6 s, or 1 s in a lesson, and end upright.
  run(after(pace.back, rotateTo(-5, pace.turn), rotateTo(0, pace.turn), rotateTo(5, pace.turn), rotateTo(0, pace.turn)),
      HINT_ACTION);
  shine(*this, pace);
}
