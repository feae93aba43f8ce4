/*
 * A player's levels have to survive damage to the SQLite file, failing disks and killed processes,
 * and the tests bring these about on a real file. A restart is endProcess followed by start or
 * launch, with store::flush before it where settings must reach the disk. Progress is remembered
 * both in the file and in the settings, and wins that the file refuses wait in the settings under
 * unwrittenWins until writeDueWins gets them in. In the lists of scores, a closing 0 is the level
 * that is open but not yet won.
 */
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "economy/inventory.h"
#include "state/sqlite.h"
#include "tests/state/player.h"

using namespace stage;
using Scores = std::vector<int>;

namespace {

struct Database : Game {
  // What another program does to the file.
  bool outside(const std::string& sql) {
    sqlite3* file;
    sqlite3_open(inFolder("DataV2.db3").c_str(), &file);
    // Execution stops at the first statement that fails, so true means that all of them ran.
    // Selecting from a missing table fails too, which lets tests ask whether a table exists.
    bool done = sqlite3_exec(file, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
    sqlite3_close(file);
    return done;
  }
  void cloud(int level, Scores scores) {
    above::social().tempProgressLevel = level;
    above::social().tempParseLevels = scores;
    database().dbReadyToOverwriteData = true;
  }
};

TEST_F(Database, StartsWithTheFirstLevelOnce) {
  EXPECT_EQ(game().getProgressLevel(), 0);
  int calls = 0;
  database().CreateDbV2([&] { ++calls; });
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(database().GetScoresFromDb(), Scores{0});
  for (const char* table : {"UserDataV2", "Friends", "Score", "InvitableFriends", "InvitableSavedFriends"})
    EXPECT_TRUE(outside("select * from " + std::string(table)));

  database().InsertNewUserDataScoresV2(2, 0);
  store::remove(key::CreateAppDatabase);  // as after a kill before the settings were written
  store::flush();
  endProcess();
  start();
  EXPECT_EQ(game().getProgressLevel(), 2);
}

TEST_F(Database, ALostTableIsMadeAgain) {
  start();
  outside("delete from UserData");
  endProcess();
  start();
  EXPECT_EQ(game().getProgressLevel(), 1);
}

TEST_F(Database, AGapInTheLevelsIsFilled) {
  start();
  database().UpdateData({10, 20, 30, 0});
  ASSERT_TRUE(outside("DELETE FROM UserData WHERE level = 2"));
  endProcess();
  start();
  // The place in the list stands for the level: the 20 of level 2 has become 0, and 30 still
  // belongs to level 3.
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{10, 0, 30, 0}));
}

TEST_F(Database, OldFilesGetTheTableOfSideLevels) {
  start();
  outside("drop table UserDataV2");
  store::set(key::balloonTableMade, false);
  database().CreateDbV2([] {});
  database().InsertBalloonUserDataScores(101001, 70, 0, 0);
  EXPECT_EQ(database().selectBalloonUserDataLevelX(101001), 70);
  EXPECT_TRUE(store::get(key::balloonTableMade, false));
}

TEST_F(Database, ScoresRiseAndEachWonLevelUnlocksOne) {
  start();
  database().UpdateUserDataV2(1, 900);
  database().UpdateUserDataV2(1, 800);
  for (int i = 0; i < 2; ++i) database().InsertNewUserDataScoresV2(2, 0);
  EXPECT_EQ(game().getProgressLevel(), 2);
  database().DeveloperMode(7);
  // The scores rise by 10000 and start again after five levels, so level 6 has 10000 like level 1,
  // and level 7 is open with 0.
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{10000, 20000, 30000, 40000, 50000, 10000, 0}));
  EXPECT_EQ(game().getProgressLevel(), 7);
  endProcess();
  EXPECT_EQ(game().getCurrentLevel(), 7);
}

