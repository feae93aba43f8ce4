// The popups that are a title, the mascot, a text and a button or two, written as data:
//
//   addNotice(popup, {.title = {text::ohNo}, .mascot = {190, sad}, .buttons = {{text::ok}}});
//
// Every `down` counts from the upper edge of the frame. What is not named is not there.
#pragma once

#include <optional>
#include <vector>

#include "popups/panels/pieces.h"

namespace catalogue {

constexpr VippaPose standing{.fullBody = true};
constexpr VippaPose sad{.sad = true, .fullBody = true};
constexpr VippaPose holding{.fullBody = true, .handsOnBody = true};  // see panel::holdUp

struct Notice {
  struct Title {
    panel::Phrase words = "";
    float down = 40, size = 18;
    stage::Size fit = {180, 0};
  } title = {};
  struct Subtitle {
    panel::Phrase words = "";
    float down = 64, size = 16;
    stage::Size fit = {200, 0};
  } subtitle = {};
  struct Mascot {
    float down = 0;
    VippaPose pose = standing;
  } mascot = {};
  struct Note {  // cocoa, in the body font
    panel::Phrase words = "";
    float down = 220, size = 12;
  } note = {};
  struct Button {
    panel::Phrase caption;
    float down = 275;
    void (PopUpManager::*press)(stage::Node*) = &PopUpManager::closeCallback;
    const char* picture = "blue_button.png";
    float scale = 0.9f;
    std::optional<Needs> needs = {};  // with any, even none, it is a button of the social network
    bool alsoOnClose = false;         // the close button does the same
  };
  std::vector<Button> buttons = {};  // each has the tag 1
  const char* jingle = nullptr;
};

stage::Node* addNotice(Popup& popup, const Notice& notice);  // returns the mascot, or null

}  // namespace catalogue
