// The player's turn: touches go to the rules engine, the turn is taken away and handed back, and a player who waits
// gets a hint.
#include <utility>

#include "app/kit/kit.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "engine/codes.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// As the engine counts touches: cell c reaches from c to c + 1.
Vec2 touchedAt(Vec2 point) { return GameScene::convertCordinates(point) + Vec2{0.5f, 0.5f}; }

// In the same count as the touches: with 9 columns the last cell, 8, reaches up to 9.
bool onBoard(Vec2 at) {
  const SharedGameData& game = *SharedGameData::getSingleton();
  return Rect{{}, {float(game.boardColumns), float(game.boardRows)}}.has(at);
}

// A touch in the middle of column 4, row 3 becomes "user b 4.500000 3.500000".
std::string touchCommand(char phase, Vec2 at) { return compose("user %c %f %f", phase, double(at.x), double(at.y)); }

// The three flags are switched together here; changing one alone would let the board and the
// boosters disagree about whose turn it is.
void allowTouches(GameScene& board, bool on) {
  board.touchEnabled = board.boosterTouchEnabled = SharedGameData::getSingleton()->inputEnabled = on;
}

struct HintTimes {
  float first, period;
};

// Later rules win over earlier ones. Normally the first hint comes after 5 s and then one each
// second. The turn after one that began with a single lesson step left waits only 1 s. Pending
// steps give 1 s and then every 2 s, and a shown "zero moves" notice 0.5 s. Both flags are read
// and renewed in one go: one pending step gives {1, 2}, the next turn without steps {1, 1}, the
// one after that {5, 1}.
HintTimes nextHintTimes(GameScene& board, size_t lessonSteps) {
  HintTimes times{std::exchange(board.lastTutorialShown, lessonSteps == 1) ? 1.f : 5.f, 1};
  if (lessonSteps) times = {1, 2};
  if (std::exchange(board.zeroMovesShown, false)) times = {0.5f, 1};
  return times;
}

void repeatHint(GameScene* board, HintTimes times) {
  // The old repetition is stopped first, otherwise two of them would hint side by side.
  board->actionNode->stop(GameScene::HINT_ACTION);
  board->actionNode->run(after(times.first, forever([board] { board->executeHint(); }, delay(times.period))),
                         GameScene::HINT_ACTION);
}

// The action is stopped before the piece is put right, or it would go on changing what is restored
// here. Pieces that take no hints get no more than the stop and, unless they are emitters, the
// rotation.
void endHint(object& hinted) {
  hinted.stop(object::HINT_ACTION);
  if (hinted.type != kind::emitter) hinted.rotation = 0;
  if (!kind::takesHints(hinted.type)) return;
  hinted.resetZ2Callback();
  hinted.scale = GameScene::pieceScale;
  hinted.setXY(hinted.col, hinted.row);
  hinted.remove(object::OVERLAY_TAG);
}

}  // namespace

void GameScene::touchBegan(Vec2 point) {
  if (onBoard(touchedAt(point))) sendAndPlay(touchCommand('b', touchedAt(point)));
}

void GameScene::touchMove(Vec2 point) {
  if (onBoard(touchedAt(point))) sendAndPlay(touchCommand('m', touchedAt(point)));
}

// Sent even from outside the board, unlike the other two, because a drag that leaves the board
// still has to end for the engine.
void GameScene::touchEnd(Vec2 point) { sendAndPlay(touchCommand('e', touchedAt(point))); }

// Counts from the middle of the first cell, which is {0, 0}; touchedAt adds the half cell that the
// engine expects. The rows are subtracted the other way round because they count downwards while y
// grows upwards.
Vec2 GameScene::convertCordinates(Vec2 point) {
  const Size cell = SharedGameData::getSingleton()->tileSize;
  const Vec2 firstCell = deconvertCordinates(0, 0);
  return {(point.x - firstCell.x) / cell.w, (firstCell.y - point.y) / cell.h};
}

Vec2 GameScene::deconvertCordinates(float col, float row) { return boardPoint({col, row}); }

void GameScene::disabletouch() {
  print("disabletouch\n");
  allowTouches(*this, false);
  lockPowerUps();
}

void GameScene::enabletouch(float engineTime) {
  if (!levelEnded) actionNode->run(after(engineTime * stepSeconds, [this] { enableCallback(); }));
}