TEST_F(Database, WinsThatTheFileCannotTakeCountAndAreWrittenOnceItCan) {
  constexpr int side = 101001;
  start();
  database().DeveloperMode(3);
  database().InsertBalloonUserDataScores(side, 0, 2, 0);
  // Winning level 3 needs a new row for level 4, and winning the side level changes its row. The
  // triggers refuse just these two steps, so neither kind of win can be written.
  ASSERT_TRUE(
      outside("create trigger full before insert on UserData begin select raise(abort, ''); end;"
              "create trigger fullV2 before update on UserDataV2 begin select raise(abort, ''); end"));
  database().storeWin(3, 900, true);
  database().storeWin(4, 700, true);
  database().storeWin(side, 40, false);
  const auto expectWins = [](const char* when) {
    EXPECT_EQ(game().getProgressLevel(), 5) << when;
    EXPECT_EQ(database().GetScoresFromDb(), (Scores{10000, 20000, 900, 700, 0})) << when;
    EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(4), 700) << when;
    EXPECT_EQ(database().selectBalloonUserDataLevelX(side), 40) << when;
    EXPECT_EQ(database().getLastWinForLevel(side), 3) << when;
  };
  expectWins("while they are due");
  store::flush();
  endProcess();
  start();
  expectWins("after a restart");
  {
    // The score of level 3 could be written by itself, as only the row for level 4 is refused, but
    // it has to be taken back with it. The block closes this connection before the triggers are
    // dropped.
    Connection file;
    EXPECT_FALSE(Statement(file, "SELECT 1 FROM UserData WHERE score = 900").next()) << "half a win is in the file";
  }
  outside("drop trigger full; drop trigger fullV2");
  database().writeDueWins();
  EXPECT_FALSE(store::has(key::unwrittenWins));
  expectWins("once they are written");
}

TEST_F(Database, AFileThatIsDeletedWhileTheGameRunsIsMadeAgainForTheNextWin) {
  start();
  database().DeveloperMode(3);
  std::filesystem::remove(Connection::path());
  database().storeWin(3, 900, true);
  database().storeWin(4, 700, true);
  EXPECT_EQ(game().getProgressLevel(), 5);
  // Levels 1 and 2 lost their scores with the file but stay open, because a win of level 3 implies
  // them.
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{0, 0, 900, 700, 0}));
  EXPECT_FALSE(store::has(key::unwrittenWins));
}

TEST_F(Database, LevelsThatCannotBeReadAreNotToldWithoutTheirDueWins) {
  start();
  database().DeveloperMode(3);
  store::set(key::unwrittenWins, "3 900\n");
  store::set(key::progressLevel, 4);
  ASSERT_TRUE(outside("alter table UserDataV2 rename to unreadable"));
  EXPECT_EQ(database().GetScoresFromDb(), Scores{});
  EXPECT_EQ(database().countLevels(), 4);
}

TEST_F(Database, NotesOfEarlierVersionsAreWinsAndDamagedOnesDoNotStay) {
  start();
  database().DeveloperMode(3);
  // In the older kind of note the level and its score come second and third, in the newer one they
  // stand alone. The line with only 50 cannot be read as a win and is dropped.
  store::set(key::unwrittenWins, "0 3 900 0 1 0 0 \n50\n");
  database().writeDueWins();
  EXPECT_FALSE(store::has(key::unwrittenWins));
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{10000, 20000, 900, 0}));
}

TEST_F(Database, OnlyARowThatHoldsAScoreHasTakenIt) {
  start();
  EXPECT_TRUE(database().UpdateUserDataV2(1, 900));
  EXPECT_TRUE(database().UpdateUserDataV2(1, 800));
  EXPECT_FALSE(database().UpdateUserDataV2(2, 900));
  EXPECT_FALSE(database().UpdateBalloonUserDataScores(101001, 900, 0, 1));
}

