// The six buttons at the bottom of the board: building them, arming and disarming.
#include <algorithm>
#include <utility>

#include "app/kit/kit.h"
#include "app/texts/punctuation.h"
#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "economy/popup_id.h"
#include "engine/api.h"
#include "popups/above.h"
#include "popups/popup_manager.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

using Board = GameScene;
using Stock = BoosterManager;

// clang-format off
constexpr BarBooster boosters[] = {
    {.item = ITEM_MINEBUG, .x = 95, .noticeSide = BarBooster::left, .nameTakesArticle = true,
     .stock = &Stock::minebugCount, .lesson = TUTORIAL_HAMMER,
     .word = "minebug", .prompt = text::hammerPrompt, .lessonTarget = {4, 7}},
    {.item = ITEM_UNDO, .x = 135, .noticeSide = BarBooster::middle, .nameTakesArticle = true,
     .stock = &Stock::undoCount, .lesson = TUTORIAL_UNDO},
    {.item = ITEM_ROW, .x = 175, .noticeSide = BarBooster::middle, .nameTakesArticle = true,
     .stock = &Stock::rowCount, .lesson = TUTORIAL_ROW,
     .word = "cleanrow", .prompt = text::rowCleanerPrompt, .lessonTarget = {4, 8}},
    {.item = ITEM_COLUMN, .x = 215, .noticeSide = BarBooster::right, .nameTakesArticle = false,
     .stock = &Stock::columnCount, .lesson = TUTORIAL_COLUMN,
     .word = "cleancol", .prompt = text::columnCleanerPrompt, .lessonTarget = {4, 4}},
    {.item = ITEM_GRAPPLE, .x = 255, .noticeSide = BarBooster::right, .nameTakesArticle = false,
     .stock = &Stock::grappleCount, .lesson = TUTORIAL_GLOVE,
     .word = "grapple", .prompt = text::glovePrompt, .lessonTarget = {4, 4}},
    {.item = ITEM_KIND, .x = 295, .noticeSide = BarBooster::right, .nameTakesArticle = true,
     .stock = &Stock::kindCount, .lesson = TUTORIAL_BUCKET,
     .word = "cleankind", .prompt = text::colorBucketPrompt, .lessonTarget = {4, 4}},
};
// clang-format on

bool isUnlocked(const BarBooster& booster) { return Stock::getSingleton()->isPowerUpUnLocked(booster.item); }

std::string unlockLevel(const BarBooster& booster) {
  return std::to_string(Stock::getSingleton()->levelToUnlockBooster(booster.item));
}

// The hammer turns about the end of its handle.
Node* addIcon(Node* button, const BarBooster& booster, int z, int tag) {
  Node* icon = button->add(BoosterManager::getSingleton()->SpriteIconOfBooster(booster.item), z, tag);
  float scale = fitInside(icon, button->size, {10, 10});
  icon->position = button->centre();
  if (booster.item == ITEM_MINEBUG) {
    icon->anchor = {1, 0};
    // The anchor moves from the centre to the lower right corner, so the icon is shifted by half
    // its scaled size to stay where it was. An icon of 40 by 40 at scale 0.5 goes 10 to the right
    // and 10 down.
    icon->position = icon->position + icon->size.at(0.5f, -0.5f) * scale;
  }
  return icon;
}

// The callback holds `board` and `booster` by reference: the rows of `boosters` live as long as
// the program, but the button must not outlive its board.
CustomMenuItemSprite* newUnlockedButton(Board& board, const BarBooster& booster) {
  auto* button = CustomMenuItemSprite::create("activeBooster.png", [&] { board.powerUpsCallback(booster.item); });
  addIcon(button, booster, 1, Board::BOOSTER_ICON_TAG);
  // Left empty here; `showStock` finds the label by its tag and fills it in.
  HelperAdd::addTextTitles(button, {button->size.w - 4, -3}, "",
                           {.size = 15,
                            .outline = 1,
                            .outlineColour = colour::berry,
                            .z = 10,
                            .tag = BOOSTER_COUNT_TAG,
                            .anchor = {1, 0},
                            .align = Align::left});
  return button;
}

