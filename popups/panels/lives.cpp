// What the lives popup shows: how many are left, and the three ways to more.
#include "economy/lives.h"

#include <algorithm>
#include <cstdio>

#include "app/texts/punctuation.h"
#include "core/words.h"
#include "economy/inventory.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "state/configurations.h"

using namespace stage;
using namespace panel;

namespace {

// Added to firstCellTag to tag the cells, so they become 100, 103 and 104. addCell() also picks
// the offer by it.
enum CellKind { friendsCell = 0, refillCell = 3, unlimitedCell = 4 };
// buttonGetLives() decides by these tags what a tap does.
enum ButtonTag { askTag = 1, refillTag = 2, unlimitedTag = 4 };
constexpr int firstCellTag = 100, coolDownTag = 1990, coolDownLabelTag = 10, titleRefreshTag = 1;

ShopManager& shop() { return *ShopManager::getSingleton(); }

// The status is updated first, so that lives regained since the last look count. Holding more
// lives than the full number gives 0, not a negative count.
int missingLives() {
  auto* lives = LivesCounter::getSingleton();
  lives->updateStatus();
  return std::max(lives->getFullLives() - lives->getRemainingLives(), 0);
}

// side is -1 for left and 1 for right of the mascot; it mirrors both the distance and the tilt.
void addHeart(Node* frame, const char* picture, Vec2 mascot, float side) {
  addSprite(frame, picture, mascot + Vec2{75 * side, 0}, {.z = 10, .scale = 1.1f, .rotation = 15 * side});
}

void showFullLives(Node* frame, Vec2 at) {
  HelperAdd::addVippa(frame, at, {.fullBody = true});
  addHeart(frame, "cheart.png", at, -1);
  addHeart(frame, "cheart.png", at, 1);
}

void showMissingLives(Node* frame, Vec2 at, bool noneLeft) {
  HelperAdd::addVippa(frame, at, {.sad = noneLeft, .fullBody = true});
  addHeart(frame, "brokeheart.png", at, -1);
  // The button is tried only if a video can be shown. If either step fails, the right-hand heart
  // fills the place instead.
  const bool video = VideoManager::getSingleton()->canShowRewardedVideo(REWARDED_LIVES) &&
                     HelperAdd::addButtonVideo(frame, at + Vec2{90, 10}, REWARDED_LIVES,
                                               {.scale = 0.8f, .tag = 11, .keepChecking = true});
  if (!video) addHeart(frame, "brokeheart.png", at, 1);
}

void placeAtRightEnd(Item* button, Node* cell) {
  // Needs the button's final size and scale. A button 100 wide at scale 0.9 in a cell of 250 is
  // centred at x 196, so its right edge is at 241 and a small margin remains.
  button->position = {cell->size.w - 0.6f * button->size.w * button->scale.x, 0.47f * cell->size.h};
}

Item* addPriceButton(Node* cell, int itemType, int tag) {
  Item* button = HelperAdd::addButtonWithPrice(
      cell, {}, localisedText(text::offerGetNow),
      std::to_string(BoosterManager::getSingleton()->priceOfBooster(itemType)),
      {.frame = "longGreen.png", .scale = 0.9f, .tag = tag, .outlineColour = colour::green},
      runs(&PopUpManager::buttonGetLives));
  placeAtRightEnd(button, cell);
  return button;
}

void offerRefill(Node* cell, Node* heart) {
  const int missing = missingLives();
  HelperAdd::addText(heart, heart->size.at(0.5f, 0.55f) - Vec2{2, 0}, "+" + std::to_string(missing),
                     {.size = 15, .outline = 1, .outlineColour = colour::black, .z = 1})
      ->opacity = 220;
  // The lives are counted again here, so they may be full by now. The button then gets askTag, and
  // a tap leads to asking friends instead of a purchase.
  addPriceButton(cell, ITEM_LIVES, missing > 0 ? refillTag : askTag);
}

std::string unlimitedTimeLeft() {
  return shop().convertSecondsToDate(shop().getUnlimitedLivesSecondsLeft()) + localisedText(text::timeLeft);
}

// Takes its size and scale from the button and hangs on the frame, not in the cell:
// offerUnlimited() hides the cell, which would hide a clock inside it too.
Node* addGoldenClock(Node* frame, Vec2 at, Node* button) {
  Node* pocket = addNineSlice(frame, "goldenClock/clock_poc.png", button->box().size, at,
                              {.z = 9999, .name = "popUpUnlPocket", .scale = button->scale, .passOpacity = true});
  auto* face = addSprite(pocket, "goldenClock/clock_base.png", pocket->size.at(0, 0.5f), {.scale = 0.72f});
  // The anchor near the lower end makes the hand turn about its foot rather than its middle.
  addCentred(face, "goldenClock/clock_arrow.png", {.anchor = {0.5f, 0.1f}})->run(forever(rotateBy(20, 1).bounceOut()));
  addCentred(face, "goldenClock/clock_shine.png");
  return pocket;
}

// While unlimited lives last, a clock stands in place of the offer.
void offerUnlimited(Node* cell) {
  Item* button = addPriceButton(cell, ITEM_UNLIMITED_LIVES, unlimitedTag);
  Node* pocket = addGoldenClock(cell->parent(), cell->position, button);
  auto refresh = [=] { popups().addUnlRankBtnLbl(cell, static_cast<Menu*>(button->parent()), pocket); };
  // Called once directly, because the repeated action waits a second before its first call and the
  // wrong one of button and clock would show until then.
  refresh();
  cell->run(forever(delay(1), refresh));
  if (!shop().isLivesUnlimited()) return;
  cell->visible = button->visible = false;
  button->setEnabled(false);
}

void offerFriends(Node* cell) {
  Item* ask =
      HelperAdd::addButtonPermission(cell, {}, localisedText(text::livesAskNow),
                                     {.frame = "fbmainbutton.png",
                                      .scale = 0.9f,
                                      .tag = askTag,
                                      .needs = {.network = true, .socialSession = true, .friendsPermission = true},
                                      .socialIcon = true},
                                     runs(&PopUpManager::buttonGetLives));
  placeAtRightEnd(ask, cell);
  // Checks first and waits afterwards, so the cool-down does not show a second late.
  ask->run(forever([=] { popups().updateCoolDownButtons(ask); }, delay(1)));
}

// The item type is set before the purchase starts. The popup gives way to the confirmation only if
// buyWithGems() returns true.
void buyRefill(Node* button) {
  BoosterManager::getSingleton()->currentItemType = ITEM_LIVES;
  if (buyWithGems(ITEM_LIVES, "full_lives", [] { LivesCounter::getSingleton()->replenishAllLives(); }))
    popups().removeCurrentAndPopCallback(button, PURCHASE_LIVES_DONE);
}

}  // namespace

