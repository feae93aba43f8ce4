// The tree of everything on the stage. A node has a place in its parent, children, running actions, timers and
// listeners.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "stage/action.h"
#include "stage/paint.h"

namespace stage {

struct Touch {
  int finger;
  Vec2 at;  // world points
};

struct Touches {
  std::function<bool(Touch)> began = {};  // true claims the touch
  std::function<void(Touch)> moved = {}, ended = {}, cancelled = {};
  bool swallow = false;  // what it claims goes no further
  bool first = false;    // asked before the whole tree
};

class Listener : public Object {
 public:
  // Reads and is written as a bool. Switched off, the listener hears no more of the touches that it has claimed.
  class Switch {
   public:
    Switch& operator=(bool on);
    operator bool() const { return isOn; }

   private:
    bool isOn = true;
  } on;
};

enum class Key { back = 6 };

struct Run;    // step.h
struct Timer;  // tree.h

class Node : public Object {
 public:
  Node();
  ~Node() override;

  Vec2 position, anchor;  // points in the parent; fractions of the size
  Scale scale;
  float rotation = 0;
  Vec2 skew;  // degrees, clockwise
  Size size;  // unscaled, in points
  Rgb colour;
  uint8_t opacity = 255;
  bool visible = true;
  bool passColour = false, passOpacity = false;  // on to the children
  bool clip = false;                             // children only inside the box
  int tag = -1;                                  // -1 = no tag
  std::string name;

  template <class T>
  T* add(T* child) {  // keeps the child's z and tag
    insert(child);
    return child;
  }
  template <class T>
  T* add(T* child, int z) {
    child->setZ(z);
    return add(child);
  }
  template <class T>
  T* add(T* child, int z, int tag) {
    child->tag = tag;
    return add(child, z);
  }
  template <class T>
  T* add(T* child, int z, std::string name) {
    child->name = std::move(name);
    return add(child, z);
  }
  void remove();         // this node, from its parent
  bool remove(int tag);  // a child, if there is one
  bool remove(std::string_view name);
  void removeAll();

  Node* parent() const { return above; }
  const std::vector<Node*>& children() const { return below; }  // in drawing order
  Node* child(int tag) const;
  Node* child(std::string_view name) const;
  template <class T>
  T* child(int tag) const {  // null when it is no T
    return dynamic_cast<T*>(child(tag));
  }
  template <class T>
  T* child(std::string_view name) const {
    return dynamic_cast<T*>(child(name));
  }
  int z() const { return order; }
  void setZ(int z);
  bool onStage() const { return staged; }  // part of the running scene
  bool shown() const;                      // visible, with everything above it

  Vec2 centre() const { return size / 2; }  // in its own space: where a child stands in the middle
  Vec2 toWorld(Vec2 local) const;
  Vec2 toLocal(Vec2 world) const;
  Vec2 worldPosition() const;  // `position` through the parent
  Rect box() const;            // in the parent's space
  bool hit(Vec2 world) const;  // inside its own box

  void run(Action action, int tag = -1);
  void stop();
  void stop(int tag);
  bool running(int tag) const;
  void every(float seconds, std::function<void(float)> call, std::string_view key);
  void cancel(std::string_view key);
  void suspend();  // the whole subtree
  void resume();
  bool isSuspended() const { return suspended; }

  Listener* listen(Touches touches);
  Listener* block();  // claims and swallows every touch
  Listener* onKey(std::function<void(Key)> released);

  virtual void onEnter() {}  // no call of the base needed
  virtual void onExit() {}

  Matrix matrix() const;                // from this node's space to the parent's
  virtual void draw(Painter& painter);  // this node and all below it

 protected:
  virtual void insert(Node* child);  // every add() ends here
  void addInside(Node* layer);     // from now on add(), child() and remove() of a child mean the children of this layer
  virtual void paint(Painter&) {}  // its own picture, between the children behind and before it
  virtual Vec2 corner() const;     // where the lower left corner lies for scale 1; layers: `position`
  void drawChildren(Painter& painter, bool behind);  // those with z below 0, or the others
  virtual void touchLost() {}                        // a claimed touch is over without an end, see Hearer
  // No child, but without a parent it enters, leaves and is suspended with this node: the holes of a cutout.
  virtual Node* companion() const { return nullptr; }

 private:
  friend struct Tree;
  std::vector<Node*> below;
  std::vector<Ref<Listener>> hearers;
  Node* above = nullptr;
  Node* holder = this;  // of what is added
  int order = 0;
  bool staged = false, suspended = false;
  Run* firstRun = nullptr;
  Timer* firstTimer = nullptr;
  Ref<Node> kept;  // itself, as long as it has a parent
};

}  // namespace stage
