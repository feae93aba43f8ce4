// Short looks that a piece plays with its own body.

#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"

using namespace stage;

// Plays short looks by running actions on a piece or its overlay. defaultAnimation changes the
// picture when the wait ends, then dips the piece to 0.3 below its rest size and brings it back in
// steps; with no change given, nothing plays. electricAnimation takes its start in engine time,
// while the functions with a wait take seconds.
void defaultAnimation(object* piece, float wait, Action change) {
  if (!change) return;
  const float rest = piece->canByScaled() ? GameScene::pieceScale : 1;
  piece->run(after(wait, change,
                   scaleThrough({{rest - 0.3f, 0.13f}, {rest - 0.2f, 0.13f}, {rest - 0.1f, 0.104f}, {rest, 0.078f}})));
}

void object::electricAnimation(float start, Action instead) {
  // A start of 2 gives a wait of 0.26 s. An action passed as `instead` replaces the whole shock,
  // but still needs a piece that can be scaled.
  if (!canByScaled()) return;
  const float rest = GameScene::pieceScale;
  const Action shock =
      seq(scaleBy(1.8f, 0.2f),
          scaleThrough({{rest - 0.3f, 0.13f}, {rest + 0.2f, 0.13f}, {rest - 0.1f, 0.104f}, {rest, 0.078f}}));
  run(after(start * stepSeconds, instead ? instead : shock));
}

void removeElectros(object* piece, float wait) {
  if (piece->child(object::OVERLAY_TAG)) piece->run(after(wait, [piece] { removeElectroCallback(piece); }));
}

void removeElectroCallback(object* piece) {
  // The overlay is looked up again because it may go during the wait, as when object::transform
  // removes it.
  if (Node* overlay = piece->child(object::OVERLAY_TAG)) playOnce(overlay, 0, fadeOut(2));
}

void addBeaverWings(Sprite* body) {
  // The anchors lie on the inner edges, so both wings are attached at their roots.
  addSprite(body, "beaverWings.png", body->size.at(0.3f, 0.5f),
            {.z = -1, .tag = object::LEFT_WING_TAG, .anchor = {1, 0.5f}});
  addSprite(body, "beaverWings.png", body->size.at(0.7f, 0.5f),
            {.z = -1, .tag = object::RIGHT_WING_TAG, .anchor = {0, 0.5f}, .flipX = true});
}

void hitBeaverAnimation(object* beaver) {
  const float rest = GameScene::pieceScale;  // not its present scale: hits follow each other faster than it recovers
  beaver->run(scaleThrough({{{rest, rest - 0.2f}, 0.05f}, {rest, 0.1f}}));
}

void changeZCallback(object* piece) { piece->setZ(order::hopping); }

void z2InFrontCallback(object* piece) { piece->setZ(order::walkingMosh); }

void dieStupidSprite(Node* copy) { copy->remove(); }

void stopActionByTagFunc(Node* node, int actionTag) { node->stop(actionTag); }
