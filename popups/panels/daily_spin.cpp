// The wheel of prizes: one spin a day is free, more cost gems. It is built anew for every spin.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "core/words.h"
#include "economy/inventory.h"
#include "economy/timed_items.h"
#include "engine/api.h"
#include "popups/above.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "stage/input.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

struct Prize {
  int item, amount;
  bool isMoves() const { return item == ITEM_CONTINUE_MOVES || bringsSpecialPieces(); }
  // The test needs the ids from ITEM_PLUS3_STRIPE to ITEM_PLUS3_COLORBOMB to follow each other.
  // `claimMoves` counts on the same order when it uses the difference as an index.
  bool bringsSpecialPieces() const { return item >= ITEM_PLUS3_STRIPE && item <= ITEM_PLUS3_COLORBOMB; }
  bool isWritten() const { return item == ITEM_NO_PRIZE || item == ITEM_SPIN_AGAIN; }  // its icon is a text
};
constexpr int segments = 8;
using Prizes = std::array<Prize, segments>;

BoosterManager& inventory() { return *BoosterManager::getSingleton(); }
ShopManager& shop() { return *ShopManager::getSingleton(); }

// "0_0$32_1$...": anything but eight pairs counts for nothing.
Prizes readPrizes() {
  // Turning each "$" into "_" leaves one flat list: "0_0$32_1" gives 0, 0, 32, 1, so segment 0 is
  // {0, 0} and segment 1 is {32, 1}. If the remote table hasn't 16 numbers, the built-in one is
  // used; that one is not counted again, so it must hold all 16.
  auto& remote = *Configurations::getSingleton();
  const auto split = [](std::string table) { return splitWords(filledIn(std::move(table), "$", "_"), "_"); };
  auto numbers = split(remote.getValueFromJSON(CONF_SPIN_ITEMS));
  if (numbers.size() != 2 * segments) numbers = split(remote.builtInValue(CONF_SPIN_ITEMS));
  Prizes prizes;
  for (int i = 0; i < segments; ++i) prizes[i] = {toInt(numbers[2 * i]), toInt(numbers[2 * i + 1])};
  return prizes;
}

// Where no level can go on, boosters take the place of the moves.
Prize givenHere(Prize prize) {
  // Moves stay moves only while a level is running that is neither won nor showing the LOSE popup.
  // Otherwise the item is swapped and its amount kept. Prizes that are not in the table pass
  // unchanged.
  constexpr std::pair<int, int> substitutes[] = {{ITEM_CONTINUE_MOVES, ITEM_MINEBUG},
                                                 {ITEM_PLUS3_STRIPE, ITEM_STRIPE},
                                                 {ITEM_PLUS3_BOMB, ITEM_BOMB},
                                                 {ITEM_PLUS3_COLORBOMB, ITEM_COLORBOMB}};
  if (SharedGameData::getSingleton()->runningGameScene && !above::isLevelWon() && !Popup::find(LOSE)) return prize;
  const auto* found = std::ranges::find(substitutes, prize.item, &std::pair<int, int>::first);
  if (found != std::end(substitutes)) prize.item = found->second;
  return prize;
}

void addHeading(Node* frame) {
  auto* ribbon =
      addNineSlice(frame, "box9.png", {195.5f, frameSize("box9.png").h}, fromTop(frame, 60), {.z = 2, .scale = 0.9f});
  HelperAdd::addTextTitles(ribbon, ribbon->centre(), localisedText(text::dailySpin),
                           {.size = 20, .colour = colour::cocoa, .z = 1, .shrinkTo = {165, 0}});
  HelperAdd::addVippa(ribbon, ribbon->size.at(0.5f, 1));
}

// In whole hours, as the countdown rounds them. The text has no form for a single one.
void addPeriod(Node* frame) {
  // Rounded up: 3601 seconds count as 2 hours, 86400 as exactly 24. The number then replaces the
  // "24" inside the localised text, so every translation has to contain it.
  const long long hours = (shop().getFreeSpinWait() + 3599) / 3600;
  if (hours < 2) return;
  const std::string period = filledIn(localisedText(text::oneFreeSpin), "24", std::to_string(hours));
  addBody(frame, fromTop(frame, 100), period, 12)->setZ(1);
}

