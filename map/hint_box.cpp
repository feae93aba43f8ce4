/*
 * Puts a passing remark into the scene, centred across the window at 35 percent of its height.
 */
#include "map/hint_box.h"

#include "popups/panels/pieces.h"

using namespace stage;

Node* showHintBox(const std::string& message, Size size, Size textBox) {
  Size window = MultiResolutionData::getWinSize();
  return panel::addRemark(stage::scene(), {0.5f * window.w, 0.35f * window.h}, message,
                          {.size = size, .room = textBox, .z = 2});
}
