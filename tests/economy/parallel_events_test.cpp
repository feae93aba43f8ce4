/*
 * Checks ParallelManager, which runs timed events beside the main map, one after another. An event
 * goes from the preview through startPlay() to expire(), which moves on to the next event and
 * clears the progress of the old one. The tests drive these steps by hand, move game_clock, and
 * relaunch to see that state, scores and timer come from the store. Much of the file is about
 * clocks that jump and stored values that make no sense.
 */
#include "tests/economy/economy.h"

using namespace stage;

namespace {

struct Events : Economy {};

TEST_F(Events, FollowOneAnother) {
  EXPECT_EQ(events().getState(), PARALLEL_IDLE);
  EXPECT_FALSE(events().canStartPreview());
  // The preview can start at progress 13 and be unlocked only at 20, so the two questions are
  // asked at both.
  database().DeveloperMode(13);
  EXPECT_TRUE(events().canStartPreview());
  events().startPreview();
  EXPECT_EQ(events().getTimerRemainingSeconds(), 7 * day);
  EXPECT_FALSE(events().canUnlockPreview());
  database().DeveloperMode(20);
  EXPECT_TRUE(events().canUnlockPreview());
  events().unlockPreview();
  game_clock::pass(7 * day);
  relaunch();
  EXPECT_EQ(events().getTimerRemainingSeconds(), 0);
  events().expire();

  // The numbers are the order in which events follow each other, and the second 5 shows that the
  // row begins anew. Each round finds the event expired and waiting, because the expire() before
  // it has already chosen the number.
  for (int event : {5, 1, 7, 2, 3, 4, 6, 8, 5}) {
    EXPECT_EQ(events().getState(), PARALLEL_EXPIRED);
    EXPECT_EQ(events().getParallelEventNum(), event);
    EXPECT_EQ(events().getTimerRemainingSeconds(), 0);
    events().readyToPlay();
    events().startPlay();
    events().setIsParallel(true);
    events().setParallelCurrentLevel(3);
    // Event levels live in their own range: level 3 of event 7 is 70003, and metaLevel follows it
    // while the event is being played.
    EXPECT_EQ(events().getParallelCurrentLevelOffset(), event * 10000 + 3);
    EXPECT_EQ(game().metaLevel, event * 10000 + 3);
    game_clock::pass(3 * day - 1);
    relaunch();
    EXPECT_EQ(events().getParallelCurrentLevel(), 3);
    EXPECT_EQ(events().getTimerRemainingSeconds(), 1);
    game_clock::pass(1);
    events().expire();
    EXPECT_EQ(events().getParallelCurrentLevel(), 1);
    EXPECT_EQ(game().metaLevel, 20) << "the level that is chosen on the main map";
    // The next round then reads the new event number from the store and not from memory.
    relaunch();
  }
}

TEST_F(Events, AClockThatIsWrongForAMomentDoesNotEndThem) {
  events().startPlay();
  EXPECT_EQ(store::get(key::parallelStartDate, ""), "1-1-2026");
  // Counting from the start, the clock goes to day -400 and then to day 1. The wrong date shows
  // the full 3 days, and the return shows 2, as if the jump had not happened.
  game_clock::pass(-400 * day);
  EXPECT_EQ(events().getTimerRemainingSeconds(), 3 * day);
  game_clock::pass(401 * day);
  EXPECT_EQ(events().getTimerRemainingSeconds(), 2 * day);
  // The days reached are -299, -700, -570 and -1070. Each lies before the start, so the full time
  // is shown.
  for (int wrong : {-300, -401, 130, -500}) {
    game_clock::pass(wrong * day);
    EXPECT_EQ(events().getTimerRemainingSeconds(), 3 * day) << wrong;
  }
  // Fifty dates, each a second earlier than the last, must not make the stored note grow with
  // every step.
  for (int step = 0; step < 50; ++step) {
    game_clock::pass(-1);
    events().getTimerRemainingSeconds();
  }
  EXPECT_LT(store::get(key::parallelTimerBefore, "").size(), 200u);
  // From day -1070 less 50 seconds this leads back to day 1, where 2 days are left as before.
  game_clock::pass(1071 * day + 50);
  EXPECT_EQ(events().getTimerRemainingSeconds(), 2 * day);
  events().expire();
  game_clock::pass(-400 * day);
  EXPECT_EQ(events().getTimerRemainingSeconds(), 0);
}

TEST_F(Events, AClockThatWasAheadAtTheirStartDoesNotProlongThem) {
  game_clock::pass(400 * day);
  events().startPlay();
  game_clock::pass(-400 * day);
  // The start was noted at day 400. Without a limit, 403 days would remain after the clock is put
  // right.
  EXPECT_EQ(events().getTimerRemainingSeconds(), 3 * day);
  game_clock::pass(2 * day);
  relaunch();
  EXPECT_EQ(events().getTimerRemainingSeconds(), day);
  game_clock::pass(day);
  EXPECT_EQ(events().getTimerRemainingSeconds(), 0);
}

TEST_F(Events, KeepBestScoresAndCounters) {
  // Only levels 1 to 17 have a place, at index level - 1, so 18 and 0 are dropped. The 60 does not
  // replace the better 70 of level 10.
  for (auto [level, score] : {std::pair(1, 500), {10, 70}, {10, 60}, {17, 90}, {18, 90}, {0, 90}})
    events().setParallelScoreLevel(level, score);
  // Counters are numbered from 0 to 16, unlike the levels; 17 and -1 are ignored, and so is a
  // progress of 0 further down.
  events().setFireworksCounter(16, 40);
  events().setFireworksCounter(17, 40);
  events().setMoonCounter(-1, 40);
  events().setMoonCounter(0, 9);
  events().setParallelProgressLevel(4);
  events().setParallelProgressLevel(0);
  events().setTutorialMoves(true);
  relaunch();
  EXPECT_EQ(events().getParallelScores(), (std::vector{500, 0, 0, 0, 0, 0, 0, 0, 0, 70, 0, 0, 0, 0, 0, 0, 90}));
  EXPECT_EQ(events().getParallelScoreLevel(18), 0);
  EXPECT_EQ(events().getFireworksCounter(16), 40);
  EXPECT_EQ(events().getFireworksCounter(17), 0);
  EXPECT_EQ(events().getMoonCounter(0), 9);
  EXPECT_EQ(events().getParallelProgressLevel(), 4);
  EXPECT_TRUE(events().getTutorialMoves());
  events().expire();
  relaunch();
  EXPECT_EQ(events().getParallelScores(), std::vector(17, 0));
  EXPECT_EQ(events().getFireworksCounter(16) + events().getMoonCounter(0), 0);
}

// After the end a level counts only if it is the player's newest one and brings a prize: level 10
// of EVENT_VIPPAS_ROOM, levels 4 and 17 of EVENT_FIREWORK. Level 9 with a progress of 10 has been
// passed already, and level 8 has no prize.
TEST_F(Events, AreWorthPlayingAfterTheirEndOnlyForAPrize) {
  const struct {
    int event, level, progress;
    bool worth;
  } cases[] = {{EVENT_VIPPAS_ROOM, 8, 8, false}, {EVENT_VIPPAS_ROOM, 10, 10, true}, {EVENT_VIPPAS_ROOM, 9, 10, false},
               {EVENT_FIREWORK, 4, 4, true},     {EVENT_FIREWORK, 7, 7, false},     {EVENT_FIREWORK, 17, 17, true}};
  events().setIsParallel(true);
  for (const auto& one : cases) {
    // Starts the time again, which the round before used up; otherwise isWorthPlaying() would
    // already be answering for an ended event.
    events().startPlay();
    events().setParallelEventNum(one.event);
    events().setParallelProgressLevel(one.progress);
    events().setParallelCurrentLevel(one.level);
    EXPECT_TRUE(events().isWorthPlaying());
    game_clock::pass(3 * day);
    EXPECT_EQ(events().isWorthPlaying(), one.worth) << one.event << ", level " << one.level;
  }
}

TEST_F(Events, GiveTheirPrize) {
  // The progress decides on the third booster, named by a pointer to its counter. Gems, rows and
  // hammers add up over the rounds, to 60, 9 and 9 at the end, while each extra belongs to one row
  // and is compared as it is.
  struct {
    int progress;
    Shared<int> BoosterManager::*extra;
    int count;
  } cases[] = {{23, &BoosterManager::colorbombCount, 3},
               {24, &BoosterManager::grappleCount, 2},
               {27, &BoosterManager::kindCount, 2}};
  for (int times = 0; auto& one : cases) {
    database().DeveloperMode(one.progress);
    events().startPlay();
    events().giveRewards();
    ++times;
    EXPECT_EQ(inventory().freeGems, 20 * times);
    EXPECT_EQ(inventory().rowCount, 3 * times);
    EXPECT_EQ(inventory().minebugCount, 3 * times);
    EXPECT_EQ(inventory().*one.extra, one.count);
  }
}

// Numbers 0 and 9 are outside the events and get the empty picture, "quest2" and no levels.
TEST_F(Events, HaveTheirPicturesAndTexts) {
  struct {
    int event;
    const char *shelf, *title, *quest;
    int levels;
  } cases[] = {{1, "vippasRoom/shelf.png", "Vippa's Quest!", "quest2", 10},
               {5, "flowerTower/shelf.png", "Firework Quest!", "quest1", 17},
               {8, "airship/airship.png", "Airship Quest!", "quest8", 10},
               {0, "empty.png", "empty.png", "quest2", 0},
               {9, "empty.png", "empty.png", "quest2", 0}};
  for (auto& one : cases) {
    events().setParallelEventNum(one.event);
    EXPECT_EQ(events().getSpriteNamePerEvent(4), one.shelf);
    EXPECT_EQ(events().getTextNamePerEvent(1), one.title);
    EXPECT_EQ(events().getQuestNamePerEventWithNum(one.event), one.quest);
    EXPECT_EQ(events().getNumLvPerEvent(one.event), one.levels);
  }
  EXPECT_EQ(events().getSpriteNamePerEvent(5), "empty.png");
}

TEST_F(Events, StandAnythingThatIsStored) {
  // The same huge number goes into all five keys. On loading, the state falls back to idle, the
  // event to number 5 and the level to 1, hence 50001; the text, the negative counter and the
  // overflowing timer count as 0.
  for (const char* key : {key::parallelState, key::parallelEventNum, key::parallelProgressLevel,
                          key::parallelCurrentLevel, key::parallelReward})
    store::set(key, 123456789);
  store::set(key::parallelTimer, "-99999999999999999999");
  store::set("_parallelScores0", "many");
  store::set("moonCounters3", -8);
  store::flush();
  relaunch();
  EXPECT_EQ(events().getState(), PARALLEL_IDLE);
  EXPECT_EQ(events().getParallelEventNum(), EVENT_FIREWORK);
  EXPECT_EQ(events().getParallelProgressLevel(), 1);
  EXPECT_EQ(events().getParallelCurrentLevelOffset(), 50001);
  EXPECT_EQ(events().getTimerRemainingSeconds(), 0);
  EXPECT_EQ(events().getParallelScoreLevel(1) + events().getMoonCounter(3), 0);
}

}  // namespace
