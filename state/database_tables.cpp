// The tables of the local database: made at the first start, and saved from a damaged file.
#include <algorithm>
#include <array>
#include <filesystem>

#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/database.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "state/sqlite.h"

using namespace stage;

namespace {

struct Table {
  const char* name;
  const char* statement;
  const char* flag = nullptr;  // stored once the table exists
};
constexpr Table levelTable = {"UserData", "create table UserData (level integer, score integer)"};
constexpr Table friendTable = {
    "Friends", "create table Friends(ID text primary key,Name text,current_level integer,date DATETIME)"};
constexpr Table scoreTable = {
    "Score", "create table Score(ID text,level integer, score integer, FOREIGN KEY(ID) REFERENCES Friends(ID))"};
constexpr Table invitableTable = {"InvitableFriends",
                                  "create table InvitableFriends(id text , name text, pictureURL text, invited "
                                  "integer, pictureId text, ranking integer)",
                                  key::invitableTableMade};
constexpr Table invitableSavedTable = {"InvitableSavedFriends", "create table InvitableSavedFriends(name text)",
                                       key::invitableSavedTableMade};
constexpr Table balloonTable = {
    "UserDataV2", "create table UserDataV2 (level integer primary key, score integer, plays integer, lwon integer)",
    key::balloonTableMade};

constexpr Table tables[] = {levelTable, friendTable, scoreTable, invitableTable, invitableSavedTable, balloonTable};

constexpr int highestBelievable = 5000;

int rememberedProgress() {
  const int level = store::get(key::progressLevel, 1);
  return level >= 1 && level <= highestBelievable ? level : 1;
}

bool make(Connection& file, const Table& table) {
  if (!file.has(table.name) && !file.run(table.statement)) return false;
  if (table.flag) store::set(table.flag, true);
  return true;
}

void make(const Table& table) {
  if (Connection file; file && make(file, table)) store::flush();
}

// Progress is the number of rows, so every level up to the highest has one.
bool unlockUpTo(Connection& file, int level) {
  return file.run(
      "WITH RECURSIVE every(level) AS (SELECT 1 UNION ALL SELECT level + 1 FROM every WHERE level < ?) "
      "INSERT INTO UserData SELECT level, 0 FROM every WHERE level NOT IN (SELECT level FROM UserData)",
      level);
}

// ---- damage ---------------------------------------------------------------------------------------------------------

bool findsNothing(Connection& file, const char* sql, const auto&... values) {
  Statement rows(file, sql, values...);
  return !rows.next() && rows.complete();
}

// Its pages are in order, it may be written, its tables are as they were made, and the levels count from 1 on, each
// with a number for its score.
bool isSound(Connection& file) {
  const auto isAsMade = [&](const Table& table) {
    return findsNothing(file, "SELECT 1 FROM sqlite_master WHERE lower(name) = lower(?) AND lower(sql) IS NOT lower(?)",
                        table.name, table.statement);
  };
  if (!findsNothing(file, "SELECT 1 FROM pragma_quick_check WHERE quick_check <> 'ok'")) return false;
  if (!std::ranges::all_of(tables, isAsMade)) return false;
  if (findsNothing(file, "SELECT 1 FROM sqlite_master WHERE lower(name) = 'userdata'")) return true;  // yet to be made
  return file.run("DELETE FROM UserData WHERE 0") &&
         findsNothing(file, "SELECT 1 FROM UserData WHERE typeof(score) <> 'integer'") &&
         findsNothing(file,
                      "SELECT 1 FROM (SELECT count(*) AS n, count(DISTINCT level) AS different, min(level) AS low, "
                      "max(level) AS high FROM UserData) WHERE n > 0 AND (different <> n OR low <> 1 OR high <> n)");
}

// SQLite calls some failures of the disk damage. So damage is judged only on bytes that were read without any, and
// not while a journal waits to take half a change back.
std::optional<std::string> readFile() {
  const std::string journal = Connection::path() + "-journal";
  if (!files::isMissing(journal) && files::read(journal).value_or("?")[0] != '\0') return {};
  return files::read(Connection::path());
}

using Rows = std::map<int, std::array<int, 3>>;  // a level's score, then its row or a side level's plays and last win

// A damaged page ends the reading, so it is done from both ends.
Rows rowsLeft(Connection& damaged, const std::string& select) {
  Rows left;
  for (const char* order : {" ORDER BY rowid", " ORDER BY rowid DESC"}) {
    for (Statement rows(damaged, (select + order).c_str()); rows.next();) {
      if (rows.isNumber(0))
        left.try_emplace(rows.number(0), std::array{rows.number(1), rows.number(2), rows.number(3)});
    }
  }
  return left;
}

// The first page names the tables and says where they begin, which is the same in nearly all files.
std::string withFirstPageOf(const std::string& sound, std::string damaged) {
  constexpr size_t page = 4096, pageCountAt = 28;
  damaged.resize((damaged.size() / page + 1) * page);
  damaged.replace(0, page, sound, 0, page);
  return damaged.replace(pageCountAt, 4, 4, '\0');  // as many as there are
}

// A level that is not in the row of its number may be a damaged number; the settings vouch for theirs.
int progressOf(const Rows& levels) {
  int progress = std::max(rememberedProgress(), int(levels.size()));
  for (const auto& [level, row] : levels) {
    if (level > progress && level <= highestBelievable && row[1] == level) progress = level;
  }
  return progress;
}

// Makes all tables, with what can still be read of these bytes.
bool copyWhatIsLeft(const std::string& bytes, Connection& fresh) {
  if (!std::ranges::all_of(tables, [&](const Table& table) { return fresh.run(table.statement); })) return false;
  Connection damaged(Connection::scratch), patched(Connection::scratch);
  damaged.load(bytes);
  damaged.run("PRAGMA writable_schema = ON");  // which reads on in a file that is cut short
  patched.load(withFirstPageOf(fresh.bytes(), bytes));
  const auto left = [&](const char* select) {
    Rows rows = rowsLeft(damaged, select);
    return rows.empty() ? rowsLeft(patched, select) : rows;
  };

  Transaction all(fresh);
  bool whole = all.begun();
  Rows levels = left("SELECT level, score, rowid, 0 FROM UserData");
  const int progress = progressOf(levels);
  for (int level = 1; level <= progress; ++level) {
    whole &= fresh.run("insert into UserData values (?,?)", level, levels[level][0]);
  }
  for (const auto& [level, row] : left("SELECT level, score, plays, lwon FROM UserDataV2")) {
    whole &= fresh.run("insert into UserDataV2 values (?,?,?,?)", level, row[0], row[1], row[2]);
  }
  for (Statement rows(damaged, "SELECT * FROM Friends"); rows.next();) {
    whole &= fresh.run("insert or ignore into Friends values (?,?,?,?)", rows.text(0), rows.text(1), rows.number(2),
                       rows.text(3));
  }
  for (Statement rows(damaged, "SELECT * FROM Score"); rows.next();) {
    whole &= fresh.run("insert into Score values (?,?,?)", rows.text(0), rows.number(1), rows.number(2));
  }
  return whole && all.commit();
}

// True when the file is sound afterwards. A damaged one stays in its place until a sound one is complete beside it.
bool mend() {
  if (Connection file; file && isSound(file)) return true;
  const auto bytes = readFile();
  if (!bytes) return false;
  Connection asRead(Connection::scratch), fresh(Connection::scratch);
  asRead.load(*bytes);
  if (isSound(asRead)) return false;  // it was the disk that failed
  if (!copyWhatIsLeft(*bytes, fresh)) return false;
  if (!isSound(fresh)) return true;  // this SQLite does not understand the questions
  return files::replaceDamaged(Connection::path(), fresh.bytes());
}

}  // namespace

