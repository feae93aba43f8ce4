#include <algorithm>
#include <chrono>
#include <thread>

#include "core/words.h"
#include "engine/api.h"
#include "stage/http.h"
#include "stage/log.h"
#include "tests/economy/economy.h"
#include "tests/server/server.h"

using namespace stage;

namespace {

constexpr long long hour = 3600, day = 24 * hour;

// The engine loses this level at its first attempt and wins it at the second.
const std::string board =
    "init 9 9 4\ngoal moves 3\ngoal score 2500\ncolors 4\n"
    "l1 ? 0,0 vvvvvvvv>^^^^^^^^>vvvvvvvv>^^^^^^^^>vvvvvvvv>^^^^^^^^>vvvvvvvv>^^^^^^^^>vvvvvvvv";

struct Attempt {
  bool won;
  int score;
};

struct Life : Economy {
  test::Reply settings{200, "{\"config\": {}}"}, patches{200, "{\"lvlpatch\": {}}"};
  test::Server server{[this](const test::Received& request) {
    return request.path.find("rlvlpt") == std::string::npos ? settings : patches;
  }};

  Life() {
    remoteHosts.content = server.url("").substr(std::string("https://").size());
    for (int level = 1; level <= 31; ++level) above.levels[level] = board;
    for (int level = 50001; level <= 50017; ++level) above.levels[level] = board;
    above.levels[101001] = board + "\nflags depend 0 main:29";
    above.levels[101002] = board + "\nflags depend 0 main:29 main:29-1";
    above.levels[101003] = "flags depend 0 main:29 main:29-1 main:29-2\nflags reward hammer:2\nflags noplay 1";
  }
  ~Life() { remoteHosts = {}; }

  // The application, from its icon to the map.
  void open() {
    restart();
    http::trust(server.certificate());
    folder.log.clear();
    launch();
    auto logged = [&](const char* text) {
      return std::ranges::any_of(folder.log, [=](auto& line) { return line.find(text) != std::string::npos; });
    };
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!((logged("CM.Err: Failed") || logged("CM.Success: JSON")) &&
             (logged("CM.Err: Lvl") || logged("CM.Success: Lvl")))) {
      ASSERT_LT(std::chrono::steady_clock::now(), end);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      runTasks();
    }
    game().setCongigurationValues();
    game().setcurrentLevel(game().getProgressLevel());
    lookAtMap();
  }

  void lookAtMap() {
    game().updateStarsVector();
    if (events().canStartPreview()) events().startPreview();
    if (events().canUnlockPreview()) events().unlockPreview();
    const int state = events().getState();
    if (events().getTimerRemainingSeconds() > 0) return;
    if (state == PARALLEL_PREVIEW_UNLOCKED || state == PARALLEL_PLAYING) return events().expire();
    if (state == PARALLEL_EXPIRED) events().readyToPlay();
  }

  std::vector<Attempt> attempts(int level) {
    calls.results.clear();
    for (const char* line : {"nophilemon 1", "gflags 0"}) apij2c(line);
    k3loadlevel(level);
    apij2c("initdone");
    apij2c("evaluate 2");
    std::vector<Attempt> attempts;
    for (const std::string& result : calls.results) {
      auto number = [&](const char* word) { return toInt(result.substr(result.find(word) + strlen(word))); };
      attempts.push_back({number(" gamestatus:") > 0, number(" score:")});
    }
    return attempts;
  }

  // An attempt costs a life, which a win gives back; without one the player waits for the next.
  void play(int level) {
    const bool inEvent = events().getIsParallel();
    inEvent ? events().setParallelCurrentLevel(level) : game().setcurrentLevel(level);
    const int number = inEvent ? events().getParallelCurrentLevelOffset() : level;
    auto all = attempts(number);
    ASSERT_TRUE(!all.empty() && all.back().won);
    for (const Attempt& attempt : all) {
      while (!lives().canPlay()) game_clock::pass(lives().getRemainingSeconds());
      if (!inEvent) inventory().setPowerUpsLockFlags(level);
      lives().deductLive();
      attempt.won ? win(level, attempt.score) : void(++game().totalFailsLevel);
      game().savePersistantOnUserDefaults();
    }
  }

