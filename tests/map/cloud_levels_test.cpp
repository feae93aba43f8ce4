/*
 * Replaces the progress of a device at level 40 with progress from the cloud, at various points
 * between the map and a board, and checks that play goes on from the cloud's level. A Moment holds
 * the script that leads to such a point and the one that leads back to the map. comes has to run
 * before isTakenOver, since it fills the shared fields and marks them ready for the database to
 * take over.
 */
#include <thread>

#include "board/scene/game_scene.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

// The scores hold one entry per level, so their number is also the progress level. Joining at once
// keeps the captured reference valid and has the fields filled before the caller goes on.
void comes(std::vector<int> scores) {
  std::thread([&] {
    auto& social = *SyncInterface::getSingleton();
    social.tempProgressLevel = int(scores.size());
    social.tempParseLevels = scores;
    database().setReadyToOverwriteData(true);
  }).join();
}

void isTakenOver() {
  std::thread([] { database().overwriteLocalDataWithParseData(false); }).join();
}

struct Moment {
  const char* name;
  const char* before;
  const char* wayToTheMap = "wait 0";
  int cloud = 12;  // levels; the device has 40
  bool inEvent = false;
};

// Level 40 lies beyond the cloud's 12 levels, level 5 lies within them, and a cloud of 55 exceeds
// the device's 40. Where the last script merely waits 0, the map must be on the screen without
// further help from the player.
const Moment moments[] = {
    {"OnTheMap", "wait 0"},
    {"UnderAPopup", "popup 29; wait 1"},
    {"BeforeALevel", "press 40; until Play!; wait 1"},
    {"OnTheWayToALevel", "press 40; until Play!; wait 1; press Play!; wait 0.5"},
    {"OnABoard", "level 40; autoplay 1"},
    {"OnABoardThatStays", "level 5; autoplay 1", "win; until fwd_btn.png; wait 1; press fwd_btn.png; wait 4"},
    {"InAWin", "level 40; win; until You Win!"},
    {"AfterAWin", "level 40; win; until fwd_btn.png; wait 1", "press fwd_btn.png; wait 4"},
    {"AfterAWinThatIsToBeRepeated", "level 40; win; until fwd_btn.png; wait 1", "press rpl_btn.png; wait 4"},
    {"OfferingMoreOnABoard", "level 40; win; until fwd_btn.png; wait 1", "press fwd_btn.png; wait 4", 55},
    {"InAnEvent", "wait 0", "wait 0", 12, true},
};

struct LevelsFromTheCloud : OnMap, testing::WithParamInterface<Moment> {};

TEST_P(LevelsFromTheCloud, AreWhereThePlayerGoesOnAndWins) {
  const Moment& moment = GetParam();
  begin(40);
  store::set(key::isRated, true);
  if (moment.inEvent) {
    playEvent(EVENT_VIPPAS_ROOM, 3);
    comeBack();
  }
  PLAY(moment.before);
  // For a cloud of 12 this gives eleven won levels and a zero for the twelfth, the one to play
  // next.
  std::vector<int> scores(moment.cloud - 1, 9000);
  scores.push_back(0);
  comes(scores);
  isTakenOver();
  PLAY("wait 4");
  PLAY(moment.wayToTheMap);
  ASSERT_TRUE(MapLayer::onScreen()) << sight::describe();
  EXPECT_EQ(game().currentLevel, moment.cloud);
  // The moment inside an event leaves this flag set, and the levels won below are those of the
  // main road.
  events().setIsParallel(false);
  for (int level : {moment.cloud, moment.cloud + 1}) {
    PLAY("level " + std::to_string(level) + "; win; until fwd_btn.png");
  }
  // Winning 12 and 13 must lead to 14, and the restart shows that this was stored and not just
  // remembered.
  restart();
  EXPECT_EQ(game().getProgressLevel(), moment.cloud + 2);
}

INSTANTIATE_TEST_SUITE_P(, LevelsFromTheCloud, testing::ValuesIn(moments),
                         [](const auto& one) { return one.param.name; });

}  // namespace
