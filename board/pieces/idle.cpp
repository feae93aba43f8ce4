// What pieces do while they rest: they breathe, blink, glint, wobble and shiver.

#include <vector>

#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

constexpr float rest = GameScene::pieceScale;

// The glow and all three stars share GLINT_TAG, which lets stopIddleAnimation clear them without
// knowing how many there are.
constexpr int GOLFIE_TAG = 1, GLINT_TAG = 64;
// Each look has its own number so that it can be replaced or stopped without touching the others
// on the same node.
constexpr int GLANCE_ACTION = 11, PEEK_ACTION = 12, BREATH_ACTION = 100, ROCK_ACTION = 564, SHIVER_ACTION = 5643;

// Starting and stopping both ask this, so a mark added here gets its blink started and also
// cleared.
bool hasEyes(const object* piece) { return mark::oneOf(piece->typeSpecial, "%&_@"); }

bool glints(const object* piece) { return mark::oneOf(piece->typeSpecial, "+-|") || piece->type == kind::colourBomb; }

// A look that is started again takes the place of the earlier one.
void restart(Node* node, Action look, int tag) {
  node->stop(tag);
  node->run(std::move(look), tag);
}

// Width and height move in opposite directions, which keeps the bulk about equal: from a scale of
// 1 the node goes to 0.97 by 1.03 in a second, then to 1.03 by 0.97 in half a second.
Action breathe(Scale around, float wait) {
  return after(wait, repeat(10000, scaleTo({around.x - 0.03f, around.y + 0.03f}, 1).easeInOut(2),
                            scaleTo({around.x + 0.03f, around.y - 0.03f}, 0.5f).easeInOut(2)));
}

// A piece that becomes a creature on the board keeps its place while its anchor goes to its feet.
void standOnFeet(object* piece) {
  const Cell cell{piece->col, piece->row};
  // placeAt depends on the anchor, so the old place must be read before the anchor changes. The
  // difference is then added to the position, which also keeps a piece in mid-move where it is. A
  // second call finds no difference and moves nothing.
  const Vec2 before = piece->placeAt(cell);
  piece->anchor = {0.5f, 0};
  if (piece->parent()) piece->position += piece->placeAt(cell) - before;
}

void hoverAndBlink(object* beaver) {
  // The wings and lids run without tags, so this check is what keeps a second start from piling
  // further loops onto them.
  if (beaver->running(BREATH_ACTION)) return;
  beaver->run(after(randomBetween(0.01f, 0.5f), repeat(10000, moveBy({0, 2}, 2), moveBy({0, -2}, 2))), BREATH_ACTION);
  for (const int tag : {object::LEFT_WING_TAG, object::RIGHT_WING_TAG}) {
    if (Node* wing = beaver->child(tag)) wing->run(pulsing({0.7f, 1}, 1, 1));
  }
  if (Node* lids = beaver->child(object::EYELIDS_TAG)) {
    const Action blink = flash(0.1f, 0.1f, 0.1f);
    const float shortPause = randomBetween(0.5f, 2);
    // Both pauses are drawn once, when the loop is built, so each beaver keeps its own rhythm of
    // two blinks.
    lids->run(forever(blink, delay(shortPause), blink, delay(randomBetween(1.5f, 3.5f))));
  }
}

void pulseAndPeek(const object* egg, Node* robix) {
  if (robix->running(BREATH_ACTION)) return;
  // The pulse is measured from the size the child has now, and the guard above keeps that from
  // being read in mid-pulse.
  const Scale size = robix->scale;
  robix->run(forever(scaleTo({size.x + 0.02f, size.y - 0.01f}, 1).easeInOut(1.5f),
                     scaleTo({size.x - 0.02f, size.y + 0.01f}, 1).easeInOut(1.5f)),
             BREATH_ACTION);
  if (!reskinned(Reskin::boxes) || egg->value != 2) return;
  const float before = randomBetween(20, 30);
  // The rise of 5 is taken back by an equal fall, so the place does not drift over many rounds.
  // With both pauses drawn from 20 to 30 s, a peek comes every 43.4 to 63.4 s.
  robix->run(
      forever(delay(before), moveBy({0, 5}, 0.2f), delay(3), moveBy({0, -5}, 0.2f), delay(randomBetween(20, 30))),
      PEEK_ACTION);
}