DatabaseHelper::~DatabaseHelper() { Connection::inMemory = false; }

bool DatabaseHelper::isWithoutFile() const { return Connection::inMemory; }

// The settings know better than a table that is empty, or that was not there for the last wins.
bool DatabaseHelper::makeTables() {
  Connection file;
  if (!file || !std::ranges::all_of(tables, [&](const Table& table) { return make(file, table); })) return false;
  const bool hasLevels = Statement(file, "SELECT 1 FROM UserData").next();
  if (hasLevels && !store::has(key::unwrittenWins)) return true;
  return unlockUpTo(file, rememberedProgress()) || hasLevels;
}

bool DatabaseHelper::prepareFile() {
  for (int tries = 0; !isPrepared && tries < 3; ++tries) {
    if (!store::get(key::CreateAppDatabase, false)) print("\nDatabase init \n");
    isPrepared = mend() && makeTables();
    forgetCount();
  }
  if (!isPrepared) return false;
  store::set(key::CreateAppDatabase, true);
  // A later rescue trusts this number, which may be damaged, or older than the cloud's levels.
  if (const int levels = countLevels(); levels > 0) store::set(key::progressLevel, levels);
  store::flush();
  return true;
}

void DatabaseHelper::doWithoutFile() {
  std::error_code error;  // a folder in its place holds nothing that could come back
  if (std::filesystem::is_directory(Connection::path(), error) && files::setAside(Connection::path()) && prepareFile())
    return;
  log("The database cannot be used: it stays as it is, and wins wait in the settings");
  Connection::inMemory = isPrepared = true;
  standIn = std::make_shared<Connection>();
  copyWhatIsLeft(readFile().value_or(""), *standIn);
  forgetCount();
}

void DatabaseHelper::CreateDbV2(const std::function<void()>& callback) {
  prepareFile();
  if (!store::get(key::balloonTableMade, false)) updateDBschemaBalloonUserData();
  finishInterruptedTakeOver();
  // The settings are lost and the levels are not: boosters and lessons follow them.
  if (isFirstRun() && countLevels() > 1) SharedGameData::getSingleton()->resetAllProgressReleaseMode(countLevels());
  callback();
}

void DatabaseHelper::updateDBSchemaInvitable() { make(invitableTable); }
void DatabaseHelper::updateDBSchemaInvitableSaved() { make(invitableSavedTable); }
void DatabaseHelper::updateDBschemaBalloonUserData() { make(balloonTable); }