void addCountdown(Node* frame) {
  addBody(frame, fromTop(frame, 88), text::nextFreeSpin, 10)->setZ(1);
  addClock(frame, fromTop(frame, 105, -34), {.z = 13, .scale = 0.45f}, 0.95f, "giallada.png");
  auto* bar =
      addSprite(frame, "timebar-portal.png", fromTop(frame, 108, 9), {.z = 12, .scale = 0.8f, .passOpacity = true});
  auto* time = HelperAdd::addText(bar, bar->centre(), shop().convertSecondsToDate(shop().getFreeSpinSecondsLeft()),
                                  {.size = 10, .colour = colour::darkBrown, .z = 1});
  // Each second the time left is read anew instead of counted down, so a late tick does no harm.
  // At zero the clock stops itself before the wheel is rebuilt. While a prize waits under the name
  // "unclaimed" the rebuild is left out, as it would take the claim button away; `claim` rebuilds
  // later.
  time->run(forever(delay(1), [=] {
    const long long seconds = shop().getFreeSpinSecondsLeft();
    time->setText(shop().convertSecondsToDate(seconds));
    if (seconds > 0) return;
    time->stop();
    if (!frame->child("unclaimed")) popups().addDailySpin(frame);
  }));
}

// Segment 0 starts at the top; the others follow clockwise.
Node* addWheel(Node* frame, const Prizes& prizes) {
  // One picture of a half makes the whole plate, mirrored at the middle.
  addSprite(frame, "daily_spin/platewheel.png", fromTop(frame, 217), {.z = 10, .anchor = {1, 0.5f}});
  addSprite(frame, "daily_spin/platewheel.png", fromTop(frame, 217), {.z = 10, .anchor = {0, 0.5f}, .flipX = true});
  auto* wheel = frame->add(make<Node>(), 11, "wheel");
  wheel->position = fromTop(frame, 214);
  // The icon of segment 0 is put at -20 degrees, and this start turns it by 110 to 90, the top.
  // `spin` counts its turn from here.
  wheel->rotation = -110;
  addSprite(wheel, "daily_spin/colorfulwheel.png", {}, {.anchor = {1, 0.5f}});
  // Flipped both ways, the second half equals the first turned by 180 degrees, so the colours go
  // on in the same order round the wheel.
  addSprite(wheel, "daily_spin/colorfulwheel.png", {}, {.anchor = {0, 0.5f}, .flipX = true, .flipY = true});
  addSprite(frame, "daily_spin/centreofwheel.png", wheel->position, {.z = 12, .scale = 0.9f});

  for (int i = 0; i < segments; ++i) {
    // The icon shows what would really be given now, by the same substitution that `spin` applies
    // to the drawn prize.
    const Prize prize = givenHere(prizes[i]);
    const float angle = (-20 - 45 * i) * radians, radius = prize.isWritten() ? 65 : 60;
    auto* icon = addItemIcon(wheel, prize.item, Vec2{std::cos(angle), std::sin(angle)} * radius, 12);
    // Less the wheel's own 110, segment 0 stands upright at the top and each further icon leans
    // another 45 degrees, pointing outwards.
    icon->rotation = 110 + 45 * i;
    fitInside(icon, {40, 50}, {10, 10});
  }
  return wheel;
}

void addPriceTag(Node* button) {
  auto* gem =
      addSprite(button, "gemIc.png", button->size.at(0.95f, 0.65f) + Vec2{3, 0},
                {.z = 10, .tag = 10, .anchor = {0.55f, 0.48f}, .scale = 0.45f, .rotation = 10, .passOpacity = true});
  auto* price = HelperAdd::addTextTitles(gem, gem->size.at(0.5f, 0.48f),
                                         std::to_string(inventory().priceOfBooster(ITEM_DAILY_SPIN)),
                                         {.size = 32, .outline = 2, .outlineColour = {58, 104, 58}, .z = 1});
  price->setLineHeight(price->lineHeight() * 0.8f);
}

