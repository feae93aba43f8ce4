/*
 * Plays the event worlds that run beside the main road: their pictures, counters, tutorials,
 * prizes and the way back to the main map. playEvent puts the player inside an event with the
 * earlier floors claimed, so a test that wants another floor, timer or place sets it afterwards.
 * comeBack then builds the map that shows this state. Many checks are scripts in which the order
 * of the steps is itself the expectation, such as one prize following another.
 */
#include "app/settings_panel.h"
#include "popups/popup_manager.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

using EventWorlds = OnMap;

bool gearWorks() { return map().child<Settings>(SETTINGS_TAG)->gearMenu->enabled; }

// Going through the events by number also finds a picture that just one of them lacks. Level 17
// tells the long worlds from the short ones: the fireworks and the moon have it, the others do
// not.
TEST_F(EventWorlds, EachHasItsPicturesAndShowsThePlayersLevel) {
  begin(35);
  store::set(key::isMoonTutStart, false);
  for (int event = 1; event <= EVENT_AIRSHIP; ++event) {
    playEvent(event, 10);
    comeBack();
    pass(0.5f);
    EXPECT_EQ(takeMissing(), "") << event;
    EXPECT_TRUE((Rect{{}, view::size()}).has(map().levelButton(10)->worldPosition())) << event;
    EXPECT_EQ(map().levelButton(17) != nullptr, event == EVENT_FIREWORK || event == EVENT_MOON);
  }
}

// Levels 1 to 3 share a goal of 105 gifts, so two full counters of 35 show as 70/105. Once the
// third is full, level 4 counts keys from 0/4. At level 5 the count starts anew at 0/120, and the
// 3 left on level 4's counter must not show.
TEST_F(EventWorlds, ABoardCountsGiftsThenKeys) {
  begin(35);
  store::set(key::isFireworksTutStart, false);
  for (int level : {1, 2}) events().setFireworksCounter(level - 1, 35);
  playEvent(EVENT_FIREWORK, 3);
  comeBack();
  PLAY("until 70/105; absent 0/4; absent firework/plusb.png; absent firework/tickbrown.png");

  events().setFireworksCounter(2, 35);
  playEvent(EVENT_FIREWORK, 4);
  comeBack();
  PLAY("until 0/4; until firework/tickbrown.png; absent 105/105; absent firework/plusb.png");

  events().setFireworksCounter(3, 3);
  playEvent(EVENT_FIREWORK, 5);
  comeBack();
  PLAY("until 0/120; absent 3/4");
}

TEST_F(EventWorlds, TheBagTellsOfThePrizeAndTheNextLockOffersGifts) {
  begin(35);
  playEvent(EVENT_VIPPAS_ROOM, 10);
  comeBack();
  pass(0.5f);
  // The point is given in the scenery's own coordinates, so it stays on the bag however far the
  // map is scrolled.
  tap(map().sceneryLayer->toWorld({0, 550}));
  EXPECT_EQ(sight::popups(), std::vector<int>{PARALLEL_PRIZE});

  for (const char* lesson : {key::isFireworksTutStart, key::isFireworksTutMoreGifts}) store::set(lesson, false);
  // The tap goes to the lock after the player's level. With nothing collected at level 3 there is
  // no offer, with 9 there is one, and at level 16 a count of 2 brings none.
  for (auto [level, collected, offers] : {std::tuple{3, 0, false}, {3, 9, true}, {16, 2, false}}) {
    playEvent(EVENT_FIREWORK, level);
    events().setFireworksCounter(level - 1, collected);
    comeBack();
    pass(0.5f);
    tap(map().levelButton(level + 1)->worldPosition());
    EXPECT_EQ(sight::popups(), offers ? std::vector<int>{PARALLEL_GET_MORE} : std::vector<int>{}) << level;
  }
}

// Two lessons are due at once, and each needs its own Skip. Until both are gone, the lives display
// opens nothing and the gear is off. The second arrival shows that the lessons stay away and that
// the plus button then works.
TEST_F(EventWorlds, BothTutorialsAreSkippedOneByOneAndStayAway) {
  begin(35);
  playEvent(EVENT_MOON, 7);
  events().setMoonCounter(6, 10);
  comeBack();
  PLAY("until Buy more gifts; press FULL; wait 1");
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  EXPECT_FALSE(gearWorks());
  EXPECT_NEAR(offset(), -520, 0.01);
  PLAY("press Skip; absent Buy more gifts; press Skip; wait 1; absent Skip");
  EXPECT_TRUE(gearWorks());
  EXPECT_TRUE(isFree());

  comeBack();
  PLAY("wait 2; absent Skip; press moon/plusb.png");
  EXPECT_EQ(sight::popups(), std::vector<int>{PARALLEL_GET_MORE});
}

// The tutorial is due and the time is already up. map() looks for the layer on the screen at each
// call, so the checks see whichever map is there after the three seconds.
TEST_F(EventWorlds, OneThatRunsOutUnderATutorialLeavesAFreeMainMap) {
  begin(35);
  playEvent(EVENT_FIREWORK, 1);
  events().setParallelTimer("0");
  comeBack();
  pass(3);
  EXPECT_FALSE(map().inEventWorld());
  EXPECT_EQ(events().getState(), PARALLEL_READY);
  EXPECT_TRUE(isFree());
}

TEST_F(EventWorlds, TheFireworksLeaveNoSparksBehind) {
  begin(35);
  playEvent(EVENT_MOON, 18);
  comeBack();
  pass(30);
  // The display is taken to be the last child of the HUD, so a node added to that layer after it
  // would be counted in its place.
  size_t sprites = map().hudLayer->children().back()->children().size();
  EXPECT_GT(sprites, 10u);
  // The limit is 5 x 92 = 460 sprites. Sparks that were never removed would pile up over the 30
  // seconds and exceed it.
  EXPECT_LT(sprites, 5u * (2 + 70 + 20)) << "for each rocket: itself, its burst, one round of sparks and its trail";
}

