// What the files of the HUD and the lessons share.
#pragma once

#include <string>

#include "stage/sprite.h"

class GameScene;

// Children of the HUD layer
constexpr int NOTICE_BOX_TAG = 32, TARGET_CAPTION_TAG = 101, TARGET_NUMBER_TAG = 102;
// Children of the objectives board: these plus the goal's number, from 1
constexpr int GOAL_ICON_TAG = 1000, GOAL_COUNTER_TAG = 2000;

// The gear of the running board; nothing happens without one.
void lockGear();
void unlockGear();

// The question whether to give up may have been opened while the last move was played.
void closeExitQuestion();

// Nothing takes this win back any more: its shows may go on for half a minute, but nothing leads out of the level, and
// the next launch books it should the game be killed meanwhile.
void secureWin(const GameScene& board);

// A text in a pale box that goes away by itself, or when the next one comes.
struct Notice {
  stage::Vec2 at;
  float anchorX = 0.5f;
  float seconds;  // in full view
  int z = 20;
  float scale = 0.8f;
  float fontSize = 13;
};
void showNotice(stage::Node* hudLayer, const std::string& text, const Notice& notice);

// The firework and the moon event have floors of four levels. In the first three the player fills a chest with gifts of
// one colour; the fourth, and the event's last level, ask for something else.
bool inCollectingEvent();
char chestColour();  // the letter of the gifts that the running level collects; 0 for none
bool countsForEvent(const std::string& goal);