// Any segment is equally likely, but one with special pieces is drawn again, once, among four
// fixed segments. If segment 5 alone holds such pieces, it never comes up, and 0, 2, 3 and 7 each
// have 1/8 + 1/32 = 5/32. The table is tested before any substitution, so the odds are the same
// inside and outside a level.
int drawSegment(const Prizes& prizes) {
  constexpr int secondChoices[] = {0, 2, 3, 7};
  const int segment = lrand48() % segments;
  return prizes[segment].bringsSpecialPieces() ? secondChoices[lrand48() % 4] : segment;
}

// The flag in memory is what `isFree` reads; the store gets the same value, so the two must be
// changed together, through here.
void keepSpinAgain(bool granted) {
  inventory().spinAgainGranted = granted;
  store::set(key::spinAgainGranted, granted);
}

// All but moves is the player's before the wheel turns, whatever happens to the popup.
void grant(Prize prize) {
  // Moves are not given here but in `claimMoves`, since they act on the running level at once.
  if (prize.isMoves() || prize.item == ITEM_NO_PRIZE) return;
  if (prize.item == ITEM_SPIN_AGAIN) return keepSpinAgain(true);
  if (prize.item == ITEM_GEMS) return inventory().addFreeGems(prize.amount, "spin");
  inventory().addRemoveItem(prize.item, prize.amount, "spin");
}

bool isFree() { return !shop().isNotFreeSpin() || inventory().spinAgainGranted; }

// Answers whether the spin may go on, and by then the prize has been handed to `grant`, directly
// or through the purchase. On false nothing turns.
bool payForSpin(Prize prize) {
  if (isFree()) {
    store::Together whole;
    // The order matters twice. `isNotFreeSpin` is asked before `lockFreeSpin` changes the answer,
    // and the extra spin is used up before `grant`, which may set it again when the prize is
    // another ITEM_SPIN_AGAIN.
    if (shop().isNotFreeSpin()) keepSpinAgain(false);  // or the day's own spin goes first
    shop().lockFreeSpin();
    grant(prize);
    return true;
  }
  if (buyWithGems(ITEM_DAILY_SPIN, "spin", [=] { grant(prize); })) return true;
  inventory().currentItemType = ITEM_FORTUNE;
  return false;
}

void addPrizePlate(Node* frame, Vec2 at, Prize prize) {
  // The wheel turns for 3 seconds, so the plate waits 3.2 to keep the prize from showing too
  // early.
  const Action appear = after(3.2f, fadeIn(0.2f));
  // One corner picture, turned in quarter steps about the point `at`, makes the whole backing.
  for (float rotation : {0, 90, 180, 270})
    addSprite(frame, "daily_spin/trigonaki.png", at, {.z = 15, .anchor = {1, 0}, .rotation = rotation, .opacity = 0})
        ->run(appear);
  auto* plate = addSprite(frame, "daily_spin/claimplate.png", at, {.z = 16, .opacity = 0, .passOpacity = true});
  plate->run(appear);
  popups().addRays(plate->centre(), 0.8f, plate, -1);

  auto* icon = addItemIcon(plate, prize.item, plate->centre(), 0);
  icon->passOpacity = true;
  fitInside(icon, plate->size * 0.9f, {10, 10});
  // These two kinds override the scale that `fitInside` has just set, so this must come after it.
  if (prize.bringsSpecialPieces()) {
    icon->scale = 0.48f;
    icon->position.y += 9;
  } else if (prize.isWritten()) {
    icon->scale = 1;
    icon->position = plate->size.at(0.5f, 0.55f);
    if (auto* words = icon->child<Label>(1)) words->setOutline({122, 50, 0}, 1);
  }
}