  void win(int level, int score) {
    lives().addLive();
    if (events().getIsParallel()) {
      events().setParallelScoreLevel(level, score);
      events().setFireworksCounter(level - 1, score / 1000);
      return events().setParallelProgressLevel(level + 1);
    }
    if (game().isBalloonLevel(level)) return database().UpdateBalloonUserDataScores(level, score, 0, 1);
    game().totalFailsLevel = 0;
    database().InsertNewUserDataScoresV2(level + 1, 0);
    database().UpdateUserDataV2(level, score, true);
  }

  // All that a player owns and has reached.
  std::string diary() {
    std::string text;
    auto line = [&](const std::string& name, auto... values) {
      text += name;
      ((text += " " + std::to_string(values)), ...);
      text += "\n";
    };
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
    lives().updateStatus();
    line("lives", lives().getRemainingLives(), lives().getFullLives(), lives().getRemainingSeconds(),
         shop().getUnlimitedLivesSecondsLeft());
    line("event", events().getState(), events().getParallelEventNum(), events().getParallelProgressLevel(),
         events().getParallelCurrentLevel(), events().getTimerRemainingSeconds(), events().getFireworksCounter(0));
    for (int score : events().getParallelScores()) line("event score", score);
    return text;
  }

  void expectTheSameAfterARestart() {
    game().setcurrentLevel(game().getProgressLevel());
    const std::string before = diary();
    open();
    EXPECT_EQ(diary(), before);
  }
};

TEST_F(Life, IsAsItWasAfterEveryRestart) {
  open();
  EXPECT_EQ(std::ranges::count(above.events, "New_Install"), 1);
  EXPECT_EQ(game().getProgressLevel(), 1);
  EXPECT_EQ(inventory().gems, 20);
  expectTheSameAfterARestart();
  EXPECT_EQ(std::ranges::count(above.events, "New_Install"), 1);

  for (int level = 1; level <= 4; ++level) play(level);
  EXPECT_EQ(lives().getRemainingLives(), 1);
  EXPECT_GT(database().SelectScoreFromUserDataForXLevel(4), 2500);
  expectTheSameAfterARestart();
  game_clock::pass(hour + 100);
  lives().updateStatus();
  EXPECT_EQ(lives().getRemainingLives(), 3);
  expectTheSameAfterARestart();

  purchases().purchaseReported("OFFER03");
  step(0);
  EXPECT_EQ(inventory().gems, 120);
  inventory().addRemoveItem(ITEM_GEMS, -inventory().priceOfBooster(ITEM_UNLIMITED_LIVES), "unlimited_lives");
  shop().unlockUnlimitedLives();
  expectTheSameAfterARestart();
  std::thread([&] { purchases().purchaseReported("GEMS03"); }).join();  // the store covers the game, which is killed
  open();
  EXPECT_EQ(inventory().gems, 165);
  expectTheSameAfterARestart();

  settings.body = R"({"config": {"row_pr": "5"}})";
  patches.body = R"({"lvlpatch": {"patch0x5_3": [["goal score 2600"]]}})";
  open();
  EXPECT_EQ(inventory().priceOfBooster(ITEM_ROW), 5);
  EXPECT_EQ(std::ranges::count(game().levelMetaLines, "meta goal score 2600"), 1);
  settings.sent = patches.sent = test::Reply::none;
  expectTheSameAfterARestart();

  for (int level = 5; level <= 29; ++level) play(level);
  lookAtMap();
  EXPECT_EQ(events().getState(), PARALLEL_PREVIEW_UNLOCKED);
  EXPECT_TRUE(game().okToUnlockLevel(101001) && !game().okToUnlockLevel(101002));
  for (int level : {101001, 101002}) {
    database().InsertBalloonUserDataScores(level, 0, 0, 0);
    play(level);
    expectTheSameAfterARestart();
  }
  EXPECT_TRUE(game().okToUnlockLevel(101003));
  EXPECT_EQ(game().getLevelRewards(101003), (std::map<std::string, std::string>{{"hammer", "2"}}));

  events().startPlay();
  events().setIsParallel(true);
  for (int level = 1; level <= 3; ++level) play(level);
  events().setIsParallel(false);
  EXPECT_EQ(events().getParallelProgressLevel(), 4);
  expectTheSameAfterARestart();
  game_clock::pass(3 * day);
  lookAtMap();
  EXPECT_EQ(events().getParallelEventNum(), EVENT_VIPPAS_ROOM);
  EXPECT_EQ(events().getParallelProgressLevel(), 1);
  lookAtMap();
  EXPECT_EQ(events().getState(), PARALLEL_READY);
  expectTheSameAfterARestart();
}

}  // namespace
