// The three boosters that can be taken into a level, and the gift box that a new booster comes out of.
#include <cstdlib>

#include "app/texts/punctuation.h"
#include "core/words.h"
#include "economy/inventory.h"
#include "popups/above.h"
#include "popups/panels/pieces.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

// `right` is the offset from the middle of the panel. The grey picture stands in for an unlocked
// booster on tutorial levels, where it can't be chosen.
struct Slot {
  ItemType item;
  float right;
  const char* greyPicture;
};
constexpr Slot slots[] = {{ITEM_STRIPE, -57, "boosterStrippedDis.png"},
                          {ITEM_BOMB, 0, "boosterBombDis.png"},
                          {ITEM_COLORBOMB, 57, "boosterColorDis.png"}};

BoosterManager& inventory() { return *BoosterManager::getSingleton(); }

// Gives two of a booster once, on exactly the level that unlocks it. `markBoosterIntroduced`
// answers false when there is nothing to mark, and then the gift is not repeated. The mark comes
// before the gift, and `whole` lives until the return, so it spans both.
bool giveFirstTwo(ItemType item) {
  if (SharedGameData::getSingleton()->getCurrentLevel() != inventory().levelToUnlockBooster(item)) return false;
  store::Together whole;
  if (!above::markBoosterIntroduced(item)) return false;
  inventory().addRemoveItem(item, 2, "free");
  return true;
}

// The picture lies behind its cover, at depth -1, and is fitted to 95% of it.
void addPicture(Node* cover, Sprite* picture) {
  cover->add(picture, -1)->position = cover->centre();
  fitInside(picture, cover->size * 0.95f, {10, 10});
}

// A locked booster keeps a working press, which only shows a remark above the button with the
// level that unlocks it. The position is read at the tap, because the button is placed after this
// function has returned.
Press fillLocked(Node* cover, ItemType item, Node* frame) {
  const std::string level = std::to_string(inventory().levelToUnlockBooster(item));
  auto* lock = make<Sprite>("booster_lock.png");
  HelperAdd::addTextTitles(lock, lock->size.at(0.5f, 0.38f) - Vec2{1, 0}, level,
                           {.size = 12, .colour = {193, 142, 112}, .z = 1});
  addPicture(cover, lock);
  return [=](Item* button) {
    addRemark(frame, button->position + Vec2{0, 30}, exclaimed(localisedText(text::unlocksOnLevel) + level));
  };
}

Press fillUnlocked(Node* cover, ItemType item, Node* frame) {
  addPicture(cover, inventory().SpriteIconOfBooster(item));
  // With none left the mark reads "+" in a larger size, and the press leads to buying. The count
  // is taken once, here: the press keeps its copy, so a later purchase shows only when the panel
  // is built again.
  const int count = toInt(inventory().NumOfBooster(item));
  const Vec2 corner{cover->size.w - 5, 5};
  auto* countMark = addSprite(cover, "booster_select.png", corner);
  auto* selectedMark = addSprite(cover, "booster_selected.png", corner);
  HelperAdd::addTextTitles(countMark, countMark->centre() - Vec2{1, 0}, count > 0 ? std::to_string(count) : "+",
                           {.size = count > 0 ? 11.f : 14.f, .z = 1, .shrinkTo = {countMark->size.w - 4, 0}});
  // Exactly one of the two marks is visible, the tick or the count. It runs once now and again
  // after each tap, and asks the inventory every time instead of keeping a state of its own.
  auto showMark = [=] {
    selectedMark->visible = inventory().isBoosterSelected(item);
    countMark->visible = !selectedMark->visible;
  };
  showMark();

  return [=] {
    // Takes away the hand that `pointAt` may have put on the frame; the name "arrow" ties the two
    // together.
    frame->remove("arrow");
    if (count < 1) {
      inventory().currentItemType = item;
      return popups().ShowPopUp(BUY_BOOSTER);
    }
    inventory().setIsBoosterSelected(item, !inventory().isBoosterSelected(item));
    showMark();
  };
}

// The lock is checked first, so a locked booster shows its lock on tutorial levels too. An
// unlocked one gets no press there, only its grey picture. Either way the tutorial disables the
// button.
Item* makeButton(const Slot& slot, bool tutorial, Node* frame) {
  auto* cover = make<Sprite>("booster_cover.png");
  addCentred(cover, "booster_plate.png", {.z = -2});
  Press press;
  if (!inventory().isPowerUpUnLocked(slot.item)) {
    press = fillLocked(cover, slot.item, frame);
  } else if (tutorial) {
    addPicture(cover, make<Sprite>(slot.greyPicture));
  } else {
    press = fillUnlocked(cover, slot.item, frame);
  }
  auto* button = CustomMenuItemSprite::create(cover, nullptr, press);
  button->tag = 1;
  button->scale = 1.05f;
  button->setEnabled(!tutorial);
  return button;
}

