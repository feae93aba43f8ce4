// Parallel events: time-limited side worlds with a short track of levels of their own.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"

enum ParallelEvent {
  EVENT_VIPPAS_ROOM = 1,
  EVENT_FLOWER_TOWER,
  EVENT_SUGAR_HILLS,
  EVENT_MAGIC_FOREST,
  EVENT_FIREWORK,
  EVENT_TREASURE_ISLAND,
  EVENT_MOON,
  EVENT_AIRSHIP
};

enum ParallelState {
  PARALLEL_IDLE = 1,
  PARALLEL_PREVIEW,           // announced
  PARALLEL_PREVIEW_UNLOCKED,  // announced, and may be started
  PARALLEL_READY,
  PARALLEL_PLAYING,
  PARALLEL_EXPIRED
};

constexpr int parallelPreviewLevel = 13, parallelUnlockLevel = 20;  // of the main map
constexpr long long parallelPreviewSeconds = 7 * 86400, parallelPlaySeconds = 3 * 86400;
constexpr int parallelLevelsPerEvent[] = {10, 10, 10, 10, 17, 10, 17, 10};
constexpr int longestParallelEvent = std::ranges::max(parallelLevelsPerEvent);

// What the floors of the two collecting events ask for: of their first three levels together, and of the fourth.
constexpr std::pair<int, int> parallelObjectiveValues[] = {{105, 4}, {120, 6}, {170, 4}, {180, 7}};

// Its creation must not ask for the game state, whose own creation asks for it.
class ParallelManager : public Singleton<ParallelManager> {
 public:
  void init() { retrieveFromUserDefaults(); }
  void retrieveFromUserDefaults();

  // The cycle of events
  int getState();
  void setState(ParallelState state);
  bool canStartPreview();
  void startPreview();
  bool canUnlockPreview();
  void unlockPreview();
  void readyToPlay();
  void startPlay();
  void expire();  // the preview, or the event, which gives way to the next one
  // The prize of an event without floors
  void giveRewards();
  long long getParallelTimer();  // when the phase ends
  void setParallelTimer(const std::string& end);
  long long getTimerRemainingSeconds();  // never below 0
  bool prizeWaits();                     // to be claimed in its world
  bool isOver();                         // its time has run out, and no prize keeps it: the map ends it
  bool isWorthPlaying();                 // false inside an event that has ended, unless a win would bring its prize

  // The event and its levels, from 1
  int getParallelEventNum() { return event; }
  void setParallelEventNum(int event);
  int getNumLvPerEvent(int event);
  int getParallelProgressLevel() { return progressLevel; }
  bool isCompleted() { return progressLevel > getNumLvPerEvent(event); }
  void setParallelProgressLevel(int level);
  int getParallelCurrentLevel() { return currentLevel; }
  void setParallelCurrentLevel(int level);           // in the event world it also loads what is known of it
  int getParallelCurrentLevelOffset();               // its number among all levels
  int getParallelScoreLevel(int level);              // 0 for none
  void setParallelScoreLevel(int level, int score);  // only raises
  std::vector<int> getParallelScores() { return {scores.begin(), scores.end()}; }
  bool getIsParallel() { return isParallel; }  // the player is in the event world
  void setIsParallel(bool on) { isParallel = on; }

  // Most that was collected on a level of the collecting events; index = level - 1
  int getFireworksCounter(int index) { return counter(fireworksCounters, index); }
  int getMoonCounter(int index) { return counter(moonCounters, index); }
  void setFireworksCounter(int index, int value);
  void setMoonCounter(int index, int value);
  void getFireworksObjectivesValues(int floor, int* first, int* second);  // floor 1 to 4
  void getMoonObjectivesValues(int floor, int* first, int* second);

  bool getTutorialMoves() { return tutorialMoves; }
  void setTutorialMoves(bool on);

  std::string getSpriteNamePerEvent(int kind);  // 1 background, 2 room, 3 back, 4 shelf
  std::string getTextNamePerEvent(int kind);    // 1 title, 2 congratulation
  std::string getQuestNamePerEventWithNum(int event);

  bool tutorialMoves = false;  // the event's tip was shown

 private:
  bool hasRunOut();
  using Counters = std::array<int, longestParallelEvent>;
  int counter(const Counters& counters, int index);
  void setCounter(Counters& counters, const char* key, int index, int value);

  Shared<int> progressLevel = 1, currentLevel = 1, event = EVENT_FIREWORK;
  Shared<bool> isParallel = false;
  std::array<int, longestParallelEvent> scores{};
  Counters fireworksCounters{}, moonCounters{};
};
