// The popups between a running level and its loss: more moves for gems, and the questions before giving up.
#include <algorithm>
#include <cmath>

#include "economy/inventory.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "platform/analytics.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "state/configurations.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }

// The icons stand in the order of the level's goals, the board counts them by their codes.
void showMissingCounts(Node* icons) {
  // Without a running board this map is empty, and the labels keep the text they were made with.
  const std::map<std::string, int> missing = above::objectiveCounts();
  int number = 0;
  for (const LevelGoal& goal : game().levelMeta->goals) {
    // The labels are numbered from 1. The number goes up before anything can be skipped, so a goal
    // without a label or a count doesn't shift the ones after it.
    auto* label = icons->child<Label>("labelObj" + std::to_string(++number));
    const auto count = missing.find(goal.code);
    if (!label || count == missing.end()) continue;
    // The board's count may fall below zero. A count of -2 is shown as 0 and gets the tick.
    label->setText(std::to_string(std::max(count->second, 0)));
    if (count->second < 1) addSprite(icons, "pinkTick.png", label->position + Vec2{11, 18}, {.z = 10003});
  }
}

void addMissingGoals(Node* frame, Vec2 at) {
  Node* box = addNineSlice(frame, "box1.png", {220, 65}, at, {.z = 10});
  Node* icons = box->add(HelperAdd::addIconsObjective({.showGhostCounts = true}));
  icons->position = {-49, -5};
  showMissingCounts(icons);
}

// Running out of moves shows one large icon. Any other cause shows two smaller ones, the moves and
// the picture for that cause, to tell that both are in the offer.
void addWhatIsSold(Node* cell, int cause) {
  auto addIcon = [=](int ofCause, float x, float size) {
    auto* icon = addSprite(cell, SharedGameData::spritePowerUpCauseAboutToLose(ofCause), {x, 30}, {.z = 11});
    fitInside(icon, {size, size}, {10, 10});
  };
  if (cause == LOSE_CAUSE_MOVES) return addIcon(LOSE_CAUSE_MOVES, 33, 50);
  addIcon(LOSE_CAUSE_MOVES, 44, 37);
  addIcon(cause, 19, 37);
}

void addFreeHammer(Node* cell) {
  auto* hammer = addItemIcon(cell, ITEM_MINEBUG, {198, 30}, 11);
  fitInside(hammer, {45, 45}, {10, 10});
  HelperAdd::addTextTitles(hammer, hammer->size.at(0.25f, 0.1f), "+1",
                           {.size = 34, .outline = 2, .outlineColour = colour::berry, .z = 1});
}

// `before` is a divisor and must not be zero. The caller gets here only when the new price is
// lower, so with prices that aren't negative `before` is at least 1.
void markAsSale(Node* cell, Node* button, int before, int now) {
  // The float factor comes first, so the division keeps its fraction until the rounding: from 12
  // to 9 gives 25, and from 9 to 6 gives 33.
  const std::string percent = std::to_string(std::lround(100.f * (before - now) / before));
  auto* badge = addSprite(cell, "special_offer.png", {-10, 30}, {.z = 15, .scale = 0.8f});
  // The translated text is written for 20 percent, and the real figure takes the place of that
  // number.
  addTitle(badge, badge->size.at(0.5f, 0.55f), filledIn(localisedText(text::twentyPercentOff), "20", percent), 14,
           {60, 0}, 1)
      ->rotation = -10;
  auto* formerPrice = HelperAdd::addTextTitles(button, button->size.at(0.97f, 0.3f), std::to_string(before),
                                               {.size = 11, .outline = 1, .outlineColour = {90, 90, 90}, .z = 15});
  addCentred(formerPrice, "redline.png");
}

// Both offers ask the same price, that of ITEM_CONTINUE_MOVES, though one adds the hammer. They
// also share a callback, so the tag is what tells it which of them was pressed.
void addContinueOffer(Node* frame, Vec2 at, ContinueButton tag, int cause) {
  const int price = BoosterManager::getSingleton()->priceOfBooster(ITEM_CONTINUE_MOVES);
  const int firstPrice = Configurations::getSingleton()->intValue(CONF_CONTINUE_PRICE);
  Node* cell = addPocket(frame, {220, 60}, at);
  addWhatIsSold(cell, cause);
  if (tag == CONTINUE_WITH_HAMMER) addFreeHammer(cell);
  Item* button = HelperAdd::addButtonWithPrice(
      cell, cell->centre(), localisedText(text::continuePlayOn), std::to_string(price),
      {.scale = 0.9f, .tag = tag, .outlineColour = colour::green}, runs(&PopUpManager::useGemsAboutToLoseCallback));
  // The configured price is the measure for a sale. A price equal to it or above it gets no badge.
  if (price < firstPrice) markAsSale(cell, button, firstPrice, price);
}

// Causes without advice of their own fall back to the one about more moves.
TextId adviceFor(int cause) {
  if (cause == LOSE_CAUSE_MAGNET) return text::disableMagnetAndPlay;
  return cause == LOSE_CAUSE_BOMB ? text::extendBombAndPlay : text::addMovesAndPlay;
}

// `lineShare` is how much of the screen's width the warning may take.
void warnOfLosingBalloons(Popup& popup, float width, TextId title, float lineShare) {
  shapeForBalloons(popup, {width, 351});
  addBalloonTitle(popup, title);
  addBigPicture(popup.frame, "are_you_sure_big_pic.png", popup.fromBottom(204, -4));
  popups().addTextWithIcon(popup.frame, popup.frame->size.at(0.5f, 0.31f), {252, 0, 59},
                           localisedText(text::loseEventProgress), font::body, 12, lineShare * view::size().w);
}

