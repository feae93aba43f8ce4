// The buttons that stay on the screen while the map scrolls, and their refresh, which also runs the event's timer.
#include "app/transition.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "map/daily_button.h"
#include "map/looks.h"
#include "map/map_layer.h"
#include "platform/achievements.h"
#include "platform/analytics.h"
#include "platform/login_hammer.h"
#include "platform/sync_interface.h"
#include "popups/panels/pieces.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// The pulse runs under this tag so that it can be found and stopped again.
constexpr int ACHIEVEMENTS_PULSE_ACTION_TAG = 12;
constexpr int EVENT_BACK_ART_TAG = 100;

// Needs hudMenu, which initHUD creates before it adds any button.
Item* addButton(MapLayer& map, const char* frame, Press press) {
  return map.hudMenu->add(CustomMenuItemSprite::create(frame, std::move(press)));
}

Item* addPopUpButton(MapLayer& map, const char* frame, PopUpId id) {
  return addButton(map, frame, [&map, id] { map.showPopUp(id); });
}

Label* addCaption(Node* button, Vec2 at, const std::string& text = "", Rgb outline = colour::brown) {
  return HelperAdd::addTextTitles(button, at, text, {.outline = 1, .outlineColour = outline, .z = 2});
}

// The text is set first, because the fit depends on how wide it is.
void showFitted(Label* label, const std::string& text, float width) {
  label->setText(text);
  HelperAdd::scaleTextToFit(label, width);
}

// The manager holds which world is open. The flag is changed before the map is built anew, so that
// the new map can find it.
void changeWorld(bool toEvent) {
  ParallelManager::getSingleton()->setIsParallel(toEvent);
  rebuildMap();
}

// The captions are placeholders here: showCounters fills in gems, lives and achievements on each
// tick, and the inbox count comes from updateInboxReadFileActionCallback.
void addStatusButtons(MapLayer& map) {
  Item* gems = map.gemsButton = addPopUpButton(map, "gem_status_btn.png", GEM_STORE);
  map.gemsLabel = addCaption(gems, {gems->size.w - 73, 0.48f * gems->size.h});

  Item* lives = map.livesButton = addPopUpButton(map, "lives_status_btn.png", GET_LIVES);
  map.livesCountLabel = addCaption(lives, {22, 0.48f * lives->size.h}, "", {121, 20, 25});
  map.livesTimerLabel = addCaption(lives, {73, 0.48f * lives->size.h});
  // Has the same x as the count of lives. updateLivesActionCallback empties that label while the
  // sign is shown.
  map.unlimitedLivesSign =
      addSprite(lives, "unli_sign.png", {22, 0.59f * lives->size.h}, {.scale = 1.2f, .visible = false});

  Item* inbox = map.inboxButton = addPopUpButton(map, "inbox_status_btn.png", MAILBOX);
  map.inboxLabel = addCaption(inbox, {73, 0.48f * inbox->size.h}, "0");

  Item* awards = map.achievementsButton = addPopUpButton(map, "ach_status_btn.png", ACHIEVEMENTS);
  map.achievementsLabel = addCaption(awards, {awards->size.w - 73, 0.64f * awards->size.h}, "0");
  map.achievementsBadge = addSprite(awards, "notification.png", awards->size.at(0.9f, 0.9f), {.visible = false});
}

void connect(MapLayer& map) {
  auto& social = *SyncInterface::getSingleton();
  // Without a network no login is begun, and the player gets the error popup instead.
  if (!social.isNetworkAvailable()) return map.showPopUp(FACEBOOK_ERROR_2);
  AnalyticsManagerV2::getSingleton()->connectSource = "MainMenu_Button_Connect";
  popups().buttonConnect(nullptr);
}

