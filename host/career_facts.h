// What the screen says, compared with the state behind it.
#pragma once

#include "host/career_ledger.h"
#include "host/session.h"

// Throws a StepError for the first thing that is not so. Counters get the time to come to rest.
void requireTrueScreen(Session& session);

// What "Claim!" promises: the items that stand beside an "x3", or an achievement's gems.
Ledger::Entries prizesOnScreen();
