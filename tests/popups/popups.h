// The game of a player who stands on the map, with nothing open.
#pragma once

#include <gmock/gmock.h>

#include "economy/inventory.h"
#include "popups/popup.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

template <class Base>
struct OnTheMap : Base {
  static SharedGameData& game() { return *SharedGameData::getSingleton(); }
  static BoosterManager& inventory() { return *BoosterManager::getSingleton(); }

  // The steps begin with the player; they may go on into a level.
  void begin(const std::string& steps) {
    ASSERT_TRUE(this->play(steps));
    this->launch();
    game().dailyOfferPending = false;
    this->arrive();
    this->pass(2);
    popups().clearPopUps();
  }

  void open(std::initializer_list<int> ids) {
    for (int id : ids) {
      popups().ShowPopUp(id);
      this->pass(0.6f);
    }
  }
};

using Popups = OnTheMap<Game>;
using PopupsWithJava = OnTheMap<GameWithJava>;
using testing::ElementsAre, testing::IsEmpty;
