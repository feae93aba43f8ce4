// The game's own actions. They are values like those of the stage, and a copy is a clone.
#pragma once

#include <string>

#include "stage/action.h"

// Types the text into the label that runs it, byte by byte. Its reverse is itself.
stage::Action ProgressiveTypingLetters(std::string text, float seconds);

// Along a cubic curve, turning the node's x axis into its direction of travel. The points of a By form count from where
// the node starts; those of a To form lie in its parent.
stage::Action BezierByWithRotation(stage::Curve curve, float seconds);
stage::Action BezierToWithRotation(stage::Curve curve, float seconds);

// Along a path segment of the rules engine: the quadratic curve whose control point lies midway between c1 and c2.
stage::Action SouvlaBy(stage::Curve curve, float seconds);
stage::Action SouvlaTo(stage::Curve curve, float seconds);

// The curve of a By form run backwards from its end.
stage::Curve reversed(stage::Curve curve);

// `node->run(after(0.3f, [=] { ... }))`: a wait, then the steps one after another.
template <class... Steps>
stage::Action after(float seconds, Steps... steps) {
  return stage::seq(stage::delay(seconds), std::move(steps)...);
}

// These go on for ever.
stage::Action spinning(float secondsATurn, float degrees = 360);                      // clockwise; -360 the other way
stage::Action pulsing(stage::Scale first, stage::Scale second, float secondsEach);    // to one scale, to the other
stage::Action breathing(stage::Scale first, stage::Scale second, float secondsEach);  // the same, eased in and out at 2
stage::Action bobbing(stage::Vec2 distance, float secondsEach);                       // there and back, eased likewise
stage::Action glowing(int firstOpacity, int secondOpacity, float secondsEach);