// The news removes the prize popup before it is claimed. The info button has to bring the prize
// back, and it is the claim that ends the event.
TEST_F(EventWorlds, APrizeThatNewsHasPushedAsideCanStillBeClaimed) {
  begin(35);
  store::set(key::isFireworksTutStart, false);
  playEvent(EVENT_FIREWORK, 18);
  comeBack();
  PLAY("until Claim!; wait 1");
  PopUpManager::getSingleton()->removeAllAndPopCallback(nullptr, PURCHASE_FAIL);
  PLAY("wait 1; key back; wait 1; press info.png; wait 1; press Claim!");
  EXPECT_EQ(events().getState(), PARALLEL_EXPIRED);
}

// Setting the floor back to 1 leaves two prizes due at level 10, which must come one after the
// other, and then no more. At 18 two further floors and the final prize follow; that last one
// raises the gems from 50 to 90 and NumColumn from 2 to 3.
TEST_F(EventWorlds, EveryFloorsPrizeStaysDueUntilItIsClaimed) {
  begin(35);
  store::set(key::isFireworksTutStart, false);
  playEvent(EVENT_FIREWORK, 10);
  store::set(key::fireworkFloor, 1);
  comeBack();
  PLAY("until Floor 1; wait 1; press Claim!; stored NumMinebug 2; until Floor 2; wait 1; press Claim!; stored gems 50");
  PLAY("wait 1; absent Claim!");

  events().setParallelProgressLevel(18);
  comeBack();
  PLAY("until Floor 3; wait 1; press Claim!; stored NumRow 2; until You did; wait 1");
  PLAY("press Claim!; stored NumColumn 2; until Your Prize:; wait 1; press Claim!; stored gems 90; stored NumColumn 3");
}

TEST_F(EventWorlds, TheLastPrizeBringsThoseOfFloorsThatWerePassedOver) {
  begin(35);
  store::set(key::isMoonTutStart, false);
  playEvent(EVENT_MOON, 18);
  store::set(key::fireworkFloor, 3);
  // The final prize is opened before the prizes of the floors have had time to appear. Claiming it
  // has to pay for those floors too: NumColumn reaches 3 just as it does when each prize is
  // claimed by itself.
  comeBack();
  map().showPopUp(PARALLEL_PRIZE);
  PLAY("wait 1; press Claim!; stored NumRow 2; stored NumColumn 3; stored gems 60");
}

// The player arrives on the main map with the event's time already over. The event's button must
// still lead to the prize, and after the claim another event takes its place.
TEST_F(EventWorlds, OneWhoseTimeIsUpWaitsUntilItsPrizeIsClaimed) {
  begin(35);
  for (auto [event, progress] : {std::pair{EVENT_VIPPAS_ROOM, 11}, {EVENT_FIREWORK, 9}}) {
    playEvent(event, progress);
    store::set(key::isFireworksTutStart, false);
    store::set(key::fireworkFloor, 2);
    events().setParallelTimer("0");
    events().setIsParallel(false);
    const int gems = store::get(key::gems, 0);
    comeBack();
    PLAY("wait 3; press Quest!; until Claim!; wait 3; press Claim!; wait 4");
    EXPECT_GT(store::get(key::gems, 0), gems) << event;
    EXPECT_NE(events().getParallelEventNum(), event);
    EXPECT_FALSE(map().inEventWorld());
  }
}

// The map was built while the event still ran, so its button is out of date when pressed. Within
// 1.1 seconds it must carry the next event's name, and pressing it must offer that one without
// entering it.
TEST_F(EventWorlds, OneThatEndsWhileTheMainMapIsOpenLeavesItsButtonToTheNext) {
  begin(35);
  playEvent(EVENT_VIPPAS_ROOM, 3);
  events().setIsParallel(false);
  comeBack();
  PLAY("wait 2; until Vippa's Quest!");
  events().setParallelTimer("0");
  PLAY(
      "press Vippa's Quest!; wait 1.1; absent Vippa's Quest!; press Moon Quest!; until Help Vippa get to outer space!");
  EXPECT_FALSE(map().inEventWorld());
}

// The event is running, yet at level 15 its button has to stay hidden.
TEST_F(EventWorlds, OneThatRunsIsNotOfferedToANewGame) {
  begin(15);
  playEvent(EVENT_VIPPAS_ROOM, 3);
  events().setIsParallel(false);
  comeBack();
  EXPECT_FALSE(map().eventButton->visible);
}

TEST_F(EventWorlds, ATapOnTheEventsPictureReachesNoLevelUnderIt) {
  begin(35);
  playEvent(EVENT_AIRSHIP, 1);
  events().setIsParallel(false);
  comeBack();
  pass(0.5f);
  const Vec2 picture = map().eventButtonArt->toWorld(map().eventButtonArt->size.at(0.5f, 0.8f));
  // The point must lie on the picture but outside the button's own area, or the tap would prove
  // nothing about the picture.
  ASSERT_FALSE(map().eventButton->hit(picture));
  // Level 30 is moved right under the point, so a tap that went through would open a popup or fail
  // to enter the event.
  map().levelButton(30)->position = map().levelsLayer->toLocal(picture);
  input::tap(picture);
  EXPECT_TRUE(events().getIsParallel());
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  EXPECT_EQ(events().getParallelCurrentLevel(), 1);
}

}  // namespace