// Has no child with `BOOSTER_ICON_TAG`, and by that `unlockedButton` tells it from an unlocked
// one.
CustomMenuItemSprite* newLockedButton(Board& board, const BarBooster& booster) {
  auto* button =
      CustomMenuItemSprite::create("lockedBooster.png", [&] { board.powerUpsDisableCallback(booster.item); });
  HelperAdd::addTextTitles(button, button->size.at(0.5f, 0.38f) - Vec2{1, 0}, unlockLevel(booster),
                           {.size = 12, .colour = {215, 63, 148}, .z = 1});
  return button;
}

// A notice for a middle button is centred above it. The others are anchored at the edge of the
// window on their side, so that long words don't run out of it: on a window 320 wide, a right one
// stands at x 320 with anchor 1.
Notice noticeOf(const BarBooster& booster, float y, float seconds) {
  if (booster.noticeSide == BarBooster::middle) return {.at = {booster.x, y}, .seconds = seconds};
  float edge = booster.noticeSide == BarBooster::left ? 0 : 1;
  return {.at = {edge * MultiResolutionData::getWinSize().w, y}, .anchorX = edge, .seconds = seconds};
}

// `pick` is 0 for the marker of a target and 1 for the glove's first pick. Each has a marker and a
// glow under separate tags, and either may be missing.
void fadeMarkers(Node* hud, int pick, float wait) {
  for (int tag : {object::TARGET_TAG + pick, object::TARGET_GLOW_TAG + pick}) {
    // A fading marker gives up its tag, which the next target's marker needs.
    if (Node* marker = hud->child(tag))
      marker->run(after(
          wait, [marker] { marker->tag = -1; }, fadeOut(0.2f), removeSelf()));
  }
}

// The engine keeps the glove's first pick selected, so from now on it looks like any piece that was touched.
void letGoOfPicks(Board& board) {
  fadeGloveMarker(board, 0);
  for (object* one : board.pieces) {
    // A piece that wobbles already is left alone, so that its action is not started a second time.
    if (one->selected && !one->running(object::WOBBLE_ACTION)) one->act();
  }
}

// The old arrow goes first, so that the pointer moves instead of doubling.
void movePointer(Vec2 to) {
  auto& tutorials = *TutorialManager::getSingleton();
  tutorials.removeArrow();
  tutorials.addArrow(to);
}

}  // namespace

std::span<const BarBooster> barBoosters() { return boosters; }

// Null for an item outside the table. Several methods below dereference the result at once, so
// they may be called only with the items of the bar.
const BarBooster* barBooster(int itemType) {
  auto* found = std::ranges::find(boosters, itemType, &BarBooster::item);
  return found == std::end(boosters) ? nullptr : found;
}

const BarBooster* boosterTaught(TutorialType lesson) {
  auto* found = std::ranges::find(boosters, lesson, &BarBooster::lesson);
  return found == std::end(boosters) ? nullptr : found;
}

Vec2 buttonPoint(const BarBooster& booster) {
  return {booster.x, TutorialManager::getSingleton()->getBoosterPositionY()};
}

Vec2 pointerOverButton(const BarBooster& booster) { return buttonPoint(booster) + Vec2{0, 22}; }

// Null unless the button exists, was built as an unlocked one and its booster is unlocked now. A
// booster unlocked since the bar was built therefore counts as locked until `initBooster` replaces
// its button, and callers can rely on the icon and the count label being there.
CustomMenuItemSprite* unlockedButton(Board& board, const BarBooster& booster) {
  CustomMenuItemSprite* button = board.slot(booster.item).button;
  return button && button->child(Board::BOOSTER_ICON_TAG) && isUnlocked(booster) ? button : nullptr;
}

// Needs a button made by `newUnlockedButton`, since a locked one has no count label.
void showStock(Board& board, const BarBooster& booster) {
  CustomMenuItemSprite* button = board.slot(booster.item).button;
  Shared<int>& stock = Stock::getSingleton()->*booster.stock;
  // `stock` is a reference, so this corrects the manager's own count and not just the label.
  if (stock < 0) stock = 0;
  button->child<Label>(BOOSTER_COUNT_TAG)->setText(stock > 0 ? std::to_string(stock) : "+");
  // An empty stock turns the arming button into a buying one. Nothing here turns it back: after a
  // refill the arming callback returns with the new button that `initBooster` makes.
  if (stock == 0) button->setCallback([&] { board.buyPowerUpsCallback(booster.item); });
}

