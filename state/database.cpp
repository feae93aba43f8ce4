// Levels and their scores, and taking over the player's progress from the cloud.
#include "state/database.h"

#include <algorithm>

#include "core/words.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"
#include "state/sqlite.h"

using namespace stage;

namespace {

// Java threads hand the cloud's levels over; what follows for the game is done where the game runs.
void onStage(const std::function<void()>& work) { onStageThread() ? work() : post(work); }

int firstNumber(const char* sql, long long level) {
  WithDueWins file;
  if (!file) return 0;
  Statement rows(file, sql, level);
  return rows.next() ? rows.number(0) : 0;
}

// A level that the cloud has brought meanwhile is not counted twice.
bool insertLevel(Connection& file, int level, int score) {
  return file.run("insert into UserData select ?1, ?2 where not exists (select 1 from UserData where level = ?1)",
                  level, score);
}

// False when the level has no row to hold it.
bool raiseScore(Connection& file, int level, int score) {
  return file.run("UPDATE UserData SET score = ?2 WHERE level = ?1 AND score < ?2", level, score) &&
         Statement(file, "SELECT 1 FROM UserData WHERE level = ?1 AND score >= ?2", level, score).next();
}

bool updateSideLevel(Connection& file, long level, long score, int playsMode, int winMode) {
  return file.run(
             "UPDATE UserDataV2 SET score = ?,"
             " plays = CASE ? WHEN -1 THEN 0 WHEN 0 THEN plays ELSE plays + 1 END,"
             " lwon = CASE ? WHEN -1 THEN 0 WHEN 0 THEN lwon ELSE plays + 1 END WHERE level = ?",
             score, playsMode, winMode, level) &&
         file.changes() > 0;
}

struct DueWin {
  int level, score;
};

std::vector<DueWin> dueWins() {
  std::vector<DueWin> wins;
  for (const std::string& line : splitWords(store::get(key::unwrittenWins, ""), "\n")) {
    auto words = splitWords(line);
    if (words.size() > 2) words = {words[1], words[2]};  // earlier versions noted more
    if (words.size() == 2) wins.push_back({toInt(words[0]), toInt(words[1])});
  }
  return wins;
}

void keepDue(const std::vector<DueWin>& wins) {
  std::string lines;
  for (const DueWin& win : wins) lines += std::to_string(win.level) + " " + std::to_string(win.score) + "\n";
  lines.empty() ? store::remove(key::unwrittenWins) : store::set(key::unwrittenWins, lines);
}

// True when the win is in its rows. May be done any number of times.
bool enter(Connection& file, DueWin win) {
  if (!isSideLevel(win.level)) return raiseScore(file, win.level, win.score) && insertLevel(file, win.level + 1, 0);
  // The map may not have been able to make the row.
  file.run("insert into UserDataV2 select ?1, 0, 0, 0 where not exists (select 1 from UserDataV2 where level = ?1)",
           win.level);
  Statement lastWin(file, "SELECT lwon FROM UserDataV2 WHERE level = ?", win.level);
  return lastWin.next() && updateSideLevel(file, win.level, win.score, 0, lastWin.number(0) == 0);
}

// One that breaks off would cost levels that both sides have.
bool isWhole(int cloudLevel, const std::vector<int>& scores) {
  auto& game = *SharedGameData::getSingleton();
  const int count = int(scores.size());
  return game.validateLevel(cloudLevel) && game.validateLevel(count) &&
         count >= std::min(cloudLevel, game.getProgressLevel());
}

void storeScores(const std::vector<int>& scores) {
  std::string words;
  for (int score : scores) words += std::to_string(score) + " ";
  store::set(key::levelsFromCloud, words);
}

std::vector<int> storedScores() {
  std::vector<int> scores;
  for (const std::string& word : splitWords(store::get(key::levelsFromCloud, ""))) {
    if (!word.empty()) scores.push_back(toInt(word));
  }
  return scores;
}

}  // namespace

