// The panels of the balloon popups: the row of a chest's balloons, the bunch behind a popup, and the chest that opens.
#include <algorithm>

#include "core/words.h"
#include "economy/chest_prizes.h"
#include "economy/timed_items.h"
#include "popups/panels/pieces.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

// This bounds both tables below, the outlines and the arcs. A sixth balloon needs an entry in
// each, and pictures under its number.
constexpr size_t mostBalloons = 5;
constexpr Rgb numberOutlines[mostBalloons] = {
    {194, 7, 42}, {13, 142, 4}, {26, 144, 204}, {221, 112, 35}, {194, 45, 136}};
// How far each balloon stands above the middle one, by their number.
constexpr float arcs[mostBalloons][mostBalloons] = {
    {0}, {-5, -5}, {-12, 0, -12}, {-28, -5, -5, -28}, {-30, -12, 0, -12, -30}};
constexpr int gap = 10;  // between balloons, and between prizes

enum class Row { toPlay, afterLoss };

void addMark(Node* balloon, std::string_view mark) {
  addSprite(balloon, mark, balloon->size.at(0.5f, 0.61f), {.anchor = {0, 0.5f}});
}

// `next` is the first one that is not popped.
Node* addBalloon(Node* row, size_t index, bool popped, bool next, Row kind) {
  // Indexes count from 0, but the pictures and the written numbers from 1: index 2 that is popped
  // shows "balloon_3_popped.png".
  const std::string number = std::to_string(index + 1);
  const bool bright = next && kind == Row::toPlay;
  const char* look = popped ? "_popped" : bright ? "_bright" : "";
  auto* balloon = addSprite(row, "balloon_" + number + look + ".png", {}, {.z = int(index), .anchor = {0, 0}});
  HelperAdd::addTextTitles(balloon, balloon->size.at(popped ? 0.45f : 0.5f, 0.78f), number,
                           {.size = 20, .outline = 1, .outlineColour = numberOutlines[index]});
  if (popped) addMark(balloon, "balloon_popped_tick.png");
  if (next && kind == Row::afterLoss) addMark(balloon, "balloon_x_icon.png");
  // The balloon to play next breathes for as long as it is shown, narrow and tall, then wide and
  // low.
  if (bright)
    balloon->run(forever(scaleTo({0.97f, 1.02f}, 0.96f).easeInOut(2), scaleTo({1.03f, 0.98f}, 0.72f).easeInOut(2)));
  // In a row to play, each balloon not yet popped answers to touch, not just the bright one. After
  // a loss none of them does.
  if (!popped && kind == Row::toPlay) popups().addTouchListenerOnBalloon(balloon);
  return balloon;
}

// Of the chest that was chosen last. `foot` is the middle of the row's lower edge.
void addRow(Node* parent, Vec2 foot, Row kind) {
  // The chest may have more levels than the tables have room for, so the count is capped at five.
  const size_t count = std::min(SharedGameData::getSingleton()->getChestLevelsVector().size(), mostBalloons);
  auto* row = parent->add(make<Layer>(), 1);
  int x = 0;
  bool allPopped = true;
  for (const Balloon& one : chestBalloons()) {
    // Besides cutting off the surplus, this guards the lookup in `arcs` below: with a count of 0
    // the loop ends at place 0, before `count - 1` is used as an index.
    if (one.place >= count) break;
    // The next balloon is the one that is unpopped while all before it are popped, so the balloons
    // must come in the order of their places. For popped, popped, unpopped, unpopped it is the
    // third; the fourth finds `allPopped` already false.
    Node* balloon = addBalloon(row, one.place, one.popped, allPopped && !one.popped, kind);
    // The arc is picked by the number of balloons: with three, the outer two stand 12 lower than
    // the middle one. After a loss the row is straight.
    balloon->position = {x, kind == Row::toPlay ? arcs[count - 1][one.place] : 0};
    allPopped = allPopped && one.popped;
    x += int(balloon->size.w) + gap;
  }
  // Each balloon added a gap behind it, and the last gap doesn't count. Three balloons 50 wide
  // bring `x` to 180 and the row to 170. Without balloons the difference would be -10, hence the
  // maximum with 0.
  row->size = {std::max(0, x - gap), 50};
  row->position = foot - Vec2{row->size.w / 2, 0};
}

// ---- the chest ------------------------------------------------------------------------------------------------------

struct ChestLook {
  const char *closed, *open;
  float height;  // at which it stands, as a share of the panel's
};

// Any type other than golden or pink gets the wooden chest, so an unknown type still has pictures.
ChestLook lookOf(int chestType) {
  if (chestType == CHEST_GOLDEN) return {"gold_chest_close.png", "gold_chest_open.png", 0.36f};
  if (chestType == CHEST_PINK) return {"pink_chest_closed.png", "pink_chest_open.png", 0.38f};
  return {"wooden_chest_closed.png", "wooden_chest_open.png", 0.42f};
}

// The closed and the open chest stand on the same spot, and after one second they cross-fade in
// 0.1. The sound and the particles go off at the start of that fade. The prizes in `addPrize` wait
// until 1.5 seconds, so the chest has to open before that.
void addOpeningChest(Node* panel, ChestLook look) {
  const Vec2 at = panel->size.at(0.5f, look.height), foot{0.5f, 0};
  addSprite(panel, "chests_shadow_rewards.png", at, {.z = -1, .anchor = foot});
  addSprite(panel, look.closed, at, {.anchor = foot})->run(after(1, fadeOut(0.1f)));
  const auto burst = [](Node* chest) {
    playSound(AudioManager::OPEN_CHEST_SOUND);
    popups().addParticlesOnOpenChest(chest, chest);
  };
  addSprite(panel, look.open, at, {.z = 1, .anchor = foot, .opacity = 0})->run(after(1, burst, fadeIn(0.1f)));
}

