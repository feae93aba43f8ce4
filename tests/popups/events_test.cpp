// The popups of the portal, the events and the chests.
#include <map>

#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "map/map_layer.h"
#include "state/database.h"
#include "state/keys.h"
#include "tests/popups/popups.h"

using namespace stage;

namespace {

ParallelManager& events() { return *ParallelManager::getSingleton(); }

using Stock = std::map<std::string, int>;

// Reads what is saved, not what the managers hold, so a prize counts only once it has been stored.
// An item that was never saved counts as 0.
Stock storedStock() {
  Stock stock;
  for (const char* item : {key::gems, key::NumMinebug, key::NumRow, key::NumColumn, key::NumColorBombs})
    stock[item] = store::get(item, 0);
  return stock;
}

TEST_F(Popups, APrizeOfAnEventIsGivenOnceHoweverOftenItIsClaimed) {
  const struct {
    PopUpId popup;
    ParallelEvent event;
    int progress;
    Stock prize;
  } claims[] = {{PARALLEL_FLOOR_COMPLETE, EVENT_FIREWORK, 3, {}},
                {PARALLEL_FLOOR_COMPLETE, EVENT_FIREWORK, 5, {{key::NumMinebug, 2}}},
                {PARALLEL_FLOOR_COMPLETE, EVENT_FIREWORK, 9, {{key::gems, 30}}},
                {PARALLEL_FLOOR_COMPLETE, EVENT_FIREWORK, 13, {{key::NumRow, 2}}},
                {PARALLEL_FLOOR_COMPLETE, EVENT_FIREWORK, 17, {{key::NumColumn, 2}}},
                {PARALLEL_PRIZE, EVENT_FIREWORK, 18, {{key::gems, 40}, {key::NumMinebug, 1}, {key::NumColumn, 1}}},
                {PARALLEL_PRIZE,
                 EVENT_AIRSHIP,
                 11,
                 {{key::gems, 20}, {key::NumMinebug, 3}, {key::NumRow, 3}, {key::NumColorBombs, 3}}}};
  begin("player 22");
  for (const auto& claim : claims) {
    events().startPlay();
    events().setParallelEventNum(claim.event);
    events().setParallelProgressLevel(claim.progress);
    // Taken after the event has been set up and before the popup opens, so that any difference
    // comes from the claim.
    Stock expected = storedStock();
    for (const auto& [item, count] : claim.prize) expected[item] += count;

    open({claim.popup});
    // The back key must not throw the prize away: the button has to be there still.
    PLAY("key back; wait 0.5");
    for (const auto& [item, count] : claim.prize) EXPECT_TRUE(sight::shows("x" + std::to_string(count))) << item;
    // The place is kept because the popup is tapped there again after it has been reopened,
    // whether or not it still shows the button.
    const Vec2 button = sight::button("Claim!").value().at;
    input::tap(button);
    // The second tap comes within the same frame, before the popup had time to close.
    input::tap(button);
    pass(1.5f);
    popups().clearPopUps();
    open({claim.popup});
    input::tap(button);
    pass(1);
    popups().clearPopUps();
    EXPECT_EQ(storedStock(), expected) << "at level " << claim.progress;
  }
}

TEST_F(Popups, AnInvitationThatCameBeforeAReplayLeadsOnToIt) {
  begin("player 15");
  for (PopUpId next : {LEVEL_START, GET_LIVES}) {
    // The map has noted that a level start is to be reopened. The invitation then has no button to
    // play, and closing it leads on to that start.
    MapLayer::onScreen()->arrival.reopenLevelStart = true;
    open({PARALLEL_START});
    PLAY("absent Let's Play!; key back; wait 1");
    EXPECT_THAT(sight::popups(), ElementsAre(next));
    popups().clearPopUps();
    while (LivesCounter::getSingleton()->canPlay()) LivesCounter::getSingleton()->deductLive();
  }
}

TEST_F(Popups, AnEventThatHasEndedSellsNothing) {
  begin("player 25; set gems 100; level 50007; autoplay 0");
  events().startPlay();
  for (auto [offer, button, left] : {std::tuple{ABOUT_TO_LOSE, "Play On!", std::vector<int>{LOSE}},
                                     {PARALLEL_GET_MORE, "Get Now!", std::vector<int>{}}}) {
    open({offer});
    // The event ends while the offer is open. The tap must leave all 100 gems; in a level the loss
    // follows, on the map nothing does.
    events().setParallelTimer("0");
    PLAY(std::string("press ") + button + "; wait 1; stored gems 100");
    EXPECT_EQ(sight::popups(), left);
    popups().clearPopUps();
    events().startPlay();
  }
}

TEST_F(Popups, NobodyEntersAnEventThatDoesNotRun) {
  begin("player 22; set parallel_state 4");
  open({PARALLEL_START});
  // The invitation is already open when the event expires, so the tap itself has to notice it.
  events().expire();
  PLAY("press Let's Play!; until Go Back");
  EXPECT_EQ(events().getState(), PARALLEL_PLAYING);
}

TEST_F(Popups, APortalWhoseWaitEndsUnderTheStoreOpensForNothing) {
  begin("player 31; set portalUnDate \"1767355200\"");
  open({UNLOCK_PORTAL});
  // 20 gems do not pay for the portal, so the press opens the store. The 25 hours away outlast the
  // wait, and then the store and the portal's popup both give way to the celebration.
  PLAY("press longGreen.png; away 90000; wait 2; stored gems 20; stored isPortalLocked false");
  EXPECT_THAT(sight::popups(), ElementsAre(FACEBOOK_UNLOCK_NEW));
}

TEST_F(Popups, ThePortalsOwnButtonOpensItWithoutPayment) {
  begin("player 31; set portalUnDate \"1767355200\"");
  open({MORE_SETTINGS, UNLOCK_PORTAL});
  // The back key acts through the close item, and with this tag the item opens the portal instead
  // of only closing the popup.
  Popup::top()->closeItem->tag = 1;
  PLAY("key back; wait 1; stored gems 20; stored isPortalLocked false");
  EXPECT_THAT(sight::popups(), ElementsAre(NEW_LEVELS_UNLOCKED));
}

TEST_F(Popups, EveryWholeBalloonLeadsToTheFirstLevelThatIsNotWon) {
  begin("player 60");
  // 102001 is won below, so its balloon is popped. 999999 gets no balloon but keeps its place in
  // the numbering, which makes 102002 the third balloon and the first one not won.
  game().setChestLevelsVector({{102001}, {999999}, {102002}, {102003}});
  DatabaseHelper::getSingleton()->UpdateBalloonUserDataScores(102001, 1200, 1, 1);
  open({BALLOON_POP_START});
  EXPECT_EQ(game().getCurrentLevel(), 102002);
  PLAY("until balloon_3_bright.png; absent balloon_2.png");

  // The point lies within the balloon, measured from the corner of its picture. A popped balloon
  // must not react.
  input::tap(sight::find("balloon_1_popped.png").value().node->toWorld({24, 70}));
  EXPECT_EQ(popups().topId(), BALLOON_POP_START);
  // This balloon belongs to 102003, yet the tap starts 102002.
  input::tap(sight::find("balloon_4.png").value().node->toWorld({24, 70}));
  EXPECT_EQ(popups().topId(), LEVEL_START);
  EXPECT_EQ(game().getCurrentLevel(), 102002);
}

TEST_F(Popups, AChestsPopupOnlyShowsItsPrize) {
  begin("player 60");
  const Stock before = storedStock();
  game().setcurrentLevel(102005);
  open({BALLOON_POP_REWARDS});
  PLAY("wait 4; until x10; press Claim!; wait 1");
  // Showing and claiming here must not add to the stock, or the prize would be given by the popup
  // as well.
  EXPECT_EQ(storedStock(), before);
  EXPECT_EQ(game().getCurrentLevel(), game().findParentdependLevel(102005));
}

}  // namespace
