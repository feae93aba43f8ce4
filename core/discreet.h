// Ids of the player, the device and friends reach the log and the prints only by their end; names not at all.
#pragma once

#include <string>

inline std::string discreet(const std::string& id) { return id.size() < 8 ? "..." : "..." + id.substr(id.size() - 4); }
