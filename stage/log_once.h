// For complaints about the game's own files, which are asked for again at every screen that uses them.
#pragma once

#include <string>

namespace stage {

void logOnce(const std::string& text);  // unless this process has said just that before; from any thread

}  // namespace stage