// With unlimited lives nothing is lost, so the broken heart with its -1 is left out and the mascot
// takes another pose.
void warnOfLosingLife(Popup& popup) {
  addTitle(popup.frame, popup.fromBottom(284), text::aboutToGiveUp, 16, {190, 0})->setZ(1);
  const bool costsLife = !ShopManager::getSingleton()->isLivesUnlimited();
  Node* mascot = HelperAdd::addVippa(popup.frame, popup.fromBottom(164),
                                     {.sad = true, .fullBody = true, .handsOnBody = costsLife});
  if (!costsLife) return;
  auto* heart = addCentred(mascot, "brokeheart.png", {.z = 10});
  HelperAdd::addText(heart, heart->centre(), "-1", {.outline = 1, .outlineColour = colour::black, .z = 10});
}

}  // namespace

void aboutToLose(Popup& popup) {
  Node* frame = popup.frame;
  AnalyticsManagerV2::getSingleton()->storePlacement = "buy Play On";
  BoosterManager::getSingleton()->purchaseOrigin = ITEM_NONE;
  // This is a reference into the level's data, so the default is stored there as well and not just
  // used here. A level without a noted cause counts as out of moves for the advice, the offers and
  // the video below.
  int& cause = game().levelMeta->loseCause;
  if (cause == LOSE_CAUSE_NONE) cause = LOSE_CAUSE_MOVES;

  HelperAdd::addSpineVippa(frame, popup.fromTop(31));
  HelperAdd::addTextTitles(frame, popup.fromTop(35), localisedText(text::youAreClose),
                           {.colour = colour::cocoa, .z = 10, .shrinkTo = {190, 0}});
  addMissingGoals(frame, popup.fromTop(100));
  fitInside(addBody(frame, popup.fromTop(150), adviceFor(cause), 13), {225, 25}, {10, 10});
  addContinueOffer(frame, popup.fromTop(192), CONTINUE_PLAIN, cause);
  // A player who hasn't learnt ITEM_MINEBUG yet sees the plain offer alone.
  if (BoosterManager::isLearnt(ITEM_MINEBUG)) addContinueOffer(frame, popup.fromTop(260), CONTINUE_WITH_HAMMER, cause);
  popup.onClose(runs(&PopUpManager::close_AboutToLose_Callback));
  popups().addGemsButton(true);

  auto* videos = VideoManager::getSingleton();
  // The video is offered only for a loss by moves. The cause must have its default by now, or a
  // level without a noted cause would miss this button.
  if (videos->canShowRewardedVideo(REWARDED_MOVES) && cause == LOSE_CAUSE_MOVES &&
      videos->isAllowRewardVideo(game().getCurrentLevel()))
    HelperAdd::addButtonVideo(frame, popup.fromTop(303, 98), REWARDED_MOVES,
                              {.scale = 0.75f, .tag = 3, .keepChecking = true});
}

void exitLevel(Popup& popup) {
  const Press press = runs(&PopUpManager::buttonExitPopUp);
  // Both buttons get their places for the ordinary popup here. On a balloon level they are placed
  // again below, once the frame has its new shape, because positions counted from the bottom
  // depend on that shape.
  Item* playOn = HelperAdd::addButton(popup.frame, popup.fromBottom(94), localisedText(text::playOn),
                                      {.scale = 0.85f, .tag = EXIT_PLAY_ON}, press);
  Item* quit = HelperAdd::addButton(popup.frame, popup.fromBottom(49), localisedText(text::quit),
                                    {.frame = "blue_button.png", .scale = 0.7f, .tag = EXIT_QUIT}, press);
  if (game().isOnBalloonLevel()) {
    warnOfLosingBalloons(popup, 0.85f * view::size().w, text::aboutToGiveUp, 0.5f);
    playOn->scale = 0.91f;
    quit->scale = 0.9f;
    // The widths are read after the scales are set, so they are those seen on the screen.
    const float playOnWidth = playOn->box().size.w, quitWidth = quit->box().size.w;
    // The left edge of the first button lies at `shift` from the middle, and the right edge of the
    // second one 10 to the left of that. With widths of 120 and 90 the shift is 30: the first
    // spans 30 to 150, the second -70 to 20. The cast drops a fraction, but both use the same
    // shift, so the gap stays 10.
    const int shift = playOnWidth - quitWidth;
    playOn->position = popup.fromBottom(51, shift + playOnWidth / 2);
    quit->position = popup.fromBottom(51, shift - quitWidth / 2 - 10);
  } else {
    warnOfLosingLife(popup);
  }
  addStarPattern(popup.frame);
}

void eventQuitConfirm(Popup& popup) {
  warnOfLosingBalloons(popup, 320, text::areYouSure, 0.7f);
  HelperAdd::addButton(popup.frame, popup.fromBottom(51), localisedText(text::keepPlaying),
                       {.frame = "longGreen.png", .scale = 1.2f, .tag = 1}, runs(&PopUpManager::closeCallback));
  addStarPattern(popup.frame);
  // The close button runs the same callback as in aboutToLose, while the green button just closes
  // this popup.
  popup.onClose(runs(&PopUpManager::close_AboutToLose_Callback));
  // The popup can be left in two ways, so the flag and the gems button are restored here and not
  // in either button's callback.
  popup.whenGone = [] {
    popups().quitConfirmShown = false;
    popups().showGemsButton(true);
  };
}

}  // namespace catalogue
