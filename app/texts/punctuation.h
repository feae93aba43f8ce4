// The marks that end a sentence which the code puts together.
#pragma once

#include <string>

// With an exclamation mark, before which French has a blank that never breaks the line.
std::string exclaimed(const std::string& sentence);
