// The tables of the local database: made at the first start, and saved from a broken file.
#include <array>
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

struct Rescued {
  std::vector<int> scores;
  std::vector<std::array<int, 4>> sideLevels;
};

// A broken file is set aside. The player goes on with what can still be read of it.
Rescued rescue() {
  Rescued rescued;
  {
    Connection file;
    if (!isBroken(file)) return {};
    Statement rows(file, "SELECT score FROM UserData");
    while (rows.next()) rescued.scores.push_back(rows.number(0));
    Statement sides(file, "SELECT level, score, plays, lwon FROM UserDataV2");
    while (sides.next())
      rescued.sideLevels.push_back({sides.number(0), sides.number(1), sides.number(2), sides.number(3)});
  }
  files::setAside(Connection::path());
  return rescued;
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
  Rescued rescued = rescue();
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
  if (!rescued.scores.empty()) replaceLevels(rescued.scores);
  for (auto [level, score, plays, lwon] : rescued.sideLevels) InsertBalloonUserDataScores(level, score, plays, lwon);
  forgetCount();
  callback();
}

void DatabaseHelper::updateDBSchemaInvitable() { make(invitableTable); }
void DatabaseHelper::updateDBSchemaInvitableSaved() { make(invitableSavedTable); }
void DatabaseHelper::updateDBschemaBalloonUserData() { make(balloonTable); }
