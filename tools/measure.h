// Plays fixed boards by fixed rules, to see whether the engine still answers the same and how fast it does.
#pragma once

#include <cstdint>

namespace measure {

// One number folded from every line that left the engine.
uint32_t signature();

// Prints how long requests and self-played games take.
void bench();

}  // namespace measure
