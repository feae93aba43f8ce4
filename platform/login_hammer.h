// The hammer for the first login to the social network.
#pragma once

bool loginEarnsHammer();  // every button that connects promises it then
void noteLogin();         // from any thread; the first one ends the promise and keeps it
