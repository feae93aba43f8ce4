// What a player sees of the running scene, for programs that play the game.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "stage/node.h"

namespace sight {

// A text or a picture on the screen. What lies under something else counts; what is hidden, faded out, clipped away
// or off the screen does not.
struct Thing {
  stage::Node* node;
  std::string words;  // the text on one line, or the picture's name
  bool isText;
};
std::vector<Thing> things();  // the topmost first

// The topmost that says exactly this; failing that, one that has these words in it.
std::optional<Thing> find(std::string_view words);
inline bool shows(std::string_view words) { return find(words).has_value(); }

struct Button {
  stage::Node* node;
  std::string caption;  // its texts, or else its picture's name
  stage::Vec2 at;
};
std::vector<Button> buttons();                         // the topmost first, covered ones too
std::optional<Button> button(std::string_view words);  // the topmost with this text or picture in it or on it

std::string screen();       // "splash", "loading", "transition", "map", "board" or "popup list"
std::vector<int> popups();  // from the bottom
std::string describe();     // all of the above, in a few lines

}  // namespace sight
