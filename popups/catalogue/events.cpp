// The popups of the parallel events: the invitation, the prize, and the floors of the two collecting ones.
#include <algorithm>

#include "app/kit/sheets.h"
#include "app/texts/punctuation.h"
#include "app/transition.h"
#include "economy/event_floors.h"
#include "economy/event_prizes.h"
#include "economy/inventory.h"
#include "economy/item_type.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

ParallelManager& events() { return *ParallelManager::getSingleton(); }
BoosterManager& inventory() { return *BoosterManager::getSingleton(); }

// The pictures of the events belong to the map, but the Java side may open these popups in a level too.
void needEventPictures() {
  for (const char* sheet : {"map6", "map7"}) needSheet(sheet);
}

// The default title is worked out anew at each call, so it is the name of the event that is
// current when the popup is built.
void addNamePlate(Popup& popup, float down, Phrase title = events().getTextNamePerEvent(1)) {
  addTitlePlate(popup.frame, popup.fromTop(down), title)->scale = 0.9f;
}

// The button is returned so that the caller can hide it, as parallelPrize does while the event is
// unfinished.
Node* addClaimButton(Popup& popup, Press claim) {
  auto* button = HelperAdd::addButton(popup.frame, popup.fromTop(295), localisedText(text::claim),
                                      {.scale = 0.9f, .tag = 1}, std::move(claim));
  button->scale = 0.8f;
  return button;
}

// ---- the invitation -------------------------------------------------------------------------------------------------

struct Decoration {
  ParallelEvent event;
  const char* picture;
  // `down` is counted from the top of the frame and `right` from its middle. A negative `down`
  // puts the anchor above the frame: -20 lies 20 over its top edge.
  float down, right = 0;
  Vec2 anchor;
  float scale = 1;
  int z = 0;
};
// parallelStart draws every row that names its event, so an event can have several decorations,
// like the two of EVENT_FLOWER_TOWER, or none at all.
constexpr Decoration decorations[] = {
    {EVENT_FLOWER_TOWER, "flowerTower/kloni-pano.png", 0, -128.5f, {0, 1}, 0.9f},
    {EVENT_FLOWER_TOWER, "flowerTower/kloni-kato.png", 265, 130.5f, {1, 1}, 0.9f},
    {EVENT_SUGAR_HILLS, "sugarHills/sugarTop.png", -20, 0, {0.5, 1}},
    {EVENT_SUGAR_HILLS, "sugarHills/bits.png", 255, 102, {0.5, 0.5}},
    {EVENT_MAGIC_FOREST, "magicForest/magicalGrass.png", -45, 0, {0.5, 1}},
    {EVENT_FIREWORK, "firework/fireworkDeco.png", 13, 0, {0.5, 0}, 1, -1},
    {EVENT_TREASURE_ISLAND, "TreasureIsland/playPopupDeco.png", 5, -128.5f, {0.06, 0.7}, 0.82f},
    {EVENT_MOON, "moon/moonDeco.png", 13, 0, {0.5, 0}, 1, -1},
};

TextId descriptionOf(int event) {
  if (event == EVENT_FIREWORK) return text::helpWithParty;
  return event == EVENT_MOON ? text::helpVippaToSpace : text::helpVippa;
}

// In these two states the event can be started but its playing time isn't running yet. The
// countdown uses this both to choose the time it shows and to bring out the button.
bool waitsForPlayer() {
  return events().getState() == PARALLEL_PREVIEW_UNLOCKED || events().getState() == PARALLEL_READY;
}

std::string statusOf(int state) {
  if (state == PARALLEL_IDLE) return "";
  return localisedText(state == PARALLEL_EXPIRED ? text::eventWaitFor : text::endsIn);
}

// The button stays when the preview runs out under the popup; then it starts the event's next round.
void enterEvent() {
  // When the playing time has run out under the open popup, the press only closes it. In any other
  // state than PARALLEL_PLAYING the press starts the event first. The map is rebuilt last, after
  // the state and the parallel flag have been set.
  const bool started = events().getState() == PARALLEL_PLAYING;
  if (started && events().isOver()) return popups().closeCallback();
  if (!started) events().startPlay();
  events().setIsParallel(true);
  rebuildMap();
}

