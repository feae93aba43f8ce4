/*
 * Checks the portals that stop the player at certain levels: when they close, how long they wait,
 * what opens them and what that costs. The tests set the player's progress, move the clock or hand
 * in tickets from friends, and then ask the ticket manager. What must last is read again after a
 * restart.
 */
#include "platform/tickets.h"

#include <gmock/gmock.h>

#include "economy/inventory.h"
#include "economy/popup_id.h"
#include "state/clock.h"
#include "state/database.h"
#include "state/keys.h"
#include "tests/game.h"

using namespace stage;
using namespace testing;

namespace {

TicketManager& portals() { return *TicketManager::getSingleton(); }
int gems() { return BoosterManager::getSingleton()->gems; }
// The player reaches a level by having a score of 1 stored for it and for each one before it.
void reach(int level) { DatabaseHelper::getSingleton()->UpdateData(std::vector<int>(level, 1)); }

struct Way {
  PortalWay how;
  int price;
  bool celebrated;
};
struct PortalOpens : GameWithJava, WithParamInterface<Way> {};

}  // namespace

TEST_F(Game, EveryThirtyLevelsAPortalClosesAndItsWaitBegins) {
  PLAY("player 1; wait 0");
  // The rows have to climb: level 32 leads to 61 only because the portal at 31 was opened in the
  // row before.
  for (const auto [level, next] : {std::array{1, 31}, {30, 31}, {31, 31}, {32, 61}, {60, 61}, {61, 61}}) {
    reach(level);
    EXPECT_EQ(portals().getNextPortalLevel(), next);
    ASSERT_EQ(portals().isTicketMode(), level == next);
    if (level != next) continue;
    EXPECT_EQ(portals().getPortalSecondsLeft(), 86400);
    game_clock::pass(86401);
    EXPECT_EQ(portals().getPortalSecondsLeft(), 0);
    portals().unlockPortal(PORTAL_SILENTLY);
    EXPECT_EQ(portals().getNextPortalLevel(), next + 30);
  }
}

TEST_F(Game, APortalDoesNotWaitForAClockThatWasAhead) {
  PLAY("player 1; wait 0");
  game_clock::pass(400 * 86400);
  reach(31);
  // The portal was reached 400 days ahead of the clock as it now stands. Its wait must be one day
  // from now, not 401.
  game_clock::pass(-400 * 86400);
  EXPECT_EQ(portals().getPortalSecondsLeft(), 86400);
  game_clock::pass(86400);
  EXPECT_EQ(portals().getPortalSecondsLeft(), 0);
}

TEST_P(PortalOpens, OnceAndForGood) {
  const auto [how, price, celebrated] = GetParam();
  // The same ticket is put on the Java side and into the game, so that both can be seen to lose
  // it.
  PLAY(
      "player 61; set gems 100; java call SyncInterface.ticketsystemPushBack 7; java call JavaInterface.checkTickets "
      "7");
  arrive();
  portals().unlockPortal(how);
  // The second call must find nothing to open: with gems it would otherwise take another 60 from
  // the 40 that are left.
  portals().unlockPortal(how);
  pass(0.5f);
  EXPECT_EQ(std::ranges::count(sight::popups(), FACEBOOK_UNLOCK_NEW), celebrated);
  EXPECT_THAT(javaCalls("updateUserCloud"), SizeIs(celebrated));
  // Opening silently shows no popup, saves nothing to the cloud and leaves Java's ticket where it
  // was.
  EXPECT_EQ(callExport("SyncInterface.ticketsystem"), celebrated ? "[]" : "[7]");
  restart();
  EXPECT_EQ(gems(), 100 - price);
  EXPECT_FALSE(portals().isTicketMode() || portals().isPortalUnlocking());
  EXPECT_THAT(portals().getTickets(), IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(ByEveryWay, PortalOpens,
                         Values(Way{PORTAL_BY_GEMS, 60, true}, Way{PORTAL_BY_WAITING, 0, true},
                                Way{PORTAL_BY_TICKETS, 0, true}, Way{PORTAL_SILENTLY, 0, false}),
                         [](const auto& info) { return std::to_string(info.param.how); });

TEST_F(Game, APortalThatIsFreeTakesNoGems) {
  PLAY("player 61; set gems 100");
  arrive();
  EXPECT_EQ(portals().portalPrice(), 60);
  for (const char* sender : {"ann", "bob", "cy"}) portals().checkTickets(sender);
  EXPECT_EQ(portals().portalPrice(), 0);
  // The tickets made the portal free; without them it is the wait that has to do so, even when
  // gems are offered.
  portals().deleteTickets();
  game_clock::pass(86401);
  portals().unlockPortal(PORTAL_BY_GEMS);
  EXPECT_FALSE(portals().isTicketMode());
  EXPECT_EQ(gems(), 100);
}

TEST_F(Game, ThreeFriendsFillTheFreeSlotsWithOneKeyEach) {
  launch();
  portals().addTicket("bob", 2);
  // Bob already holds the second slot, so the others go around him. The empty name is ignored, ann
  // and ann.png are the same sender, and di finds no slot left.
  for (const char* sender : {"", "ann", "ann.png", "bob", "cy.png", "di"}) portals().checkTickets(sender);
  EXPECT_THAT(portals().getTickets(), ElementsAre("ann.png", "bob.png", "cy.png"));
}