void addConnectButton(MapLayer& map) {
  Item* button = map.connectButton = addButton(map, "fb-connect.png", [&map] { connect(map); });
  HelperAdd::addTextTitles(button, {73, 0.48f * button->size.h}, localisedText(text::connect),
                           {.size = 12, .outline = 1, .z = 2, .shrinkTo = {50, 0}});
  // With an open session the button is hidden but still made, because initHUD and
  // OnOrientationChange use it without asking whether it exists.
  button->visible = !SyncInterface::getSingleton()->isFacebookSessionActive();
  // From here on all is for the reward; without one connectRewardIcon is not set.
  if (!loginEarnsHammer()) return;

  Node* reward = map.connectRewardIcon = button->add(BoosterManager::getSingleton()->SpriteIconOfBooster(ITEM_MINEBUG));
  reward->position = button->size.at(0.95f, 0.75f);
  reward->scale = 0.3f;
  reward->passOpacity = true;
  HelperAdd::addTextTitles(reward, reward->size.at(0.78f, 0.45f), localisedText(text::plusOne),
                           {.size = 34, .outline = 2, .outlineColour = colour::berry, .z = 2});
}

void addSalesButton(MapLayer& map) {
  Item* button = map.salesButton = addPopUpButton(map, "newPops/salesIconMap.png", SPECIAL_DEAL_OFFER);
  auto* plate = addSprite(button, "newPops/salesIconTitleBox.png", button->size.at(0.85f, 0),
                          {.anchor = {0.5f, 0.35f}, .scale = 0.9f, .passOpacity = true});
  HelperAdd::addTextTitles(plate, plate->centre(), localisedText(text::offerSale),
                           {.size = 12, .outline = 1, .outlineColour = {110, 5, 5}, .z = 2, .shrinkTo = {50, 0}});
  button->run(wobbling(1, 0.02f));
  panel::scatterSparkles(button, 10, {40, 30});
  // The flag means that the offer has been paid. updateHudCallback looks at it again on each tick.
  button->visible = !store::get(key::isLobbyOffer, false);
}

// ---- the buttons into the event and out of it -----------------------------------------------------------------------

struct EventPicture {
  Vec2 anchor, at;  // the place in fractions of the button
};

// The pictures differ in shape, so the events named here have their own anchor and place. The last
// line serves all the others: the picture hangs by its top edge at 0.9 of the button's height.
EventPicture eventPicture(int event) {
  if (event == EVENT_TREASURE_ISLAND) return {{0.5f, 0}, {0.45f, 0.6f}};
  if (event == EVENT_MOON) return {{0.5f, 0.3f}, {0.5f, 1}};
  if (event == EVENT_AIRSHIP) return {{0.5f, 0}, {0.5f, 0.95f}};
  return {{0.5f, 1}, {0.5f, 0.9f}};
}

// What the two users of addTimerButton need to store in the map and to adjust afterwards.
struct TimerButton {
  Item* item;
  Sprite* art;
  Label *title, *timer;
};

// Makes both the button into the event and the one back, which differ in title and press. The
// label for the time stays empty until showEventTime fills it.
TimerButton addTimerButton(MapLayer& map, const std::string& title, Press press) {
  auto& events = *ParallelManager::getSingleton();
  Item* item = addButton(map, "vippasRoom/timerBase.png", std::move(press));
  item->scale = map.hudButtonScale;

  auto [anchor, at] = eventPicture(events.getParallelEventNum());
  auto* art = addSprite(item, events.getSpriteNamePerEvent(3), item->size.at(at.x, at.y), {.z = -1, .anchor = anchor});
  // The picture must already be a child of the button here, as the listener finds the button
  // through parent().
  map.addTouchListener(art);
  Node* mascot = HelperAdd::addSpineVippa(item, item->centre());
  constexpr float belowButtonsAbove = 0.8f;
  mascot->scale = belowButtonsAbove;
  if (events.getParallelEventNum() == EVENT_MOON) {
    // The moon's mascot is smaller, 0.85 * 0.8 = 0.68, and stands 5 higher.
    mascot->scale = 0.85f * belowButtonsAbove;
    mascot->position.y += 5;
  }
  return {item, art, addCaption(item, item->size.at(0.5f, 0.7f), title),
          HelperAdd::addText(item, item->size.at(0.5f, 0.3f), "", {.size = 12, .colour = colour::cocoa, .z = 1})};
}

