// Several threads call the exports while the game starts, plays, leaves and comes back.
#include "platform/telvo.h"
#include "state/keys.h"
#include "tests/exports/exports.h"

using namespace stage;

namespace {

// Through the map, a popup, the background and a level, whatever popups the crowd opens meanwhile.
void playAWhile(Session& session) {
  std::istringstream script("wait 8\npopup 201\nwait 1\naway 60\nlevel 12\nmonkey 20 1\naway 60\nwait 1");
  EXPECT_EQ(playScript(session, script, "step"), "");
}

}  // namespace

TEST_F(Exports, ACrowdOfJavaThreadsLosesNoPurchase) {
  PLAY("player 12; java session on; java network off");
  analyticsService = {"https://analytics.example/", "token", "secret"};  // so that all of them queue reports too
  PLAY("java call Trials.startCrowd 4");
  playAWhile(*this);
  const int packs = std::stoi(callExport("Trials.endCrowd"));
  analyticsService = {};
  PLAY("restart; wait 1");
  EXPECT_EQ(store::get(key::totalGemsBought, 0), packs * gemsInPack);
  const int reports = store::get(key::storedRequests, 0);
  EXPECT_GT(reports, packs);
  for (int i = 1; i <= reports; ++i) ASSERT_TRUE(store::has(key::numbered(key::storedRequestData, i))) << i;
}
