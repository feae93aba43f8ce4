// Friends and their scores: replaced as the platform reports them, and turned into the rows that popups and map show.
#include <algorithm>

#include "core/discreet.h"
#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "state/sqlite.h"

using namespace stage;

namespace {

// The friends' scores on a level and the player's own. Of equal scores the friends' come first.
constexpr const char* leaderboard =
    "SELECT score, name, id FROM ("
    " SELECT sc.score AS score, fr.Name AS name, sc.ID AS id FROM Score sc JOIN Friends fr ON fr.ID = sc.ID"
    "  WHERE sc.level = ?1 AND sc.score <> 0"
    " UNION SELECT score, ?2, ?3 FROM UserData WHERE level = ?1)"
    " ORDER BY score DESC, id = ?3";
// Both comparisons are strict, so a score equal to the new one is not passed, and zero scores are
// left out. With a new score of 500, friends at 500, 300 and 0 and an own row of 300, the result
// is the friend's 300 and then the player's 300.
constexpr const char* passedByScore =
    "SELECT id, score FROM ("
    " SELECT ID AS id, score FROM Score WHERE level = ?1 AND score > 0 AND score < ?2"
    " UNION SELECT ?3, score FROM UserData WHERE level = ?1 AND score > 0 AND score < ?2)"
    " ORDER BY score DESC, id = ?3";

leaderboardcell* makeCell(const std::string& name, int score, std::string picture, int position, bool pictureIsFile,
                          std::string type) {
  // Until the player has signed in once, each row counts as the player's own and the picture name
  // stays as given. Afterwards the name gets the writable folder in front, except for
  // "nofriend.png".
  if (!store::get(key::isSignedInOnce, false)) {
    type = request_kind::self;
  } else {
    if (picture != "nofriend.png") picture = files::writable() + picture;
    log("path" + discreet(picture));
  }
  // The cell is allocated here, and the list that the caller pushes it into keeps the raw pointer.
  return new leaderboardcell{name, score, picture, position, pictureIsFile, type};
}

}  // namespace

bool DatabaseHelper::InsertFriendsTable() {
  std::vector<friendsdata> friends = above::social().friendstruct;
  Connection file;
  if (!file) return false;
  Transaction all(file);
  if (!all.begun() || !file.run("DELETE FROM Friends")) return false;
  for (const friendsdata& one : friends) {
    // ID is the primary key, so when the list names a friend twice the first entry stays and the
    // second is skipped without failing the whole replacement.
    if (!file.run("insert or ignore into Friends values (?,?,?,?)", one.friendid, one.name, one.current_level,
                  one.date))
      return false;
  }
  return all.commit() && file.run("CREATE INDEX IF NOT EXISTS friendlyindex ON Friends (ID)");
}

bool DatabaseHelper::UpdateFriendsData() {
  std::vector<friendsdata> friends = above::social().friendstruct;
  // An empty list leaves the old scores in the table and still counts as done: the waiting flag is
  // cleared below.
  if (!friends.empty()) {
    Connection file;
    if (!file) return false;
    // The new pages wait in memory, up to 128 MB: once one is written, nobody can read the file until the commit.
    file.run("PRAGMA cache_spill = 32768");
    Transaction all(file);
    // Building the index at the end is several times as fast as keeping it up to date.
    if (!all.begun() || !file.run("DROP INDEX IF EXISTS levelindex") || !file.run("DELETE FROM Score")) return false;
    Statement insert(file, "insert into Score values (?,?,?)");
    for (const friendsdata& one : friends) {
      for (size_t i = 0; i < one.levelscore.size(); ++i) {
        // The vector counts from 0 and levels from 1, so levelscore[0] is stored as level 1.
        insert.bind(one.friendid, i + 1, one.levelscore[i]);
        if (!insert.finish()) return false;
      }
    }
    // A missing index only makes lookups by level slower, so its failure is logged and the scores
    // are committed all the same.
    if (!file.run("CREATE INDEX IF NOT EXISTS levelindex ON Score (level)")) log("index failed!");
    if (!all.commit()) return false;
  }
  // Reached only after a commit or with nothing to store. Each earlier return leaves the flag set,
  // so the new list still counts as waiting.
  dbReadyToOverwriteFriendsData = false;
  return true;
}

void DatabaseHelper::DeleteFriendsAndScoreRecords() {
  Connection file;
  if (!file) return;
  // One transaction for both tables, so that scores do not stay behind without the friends they
  // belong to.
  Transaction all(file);
  if (all.begun() && file.run("DELETE FROM Friends") && file.run("DELETE FROM Score")) all.commit();
}

// An empty result means either that there are no friends or that the file could not be opened.
std::vector<std::string> DatabaseHelper::getFriendsIDs() {
  std::vector<std::string> ids;
  Connection file;
  if (!file) return ids;
  Statement rows(file, "SELECT id FROM Friends");
  while (rows.next()) {
    ids.push_back(rows.text(0));
    log("Tempid : " + discreet(ids.back()));
  }
  return ids;
}

void DatabaseHelper::DisplayMapFriends() {
  auto& cells = above::social().mapFriendCells;
  SocialData::clear(cells);
  Connection file;
  if (!file) return;
  // The grouping leaves one friend for each level, and SQLite is free to choose which: friends on
  // levels 7, 7 and 9 give two cells.
  Statement rows(file, "SELECT ID, current_level FROM Friends GROUP BY current_level");
  while (rows.next()) cells.push_back(new mapfriendscell{rows.text(0) + ".png", rows.number(1)});
}

