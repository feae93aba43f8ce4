/*
 * Checks everything that is sold for gems: that it is paid for exactly once, and not by a tap that
 * the player did not mean. A table lists the sales, and the same tests run over each row: they
 * bring the game to the offer with a chosen number of gems, tap in some awkward way, and then
 * count the gems and ask the row whether the goods have arrived. The tests after them deal with
 * single offers: the gem counter, the price of a continue, videos, lives that come back by
 * themselves, and gifts for an event.
 */
#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/purchases.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "tests/popups/popups.h"

using namespace stage;

namespace {

struct Sale {
  const char* name;
  const char* steps;
  PopUpId popup;
  ItemType item;
  const char* button;  // words on it
  int price;
  // Must be false until the sale, because the test with one gem too few relies on it.
  bool (*granted)();
};

// The steps of a row must leave the player in need of what is sold: no hammers, no lives, a spin
// that is not free yet, or a floor that lacks gifts.
const Sale sales[] = {
    {"continue", "player 12; board goal moves 1; autoplay; until Play On!", ABOUT_TO_LOSE, ITEM_CONTINUE_MOVES, "20",
     20, [] { return popups().popupStack.empty(); }},
    {"hammers", "player 12; set NumMinebug 0; level 11", BUY_BOOSTER, ITEM_MINEBUG, "40", 40,
     [] { return store::get(key::NumMinebug, 0) == 3; }},
    {"refill", "player 12; set lives 0; set lastRecordedTimeId \"1767268800\"", GET_LIVES, ITEM_LIVES, "30", 30,
     [] { return store::get(key::lives, 0) == 5; }},
    {"unlimited", "player 12", GET_LIVES, ITEM_UNLIMITED_LIVES, "60", 60,
     [] { return ShopManager::getSingleton()->isLivesUnlimited(); }},
    {"spin", "player 12; set freeSpinUnDate \"1767300000\"", DAILY_SPIN, ITEM_DAILY_SPIN, "100", 100,
     [] { return popups().bottomFrame()->child("unclaimed") != nullptr; }},
    {"portal", "player 61; set portalUnDate \"1767355200\"", UNLOCK_PORTAL, ITEM_UNLOCK_EPISODE, "longGreen.png", 60,
     [] { return !store::get(key::isPortalLocked, true); }},
    {"gifts",
     "player 25; set _parallelProgressLevel 7; set fireworksCounters4 40; set fireworksCounters5 30; set "
     "fireworksCounters6 20",
     PARALLEL_GET_MORE, ITEM_EXTRA_GIFTS, "Get Now!", 30,
     [] {
       // The three levels hold 40, 30 and 20 gifts, 90 in all. The 30 that are bought fill the
       // floor to 120, which moves the progress from 7 to 8.
       return ParallelManager::getSingleton()->getParallelProgressLevel() == 8 && event_floors::gifts(2).have == 120;
     }},
};

struct Tapping : Popups {
  // The next one may come after so many seconds.
  void tapInRow(Vec2 at, float seconds) {
    // The finger stays down for 0.1 seconds, and the rest of the time passes after it is lifted.
    // The time given therefore runs from one touch to the next and must not be less than 0.1.
    input::down(0, at);
    pass(0.1f);
    input::up(0, at);
    pass(seconds - 0.1f);
  }
};

struct Selling : Tapping, testing::WithParamInterface<Sale> {
  Vec2 offer(int gems) {
    begin(GetParam().steps);
    // Adds the difference to what the player already has, so that exactly the wanted number is
    // left.
    inventory().addRemoveItem(ITEM_GEMS, gems - inventory().gems, "test");
    // Set before the popup opens, because one popup serves several items and builds its offer for
    // this one.
    inventory().currentItemType = GetParam().item;
    open({GetParam().popup});
    return sight::button(GetParam().button).value().at;
  }
};

TEST_P(Selling, CostsItsPriceOnceHoweverTheButtonIsHit) {
  // Enough for three sales, so that a second one would show. At a price of 20 the player has 61
  // gems and must keep 41.
  const Vec2 button = offer(3 * GetParam().price + 1);
  input::tap(button);
  input::tap(button);
  // The back key comes while the sale is under way and must neither undo it nor count as a
  // refusal, which the counter below would show. The daily spin is left out of this.
  if (GetParam().popup != DAILY_SPIN) input::key(Key::back);
  pass(0.05f);
  input::tap(button);
  pass(1);
  EXPECT_TRUE(GetParam().granted());
  EXPECT_EQ(game().loseCloseCounter, 0);
  // After the restart the gems are those that were saved.
  restart();
  EXPECT_EQ(inventory().gems, 2 * GetParam().price + 1);
}

TEST_P(Selling, OpensTheStoreWhenOneGemIsMissing) {
  tap(offer(GetParam().price - 1));
  // The store opens over the offer, which stays beneath it.
  EXPECT_THAT(sight::popups(), ElementsAre(GetParam().popup, GEM_STORE));
  EXPECT_EQ(inventory().gems, GetParam().price - 1);
  EXPECT_FALSE(GetParam().granted());
}

TEST_P(Selling, BuysNothingWithAFingerThatWasDownWhenAnotherPopupCame) {
  const Vec2 button = offer(GetParam().price);
  // The touch begins on the button, but by the time it ends another popup lies over it.
  input::down(0, button);
  popups().ShowPopUp(VIDEO_FAIL);
  input::up(0, button);
  EXPECT_EQ(inventory().gems, GetParam().price);
}

TEST_P(Selling, HearsNoQuickRowButTwoTapsASecond) {
  const Vec2 button = offer(GetParam().price), nothing{1, 1};
  // A tap beside the button counts for the row as well: the first one on the button comes only 0.3
  // seconds later and is already too quick.
  tapInRow(nothing, 0.3f);
  // Six taps at each pace, the slowest 0.35 seconds apart, and none of them may buy.
  for (float seconds : {0.15f, 0.2f, 0.3f, 0.35f})
    for (int taps = 6; taps > 0; --taps) tapInRow(button, seconds);
  EXPECT_EQ(inventory().gems, GetParam().price);
  // Half a second after the last tap, wherever that was, the button sells again.
  tapInRow(nothing, 0.5f);
  input::down(0, button);
  input::down(1, nothing);  // the hand that holds the phone
  input::up(0, button);
  // The sale is made when the first finger is lifted, though the second is still down.
  EXPECT_EQ(inventory().gems, 0);
  input::up(1, nothing);
}

TEST_P(Selling, HearsNoTapThatCameBeforeItWasSeenAgain) {
  const Vec2 button = offer(GetParam().price);
  open({VIDEO_FAIL});
  popups().closeCallback();
  // The offer has been uncovered for only 0.3 seconds, too short for a tap to be meant for it.
  pass(0.3f);
  tap(button);
  EXPECT_EQ(inventory().gems, GetParam().price);
}

INSTANTIATE_TEST_SUITE_P(ForGems, Selling, testing::ValuesIn(sales), [](const auto& row) { return row.param.name; });

TEST_F(Tapping, WhatATapHasOpenedSellsHalfASecondLater) {
  begin("player 23; set gems 100");
  // The same tap 0.3 seconds after the popup was asked for leaves the 100 gems alone; after 0.5 it
  // spends 40.
  for (auto [seconds, gems] : {std::pair{0.3f, 100}, {0.5f, 60}}) {
    PLAY("press 22; wait 1");
    tapInRow(sight::button("+").value().at, seconds);
    // Given as a fixed place, as a player would tap it who does not look at what has just opened.
    tapInRow({160, 162}, 1);
    EXPECT_EQ(inventory().gems, gems);
    popups().clearPopUps();
  }
}

TEST_F(Tapping, WhatComesByItselfOverTheStoreSellsNothingUnseen) {
  begin("player 23; set gems 100; set freeSpinUnDate \"1767300000\"");
  // The spin costs all 100 gems, so 0 means that the tap was taken as meant.
  for (auto [seconds, gems] : {std::pair{0.1f, 100}, {0.5f, 0}}) {
    open({GEM_STORE});
    popups().ShowPopUp(DAILY_SPIN);
    pass(seconds);
    // This place belongs to the store as well as to the spin's button above it.
    tapInRow({160, 127}, 1);
    EXPECT_EQ(inventory().gems, gems);
    popups().clearPopUps();
  }
}

TEST_F(Popups, TheGemCounterLeavesWithTheBoosterThatWasBought) {
  begin("player 14");
  inventory().addRemoveItem(ITEM_GEMS, 100, "test");
  inventory().currentItemType = ITEM_STRIPE;
  open({LEVEL_START, BUY_BOOSTER});
  PLAY("press Get Now!; until OK; wait 1; press OK; wait 1");
  EXPECT_THAT(sight::popups(), ElementsAre(LEVEL_START));
  // The level start remains, but it has no use for the counter that came with the purchase.
  EXPECT_FALSE(popups().dimLayer->child("gemsMenu"));
}

TEST_F(Popups, OneGemCounterServesPopupsThatLieOverOneAnother) {
  begin("player 30; level 25");
  inventory().currentItemType = ITEM_STRIPE;
  open({ABOUT_TO_LOSE, LOSE, BUY_BOOSTER});
  // Each of the popups would bring a counter if none were there yet.
  EXPECT_EQ(std::ranges::count(popups().dimLayer->children(), "gemsMenu", &Node::name), 1);
}

TEST_F(Popups, TheGemCounterHidesWhileSomethingHangsOverIt) {
  begin("player 30; level 101002");
  open({ABOUT_TO_LOSE});
  for (int id : {MAGICAL_DEAL_OFFER, EVENT_QUIT_CONFIRM}) {
    open({id});
    // The counter is hidden, not removed, so it is still found by its name and can return when the
    // popup above closes.
    EXPECT_FALSE(popups().dimLayer->child("gemsMenu")->visible) << id;
    popups().closeCallback();
    pass(1);
    EXPECT_TRUE(popups().dimLayer->child("gemsMenu")->visible) << id;
  }
}

TEST_F(Popups, AFingerOnTheContinueBuysNothingAfterTheBackKey) {
  begin("player 12; level 11");
  open({ABOUT_TO_LOSE});
  const Vec2 button = sight::button("Play On!")->at;
  input::down(0, button);
  input::key(Key::back);
  // The second press comes at once and must not count as another refusal: the counter below stays
  // at 1.
  input::key(Key::back);
  input::up(0, button);
  pass(1);
  EXPECT_THAT(sight::popups(), ElementsAre(LOSE));
  // The 20 gems would have paid for the continue, so they show that lifting the finger bought
  // nothing.
  EXPECT_EQ(inventory().gems, 20);
  EXPECT_EQ(game().loseCloseCounter, 1);
}

TEST_F(Popups, ASaleOfMovesNamesThePriceThatWasAskedBefore) {
  begin("player 12; level 11");
  const std::string file = files::writable() + "prices.json";
  // With this count the second price applies, 30 after 40, and the popup announces the difference:
  // 10 of 40 are 25%.
  inventory().gameOverCount = 2;
  files::write(file, R"({"config": {"abt_lse1": "40", "abt_lse2": "30"}})");
  Configurations::getSingleton()->getConfigurationsJSON(file);
  open({ABOUT_TO_LOSE});
  PLAY("until -25%; until 40; until 30; key back; wait 1");

  popups().clearPopUps();
  // Equal prices are no sale, so no reduction of 0% may be shown.
  files::write(file, R"({"config": {"abt_lse1": "30", "abt_lse2": "30"}})");
  Configurations::getSingleton()->getConfigurationsJSON(file);
  open({ABOUT_TO_LOSE});
  PLAY("until 30; absent -0%");
}

TEST_F(Popups, NoContinueIsSoldWithoutALevel) {
  begin("player 12");
  // There is no level to continue, so the popup closes and the 20 gems stay.
  PLAY("popup 65; wait 1; press Play On!; wait 1; stored gems 20");
  EXPECT_THAT(sight::popups(), IsEmpty());
}

TEST_F(Popups, TheMovesOfAVideoEndTheOfferWhateverLiesOverItButNeverReviveALostLevel) {
  // Gives the reward straight after asking for the video, without waiting for one to play.
  auto reward = [&] {
    VideoManager::getSingleton()->showRewardedVideo(REWARDED_MOVES);
    VideoManager::getSingleton()->giveReward();
    pass(0.05f);
  };
  begin("player 12; board goal order ea 200 | goal moves 1; autoplay; until Play On!");
  open({ABOUT_TO_LOSE});
  reward();
  // The offer is already on its way out, so neither the button nor the back key may still do
  // something: no gems are taken and no refusal is counted.
  PLAY("press 20; key back; wait 1; stored gems 20");
  EXPECT_THAT(sight::popups(), IsEmpty());
  EXPECT_EQ(game().loseCloseCounter, 0);

  // Another popup lies over the offer when the reward comes, and both have to go.
  PLAY("autoplay; until Play On!; wait 1; popup 20; wait 1");
  reward();
  pass(1);
  EXPECT_THAT(sight::popups(), IsEmpty());

  // Here the offer was refused first. The level is lost, and the late reward must leave the loss
  // standing.
  PLAY("autoplay; until Play On!; wait 1; key back; wait 1");
  reward();
  pass(1);
  EXPECT_THAT(sight::popups(), ElementsAre(LOSE));
}

TEST_F(Popups, TheLivesPopupFollowsLivesThatComeWhileItIsOpen) {
  begin("player 30");
  auto& lives = *LivesCounter::getSingleton();
  while (lives.canPlay()) lives.deductLive();
  open({GET_LIVES});
  PLAY("until +5; until out of lives!");
  // One life comes back while all five are missing, so the open popup must now offer four.
  lives.addLive();
  PLAY("until +4; absent out of lives!");
}

TEST_F(Popups, LivesThatCameBackUnderThePopupAreNotSold) {
  begin("player 12; set gems 100");
  LivesCounter::getSingleton()->deductLive();
  open({GET_LIVES});
  // The missing life returns during the 1900 seconds. The press on the price then takes no gems
  // and leads to asking friends instead.
  PLAY("away 1900; press 30; wait 1; stored gems 100");
  EXPECT_EQ(popups().topId(), REQUEST_LIVES);
}

TEST_F(Popups, EverySecondRefusalMeetsADealAndBalloonLevelsAskEachTime) {
  begin("player 45; level 102001");
  // The deal needs products to show, which are set here by hand.
  inAppManager::getSingleton()->setProductVectorData("1#2#3#4#5#6#7#8#9#10#11", "");
  open({ABOUT_TO_LOSE});
  // Keeping on playing is no refusal: the next back key asks again, and only going back from the
  // question loses the level.
  PLAY("key back; until Are you sure?; wait 0.5; press Keep Playing!; wait 0.5; key back; until Are you sure?");
  PLAY("wait 0.5; key back; wait 1");
  EXPECT_THAT(sight::popups(), ElementsAre(ABOUT_TO_LOSE, LOSE));

  popups().clearPopUps();
  open({ABOUT_TO_LOSE});
  // This is the second refusal. The question comes first again, then the deal, and only closing
  // that leads to the loss.
  PLAY("key back; wait 0.5; key back; until Balloon Deal!; wait 0.5; key back; wait 1");
  EXPECT_THAT(sight::popups(), ElementsAre(ABOUT_TO_LOSE, LOSE));
}

TEST_F(Popups, BoughtGiftsGoToThePoorestLevelOfTheFloor) {
  begin("player 30; set gems 30");
  auto* events = ParallelManager::getSingleton();
  events->setParallelProgressLevel(6);
  // The level at index 5 is the poorest with 20 gifts. Together the three have 90, so the floor
  // lacks 30.
  for (auto [index, gifts] : {std::pair{4, 30}, {5, 20}, {6, 40}}) events->setFireworksCounter(index, gifts);
  inventory().currentItemType = ITEM_EXTRA_GIFTS;
  // The price is set by hand because the popup that makes the offer is not opened here.
  inventory().extraGiftsPrice = 30;
  popups().useGemsBuyBoosterCallback(nullptr);
  restart();
  EXPECT_EQ(inventory().gems, 0);
  // All 30 went to the poorest level, 20 and 30 making 50. Levels count from one here, so index 5
  // is level 6.
  EXPECT_EQ(event_floors::collected(6), 50);
  EXPECT_EQ(ParallelManager::getSingleton()->getParallelProgressLevel(), 7);
}

}  // namespace