WithDueWins::WithDueWins() {
  const std::vector<DueWin> wins = dueWins();
  if (wins.empty()) return;
  run("PRAGMA temp_store = MEMORY");
  if (!run("CREATE TEMP TABLE UserData AS SELECT * FROM main.UserData") ||
      !run("CREATE TEMP TABLE UserDataV2 AS SELECT * FROM main.UserDataV2")) {
    result = errorCode();  // or who asks would take the levels without these wins for all
    return;
  }
  for (const DueWin& win : wins) enter(*this, win);
}

std::vector<int> DatabaseHelper::GetScoresFromDb() {
  std::vector<int> scores;
  WithDueWins file;
  if (!file) {
    print("%d\n", file.code());
    return scores;
  }
  Statement rows(file, "SELECT score FROM UserData ORDER BY level");
  while (rows.next()) scores.push_back(rows.number(0));
  if (!rows.complete()) scores.clear();  // the cloud would take a part for all
  return scores;
}

int DatabaseHelper::countLevels() {
  std::lock_guard lock(countGuard);
  if (levelCount < 0) {
    WithDueWins file;
    Statement rows(file, "SELECT count(*) FROM UserData");
    // An empty table is one that is still being made.
    if (!file || !rows.next() || rows.number(0) == 0) return store::get(key::progressLevel, 0);
    levelCount = rows.number(0);
  }
  return levelCount;
}

// After every change of the table's rows; who is counting meanwhile may have seen the old ones.
void DatabaseHelper::forgetCount() {
  std::lock_guard lock(countGuard);
  levelCount = -1;
}

void DatabaseHelper::InsertNewUserDataScoresV2(int level, int score) {
  if (Connection file; file && !insertLevel(file, level, score)) logf("Level %d is not saved: %s", level, file.error());
  forgetCount();
  keepPortalInStep();
}

bool DatabaseHelper::UpdateUserDataV2(int level, int score, bool) {
  Connection file;
  if (!file) return false;
  bool done = raiseScore(file, level, score);
  logf("Error: %s", done ? "" : file.error());
  logf("%d", done ? SQLITE_OK : file.errorCode());
  return done && !isWithoutFile();
}

void DatabaseHelper::storeWin(int level, int score, bool newest) {
  {
    std::lock_guard lock(winsGuard);
    if (!isSideLevel(level) && level > countLevels()) return logf("Level %d is won, but locked", level);
    std::vector<DueWin> wins = dueWins();
    wins.push_back({level, score});
    keepDue(wins);
    writeDueWins();
  }
  forgetCount();
  if (newest) keepPortalInStep();
}

void DatabaseHelper::writeDueWins() {
  std::lock_guard lock(winsGuard);
  std::vector<DueWin> wins = dueWins();
  if (isWithoutFile()) return;
  Connection file;
  // The player's folder may have been emptied while the game runs.
  if (!wins.empty() && !Statement(file, "SELECT 1 FROM UserData").next()) {
    if (file.errorCode() == SQLITE_BUSY) return;  // or each step would wait its minute
    makeTables();
  }
  std::erase_if(wins, [&](const DueWin& win) {
    Transaction whole(file);
    const bool done = whole.begun() && enter(file, win) && whole.commit();
    if (!done) logf("The win of level %d is not saved yet: %s", win.level, file.error());
    return done;
  });
  keepDue(wins);
}

int DatabaseHelper::SelectScoreFromUserDataForXLevel(int level) {
  return firstNumber("SELECT score FROM UserData WHERE level = ?", level);
}