// Screen and engine hold the armed state separately, so both have to be told.
void cancelBoosters(Board& board) {
  board.disableBoosters();
  apij2c("cancel");
}

void fadeGloveMarker(Board& board, float wait) { fadeMarkers(board.hudLayer, 1, wait); }

void GameScene::initPowerUps() {
  for (auto& booster : boosters) initBooster(booster.item);
}

void GameScene::updatePowerUpsLabels() {
  // This must come before the rebuilding, which resets the slots: afterwards nothing would show
  // that the engine still has a booster armed.
  if (boosterTouchEnabled && anyBoosterArmed()) cancelBoosters(*this);  // new buttons are never armed
  initPowerUps();
  // The new buttons replace the ones that were locked, so the lock has to be put on again.
  if (!boosterTouchEnabled) lockPowerUps();
}

// Builds the button anew instead of changing it, which also serves a booster that has just been
// unlocked. The item type doubles as the button's tag on the HUD, and by it the old one is removed
// first.
void GameScene::initBooster(int itemType) {
  const BarBooster& booster = *barBooster(itemType);
  hudLayer->remove(itemType);
  bool unlocked = isUnlocked(booster);
  auto* button = unlocked ? newUnlockedButton(*this, booster) : newLockedButton(*this, booster);
  // Assigning a whole new slot also clears `armed`, `armedShown` and `inUse`, so this must not
  // happen while a booster is still being used.
  slot(itemType) = {.button = button};
  button->position = buttonPoint(booster);
  addInMenu(hudLayer, button, 30, itemType);
  if (unlocked) showStock(*this, booster);
  if (itemType == ITEM_UNDO && !undoAvailable) disableUndo();
}

void GameScene::enablePowerUps() {
  // The exchange clears the flag before the call, so the boosters chosen before the game are added
  // once, however often the bar is enabled.
  if (std::exchange(preGameBoostersPending, false)) addPreGameBooster();
  // While one booster is in use, no button is rebuilt, as that would reset its slot. `endingUse`
  // clears the flag and comes back here, so the last use to end renews the whole bar.
  if (std::ranges::none_of(slots, &BoosterSlot::inUse)) {
    for (auto& booster : boosters) {
      if (slot(booster.item).button && isUnlocked(booster)) initBooster(booster.item);
    }
  }
  if (undoAvailable) {
    enableUndo();
  } else {
    disableUndo();
  }
}

// Only unlocked buttons are switched off; the locked ones stay enabled, and
// `powerUpsDisableCallback` itself ignores taps while boosters can't be touched.
void GameScene::lockPowerUps() {
  for (auto& booster : boosters) {
    if (auto* button = unlockedButton(*this, booster)) button->setEnabled(false);
  }
}

void GameScene::powerEnCallback() {
  if (boosterTouchEnabled) enablePowerUps();
}

void GameScene::powerUpsCallback(int itemType) {
  if (itemType == ITEM_UNDO) {
    // Undo works at once and is never armed, so a booster that the engine holds armed is cancelled
    // first.
    apij2c("cancel");
    // The engine ends a selection only after the undo, when another piece may lie in its cell.
    for (object* one : pieces) {
      if (one->selected) one->deact();
    }
    apij2c("undo");
    return;
  }
  Stock::getSingleton()->currentItemType = itemType;
  const BarBooster* booster = barBooster(itemType);
  if (!booster) return;
  // A second tap on the armed booster puts it away again.
  if (slot(itemType).armed) return cancelBoosters(*this);
  // At most one booster is armed. The others are cleared first because this call resets `armed` on
  // the tapped one too, so the flag can only be set after it.
  disableBoosters();
  slot(itemType).armed = true;
  enableBooster(itemType);
  apij2c(booster->word);
}

