// What the platform services call of the rooms above them, besides what the game state and the economy do.
#pragma once

#include <string>
#include <vector>

namespace above {

// Popups
void removeAllAndPopCallback(int id);  // closes all popups, then opens this one
void respondRequestMailbox(const std::string& kind, bool accepted, const std::vector<std::string>& ids);
void setFbMultipleVariant(bool variant);  // from any thread

// Map
void updateInboxReadFileActionCallback();  // nothing unless the map is the running screen

}  // namespace above