TEST_F(Database, SideLevelsCountPlaysAndWins) {
  start();
  constexpr long level = 103002;
  // A mode of 1 records a play or a win, 0 leaves it alone and -1 resets it. The win after two
  // plays is noted as 2 + 1 = 3 and keeps that number while the plays go on.
  struct {
    int playsMode, winMode, plays, lastWin;
  } steps[] = {{1, 0, 1, 0}, {1, 0, 2, 0}, {0, 1, 2, 3}, {1, 0, 3, 3}, {-1, -1, 0, 0}};
  database().InsertBalloonUserDataScores(level, 0, 0, 0);
  database().InsertBalloonUserDataScores(level, 5, 5, 5);  // there already
  database().InsertBalloonLevels({level, level + 1});
  for (auto& step : steps) {
    database().UpdateBalloonUserDataScores(level, 40, step.playsMode, step.winMode);
    EXPECT_EQ(database().getPlaysForLevel(level), step.plays);
    EXPECT_EQ(database().getLastWinForLevel(level), step.lastWin);
  }
  EXPECT_EQ(database().getAllBalloonsScores(), (std::map<std::string, std::string>{{"103002", "40"}, {"103003", "0"}}));
}

TEST_F(Database, AWonLevelWaitsForOthersToLeaveTheFile) {
  start();
  sqlite3* other;
  sqlite3_open(inFolder("DataV2.db3").c_str(), &other);
  sqlite3_exec(other, "begin exclusive", nullptr, nullptr, nullptr);
  std::thread leaves([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    sqlite3_exec(other, "commit", nullptr, nullptr, nullptr);
  });
  database().UpdateUserDataV2(1, 900);
  database().InsertNewUserDataScoresV2(2, 0);
  // Both writes have to outwait the exclusive lock instead of being lost. The thread uses the
  // other connection, so it is joined before that is closed.
  leaves.join();
  sqlite3_close(other);
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{900, 0}));
}

TEST_F(Database, TakesOverTheCloudsLevels) {
  becomePlayer(1);
  arrive();
  // A rebuilt map shows as a transition within 0.1 seconds. The other 0.5 let it finish, so that
  // the next case starts from a map at rest.
  const auto mapIsBuiltAnew = [&] {
    pass(0.1f);
    const bool leaving = sight::screen() == "transition";
    pass(0.5f);
    return leaving;
  };
  const auto isUnlocked = [](int booster) { return BoosterManager::getSingleton()->isPowerUpUnLocked(booster); };
  struct {
    int level;
    Scores scores;
    bool taken;
  } cases[] = {{0, {5, 6}, false}, {2, {}, false}, {4, {500, 600, 700, 0}, true}};
  for (auto& one : cases) {
    cloud(one.level, one.scores);
    database().overwriteLocalDataWithParseData(true);
    EXPECT_EQ(game().getProgressLevel(), one.taken ? one.level : 1);
    EXPECT_EQ(isUnlocked(ITEM_STRIPE), one.taken);
    EXPECT_EQ(mapIsBuiltAnew(), one.taken);
  }
  EXPECT_FALSE(database().dbReadyToOverwriteData);

  cloud(7, {1, 2, 3, 4, 5, 6, 0});
  // Taken over on another thread, the levels count at once, but the boosters and the map wait for
  // the game's next frames, which mapIsBuiltAnew lets pass.
  std::thread([&] { database().overwriteLocalDataWithParseData(true); }).join();
  EXPECT_EQ(game().getProgressLevel(), 7);
  EXPECT_FALSE(isUnlocked(ITEM_BOMB)) << "until the game's own thread goes on";
  EXPECT_TRUE(mapIsBuiltAnew());
  EXPECT_TRUE(isUnlocked(ITEM_BOMB));
}

