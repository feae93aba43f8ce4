#include "platform/sync_interface.h"
#include "state/sqlite.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

struct Portraits : OnMap {
  Portraits() : OnMap({.java = true}) {}
};

TEST_F(Portraits, AFriendsPictureReplacesThePlaceholderOnceItIsWhole) {
  begin(5);
  PLAY("java pictures off; java session on; wait 2");
  comeBack();
  auto& social = *SyncInterface::getSingleton();
  ASSERT_FALSE(social.mapFriendCells.empty());
  const mapfriendscell who = *social.mapFriendCells.front();
  // The sprite is looked up at each call because the placeholder may have been replaced in the
  // meantime.
  auto shown = [&] { return static_cast<Sprite*>(map().levelButton(who.level)->friendFrame->children().at(0)); };

  const std::string path = social.getImagesDirectory() + who.picture;
  // Four bytes are the mere beginning of a PNG, so the placeholder has to stay.
  files::write(path, "\x89PNG");
  pass(2);
  EXPECT_EQ(shown()->picture().name(), "f_default.png");

  Image{200, 200, std::vector<uint8_t>(200 * 200 * 4, 255)}.save(path);
  pass(1.1f);
  EXPECT_EQ(shown()->size.w, 100);
  EXPECT_NEAR(shown()->box().size.w, 0.75f * shown()->parent()->size.w, 0.01);
}

// The friend's frame is scaled to 0 while the player stands on level 4 and grows back to 1 after
// the player has moved on.
TEST_F(Portraits, AFriendMakesRoomForThePlayerAndComesBackBehindHim) {
  begin(4);
  PLAY("java session on; wait 2");
  comeBack();
  EXPECT_EQ(map().levelButton(4)->friendFrame->scale.x, 0);

  database().storeWin(4, 5000, true);
  game().levelExitFlags.newLevelUnlocked = true;
  comeBack();
  pass(1.1f);
  EXPECT_EQ(map().levelButton(4)->friendFrame->scale.x, 1);
}

TEST_F(Portraits, FriendsStandBeforeAClosedGateAndAtTheEndOfTheRoad) {
  begin(40);
  store::set(key::isSignedInOnce, true);
  for (const char* level : {"31", "61", "781"}) {
    ASSERT_TRUE(Connection().run("insert into Friends values (?1, 'Ada', ?1, '')", level));
  }
  comeBack();
  // A friend at 31 stands there, as that gate is behind the player. One at 61 waits before the
  // closed gate, at 60, and one at 781 stands on the last level, 780.
  for (int level : {31, 60, 780}) EXPECT_TRUE(map().levelButton(level)->friendFrame) << level;
}

}  // namespace
