// What the parallel events answer to the game state.
#include "economy/parallel_events.h"
#include "state/above.h"

namespace above {

// These functions let the game state ask about the events without knowing ParallelManager. Each
// one hands its question straight to the singleton and keeps nothing, so a change to an answer
// belongs in the manager.
bool getIsParallel() { return ParallelManager::getSingleton()->getIsParallel(); }
int getParallelEventNum() { return ParallelManager::getSingleton()->getParallelEventNum(); }
int getParallelCurrentLevelOffset() { return ParallelManager::getSingleton()->getParallelCurrentLevelOffset(); }
int getParallelProgressLevel() { return ParallelManager::getSingleton()->getParallelProgressLevel(); }
int getParallelScoreLevel(int level) { return ParallelManager::getSingleton()->getParallelScoreLevel(level); }
int getNumLvPerEvent(int event) { return ParallelManager::getSingleton()->getNumLvPerEvent(event); }
std::string getQuestNamePerEventWithNum(int event) {
  return ParallelManager::getSingleton()->getQuestNamePerEventWithNum(event);
}

}  // namespace above