TEST_F(Database, AFailedTakeoverLosesNothing) {
  start();
  database().DeveloperMode(4);
  Scores before = database().GetScoresFromDb();
  // Refusing only level 3 stops the takeover after it has begun, so the old scores must come back
  // whole. The levels go on waiting, which is what lets the second attempt succeed.
  ASSERT_TRUE(
      outside("create trigger full before insert on UserData when new.level = 3"
              " begin select raise(abort, 'full'); end"));
  cloud(5, {1, 2, 3, 4, 0});
  database().overwriteLocalDataWithParseData(false);
  EXPECT_EQ(database().GetScoresFromDb(), before);
  EXPECT_TRUE(database().dbReadyToOverwriteData);
  outside("drop trigger full");
  database().overwriteLocalDataWithParseData(false);
  EXPECT_EQ(game().getProgressLevel(), 5);
}

TEST_F(Database, LevelsThatWaitOutliveAKill) {
  start();
  cloud(4, {500, 600, 700, 0});
  database().setReadyToOverwriteData(true);
  endProcess();
  EXPECT_TRUE(database().dbReadyToOverwriteData) << "before the game is launched";
  start();
  EXPECT_EQ(game().getProgressLevel(), 1);
  database().overwriteLocalDataWithParseData(false);
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{500, 600, 700, 0}));
  endProcess();
  EXPECT_FALSE(database().dbReadyToOverwriteData);
}

TEST_F(Database, OfTheWinsThatWaitOnlyThoseOfSideLevelsOutliveATakeover) {
  const auto holdsItsLevels = [] {
    database().writeDueWins();
    EXPECT_FALSE(store::has(key::unwrittenWins));
    EXPECT_EQ(database().GetScoresFromDb(), (Scores{7, 7, 0}));
    EXPECT_EQ(database().selectBalloonUserDataLevelX(101002), 50);
  };
  start();
  database().DeveloperMode(40);
  store::set(key::unwrittenWins, "40 900\n101002 50\n");
  // With three levels taken over, a win of level 40 would open levels that the player no longer
  // has, so it is dropped. The win of the side level does not depend on them and is still written.
  database().UpdateData({7, 7, 0});
  holdsItsLevels();

  store::set(key::unwrittenWins, "40 900\n");
  // The file has these levels already, but the settings still call them awaited and still hold the
  // old win. The start has to settle both without letting level 40 back in.
  store::set(key::levelsFromCloud, "7 7 0 ");  // as after a kill before the settings were written
  store::flush();
  endProcess();
  start();
  holdsItsLevels();
}

TEST_F(Database, ACountThatAnEarlierVersionLeftBehindIsNoLevelsToAwait) {
  store::set(key::levelsFromCloud, 30);
  start();
  EXPECT_FALSE(database().awaitsLevels());
  store::set(key::levelsFromCloud, "7 7 0 ");
  EXPECT_TRUE(database().awaitsLevels());
}

TEST_F(Database, AWinBesideATakeoverWaitsForNoneOfTheNewLevels) {
  start();
  for (int i = 0; i < 20; ++i) {
    database().DeveloperMode(40);
    std::thread java([] { database().UpdateData(Scores(12, 7)); });
    // Delays from 0 to 1.9 milliseconds shift the win against the takeover. Whichever comes first,
    // a win of level 40 must not stay due when there are only twelve levels.
    std::this_thread::sleep_for(i * std::chrono::microseconds(100));
    database().storeWin(40, 900, false);
    // The thread is joined before the assertion, which may leave the test: destroying a thread
    // that is still joinable ends the process.
    java.join();
    ASSERT_FALSE(store::has(key::unwrittenWins));
  }
}

TEST_F(Database, TheCloudOpensAPortal) {
  start();
  database().DeveloperMode(31);
  above::portal().portalStatusChangedCloud = true;
  above::social().tempProgressLevel = 31;
  store::set(key::isPortalLocked, true);
  database().overwriteLocalDataWithParseData(false);
  EXPECT_TRUE(above::portal().portalCloudUnlocked);
  EXPECT_FALSE(store::get(key::isPortalLocked, true));
}