void addNewSign(Item* button) {
  auto* sign = addSprite(button, "moon/newLabel.png", {1, 16}, {.z = 2, .scale = 1.2f});
  sign->run(throbbing(1.4f, 1.2f, SharedGameData::RandomFloat(0.8f, 1.2f)));
  HelperAdd::addTextTitles(sign, sign->centre(), localisedText(text::newExclaimed),
                           {.size = 9, .outline = 1, .z = 1, .shrinkTo = {0.7f * sign->size.w, 0}});
}

// A new game begins below the level that opens the events, also while one is running.
bool eventIsOffered() {
  auto& events = *ParallelManager::getSingleton();
  const int state = events.getState();
  // An idle manager has nothing to offer, and neither has a preview whose time has run out.
  if (state == PARALLEL_IDLE || (state == PARALLEL_PREVIEW && events.getTimerRemainingSeconds() == 0)) return false;
  // The states before PARALLEL_READY are shown at any level; from that state on the player must
  // have reached the unlock level.
  return state < PARALLEL_READY || SharedGameData::getSingleton()->getProgressLevel() >= parallelUnlockLevel;
}

void addEventButton(MapLayer& map) {
  auto& events = *ParallelManager::getSingleton();
  TimerButton in = addTimerButton(map, events.getTextNamePerEvent(1), [&map, &events] {
    if (events.isOver()) return;  // in a moment this is the button of the next one
    // A running event is entered at once, while any other state leads to the start popup.
    if (events.getState() == PARALLEL_PLAYING) return changeWorld(true);
    map.showPopUp(PARALLEL_START);
  });
  HelperAdd::scaleTextToFit(in.title, 95);
  if (events.getParallelEventNum() == EVENT_MOON) {
    in.art->scale = 1.2f;
    addNewSign(in.item);
  }
  // In the event world the back button takes over, so just one of the two is seen.
  in.item->visible = !map.inEventWorld() && eventIsOffered();
  map.eventButton = in.item;
  map.eventButtonArt = in.art;
  map.eventTimerLabel = in.timer;
  // Remembered so that updateHudCallback can tell when the manager has gone on to another event.
  map.eventOnButton = events.getParallelEventNum();
}

void addBackButton(MapLayer& map) {
  TimerButton out = addTimerButton(map, localisedText(text::goBack), [] { changeWorld(false); });
  out.art->tag = EVENT_BACK_ART_TAG;
  out.item->visible = map.inEventWorld();
  map.backButton = out.item;
  map.backButtonArt = out.art;
  map.backTimerLabel = out.timer;
}

// Writes the time on both buttons, also on the hidden one, so both must exist. When no seconds are
// left, a text takes the place of the time.
void showEventTime(MapLayer& map) {
  auto& events = *ParallelManager::getSingleton();
  if (events.getState() == PARALLEL_IDLE) return;
  const long long left = events.getTimerRemainingSeconds();
  std::string time =
      left ? ShopManager::getSingleton()->convertSecondsToDate(left, false) : localisedText(text::notifyLivesAction);
  for (Label* label : {map.eventTimerLabel, map.backTimerLabel}) showFitted(label, time, 60);
}

// Moves the event on by one step at most per tick: a finished one is expired, and an expired one
// whose waiting time is over is made ready. The two are branches of one choice, so an event that
// expires now becomes ready in a later tick at the earliest.
void runEventTimer(MapLayer& map) {
  auto& events = *ParallelManager::getSingleton();
  if (events.getState() != PARALLEL_IDLE) {
    // While a prize waits to be collected nothing moves on, and the button is not hidden either.
    if (events.prizeWaits()) return;
    if (events.isOver()) {
      events.expire();
      if (map.inEventWorld()) changeWorld(false);
    } else if (events.getState() == PARALLEL_EXPIRED && events.getTimerRemainingSeconds() == 0) {
      events.readyToPlay();
    }
  }
  // This can only hide the button. It is shown again when addEventButton makes a new one.
  if (!eventIsOffered()) map.eventButton->visible = false;
}

