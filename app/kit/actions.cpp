/*
 * Turns curves into stage actions whose closures compute the node's state from t, the share of the
 * time that has passed. A By form passes its curve on as it stands; a To form first takes the
 * node's starting position off each point, so both run through the same helpers. The endless
 * actions repeat plain stage actions.
 */
#include "app/kit/actions.h"

#include <algorithm>
#include <cmath>

#include "stage/label.h"

using namespace stage;

namespace {

Curve seenFrom(Vec2 start, Curve curve) { return {curve.end - start, curve.c1 - start, curve.c2 - start}; }

// What other actions do to the node meanwhile adds up with the curve.
Update turningAlong(Node* node, Curve curve) {
  return [node, curve, start = node->position, previous = node->position](float t) mutable {
    const float rest = 1 - t;
    const Vec2 current = node->position;
    // `previous` is where this action last put the node, so a difference from it is another
    // action's doing and shifts the start of the curve.
    start += current - previous;
    previous = start + curve.c1 * (3 * t * rest * rest) + curve.c2 * (3 * t * t * rest) + curve.end * (t * t * t);
    node->position = previous;
    // Rotation counts clockwise while y grows upwards, hence the swapped y difference: a step of
    // (1, 1) gives atan2(-1, 1), which is -45 degrees.
    node->rotation = std::atan2(current.y - previous.y, previous.x - current.x) / radians;
  };
}

Path segment(Curve curve) {
  // The weight 2t(1 - t) of a quadratic control point loses its 2 against the half in the midpoint
  // (c1 + c2) / 2.
  return [curve](float t) { return (curve.c1 + curve.c2) * (t * (1 - t)) + curve.end * (t * t); };
}

}  // namespace

Action ProgressiveTypingLetters(std::string text, float seconds) {
  return timed(
      [text = std::move(text)](Node* node) -> Update {
        return [text, label = dynamic_cast<Label*>(node)](float t) {
          const float typed = t * 100 * float(text.size()) / 100;
          if (label) label->setText(text.substr(0, size_t(std::max(typed, 0.f))));
        };
      },
      seconds);
}

Action BezierByWithRotation(Curve curve, float seconds) {
  return timed([curve](Node* node) { return turningAlong(node, curve); }, seconds);
}

Action BezierToWithRotation(Curve curve, float seconds) {
  return timed([curve](Node* node) { return turningAlong(node, seenFrom(node->position, curve)); }, seconds);
}

Action SouvlaBy(Curve curve, float seconds) {
  return along([curve](Vec2) { return segment(curve); }, seconds);
}

Action SouvlaTo(Curve curve, float seconds) {
  return along([curve](Vec2 start) { return segment(seenFrom(start, curve)); }, seconds);
}

// End (10, 0), c1 (2, 5) and c2 (8, 5) become end (-10, 0), c1 (-2, 5) and c2 (-8, 5).
Curve reversed(Curve curve) { return seenFrom(curve.end, {.end = {}, .c1 = curve.c2, .c2 = curve.c1}); }

Action spinning(float secondsATurn, float degrees) { return forever(rotateBy(degrees, secondsATurn)); }

Action pulsing(Scale first, Scale second, float secondsEach) {
  return forever(scaleTo(first, secondsEach), scaleTo(second, secondsEach));
}

Action breathing(Scale first, Scale second, float secondsEach) {
  return forever(scaleTo(first, secondsEach).easeInOut(2), scaleTo(second, secondsEach).easeInOut(2));
}

Action bobbing(Vec2 distance, float secondsEach) {
  return forever(moveBy(distance, secondsEach).easeInOut(2), moveBy(-distance, secondsEach).easeInOut(2));
}

Action glowing(int firstOpacity, int secondOpacity, float secondsEach) {
  return forever(fadeTo(firstOpacity, secondsEach), fadeTo(secondOpacity, secondsEach));
}