void breatheAndLookAround(object* piece) {
  standOnFeet(piece);
  const float start = randomBetween(0.01f, 1);
  const float pause = float(randomBelow(6) + 4) + start;
  if (Node* closedEyes = piece->child(object::CLOSED_EYES_TAG)) {
    restart(closedEyes, forever(delay(pause), flash(0.01f, 0.3f, 0.01f), delay(pause)), object::IDLE_ACTION);
    // The open eyes and the pupils are moved to fixed points around the place of the closed eyes.
    // As the targets are absolute, a glance restarted halfway cannot leave them shifted, and both
    // layers move together.
    const Vec2 ahead = closedEyes->position;
    const Action glance = forever(delay(pause), moveTo(ahead + Vec2{1, 0}, 0.1f), delay(1.5f),
                                  moveTo(ahead - Vec2{1, 0}, 0.1f), delay(3), moveTo(ahead, 0.1f), delay(pause));
    for (const int tag : {object::OPEN_EYES_TAG, object::PUPILS_TAG}) {
      if (Node* eyes = piece->child(tag)) restart(eyes, glance, GLANCE_ACTION);
    }
  }
  restart(piece, breathe(rest, start), BREATH_ACTION);
}

// Glow, squash and stars all take 0.7 s, so they stay in step. A striped piece swells along its stripes only.
void glint(object* piece) {
  // One pause of 4 to 8 s is drawn and shared by the glow, the squash and the stars; separate
  // draws would let them drift apart. Every call adds new sprites, so stopIddleAnimation has to
  // clear the old ones before another start.
  const Action pause = delay(float(randomBelow(5) + 4));
  const Action twinkle = forever(fadeIn(0.35f).easeOut(2), fadeOut(0.35f).easeIn(2), pause);
  addCentred(piece, stemOf(piece->name) + "glow.png", {.tag = GLINT_TAG, .opacity = 0})->run(twinkle);

  const auto grown = [special = piece->typeSpecial](float by) {
    return Scale(special == mark::columnStripes ? rest : rest + by, special == mark::rowStripes ? rest : rest + by);
  };
  const Action squash =
      scaleThrough({{grown(0.2f), 0.3f}, {rest, 0.15f}, {grown(0.1f), 0.15f}, {grown(-0.05f), 0.05f}, {rest, 0.05f}});
  piece->run(forever(squash, pause), object::IDLE_ACTION);

  for (const Vec2 offset : {Vec2{0, 5}, Vec2{-3, -9}, Vec2{11, -11}}) {
    Sprite* star = addSprite(piece, "magn_star.png", piece->centre() + offset,
                             {.z = 1, .tag = GLINT_TAG, .scale = randomBetween(0.4f, 0.5f), .opacity = 0});
    star->run(twinkle);
    star->run(forever(rotateBy(randomBetween(0.5f, 1.5f) * 360, 0.7f), pause));
  }
}

// Box and lid follow the same beat, so their times must be changed together. While the box is
// squashed for 0.5 s the lid rises by 3, and both snap back in 0.05 s.
void rattle(object* box) {
  box->run(
      forever(delay(1), repeat(4, wiggle(10, 0.1f)), scaleTo(squashed(-0.1f), 0.5f), scaleTo(rest, 0.05f), delay(1)),
      object::IDLE_ACTION);
  if (Node* lid = box->child(object::LID_TAG)) {
    lid->run(forever(delay(1), repeat(4, wiggle(15, 0.1f)), moveBy({0, 3}, 0.5f), moveBy({0, -3}, 0.05f), delay(1)),
             object::IDLE_ACTION);
  }
}

