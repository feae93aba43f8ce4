// The entry of libglimmertrove.so. The application tells its folders, certificates and notch in system properties
// (README.md), loads the library, and calls this on a thread that is the game's from then on.
#pragma once

// Reads no words; returns when the game has ended. The game's state lives as long as the process, so it starts once.
extern "C" int glimmertrove_main(int count, char** words);

constexpr int GLIMMERTROVE_STARTED_BEFORE = 2;  // the status of every call but the first