bool DatabaseHelper::replaceLevels(const std::vector<int>& scores) {
  std::lock_guard lock(winsGuard);
  Connection file;
  if (!file) return false;
  Transaction all(file);
  if (!all.begun() || !file.run("DELETE FROM UserData")) return false;
  Statement insert(file, "insert into UserData values (?,?)");
  for (size_t i = 0; i < scores.size(); ++i) {
    insert.bind(i + 1, scores[i]);
    if (!insert.finish()) return false;
  }
  bool done = all.commit();
  if (done) {  // what was won in the old ones goes with them
    std::vector<DueWin> wins = dueWins();
    std::erase_if(wins, [](const DueWin& win) { return !isSideLevel(win.level); });
    keepDue(wins);
    above::forgetMainWin();
  }
  forgetCount();
  if (done) store::set(key::progressLevel, int(scores.size()));
  return done;
}

bool DatabaseHelper::UpdateData(const std::vector<int>& scores) {
  if (!replaceLevels(scores)) return false;
  log("isTicketMode off");
  if (keepPortalInStep()) log("isTicketMode");
  return true;
}

void DatabaseHelper::DeveloperMode(int levels) {
  std::vector<int> scores;
  for (int i = 0; i < levels; ++i) scores.push_back(i + 1 < levels ? (i % 5 + 1) * 10000 : 0);
  replaceLevels(scores);
}

// True when the wait for the next portal has begun.
bool DatabaseHelper::keepPortalInStep() {
  above::updatePortalProgress();
  if (!above::isTicketMode()) return false;
  above::startPortalTimer();
  return true;
}

void DatabaseHelper::InsertBalloonUserDataScores(long level, long score, int plays, int lwon) {
  Connection file;
  if (!file) return;
  file.run("insert or ignore into UserDataV2 values (?,?,?,?)", level, score, plays, lwon);
  file.run("CREATE INDEX IF NOT EXISTS userdataindex ON UserDataV2 (level)");
}

void DatabaseHelper::InsertBalloonLevels(const std::vector<int>& levels) {
  Connection file;
  if (!file) return;
  Transaction all(file);
  Statement insert(file, "insert or ignore into UserDataV2 values (?,0,0,0)");
  for (int level : levels) {
    insert.bind(level);
    insert.finish();
  }
  all.commit();
}

bool DatabaseHelper::UpdateBalloonUserDataScores(long level, long score, int playsMode, int winMode) {
  std::lock_guard lock(winsGuard);
  std::vector<DueWin> wins = dueWins();
  if (std::erase_if(wins, [=](const DueWin& win) { return win.level == level; })) keepDue(wins);  // they are older
  Connection file;
  if (!file) return false;
  const bool done = updateSideLevel(file, level, score, playsMode, winMode);
  if (!done) logf("Level %ld is not saved: %s", level, file.error());
  return done && !isWithoutFile();
}

std::map<std::string, std::string> DatabaseHelper::getAllBalloonsScores() {
  std::map<std::string, std::string> scores;
  WithDueWins file;
  if (!file) return scores;
  Statement rows(file, "SELECT level,score FROM UserDataV2");
  while (rows.next()) {
    if (std::string level = rows.text(0), score = rows.text(1); !level.empty() && !score.empty()) scores[level] = score;
  }
  if (!rows.complete()) scores.clear();  // in a part of them, a chest's prize that was given could seem due
  return scores;
}

int DatabaseHelper::selectBalloonUserDataLevelX(long level) {
  return firstNumber("SELECT score FROM UserDataV2 WHERE level = ?", level);
}

int DatabaseHelper::getPlaysForLevel(long level) {
  return firstNumber("SELECT plays FROM UserDataV2 WHERE level = ?", level);
}

int DatabaseHelper::getLastWinForLevel(long level) {
  return firstNumber("SELECT lwon FROM UserDataV2 WHERE level = ?", level);
}

int DatabaseHelper::getFailsInARow() { return getPlaysForLevel(SharedGameData::getSingleton()->getCurrentLevel()); }

// ---- the cloud's levels ---------------------------------------------------------------------------------------------

void DatabaseHelper::init() {
  const std::vector<int> scores = storedScores();
  if (scores.empty()) return;
  above::social().tempProgressLevel = int(scores.size());
  above::social().tempParseLevels = scores;
  dbReadyToOverwriteData = true;
}

