/*
 * Turns touches into button presses. A menu claims a finger that comes down on one of its items,
 * follows it, and activates the item if the finger goes up while still on it. Meanwhile a
 * ScrollView around the menu may follow the same finger, and once that is dragged the item is let
 * go. finger, pressed, inside and scroller describe this one touch, and touchLost() puts an end to
 * it.
 */
#include "stage/menu.h"

#include "stage/tree.h"

namespace stage {

Item::Item(std::function<void(Item*)> callback) : callback(std::move(callback)) {
  anchor = {0.5f, 0.5f};
  passColour = passOpacity = true;
}

void Item::activate() {
  const auto call = callback;  // may replace itself
  if (isEnabled && call) call(this);
}

Toggle::Toggle(Item* first, Item* second) : items{add(first), add(second)} { setIndex(0); }

void Toggle::setIndex(int index) {
  current = index == 1 ? 1 : 0;
  size = items[current]->size;
  for (Item* item : items) {
    item->visible = item == items[current];
    // Puts the lower left corner of both items at the toggle's origin, whatever their anchors.
    item->position = {item->anchor.x * item->size.w, item->anchor.y * item->size.h};
  }
}

void Toggle::selected() { items[current]->selected(); }
void Toggle::unselected() { items[current]->unselected(); }

void Toggle::activate() {
  if (!enabled()) return;
  // Changed first, so that the callback reads the new index.
  setIndex(1 - current);
  Item::activate();
}

Menu::Menu() {
  passColour = passOpacity = true;
  // Lasting, so that Tree::forget() keeps this listener when the menu leaves its parent.
  Tree::hear(this,
             {.began = [this](Touch touch) { return press(touch); },
              .moved = [this](Touch touch) { follow(touch.at); },
              .ended = [this](Touch touch) { release(touch.at); },
              .cancelled = [this](Touch) { touchLost(); },
              .swallow = true},
             true);
}

Menu::Menu(Item* only) : Menu() { add(only); }

Item* Menu::first() const {
  for (Node* child : children()) {
    if (auto* item = dynamic_cast<Item*>(child)) return item;
  }
  return nullptr;
}

Item* Menu::under(Vec2 world) const {
  // From the last drawn to the first, so that the topmost of overlapping items wins.
  for (auto child = children().rbegin(); child != children().rend(); ++child) {
    auto* item = dynamic_cast<Item*>(*child);
    if (item && item->visible && item->enabled() && item->hit(world)) return item;
  }
  return nullptr;
}

bool Menu::press(Touch touch) {
  if (finger != -1 || !enabled || !shown()) return false;
  Item* item = under(touch.at);
  if (!item) return false;
  finger = touch.finger;
  pressed = item;
  inside = true;
  ScrollView* around = nullptr;
  for (Node* node = parent(); node && !around; node = node->parent()) around = dynamic_cast<ScrollView*>(node);
  scroller = around && around->press(touch) ? around : nullptr;
  item->selected();
  return true;
}

void Menu::follow(Vec2 world) {
  if (scroller) scroller->follow(world);
  if (scroller && scroller->dragged) letGo();
  Item* item = pressed;
  if (!item || item->hit(world) == inside) return;
  inside = !inside;
  inside ? item->selected() : item->unselected();
}

void Menu::release(Vec2 world) {
  // The place of lifting counts too: it may still leave the item or start a drag.
  follow(world);
  Item* item = letGo();
  // The touch is closed before activate(), so the callback finds the menu ready for another
  // finger.
  touchLost();
  if (item && enabled && item->enabled() && item->parent() == this && item->shown()) item->activate();
}

// Returns the item if the finger was on it.
Item* Menu::letGo() {
  Item* item = std::exchange(pressed, nullptr);
  if (!item || !inside) return nullptr;
  item->unselected();
  return item;
}

void Menu::touchLost() {
  finger = -1;
  if (ScrollView* view = std::exchange(scroller, nullptr)) view->touchLost();
  letGo();
}

}  // namespace stage
