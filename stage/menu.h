// Buttons: a menu holds items at their own places.
#pragma once

#include "stage/scroll.h"

namespace stage {

class Item : public Node {
 public:
  explicit Item(std::function<void(Item*)> callback = {});
  std::function<void(Item*)> callback;
  bool enabled() const { return isEnabled; }
  virtual void setEnabled(bool on) { isEnabled = on; }
  virtual void selected() {}    // the finger is on it
  virtual void unselected() {}  // the finger has left it or gone up
  virtual void activate();      // runs the callback when enabled

 private:
  bool isEnabled = true;
};

// Shows one of two items; a tap changes to the other and then calls back.
class Toggle : public Item {
 public:
  Toggle(Item* first, Item* second);
  int index() const { return current; }
  void setIndex(int index);  // calls nobody
  void selected() override;
  void unselected() override;
  void activate() override;

 private:
  Item* items[2];
  int current = 0;
};

class Menu : public Node {
 public:
  Menu();
  explicit Menu(Item* only);
  bool enabled = true;
  Item* first() const;

 protected:
  void touchLost() override;

 private:
  Item* under(Vec2 world) const;
  bool press(Touch touch);
  void follow(Vec2 world);
  void release(Vec2 world);
  Item* letGo();
  int finger = -1;  // the one that the menu follows
  Weak<Item> pressed;
  Weak<ScrollView> scroller;  // that follows the same finger
  bool inside = false;        // the finger is on it
};

}  // namespace stage