// The button must already have its position, as the hand is placed 70 above it.
void pointAt(Item* button, Node* frame) {
  button->run(wobbling(1, 0.05f, 0.9f, 0.7f));
  const Vec2 high = button->position + Vec2{0, 70};
  auto* hand = addSprite(frame, "hint_hand.png", high, {.z = 100, .name = "arrow", .scale = 0.8f, .opacity = 0});
  hand->run(forever(fadeIn(0.1f), delay(1.3f), fadeOut(0.1f), delay(1)));
  // The two loops run side by side and must last equally long: 0.1 + 1.3 + 0.1 + 1 and 1.3 + 1.2
  // both make 2.5 seconds. So the hand jumps back up only while it is faded out. Change one, and
  // the other has to follow.
  hand->run(forever(place(high), moveBy({0, -40}, 1.3f), delay(1.2f)));
}

// The turns of 10, -20 and 10 add up to 0, so the part ends upright. With the wait it takes 0.5 +
// 2 * 0.2 = 0.9 seconds.
Action shaking() {
  auto turn = [](float degrees, float seconds) { return rotateBy(degrees, seconds).easeInOut(2); };
  return after(0.5f, repeat(2, turn(10, 0.05f), turn(-20, 0.1f), turn(10, 0.05f)));
}

// The part falls a whole screen height while it turns half round towards the side it flies to.
// Growing and fading take half a second each, so it is gone when the jump of one second ends.
Action flyingOff() {
  const float distance = SharedGameData::RandomFloat(20, 100);
  const float side = lrand48() % 2 ? -1 : 1;
  return all(jumpBy({side * distance, -view::size().h}, 200, 1), rotateBy(side * 180, 1),
             seq(scaleTo(1.3f, 0.5f), fadeOut(0.5f)), [] { playSound("destmy"); });
}

}  // namespace

void PopUpManager::addBoostersPanel(Vec2 position, Node* parent, int) {
  const bool tutorial = above::isTutorialLevel();
  inventory().setBoosterFlags(SharedGameData::getSingleton()->getProgressLevel());

  // The panel is found by its name and replaced, so it can be built again on the same parent.
  parent->remove("boosterPanel");
  auto* boosters = parent->add(make<Node>(), 10, "boosterPanel");
  addBody(boosters, position + Vec2{0, 28}, tutorial ? text::boostersDisabled : text::startWith, 10, {260, 0})->setZ(1);
  for (const Slot& slot : slots) {
    // The gift comes before the button is made, so that the button already counts the two new
    // boosters.
    const bool gift = giveFirstTwo(slot.item);
    Item* button = makeButton(slot, tutorial, parent);
    button->position = position + Vec2{slot.right, -6};
    addInMenu(boosters, button, 10, slot.item);
    if (gift) pointAt(button, parent);
  }
}

void PopUpManager::addMysteryGiftAnimation(Vec2 position, float, Node* prize, Node* parent, int) {
  parent->add(prize, 10)->position = position;
  prize->scale = 0;
  prize->run(after(1.3f, scaleTo(1, 0.3f), repeat(100000, scaleTo(0.9f, 1), scaleTo(1, 1))));

  // A part is anchored at its foot, half its height below `position`. So it is centred there, yet
  // stretches upwards and folds down without leaving the ground.
  auto addPart = [&](const char* picture, int z) {
    return addSprite(parent, picture, position - Vec2{0, frameSize(picture).h / 2}, {.z = z, .anchor = {0.5f, 0}});
  };
  Node* box = addPart("kouti.png", 11);
  // Box and lid share the shaking and the 0.55 seconds that follow, so the box stretches as the
  // lid lifts. Keep both sequences alike up to that point.
  box->run(seq(shaking(), scaleTo({1, 1.2f}, 0.55f).easeInOut(2),
               all(scaleTo({1, 0}, 0.3f), moveBy({0, -box->size.h}, 0.3f)), removeSelf()));
  addPart("kouti_pano1.png", 13)->run(seq(shaking(), moveBy({0, 3}, 0.55f).easeInOut(2), flyingOff(), removeSelf()));
}
