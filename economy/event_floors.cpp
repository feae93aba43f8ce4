/*
 * Works out, for the two events with floors, which floor a level is on, what its levels have
 * collected and which prize is waiting. It stores nothing: the counts come from ParallelManager
 * and the floor to be claimed from the key-value store. Levels and floors count from 1, while the
 * counters and tables start at 0. Functions that take a floor index tables with it, so it must be
 * 1 to 4.
 */
#include "economy/event_floors.h"

#include <algorithm>
#include <cstring>

#include "economy/parallel_events.h"
#include "stage/store.h"
#include "state/keys.h"

namespace event_floors {
namespace {

ParallelManager& events() { return *ParallelManager::getSingleton(); }
bool onMoon() { return events().getParallelEventNum() == EVENT_MOON; }

}  // namespace

bool exist() { return onMoon() || events().getParallelEventNum() == EVENT_FIREWORK; }
// Levels 1 to 4 give floor 1 and level 5 gives 2. Level 17 would give 5 and is held at 4.
int ofLevel(int level) { return std::clamp((level - 1) / levelsEach + 1, 1, count); }
int inPlay() { return ofLevel(events().getParallelProgressLevel()); }

int collected(int level) {
  // Whatever is not the moon event reads the firework counters, so exist() has to be asked first.
  return onMoon() ? events().getMoonCounter(level - 1) : events().getFireworksCounter(level - 1);
}

Tally gifts(int floor) {
  // For floor 2 this is level 8, so levels 5, 6 and 7 are added up and level 8 is left to keys().
  int last = floor * levelsEach;
  return {collected(last - 3) + collected(last - 2) + collected(last - 1), parallelObjectiveValues[floor - 1].first};
}

Tally keys(int floor) { return {collected(floor * levelsEach), parallelObjectiveValues[floor - 1].second}; }

// True for levels 3, 7, 11 and 15.
bool isGate(int level) { return exist() && level == ofLevel(level) * levelsEach - 1; }

bool giftsMissing() {
  int newest = events().getParallelProgressLevel();
  // A count of at least 1 shows that the gate has been played. Without that test, a player who has
  // only just reached it would count as short of gifts.
  return isGate(newest) && collected(newest) >= 1 && !gifts(inPlay()).met();
}

int prizeDue() {
  const int floor = std::max(1, stage::store::get(key::fireworkFloor, 1));
  // Floor 1 is due once the progress reaches level 5. A stored floor above 4 means that none is
  // left.
  return exist() && floor <= count && events().getParallelProgressLevel() > floor * levelsEach ? floor : 0;
}

const char* giftFrame(int floor) {
  constexpr const char* firework[count] = {"objectb.png", "objectd.png", "objecta.png", "objectf.png"};
  constexpr const char* moon[count] = {"objectf.png", "objecta.png", "objectd.png", "objectb.png"};
  return (onMoon() ? moon : firework)[floor - 1];
}

// Takes the letter after "object", so "objectb.png" gives 'b'. New gift frames must keep that form
// of name.
char giftColour(int floor) { return giftFrame(floor)[std::strlen("object")]; }

const char* keyFrame() { return onMoon() ? "moon/keysObjective.png" : "keysObjective.png"; }

const char* collectableFrame(int level) {
  if (level > count * levelsEach) return "firework.png";
  // Level 8 divides by 4 and shows keys; level 6 shows the gifts of floor 2.
  return level % levelsEach ? giftFrame(ofLevel(level)) : keyFrame();
}

std::string picture(const std::string& name) { return (onMoon() ? "moon/" : "firework/") + name; }

}  // namespace event_floors
