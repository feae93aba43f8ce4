// Creatures go from cell to cell on their own: they crawl, fly or hop.

#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

// Builds the move animations of creatures and of the things they push. The object methods at the
// end resolve the route for the playing direction, drop the selection tint and pass the piece to a
// helper for its kind of movement. A helper queues actions that start after the wait, and
// piece->arrive is among them, so the piece is not at its new cell when the method returns.
// Sequences queued side by side on one piece share it, so their timings have to fit together. Undo
// uses the same entry points with when.reverse set, often with a simpler show.
constexpr float rest = GameScene::pieceScale;
constexpr Vec2 middle{0.5f, 0.5f}, feet{0.5f, 0};
constexpr int FLYING_COPY_Z = 21;

// Steps of a creature's sequence

Action anchorAt(object* piece, Vec2 anchor) {
  return [piece, anchor] { piece->changeAnchor(anchor); };
}
Action stopResting(object* piece) {
  return [piece] { piece->stopIddleAnimation(); };
}
Action startResting(object* piece) {
  return [piece] { piece->startIddleAnimation(); };
}
Action toFront(object* piece) {
  return [piece] { object::zInFrontCallback(piece); };
}
Action toHoppingOrder(object* piece) {
  return [piece] { changeZCallback(piece); };
}
Action startIddleSnailCallback(object* piece) { return seq(anchorAt(piece, feet), startResting(piece)); }

void dropSelection(object* piece) { piece->run(tintTo({}, 0.05f)); }

// Crawling

// The body stretches from its rear end to the target, then draws itself up to its front end.
struct Stretch {
  Scale scale;
  Vec2 rear, front;
  // Zero marks a straight way, and crawl picks its wind-up by that.
  float turn = 0;
};

// Rows count downwards, so a smaller target row means up. Going from column 2 to 3 in one row
// gives right = 1 and up = 0: the body widens from its left bottom corner and then draws up to its
// right one. Up and right together give the tall shape with a turn of 40. A route that goes
// nowhere is treated as one to the right.
Stretch stretchAlong(const Route& way) {
  const float right = way.to.col - way.from.col, up = way.from.row - way.to.row;
  const Scale tall{rest, rest + 0.5f}, wide{rest + 0.5f, rest};
  if (up == 0) return right < 0 ? Stretch{wide, {1, 0}, {0, 0}} : Stretch{wide, {0, 0}, {1, 0}};
  if (right == 0) return up < 0 ? Stretch{tall, {0.5f, 1}, feet} : Stretch{{rest, rest + 1}, feet, {0.5f, 1}};
  if (right < 0) return up < 0 ? Stretch{tall, {0, 1}, feet, 40} : Stretch{tall, {0, 0}, feet, -40};
  return up < 0 ? Stretch{tall, middle, middle, -40} : Stretch{tall, {1, 0}, feet, 40};
}

void crawl(object* piece, const Route& way, When when) {
  const Stretch stretch = stretchAlong(way);
  const float beat = when.seconds() / 30;
  // On a slanting way the body is held at its turn for 10 beats, as long as the stretch in the
  // other sequence lasts, and then straightens.
  const Action windUp = stretch.turn == 0 ? seq(anchorAt(piece, stretch.rear), repeat(3, wiggle(15, beat)))
                                          : seq(repeat(2, wiggle(15, beat)), anchorAt(piece, stretch.rear),
                                                rotateTo(stretch.turn, 4 * beat), delay(10 * beat), rotateTo(0, beat));
  piece->run(after(when.wait(), stopResting(piece), windUp));
  // The stretch runs from beat 12 to 22 and the recoil takes 9 more; with 1.5 seconds a beat is
  // 0.05, so that is 0.6 to 1.1 and an end at 1.55. The anchor must change to the front at full
  // stretch, before the body shrinks, or it would draw back to where it came from. It returns to
  // the feet only when the scale is back at rest.
  piece->run(
      after(when.wait(), toFront(piece), delay(12 * beat), scaleTo(stretch.scale, 10 * beat),
            anchorAt(piece, stretch.front), piece->arrive(way.to),
            scaleThrough({{rest - 0.3f, 2 * beat}, {rest + 0.2f, 2 * beat}, {rest - 0.1f, 2 * beat}, {rest, 3 * beat}}),
            piece->toOwnOrder(), startIddleSnailCallback(piece)));
}

