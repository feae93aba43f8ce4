#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "stage/log.h"
#include "tests/economy/economy.h"

using namespace stage;

namespace {

struct Purchases : Economy {
  Purchases() {
    launch();
    heard();
  }
};

TEST_F(Purchases, GiveWhatWasPaidFor) {
  struct {
    const char *key, *storeId;
    int gems, hammers, rows, notice;
  } cases[] = {
      {"GEMS01", "gems01", 20, 0, 0, 0},    {"GEMS02", "gems02", 60, 0, 0, 0},    {"GEMS03", "gems03", 105, 0, 0, 0},
      {"GEMS04", "gems04", 220, 0, 0, 0},   {"GEMS05", "gems05", 460, 0, 0, 0},   {"GEMS06", "gems06", 1220, 0, 0, 0},
      {"GEMS07", "gems07", 2500, 0, 0, 0},  {"OFFER01", "offeor01", 50, 3, 0, 2}, {"OFFER02", "offer02", 100, 3, 0, 2},
      {"OFFER03", "offer03", 100, 3, 3, 1}, {"ADSOFF", "adsoff", 0, 0, 0, 0},     {"gems01", "", 0, 0, 0, 0},
  };
  for (auto& one : cases) {
    SCOPED_TRACE(one.key);
    store::remove(key::isFirstTimeBuy);
    const int gems = inventory().gems, hammers = inventory().minebugCount, rows = inventory().rowCount;
    purchases().buyProduct(one.key);
    purchases().purchaseReported(one.key);
    step(0);
    step(0);
    EXPECT_EQ(heard(), (std::vector<std::string>{std::string("buyProduct ") + one.storeId,
                                                 "purchaseSuccesfull " + std::to_string(one.notice)}));
    EXPECT_EQ(inventory().gems - gems, one.gems);
    EXPECT_EQ(inventory().minebugCount - hammers, one.hammers);
    EXPECT_EQ(inventory().rowCount - rows, one.rows);
    EXPECT_EQ(store::get(key::isLobbyOffer, false),
              one.notice == 1 || one.key == std::string("ADSOFF") || !*one.storeId);
    EXPECT_TRUE(store::get(key::isFirstTimeBuy, false));
  }
}

TEST_F(Purchases, ShowThePricesOfTheStore) {
  purchases().setProductVectorData("1 €#2 €#3 €##5 €#6 €#7 €#8 €#9 €", "");
  std::pair<int, const char*> slots[] = {{0, "1 €"}, {3, "Loading"}, {6, "7 €"},      {7, "Loading"},  {8, "Loading"},
                                         {9, "8 €"}, {10, "9 €"},    {11, "Loading"}, {-1, "Loading"}, {12, "Loading"}};
  for (auto [slot, price] : slots) EXPECT_EQ(purchases().priceText(slot), price) << slot;
  purchases().requestProducts();
  purchases().setProductVectorData("###4 €#######11 €#12 €#13 €", "a");
  EXPECT_EQ(purchases().priceText(8), "11 €");
  EXPECT_EQ(heard(), std::vector<std::string>{"requestProductsJNI"});
  purchases().requestProducts();
  EXPECT_TRUE(heard().empty());
  purchases().setproductPurchasedButNotConsumed(true);
  purchases().requestProducts();
  EXPECT_EQ(heard(), std::vector<std::string>{"requestProductsJNI"});
}

TEST_F(Purchases, ReportedWhileTheGameStandsStillAreGrantedLater) {
  std::thread([&] {
    purchases().purchaseReported("GEMS03");
    purchases().purchaseReported("GEMS03");
    purchases().purchaseReported("OFFER01");
  }).join();
  EXPECT_EQ(inventory().gems, 20);
  relaunch();  // the process was killed before the next frame
  EXPECT_EQ(inventory().gems, 20 + 105 + 105 + 50);
  EXPECT_EQ(inventory().minebugCount, 3);
  EXPECT_EQ(heard(), std::vector<std::string>{"requestProductsJNI"});
  relaunch();
  EXPECT_EQ(inventory().gems, 280);
}

// The process dies at any moment, while other threads flush: each reported purchase is granted or still to be granted.
TEST_F(Purchases, AreGrantedOnceWheneverTheProcessDies) {
  int granted = 0;
  for (int run = 0; run < 8; ++run) {
    int reported[2];
    ASSERT_EQ(pipe(reported), 0);
    const pid_t child = fork();
    if (child == 0) {
      restart();
      std::thread([] {
        for (int i = 0;; ++i) {
          store::set("other", i);
          store::flush();
        }
      }).detach();
      launch();
      for (;;) {
        purchases().purchaseReported("OFFER01");
        if (write(reported[1], "!", 1) != 1) _exit(1);
        step(0);
      }
    }
    close(reported[1]);
    char signs[64];
    for (int i = 0; i < 5 + run; ++i) ASSERT_EQ(read(reported[0], signs, 1), 1);
    usleep(run * 700);
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    int count = 5 + run;
    for (ssize_t more; (more = read(reported[0], signs, sizeof signs)) > 0;) count += int(more);
    close(reported[0]);
    granted += count;

    relaunch();
    // The last one may have been noted without being told.
    const int offers = inventory().minebugCount / 3;
    EXPECT_GE(offers, granted);
    EXPECT_LE(offers, granted + 1);
    EXPECT_EQ(inventory().gems, 20 + 50 * offers);
    EXPECT_EQ(store::get(key::totalGemsBought, 0), 50 * offers);
    granted = offers;
  }
}

struct Videos : Economy {
  Videos() {
    launch();
    heard();
  }
};

TEST_F(Videos, AreOfferedWhenTheProviderHasThem) {
  struct {
    int type;
    bool capped, ready, offered;
    std::vector<std::string> asked;
  } cases[] = {
      {REWARDED_MOVES, false, true, true, {"isPlacementCappedReached MovesPlacement", "isRewardVideoReady"}},
      {REWARDED_LIVES, false, false, false, {"isPlacementCappedReached LivesPlacement", "isRewardVideoReady"}},
      {REWARDED_GEMS, true, true, false, {"isPlacementCappedReached GemsPlacement"}},
      {4, false, true, false, {}},
  };
  for (auto& one : cases) {
    calls.capped = one.capped;
    calls.videoReady = one.ready;
    EXPECT_EQ(videos().canShowRewardedVideo(one.type), one.offered);
    EXPECT_EQ(heard(), one.asked);
  }
}

TEST_F(Videos, GiveTheirRewardAtOnceAndShowItLater) {
  lives().deductLive();
  lives().deductLive();
  videos().showRewardedVideo(REWARDED_LIVES);
  std::thread([&] { videos().giveReward(); }).join();
  EXPECT_EQ(lives().getRemainingLives(), 4);
  EXPECT_EQ(heard(), std::vector<std::string>{"showRewardVideo LivesPlacement"});
  step(0);
  EXPECT_EQ(heard(), (std::vector<std::string>{"reloadPopUps", "ShowPopUp 241"}));

  videos().showRewardedVideo(REWARDED_GEMS);
  std::thread([&] { videos().giveReward(); }).join();
  EXPECT_EQ(inventory().freeGems, 1);
  EXPECT_EQ(videos().getTypeOfVideoSelected(), REWARDED_GEMS);
  step(0);
  EXPECT_EQ(videos().getTypeOfVideoSelected(), 0);
  videos().giveReward();
  EXPECT_EQ(inventory().freeGems, 1);
}

TEST_F(Videos, GiveMovesOnceALevel) {
  present(make<Scene>());
  step(0);
  for (bool open : {false, true}) {
    if (open) calls.popups = {scene()};
    videos().setAllowRewardVideo(1, true);
    videos().showRewardedVideo(REWARDED_MOVES);
    heard();
    videos().giveReward();
    pass(0.3f);
    EXPECT_EQ(heard(),
              open ? (std::vector<std::string>{"aboutToLosePlus 2", "closePopUp"}) : std::vector<std::string>());
    EXPECT_FALSE(videos().isAllowRewardVideo(1));
    EXPECT_TRUE(videos().isAllowRewardVideo(2));
  }
}

TEST_F(Videos, InterstitialsSpareNewcomersAndBuyers) {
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
