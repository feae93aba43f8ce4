// The buttons that lead into a level and out of it, and the notes that they leave for the map.
#include <cstdio>

#include "app/transition.h"
#include "core/words.h"
#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "platform/sync_interface.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace catalogue;

namespace {

enum ExitFlag { newLevelUnlocked, reopenLevelStart, reopenChest };

SharedGameData& game() { return *SharedGameData::getSingleton(); }
ParallelManager& events() { return *ParallelManager::getSingleton(); }

// No touch reaches the old screen while it waits for the new one.
void closeForGood() {
  if (Node* parent = popups().parent()) parent->add(panel::makeShield(0), 100000);
  popups().removeAllCallback();
  popups().removeLeaderBoard();
}

void goToMap() {
  closeForGood();
  present(TransitionTipOutGameMap::scene());
}

void giveUpToMap() {
  game().resetMapFlags();
  goToMap();
}

bool eventHasRunOut() {
  if (!events().getIsParallel() || events().getTimerRemainingSeconds() > 0) return false;
  return events().getState() == PARALLEL_PLAYING || events().getState() == PARALLEL_PREVIEW_UNLOCKED;
}

// Winning the level opens a chest that stands at its button or at the next.
void noteNearChest() {
  constexpr int lastLevel = 780;
  const int level = game().getCurrentLevel();
  const auto here = above::chestOfLevel(level);
  if (!here) return;
  const auto next = level < lastLevel ? above::chestOfLevel(level + 1) : std::nullopt;
  game().levelMeta->mapLevelFlag = here->hasChest || (next && next->hasChest);
}

void moveOnInEvent() {
  if (event_floors::giftsMissing()) return;
  const int next = events().getParallelCurrentLevel() + 1;
  if (next != events().getParallelProgressLevel()) game().levelExitFlags[newLevelUnlocked] = false;
  events().setParallelCurrentLevel(next);
}

bool chestHasLevelsLeft() {
  const auto scores = DatabaseHelper::getSingleton()->getAllBalloonsScores();
  for (const BalloonLvData& side : game().chestLevels) {
    const std::string level = std::to_string(side.levelNumber);
    const auto score = scores.find(level);
    if (score == scores.end()) std::printf("Warning: No score for level %s was found in database.\n", level.c_str());
    if (score == scores.end() || toInt(score->second) < 1) return true;
  }
  return false;
}

void moveOn() {
  if (events().getIsParallel()) return moveOnInEvent();
  const int level = game().getCurrentLevel();
  if (game().isBalloonLevel(level)) {
    if (chestHasLevelsLeft()) game().levelExitFlags[reopenChest] = true;
    return game().setcurrentLevel(game().findParentdependLevel(level));
  }
  if (level + 1 != game().getProgressLevel()) game().levelExitFlags[newLevelUnlocked] = false;
  game().setcurrentLevel(level + 1);
}

void tryAgain() {
  const int level = game().getCurrentLevel();
  if (game().isBalloonLevel(level)) {
    game().setcurrentLevel(game().findParentdependLevel(level));
    game().levelExitFlags[reopenChest] = true;
    return goToMap();
  }
  if (eventHasRunOut()) return giveUpToMap();
  game().loadMeta(events().getIsParallel() ? events().getParallelCurrentLevelOffset() : level);
  popups().startGame();
}

}  // namespace

void PopUpManager::startGame(Node*) {
  if (!LivesCounter::getSingleton()->canPlay()) {
    game().levelExitFlags[reopenLevelStart] = true;
    return goToMap();
  }
  game().setQuited(false);
  noteNearChest();
  closeForGood();
  present(TransitionTipInMapGame::scene());
}

void PopUpManager::buttonWinPopUp(Node* sender) {
  switch (sender->tag) {
    case WIN_REPLAY:
      return eventHasRunOut() ? giveUpToMap() : startGame();
    case WIN_SHARE:
      SyncInterface::getSingleton()->sharing_Type = 0;
      return SyncInterface::getSingleton()->ShareDialog();
    case WIN_NEXT:
    case WIN_CLOSE:
      offerInterstitial("level_complete_");
      moveOn();
      goToMap();
  }
}

void PopUpManager::buttonLosePopUp(Node* sender) {
  logf("The Current level is: %u", unsigned(game().getCurrentLevel()));
  if (sender->tag == LOSE_REPLAY) return tryAgain();
  if (sender->tag != LOSE_CLOSE) return;
  offerInterstitial("level_failed_");
  game().setQuited(true);
  giveUpToMap();
}

void PopUpManager::buttonBeatBoss(Node* sender) {
  if (sender->tag == POPUP_CLOSE_ITEM_TAG) buttonUnlockPowerUps(sender);
}

void PopUpManager::buttonUnlockPowerUps(Node*) {
  Node* home = parent();
  removeAllCallback();
  ShowPopUp(WIN, home);
}