// An undo slides without stretching. The target is worked out for the front anchor, so that anchor
// has to be set before the move; the feet come back after arrival.
void slideBack(object* piece, const Route& way, When when) {
  const Vec2 front = stretchAlong(way).front;
  const float half = when.seconds() / 2;
  piece->run(after(when.wait(), stopResting(piece), anchorAt(piece, front), toFront(piece),
                   moveTo(boardPoint(way.to, front), half).easeInExp(), piece->arrive(way.to), piece->toOwnOrder(),
                   startIddleSnailCallback(piece), repeat(3, wiggle(15, when.seconds() / 30))));
}

// What a crawling creature pushes past it takes the cell that the creature leaves.
void makeWay(object* piece, Cell to, When when) {
  const float seconds = when.seconds();
  // Forwards the slide takes the third quarter of the time, 0.5 to 0.75, while a crawler with the
  // same timing stretches from 0.4 to about 0.73. In an undo it starts at once and takes half the
  // time, like slideBack.
  const Action slide = when.reverse ? moveTo(piece->placeAt(to), seconds / 2).easeInExp()
                                    : after(seconds / 2, moveTo(piece->placeAt(to), seconds / 4));
  piece->run(after(when.wait(), slide, piece->arrive(to), anchorAt(piece, middle)));
}

// Flying

void beatWing(object* piece, int tag, float side, float beat) {
  Node* wing = piece->child(tag);
  if (!wing) return;
  const Action spread = all(moveTo(piece->size.at(0.5f + side / 6, 0.5f), beat), rotateTo(0, beat));
  const Action fold = all(moveTo(piece->centre(), 2 * beat), rotateTo(40 * side, 2 * beat));
  const Action down = rotateBy(20 * side, beat), up = rotateBy(-20 * side, beat);
  wing->run(seq(spread, repeat(4, down, up), down, fold));
}

void vampireSnailAnimation(object* piece, Cell to, When when) {
  const float wait = when.wait(), seconds = when.seconds();
  piece->setZ(order::flying);
  if (piece->typeSpecial != mark::vampire) {
    return piece->run(
        after(wait, piece->toTop(), moveTo(piece->placeAt(to), seconds), piece->toOwnOrder(), piece->arrive(to)));
  }
  beatWing(piece, object::LEFT_BAT_WING_TAG, -1, seconds / 12);
  beatWing(piece, object::RIGHT_BAT_WING_TAG, 1, seconds / 12);
  // An undo lands without a squash, so an empty action fills the step.
  const Action landing = when.reverse ? Action() : scaleThrough({{squashed(0.2f), 0.1f}, {rest, 0.1f}});
  piece->run(after(wait, stopResting(piece), anchorAt(piece, middle), piece->toTop(),
                   moveTo(boardPoint(to), seconds).easeIn(2), piece->toOwnOrder(), anchorAt(piece, feet),
                   piece->arrive(to), landing, startResting(piece)));
  // Rising towards the viewer and sinking back takes exactly the flight's seconds, so it is
  // finished when the landing squash takes over the scale.
  piece->run(after(wait, scaleTo(rest + 0.5f, seconds / 2).easeOut(1.5f), scaleTo(rest, seconds / 2).easeIn(1.5f)));
}

void sparkleAround(const object* piece, Cell cell, float wait) {
  for (int i = 0; i < 15; ++i) {
    const float seconds = randomBetween(0.5f, 1.5f);
    // The directions run from -20 to -335 degrees in steps of 22.5, which leaves a gap of 45
    // between the last spark and the first.
    playOnce(onBoard("fireflyParticle.png", piece->placeAt(cell), {.z = piece->z() - 1, .opacity = 0}), wait,
             moveBy(towards(-20 - 22.5f * float(i), 40), seconds), flash(0.05f, 0.8f * seconds, 0.2f * seconds));
  }
}

