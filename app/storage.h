// What the application does when the player's files cannot be read or written. The rule stands in stage/files.h.
#pragma once

#include "stage/frame.h"

// False refuses the launch: the player would find their gems or levels gone, and the next try may go better. After
// three refusals in a row, or when not even they can be counted, the game starts with what it has.
bool openStorage();

void writeWhatIsDue();

// While something cannot be stored, this screen says so and tries again every few seconds.
void watchStorage(stage::Scene* scene);
