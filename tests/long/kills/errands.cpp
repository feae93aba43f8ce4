/*
 * Sets players up for their errands and plays them on the screen. Each row of the table joins a
 * script that makes the player, the buttons to press and a test for being done; prepare() runs the
 * script, and carryOut() presses buttons until the test holds and the map has come to rest. What
 * to press is decided anew at each step from the screen and the game's own state. So a life that
 * begins after a kill needs no word of how far the last one came.
 */
#include "tests/long/kills/errands.h"

#include <algorithm>
#include <sstream>

#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "host/script.h"
#include "host/sight.h"
#include "map/map_layer.h"
#include "platform/tickets.h"
#include "popups/popup.h"
#include "stage/stage.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

ParallelManager& events() { return *ParallelManager::getSingleton(); }
int progress() { return SharedGameData::getSingleton()->getProgressLevel(); }

template <int level>
bool hasReached() {
  return progress() >= level && !TicketManager::getSingleton()->isTicketMode();
}

// Reaching the level is not enough here: wins still kept under unwrittenWins leave the errand
// unfinished.
template <int level>
bool hasStoredWins() {
  return hasReached<level>() && !store::has(key::unwrittenWins);
}

template <int level>
bool hasWonSideLevel() {
  return DatabaseHelper::getSingleton()->selectBalloonUserDataLevelX(level) > 0;
}

// With event 1 at progress 10 this is false; it turns true once the event has another number or
// its progress is back at 1.
template <int event>
bool isPastEvent() {
  return events().getParallelEventNum() != event || events().getParallelProgressLevel() == 1;
}

bool isPastFirstFloor() { return store::get(key::fireworkFloor, 1) > 1; }
template <int level>
bool isAt() {
  return progress() == level;
}
bool hasLives() { return LivesCounter::getSingleton()->getRemainingLives() > 0; }
bool hasUnlimitedLives() { return ShopManager::getSingleton()->isLivesUnlimited(); }
bool hasStripes() { return BoosterManager::getSingleton()->stripeCount > 0; }
bool hasEmptyMailbox() { return SharedGameData::getLivesOfMailbox() == 0; }
bool always() { return true; }

// Who has the store's receipt does not buy again, whatever the game says.
bool hasPaid() { return files::exists(files::writable() + "receipts.txt") || store::get(key::isFirstTimeBuy, false); }

// buttonFor() turns these marks into buttons of the map, since a level's number changes as the
// player goes on.
constexpr char newestLevel[] = "#", newestEventLevel[] = "##";  // in place of captions

// Wishes are tried from left to right. For the gem pack "$9.99" comes first, and "77", the number
// of gems its script sets, is pressed only while no such price can be. On the full disk the player
// starts at 29 and finds no room until progress reaches 32. The seed picks a row by its position,
// so a new row changes which errand a seed plays.
const Errand table[] = {
    {"first launch", "", {"Accept!", "Play!", newestLevel}, hasReached<3>},
    {"gem pack", "player 5; set gems 77", {"$9.99", "77"}, hasPaid, true},
    {"new booster", "player 9", {"Play!", newestLevel}, hasReached<11>},
    {"portal", "player 30; set gems 100; set parallel_state 4", {"Play!", "Unlock Now!", newestLevel}, hasReached<31>},
    {"chest",
     "player 31; set parallel_state 4",
     {"Play!", "Continue!", "wooden_chest_map.png"},
     hasWonSideLevel<101002>},
    {"offer", "player 12", {"$1.99", "$3.99", "$5.99", "SALE!"}, hasPaid, true},
    {"event's prize",
     "player 25; set _parallelEventNum 1; set _parallelProgressLevel 10",
     {"Claim!", "Play!", "Let's Play!", newestEventLevel, "Quest!"},
     isPastEvent<1>},
    {"floor's prize",
     "player 25; set _parallelProgressLevel 4; set fireworksCounters0 105",
     {"Claim!", "Play!", "Let's Play!", newestEventLevel, "Quest!"},
     isPastFirstFloor},
    {"wins in the cloud", "player 6; java friends 2; java session on", {"Play!", newestLevel}, hasReached<8>, true},
    {"progress from the cloud",
     "player 7; set parallel_state 4; java cloud 31",
     {"Continue", "Connect"},
     isAt<31>,
     true},
    {"wins in another account's levels",
     "player 9; java cloud 5; java login otherAccount",
     {"Continue", "Play!", "Connect", newestLevel},
     isAt<8>,
     true},
    {"lives for gems",
     R"(player 5; set gems 70; set lives 0; set lastRecordedTimeId "1767268800")",
     {"30", newestLevel},
     hasLives},
    {"unlimited lives", "player 5; set gems 130", {"Get Now!", "FULL"}, hasUnlimitedLives},
    {"booster for gems", "player 6; set gems 100; set dailyState 2", {"Get Now!", "+", newestLevel}, hasStripes},
    {"daily gems", "player 12; set dailyState 5", {}, always},
    {.name = "lives from the mailbox",
     .player = R"(player 5; set lives 0; set lastRecordedTimeId "1767268800")",
     .wishes = {"Accept!", "inbox_status_btn.png"},
     .done = hasEmptyMailbox,
     .livesInMailbox = 2},
    {.name = "wins on a full disk",
     .player = "player 29; set parallel_state 4; set gems 100; set chestForFirstTime false;"
               "set isBalloonFirstTime1 false; set isBalloonFirstTime2 false",
     .wishes = {"Play!", "Unlock Now!", newestLevel},
     .done = hasStoredWins<32>,
     .noRoomBefore = 32},
};

