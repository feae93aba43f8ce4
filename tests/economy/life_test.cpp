/*
 * Plays one long life of a player, from the first launch over wins, lost lives, purchases, server
 * settings and side levels to an event, and restarts the application after each stage. diary()
 * writes the whole state as text, and expectTheSameAfterARestart() compares the text from before
 * open() with the one after it. The stages build on each other, so their order and amounts matter
 * to the later checks.
 */
#include <thread>

#include "core/words.h"
#include "tests/economy/economy.h"
#include "tests/state/outside.h"

using namespace stage;

namespace {

struct Life : GameWithServer {
  // Both members refer to the entries inside replies, so assigning to them during a test changes
  // what the server answers at the next open().
  test::Reply& settings = replies["rngtfocand.json"] = {200, R"({"config": {}})"};
  test::Reply& patches = replies["rlvlptcand.json"] = {200, R"({"lvlpatch": {}})"};

  // The application, from its icon to the end of the loading, without the time that the splash takes.
  void open() {
    download();
    launch();
    start();
    game().setCongigurationValues();
  }

  void win(int level) {
    PLAY("level " + std::to_string(level) + "; win");
    // ASSERT_TRUE leaves only win() when no popup comes; the test itself goes on and fails at its
    // later checks.
    ASSERT_TRUE(passUntil([] { return !sight::popups().empty(); }));
  }

  // All that a player owns and has reached.
  std::string diary() {
    std::string text;
    // The fold appends each value through std::to_string, so a bool is written as 0 or 1, and
    // wrapped numbers have to be passed with get().
    auto line = [&](const std::string& name, auto... values) {
      text += name;
      ((text += " " + std::to_string(values)), ...);
      text += "\n";
    };
    game().updateStarsVector();
    // A level chosen before the restart would otherwise make the two texts differ. It also means
    // that taking a diary changes the current level.
    game().setcurrentLevel(game().getProgressLevel());
    line("level", game().getProgressLevel(), game().getCurrentLevel(), game().totalFailsLevel);
    for (int score : database().GetScoresFromDb()) line("score", score);
    for (auto& [level, score] : database().getAllBalloonsScores()) text += "side level " + level + " " + score + "\n";
    for (int level : {101001, 101002, 101003}) line("side level open", game().okToUnlockLevel(level));
    for (const std::string& meta : game().levelMetaLines) text += meta + "\n";
    line("gems", inventory().gems.get(), inventory().freeGems.get(), store::get(key::totalGemsBought, 0));
    for (int item : {3, 4, 5, 10, 11, 12, 13, 14, 15}) {
      line("booster", item, toInt(inventory().NumOfBooster(item)), inventory().isPowerUpUnLocked(item),
           inventory().priceOfBooster(item));
    }
    // Lives that came back with the time are counted in first, so that both diaries describe the
    // same moment.
    lives().updateStatus();
    line("lives", lives().getRemainingLives(), lives().getFullLives(), lives().getRemainingSeconds(),
         shop().getUnlimitedLivesSecondsLeft());
    line("event", events().getState(), events().getParallelEventNum(), events().getParallelProgressLevel(),
         events().getParallelCurrentLevel(), events().getTimerRemainingSeconds(), events().getFireworksCounter(0));
    for (int score : events().getParallelScores()) line("event score", score);
    return text;
  }

  void expectTheSameAfterARestart() {
    const std::string before = diary();
    open();
    EXPECT_EQ(diary(), before);
  }
};

TEST_F(Life, IsAsItWasAfterEveryRestart) {
  PLAY("set IsGDPRShown true");
  open();
  EXPECT_EQ(game().getProgressLevel(), 1);
  EXPECT_EQ(inventory().gems, 20);
  expectTheSameAfterARestart();

  win(1);
  EXPECT_EQ(game().getProgressLevel(), 2);
  EXPECT_GT(database().SelectScoreFromUserDataForXLevel(1), 0);
  for (int i = 0; i < 4; ++i) lives().deductLive();
  expectTheSameAfterARestart();
  // One life is left of five; 3700 seconds bring back two, at 1800 each, and 100 seconds count
  // towards the next.
  game_clock::pass(hour + 100);
  lives().updateStatus();
  EXPECT_EQ(lives().getRemainingLives(), 3);
  expectTheSameAfterARestart();

  purchases().purchaseReported("OFFER03");
  // A reported purchase is only noted until the tasks run. Here they run at once, and 20 gems
  // become 120.
  runTasks();
  EXPECT_EQ(inventory().gems, 120);
  inventory().addRemoveItem(ITEM_GEMS, -inventory().priceOfBooster(ITEM_UNLIMITED_LIVES), "unlimited_lives");
  shop().unlockUnlimitedLives();
  expectTheSameAfterARestart();
  // No tasks run after this report, so the 105 gems must come from the note during the next
  // open(): 120 - 60 + 105 = 165.
  std::thread([&] { purchases().purchaseReported("GEMS03"); }).join();  // the store covers the game, which is killed
  open();
  EXPECT_EQ(inventory().gems, 165);
  expectTheSameAfterARestart();

  settings.body = R"({"config": {"row_pr": "5"}})";
  patches.body = R"({"lvlpatch": {"patch0x2_3": [["star1 2600"]]}})";
  open();
  game().setcurrentLevel(2);
  EXPECT_EQ(inventory().priceOfBooster(ITEM_ROW), 5);
  EXPECT_EQ(game().starScores[0], 2600);
  // The server now gives no answer, so the price of 5 and the 2600 points must survive from the
  // earlier download.
  settings.sent = patches.sent = test::Reply::none;
  expectTheSameAfterARestart();

  game().resetAllProgress(30);
  database().InsertBalloonLevels({101001, 101002});
  EXPECT_TRUE(game().okToUnlockLevel(101001) && !game().okToUnlockLevel(101002));
  win(101001);
  expectTheSameAfterARestart();
  EXPECT_TRUE(game().okToUnlockLevel(101002) && !game().okToUnlockLevel(101003));

  events().setParallelEventNum(EVENT_VIPPAS_ROOM);
  events().startPlay();
  // Level 1 of event 1, as event levels are numbered event * 10000 + level.
  win(10001);
  events().setIsParallel(false);
  EXPECT_EQ(events().getParallelProgressLevel(), 2);
  events().setParallelCurrentLevel(2);
  expectTheSameAfterARestart();
  game_clock::pass(3 * day);
  arrive();
  pass(2);
  EXPECT_EQ(events().getParallelEventNum(), EVENT_MOON);
  EXPECT_EQ(events().getParallelProgressLevel(), 1);
  expectTheSameAfterARestart();
}

}  // namespace
