// The upper left corner of the HUD: score, stars and moves; and the banner of a level that asks for a score.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/hud/hud.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int fewMoves = 5;

void switchStar(Node* star, bool lit, float wait) {
  // An earlier show may be cut off halfway, so turn, size and opacity are all put back before the
  // next begins. The 1080 degrees are three full turns, which leave the star upright.
  star->stop();
  star->rotation = 0;
  star->scale = 1;
  star->opacity = lit ? 0 : 255;
  if (!lit) return star->run(after(wait, fadeOut(1)));
  star->run(
      after(wait, sound("star"), all(rotateBy(1080, 1), fadeIn(1.0f / 3), seq(scaleTo(1.5f, 0.5f), scaleTo(1, 0.5f)))));
}

}  // namespace

// Points are negative when a move is taken back; then the bar shrinks and stars can go out again.
void GameScene::setScore(int points, float start, float duration) {
  auto& game = *SharedGameData::getSingleton();
  hudScore += points;
  game.currentScore += points;
  When when{start, duration};
  if (scoreLabel)
    scoreLabel->run(after(when.wait(), [this, score = hudScore] { scoreLabel->setText(std::to_string(score)); }));

  float fullScore = game.starScores.back();
  // Without a score for the last star the bar and the stars stay as they are.
  if (fullScore <= 0) return;
  // Half the full score puts the bar midway between its low and high ends; anything above the full
  // score stays at the high end.
  float percent = scoreBarLow + (scoreBarHigh - scoreBarLow) * std::min(float(hudScore) / fullScore, 1.0f);
  scoreBar->stop();
  // The bar sets off at once and arrives when the step ends, while the number waits for the step
  // to begin.
  scoreBar->run(
      tween(scoreBar->percent, percent, when.wait() + when.seconds(), [this](float now) { scoreBar->percent = now; }));

  for (size_t i = 0; i < starMarks.size(); ++i) {
    bool reached = game.starScores[i] <= float(hudScore);
    // Only a star that changes is animated, or each gain would start the lit ones again.
    if (reached != starMarkLit[i]) switchStar(starMarks[i], reached, when.wait());
    starMarkLit[i] = reached;
  }
}

void GameScene::initTargetScore(int score) {
  constexpr const char* frame = "target_bar.png";
  Vec2 at = MultiResolutionData::CenterTop(frameSize(frame), {0, -72});  // on the front of the shelf
  targetScoreBanner = addSprite(hudLayer, frame, at, {.z = 11, .scale = 1.3f});
  HelperAdd::addText(hudLayer, at + Vec2{0, 13}, "Target",
                     {.size = 10, .colour = {155, 108, 41}, .z = 11, .tag = TARGET_CAPTION_TAG});
  HelperAdd::addText(hudLayer, at + Vec2{0, -1}, std::to_string(score),
                     {.size = 12, .outline = 1, .z = 11, .tag = TARGET_NUMBER_TAG});
}

void GameScene::removeTargetScore() {
  hudLayer->remove(TARGET_CAPTION_TAG);
  // With this label gone, calculateRemainObjectives gives 0 for a score level.
  hudLayer->remove(TARGET_NUMBER_TAG);
  if (targetScoreBanner) targetScoreBanner->remove();
  targetScoreBanner = nullptr;
}

void GameScene::updateMoveLabel(int moves) {
  if (!movesLabel) return;
  // The old beat may stop in mid-swing, so the size is reset as well. One beat takes a second at 5
  // moves and a fifth of that at 1.
  movesLabel->stop();
  movesLabel->scale = 1;
  movesLabel->setText(std::to_string(moves));
  if (moves == 0) zeroMovesShown = true;
  // The fewer moves are left, the faster it beats.
  if (moves > 0 && moves <= fewMoves)
    movesLabel->run(forever(scaleTo(1.3f, float(moves) * 0.05f), scaleTo(1, float(moves) * 0.15f)));
}
