// The pieces that popups are composed of. Texts and pictures lie at z 10 of their parent unless a comment says
// otherwise.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "app/kit/kit.h"
#include "popups/popup.h"

namespace panel {

// A text by its name, or as it is.
struct Phrase : std::string {
  Phrase(TextId id) : std::string(localisedText(id)) {}
  Phrase(std::string text) : std::string(std::move(text)) {}
  Phrase(const char* text) : std::string(text) {}
};

// The three styles of text. `fit` is the width, or the width and height, that a longer text is shrunk to. On the
// cream frame white needs a title's size and outline, so everything smaller is cocoa.
stage::Label* addTitle(stage::Node* parent, stage::Vec2 at, Phrase words, float size, stage::Size fit = {},
                       float outline = 2);
stage::Label* addSmallTitle(stage::Node* parent, stage::Vec2 at, Phrase words, float size, stage::Size fit = {});
stage::Label* addBody(stage::Node* parent, stage::Vec2 at, Phrase words, float size, stage::Size fit = {});

// From the middle of the frame's upper edge, for a panel that is given the frame and not its popup.
inline stage::Vec2 fromTop(const stage::Node* frame, float down, float right = 0) {
  return frame->size.at(0.5f, 1) + stage::Vec2{right, -down};
}

stage::Node* makeShield(int opacity);  // black, as large as the window, and no touch gets through
void emptyFrame(stage::Node* frame);   // all but the close button
void enlarge(Popup& popup);            // a note grows to 290 x 385 and stays on the screen
void addStarPattern(stage::Node* frame, float opacity = 180);
stage::Node* addTitlePlate(stage::Node* frame, stage::Vec2 at, Phrase title);  // z 2
// The board with a ribbon on its upper edge, both at z 9.
stage::Node* addGoalBoard(stage::Node* frame, stage::Vec2 at, Phrase title, float titleSize);
stage::Node* addPocket(stage::Node* parent, stage::Size size, stage::Vec2 at, const Placing& placing = {});
void sinkIntoSight(stage::Node* crest);        // what looks out from behind a frame stays under the top of the screen
stage::Node* addSpinner(stage::Node* parent);  // in its middle
// The clock before a time that runs out, with a turning hand.
stage::Node* addClock(stage::Node* parent, stage::Vec2 at, const Placing& placing, float handScale,
                      std::string_view glass);
struct RemarkStyle {
  const char* picture = "tutbox.png";
  stage::Size size{142.5f, 45}, room{126, 38};  // of the box, and of the words in it
  int z = 100;
  const char* name = "dialogBack";
};
// It fades in, stays two seconds and goes, and takes the place of the parent's last one of that name.
stage::Node* addRemark(stage::Node* parent, stage::Vec2 at, Phrase words, const RemarkStyle& style = {});

// Stars that twinkle on a picture.
void addSparkles(stage::Node* picture, std::initializer_list<stage::Vec2> places);
void addSparkles(stage::Node* picture);                                     // the five on the picture of an offer
void scatterSparkles(stage::Node* picture, int count, stage::Size spread);  // at random around its middle

// For ever: narrower and taller by `amount` in `seconds`, then wider and flatter in `secondsBack`.
stage::Action wobbling(float scale, float amount, float seconds, float secondsBack);

// Items
stage::Sprite* addItemIcon(stage::Node* parent, int itemType, stage::Vec2 at, int z);
stage::Node* addPrizePocket(stage::Node* parent, stage::Vec2 at, int itemType, int count);  // 50 x 50, with "x3"
void holdUp(stage::Node* mascot, stage::Node* badge, float up = 0);  // she holds it, scaled to her width
// The thing on offer, pulsing on a disc with rays; without a scale it is fitted to the disc. Returns the label "x3".
stage::Label* addShowcase(stage::Node* frame, stage::Vec2 at, stage::Node* thing, int count, float scale = 0);

// Friends. Names and file names come from outside and may be anything.
struct Photo {
  float heightShare = 0.835f;  // of the holder
  stage::Vec2 offset = {0, 1};
  bool spinner = false;  // on the placeholder
};
// Behind the holder's own picture. A file that is not there yet is looked for every second, behind a placeholder.
void addFriendPhoto(stage::Node* holder, const std::string& file, Photo photo = {});
void addPhoto(stage::Node* holder, stage::Sprite* picture, Photo photo = {});
std::string firstName(std::string_view name);

// The popups of the balloon levels.
struct Balloon {
  size_t place;  // among the chest's levels
  int level;
  bool popped;
};
std::vector<Balloon> chestBalloons();  // of the chest that was chosen last; a level without a stored score has none
void addBalloonBunch(Popup& popup, float down);         // it looks out from behind the frame
void shapeForBalloons(Popup& popup, stage::Size size);  // a little lower on the screen, with the bunch behind it
void addBalloonTitle(Popup& popup, Phrase title);
void addBigPicture(stage::Node* frame, std::string_view picture, stage::Vec2 at);  // z 9
void addCaptionUnderPicture(Popup& popup, Phrase words, float heightShare);

}  // namespace panel
