/*
 * Checks how friends' scores, delivered from the social side, come out in the leaderboard, share,
 * request and map lists. A test hands friends to deliver, which puts them into the shared social
 * record and has the database take them over. A database call then fills a list of cells in that
 * same record, and rows turns cells into text to compare.
 */
#include <sstream>

#include "economy/parallel_events.h"
#include "tests/state/player.h"

using namespace stage;

namespace {

struct Friends : GameWithJava {
  void SetUp() override {
    start();
    PLAY("java pictures off; java session on");
    above::social().defaultusername = "Robin";
  }
  // Friends with their scores on level 1.
  void deliver(std::vector<std::pair<std::string, int>> scores) {
    std::vector<friendsdata> friends;
    for (auto& [id, score] : scores) friends.push_back({"Name of " + id, id, {score, 0}, 12, "2026-01-01"});
    above::social().friendstruct = friends;
    // Announces data to take over, so it is set before the call; the last test expects the flag to
    // be cleared again, even for an empty list.
    database().dbReadyToOverwriteFriendsData = true;
    database().overwriteLocalDataWithParseData(false);
  }
  static Texts rows(const std::vector<leaderboardcell*>& cells) {
    Texts texts;
    for (auto* cell : cells) {
      std::ostringstream text;
      text << cell->position << " " << cell->name << " " << cell->score;
      texts.push_back(text.str());
    }
    return texts;
  }
};

TEST_F(Friends, StandBeforeThePlayerOnEqualScores) {
  database().UpdateUserDataV2(1, 500);
  // Friend b with 0 points gets no row, and the quote and semicolons in the third id must come
  // through as plain text. On the tie at 500 the friend is second and the player third.
  deliver({{"a", 500}, {"b", 0}, {"c'); drop table Friends; --", 700}});
  EXPECT_EQ(database().LeaderboardNewVersion(1), 0);
  auto& cells = above::social().leaderboardCells;
  EXPECT_EQ(rows(cells), (Texts{"1 Name of c'); drop table Friends; -- 700", "2 Name of a 500", "3 Robin 500"}));
  EXPECT_EQ(cells[1]->picture, inFolder("a.png"));
  EXPECT_EQ(cells[1]->type, request_kind::life);
  EXPECT_EQ(cells[2]->type, request_kind::self);
  EXPECT_EQ(database().selectCurrentLevelPossition(1), 0);
}

TEST_F(Friends, AreShownOnlyToWhoMaySeeThem) {
  struct {
    bool signedIn;
    const char* javaSide;
    int state;
    Texts shown;
  } cases[] = {{false, "java session on", 4, {}},
               {true, "java session off", 2, {"1 Me 0"}},
               {true, "java permission off; java session on", 1, {}}};
  // Results 4, 2 and 1 tell why friends are not shown; the first test gets 0 together with their
  // rows.
  for (auto& one : cases) {
    deliver({{"a", 500}});
    PLAY(one.javaSide);
    store::set(key::isSignedInOnce, one.signedIn);
    EXPECT_EQ(database().LeaderboardNewVersion(1), one.state);
    EXPECT_EQ(rows(above::social().leaderboardCells), one.shown);
  }
}

TEST_F(Friends, HaveNoScoresInAnEvent) {
  database().UpdateUserDataV2(1, 500);
  deliver({{"a", 600}});
  auto& events = *ParallelManager::getSingleton();
  events.setIsParallel(true);
  // The row takes this event score, not the saved 500, and friend a's 600 from the normal level is
  // left out.
  events.setParallelScoreLevel(1, 700);
  EXPECT_EQ(game().getCurrentLevel(), 50001);
  database().LeaderboardNewVersion(game().getCurrentLevel());
  EXPECT_EQ(rows(above::social().leaderboardCells), Texts{"1 Robin 700"});
  events.setIsParallel(false);
  EXPECT_EQ(game().getCurrentLevel(), 1);
}

TEST_F(Friends, JustPassedAreShared) {
  deliver({{"x", 1200}, {"y", 800}, {"z", 700}, {"w", 600}, {"v", 300}});
  database().UpdateUserDataV2(1, 900);
  EXPECT_EQ(database().selectCurrentLevelPossition(1), 4);
  // Without a third argument the three nearest friends below follow the player, so v is missing;
  // with 1 only y follows. Positions are those of the whole ranking, so the list begins at 2,
  // behind x.
  database().SelectFriendScoreToShare(1, 900);
  EXPECT_EQ(rows(above::social().shareFriend),
            (Texts{"2 Robin 900", "3 Name of y 800", "4 Name of z 700", "5 Name of w 600"}));
  database().SelectFriendScoreToShare(1, 900, 1);
  EXPECT_EQ(rows(above::social().shareFriend), (Texts{"2 Robin 900", "3 Name of y 800"})) << "the rest long ago";
  database().SelectFriendScoreToShare(1, 100);
  EXPECT_TRUE(above::social().shareFriend.empty());
}

TEST_F(Friends, AreListedForMapRequestsAndNotices) {
  std::vector<std::pair<std::string, int>> many;
  for (int i = 0; i < 80; ++i) many.push_back({std::to_string(i), i});
  many.push_back(many.front());  // reported twice
  deliver(many);
  // The repeated id makes no second friend. Requests stop at 50, and as deliver puts every friend
  // on level 12, the map needs one cell.
  EXPECT_EQ(database().getFriendsIDs().size(), 80u);
  EXPECT_EQ(database().selectFriendsNamesForLevel(2).size(), 81u);
  database().SelectFriendsDependingFromDateForRequests();
  EXPECT_EQ(above::social().requestFriendCells.size(), 50u);
  database().DisplayMapFriends();
  ASSERT_EQ(above::social().mapFriendCells.size(), 1u);
  EXPECT_EQ(above::social().mapFriendCells[0]->level, 12);

  deliver({});
  EXPECT_TRUE(database().getFriendsIDs().empty());
  EXPECT_FALSE(database().dbReadyToOverwriteFriendsData);
}

}  // namespace
