// A career on the map: a list of errands, of which the player does the first that is due.
#include <algorithm>

#include "economy/event_floors.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "host/career.h"
#include "host/career_facts.h"
#include "host/sight.h"
#include "map/daily_button.h"
#include "map/map_layer.h"
#include "platform/achievements.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "stage/stage.h"
#include "state/shared_game_data.h"

using namespace stage;
using std::to_string;

namespace {

constexpr int episodeLevels = 30, loginLevel = 8;

// In the order in which they come. Each has its stretch of the road, on which he plays it once.
constexpr ParallelEvent eventOrder[] = {EVENT_FIREWORK,        EVENT_VIPPAS_ROOM, EVENT_MOON,
                                        EVENT_FLOWER_TOWER,    EVENT_SUGAR_HILLS, EVENT_MAGIC_FOREST,
                                        EVENT_TREASURE_ISLAND, EVENT_AIRSHIP};
constexpr size_t levelsAnEvent = 90;

ParallelManager& events() { return *ParallelManager::getSingleton(); }
TicketManager& tickets() { return *TicketManager::getSingleton(); }
int progress() { return SharedGameData::getSingleton()->getProgressLevel(); }
bool loggedIn() { return SyncInterface::getSingleton()->isFacebookSessionActive(); }

// Returns true whatever the tap does, so that an errand can end its condition with it.
bool tap(Career& career, const Node* node) {
  career.session.tap(node->toWorld(node->centre()));
  return true;
}

// Along the edge, where no button is. The finger rests before it lifts, so that the map does not glide on.
void dragMap(Session& session, float distance) {
  const Vec2 from{2, 0.5f * view::size().h};
  input::down(0, from);
  // For a distance of 100 the finger goes to 30, then to 100, and stays at 100 for one more move,
  // so that the last step before the lift has no length.
  for (float share : {0.3f, 1.f, 1.f}) input::move(0, from + Vec2{0, share * distance});
  input::up(0, from + Vec2{0, distance});
  session.pass(0.05f);
}

// The middle of the screen is free of the buttons that do not scroll.
bool scrollToAndTap(Career& career, const Node* node) {
  // Ends when the node is within 80 of its goal, or when a drag has not changed its y, as at the
  // end of the road. With a screen 800 high the goal is 280: a node at 900 comes to 650, 400 and
  // 280 if the map follows the finger exactly.
  for (float before = 0, y; (y = node->worldPosition().y) != before; before = y) {
    const float distance = 0.35f * view::size().h - y;
    if (std::abs(distance) < 80) break;
    dragMap(career.session, std::clamp(distance, -250.f, 250.f));
  }
  return tap(career, node);
}

// ---- the errands: each returns whether it was due -------------------------------------------------------------------

bool followTip(Career& career, MapLayer& map) {
  const auto hand = map.child(CHEST_TUTORIAL_SHADE_TAG) ? sight::find("chest_tut_hand.png") : std::nullopt;
  if (hand) {
    career.photograph("hand");
    career.session.tap(hand->node->worldPosition());
    return true;
  }
  if (!sight::shows("Skip")) return false;
  career.session.pass(3);  // he reads it
  career.photograph("tip at " + to_string(progress()) + " and " + to_string(events().getParallelProgressLevel()));
  career.press("Skip");
  return true;
}

// Being due is all it does: it ends the round in actOnMap, so that no later errand touches a
// locked map.
bool waitForLock(Career&, MapLayer& map) { return map.child(MAP_TOUCH_LOCK_TAG); }

bool claimDailyGift(Career& career, MapLayer& map) {
  if (sight::shows("Daily Gift!")) return career.claim() || career.press("x_button.png");
  return !map.inEventWorld() && career.press("newDaily/daily_but_open.png");
}

bool playEventLevel(Career& career, MapLayer& map) {
  if (!map.inEventWorld()) return false;
  int level = events().getParallelProgressLevel();
  if (level > map.getNumberOfLevels()) return true;  // the prize is on its way
  career.photograph("event " + to_string(events().getParallelEventNum()) + " at " + to_string(level));
  if (career.oneIn(20)) return tap(career, map.backButton);
  // The dice give -1 to 2 here, so that at level 9 he goes for 10, 9, 8 or 7.
  if (event_floors::giftsMissing()) level -= int(career.dice() % 4) - 1;  // one of the three again, or the lock
  // Set before the tap, since startLevel reads and clears it when the popup of the level opens.
  career.choseLevel = true;
  return scrollToAndTap(career, map.levelButton(level));
}

bool claimAchievement(Career& career, MapLayer& map) {
  return GamecenterManager::getSingleton()->getNumofFinishedAchievments() > 0 && tap(career, map.achievementsButton);
}

bool logIn(Career& career, MapLayer& map) {
  return career.session.javaSide && progress() >= loginLevel && !loggedIn() && tap(career, map.connectButton);
}

// Lives stay in the mailbox while there is no room for them.
bool readMail(Career& career, MapLayer& map) {
  auto messages = SharedGameData::readMessagerequestscell();
  // Only a life that was received already, while he can still play, is no reason to open the
  // mailbox.
  const bool due = std::ranges::any_of(messages, [](const Messagerequestscell* message) {
    return !message->isreceived || message->type != request_kind::life || !LivesCounter::getSingleton()->canPlay();
  });
  SocialData::clear(messages);
  return due && tap(career, map.inboxButton);
}

bool enterEvent(Career& career, MapLayer& map) {
  if (progress() < parallelUnlockLevel) return false;
  // The first 90 levels from parallelUnlockLevel on give 0, the next 90 give 1, and min keeps the
  // last event for all levels after. The check above keeps a negative difference from becoming a
  // huge unsigned number.
  const size_t stretch = std::min((progress() - parallelUnlockLevel) / levelsAnEvent, std::size(eventOrder) - 1);
  return events().getParallelEventNum() == eventOrder[stretch] && tap(career, map.eventButton);
}

bool openChest(Career& career, MapLayer& map) {
  for (int level = 1; level < progress(); ++level) {
    const MapChest* chest = map.levelButton(level)->hasChest ? map.chestAt(level) : nullptr;
    if (!chest) continue;
    if (chest->unlockState != 1) throw StepError("the chest of level " + to_string(level) + " stays locked");
    career.photograph("chest at " + to_string(level));
    return scrollToAndTap(career, chest);
  }
  return false;
}

// Stands after gifts, mail and chests, so that those are settled first, and before passPortal, so
// that he begins nothing new once lastLevel is behind him.
bool retire(Career& career, MapLayer&) {
  if (progress() <= career.lastLevel) return false;
  career.photograph("the end");
  return career.finished = true;
}

bool passPortal(Career& career, MapLayer& map) {
  if (!tickets().isTicketMode()) return false;
  career.photograph("portal at " + to_string(progress()));
  for (const Node* menu : map.overlayLayer->children())
    if (dynamic_cast<const Menu*>(menu)) return scrollToAndTap(career, menu->children().back());
  return true;
}

bool playNextLevel(Career& career, MapLayer& map) {
  // One time in 30 he replays a level: at progress 50 one from 40 to 49. Near the start, max keeps
  // it at 1 or more.
  const int level = career.oneIn(30) ? std::max(progress() - 1 - int(career.dice() % 10), 1) : progress();
  career.photograph("road from " + to_string(progress() / 15 * 15));
  career.choseLevel = true;
  return scrollToAndTap(career, map.levelButton(level));
}

// The order is the priority. playNextLevel is due at all times, so whatever stood after it would
// never be reached.
constexpr bool (*errands[])(Career&, MapLayer&) = {followTip,        waitForLock, claimDailyGift, playEventLevel,
                                                   claimAchievement, logIn,       readMail,       enterEvent,
                                                   openChest,        retire,      passPortal,     playNextLevel};

}  // namespace

void Career::actOnMap(MapLayer& map) {
  const Weak<Node> stays(&map);
  // The map must stay on top for 1.2 seconds; if it is replaced or covered before, nothing is
  // audited and the round ends.
  if (session.passUntil([&] { return stays.get() != MapLayer::onScreen() || map.underPopUp(); }, 1.2f)) return;
  requireTrueScreen(session);
  // The audit needs the causes to explain what has fallen, so it comes first; forgetting them then
  // keeps an old cause from excusing a later loss.
  ledger.audit();
  ledger.forgetCauses();
  for (auto* errand : errands)
    if (errand(*this, map)) return;
}

Passage passageOf(const Career& career) {
  BoosterManager& inventory = *BoosterManager::getSingleton();
  // The episodes take turns: progress 0 to 29 gives 0, 30 to 59 gives 1, 60 to 89 gives 2, and 90
  // begins again at 0. Too few gems, or keys without a Java side, fall back to time.
  const auto turn = Passage(progress() / episodeLevels % 3);
  if (turn == Passage::gems && inventory.gems < inventory.priceOfBooster(ITEM_UNLOCK_EPISODE)) return Passage::time;
  return turn == Passage::keys && !career.session.javaSide ? Passage::time : turn;
}
