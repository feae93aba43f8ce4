// Playing a level by touches, for scripts and tests. What cannot be done throws a StepError.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "board/pieces/timing.h"
#include "host/session.h"

bool isPlayable(int level);  // the catalogue also holds the chests of side levels, which have no board

// Both end with the board on the screen, under its banner.
void openLevel(Session& session, int level);  // of the catalogue: main, event or side
// A board of 9 x 9 random gifts in five colours, with 30 moves and a score out of reach, and then these level lines.
void openBoard(Session& session, const std::vector<std::string>& lines);

// False when the level has ended instead. Closes the notice of a new booster on the way.
bool awaitTurn(Session& session);

// As the engine sees it, while the player has the turn.
Route bestSwap();
std::map<std::string, int> missingGoals();  // by their codes, those that are met with 0

// Each waits for the turn first.
void swapCells(Session& session, Cell from, Cell to);
void tapCell(Session& session, Cell cell);
void tapBooster(Session& session, int itemType);
bool playBestMove(Session& session);  // or what a lesson asks for; false when the level has ended
