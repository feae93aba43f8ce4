/*
 * Touches are offered to the scene's hearers in down(), and those whose began handler returns true
 * become the finger's claimers. Moves and endings then go to these claimers alone, found through
 * the finger's number. Handlers may end touches or switch input off in the middle of a call, so
 * pointers into the list of fingers are looked up again after a handler has run. Keys are offered
 * afresh to the scene's hearers, and typing goes to the attached text field.
 */
#include "stage/input.h"

#include <algorithm>

#include "stage/field.h"
#include "stage/frame.h"
#include "stage/tree.h"

namespace stage {
namespace {

struct Finger {
  int number;
  Vec2 at;
  bool quick;
  std::vector<Hearer*> claimers;  // null for those that hear no more
};

auto& fingers = *new std::vector<Finger>;  // those that are down
bool enabled = true;
// At time 0 this leaves -0.4 + 0.4 = 0 seconds, so a first touch is not quick.
double calmSince = -input::quick;
bool lastWasQuick = false;

bool listening() { return enabled && !Tree::halted && scene(); }

bool follows(const Hearer* hearer) {
  return hearer && Tree::hears(*hearer) && (hearer->touches.moved || hearer->touches.ended);
}

Finger* find(int number) {
  const auto found = std::find_if(fingers.begin(), fingers.end(), [=](const Finger& f) { return f.number == number; });
  return found == fingers.end() ? nullptr : &*found;
}

// Handlers may end the touch of others, and with input::enable() every touch, while it is being told.
void tell(int number, Vec2 at, std::function<void(Touch)> Touches::*what) {
  for (size_t i = 0;; ++i) {
    Finger* finger = find(number);
    if (!finger || i >= finger->claimers.size()) return;
    Hearer* hearer = finger->claimers[i];
    if (!hearer) continue;
    if (!Tree::hears(*hearer)) {
      finger->claimers[i] = nullptr;
    } else if (const auto& call = hearer->touches.*what) {
      call({number, at});
    }
  }
}

// The finger is gone from the moment on in which its claimers learn it.
void finish(int number, Vec2 at, std::function<void(Touch)> Touches::*how) {
  Finger* finger = find(number);
  if (!finger) return;
  // Noted before the handlers run, so that isQuick() already speaks of this touch when they ask.
  lastWasQuick = finger->quick;
  while (finger && !finger->claimers.empty()) {
    Hearer* hearer = finger->claimers.front();
    // Taken out before its call: if the handler ends the same finger again, the inner call tells
    // the remaining claimers, and none is told twice.
    finger->claimers.erase(finger->claimers.begin());
    if (hearer && Tree::hears(*hearer) && hearer->touches.*how) (hearer->touches.*how)({number, at});
    finger = find(number);
  }
  std::erase_if(fingers, [=](const Finger& f) { return f.number == number; });
}

}  // namespace

Listener::Switch& Listener::Switch::operator=(bool on) {
  isOn = on;
  if (!on) Tree::dropTouches();
  return *this;
}

void Tree::dropTouches() {
  for (size_t f = 0; f < fingers.size(); ++f) {
    // Both sizes are checked anew because touchLost() may change the lists.
    for (size_t i = 0; f < fingers.size() && i < fingers[f].claimers.size(); ++i) {
      Hearer* hearer = fingers[f].claimers[i];
      if (!hearer || hears(*hearer)) continue;
      fingers[f].claimers[i] = nullptr;
      if (hearer->lasting) hearer->node->touchLost();
    }
  }
}

void Tree::cancelTouches() {
  while (!fingers.empty()) finish(fingers.back().number, fingers.back().at, &Touches::cancelled);
}

namespace input {

void down(int number, Vec2 world) {
  // A number that is still down ends its old touch first, so a number stands for one finger in the
  // list.
  cancel(number);
  // Must be read before calmSince is set, or this touch would count as quick after itself.
  const bool isQuick = quickLeft() > 0;
  calmSince = Tree::time;
  if (!listening()) return;
  fingers.push_back({number, world, isQuick, {}});
  static auto& asked = *new std::vector<Hearer*>;
  asked.clear();
  Tree::collect(scene(), &world, asked);
  // Hearers marked first come to the front; within both groups the order from collect() remains.
  std::stable_partition(asked.begin(), asked.end(), [](const Hearer* hearer) { return hearer->touches.first; });
  for (Hearer* hearer : asked) {
    if (!hearer->touches.began || !Tree::hears(*hearer)) continue;
    const bool claims = hearer->touches.began({number, world});
    Finger* finger = find(number);
    if (!finger) {  // the handler has switched input off
      // It is not among the claimers yet, so the cancelling of all touches has passed it by.
      if (claims && hearer->touches.cancelled) hearer->touches.cancelled({number, world});
      return;
    }
    if (claims) {
      finger->claimers.push_back(hearer);
      Tree::dropTouches();  // the handler may have suspended or removed its own node
    }
    if (claims && hearer->touches.swallow) return;
  }
}

void move(int finger, Vec2 world) {
  if (Finger* moving = find(finger)) {
    moving->at = world;
    tell(finger, world, &Touches::moved);
  }
}

void up(int finger, Vec2 world) { finish(finger, world, &Touches::ended); }

void cancel(int finger) {
  // The position is passed by value, since finish() erases the finger that holds it.
  if (const Finger* gone = find(finger)) finish(finger, gone->at, &Touches::cancelled);
}

void tap(Vec2 world) {
  down(0, world);
  up(0, world);
}

void key(Key released) {
  if (!listening()) return;
  std::vector<Hearer*> asked;
  Tree::collect(scene(), nullptr, asked);
  for (Hearer* hearer : asked) {
    // Enabled is asked again for each hearer, so a handler that switches input off keeps the key
    // from the rest.
    if (hearer->key && Tree::hears(*hearer) && enabled) hearer->key(released);
  }
}

void type(std::string_view utf8) {
  if (TextField* field = TextField::attached(); field && listening() && !field->isSuspended()) field->type(utf8);
}

void erase() {
  if (TextField* field = TextField::attached(); field && listening() && !field->isSuspended()) field->erase();
}

void enable(bool on) {
  // Set before the touches are cancelled, so that a cancelled handler cannot begin a new one.
  enabled = on;
  if (!on) Tree::cancelTouches();
}

bool isQuick() { return lastWasQuick; }

// After a touch at 10.0 s, 0.3 s are left at 10.1 s, and none from 10.4 s on.
float quickLeft() { return std::max(float(calmSince + quick - Tree::time), 0.f); }

void surprise() {
  constexpr float own = 0.25f;  // what comes sooner after a touch was brought by it
  // After a touch at 10.0 s, a surprise at 10.1 s changes nothing, as 0.3 s left is more than
  // 0.15. One at 10.3 s, with 0.1 left, makes touches quick until 10.7 s.
  if (quickLeft() <= quick - own) calmSince = Tree::time;
}

std::vector<Node*> touchable() {
  std::vector<Hearer*> all;
  if (listening()) Tree::collect(scene(), nullptr, all);
  std::vector<Node*> nodes;
  for (const Hearer* hearer : all) {
    if (follows(hearer)) nodes.push_back(hearer->node);
  }
  return nodes;
}

bool followed(int number) {
  const Finger* finger = find(number);
  return finger && std::ranges::any_of(finger->claimers, follows);
}

}  // namespace input
}  // namespace stage