// Rebuilds the whole frame, and can be called again on the same one: emptyFrame() clears all but
// the close menu. The heading carries a timer that calls this method when the number of missing
// lives differs from the one shown, which replaces the heading and its timer as well.
void PopUpManager::addLivesOffers(Node* frame) {
  emptyFrame(frame);
  auto addOffer = [&](CellKind kind, float down, Phrase caption, const char* picture, float scale) {
    addCell(frame, fromTop(frame, down), caption, {0.5f, 0.5f}, scale, picture, 50, 0.85f * frame->size.w, kind);
  };

  const int missing = missingLives();
  const bool full = missing == 0;
  const bool noneLeft = LivesCounter::getSingleton()->getRemainingLives() == 0;
  // With 5 as the full number, 5 lives give haveFullLives, 0 give outOfLives and 3 give
  // getFullLives.
  const TextId title = full ? text::haveFullLives : noneLeft ? text::outOfLives : text::getFullLives;
  Node* heading = addTitle(frame, fromTop(frame, 40), title, 20, {180, 60});
  heading->name = "nameThisLabelTitle";
  heading->run(forever(delay(1), [=, this] {
    if (missingLives() != missing) addLivesOffers(frame);
  }));
  // This action runs on the frame and so survives emptyFrame(). Without the stop, each rebuild
  // during unlimited lives would add another one.
  frame->stop(titleRefreshTag);
  // The first call comes before the first delay, so the title set above gives way to the unlimited
  // one.
  if (shop().isLivesUnlimited())
    frame->run(forever([this, frame] { updateLabello(frame); }, delay(1)), titleRefreshTag);

  if (full) {
    showFullLives(frame, fromTop(frame, 185));
  } else {
    showMissingLives(frame, fromTop(frame, 155), noneLeft);
    // With full lives there is no refill cell, and the other two move up by 10.
    addOffer(refillCell, 230, text::refillAllLives, "bigHeart.png", 0.85f);
  }
  const std::string duration = shop().convertSecondsToDate(
      toLong(Configurations::getSingleton()->getValueFromJSON(CONF_UNLIMITED_LIVES_SECONDS)));
  addOffer(unlimitedCell, full ? 270 : 280, exclaimed(localisedText(text::unlimitedLivesFor) + duration),
           "heartlimitless.png", 0.85f);
  addOffer(friendsCell, full ? 320 : 330, text::livesFromFriends, "live_from_friends.png", 0.75f);
  addStarPattern(frame);
}

void PopUpManager::addCell(Node* parent, Vec2 position, std::string caption, Vec2 anchor, float pictureScale,
                           Text pictureFrame, float height, float width, int kind) {
  // The cell is in its parent before any offer is added; offerUnlimited() reads its parent and
  // position to place the clock.
  Node* cell = addPocket(parent, {width, height}, position, {.z = 9999, .tag = firstCellTag + kind, .anchor = anchor});
  auto* picture = addSprite(cell, pictureFrame, {kind == friendsCell ? 0 : 10, height / 2},
                            {.z = 10, .anchor = {0, 0.5f}, .scale = pictureScale});
  addSparkles(picture);

  // The text starts as a single line, and scaleTextToFit() then fits it into 80 by 40 beside the
  // picture.
  std::ranges::replace(caption, '\n', ' ');
  auto* label = HelperAdd::addTextTitles(
      cell, {picture->box().size.w + (kind == friendsCell ? -3 : 12), height / 2}, caption,
      {.size = 11, .colour = colour::cocoa, .z = 10, .anchor = {0, 0.5f}, .align = Align::left});
  label->setLineHeight(label->lineHeight() * 0.85f);
  HelperAdd::scaleTextToFit(label, 80, 40);

  if (kind == refillCell) offerRefill(cell, picture);
  if (kind == unlimitedCell) offerUnlimited(cell);
  if (kind == friendsCell) offerFriends(cell);
}

