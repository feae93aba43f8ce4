// Touches, keys and typing, in world points: called for the window's events, and by tests.
#pragma once

#include <string_view>

#include "stage/node.h"

namespace stage::input {

void down(int finger, Vec2 world);
void move(int finger, Vec2 world);
void up(int finger, Vec2 world);
void cancel(int finger);
void tap(Vec2 world);  // down and up of finger 0
void key(Key released);
void type(std::string_view utf8);  // to the field that has the keyboard
void erase();
void enable(bool on);  // touches, keys and typing

// A touch that begins this soon after another, or after a surprise, is quick: the player cannot have seen yet what has
// come under his finger.
constexpr float quick = 0.4f;  // seconds
bool isQuick();                // the touch that ended last was
float quickLeft();             // seconds in which another one would be
void surprise();               // something has come into place, perhaps without a touch

// For programs that play the game.
std::vector<Node*> touchable();  // the nodes that wait for the move or the end of a touch, the topmost first
bool followed(int finger);       // one of them has claimed this finger

}  // namespace stage::input