TEST_F(Database, ABrokenFileIsKeptAndTheGameGoesOn) {
  std::string broken(5000, 'x');
  files::write(inFolder("DataV2.db3"), broken);
  store::set(key::CreateAppDatabase, true);
  start();
  EXPECT_EQ(game().getProgressLevel(), 1);
  EXPECT_EQ(files::read(inFolder("DataV2.db3.broken")), broken);
}

TEST_F(Database, LevelsAreRescuedFromADamagedFile) {
  start();
  database().InsertBalloonUserDataScores(101001, 70, 2, 1);
  database().DeveloperMode(780);
  std::string file = *files::read(inFolder("DataV2.db3"));
  size_t last = file.size() - 4096;  // the page with the last levels
  files::write(inFolder("DataV2.db3"), file.substr(0, last) + std::string(4096, 'x'));
  // With a folder in its place the new file cannot be made, so the first rescue fails. The damaged
  // file must survive that for the start after the folder is gone.
  std::filesystem::create_directory(inFolder("DataV2.db3.new"));  // no new file can be written
  endProcess();
  start();
  std::filesystem::remove(inFolder("DataV2.db3.new"));
  endProcess();
  start();
  EXPECT_GT(game().getProgressLevel(), 600);
  EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(600), 50000);
  EXPECT_EQ(database().selectBalloonUserDataLevelX(101001), 70);
}

TEST_F(Database, DamageCostsNoLevelAndOnlyTheScoresThatItHits) {
  constexpr size_t page = 4096;
  becomePlayer(780);
  database().InsertBalloonUserDataScores(101001, 70, 2, 1);
  outside("insert into Friends values ('7', 'Ada', 3, '')");
  const std::string path = inFolder("DataV2.db3"), sound = *files::read(path);
  // Changes a copy and keeps its length, so the damage of one case does not carry over to the next
  // and later pages stay in place.
  const auto changed = [&](size_t at, const std::string& bytes) {
    return std::string(sound).replace(at, bytes.size(), bytes);
  };
  // The schema stores the type and the names without gaps, so index 9 is the D of the first
  // UserData: five letters of table and four of User. The column is searched from UserData (
  // onwards, to skip tables that come before. With the empty file, 780 can only come from the
  // settings.
  const struct {
    const char* what;
    std::string file;
    int firstScore, lastScore, sideScore;
    size_t friends;
  } cases[] = {
      {"cut", sound.substr(0, sound.size() - page), 20000, 20000, 70, 1},
      {"header", changed(0, "X"), 20000, 20000, 70, 0},
      {"marked as read-only", changed(18, "\3"), 20000, 20000, 70, 1},
      {"a column's name", changed(sound.find("score integer)", sound.find("UserData (")), "x"), 20000, 20000, 70, 1},
      {"a capital in a table's name", changed(sound.find("tableUserDataUserData") + 9, "d"), 20000, 20000, 70, 1},
      {"the first levels' page", changed(8 * page, std::string(page, 'x')), 0, 20000, 70, 1},
      {"empty", "", 0, 0, 0, 0},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    endProcess();
    files::write(path, one.file);
    launch();
    EXPECT_EQ(game().getProgressLevel(), 780);
    EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(1), one.firstScore);
    EXPECT_EQ(database().SelectScoreFromUserDataForXLevel(779), one.lastScore);
    EXPECT_EQ(database().selectBalloonUserDataLevelX(101001), one.sideScore);
    EXPECT_EQ(database().getFriendsIDs().size(), one.friends);
    // A file that can be read but not written, as byte 18 would have it, fails here.
    EXPECT_TRUE(database().UpdateUserDataV2(780, 900));
  }
}

TEST_F(Database, ARescueInventsNoProgress) {
  becomePlayer(49);
  store::set(key::progressLevel, 69);
  store::flush();
  endProcess();
  launch();
  for (const bool remembered : {true, false}) {
    if (!remembered) store::remove(key::progressLevel);
    store::flush();
    // Levels 7 and 18 are now missing and a row for 50 lies beyond the end. Neither this stray row
    // nor the remembered 69 may raise the progress above 49.
    outside("update UserData set level = 50 where level = 18; delete from UserData where level = 7");
    endProcess();
    launch();
    EXPECT_EQ(game().getProgressLevel(), 49) << remembered;
  }
}

