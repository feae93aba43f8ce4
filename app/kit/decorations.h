// The factory's background patterns, light rays and fireworks.
#pragma once

#include <string_view>

#include "stage/node.h"

namespace HelperAdd {

// Patterns are sprites at z 0 of the parent, around its centre. An area without a width means the parent's size.
void addPattern(stage::Node* parent, std::string_view frame, float opacity, stage::Size area = {});
void addStripePattern(stage::Node* parent, std::string_view frame, float opacity);
void addCirclePattern(stage::Node* parent, std::string_view frame, float opacity, stage::Size area = {});

// Two discs of rays that turn against each other; returns their container.
stage::Node* addRays(stage::Node* parent, stage::Vec2 at, float scale, int z);

struct Rays {
  int z = 0;
  stage::Scale rayScale = 1.0f;
  stage::Vec2 offset = {};  // from the parent's centre
  float seconds = 1;        // of growing in, and of each pulse
};

// Ten pulsing rays that grow in; returns their container, whose opacity cascades.
stage::Node* addNewRaysAnimation(stage::Node* parent, const Rays& rays);

// Two rings of confetti, within a second from now.
void addFireworkAnim(stage::Node* parent, stage::Vec2 at);

}  // namespace HelperAdd
