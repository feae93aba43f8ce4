// The popups of a chest and its balloon levels.
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }

// The first balloon that is not popped, in the order of chestBalloons, gives the current level.
// When all are popped, the current level stays as it was.
void goToFirstOpenLevel() {
  for (const Balloon& balloon : chestBalloons())
    if (!balloon.popped) return game().setcurrentLevel(balloon.level);
}

// The part that the two explaining popups share. It places everything from the frame's edges, so
// the frame must have its final shape before this is called. The button only closes the popup.
void addExplanation(Popup& popup, std::string_view picture, TextId words, TextId caption, const ButtonStyle& button) {
  addBigPicture(popup.frame, picture, popup.fromTop(147, 2));
  HelperAdd::addButton(popup.frame, popup.fromTop(300), localisedText(caption), button,
                       runs(&PopUpManager::closeCallback));
  addCaptionUnderPicture(popup, words, 0.31f);
  addStarPattern(popup.frame);
}

}  // namespace

void balloonPopStart(Popup& popup) {
  // This changes the game's current level as soon as the popup is built, not when the button is
  // pressed, so LEVEL_START opens with the level already chosen.
  goToFirstOpenLevel();
  Node* frame = popup.frame;
  popup.centreFrame(-30);
  addBalloonBunch(popup, 40);
  Node* plate = addTitlePlate(frame, popup.fromTop(50), text::balloonPop);
  HelperAdd::addSpineVippa(plate, plate->size.at(0.5f, 0.42f));
  popups().addPanelWithBalloonsTitleDescription(popup.fromTop(222), frame, 0, "", localisedText(text::popAllBalloons));
  HelperAdd::addButton(frame, popup.fromTop(290), localisedText(text::balloonContinue), {.tag = 1},
                       [](Item* button) { popups().ShowPopUpCallback(button, LEVEL_START); });
  popups().addTextWithIcon(frame, frame->size.at(0.5f, 0.13f), colour::cocoa,
                           localisedText(text::completeWithoutLosing), font::body, 11, 0.6f * view::size().w);
  addStarPattern(frame);
}

// The map has granted the prize already, and has made the level that holds it the current one.
void balloonPopRewards(Popup& popup) {
  // The holder is read before the next line replaces the current level with its parent. The
  // rewards below are looked up by the holder; asking for the current level there would give those
  // of the parent.
  const int holder = game().getCurrentLevel();
  game().setcurrentLevel(game().findParentdependLevel(holder));
  popup.centreFrame(-10);
  addBalloonBunch(popup, 45);
  addTitlePlate(popup.frame, popup.fromTop(50), text::balloonPop);
  popups().addChestRewards(popup.frame, popup.fromTop(308), game().getLevelRewards(holder), holder);
  HelperAdd::addButton(popup.frame, popup.fromTop(340), localisedText(text::claimDailyGift), {.tag = 2},
                       runs(&PopUpManager::closeCallback));
  addStarPattern(popup.frame);
}

void balloonPopInfo(Popup& popup) {
  // With a height of 351, the button that addExplanation puts 300 under the top lies 51 above the
  // bottom.
  shapeForBalloons(popup, {320, 351});
  Node* plate = addTitlePlate(popup.frame, popup.fromTop(50), text::balloonPop);
  HelperAdd::addVippa(plate, plate->size.at(0.5f, 1));
  addExplanation(popup, "tutorial_balloon_big_pic.png", text::completeBalloonLevels, text::boosterOk, {.tag = 1});
}

void balloonPopWelcome(Popup& popup) {
  shapeForBalloons(popup, {320, 351});
  addBalloonTitle(popup, text::welcomeToBalloonPop);
  addExplanation(popup, "vippi_chests_big_pic.png", text::beatAllLevels, text::balloonContinue,
                 {.frame = "longGreen.png", .scale = 1.2f, .tag = 1});
}

}  // namespace catalogue
