// Small movements that many things on the map share.
#pragma once

#include "stage/action.h"

// Slowly wider, then taller, for ever.
stage::Action idling();

// Taller, then wider by `depth` around the scale `base`, for ever and at a pace of its own.
stage::Action wobbling(float base, float depth);

// To one scale and, faster, to the other, for ever.
stage::Action throbbing(stage::Scale first, stage::Scale second, float seconds);

// Under the finger, and back.
stage::Action springTo(stage::Scale scale);
