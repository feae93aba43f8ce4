// A career in a level: the engine's best moves, now and then a booster, and seldom the wish to give up.
#include "board/hud/boosters.h"
#include "host/board_steps.h"
#include "host/career.h"
#include "host/career_facts.h"
#include "popups/popup_manager.h"
#include "stage/input.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// A booster that the cell does not take is put back.
void useBooster(Career& career, GameScene& board) {
  const BarBooster& booster = barBoosters()[career.dice() % barBoosters().size()];
  const Shared<int>& stock = BoosterManager::getSingleton()->*booster.stock;
  const int before = stock;
  if (before < 1 || !unlockedButton(board, booster)) return;
  career.ledger.maySpend(booster.item, 1);
  const Route swap = bestSwap();
  tapBooster(career.session, booster.item);
  if (board.anyBoosterArmed()) tapCell(career.session, swap.from);
  if (board.grappleArmed && board.touchEnabled) tapCell(career.session, swap.to);
  if (awaitTurn(career.session) && board.anyBoosterArmed()) tapBooster(career.session, booster.item);
  career.counts["boosters"] += before - stock;
}

// False when he does something else than a move.
bool move(Career& career, GameScene& board) {
  const bool inLesson = !TutorialManager::getSingleton()->pendingSteps.empty();
  if (!inLesson && career.oneIn(1000)) {
    input::key(Key::back);
    return false;
  }
  if (!inLesson && career.oneIn(100)) {
    useBooster(career, board);
    return false;
  }
  playBestMove(career.session);
  career.idleSteps = 0;
  return !career.oneIn(30);  // a step ends in the middle of a move too, where a restart may come
}

}  // namespace

void Career::actOnBoard() {
  GameScene& board = *OLayer::current<GameScene>();
  if (lastBoard.get() != &board) {
    lastBoard = &board;
    ++counts["attempts"];
    ++vainAttempts;
  }
  if (awaitTurn(session)) requireTrueScreen(session);
  while (awaitTurn(session))
    if (!move(*this, board)) return;

  SharedGameData& game = *SharedGameData::getSingleton();
  if (board.lossSignalled && game.isOnBalloonLevel()) ledger.mayLoseChestOf(game.getCurrentLevel());
  session.passUntil([] { return !PopUpManager::getSingleton()->popupStack.empty(); }, 5);
}
