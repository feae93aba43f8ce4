// The floors of the two collecting events, firework and moon. A floor has four levels: the first three together must
// give enough gifts before the fourth opens. Everything here speaks of the current event.
#pragma once

#include <string>

namespace event_floors {

constexpr int count = 4;
constexpr int levelsEach = 4;

bool exist();              // the current event has floors
int ofLevel(int level);    // 1 to 4; the last level counts to the fourth
int inPlay();              // the floor of the progress level
int collected(int level);  // the most that this level has given

struct Tally {
  int have, goal;
  bool met() const { return have >= goal; }
};
Tally gifts(int floor);  // of its first three levels
Tally keys(int floor);   // of its fourth

bool isGate(int level);  // the third of a floor: only enough gifts lead on from it
bool giftsMissing();     // the player has been through the floor's third level and may not go on
int prizeDue();          // the lowest floor that is done and whose prize was not claimed; 0 when there is none

const char* giftFrame(int floor);
char giftColour(int floor);  // the letter of those gifts on the board
const char* keyFrame();
const char* collectableFrame(int level);       // gifts, keys, or the rockets of the last level
std::string picture(const std::string& name);  // one that each of the two events has in its own folder

}  // namespace event_floors