// An event that ends while the main map is open leaves its button to the next one.
void renewEventButton(MapLayer& map) {
  // A new button has no place of its own until OnOrientationChange runs, so it takes over that of
  // the old one. The time is written at once, or the label would be empty until the next tick.
  const Vec2 place = map.eventButton->position;
  map.eventButton->remove();
  addEventButton(map);
  map.eventButton->position = place;
  showEventTime(map);
  runEventTimer(map);
}

}  // namespace

// Creates the menu first, then all buttons, and only then hides some of them. The buttons get
// their places in OnOrientationChange, which therefore must come after this.
void MapLayer::initHUD() {
  logStep("INIT HUD");
  hudMenu = hudLayer->add(make<Menu>());
  addStatusButtons(*this);
  addConnectButton(*this);
  addEventButton(*this);
  addBackButton(*this);
  addSalesButton(*this);
  if (eventWorld) {
    // The event world keeps the gems, the lives and the way back. The rest is hidden, not left
    // out, since the code that places and refreshes it still uses the pointers.
    for (Item* item : {connectButton, achievementsButton, inboxButton, salesButton}) item->visible = false;
    if (daily()) daily()->visible = false;
  }
  updateInboxReadFileActionCallback();
  // One tick a second, for as long as the map lives.
  run(forever([this] { updateHudCallback(); }, delay(1)));
}

// Where the picture lies behind its button the touch is the button's alone, or it would count twice.
void MapLayer::addTouchListener(Node* eventPicture) {
  // The parent must be an Item, because the cast does not check it.
  auto* button = static_cast<Item*>(eventPicture->parent());
  auto began = [=, this](Touch touch) {
    // Claims a touch only on the part of the picture that sticks out from behind the button, and
    // only while the picture is shown.
    if (!eventPicture->shown() || !eventPicture->hit(touch.at) || button->hit(touch.at)) return false;
    button->run(springTo(hudButtonScale.x - 0.1f));
    return true;
  };
  auto ended = [=, this](Touch touch) {
    // The button springs back wherever the finger lifts, but is activated only if that is still on
    // the picture.
    button->run(springTo(hudButtonScale));
    if (eventPicture->hit(touch.at)) button->activate();
  };
  eventPicture->listen({.began = began, .ended = ended, .swallow = true});
}

// Places the layers and all the buttons anew for the present window. initHUD must have run, since
// the sizes of the buttons are used here.
void MapLayer::OnOrientationChange() {
  using Screen = MultiResolutionData;
  logStep("INIT ONRIENTATIONCHANGE");
  // The layers have x = 0 in their middle. The cast drops the fraction before and after halving,
  // so a width of 375 gives 187.
  for (Layer* layer : {sceneryLayer, levelsLayer, overlayLayer}) layer->position.x = int(Screen::getWinSize().w) / 2;

  // The offsets count from the corner of the screen, and a negative y leads down. The inbox, for
  // example, comes 10 below the lives, whose height is part of its offset.
  auto left = [](Item* item, float x, float y) { item->position = Screen::leftTop(item->size, {x, y}); };
  auto right = [](Item* item, float x, float y) { item->position = Screen::rightTop(item->size, {x, y}); };
  left(livesButton, 6, -3);
  left(inboxButton, 6, -3 - livesButton->size.h - 10);
  left(connectButton, 4, -2 * connectButton->size.h);
  // Moves up when the connect button above it is hidden.
  left(salesButton, 4, (connectButton->visible ? -2 : -1.5f) * salesButton->size.h);
  right(gemsButton, -6, -3);
  right(achievementsButton, -6, -3 - gemsButton->size.h - 8);
  right(eventButton, 0, -2 * achievementsButton->size.h - 40);
  right(backButton, 0, -60 - gemsButton->size.h);
}

// ---- once a second --------------------------------------------------------------------------------------------------