// Lives may have come back while the popup was open: then there is nothing to sell.
void PopUpManager::buttonGetLives(Node* sender) {
  if (sender->tag == refillTag && missingLives() > 0) return buyRefill(sender);
  // A refill button reaches this point only when no life is missing any more; it then acts like
  // the ask button.
  if (sender->tag == refillTag || sender->tag == askTag) return ShowPopUpCallback(sender, REQUEST_LIVES);
  if (sender->tag != unlimitedTag || shop().isLivesUnlimited()) return;
  BoosterManager::getSingleton()->currentItemType = ITEM_UNLIMITED_LIVES;
  unlimitedLives();
}

void PopUpManager::unlimitedLives() {
  // The unlocking is handed over as a callback, and the confirmation opens only when the purchase
  // reports success.
  if (buyWithGems(ITEM_UNLIMITED_LIVES, "unlimited_lives", [] { shop().unlockUnlimitedLives(); }))
    ShowPopUp(PURCHASE_POWERUP_DONE);
}

void PopUpManager::openGetLives(Node* sender) {
  // Read before clearPopUps(), so that the new popup opens on the same parent whatever the
  // clearing does to the manager.
  Node* home = parent();
  clearPopUps(sender);
  ShowPopUp(GET_LIVES, home);
}

// Expects the chain button, menu, cell, frame. The menu shows when no cool-down is left; otherwise
// a time box takes its place. The box hangs on the frame, since a child of the hidden menu would
// be hidden too.
void PopUpManager::updateCoolDownButtons(Node* ask) {
  Node* menu = ask->parent();
  Node* cell = menu->parent();
  Node* frame = cell->parent();
  const int seconds = LivesCounter::getSingleton()->getCoolDownTimeRemain();
  menu->visible = seconds == 0;
  if (seconds == 0) {
    frame->remove(coolDownTag);
    return;
  }
  Node* box = frame->child(coolDownTag);
  if (!box) {
    // Created at the first tick of a cool-down and reused afterwards. The cell's lower left corner
    // plus the button's position turns the place into the frame's coordinates.
    box = addSprite(frame, "timebox.png", cell->box().at + ask->position, {.z = 10000, .tag = coolDownTag});
    HelperAdd::addText(box, box->centre(), "", {.size = 12, .colour = colour::darkBrown, .tag = coolDownLabelTag});
  }
  char time[32];
  // Minutes are not split into hours: 125 seconds read 2:05 and 3725 read 62:05.
  std::snprintf(time, sizeof time, "%d:%02d", seconds / 60, seconds % 60);
  box->child<Label>(coolDownLabelTag)->setText(time);
}

// Called once a second by addLivesOffers() while the popup shows unlimited lives. Either label may
// be absent from the frame and is then skipped. The title is fitted again after each change, as
// the two texts differ in length.
void PopUpManager::updateLabello(Node* frame, Text, Text) {
  const long long seconds = shop().getUnlimitedLivesSecondsLeft();
  const bool unlimited = seconds >= 1;
  if (!unlimited) shop().checkForCheating();
  if (auto* line = frame->child<Label>("nameThisLabel"))
    line->setText(unlimited ? exclaimed(localisedText(text::forTime) + shop().convertSecondsToDate(seconds)) : "");
  if (auto* title = frame->child<Label>("nameThisLabelTitle")) {
    title->setText(localisedText(unlimited ? text::haveUnlimitedLives : text::haveFullLives));
    HelperAdd::scaleTextToFit(title, 180, 60);
  }
}

// Shows either the menu with the offer or the pocket with the time left, and is called again each
// second by offerUnlimited(). It does nothing if either is null.
void PopUpManager::addUnlRankBtnLbl(Node*, Menu* menu, Node* pocket) {
  if (!menu || !pocket) return;
  const bool unlimited = shop().isLivesUnlimited();
  menu->visible = menu->enabled = !unlimited;
  pocket->visible = unlimited;
  if (!unlimited) {
    // The timer label doubles as a mark that unlimited lives were on. Removing it succeeds once,
    // so the check runs at the change and not at each later tick.
    if (pocket->remove("timerUnl")) shop().checkForCheating();
    return;
  }
  auto* timer = pocket->child<Label>("timerUnl");
  if (!timer) {
    timer = HelperAdd::addText(pocket, pocket->size.at(0.55f, 0.5f), "",
                               {.size = 11, .colour = colour::darkBrown, .z = 10, .name = "timerUnl"});
  }
  timer->setText(unlimitedTimeLeft());
  // Repeated after each new text, because its width changes with the time.
  shrinkToWidth(timer, 70);
}
