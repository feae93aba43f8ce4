// Whether this process is the first that the game runs in on this device. The managers set up a new player by it.
#pragma once

// The first call of a process settles and stores the answer, be it the launch or a manager that Java needs before that.
bool isFirstRun();
