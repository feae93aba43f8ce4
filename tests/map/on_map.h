// The game with its map on the screen.
#pragma once

#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "map/map_layer.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

inline SharedGameData& game() { return *SharedGameData::getSingleton(); }
inline ParallelManager& events() { return *ParallelManager::getSingleton(); }
inline DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }
inline MapLayer& map() { return *MapLayer::onScreen(); }

inline void losesAllLives() {
  auto& lives = *LivesCounter::getSingleton();
  for (int life = lives.getFullLives(); life > 0; --life) lives.deductLive();
}

struct OnMap : Game {
  using Game::Game;

  // A player at this level for whom nothing is due on arrival.
  void begin(int level) {
    becomePlayer(level);
    for (const char* lesson : {key::chestForFirstTime, key::isBalloonFirstTime1, key::isBalloonFirstTime2}) {
      stage::store::set(lesson, false);
    }
    stage::store::set(key::parallelState, level > 12 ? PARALLEL_READY : PARALLEL_IDLE);
    launch();
    game().dailyOfferPending = game().achievementsOfferPending = false;
    arrive();
    pass(0.5f);
  }

  // A new map has just entered.
  void comeBack() {
    stage::present(MapLayer::scene());
    pass(1 / 60.f);
  }

  // He has claimed the prizes of the floors behind him.
  static void playEvent(int event, int progress) {
    stage::store::set(key::fireworkFloor, (progress - 1) / event_floors::levelsEach + 1);
    events().setParallelEventNum(event);
    events().startPlay();
    events().setIsParallel(true);
    events().setParallelProgressLevel(progress);
    events().setParallelCurrentLevel(progress);
  }

  static void winChest(int chest, int levels) {
    for (int k = 1; k <= levels; ++k) database().UpdateBalloonUserDataScores(sideLevel(chest, k), 500, 1, 1);
  }

  static float offset() { return map().scrollView->getContentOffset().y; }

  // A finger can move the map, and no button of it is switched off.
  bool isFree() {
    float before = offset();
    drag({160, 250}, {160, before < -100 ? 290 : 210});
    return offset() != before && map().gemsButton->enabled();
  }
};
