// What the tree does with its nodes as frames and touches go by. For the layer's own use.
#pragma once

#include "stage/step.h"

namespace stage {

struct Timer {
  Node* node;
  std::string key;
  std::function<void(float)> call;
  double interval;
  unsigned from;              // the first frame in which its clock runs
  double due = 0, since = 0;  // time towards the next call, time since the last one
  bool begun = false, ended = false;
  Timer* next = nullptr;  // on the same node
};

struct Hearer : Listener {
  Node* node = nullptr;  // null once it has been removed from there
  Touches touches;
  std::function<void(Key)> key;
  // The layer's own menus and scroll views keep their listener when they leave the stage, and are told by touchLost()
  // when they are suspended or leave during a touch. The game's listeners just hear no more.
  bool lasting = false;
};

struct Tree {
  static void enter(Node* node);
  static void leave(Node* node);     // also from below a parent: ends all that runs and listens in the subtree
  static void startAll(Node* node);  // its actions and timers, from the next frame on
  static void endAll(Node* node);

  // The parts of a frame.
  static void callTimers(double seconds);
  static void stepActions(double seconds);
  static void cleanUp();  // frees what has ended and destroys what nobody holds

  static Hearer* hear(Node* node, Touches touches, bool lasting);
  static bool hears(const Hearer& hearer) {
    return hearer.on && hearer.node && hearer.node->staged && !hearer.node->suspended;
  }
  // All listeners, the topmost drawn first; with a touch only those that clips let it reach.
  static void collect(const Node* node, const Vec2* touch, std::vector<Hearer*>& into);
  static void dropTouches();  // which nodes had claimed that are now suspended or off the stage: input.cpp

  static void cancelTouches();

  static inline unsigned frame = 1;  // counts the frames that have begun
  static inline double time = 0;     // seconds that have passed for the player, in long frames more than for the game
  static inline bool halted = false;
  static inline std::atomic<bool> quitting = false;

  static Matrix toWorld(const Node* node);  // from its space; null is the world itself

  // The tree belongs to the stage thread; any other that changes it is a fault that would show itself much later.
  static void mustBeStageThread();

 private:
  static void exit(Node* node);
  static void forget(Node* node);
  static void suspend(Node* node, bool on);
  friend class Node;
};

}  // namespace stage
