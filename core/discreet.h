// Ids of the player and the device reach the log only by their end.
#pragma once

#include <string>

inline std::string discreet(const std::string& id) { return id.size() < 8 ? "..." : "..." + id.substr(id.size() - 4); }
