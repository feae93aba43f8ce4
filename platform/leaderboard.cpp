/*
 * Keeps the player's scores, ranks and free attempts in the local store and evens them out with
 * what the platform has told. GamecenterManager goes through its leaderBoards, and a board's
 * position there becomes the number in the id under which a score is submitted. The platform's
 * numbers have to reach the boards before synchLeaderBoards can compare them; a board without a
 * told score submits nothing.
 */
#include "platform/leaderboard.h"

#include <algorithm>

#include "platform/achievements.h"
#include "platform/jni_manager.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

const char* const idPrefix = "WR00";

// A key ends in the first digit of the leaderboard's index.
std::string keyOf(const char* family, const std::string& id) {
  // "WR003" gives the digit "3". The std::min keeps substr from throwing on an id shorter than
  // four letters, which gives the family name alone.
  return family + id.substr(std::min<size_t>(4, id.size()), 1);
}

void keep(const std::string& key, int value) {
  store::set(key, value);
  store::flush();
}

int attemptsPerDay() { return Configurations::getSingleton()->intValue(CONF_LEADERBOARD_FREE_ATTEMPTS); }

}  // namespace

LeaderBoard::LeaderBoard(std::string id, std::string title, std::string iconName, int unlockLevel)
    : id(std::move(id)),
      title(std::move(title)),
      iconName(std::move(iconName)),
      freeAttempts(store::get(this->id + key::freeAttempts, attemptsPerDay())),
      unlockLevel(unlockLevel) {}

void LeaderBoard::setGameCenterWorldBest(int score) {
  // A failed exchange loads the current value into `best`, so the loop compares afresh. With 50
  // stored and 70 offered, another thread's 80 ends the loop and stands.
  int best = gameCenterWorldBest;
  while (score > best && !gameCenterWorldBest.compare_exchange_weak(best, score)) continue;
}

void LeaderBoard::setFreeAttempts(int n) {
  freeAttempts = std::max(n, 0);
  keep(id + key::freeAttempts, freeAttempts);
}

int LeaderBoard::getHighScore() const { return store::get(keyOf(key::leaderBoardLevel, id), 0); }
void LeaderBoard::setHighScore(int score) { keep(keyOf(key::leaderBoardLevel, id), score); }
int LeaderBoard::getBestRank() const { return store::get(keyOf(key::leaderRank, id), 0); }
void LeaderBoard::setBestRank(int rank) { keep(keyOf(key::leaderRank, id), rank); }

void GamecenterManager::showLeaderboards() { jniManager::getSingleton()->showLeaderBoardsJNI(); }
void GamecenterManager::loadLeaderBoardsData() { jniManager::getSingleton()->loadLeaderBoardsJNI(); }

void GamecenterManager::sumbitScoreToLeaderboard(int index, int score) {
  log("sumbitScoreToLeaderboard\n");
  jniManager::getSingleton()->submitScoreLeaderBoardJNI(idPrefix + std::to_string(index), score);
}

void GamecenterManager::synchLeaderBoards() {
  log("synchLeaderBoards\n");
  for (int index = 0; LeaderBoard * board : leaderBoards) {
    // With 500 here and 300 told, 500 is submitted; with 700 told, 700 is stored here. An untold
    // -1 is below any local score from 0 up and leads to neither.
    const int local = board->getHighScore(), reported = board->getGameCenterHighScore();
    logf("%d local:%d gameCenter:%d\n", index, local, reported);
    if (reported >= local) {
      board->setHighScore(reported);
    } else if (reported != LeaderBoard::untold) {
      sumbitScoreToLeaderboard(index, local);
    }
    board->setBestRank(board->getgameCenterRank());
    ++index;
  }
  store::flush();
}

void GamecenterManager::resetFreeAttemptsLeaderBoard() {
  const std::string today = SharedGameData::getTodaysDate();
  if (SharedGameData::checkDates(today, store::get(key::dateLeaderBoard, "00/00/0000"))) {
    for (LeaderBoard* board : leaderBoards) board->setFreeAttempts(attemptsPerDay());
  }
  // Stored after the comparison, because the next call measures against this date.
  store::set(key::dateLeaderBoard, today);
  store::flush();
}

// Null when no board has the id, so callers must check.
LeaderBoard* GamecenterManager::findLeaderBoard(const std::string& id) {
  const auto found = std::ranges::find(leaderBoards, id, &LeaderBoard::getID);
  return found == leaderBoards.end() ? nullptr : *found;
}
