// What the economy answers to the game state.
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "state/above.h"

namespace above {

bool getIsParallel() { return ParallelManager::getSingleton()->getIsParallel(); }
int getParallelEventNum() { return ParallelManager::getSingleton()->getParallelEventNum(); }
int getParallelCurrentLevelOffset() { return ParallelManager::getSingleton()->getParallelCurrentLevelOffset(); }
int getParallelScoreLevel(int level) { return ParallelManager::getSingleton()->getParallelScoreLevel(level); }
int getNumLvPerEvent(int event) { return ParallelManager::getSingleton()->getNumLvPerEvent(event); }
std::string getQuestNamePerEventWithNum(int event) {
  return ParallelManager::getSingleton()->getQuestNamePerEventWithNum(event);
}
void resetPowerUpsLockFlags() { BoosterManager::getSingleton()->resetPowerUpsLockFlags(); }
void setPowerUpsLockFlags(int level) { BoosterManager::getSingleton()->setPowerUpsLockFlags(level); }
int getFullLives() { return LivesCounter::getSingleton()->getFullLives(); }
int getRemainingLives() { return LivesCounter::getSingleton()->getRemainingLives(); }
void addLive() { LivesCounter::getSingleton()->addLive(); }

}  // namespace above