void flyBeaverToGoal(const object* piece, Cell from, When when) {
  const GameScene* board = runningBoard();
  const Vec2 start = board->toWorld(piece->placeAt(from));
  // The copy lives on the HUD, outside the board's scaling, so its start is converted to world
  // coordinates and its scale multiplied by the board's.
  Sprite* copy = onHud("beaver.png", start,
                       {.z = FLYING_COPY_Z, .anchor = piece->anchor, .scale = rest * board->scale.x, .visible = false});
  addBeaverWings(copy);
  for (Node* wing : copy->children()) wing->run(pulsing({0, 1}, 1, 0.05f));
  const Node* icon = goalIcon("ebee");
  // Without a goal icon on show the copy simply leaves over the top. The icon's position is read
  // once, now, and not followed.
  const Vec2 end = icon ? icon->worldPosition() - Vec2{0, 5} : aboveScreen();
  const Curve path{end, start + Vec2{0, 70}, {end.x + (from.col < 4 ? 30.0f : -30.0f), start.y + 90}};
  // The flight ends a quarter of a second before the move does, so the move must last longer than
  // that. With 1.25 seconds it flies for 1 and grows during the last half.
  const float seconds = when.seconds() - 0.25f;
  playOnce(copy, when.wait(), show(), curveTo(path, seconds), after(seconds / 2, scaleTo(1.2f, seconds / 2)));
}

// A copy flies off to the goal, and the piece itself turns up in its next nest.
void swapNests(object* beaver, const Route& way, When when) {
  // The piece changes cells while it is invisible. Fading out, waiting and fading in add up to
  // when.seconds(), which must be at least 0.2; the sparks start as it is fully back.
  beaver->run(after(when.wait(), fadeOut(0.1f), beaver->arrive(way.to), delay(when.seconds() - 0.2f), fadeIn(0.1f)));
  if (when.reverse) return;
  sparkleAround(beaver, way.to, when.wait() + when.seconds());
  flyBeaverToGoal(beaver, way.from, when);
}

// Hopping

Action hopTo(Vec2 place, float seconds) { return jumpTo(place, 25, seconds).easeInOutSine(); }

void epicSnailAnimation(object* piece, Cell to, When when) {
  if (piece->typeSpecial != mark::fluffy && piece->typeSpecial != mark::masked && piece->type != kind::mosh) {
    return piece->run(after(when.wait(), moveTo(piece->placeAt(to), when.seconds()), piece->arrive(to)));
  }
  // Crouching and stretching take 2 beats, the hop 6 and the landing 2, ten in all. With 1 second
  // the creature is in the air for 0.6.
  const float beat = when.seconds() / 10;
  piece->run(after(when.wait(), stopResting(piece), toHoppingOrder(piece),
                   scaleThrough({{squashed(0.2f), beat}, {squashed(-0.2f), beat}}), sound("gingerJumpHup"),
                   hopTo(piece->placeAt(to), 6 * beat), piece->toOwnOrder(), piece->arrive(to),
                   scaleThrough({{squashed(0.2f), beat}, {rest, beat}}), startResting(piece)));
}

void golfieAnimation(object* piece, Cell to, When when) {
  piece->run(after(when.wait(), toHoppingOrder(piece), hopTo(boardPoint(to), when.seconds()), piece->toOwnOrder(),
                   piece->arrive(to)));
}

}  // namespace

void object::gingermove(Route route, When when) {
  const Route way = route.played(when);
  // Cleared at once, so that an angle left by an earlier wiggle does not carry over into this
  // move.
  rotation = 0;
  dropSelection(this);
  // Only the duck crawls. Other pieces that get this call are the pushed ones, and they return
  // before the raise in order below.
  if (typeSpecial != mark::duck) return makeWay(this, way.to, when);
  z2InFrontCallback(this);
  if (when.reverse) return slideBack(this, way, when);
  crawl(this, way, when);
}

void object::ginger2move(Route route, When when) {
  dropSelection(this);
  if (type == kind::bee && typeSpecial == mark::beaver) return swapNests(this, route.played(when), when);
  vampireSnailAnimation(this, route.played(when).to, when);
}

void object::ginger3move(Route route, When when) {
  dropSelection(this);
  epicSnailAnimation(this, route.played(when).to, when);
}

void object::ginger6move(Route route, When when) {
  dropSelection(this);
  golfieAnimation(this, route.played(when).to, when);
}

// Sets at once, without an action, the feet anchor that crawling and flying also finish with, and
// puts the piece in its cell.
void resetSnailPos(object* piece, Cell cell) {
  piece->anchor = feet;
  piece->position = piece->placeAt(cell);
}