// The lower half, which follows the event's state every second. Before the start it tells how long the event will
// last, while the map's button counts down the days that are left to start it.
void addCountdown(Popup& popup) {
  Node* frame = popup.frame;
  // The labels start empty and get their words from the first tick.
  auto* status = addBody(frame, popup.fromTop(218), "", 12);
  auto* plate = addSprite(frame, "vippasRoom/timer.png", popup.fromTop(241));
  auto* time = addBody(frame, plate->position, "", 12);
  auto* notYet =
      addTitle(frame, popup.fromTop(278),
               exclaimed(localisedText(text::availableOnLevel) + std::to_string(parallelUnlockLevel)), 17, {200, 0});
  auto* play = HelperAdd::addButton(frame, popup.fromTop(285), localisedText(text::letsPlay), {.scale = 0.9f, .tag = 1},
                                    enterEvent);
  // The tick only ever shows this button and never hides it again. That is what keeps it in place
  // when the state changes later.
  play->visible = false;

  // The event's number is taken once, when the popup is built, and compared with the current one
  // at each tick. The nodes are captured as pointers and the popup by reference, so they must live
  // as long as the action that runs on `status`.
  const auto tick = [=, &popup, event = events().getParallelEventNum()] {
    if (events().getParallelEventNum() != event) return popup.closeAfter(0);  // it invites to one that has ended
    const int state = events().getState();
    status->setText(statusOf(state));
    // An event that hasn't been started shows its full playing time, which stands still; otherwise
    // the seconds that remain are shown.
    time->setText(ShopManager::getSingleton()->convertSecondsToDate(
        waitsForPlayer() ? parallelPlaySeconds : events().getTimerRemainingSeconds(), false));
    // The width of the time changes with its digits, so it is fitted to the plate again after each
    // new text.
    fitInside(time, plate->size, {10, 10});
    notYet->visible = state == PARALLEL_PREVIEW;
    if (waitsForPlayer() || state == PARALLEL_PLAYING) play->visible = true;
  };
  // The repeated action waits a second before its first tick, so this call fills the popup at
  // once.
  tick();
  status->run(forever(delay(1), tick));
}

// The invitation may have come between a level and its replay.
void closeInvitation(Item* close) {
  // Asking also clears the map's flag, so it must be asked just once for each closing. When no
  // replay was waiting, the popup simply closes.
  if (!above::takeReopenLevelStart()) return popups().closeCallback(close);
  if (above::isMapInTicketMode()) {
    above::unlockMapTouch();
    return popups().closeCallback(close);
  }
  // The replay goes on from here: the level's start takes the place of the invitation, or the
  // popup for lives when the player has none to play with.
  popups().removeCurrentAndPopCallback(close, LivesCounter::getSingleton()->canPlay() ? LEVEL_START : GET_LIVES);
}

// ---- prizes ---------------------------------------------------------------------------------------------------------

void give(event_prizes::Prize prize) { inventory().addRemoveItem(prize.item, prize.count, "unknown"); }

// Call this only while prizeDue gives a floor, as 0 means that nothing is due. The floor is read
// before the note is changed. For floor 2 the note becomes 3 and the prize of floor 2 is given.
// The loop in claimPrize relies on this step to come to an end.
void giveFloorPrize() {
  const int floor = event_floors::prizeDue();
  // Both writes happen while this object lives, which keeps the prize and the note that it was
  // given together.
  store::Together prizeAndNote;
  store::set(key::fireworkFloor, floor + 1);
  give(event_prizes::ofFloor(floor));
}

// Each further prize that is due follows in a popup of its own.
void claimFloor(Item* button) {
  // prizeDue is asked again after the first prize is given, since the answer has moved on. Prizes
  // of floors come before the prize of the whole event, and only when neither is left does the
  // popup just close. If it was opened with nothing due, nothing is given.
  if (event_floors::prizeDue()) giveFloorPrize();
  if (event_floors::prizeDue()) return popups().removeCurrentAndPopCallback(button, PARALLEL_FLOOR_COMPLETE);
  if (events().isCompleted()) return popups().removeCurrentAndPopCallback(button, PARALLEL_PRIZE);
  popups().closeCallback(button);
}

void claimPrize() {
  // Completion is checked again at the press. Without it nothing is given and the event isn't
  // ended, but the player still leaves the parallel map.
  if (events().isCompleted()) {
    store::Together prizeAndEnd;
    if (event_floors::exist()) {
      while (event_floors::prizeDue()) giveFloorPrize();  // the end of the event would take them along
      for (const auto& prize : event_prizes::ofCurrentEvent()) give(prize);
    } else {
      events().giveRewards();
    }
    // Expiring comes after all the giving, because the prizes above are looked up for the event
    // that is still current.
    events().expire();
  }
  events().setIsParallel(false);
  rebuildMap();
}

}  // namespace

