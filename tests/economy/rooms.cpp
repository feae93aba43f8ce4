/*
 * Records what the economy code asks of the game around it. The functions of above, popupStack
 * aside, turn their calls into lines of text for calls or rooms, and questions are answered from
 * fields that a test fills in beforehand. Both pointers start as null: sendEvent needs rooms, and
 * the answering functions need calls.
 */
#include "economy/above.h"
#include "engine/api.h"
#include "tests/economy/economy.h"

Rooms* rooms = nullptr;
Calls* calls = nullptr;

namespace {

void hear(const std::string& call) {
  if (calls) calls->heard.push_back(call);
}

}  // namespace

namespace above {

void sendEvent(const std::string& name, std::initializer_list<std::pair<const char*, std::string>> parameters) {
  std::string event = name;
  // For the name buy and the pair id, 7 the line reads "buy id=7".
  for (auto& [parameter, value] : parameters) event += std::string(" ") + parameter + "=" + value;
  rooms->events.push_back(event);
}

void aboutToLosePlus(int moves) { hear("aboutToLosePlus " + std::to_string(moves)); }
std::vector<stage::Node*> popupStack() { return calls->popups; }
void ShowPopUp(int id) { hear("ShowPopUp " + std::to_string(id)); }
void reloadPopUps() { hear("reloadPopUps"); }
void closePopUp() { hear("closePopUp"); }
void purchaseSuccesfull(int kind) { hear("purchaseSuccesfull " + std::to_string(kind)); }
void requestProductsJNI() { hear("requestProductsJNI"); }
void buyProduct(const std::string& storeId) { hear("buyProduct " + storeId); }
bool isRewardVideoReady() {
  hear("isRewardVideoReady");
  return calls->videoReady;
}
bool isPlacementCappedReached(const std::string& placement) {
  hear("isPlacementCappedReached " + placement);
  return calls->capped;
}
void showRewardVideo(const std::string& placement) { hear("showRewardVideo " + placement); }

}  // namespace above

int apic2j(const char* line) {
  // Only result lines are kept for the test; hearEngine gets every line, with or without calls.
  if (calls && std::string_view(line).starts_with("result i:")) calls->results.push_back(line);
  SharedGameData::getSingleton()->hearEngine(line);
  return 0;
}