bool DatabaseHelper::awaitsLevels() const { return !storedScores().empty() && !isWithoutFile(); }

void DatabaseHelper::setReadyToOverwriteData(bool ready) {
  const std::vector<int> scores = above::social().tempParseLevels;
  if (ready && isWhole(above::social().tempProgressLevel, scores)) {
    storeScores(scores);
  } else {
    store::remove(key::levelsFromCloud);
  }
  store::flush();
  dbReadyToOverwriteData = ready;
}

void DatabaseHelper::overwriteLocalDataWithParseData(bool goToMap) {
  auto& portal = above::portal();
  if (portal.portalStatusChangedCloud && !portal.tempPortalStatus && above::isTicketMode() &&
      above::social().tempProgressLevel == SharedGameData::getSingleton()->getProgressLevel()) {
    portal.portalCloudUnlocked = true;
    store::set(key::isPortalLocked, false);
    store::flush();
    onStage(above::showNewLevels);
  }
  bool refused = false;
  if (canTakeOverLevels() && dataOverwriteIdle.exchange(false)) {
    refused = !takeOverLevels();
    dataOverwriteIdle = true;
  }
  if (!goToMap) return takeOverFriends();
  if (!refused) onStage(above::openMap);
}

// False for levels that cannot be. They go on waiting, as do those that cannot be written now.
bool DatabaseHelper::takeOverLevels() {
  auto& game = *SharedGameData::getSingleton();
  auto& portal = above::portal();
  dbReadyToOverwriteData = false;  // before they are read: what Java delivers from now on is for the next time
  int cloudLevel = above::social().tempProgressLevel;
  std::vector<int> scores = above::social().tempParseLevels;
  const int before = game.getProgressLevel();
  if (!isWhole(cloudLevel, scores)) {
    logf("The cloud's copy of level %d with %d scores is refused", cloudLevel, int(scores.size()));
    dbReadyToOverwriteData = true;
    return false;
  }
  log("updatedata ");
  if (portal.portalStatusChangedCloud && cloudLevel > before) {
    store::set(key::isPortalLocked, portal.tempPortalStatus.get());
  }
  storeScores(scores);
  store::flush();
  if (!UpdateData(scores)) {
    dbReadyToOverwriteData = true;
    return true;
  }
  onStage([this, &game, cloudLevel, before] {
    game.isSinglePatchExist(cloudLevel);
    if (cloudLevel != before) game.resetAllProgressReleaseMode(game.getProgressLevel());
    if (!dbReadyToOverwriteData) store::remove(key::levelsFromCloud);
    store::flush();
    game.levelExitFlags.levelsReplaced = true;
    above::showNewLevels();
  });
  return true;
}

// The last process was killed between the cloud's levels and what follows from them: portal, boosters and lessons.
void DatabaseHelper::finishInterruptedTakeOver() {
  if (!awaitsLevels() || storedScores() != GetScoresFromDb()) return;
  store::Together together;
  if (!UpdateData(storedScores())) return;  // once more, for wins in the old ones may still wait
  SharedGameData::getSingleton()->resetAllProgressReleaseMode(countLevels());
  setReadyToOverwriteData(false);
}

void DatabaseHelper::takeOverFriends() {
  log("before friends data ");
  if (!above::UserFriendsPermissions()) return;
  log("before friends data 2");
  if (dbReadyToOverwriteFriendsData) {
    log("before friends data 3");
    if (friendsOverwriteIdle.exchange(false)) {
      log("before friends data 4");
      bool done = InsertFriendsTable();
      log("before friends data 5");
      done = UpdateFriendsData() && done;
      log("before friends data 6");
      friendsOverwriteIdle = true;
      log("finished friends data ");
      dbReadyToOverwriteFriendsData = !done;
    }
    log("before friends data 7");
  }
  log("before friends data 8");
}
