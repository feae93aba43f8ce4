// Plays back what a player does, so that the game can be driven where there is no screen.
#pragma once

#include <string>

// Runs the lines of the file, in points from the lower left corner and seconds of game time:
//   tap X Y | drag X Y X Y | key back | type TEXT | wait SECONDS | shot FILE
// An unknown or incomplete line ends the script with a message that names it; the result is then false.
bool playScript(const std::string& file);
