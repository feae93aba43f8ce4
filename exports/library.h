// The entry of libglimmertrove.so. The application loads the library, and calls this on a thread that is the game's
// from then on. It returns when the game has ended.
#pragma once

// The first word is the program's name; a second one names the folder of the assets.
extern "C" int glimmertrove_main(int count, char** words);
