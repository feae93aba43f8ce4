// A booster that the engine has applied: its button shows what is left, and its icon flies to the board.
#include "app/kit/kit.h"
#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "platform/analytics.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr float gloveSeconds = 2.08f;

// `inUse` must be cleared before the callback, because `enablePowerUps` rebuilds the buttons only
// when no slot is in use. This is also what replaces the button that `freezeButton` switched off.
Action endingUse(GameScene& board, ItemType item) {
  return [&board, item] {
    board.slot(item).inUse = false;
    if (item == ITEM_ROW || item == ITEM_COLUMN) board.rocketCount = -1;
    board.powerEnCallback();
  };
}

// Moves the armed icon from its button onto the HUD, where it was. Null when the booster is not armed.
Node* takeOff(GameScene& board, ItemType item) {
  Node* button = unlockedButton(board, *barBooster(item));
  Node* icon = button ? button->child(GameScene::BOOSTER_ARMED_ICON_TAG) : nullptr;
  if (!icon) return nullptr;
  // The place has to be read while the icon still hangs on the button; once on the HUD it would be
  // relative to another parent. The rotation is reset because the wobble may have left it tilted.
  icon->position = icon->worldPosition();
  icon->rotation = 0;
  playSound("boosterUse");
  return board.hudLayer->add(icon, flyingIconZ, -1);
}

void addBlast(Node* hud, Vec2 at) {
  auto* blast = addSprite(hud, "blast2.png", at, {.z = 46, .scale = 0.0f, .opacity = 0, .passOpacity = true});
  addCentred(blast, "blast1.png", {.z = -1});
  playOnce(blast, 0, scaleTo(2, 0.3f), flash(0.15f, 0, 0.15f));
}

// The two rockets of a cleaner, tail to tail.
void flyRockets(GameScene& board, ItemType item, Cell cell, float seconds, Vec2 secondOffset) {
  Node* first = takeOff(board, item);
  if (!first) return;
  Node* hud = board.hudLayer;
  // The second rocket is a part of the first one's icon. It moves to the HUD to fly on its own,
  // and since it no longer inherits the first one's scale, that is copied.
  Node* second = hud->add(first->child(ICON_PART_TAG), flyingIconZ, -1);
  second->position = first->position + secondOffset;
  second->scale = first->scale;

  Vec2 target = hudPoint(cell);
  float scale = first->scale.x;
  // Movement and pause take 0.95 and 0.05 of `seconds`, so a flight fills the time exactly; the
  // scaling is over after 0.4 + 0.55, on arrival.
  auto flight = [=](Vec2 to) {
    return all(seq(moveTo(to, 0.95f * seconds), delay(0.05f * seconds)),
               scaleThrough({{scale + 0.6f, 0.4f * seconds}, {scale + 0.2f, 0.55f * seconds}}));
  };
  // Only the first rocket brings the blast and ends the use, so both happen once for the pair.
  first->run(seq(
      flight(target), [=] { addBlast(hud, target); }, endingUse(board, item), removeSelf()));
  second->run(seq(flight(target + secondOffset), removeSelf()));
}

// The pieces are to fall between the bucket's front and its hole.
void putHoleBehind(Node* bucket, Action leaving) {
  Node* hole = bucket->parent()->add(bucket->child(ICON_PART_TAG), flyingIconZ - 2, -1);
  hole->scale = bucket->scale;
  hole->anchor = {0.5f, 1};
  // The hole hangs by its top centre from the bucket's upper edge: for a bucket 40 high at scale
  // 1.5 that is 30 above its centre.
  hole->position = bucket->position + Vec2{0, bucket->size.h / 2 * bucket->scale.y};
  hole->run(seq(leaving, removeSelf()));
}

}  // namespace

// Switches off the menu around the button as well. The cast requires the button's parent to be a
// `Menu`, as `addInMenu` provides.
void freezeButton(CustomMenuItemSprite* button) {
  button->setEnabled(false);
  static_cast<Menu*>(button->parent())->enabled = false;
}

void countBoosterUse(GameScene& board) {
  auto& game = *SharedGameData::getSingleton();
  game.setBoosterCounter(game.getBoosterCounter() + 1);
  board.hudLayer->remove(NOTICE_BOX_TAG);
}

