// The entry of libglimmertrove.so. The application names its folders in the system properties "glimmertrove.data" and
// "glimmertrove.assets", loads the library, and calls this on a thread that is the game's from then on.
#pragma once

extern "C" int glimmertrove_main(int count, char** words);  // reads no words; returns when the game has ended
