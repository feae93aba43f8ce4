// A player with a plan, who goes the whole road by touches and takes all that lies beside it. He reads the game's state
// to decide and to check, and changes it only with his finger.
#pragma once

#include <map>
#include <random>
#include <set>
#include <string>

#include "host/career_ledger.h"
#include "host/session.h"
#include "stage/node.h"

class MapLayer;

struct Career {
  // career.cpp
  void play();  // until the last level is won and nothing is left to do
  std::string figures() const;
  bool oneIn(int chances) { return dice() % chances == 0; }
  bool press(std::string_view words);                                   // false when no such button is to be seen
  bool claim();                                                         // he gets the prizes that he sees
  bool pay(std::string_view button, int itemType, int gemsToKeep = 0);  // false when the gems do not suffice
  void restart();
  void photograph(const std::string& name);  // the first time only

  // What he does on each screen: career_map.cpp, career_board.cpp and career_popups.cpp
  void actOnMap(MapLayer& map);
  void actOnBoard();
  void answerPopup(int id);

  Session& session;
  const int lastLevel;
  std::mt19937 dice;  // of his own, so that the game's stream is not touched
  std::string album;  // a folder for pictures of the road, or empty

  Ledger ledger{};
  std::map<std::string, int> counts{};
  std::set<std::string> photographed{};
  stage::Weak<stage::Node> lastBoard{}, lastPopup{};
  bool choseLevel = false;  // the level that is offered is the one he tapped
  bool finished = false;
  int idleSteps = 0;     // since the last move on a board
  int vainAttempts = 0;  // since a level of the road, a chest or an event was finished
};

// The way through a portal: the three take turns, and he waits when the other two are closed to him.
enum class Passage { time, gems, keys };
Passage passageOf(const Career& career);
