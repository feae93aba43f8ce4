// What the sync manager answers without the Java side.
#include <gmock/gmock.h>

#include "platform/sync_interface.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;
using namespace testing;

namespace {

SyncInterface& social() { return *SyncInterface::getSingleton(); }

}  // namespace

TEST_F(Game, AFriendsPictureCountsOnlyWhenItIsWholeAndInTheImagesDirectory) {
  launch();
  const std::string directory = social().getImagesDirectory();
  // 8 by 8 pixels of four bytes each make the 256.
  ASSERT_TRUE(Image({8, 8, std::vector<uint8_t>(256, 200)}).save(directory + "whole.png"));
  const std::string bytes = files::read(directory + "whole.png").value();
  EXPECT_FALSE(social().friendPicture("7.png"));
  EXPECT_EQ(social().findDownloadedPath("7.png"), "");
  // Half a file stands for a download that broke off: it exists under the right name but must not
  // count.
  files::write(directory + "7.png", bytes.substr(0, bytes.size() / 2));
  EXPECT_FALSE(social().friendPicture("7.png"));
  files::write(directory + "7.png", bytes);
  EXPECT_TRUE(social().friendPicture("7.png"));
  EXPECT_TRUE(social().friendPicture(directory + "7.png"));
  EXPECT_EQ(social().findDownloadedPath("7.png"), directory + "7.png");

  // These names are refused for their form, though a whole 7.png is there by now. The first climbs
  // out of a directory and back in, the second takes a detour through the dot, the third would
  // read as 7.png if it were cut at its zero byte, and the last names no file.
  const std::string outAndIn = "../" + folder.substr(folder.rfind('/') + 1) + "/7.png";
  for (const std::string& name : {outAndIn, std::string("./7.png"), std::string("7.png\0x", 7), std::string()}) {
    EXPECT_FALSE(social().friendPicture(name)) << name;
    EXPECT_FALSE(social().friendPicture(directory + name)) << name;
    EXPECT_EQ(social().findDownloadedPath(name), "") << name;
  }
}

TEST_F(Game, TheServersDateIsTakenFromItsHeader) {
  launch();
  remoteHosts.content = "content.example";
  Response answer;
  // The answer is captured by reference, so each call of dateFrom below changes what the next
  // request receives.
  http::setTransport([&](const Request& request) {
    EXPECT_EQ(request.url, "https://content.example/glimmer-trove1/json/dlyrwrd.json");
    EXPECT_THAT(request.headers,
                ElementsAre("User-Agent: GlimmerTrove/0-0 (platform:Android;id:not_yet_set;type:Daily Reward)"));
    return answer;
  });
  const auto dateFrom = [&](int code, const char* headers) {
    answer = {.code = code, .headers = headers};
    social().getServerTime();
    // The date is read only after the tasks have run, since the answer is handled there.
    runTasks();
    return social().serverDate;
  };
  const char* dated = "Server: x\r\nDate: Thu, 01 Jan 2026 12:00:00 GMT\r\n";
  // The weekday is dropped and spaces become hyphens; the carriage return at the end of the header
  // line stays in the result.
  EXPECT_EQ(dateFrom(200, dated), "01-Jan-2026-12:00:00-GMT\r");
  // Without a usable date the saved one is taken. Nothing has been saved yet, which gives
  // 0-0-0000; from the next line on, a failed request and a date that is too short both give
  // 5-3-2026.
  EXPECT_EQ(dateFrom(200, "Date\r\n"), "0-0-0000");
  store::set(key::savedServerTime, "5-3-2026");
  EXPECT_EQ(dateFrom(404, dated), "5-3-2026");
  EXPECT_EQ(dateFrom(200, "Date: too short\r\n"), "5-3-2026");
  remoteHosts.content.clear();
}

TEST_F(Game, RangesOfScoresAreSearchedForUnplayedLevels) {
  PLAY("player 5; wait 0");
  EXPECT_EQ(social().getCompletedLevelsCount(), 4);
  // The range counts from zero, the level found counts from one. From 0 to 4 the scores 5 and 7
  // count and the zero ends the search: 2 completed, level 3 unplayed. From 3 to 9 only the score
  // 3 is there, so the answer is 10, one past the range. An end of -1 sets no limit here, and a
  // start outside the list gives 0 and -1.
  const struct {
    int from, to, completed, firstUnplayed;
  } ranges[] = {{0, 4, 2, 3}, {0, 2, 2, 3}, {3, 9, 1, 10}, {0, -1, 2, 3}, {4, 5, 0, -1}, {-1, 4, 0, -1}};
  for (const auto& [from, to, completed, firstUnplayed] : ranges) {
    EXPECT_EQ(social().findCompletedLevels({5, 7, 0, 3}, from, to), completed) << from << " " << to;
    EXPECT_EQ(social().findSecondLevelWithZeroScore({5, 7, 0, 3}, from, to), firstUnplayed) << from << " " << to;
  }
}

TEST_F(Game, NewMessagesComeBeforeStoredOnesWithoutRepeats) {
  // The name does not tell messages apart: fresh differs from stored only there, so stored is
  // dropped as its repeat. The other one differs in isreceived and stays.
  Messagerequestscell stored("stored", "", "1", request_kind::key, "", true), other = stored, fresh = stored;
  other.isreceived = false;
  fresh.name = "fresh";
  SharedGameData::insertMessagerequestscell({&stored, &other});
  const auto all = social().compareRequests({&fresh, &fresh});
  ASSERT_THAT(all, ElementsAre(&fresh, Field(&Messagerequestscell::isreceived, false)));
  // The stored message comes back as an object of its own, not as the local one above, and the
  // caller has to delete it.
  delete all[1];
}

TEST_F(Game, InvitedFriendsAreAListWithCommas) {
  // An empty name between commas is kept, but a comma at the end adds none.
  store::set(key::verifiedInvitedFriends, "a,,b,");
  EXPECT_THAT(social().getVerifiedInvitedFriends(), ElementsAre("a", "", "b"));
  social().resetInvitedFriends();
  EXPECT_THAT(social().getVerifiedInvitedFriends(), IsEmpty());
}
