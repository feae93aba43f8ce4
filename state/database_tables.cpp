// The tables of the local database: made at the first start, and saved from a broken file.
#include <cstdio>

#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/sqlite.h"

using namespace stage;

namespace {

struct Table {
  const char* name;
  const char* statement;
  const char* flag = nullptr;  // stored once the table exists
};
constexpr Table levelTables[] = {
    {"UserData", "create table UserData (level integer, score integer)"},
    {"Friends", "create table Friends(ID text primary key,Name text,current_level integer,date DATETIME)"},
    {"Score", "create table Score(ID text,level integer, score integer, FOREIGN KEY(ID) REFERENCES Friends(ID))"},
};
constexpr Table invitableTable = {"InvitableFriends",
                                  "create table InvitableFriends(id text , name text, pictureURL text, invited "
                                  "integer, pictureId text, ranking integer)",
                                  key::invitableTableMade};
constexpr Table invitableSavedTable = {"InvitableSavedFriends", "create table InvitableSavedFriends(name text)",
                                       key::invitableSavedTableMade};
constexpr Table balloonTable = {
    "UserDataV2", "create table UserDataV2 (level integer primary key, score integer, plays integer, lwon integer)",
    key::balloonTableMade};

bool make(Connection& file, const Table& table) {
  if (!file.run(table.statement)) log("table already exists");
  bool made = file.has(table.name);
  if (made && table.flag) {
    store::set(table.flag, true);
    store::flush();
  }
  return made;
}

void make(const Table& table) {
  if (Connection file; file) make(file, table);
}

bool isBroken(Connection& file) {
  Statement check(file, "PRAGMA quick_check(1)");
  if (check.next()) return check.text(0) != "ok";
  return file.errorCode() == SQLITE_NOTADB || file.errorCode() == SQLITE_CORRUPT;
}

// All tables, with the levels and side levels that can still be read.
bool copyWhatIsLeft(Connection& broken, Connection& fresh) {
  Transaction all(fresh);
  bool whole = all.begun();
  for (const Table& table : levelTables) whole = whole && fresh.run(table.statement);
  for (const Table& table : {invitableTable, invitableSavedTable, balloonTable})
    whole = whole && fresh.run(table.statement);
  for (Statement rows(broken, "SELECT level, score FROM UserData"); whole && rows.next();) {
    whole = fresh.run("insert into UserData values (?,?)", rows.number(0), rows.number(1));
  }
  for (Statement rows(broken, "SELECT level, score, plays, lwon FROM UserDataV2"); whole && rows.next();) {
    whole = fresh.run("insert or ignore into UserDataV2 values (?,?,?,?)", rows.number(0), rows.number(1),
                      rows.number(2), rows.number(3));
  }
  return whole && all.commit();
}

// A broken file stays in its place until a sound one is complete beside it, so that the rescue can be tried again.
void rescue() {
  const std::string freshPath = Connection::path() + ".new";
  {
    Connection broken;
    if (!isBroken(broken)) return;
    files::remove(freshPath + "-journal");
    files::remove(freshPath);
    Connection fresh(freshPath);
    if (!fresh || !copyWhatIsLeft(broken, fresh)) return;
  }
  files::replaceBroken(Connection::path(), freshPath);
}

// Progress is the number of rows: with one missing, the next level's row would always be there already.
void fillGaps() {
  constexpr int highestBelievable = 5000;
  Connection file;
  Statement levels(file, "SELECT count(DISTINCT level), max(level) FROM UserData WHERE level BETWEEN 1 AND ?",
                   highestBelievable);
  if (!levels.next() || levels.number(0) == levels.number(1)) return;
  const int highest = levels.number(1);
  levels.finish();
  file.run(
      "WITH RECURSIVE every(level) AS (SELECT 1 UNION ALL SELECT level + 1 FROM every WHERE level < ?) "
      "INSERT INTO UserData SELECT level, 0 FROM every WHERE level NOT IN (SELECT level FROM UserData)",
      highest);
}

bool makeLevelTables() {
  Connection file;
  if (!file) return false;
  bool all = true;
  for (const Table& table : levelTables) all &= make(file, table);
  // The first level is unlocked. A table that holds levels already came from an earlier start.
  return all && file.run("insert into UserData select 1, 0 where not exists (select 1 from UserData)");
}

}  // namespace

void DatabaseHelper::CreateDbV2(const std::function<void()>& callback) {
  rescue();
  fillGaps();
  forgetCount();
  bool made = store::get(key::CreateAppDatabase, false) && countLevels() > 0;
  for (int tries = 0; !made && tries < 3; ++tries) {
    std::puts("\nDatabase init ");
    if (!makeLevelTables()) continue;
    updateDBSchemaInvitable();
    updateDBSchemaInvitableSaved();
    updateDBschemaBalloonUserData();
    store::set(key::CreateAppDatabase, made = true);
    store::flush();
  }
  if (!store::get(key::balloonTableMade, false)) updateDBschemaBalloonUserData();
  forgetCount();
  finishInterruptedTakeOver();
  callback();
}

void DatabaseHelper::updateDBSchemaInvitable() { make(invitableTable); }
void DatabaseHelper::updateDBSchemaInvitableSaved() { make(invitableSavedTable); }
void DatabaseHelper::updateDBschemaBalloonUserData() { make(balloonTable); }