// Hands the turn to the player: touches and boosters first, then a pending lesson, then the timers
// for hints and arrows. Those timers start afresh with each turn.
void GameScene::enableCallback() {
  allowTouches(*this, true);
  tutorialStepArmed = true;
  if (bossActive && bossCounter == 1) {
    bossWarned = true;
    HelperAdd::animateBoss(shelfCharacter, 0, 2, BOSS_RAGE);
  }
  enablePowerUps();
  // A booster armed now would stay armed in the engine alone: the level is lost, or its first boosters are being
  // placed.
  if (lossSignalled || !touchEnabled) disabletouch();

  TutorialManager& lessons = *TutorialManager::getSingleton();
  if (!lessons.pendingSteps.empty()) lessons.showTutorial(lessons.pendingSteps.front());
  repeatHint(this, nextHintTimes(*this, lessons.pendingSteps.size()));
  // A step that only tells something has no move to show, so the hint set up just above is stopped
  // again; this has to come after it.
  if (lessons.firstStepIs(TUTORIAL_INFO)) actionNode->stop(HINT_ACTION);
  actionNode->stop(GLOW_ACTION);
  actionNode->run(after(5, forever([this] { gravityGlow(); }, delay(10))), GLOW_ACTION);
}

void GameScene::sendhappend(float engineTime) {
  print("send HAPPEN after %f EC\n", double(engineTime));
  actionNode->run(after(engineTime * stepSeconds, [this] {
    sendAndPlay("happen");
    print("HAPPEN\n");
  }));
}

// For callers that have no board at hand; without a running one the message is dropped.
void GameScene::happend2(float engineTime) {
  if (GameScene* board = runningBoard()) board->sendhappend(engineTime);
}

void GameScene::startHint() { repeatHint(this, {0, 2}); }

// The first two pieces are those to swap, the others complete the match.
void GameScene::executeHint() {
  // Fewer than two pieces make no swap. Ids are looked up at each hint, since a piece may be gone
  // by then. With the ids {12, 21, 30, 39}, piece 21 leans towards 12, 30 and 39 play their own
  // hint and 12 keeps still; with just two ids both lean towards each other.
  if (hintIds.size() < 2) return;
  object *partner = piece(hintIds[0]), *mover = piece(hintIds[1]);
  if (partner && mover) {
    mover->hintMove(hintIds[0]);
    if (hintIds.size() == 2) partner->hintMove(hintIds[1]);
  }
  for (size_t i = 2; i < hintIds.size(); ++i)
    if (object* other = piece(hintIds[i])) other->hint();
}

// The repetitions are stopped before the pieces are restored, so no new hint can start in between.
// The ids stay in the list.
void GameScene::resetHint() {
  actionNode->stop(HINT_ACTION);
  actionNode->stop(GLOW_ACTION);
  for (object* arrow : gravityArrows) {
    arrow->stop(GLOW_ACTION);
    arrow->visible = false;
    arrow->opacity = 0;
  }
  for (int id : hintIds)
    if (object* hinted = piece(id)) endHint(*hinted);
}

void GameScene::gravityGlow() {
  // The arrows light up one after another, 0.1 s apart: an arrow with glowIndex 3 starts 0.3 s
  // after one with 0.
  for (object* arrow : gravityArrows)
    arrow->run(after(float(arrow->glowIndex) * 0.1f, show(), fadeTo(150, 0.1f), fadeOut(0.2f), hide()), GLOW_ACTION);
}

void GameScene::addLabelNotAllowed(float col, float row) {
  Sprite* notice = addSprite(hudLayer, "not_allowed.png", hudPoint({col, row}),
                             {.z = 1, .tag = NOT_ALLOWED_TAG, .scale = 0.f, .opacity = 0});
  // Rising and swaying run side by side; one sway to the left and back takes 1 s.
  notice->run(seq(sound("moveerror"), popUpAndRise()));
  notice->run(forever(moveBy({-15, 0}, 0.5f).easeInOut(1.5f), moveBy({15, 0}, 0.5f).easeInOut(1.5f)));
}

void GameScene::fadeTutorialTiles() {
  for (object* one : pieces)
    if (one->type == kind::tutorialTile) one->run(fadeTo(200, 0.5f));
}

void GameScene::removeTutorialTiles() {
  // Goes through a copy, because a dying piece may take itself out of the list during the loop.
  for (object* one : std::vector(pieces))
    if (one->type == kind::tutorialTile) one->dieCallback();
}

void GameScene::removeTutorialCallback() { TutorialManager::getSingleton()->removeTutorialLayers(); }