// Tells the player at which level the booster unlocks. During a lesson the tap does nothing, so
// that it can't cancel the step being taught.
void GameScene::powerUpsDisableCallback(int itemType) {
  if (!boosterTouchEnabled || !TutorialManager::getSingleton()->pendingSteps.empty()) return;
  cancelBoosters(*this);
  const BarBooster& booster = *barBooster(itemType);
  std::string words = booster.nameTakesArticle ? localisedText(text::boosterPrefix) : "";
  words += Stock::getSingleton()->NameOfBooster(itemType) + localisedText(text::boosterUnlockedOnLevel);
  Notice notice = noticeOf(booster, 75, 2.1f);
  notice.z = 999;
  showNotice(hudLayer, exclaimed(words + unlockLevel(booster)), notice);
}

void GameScene::buyPowerUpsCallback(int itemType) {
  if (anyBoosterArmed()) cancelBoosters(*this);
  // The popup is given only its id and parent, so the item has to be set before it opens.
  Stock::getSingleton()->currentItemType = itemType;
  PopUpManager::getSingleton()->ShowPopUp(BUY_BOOSTER, parent());
}

// Shows the booster as armed: the plain icon is hidden rather than removed, so that disarming can
// bring it back, and a second, wobbling one lies above it. `takeOff` later carries that second
// icon to the board.
void GameScene::enableBooster(int itemType) {
  const BarBooster& booster = *barBooster(itemType);
  auto* button = unlockedButton(*this, booster);
  if (!button || !booster.word) return;
  slot(itemType).armedShown = true;
  button->child(BOOSTER_ICON_TAG)->visible = false;
  addIcon(button, booster, 2, BOOSTER_ARMED_ICON_TAG)
      ->run(forever(rotateBy(2, 0.05f), rotateBy(-4, 0.1f), rotateBy(2, 0.05f)));
  addCentred(button, "activeBooster.png", {.tag = BOOSTER_GLOW_TAG})->blend = Blend::add;
  // Outside lessons a notice tells what to do; within one the arrow moves from the button to the
  // cell to be tapped.
  if (TutorialManager::getSingleton()->pendingSteps.empty()) {
    powerUpsEnabled(itemType);
  } else {
    movePointer(hudPoint(booster.lessonTarget) + Vec2{0, 5});
  }
}

// Undoes what `enableBooster` did. `disableBoosters` also calls it for boosters that were not
// armed, so each step must cope with nothing to take back. Undo has no word and returns early.
void GameScene::disableBooster(int itemType) {
  const BarBooster& booster = *barBooster(itemType);
  auto* button = unlockedButton(*this, booster);
  if (!button || !booster.word) return;
  slot(itemType).armed = slot(itemType).armedShown = false;
  button->child(BOOSTER_ICON_TAG)->visible = true;
  button->remove(BOOSTER_ARMED_ICON_TAG);
  button->remove(BOOSTER_GLOW_TAG);
  removeActGlow(false);
  if (itemType == ITEM_GRAPPLE) letGoOfPicks(*this);

  auto& tutorials = *TutorialManager::getSingleton();
  // If the lesson still waits at its first step, the player has to arm the booster again, so the
  // arrow returns to the button.
  if (!tutorials.firstStepIs(booster.lesson)) return;
  movePointer(pointerOverButton(booster));
  tutorials.removeGlowTarget();
}

void GameScene::disableBoosters() {
  for (auto& booster : boosters) disableBooster(booster.item);
}

// After a use the marker stays for a second while the booster flies to it; a cancelled one starts
// to fade almost at once.
void GameScene::removeActGlow(bool afterUse) { fadeMarkers(hudLayer, 0, afterUse ? 1 : 0.01f); }

void GameScene::powerUpsEnabled(int itemType) {
  const BarBooster& booster = *barBooster(itemType);
  float y = SharedGameData::getSingleton()->useSafeArea ? 120 : 75;
  showNotice(hudLayer, localisedText(booster.prompt), noticeOf(booster, y, 1.6f));
}

// Does nothing when no board is running; the next board builds its own bar.
void above::updatePowerUpsLabels() {
  if (GameScene* board = runningBoard()) board->updatePowerUpsLabels();
}
