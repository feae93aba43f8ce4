#include "map/hint_box.h"

#include "app/kit/kit.h"

using namespace stage;

Node* showHintBox(const std::string& message, Size size, Size textBox) {
  Size window = MultiResolutionData::getWinSize();
  auto* box = addNineSlice(stage::scene(), "tutbox.png", size, {0.5f * window.w, 0.35f * window.h},
                           {.z = 2, .name = "dialogBack", .opacity = 0, .passOpacity = true});
  HelperAdd::addText(box, box->centre(), message,
                     {.size = 12, .colour = colour::darkBrown, .z = 1000, .shrinkTo = textBox});
  box->run(seq(fadeIn(0.2f), delay(2.1f), fadeOut(0.3f), removeSelf()));
  return box;
}