// While one of these lives, SQLite's reads or writes fail from the one with this number on.
template <auto call, class Buffer>
struct FailingCalls {
  // The replacement must be a plain function and cannot capture, so the count is static. Each
  // instantiation has its own, which keeps reads and writes apart.
  static inline int left;
  sqlite3_vfs* system = sqlite3_vfs_find(nullptr);
  FailingCalls(int first, std::initializer_list<const char*> names) {
    left = first;
    ssize_t (*failing)(int, Buffer*, size_t, off_t) = [](int file, Buffer* bytes, size_t count, off_t at) -> ssize_t {
      // With first at 1 the very first call fails, with 5 four calls go through. From then on they
      // fail until the destructor runs.
      if (--left > 0) return call(file, bytes, count, at);
      errno = EIO;
      return -1;
    };
    for (const char* name : names) system->xSetSystemCall(system, name, sqlite3_syscall_ptr(failing));
  }
  // Without a name, SQLite puts all its system calls back to their defaults, so two of these
  // objects must not overlap.
  ~FailingCalls() { system->xSetSystemCall(system, nullptr, nullptr); }
};

TEST_F(Database, AFailedReadIsNoDamage) {
  becomePlayer(49);
  const auto sound = files::read(inFolder("DataV2.db3"));
  for (int first = 1; first <= 10; ++first) {
    endProcess();
    const FailingCalls<pread, void> reads(first, {"pread", "pread64"});
    // An input error says nothing about what the file contains, so it must not lead to a rescue:
    // the progress comes from the settings, and the bytes stay as they are.
    EXPECT_FALSE(database().prepareFile()) << first;
    EXPECT_EQ(game().getProgressLevel(), 49);
    EXPECT_EQ(files::read(inFolder("DataV2.db3")), sound);
  }
}

TEST_F(Database, ADiskThatFailsWhileTheFileIsMadeAgainTakesNoLevel) {
  start();
  for (int first = 5; first <= 50; first += 5) {
    database().DeveloperMode(3);
    std::filesystem::remove(Connection::path());
    {
      // Each round breaks off the new file at a different write. The block ends the failures
      // before the due wins are written, and then 950 has to arrive and level 4 has to be open.
      const FailingCalls<pwrite, const void> writes(first, {"pwrite", "pwrite64"});
      database().storeWin(3, 900, true);
      EXPECT_GE(game().getProgressLevel(), 3) << first;
      database().storeWin(3, 950, true);
    }
    database().writeDueWins();
    EXPECT_EQ(database().GetScoresFromDb(), (Scores{0, 0, 950, 0})) << first;
  }
}

TEST_F(Database, AFileThatStaysLockedIsNotWaitedForAgainAndAgain) {
  start();
  database().DeveloperMode(3);
  static long long microseconds = 0;
  sqlite3_vfs* system = sqlite3_vfs_find(nullptr);
  // SQLite calls this while it waits for a lock. Adding up the time instead of spending it keeps
  // the test fast and still shows how long a player would have waited for both wins together.
  const auto sleep = std::exchange(system->xSleep, [](sqlite3_vfs*, int time) {
    microseconds += time;
    return time;
  });
  {
    Connection other;
    other.run("BEGIN EXCLUSIVE");
    store::set(key::unwrittenWins, "3 900\n4 700\n");
    database().writeDueWins();
  }
  system->xSleep = sleep;
  EXPECT_LE(microseconds / 1000000, 120);
  database().writeDueWins();
  EXPECT_EQ(database().GetScoresFromDb(), (Scores{10000, 20000, 900, 700, 0}));
}

}  // namespace
