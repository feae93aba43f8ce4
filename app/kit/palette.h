// The colours and fonts that many screens share.
#pragma once

#include "stage/base.h"

namespace colour {
constexpr stage::Rgb white{255, 255, 255};
constexpr stage::Rgb black{0, 0, 0};
constexpr stage::Rgb brown{133, 79, 48};    // outlines in popups
constexpr stage::Rgb cocoa{147, 92, 61};    // body texts in popups
constexpr stage::Rgb darkBrown{86, 35, 5};  // texts on notices
constexpr stage::Rgb berry{140, 0, 62};
constexpr stage::Rgb green{1, 95, 4};    // outlines on green buttons
constexpr stage::Rgb blue{13, 59, 133};  // outlines on blue buttons
}  // namespace colour

constexpr stage::Rgba opaque(stage::Rgb colour) { return {colour.r, colour.g, colour.b, 255}; }

namespace font {
constexpr const char* title = "fonts/Groboldov7.space.ttf";
constexpr const char* body = "fonts/coreRhino65.ttf";
constexpr const char* names = "Futura-CondensedExtraBold";  // of the system, for the names of people
}  // namespace font
