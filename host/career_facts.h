// What the screen says, compared with the state behind it.
#pragma once

#include "host/career_ledger.h"
#include "host/session.h"

// Throws a StepError for the first thing that is not so. Counters get the time to come to rest.
void requireTrueScreen(Session& session);

// Those that a popup promises: the items that stand beside an "x3".
Ledger::Entries prizesOnScreen();
