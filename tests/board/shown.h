// Compares what the board shows with what the rules engine holds.
#pragma once

#include <string>

#include "host/session.h"

// The first difference, or nothing: every piece has one sprite, in its cell and looking like a piece just made from
// its word, the HUD counts as the engine does, and no sound loops.
std::string differenceFromEngine();

// The same once the looks that outlast a move have had their time.
std::string differenceAtRest(Session& session);

// Plays the running board by touches, now and then with a booster or an undo, and compares at every rest. Unless the
// level ends, half a minute of quiet follows, after which no effect may be left. Returns the first fault, or nothing.
std::string playAndCompare(Session& session, int turns, unsigned seed);