void DatabaseHelper::SelectFriendsDependingFromDateForRequests() {
  auto& cells = above::social().requestFriendCells;
  SocialData::clear(cells);
  Connection file;
  if (!file) return;
  // A random choice of at most 50 friends, different from call to call; the date column plays no
  // part in it.
  Statement rows(file, "SELECT ID,Name FROM Friends ORDER BY RANDOM() LIMIT 50");
  while (rows.next()) {
    std::string id = rows.text(0);
    cells.push_back(new Livesrequestscell(rows.text(1), id + ".png", id));
  }
  logf("row is %zu,column is %d (2)", cells.size(), 2);
}

std::vector<std::string> DatabaseHelper::selectFriendsNamesForLevel(int level) {
  std::vector<std::string> names;
  Connection file;
  if (!file) return names;
  Statement rows(file, "SELECT fr.name FROM Score sc JOIN Friends fr ON fr.id=sc.id WHERE sc.level = ?", level);
  while (rows.next()) {
    // The join already drops scores whose friend is gone; friends stored without a name are
    // dropped here.
    if (std::string name = rows.text(0); !name.empty()) names.push_back(name);
  }
  return names;
}

int DatabaseHelper::selectCurrentLevelPossition(int level) {
  WithDueWins file;
  if (!file) return 0;
  // Equal scores do not count as passed. Without a row for the level the inner select gives NULL,
  // no comparison holds, and the count is 0.
  Statement rows(file,
                 "SELECT count(*) FROM Score WHERE level = ?1 AND score > 0"
                 " AND score < (SELECT score FROM UserData WHERE level = ?1)",
                 level);
  return rows.next() ? rows.number(0) : 0;
}

LeaderboardState DatabaseHelper::LeaderboardNewVersion(int level) {
  auto& social = above::social();
  SocialData::clear(social.leaderboardCells);
  if (!store::get(key::isSignedInOnce, false)) return LEADERBOARD_NEVER_SIGNED_IN;
  if (!above::isFacebookSessionActive()) {
    int score = SharedGameData::getSingleton()->getBestScore(level);
    social.leaderboardCells.push_back(new leaderboardcell{"Me", score, "me.png", 1, true, request_kind::self});
    return LEADERBOARD_SIGNED_OUT;
  }
  // Permission is asked about only with a network. Offline, the list is built from the stored
  // scores.
  if (above::isNetworkAvailable() && !above::UserFriendsPermissions()) return LEADERBOARD_NO_PERMISSION;

  std::string player = social.defaultuserid, name = social.defaultusername;
  if (above::getIsParallel()) {  // friends have no scores there
    insertCell(name, SharedGameData::getSingleton()->getBestScore(level), player + ".png", 1, true, request_kind::self);
    return LEADERBOARD_LISTED;
  }

  WithDueWins file;
  if (!file) return LEADERBOARD_LISTED;
  Statement rows(file, leaderboard, level, name, player);
  int position = 0;
  // Positions count rows, so equal scores get different ones: a friend at 900, the player at 900
  // and a friend at 400 become 1, 2 and 3.
  while (rows.next()) {
    std::string id = rows.text(2);
    insertCell(rows.text(1), rows.number(0), id + ".png", ++position, true,
               id == player ? request_kind::self : request_kind::life);
  }
  if (!position) log("ErroR");
  return LEADERBOARD_LISTED;
}

void DatabaseHelper::SelectFriendScoreToShare(int level, int newScore, int most) {
  auto& social = above::social();
  social.clearShareFriend();
  if (!above::isFacebookSessionActive() || !above::isNetworkAvailable() || !above::UserFriendsPermissions()) return;
  WithDueWins file;
  if (!file) return;
  print("\n***** SHARING FRIENDS *****\n");

  std::string player = social.defaultuserid;
  Statement passed(file, passedByScore, level, newScore, player);
  // This already fetches the first passed row, which the loop below reads before it moves on. When
  // nobody is passed, the list stays empty, without even the player's row.
  if (!passed.next()) return;
  Statement ahead(file, "SELECT count(*) FROM Score WHERE level = ? AND score > ?", level, newScore);
  // Friends strictly ahead push the player down. With a new score of 500 and friends at 800, 600
  // and 300, two are ahead, so the player becomes 3 and the friend at 300 becomes 4.
  int position = ahead.next() ? ahead.number(0) : 0;

  auto add = [&](const std::string& name, int score, const std::string& picture) {
    insertShareFriendCell(name, score, picture, ++position, true, request_kind::self);
    print("User: %d|%s|%d\n", score, discreet(picture).c_str(), position);
  };
  // The player must be added first, because each call of add takes the next position.
  add(social.defaultusername, newScore, player + ".png");
  // At most three friends follow the player, however large the argument; zero or less leaves the
  // player alone in the list.
  for (int i = 0; i < std::min(most, 3); ++i) {
    std::string id = passed.text(0);
    Statement friends(file, "SELECT Name FROM Friends WHERE ID = ?", id);
    if (!friends.next()) return;  // the player's own old score, or no friend any more
    add(friends.text(0), passed.number(1), id + ".png");
    if (!passed.next()) return;
  }
}

void DatabaseHelper::insertCell(const std::string& name, int score, const std::string& picture, int position,
                                bool pictureIsFile, const std::string& type) {
  above::social().leaderboardCells.push_back(makeCell(name, score, picture, position, pictureIsFile, type));
}

void DatabaseHelper::insertShareFriendCell(const std::string& name, int score, const std::string& picture, int position,
                                           bool pictureIsFile, const std::string& type) {
  above::social().shareFriend.push_back(makeCell(name, score, picture, position, pictureIsFile, type));
  // The player's name goes in here too, so names and cells added by this method stay in the same
  // order.
  above::social().shareFriendNames.change([&](auto& names) { names.push_back(name); });
}