void play(Session& session, std::string steps) {
  std::ranges::replace(steps, ';', '\n');
  std::istringstream script(steps);
  if (const std::string problem = playScript(session, script, "errand"); !problem.empty()) throw StepError(problem);
}

// Climbs from the button until it meets the top popup or runs out of parents. Without a popup
// top() is null, the climb ends at null too, and nothing counts as covered.
bool isCovered(const Node* node) {
  while (node && node != Popup::top()) node = node->parent();
  return node != Popup::top();
}

std::optional<sight::Button> levelButton(int level) {
  auto* map = OLayer::current<MapLayer>();
  Node* button = map ? map->levelButton(level) : nullptr;
  if (!button) return {};
  return sight::Button{button, "", button->toWorld(button->centre())};
}

std::optional<sight::Button> buttonFor(std::string_view caption) {
  if (caption == newestLevel) return levelButton(progress());
  if (caption != newestEventLevel) return sight::button(caption);
  return events().getIsParallel() ? levelButton(events().getParallelProgressLevel()) : std::nullopt;
}

// Taps one button at most, as any_of stops at the first success. A covered button is passed over
// like a missing one, so a later caption gets its turn.
bool pressFirstOf(Session& session, const std::vector<const char*>& captions) {
  return std::ranges::any_of(captions, [&](std::string_view caption) {
    const auto button = buttonFor(caption);
    if (!button || isCovered(button->node)) return false;
    session.tap(button->at);
    return true;
  });
}

// False when there was nothing to do. Other prizes wait for the errand, so that they always come in the same order.
bool act(Session& session, const Errand& errand) {
  // Asked once, before any press, so that the whole act follows one answer.
  const bool claims = errand.done();
  if (auto* board = OLayer::current<GameScene>(); board && !board->levelEnded) {
    play(session, "win");
    return true;
  }
  if (pressFirstOf(session, {"Skip", "OK", "Next", "fwd_btn.png"})) return true;
  // Not while a popup is open: its own x would be pressed before its wishes were tried.
  if (!claims && !Popup::top() && pressFirstOf(session, {"x_button.png"})) return true;  // of the daily gifts
  // Once the errand is done its wishes are left alone, or "Play!" would lead into level after
  // level.
  if (claims ? pressFirstOf(session, {"Claim!"}) : pressFirstOf(session, errand.wishes)) return true;
  if (pressFirstOf(session, {"x_button.png", "Go Back"})) return true;
  if (Popup::top()) input::key(Key::back);
  // Asked after the back key. An open popup or another screen still counts as busy, so only a bare
  // map adds to the rest.
  return Popup::top() || sight::screen() != "map";
}

// Rest means four acts in a row with nothing to do, six seconds at 1.5 each, so a popup that opens
// late is still answered. Any deed starts the count again. After 200 acts, or 300 seconds of play,
// it gives up and tells what is on the screen.
void actUntilAtRest(Session& session, const Errand& errand) {
  constexpr int mostActs = 200, actsOfRest = 4;
  for (int acts = 0, idle = 0; idle < actsOfRest || !errand.done(); ++acts) {
    if (acts == mostActs) throw StepError("the player is stuck at\n" + sight::describe());
    session.pass(1.5f);
    idle = act(session, errand) ? 0 : idle + 1;
  }
}

}  // namespace

std::span<const Errand> errands() { return table; }

void prepare(Session& session, const Errand& errand) {
  // An errand without steps ends here, and so gets neither mail nor the marks on the achievements.
  if (!*errand.player) return;
  play(session, errand.player);
  SharedGameData::mailLivesFromMascot(errand.livesInMailbox);
  // When these achievements are reached depends on the luck of the boards.
  play(session, "set GIFTS01isClaimed true; set BLOCKS01isClaimed true");
}

void carryOut(Session& session, const Errand& errand) {
  session.arrive();
  actUntilAtRest(session, errand);
  // These wait until the errand is done, so that act() claims instead of following wishes. A
  // button that is not there is skipped.
  for (const char* morePrizes : {"newDaily/daily_but_open.png", "ach_status_btn.png"}) {
    if (pressFirstOf(session, {morePrizes})) actUntilAtRest(session, errand);
  }
}