// The number of moves is fixed here, 3 with special pieces and 5 without; the amount in the table
// is not used. The command is picked by the item's distance from ITEM_PLUS3_STRIPE. Then the
// popups close so that the level can go on.
void claimMoves(Prize prize) {
  constexpr const char* specialPieces[] = {"addbooster 2 0 0", "addbooster 0 2 0", "addbooster 0 0 2"};
  above::aboutToLosePlus(prize.bringsSpecialPieces() ? 3 : 5);
  if (prize.bringsSpecialPieces()) apij2c(specialPieces[prize.item - ITEM_PLUS3_STRIPE]);
  popups().removeAllExceptFrontLayer();
  popups().closeCallback();
}

// For prizes other than moves there is nothing left to hand over, as `payForSpin` did it: claiming
// only builds a fresh wheel.
void claim(Node* frame, Prize prize) {
  if (prize.item != ITEM_NO_PRIZE) playSound("achievement");
  if (prize.isMoves()) return claimMoves(prize);
  popups().addDailySpin(frame);
}

// The day's own spin may have come due since the wheel was built. A button that promises one never costs gems.
void spin(Node* wheel, Item* button, const Prizes& prizes, bool promisedFree) {
  Node* frame = wheel->parent();
  // A wheel built as free that no longer is gets rebuilt with its price, and the player has to tap
  // again.
  if (promisedFree && !isFree()) return popups().addDailySpin(frame);
  // The outcome is settled before the payment, and the turning wheel only shows it.
  const int segment = drawSegment(prizes);
  const Prize prize = givenHere(prizes[segment]);
  if (!payForSpin(prize)) return;
  // Moves are still to be given at this point, so closing the popup claims them as well. The cast
  // is unchecked: the frame has to be a direct child of a Popup.
  if (prize.isMoves()) static_cast<Popup*>(frame->parent())->onClose([=] { claim(frame, prize); });
  button->setEnabled(false);
  button->run(seq(fadeOut(1), hide()));

  Item* claimButton = HelperAdd::addButton(
      frame, button->position, localisedText(prize.item == ITEM_NO_PRIZE ? text::spinTryAgain : text::claimSpin),
      {.tag = 1}, [=] { claim(frame, prize); });
  // The name goes on the button's parent, because the countdown looks for it among the children of
  // the frame.
  claimButton->parent()->name = "unclaimed";
  claimButton->setEnabled(false);
  claimButton->opacity = 0;
  // The claim button takes the place of the spin button but can't be pressed until 3.5 seconds
  // have passed, after the wheel has stopped at 3 and the plate has come in.
  claimButton->run(after(3.3f, fadeIn(0.2f), [=] { claimButton->setEnabled(true); }));

  playSound("luckySpin");
  // 2880 is eight full turns, and 45 per segment brings the drawn one to the top: segment 3 lies
  // 135 degrees clockwise, and the wheel turns 3015 the other way. This holds only from the
  // starting angle, so each spin needs a newly built wheel.
  wheel->run(rotateBy(-(2880 + 45 * segment), 3).easeInOut(2));
  addPrizePlate(frame, wheel->position, prize);
}

}  // namespace

void PopUpManager::addDailySpin(Node* parent) {
  emptyFrame(parent);
  popupSize = parent->size;
  // Asked once, so that the heading, the text of the button, the price tag and the promise passed
  // to `spin` agree, even if the free spin comes due in between.
  const bool free = isFree();
  addHeading(parent);
  if (free) {
    addPeriod(parent);
  } else {
    addCountdown(parent);
  }

  const Prizes prizes = readPrizes();
  Node* wheel = addWheel(parent, prizes);
  // The press holds its own copy of the prizes, so the draw uses the same table that the wheel
  // shows, even if the remote settings change meanwhile.
  Item* button = HelperAdd::addButton(parent, fromTop(parent, 340), localisedText(free ? text::freeSpin : text::spinIt),
                                      {.tag = 1}, paid([=](Item* pressed) { spin(wheel, pressed, prizes, free); }));
  if (free) {
    button->parent()->name = "unclaimed";
  } else {
    addPriceTag(button);
  }
  addStarPattern(parent);
  input::surprise();  // this button lies where the last one was
}