void parallelStart(Popup& popup) {
  // The sheets must be there before the first sprite is made from them.
  needEventPictures();
  const int event = events().getParallelEventNum();
  for (const Decoration& one : decorations) {
    if (one.event != event) continue;
    sinkIntoSight(addSprite(popup.frame, one.picture, popup.fromTop(one.down, one.right),
                            {.z = one.z, .anchor = one.anchor, .scale = one.scale}));
  }
  addNamePlate(popup, 46);
  addBody(popup.frame, popup.fromTop(90), descriptionOf(event), 12, {230, 40});
  addSprite(popup.frame, events().getSpriteNamePerEvent(2), popup.fromTop(155));
  addCountdown(popup);
  // This is decided once, while the popup is being built; the tick doesn't touch the close button.
  popup.closeItem->visible = events().getState() != PARALLEL_PREVIEW_UNLOCKED;
  popup.onClose(closeInvitation);
}

void parallelPrize(Popup& popup) {
  needEventPictures();
  const bool completed = events().isCompleted();
  std::string message = completed ? events().getTextNamePerEvent(2) : localisedText(text::completeAllLevels);
  const int levels = events().getNumLvPerEvent(events().getParallelEventNum());
  // The translated text carries the number 10, which is exchanged for the event's own count: with
  // 30 levels the 10 becomes 30. The message of a completed event is left as it is.
  if (!completed) SharedGameData::replace(message, "10", std::to_string(levels));

  addNamePlate(popup, 45);
  addBody(popup.frame, popup.fromTop(85), message, 12, {220, 30});
  addSprite(popup.frame, event_floors::exist() ? event_floors::picture("vippaRoom.png") : "vippasRoom/reward.png",
            popup.fromTop(150));
  addBody(popup.frame, popup.fromTop(213), completed ? text::yourPrize : text::youWillGet, 12);
  popups().addParallelRewards(popup.frame, popup.fromTop(250));
  // Just one of the two ways out is visible: the claim button for a completed event, the close
  // button otherwise.
  addClaimButton(popup, claimPrize)->visible = completed;
  popup.closeItem->visible = !completed;
}

void parallelFloorComplete(Popup& popup) {
  needEventPictures();
  const int due = event_floors::prizeDue();  // the Java side may open this popup when none is
  // With nothing due, the floor comes from the progress by whole division, so one level short of
  // two full floors still gives 1. The clamp turns 0 into 1, so there is a floor to name and a
  // prize to show even before the first one is finished.
  const int floor =
      due ? due : std::clamp(events().getParallelProgressLevel() / event_floors::levelsEach, 1, event_floors::count);
  addNamePlate(popup, 43, text::floorCompleted);
  if (floor == event_floors::count) {
    addBody(popup.frame, popup.fromTop(89), text::partyInFullSwing, 12, {220, 45});
    addSprite(popup.frame, event_floors::picture("vippaRoom.png"), popup.fromTop(155), {.scale = 0.85f});
  } else {
    const std::string message =
        localisedText(text::yayFloor) + std::to_string(floor) + localisedText(text::readyForGuests);
    addBody(popup.frame, popup.fromTop(85), message, 12, {220, 30});
    addSprite(popup.frame, event_floors::picture("floorComplete.png"), popup.fromTop(150));
  }
  const auto prize = event_prizes::ofFloor(floor);
  addPrizePocket(popup.frame, popup.fromTop(250), prize.item, prize.count);
  addClaimButton(popup, claimFloor);
  popup.closeItem->visible = false;
}

void parallelGetMore(Popup& popup) {
  const int floor = event_floors::inPlay();
  // An event without floors gets an empty tally, so nothing is missing and no button for buying
  // appears.
  const auto gifts = event_floors::exist() ? event_floors::gifts(floor) : event_floors::Tally{0, 0};
  // With a goal of 30 and 12 collected, 18 are missing and cost 18 gems. Having more than the goal
  // gives 0, not a negative price.
  const int missing = std::max(0, gifts.goal - gifts.have);
  inventory().currentItemType = ITEM_EXTRA_GIFTS;
  inventory().extraGiftsPrice = missing;  // a gem a gift

  addTitle(popup.frame, popup.fromTop(42), text::getMoreGifts, 20, {170, 0});
  HelperAdd::addSpineVippa(popup.frame, popup.fromTop(34));
  auto* gift = make<Sprite>(event_floors::exist() ? event_floors::giftFrame(floor) : "objectb.png");
  shrinkToWidth(addShowcase(popup.frame, popup.fromTop(132), gift, missing, 1.2f), 50);
  addBody(popup.frame, popup.fromTop(217), text::buyMissingGifts, 12, {220, 40});
  if (missing > 0) {
    HelperAdd::addButtonWithPrice(popup.frame, popup.fromTop(272), localisedText(text::getNow), std::to_string(missing),
                                  {.tag = 2, .outlineColour = colour::green}, sells(ITEM_EXTRA_GIFTS));
  }
  popups().addGemsButton(true);
}

}  // namespace catalogue