void stopRattling(object* box) {
  if (Node* lid = box->child(object::LID_TAG)) {
    // The lid can be halted tilted or lifted, so its angle, size and place are set back by hand.
    lid->stop();
    lid->rotation = 0;
    lid->scale = 1;
    lid->position = box->centre();
  }
  box->rotation = 0;
  box->scale = rest;
}

void sway(Node* glow) {
  // The wait is 2 to 12 s, so several glows do not sway in step.
  const int first = randomBelow(6);
  const Action round = repeat(10000, skewTo({1, 3}, 1), skewTo({1, -3}, 2), skewTo({1, 1}, 1));
  restart(glow, after(float(first + randomBelow(6) + 2), round), object::IDLE_ACTION);
}

}  // namespace

void object::startIddleAnimation() {
  if (Node* golfie = type == kind::mosh ? child(GOLFIE_TAG) : nullptr) {
    restart(golfie, breathe(golfie->scale, randomBetween(0.1f, 1)), BREATH_ACTION);
  }
  // A bee that is not a beaver has no resting look here and leaves before anything on it is
  // changed.
  if ((type == kind::bee || type == kind::firedBee) && typeSpecial != mark::beaver) return;
  if (type == kind::bee) hoverAndBlink(this);

  remove(OVERLAY_TAG);
  // The warning shake is ended before new looks begin, because ending it resets angle and scale,
  // which would disturb a look already started.
  stopBlinking();
  if (Node* robix = type == kind::egg ? child(ROBIX_TAG) : nullptr) pulseAndPeek(this, robix);
  if (hasEyes(this)) breatheAndLookAround(this);

  if (type == kind::bunny) {
    standOnFeet(this);
    restart(this, breathe(rest, randomBetween(0.01f, 1)), IDLE_ACTION);
  } else if (glints(this)) {
    glint(this);
  } else if (type == kind::mystery) {
    rattle(this);
  } else if (typeSpecial == mark::litBomb || typeSpecial == mark::litBigBomb) {
    blinkingWrapAnimation();
  } else if (Node* glow = typeSpecial == mark::snailEmitter ? child(LIGHT_TAG) : nullptr) {
    sway(glow);
  }
}

void object::stopIddleAnimation() {
  if (Node* golfie = type == kind::mosh ? child(GOLFIE_TAG) : nullptr) golfie->stop(BREATH_ACTION);
  // A beaver keeps its hovering, and hoverAndBlink relies on finding it still running at the next
  // start.
  if (typeSpecial != mark::beaver) stop(BREATH_ACTION);  // also of a creature that has just become something else
  if (Node* closedEyes = hasEyes(this) ? child(CLOSED_EYES_TAG) : nullptr) {
    closedEyes->stop(IDLE_ACTION);
    // A blink halted halfway would otherwise leave the closed eyes showing over the open ones.
    closedEyes->opacity = 0;
  }
  stop(IDLE_ACTION);
  if (type == kind::mystery) stopRattling(this);
  // The loop goes on until nothing with the tag is left, since the glow and the stars all carry
  // it.
  while (remove(GLINT_TAG)) {
  }
}

void object::blinkingWrapAnimation() {
  restart(this, forever(rotateBy(5, 0.05f), rotateBy(-5, 0.1f), rotateTo(0, 0.05f)), ROCK_ACTION);
  restart(this, pulsing(rest + 0.1f, rest - 0.1f, 0.1f), SHIVER_ACTION);
}

void object::stopBlinking() {
  // A piece that is not shaking keeps its angle and scale, so this may be called on any piece.
  if (!running(ROCK_ACTION)) return;
  stop(ROCK_ACTION);
  stop(SHIVER_ACTION);
  rotation = 0;
  scale = rest;
}
