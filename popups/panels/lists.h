// What the scrolling lists of friends and of mail have in common: the tall frame, the view between two lines, and the
// two buttons under it.
#pragma once

#include "popups/panels/pieces.h"

namespace panel {

// In the frame
constexpr int listTag = 10, upperLineTag = 12345, lowerLineTag = 1234, selectAllTag = 1, inputShieldTag = 1987;

void makeTall(Popup& popup, float heightShare = 0.92f);  // 300 wide, as high as this share of the window, unscaled

// Across a frame of this width.
stage::Sprite* addDivider(stage::Node* parent, std::string_view picture, stage::Vec2 at, float frameWidth,
                          const Placing& placing);

// A vertical view that shows the top of its content, with its lower left corner at `at`.
stage::ScrollView* addScrollView(stage::Node* parent, stage::Size view, stage::Size content, stage::Vec2 at, int z);

struct ListShape {
  float middle;        // x
  float upper, lower;  // y of the two lines
  float width;         // of the frame
  float overlap;       // of the view beyond each line
  float contentHeight;
  const char* line;
  bool upperLineFlipped;  // else the lower one is
};
stage::ScrollView* addList(Popup& popup, const ListShape& shape);  // with its lines and its scroll bar
void removeList(stage::Node* frame);                               // also its search bar and its buttons

// "Select All" and the button that acts on the selection; both do `press`.
void addListButtons(Popup& popup, Phrase selectAll, Phrase action, int actionTag, const Press& press);
void showAllSelected(stage::Node* frame, bool all);  // on the toggle, if the frame has one
bool asksForAll(stage::Node* toggle);                // after a tap on it
void enableAction(stage::Node* frame, bool on);      // the button beside it
void disableListButtons(stage::Node* frame);

// A field that takes the keyboard when it is tapped, and gives it back at a tap anywhere else.
stage::TextField* addTextField(stage::Node* parent, stage::Vec2 at, Phrase placeholder, float points, stage::Size box,
                               stage::Align align, int z);

}  // namespace panel