// Must run before the booster's animation, which takes away the armed icon that is checked here. A
// second call for the same use then finds no icon and changes nothing.
void GameScene::useBooster(int itemType) {
  const BarBooster& booster = *barBooster(itemType);
  auto* button = unlockedButton(*this, booster);
  if (!button || !button->child(BOOSTER_ARMED_ICON_TAG)) return;
  freezeButton(button);
  slot(itemType).inUse = true;
  showStock(*this, booster);
  removeActGlow(true);
  countBoosterUse(*this);
  if (itemType != ITEM_GRAPPLE) return;

  // The glove's flight is a move of the two pieces.
  fadeGloveMarker(*this, 1);
  playSound("boosterUse");
  // The other boosters end their use at the end of their own animation. The glove has none here,
  // so a timer does it.
  actionNode->run(after(gloveSeconds, endingUse(*this, ITEM_GRAPPLE)));
}

// Only reports the use. The moves left are the maximum less those made: 25 and 18 give 7.
void GameScene::powerUpUseWrapper(int itemType) {
  auto& game = *SharedGameData::getSingleton();
  auto& status = game.engineStatus;
  AnalyticsManagerV2::getSingleton()->sendEvent(
      "Booster_Used", {{"Level", std::to_string(game.getCurrentLevel())},
                       {"Objects_Left", std::to_string(getObjectsLeft())},
                       {"Times_Played", std::to_string(game.totalFailsLevel)},
                       {"Moves_Left", std::to_string(status[STATUS_MOVEMAX] - status[STATUS_MOVEHAPP])},
                       {"Gameplay", std::to_string(game.levelMeta->goalKind)},
                       {"Name", BoosterManager::getSingleton()->NameOfBoosterEngish(itemType)},
                       {"Patch", game.getBuildPatchVersion()},
                       {"Emt", std::to_string(status[STATUS_EMTMOVEADD])},
                       {"Objects_pos", game.filterdumpObject(game.dumpObjectText)}});
}

void GameScene::animateMineBug(float col, float row, float seconds) {
  Node* hammer = takeOff(*this, ITEM_MINEBUG);
  if (!hammer) return;
  float scale = hammer->scale.x + 0.2f, tenth = 0.1f * seconds;
  // The hammer is anchored at the end of its handle, so it stops a full width to the right of the
  // cell and a little below it, and its head meets the target. At 40 by 40 and a final scale of 1
  // that is 40 right and 8 down.
  Vec2 besideTarget = hudPoint({col, row}) + hammer->size.at(1, -0.2f) * scale;
  hammer->run(scaleThrough({{scale + 0.4f, 0.25f * seconds}, {scale, 0.35f * seconds}}));
  // The steps take 0.6 and four times 0.1 of `seconds`, so the use ends exactly with the time
  // given. The scaling runs beside them and is done when the hammer arrives.
  hammer->run(seq(moveTo(besideTarget, 0.6f * seconds), delay(tenth), rotateBy(15, tenth), rotateBy(-25, tenth),
                  sound("hammer"), fadeOut(tenth), endingUse(*this, ITEM_MINEBUG), removeSelf()));
}

void GameScene::animateRow(float col, float row, float seconds) {
  flyRockets(*this, ITEM_ROW, {col, row}, seconds, {3, 0});
}

void GameScene::animateColumn(float col, float row, float seconds) {
  flyRockets(*this, ITEM_COLUMN, {col, row}, seconds, {0, 7});
}

void GameScene::animateKind(float col, float row, float seconds) {
  Node* bucket = takeOff(*this, ITEM_KIND);
  if (!bucket) return;
  float scale = bucket->scale.x;
  // Bucket and hole both run this from the same moment, so they wait and fade together.
  Action leaving = after(0.6f * seconds, fadeOut(0.1f * seconds));
  auto open = [=] {
    putHoleBehind(bucket, leaving);
    playSound("bucket");
  };
  bucket->run(scaleThrough({{scale + 0.8f, 0.1f * seconds}, {scale + 0.4f, 0.2f * seconds}}));
  // `open` may run only after the move, since `putHoleBehind` copies the bucket's place and scale,
  // and both are final by then. The parts of 0.3, 0.6 and 0.1 fill `seconds`.
  bucket->run(seq(moveTo(hudPoint({col, row}) - Vec2{0, 50}, 0.3f * seconds), open, leaving,
                  endingUse(*this, ITEM_KIND), removeSelf()));
}