// It jumps out of the chest into its pocket.
void addPrize(Node* panel, int slot, float side, ItemType item, int amount) {
  const Vec2 corner{(side + gap) * slot, 0};
  // Prizes come one after another: the first jumps at 1.5 seconds, the second at 2.4. The step of
  // 0.9 is the length of a jump, so each starts when the one before it lands.
  const float start = 1.5f + 0.9f * slot;
  Node* pocket = addPocket(panel, {side, side}, corner, {.anchor = {0, 0}});
  auto* icon = addItemIcon(panel, item, panel->size.at(0.5f, 0.57f), 10);
  // The fitting scale has to be worked out before the icon shrinks to 0, as it is the size that
  // the icon grows to during the jump.
  const float fitting = fitInside(icon, pocket->size, {15, 15});
  icon->scale = 0;
  icon->run(after(start, all(jumpTo(corner + pocket->centre(), 80, 0.9f), scaleTo(fitting, 0.3f))));

  // The amount of unlimited lives is in minutes and is turned into seconds: 30 becomes 1800. The
  // factor is a `long long`, so that the product can't overflow an int. Other prizes read like
  // "x2".
  const std::string words = item == ITEM_UNLIMITED_LIVES
                                ? ShopManager::getSingleton()->convertSecondsToDate(amount * 60LL)
                                : "x" + std::to_string(amount);
  auto* label =
      HelperAdd::addTextTitles(panel, corner + Vec2{side - 3, 0}, words,
                               {.size = 14, .outline = 2, .z = 11, .anchor = {1, 0.1f}, .shrinkTo = {side - 6, 0}});
  label->opacity = 0;
  // The amount fades in when the icon has landed, 0.9 seconds after it set off.
  label->run(after(start + 0.9f, fadeIn(0.15f)));
}

}  // namespace

void PopUpManager::addBalloonsBehindPopUp(Vec2 position, Node* parent, Text frame) {
  auto* bunch = addSprite(parent, frame, position, {.z = -1, .anchor = {0.5f, 0}});
  // `fitWidth` gives the scale at which the bunch is 1.05 times as wide as the parent, and the
  // wobble swings around that scale rather than around 1.
  bunch->run(wobbling(fitWidth(bunch, 1.05f * parent->size.w), 0.02f, 1.5f, 1.5f));
  sinkIntoSight(bunch);
}

void PopUpManager::addPanelWithBalloonsTitleDescription(Vec2 position, Node* parent, int, Text, Text description) {
  Node* board = addGoalBoard(parent, position, text::goal, 25);
  board->setZ(2);
  addRow(parent, position + Vec2{0, 0.56f * board->size.h}, Row::toPlay);
  // For a chest without levels the board stays and the row comes out empty, but the description is
  // left out.
  if (SharedGameData::getSingleton()->getChestLevelsVector().empty()) return;
  addBody(parent, position + Vec2{0, 5}, description, 13)->setMaxWidth(0.7f * parent->size.w);
}

void PopUpManager::addBalloonsOnYouLose(Vec2 position, Node* parent, int) { addRow(parent, position, Row::afterLoss); }

void PopUpManager::addChestRewards(Node* parent, Vec2 position, const std::map<std::string, std::string>& rewards,
                                   int level) {
  const float side = 0.2f * parent->size.w;
  auto* panel = parent->add(make<Layer>(), 1);
  // For a parent 300 wide a pocket is 60, so two prizes need 2 * 70 - 10 = 130. The panel must
  // have its size before anything is added, because the lines, prizes and chest are all placed by
  // it.
  panel->size = {(side + gap) * rewards.size() - gap, 0.6f * parent->size.h};
  panel->position = position - Vec2{panel->size.w / 2, 0};
  // With `anchorY` 1 a line hangs down from `y`, with 0 it stands on it, so a text that wraps
  // grows inwards from both ends of the panel.
  const auto addLine = [&](TextId words, float y, float anchorY) {
    auto* line = addBody(panel, {panel->size.w / 2, y}, words, 12);
    line->anchor.y = anchorY;
    line->setMaxWidth(0.7f * parent->size.w);
  };
  addLine(text::poppedAllBalloons, panel->size.h - 5, 1);
  addLine(text::yourPrize, side + 5, 0);

  int slot = 0;
  // The map is sorted by name, and so are the pockets. A name that is no known prize takes no
  // slot, so the prizes stay side by side.
  for (const auto& [name, amount] : rewards) {
    logf("The power up is: %s and the quantity is %s", name.c_str(), amount.c_str());
    if (const auto item = chestPrizeNamed(name)) addPrize(panel, slot++, side, *item, toInt(amount));
  }
  addOpeningChest(panel, lookOf(SharedGameData::getSingleton()->getChestType(level)));
}

void PopUpManager::addTouchListenerOnBalloon(Node* balloon) {
  balloon->listen({.began = [=, this](Touch touch) { return onTouchBegan(touch, balloon); },
                   .moved = [=, this](Touch touch) { onTouchMoved(touch, balloon); },
                   .ended = [=, this](Touch touch) { onTouchEnded(touch, balloon); },
                   .cancelled = [=, this](Touch touch) { onTouchCancelled(touch, balloon); }});
}

bool PopUpManager::onTouchBegan(Touch touch, Node* balloon) { return balloon->hit(touch.at); }

// The finger must also be lifted on the balloon: sliding off it before letting go opens nothing.
void PopUpManager::onTouchEnded(Touch touch, Node* balloon) {
  if (!balloon->hit(touch.at)) return;
  log("Chest selected");
  ShowPopUp(LEVEL_START);
  log("Open the chests popup");
}
