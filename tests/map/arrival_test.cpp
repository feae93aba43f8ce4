/*
 * Checks what greets a player who comes back to the map. Each row of a table sets up a state, and
 * one shared test then looks for the expected popup at its time, for no second one, and for a map
 * that is unlocked again. The tests below it cover the offer to connect, which must not come twice
 * in a row, and the lock on the map's touches.
 */
#include "app/settings_panel.h"
#include "economy/videos.h"
#include "popups/popup_manager.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

// A win sets both flags, a replay only the second. The map has to use them up, which the shared
// test checks at its end.
void wonTheLevelBefore() { game().levelExitFlags = {.newLevelUnlocked = true, .reopenLevelStart = true}; }
void wantsToPlayAgain() { game().levelExitFlags = {.reopenLevelStart = true}; }
void isAtLevel699() { game().setcurrentLevel(699); }
void isAtLevel870() { game().setcurrentLevel(870); }
void asksForNoAds() { VideoManager::getSingleton()->noAdsPopupRequested = true; }

// The steps in before run in their order, after the player is made and before the map is entered.
// The popup is expected within a tenth of a second around seconds, which counts for nothing when
// popup is 0.
struct Arrival {
  const char* name;
  int level;
  std::vector<std::function<void()>> before;
  int popup;  // 0: none
  float seconds = 0;
};

// Captures by value, as the step runs long after this call has returned.
std::function<void()> stored(const char* key, auto value) {
  return [=] { store::set(key, value); };
}

std::function<void()> inEvent(int event, int progress) {
  return [=] {
    OnMap::playEvent(event, progress);
    store::set(key::isFireworksTutStart, false);
    store::set(key::isFireworksTutMoreGifts, false);
  };
}

void finishesAChest() { OnMap::winChest(1, 2); }
void hasTooFewGifts() { events().setFireworksCounter(2, 9); }
void hasUnlockedAChest() { game().setChestUnlock(true); }
// Stands above the table because rows copy it, and the objects of a file are initialized in the
// order of their definition.
const auto noEventYet = stored(key::parallelState, int(PARALLEL_IDLE));

// Rows with two causes fix which one wins: a new event comes before a chest's reward, and that
// reward, a floor or an event's prize before the offer of no ads. Other neighbours differ in one
// value: at progress 9, floor 2 brings a popup and floor 3 none. The names become test names, so
// they must be unique and without blanks.
const Arrival arrivals[] = {
    {"NothingIsDue", 8, {}, 0},
    {"AfterAWin", 8, {wonTheLevelBefore}, LEVEL_START, 3.5f},
    {"ToPlayAgain", 8, {wantsToPlayAgain}, LEVEL_START, 1},
    {"WithoutALife", 8, {wonTheLevelBefore, losesAllLives}, GET_LIVES, 1},
    {"OnTheFirstLevel", 1, {wantsToPlayAgain}, 0},
    {"BeforeAClosedPortal", 61, {wonTheLevelBefore, stored(key::isPortalLocked, true)}, 0},
    {"AtTheEndOfTheRoad", 781, {wonTheLevelBefore, stored(key::isPortalLocked, false)}, 0},
    {"OnAReplayAfterTheLastLevel", 781, {wantsToPlayAgain, isAtLevel699}, LEVEL_START, 1},
    {"WithALevelBeyondTheRoad", 870, {wantsToPlayAgain, isAtLevel870}, 0},
    {"NoAdsBeforeTheNextLevel", 8, {wonTheLevelBefore, asksForNoAds}, REMOVE_ADS_OFFER, 1},
    {"NoAdsForABuyer", 8, {wonTheLevelBefore, asksForNoAds, stored(key::isFirstTimeBuy, true)}, 0},
    {"AnEventIsAnnounced", 13, {wonTheLevelBefore, noEventYet}, PARALLEL_START, 3.5f},
    {"AChestsRewardBeforeNoAds", 35, {finishesAChest, asksForNoAds}, BALLOON_POP_REWARDS, 1},
    {"AnEventBeforeAChestsReward", 35, {finishesAChest, noEventYet}, PARALLEL_START, 0.2f},
    {"PastAChestThatIsKnown", 30, {wantsToPlayAgain}, 0},
    {"AChestFliesIn", 30, {wonTheLevelBefore, hasUnlockedAChest}, 0},
    {"OnAnEventsFirstLevel", 35, {inEvent(EVENT_VIPPAS_ROOM, 1), wantsToPlayAgain}, 0},
    {"AnEventIsFinished", 35, {inEvent(EVENT_VIPPAS_ROOM, 11), wonTheLevelBefore}, PARALLEL_PRIZE, 0.2f},
    {"AfterTheFireworks", 35, {inEvent(EVENT_FIREWORK, 18), wonTheLevelBefore}, PARALLEL_PRIZE, 5},
    {"AFloorIsDone", 35, {inEvent(EVENT_FIREWORK, 9), stored(key::fireworkFloor, 2)}, PARALLEL_FLOOR_COMPLETE, 0.2f},
    {"AFloorBeforeNoAds",
     35,
     {inEvent(EVENT_FIREWORK, 5), stored(key::fireworkFloor, 1), asksForNoAds},
     PARALLEL_FLOOR_COMPLETE,
     0.2f},
    {"AnEventsPrizeBeforeNoAds", 35, {inEvent(EVENT_VIPPAS_ROOM, 11), asksForNoAds}, PARALLEL_PRIZE, 0.2f},
    {"AFloorWasClaimed", 35, {inEvent(EVENT_FIREWORK, 9), stored(key::fireworkFloor, 3)}, 0},
    {"GiftsAreMissing", 35, {inEvent(EVENT_FIREWORK, 3), hasTooFewGifts, wantsToPlayAgain}, 0},
};

