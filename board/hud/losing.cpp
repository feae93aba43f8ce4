// A lost level: why it was lost, the offer to play on, and the continue.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "engine/api.h"
#include "engine/codes.h"
#include "popups/above.h"
#include "popups/popup_manager.h"
#include "stage/log.h"
#include "state/configurations.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// The engine's codes that leave a cause in the level's data. A code that is not listed leaves the
// cause as it was.
constexpr struct {
  int code;
  LoseCause cause;
} causes[] = {{loss::unnamed, LOSE_CAUSE_NONE},
              {loss::outofmoves, LOSE_CAUSE_MOVES},
              {loss::outoftime, LOSE_CAUSE_TIME},
              {loss::snailcaught, LOSE_CAUSE_MAGNET},
              {loss::bombwentoff, LOSE_CAUSE_BOMB}};

constexpr int MAGNET_PULL_TAG = 13;  // child of a magnet that holds a snail

// The share is divided in single precision, which makes exactly a fifth a little more than 0.2.
bool isNearMiss() {
  auto& game = *SharedGameData::getSingleton();
  int wanted = 0;
  for (const LevelGoal& goal : game.levelMeta->goals) {
    print("CHECKs: %d", goal.count);
    wanted += goal.count;
  }
  // With 4 of 40 pieces left the share is 0.1. A level that asks for nothing counts as wholly
  // unfinished, which also avoids dividing by zero.
  float share = wanted ? float(game.calculateRemainObjectives(game.levelMeta->goalKind)) / float(wanted) : 1;
  return share <= Configurations::getSingleton()->realValue(CONF_NEAR_MISS_SHARE);
}

void openEnding(GameScene& board, PopUpId popup) {
  // Closed first, so that the ending does not have to share the screen with that question.
  closeExitQuestion();
  PopUpManager::getSingleton()->ShowPopUp(popup, board.parent());
}

void announceLoss(GameScene& board, TextId why) {
  Node* banner = HelperAdd::addTextTitles(board.hudLayer, MultiResolutionData::CenterCenter(), localisedText(why),
                                          {.size = 24, .outline = 2, .outlineColour = colour::berry, .z = 10});
  banner->scale = 0;
  banner->opacity = 0;
  banner->run(seq(fadeIn(0.35f), delay(0.85f), fadeOut(0.5f)));
  // Runs beside the fade, and both take 1.7 seconds. The popup is asked for after 1.2, while the
  // banner is still shrinking away.
  banner->run(seq(
      scaleTo(1, 0.7f), delay(0.5f), [&board] { board.LevelFailed(); }, scaleTo(0, 0.5f), removeSelf()));
}

void freeSnail(GameScene& board) {
  // The pull goes first, then whatever the snail was doing is stopped, and it slides back to the
  // cell that its column and row name.
  if (board.magnetPiece) board.magnetPiece->remove(MAGNET_PULL_TAG);
  auto* snail = dynamic_cast<object*>(board.snailPiece.get());
  if (!snail) return;
  snail->stop();
  snail->rotation = 0;
  snail->run(moveTo(snail->placeAt({snail->col, snail->row}), 0.2f));
}

}  // namespace

void GameScene::fail(float start, int code) {
  // The start counts in engine steps and is turned into seconds; a snail at the magnet gets 1.5
  // seconds more for its show.
  float wait = start * stepSeconds + (snailAtMagnet ? 1.5f : 0);
  actionNode->run(after(wait, [this, code] { GameOver(code); }));
}

void GameScene::GameOver(int code) {
  auto& game = *SharedGameData::getSingleton();
  // The undo button reads this count as well, to tell whether the level went on after a loss.
  ++BoosterManager::getSingleton()->gameOverCount;
  game.nearMissLoss = isNearMiss();
  // Reset and saved before any offer to play on, so the streak is gone even if the player
  // continues.
  game.winStreak = 0;
  game.savePersistantOnUserDefaults();

  // These three endings go straight to the lost popup, without an offer to continue.
  if (code == loss::stuck) return announceLoss(*this, text::noPossibleMoves);
  if (code == loss::outofsnails) return announceLoss(*this, text::outOfSnails);
  if (code == loss::fatalerror) return LevelFailed();

  for (auto [named, cause] : causes)
    if (code == named) game.levelMeta->loseCause = cause;
  disabletouch();
  actionNode->run(after(
      2, [this] { openEnding(*this, ParallelManager::getSingleton()->isWorthPlaying() ? ABOUT_TO_LOSE : LOSE); }));
}

void GameScene::LevelFailed() { openEnding(*this, LOSE); }

void GameScene::aboutToLosePlus(int moves) {
  lossSignalled = false;
  // Must come before the two pieces are let go below, since freeSnail needs both.
  if (snailAtMagnet) freeSnail(*this);
  snailAtMagnet = false;
  magnetPiece = snailPiece = nullptr;
  apij2c(("resurrect " + std::to_string(moves)).c_str());
  enabletouch(0);
  increaseEmt();
}

void GameScene::Plus5PopUp() {
  apij2c("addmoves 5");
  increaseEmt();
}

// After a continue the engine helps more.
void GameScene::increaseEmt() {
  int& emt = SharedGameData::getSingleton()->emt;
  // Capped at 100: 95 and a step of 10 give 100. The sum is unsigned, so a negative one wraps to a
  // huge number and ends at 100 too.
  emt = int(std::min(unsigned(emt) + unsigned(Configurations::getSingleton()->intValue(CONF_ASSIST_STEP)), 100u));
  print("\n\n\n SEMT:%d \n\n\n\n", emt);
  resetEmt(emt);
}

void above::aboutToLosePlus(int moves) {
  if (GameScene* board = runningBoard()) board->aboutToLosePlus(moves);
}