void MapLayer::showCounters() {
  updateLivesActionCallback();
  gemsLabel->setText(std::to_string(BoosterManager::getSingleton()->gems));
  updateAchievementsActionCallback();
  showEventTime(*this);
}

void MapLayer::updateHudCallback() {
  showCounters();
  if (store::get(key::isLobbyOffer, false)) salesButton->visible = false;  // it may be paid while the map is open
  // Counts from 1 to 12 and begins again: 11 becomes 12, and 12 becomes 1. The inbox is therefore
  // asked for on one tick in twelve, about every twelve seconds.
  hudTickCounter = hudTickCounter > 11 ? 1 : hudTickCounter + 1;
  if (hudTickCounter == 1) updateInboxActionCallback();
  runEventTimer(*this);
  const bool locked = child(MAP_TOUCH_LOCK_TAG);
  // The button is not replaced while the map is locked. As eventOnButton keeps the old number
  // until then, each tick tries again.
  if (eventOnButton != ParallelManager::getSingleton()->getParallelEventNum() && !locked) renewEventButton(*this);
}

void MapLayer::updateLivesActionCallback() {
  auto& lives = *LivesCounter::getSingleton();
  auto& shop = *ShopManager::getSingleton();
  // Comes first, so that the numbers read below are up to date.
  lives.updateStatus();
  unlimitedLivesSign->visible = shop.isLivesUnlimited();
  // With unlimited lives the sign stands in for the count and the timer shows how long they last,
  // so the rest is skipped.
  if (unlimitedLivesSign->visible) {
    livesCountLabel->setText("");
    showFitted(livesTimerLabel, shop.convertSecondsToDate(shop.getUnlimitedLivesSecondsLeft(), true), 40);
    return;
  }
  shop.checkForCheating();
  int seconds = lives.getRemainingSeconds();
  // Both are required: with enough lives but seconds still on the clock, the time is shown and not
  // the word for full.
  bool full = lives.getRemainingLives() >= lives.getFullLives() && seconds <= 0;
  showFitted(livesCountLabel, std::to_string(lives.getRemainingLives()), 50);
  showFitted(livesTimerLabel, full ? localisedText(text::full) : shop.convertSecondsToDate(seconds, true), 50);
  if (lives.addedNewLife()) livesButton->run(seq(scaleTo(1.2f, 0.2f), scaleTo(1, 0.2f)));
}

void MapLayer::updateAchievementsActionCallback() {
  auto& achievements = *GamecenterManager::getSingleton();
  achievementsLabel->setText(std::to_string(achievements.getClaimedAchievementsCount()) + "/" +
                             std::to_string(achievements.getTotalAchievementsCounts()));
  bool rewardWaits = achievements.getNumofFinishedAchievments() > 0;
  achievementsBadge->visible = rewardWaits;
  // Nothing to do if the pulse already runs as it should. Without this the action would be started
  // again every second and never get through a full beat.
  if (rewardWaits == achievementsButton->running(ACHIEVEMENTS_PULSE_ACTION_TAG)) return;
  if (rewardWaits) {
    achievementsButton->run(throbbing({0.95f, 1.05f}, {1.05f, 0.95f}, 0.8f), ACHIEVEMENTS_PULSE_ACTION_TAG);
  } else {
    achievementsButton->stop(ACHIEVEMENTS_PULSE_ACTION_TAG);
    // The pulse may be stopped in the middle of a beat, which would leave the button stretched.
    achievementsButton->scale = 1;
  }
}

// The login that the platform has reported is looked at first: it costs no call into Java.
void MapLayer::updateInboxActionCallback() {
  auto& social = *SyncInterface::getSingleton();
  if (social.user_fb_current_state != 0 && social.isFacebookSessionActive()) social.ReadRequests();
}

// Reads the stored messages just to count them; the list is then handed to SocialData::clear,
// which must come after size().
void MapLayer::updateInboxReadFileActionCallback() {
  auto messages = SharedGameData::readMessagerequestscell();
  inboxLabel->setText(std::to_string(messages.size()));
  SocialData::clear(messages);
}