struct Arriving : OnMap, testing::WithParamInterface<Arrival> {};

TEST_P(Arriving, OneThingGreetsThePlayerAndTheMapIsUnlocked) {
  const Arrival& arrival = GetParam();
  begin(arrival.level);
  for (const auto& step : arrival.before) step();
  comeBack();
  if (arrival.popup) {
    // For 3.5 seconds this looks at 3.4, when nothing may be open, and again at 3.6.
    pass(arrival.seconds - 0.1f);
    EXPECT_EQ(sight::popups(), std::vector<int>{});
    pass(0.2f);
    EXPECT_EQ(sight::popups(), std::vector{arrival.popup});
  }
  // Time for a second popup to show itself, or for a first one where none is due.
  pass(6);
  EXPECT_EQ(sight::popups().size(), arrival.popup ? 1u : 0u);
  EXPECT_FALSE(map().child(MAP_TOUCH_LOCK_TAG));
  EXPECT_TRUE(map().child<Settings>(SETTINGS_TAG)->gearMenu->enabled);
  // Free input is asked for only where no popup is open.
  EXPECT_TRUE(arrival.popup || isFree());
  EXPECT_EQ(game().levelExitFlags, LevelExitFlags{});
  // The event is left first, because the next check is about levels of the road.
  events().setIsParallel(false);
  // Players at 781 or 870 may be given 780 at most, one at 8 no more than 8.
  EXPECT_LE(game().getCurrentLevel(), std::min(arrival.level, 780)) << "a level of the road that is unlocked";
}

INSTANTIATE_TEST_SUITE_P(, Arriving, testing::ValuesIn(arrivals), [](const auto& one) { return one.param.name; });

struct Online : OnMap {
  Online() : OnMap({.java = true}) {}
};

// The key is set only once, before the loop, so the second return must find the offer already
// made.
TEST_F(Online, TheOfferToConnectComesOnceInAWhile) {
  begin(8);
  store::set(key::mapInvitePopUp, "0");
  for (const std::vector<int>& popups : {std::vector<int>{FACEBOOK_BENEFITS}, {}}) {
    comeBack();
    pass(0.5f);
    EXPECT_EQ(sight::popups(), popups);
  }
}

// Unlocking takes a moment. The second lock comes 0.1 seconds into it, and a whole second then
// gives the old unlock time to do harm if it were still pending. The last unlock has no lock after
// it and must work within 0.3 seconds.
TEST_F(OnMap, ALockOutlastsAnUnlockThatIsStillUnderWay) {
  begin(8);
  map().lockTouch();
  map().unlockTouch();
  pass(0.1f);
  map().lockTouch();
  pass(1);
  EXPECT_FALSE(isFree());
  map().unlockTouch();
  pass(0.3f);
  EXPECT_TRUE(isFree());
}

TEST_F(OnMap, AMapThatNeverEntersGivesTheInputBack) {
  begin(8);
  // The scene is made and dropped without being shown, so nothing that happens on entering can
  // release the input.
  MapLayer::scene();
  pass(0.1f);
  EXPECT_TRUE(isFree());
}

}  // namespace
