/*
 * Checks purchases, rewarded videos and interstitials against a simulated Java side whose calls
 * the tests can read and whose reports they make themselves. A purchase goes from buyProduct() to
 * Java with a store id and comes back through purchaseReported(), which notes it; the grant
 * follows when the tasks run or at the next start. Several tests kill or restart the game between
 * the note and the grant, because a paid product must be granted once, neither lost nor doubled.
 * The video tests follow the same path from the request over the reported watching to the reward.
 */
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "economy/popup_id.h"
#include "engine/glogic.h"
#include "popups/popup_manager.h"
#include "tests/economy/economy.h"

using namespace stage;

namespace {

// A player on the map, whose store gives no answers: the tests do.
struct Purchases : GameWithJava {
  void SetUp() override {
    PLAY("player 3; java network off; java purchase cancelled");
    arrive();
    PLAY("java network on");
  }
};

// Two results that are no popup ids, so that newsShown() can answer with a single number.
constexpr int noPopup = 0, newMap = -1;

int newsShown() {
  // Asked first, because a change of the map counts as the news whatever popups there are.
  if (sight::screen() == "transition") return newMap;
  return sight::popups().empty() ? noPopup : sight::popups().back();
}

TEST_F(Purchases, GiveWhatWasPaidFor) {
  // A product is found by its key or its store id, in capitals or not. OFFER01 has the store id
  // "offeor01", and that spelling is what Java must receive. The unknown "gems99" is sent with an
  // empty id, brings nothing and ends in the failure popup.
  struct {
    const char *reported, *storeId;
    int gems, hammers = 0, rows = 0;
    PopUpId soldBy = GEM_STORE;
    int news = PURCHASE_GEMS_DONE;
  } cases[] = {
      {"gems99", "", 0, 0, 0, GEM_STORE, PURCHASE_FAIL},
      {"ADSOFF", "adsoff", 0, 0, 0, REMOVE_ADS_OFFER, PURCHASE_OFFER_DONE},
      {"GEMS01", "gems01", 20},
      {"gems01", "gems01", 20},
      {"GEMS02", "gems02", 60},
      {"GEMS03", "gems03", 105},
      {"GEMS04", "gems04", 220},
      {"GEMS05", "gems05", 460},
      {"GEMS06", "gems06", 1220},
      {"GEMS07", "gems07", 2500},
      {"OFFER01", "offeor01", 50, 3, 0, MAGICAL_DEAL_OFFER, noPopup},
      {"offeor01", "offeor01", 50, 3, 0, BALLOON_DEAL_OFFER, noPopup},
      {"OFFER02", "offer02", 100, 3, 0, MAGICAL_DEAL_OFFER, noPopup},
      {"OFFER03", "offer03", 100, 3, 3, SPECIAL_DEAL_OFFER, newMap},
  };
  for (auto& one : cases) {
    SCOPED_TRACE(one.reported);
    // Removed in each round, so that the check at the end cannot pass on the flag of an earlier
    // row.
    store::remove(key::isFirstTimeBuy);
    // The amounts run on through the rows, so only the differences are compared.
    const int gems = inventory().gems, hammers = inventory().minebugCount, rows = inventory().rowCount;
    PopUpManager::getSingleton()->clearPopUps();
    PLAY("popup " + std::to_string(one.soldBy) + "; wait 0.6");
    purchases().buyProduct(one.reported);
    EXPECT_EQ(javaCalls("inAppBuyProduct"), Texts{one.storeId});
    purchases().purchaseReported(one.reported);
    // Waits for the selling popup to be closed or covered, for 2 seconds at most. The result is
    // not checked here, since newsShown() tells whether the right thing came.
    passUntil([&] { return sight::popups() != std::vector<int>{one.soldBy}; }, 2);
    pass(0.2f);
    EXPECT_EQ(newsShown(), one.news);
    EXPECT_EQ(inventory().gems - gems, one.gems);
    EXPECT_EQ(inventory().minebugCount - hammers, one.hammers);
    EXPECT_EQ(inventory().rowCount - rows, one.rows);
    EXPECT_EQ(store::get(key::isLobbyOffer, false), one.news == newMap);
    EXPECT_TRUE(store::get(key::isFirstTimeBuy, false));
  }
}

TEST_F(Purchases, ShowThePricesOfTheStore) {
  // Prices are separated by # in the order of the products, and an empty field means that none is
  // known: the fourth is empty, so gems4 shows "Loading" while gems7 keeps its place.
  purchases().setProductVectorData("1 €#2 €#3 €##5 €#6 €#7 €#8 €#9 €", "");
  using enum Product;
  const std::pair<Product, const char*> prices[] = {{gems1, "1 €"},      {gems4, "Loading"},   {gems7, "7 €"},
                                                    {firstOffer, "8 €"}, {buyersOffer, "9 €"}, {lobbyOffer, "Loading"},
                                                    {adsOff, "Loading"}};
  for (auto [product, price] : prices) EXPECT_EQ(purchases().priceText(product), price) << productRow(product).key;
  // Reading the calls also empties their list, so this drops the requests made so far and the
  // counts below start from zero.
  javaCalls("inAppsRequestProducts");
  purchases().requestProducts();
  // The seven signs after the fourth price lead to field 11, which belongs to adsOff. The two
  // fields after it have no product and are ignored.
  purchases().setProductVectorData("###4 €#######11 €#12 €#13 €", "a");
  EXPECT_EQ(purchases().priceText(adsOff), "11 €");
  EXPECT_EQ(javaCalls("inAppsRequestProducts").size(), 1u);
  purchases().requestProducts();
  EXPECT_TRUE(javaCalls("inAppsRequestProducts").empty());
  // The request before this one did not reach Java; a purchase that is still to be consumed lets
  // the next one through.
  purchases().setproductPurchasedButNotConsumed(true);
  purchases().requestProducts();
  EXPECT_EQ(javaCalls("inAppsRequestProducts").size(), 1u);
}

TEST_F(Purchases, EachButtonBuysTheProductWhosePriceItShows) {
  // Every product costs its own id.
  purchases().setProductVectorData("gems01#gems02#gems03#gems04#gems05#gems06#gems07#offeor01#offer02#offer03#adsoff",
                                   "");
  const struct {
    PopUpId popup;
    bool hasBought;
    std::string storeId;
  } buttons[] = {{GEM_STORE, false, "gems01"},          {GEM_STORE, true, "gems02"},
                 {GEM_STORE, true, "gems06"},           {MAGICAL_DEAL_OFFER, false, "offeor01"},
                 {BALLOON_DEAL_OFFER, true, "offer02"}, {SPECIAL_DEAL_OFFER, false, "offer03"},
                 {REMOVE_ADS_OFFER, false, "adsoff"}};
  for (const auto& button : buttons) {
    // Whether the player has bought before decides which products are on sale: the gem store is
    // expected to offer gems01 only to one who has not.
    store::set(key::isFirstTimeBuy, button.hasBought);
    // Buttons are pressed by their text, which here is the price and therefore the store id.
    PLAY("popup " + std::to_string(button.popup) + "; wait 1; press " + button.storeId + "; wait 1");
    EXPECT_EQ(javaCalls("inAppBuyProduct"), Texts{button.storeId});
    PopUpManager::getSingleton()->clearPopUps();
  }
}

TEST_F(Purchases, FailWhenTheCallToTheStoreDoes) {
  // Either the Java method throws or there is no activity to call it on. Both must end in the
  // failure message instead of leaving the player waiting.
  for (const char* fault : {"java throwing inAppBuyProduct", "java activity gone"}) {
    PLAY("popup 20; until $0.99; " + std::string(fault));
    purchases().buyProduct("GEMS01");
    PLAY("until Purchase failed!; java throwing none; java activity there");
    PopUpManager::getSingleton()->clearPopUps();
  }
}

TEST_F(Purchases, ReportedWhileTheGameStandsStillAreGrantedLater) {
  // The reports come from another thread, as they may while the game's own thread stands still.
  // Joining it makes sure that all three are noted before the gems are read.
  std::thread([&] {
    purchases().purchaseReported("GEMS03");
    purchases().purchaseReported("GEMS03");
    purchases().purchaseReported("OFFER01");
  }).join();
  EXPECT_EQ(inventory().gems, 20);
  restart();  // the process was killed before the next frame
  EXPECT_EQ(inventory().gems, 20 + 105 + 105 + 50);
  EXPECT_EQ(inventory().minebugCount, 3);
  pass(1);
  EXPECT_TRUE(sight::popups().empty()) << "on the splash screen";
  // A second restart finds nothing left to grant, so the sum stays at 280.
  restart();
  EXPECT_EQ(inventory().gems, 280);
}

TEST_F(Purchases, AreNotGrantedTwiceWhenTheirNoteComesBackDamaged) {
  store::set("ballast", std::string(100000, 'x'));
  store::flush();
  purchases().purchaseReported("GEMS01");
  runTasks();
  EXPECT_EQ(inventory().gems, 40);
  endProcess();
  std::string changes = files::read(inFolder("settings.plist.changes")).value();
  const std::string note = files::toBase64(key::purchasesToGrant);
  // Keys stand in the changes file as base64, and rfind takes the last entry of this one. Flipping
  // a bit in it makes the entry unreadable, and the older note of the same purchase must not be
  // granted again in its place: the gems stay at 20 + 20.
  changes[changes.rfind(note)] ^= 1;
  files::write(inFolder("settings.plist.changes"), changes);
  restart();
  pass(1);
  EXPECT_EQ(inventory().gems, 40);
}

// The process dies at any moment, while other threads flush: each reported purchase is granted or still to be granted.
TEST_F(Game, PurchasesAreGrantedOnceWheneverTheProcessDies) {
  // Without the screens, whose threads a copy of the process would lack.
  const auto openShop = [] {
    start();
    inventory();
    purchases();
    runTasks();
  };
  int granted = 0;
  for (int run = 0; run < 8; ++run) {
    // Through this pipe the child tells of each purchase it has reported, one sign for each, so
    // the parent knows the count after the child is dead.
    int reported[2];
    ASSERT_EQ(pipe(reported), 0);
    const pid_t child = fork();
    if (child == 0) {
      // A fork copies only the calling thread, so the child drops the copied game and opens its
      // own.
      endProcess();
      // Flushes an unrelated value again and again, so that the kill can also fall into a write by
      // another thread.
      std::thread([] {
        for (int i = 0;; ++i) {
          store::set("other", i);
          store::flush();
          usleep(200);  // or the others would seldom get their turn
        }
      }).detach();
      openShop();
      for (;;) {
        purchases().purchaseReported("OFFER01");
        // Written after the report has returned and before the grant: a sign therefore stands for
        // a purchase that must survive. _exit keeps the child from running on into the parent's
        // tests.
        if (write(reported[1], "!", 1) != 1) _exit(1);
        runTasks();
      }
    }
    // As long as the parent holds the writing end too, the reading loop below would never see the
    // end of the pipe.
    close(reported[1]);
    char signs[64];
    for (int i = 0; i < 5 + run; ++i) ASSERT_EQ(read(reported[0], signs, 1), 1);
    // Each run kills 700 microseconds later than the one before, to hit different moments between
    // report, note and grant.
    usleep(run * 700);
    kill(child, SIGKILL);
    // The child must be gone before the parent opens the same store.
    waitpid(child, nullptr, 0);
    int count = 5 + run;
    // Collects the signs written between the first 5 + run and the kill; read returns 0 once the
    // pipe is empty and closed.
    for (ssize_t more; (more = read(reported[0], signs, sizeof signs)) > 0;) count += int(more);
    close(reported[0]);
    granted += count;

    endProcess();
    openShop();
    // The last one may have been noted without being told.
    const int offers = inventory().minebugCount / 3;
    EXPECT_GE(offers, granted);
    // One more is allowed, as the child may die between the report and its sign.
    EXPECT_LE(offers, granted + 1);
    EXPECT_EQ(inventory().gems, 20 + 50 * offers);
    EXPECT_EQ(store::get(key::totalGemsBought, 0), 50 * offers);
    // Takes over the real number, so that an untold purchase is not counted as a surplus in the
    // next run. If 5 were told and 6 granted, the next run starts from 6.
    granted = offers;
  }
}

struct Videos : GameWithJava {};

// The cap is asked first, and a placement that has reached it is not asked whether a video is
// ready. A type without a placement, such as 4, makes no call at all.
TEST_F(Videos, AreOfferedWhenTheProviderHasThem) {
  struct {
    int type;
    const char* provider;
    bool offered;
    Texts placements;
    size_t questions;  // whether one is ready
  } cases[] = {
      {REWARDED_MOVES, "java video works", true, {"MovesPlacement"}, 1},
      {REWARDED_LIVES, "java video none", false, {"LivesPlacement"}, 1},
      {REWARDED_GEMS, "java video capped", false, {"GemsPlacement"}, 0},
      {4, "java video works", false, {}, 0},
  };
  for (auto& one : cases) {
    PLAY(one.provider);
    EXPECT_EQ(videos().canShowRewardedVideo(one.type), one.offered);
    EXPECT_EQ(javaCalls("isPlacementCappedReached"), one.placements);
    EXPECT_EQ(javaCalls("isRewardVideoReady").size(), one.questions);
  }
}

TEST_F(Videos, GiveTheirRewardAtOnceAndShowItLater) {
  PLAY("player 3; java video skipped");
  arrive();
  lives().deductLive();
  lives().deductLive();
  videos().showRewardedVideo(REWARDED_LIVES);
  // The reward comes inside this call, 5 - 2 + 1 = 4 lives, but the popup only with the next
  // frames.
  callExport("AppActivity.succesfullyWatched");
  EXPECT_EQ(javaCalls("showRewardVideo"), Texts{"LivesPlacement"});
  EXPECT_EQ(lives().getRemainingLives(), 4);
  EXPECT_TRUE(sight::popups().empty());
  pass(0.1f);
  EXPECT_EQ(sight::popups(), std::vector<int>{VIDEO_REWARD});

  videos().showRewardedVideo(REWARDED_GEMS);
  // The second report of the same video must not bring a second gem. The selected type stays set
  // until the popup is handled.
  for (int report = 0; report < 2; ++report) callExport("AppActivity.succesfullyWatched");
  EXPECT_EQ(inventory().freeGems, 1);
  EXPECT_EQ(videos().getTypeOfVideoSelected(), REWARDED_GEMS);
  pass(0.1f);
  EXPECT_EQ(videos().getTypeOfVideoSelected(), 0);

  lives().replenishAllLives();
  videos().showRewardedVideo(REWARDED_LIVES);
  callExport("AppActivity.succesfullyWatched");
  // With all lives full, the reward goes to the mailbox instead of being lost.
  EXPECT_EQ(game().getLivesOfMailbox(), 1);
}

TEST_F(Videos, GiveMovesOnceALevelAndWaitForAnOfferThatHasClosed) {
  PLAY("player 3; board goal order ea 200 | goal moves 1; autoplay 0");
  const int level = game().getCurrentLevel(), moves = gl().movemax;
  // The first video is watched before the offer to play on has appeared, so it adds no moves. The
  // second is watched with the offer open and adds 2, after which the popup is gone.
  for (bool outOfMoves : {false, true}) {
    if (outOfMoves) {
      PLAY("autoplay; until Play On!; wait 1");
    }
    EXPECT_TRUE(videos().isAllowRewardVideo(level));
    EXPECT_TRUE(videos().canShowRewardedVideo(REWARDED_MOVES));
    videos().showRewardedVideo(REWARDED_MOVES);
    pass(2);
    EXPECT_EQ(gl().movemax, outOfMoves ? moves + 2 : moves);
    EXPECT_TRUE(sight::popups().empty());
    PLAY("java video none");
  }
  // The reward is used up for this level only; the next one still allows it.
  EXPECT_FALSE(videos().isAllowRewardVideo(level));
  EXPECT_TRUE(videos().isAllowRewardVideo(level + 1));
  EXPECT_FALSE(videos().canShowRewardedVideo(REWARDED_MOVES));
}

// Progress 18 is not enough in the session that reaches it: only after a relaunch may an
// interstitial come. At 17 it may not, and a purchase ends it at 18 as well.
TEST_F(Economy, InterstitialsSpareNewcomersAndBuyers) {
  database().DeveloperMode(18);
  EXPECT_FALSE(videos().canShowInterstitial("level_failed_"));
  relaunch();
  EXPECT_TRUE(videos().canShowInterstitial("level_failed_"));
  database().DeveloperMode(17);
  EXPECT_FALSE(videos().canShowInterstitial("level_failed_"));
  database().DeveloperMode(18);
  purchases().purchaseSuccesfull("ADSOFF");
  EXPECT_FALSE(videos().canShowInterstitial("level_failed_"));
}

}  // namespace
