// The undo button. It is never armed: it acts at once, and is grey while the engine has nothing to take back.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int afterBooster = 1;  // the engine's reason for a refusal

const BarBooster& undo() { return *barBooster(ITEM_UNDO); }

void setPlate(CustomMenuItemSprite* button, const char* frame, Rgb countOutline) {
  button->setFrame(frame);
  button->child<Label>(BOOSTER_COUNT_TAG)->setOutline(opaque(countOutline));
}

// The way back ends at the start, at the last booster, and where a lost level went on.
TextId whyRefused(const GameScene& board) {
  if (SharedGameData::getSingleton()->engineStatus[STATUS_MOVECUR] == 0) return text::notOnFirstMove;
  const bool wentOn = BoosterManager::getSingleton()->gameOverCount > 0;
  return board.undoRefusal == afterBooster && !wentOn ? text::notAfterBooster : text::noFurtherBack;
}

void refuse(GameScene& board) {
  cancelBoosters(board);
  showNotice(board.hudLayer, localisedText(whyRefused(board)), {.at = {undo().x, 75}, .seconds = 2.1f, .fontSize = 14});
}

// In the middle of the screen its arrows turn back for as long as the move does.
void flyIcon(GameScene& board, Node* buttonIcon, float replaySeconds) {
  constexpr float flight = 0.3f;
  float stay = std::max(replaySeconds - flight, 0.0f), scale = buttonIcon->scale.x;
  buttonIcon->visible = false;
  Node* icon = board.hudLayer->add(BoosterManager::getSingleton()->SpriteIconOfBooster(ITEM_UNDO), flyingIconZ);
  icon->position = buttonIcon->worldPosition();
  icon->scale = scale;
  icon->run(seq(scaleTo(scale + 0.6f, 0.2f), scaleTo(scale + 0.2f, 0.1f)));
  icon->run(seq(
      moveTo(MultiResolutionData::CenterCenter(), flight), delay(0.9f * stay), fadeOut(0.1f * stay),
      [&board] { board.powerEnCallback(); }, removeSelf()));
  icon->child(ICON_PART_TAG)->run(after(flight, rotateBy(-360 * stay, stay)));
}

}  // namespace

void GameScene::enableUndo() {
  auto* button = unlockedButton(*this, undo());
  if (!button) return;
  button->setEnabled(true);
  button->setCallback([this] { powerUpsCallback(ITEM_UNDO); });
  showStock(*this, undo());
  button->child(BOOSTER_ICON_TAG)->run(fadeIn(0.2f));
  if (Node* grey = button->child(UNDO_OFF_ICON_TAG)) grey->run(seq(fadeOut(0.2f), removeSelf()));
  setPlate(button, "activeBooster.png", colour::berry);
}

void GameScene::disableUndo() {
  auto* button = unlockedButton(*this, undo());
  if (!button) return;
  button->setCallback([this] { refuse(*this); });
  button->child(BOOSTER_ICON_TAG)->opacity = 0;  // at once, or it would blink at every rebuilding of the bar
  button->remove(UNDO_OFF_ICON_TAG);
  addCentred(button, "undo-inactive.png", {.z = 1, .tag = UNDO_OFF_ICON_TAG, .scale = 0.9f});
  setPlate(button, "inactivePlate.png", {69, 69, 69});
}

void GameScene::useUndo(float duration, float) {
  auto* button = unlockedButton(*this, undo());
  if (!button) return;
  freezeButton(button);
  bool isFree = TutorialManager::getSingleton()->firstStepIs(TUTORIAL_UNDO);
  if (!isFree) BoosterManager::getSingleton()->addRemoveItem(ITEM_UNDO, -1, "unknown");
  showStock(*this, undo());
  powerUpUseWrapper(ITEM_UNDO);
  flyIcon(*this, button->child(BOOSTER_ICON_TAG), duration * stepSeconds);
  playSound("boosterUse");
  countBoosterUse(*this);
}
