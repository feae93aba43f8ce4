// What a program can tell of the popups' looks. The rest is for the eye: see sheets/main.cpp.
#include <gtest/gtest.h>

#include "popups/popup.h"
#include "stage/stage.h"
#include "tests/popups/popups.h"
#include "tests/popups/specimens.h"

using namespace stage;

namespace {

// A negative amount makes the rectangle smaller.
Rect widened(Rect rect, float by) { return {rect.at - Vec2{by, by}, {rect.size.w + 2 * by, rect.size.h + 2 * by}}; }

// Measured between two corners in the world, so that the scale of the node and of its parents is
// included.
float shownWidth(const Node* node) { return (node->toWorld({node->size.w, 0}) - node->toWorld({})).length(); }

// `box` is the button or the stretched panel that the node lies on. What scrolls may lie anywhere.
void check(Node* node, Node* box, const std::string& where) {
  // A clipping node is skipped together with its children, since they may rightly lie outside the
  // screen.
  if (!node->visible || node->clip) return;
  if (auto* label = dynamic_cast<Label*>(node); label && !label->text().empty()) {
    const Rect screen = widened(view::safeArea(), 2);
    EXPECT_TRUE(screen.has(label->toWorld({})) && screen.has(label->toWorld(label->size)))
        << label->text() << " leaves the screen" << where;
    // Both widths are taken as they appear on the screen; 8 units of overhang are tolerated.
    EXPECT_LE(shownWidth(label), shownWidth(box) + 8) << label->text() << " is wider than its box" << where;
  }
  const bool button = dynamic_cast<Item*>(node);
  // The centre must keep 8 units from the edge of the safe area, while the lower edge may pass it
  // by less than 2.
  EXPECT_TRUE(!button || widened(view::safeArea(), -8).has(node->toWorld(node->centre())))
      << "a button is out of reach" << where;
  EXPECT_TRUE(!button || node->toWorld({}).y > view::safeArea().at.y - 2) << "a button reaches too low" << where;
  // Children are measured against the nearest button or stretched panel above them; any other node
  // hands on the box it was given.
  for (Node* child : node->children()) check(child, button || dynamic_cast<NineSlice*>(node) ? node : box, where);
}

void checkStrip(Node* strip, const std::string& where) {
  Node* band = strip->children().front()->children().front();
  // Heights grow upwards: the foot of the popup's frame must not lie below the top of the band.
  const float popupFoot = popups().popupStack.back()->child(POPUP_FRAME_TAG)->box().at.y;
  EXPECT_GE(popupFoot, band->toWorld({0, band->size.h}).y) << "the friends' strip covers the popup" << where;
}

class Layout : public testing::TestWithParam<Specimen> {};

TEST_P(Layout, TextsAndButtonsAreOnTheScreenAndNothingIsMissing) {
  for (const Device& device : devices) {
    showSpecimen(GetParam(), device, [&](int language) {
      const std::string where = " on the " + std::string(device.name) + " in language " + std::to_string(language);
      // The assertion leaves only this lambda, so the other languages and devices are still
      // checked.
      ASSERT_EQ(popups().topId(), GetParam().id) << where;
      // The layers beside the popup may be missing. Each part starts as its own box.
      for (Node* part : {popups().popupStack.back(), popups().dimLayer.get(), popups().leaderboardStrip.get()})
        if (part) check(part, part, where);
      if (Node* strip = popups().leaderboardStrip) checkStrip(strip, where);
    });
  }
}

INSTANTIATE_TEST_SUITE_P(Popups, Layout, testing::ValuesIn(specimens().begin(), specimens().end()),
                         [](const auto& row) { return row.param.name; });

TEST_F(Popups, EveryPopupHasItsPicturesOnBothScreensAfterMemoryWasShort) {
  begin("player 40");
  for (const char* steps : {"wait 1", "level 22; wait 1"}) {
    PLAY(steps);
    for (const Specimen& specimen : specimens()) {
      // Memory is emptied before each popup, so none can live on pictures that an earlier one has
      // loaded.
      game().cleanMemory();
      popups().ShowPopUp(specimen.id);
      // Read before the popup is cleared, so that a missing picture is reported with the popup
      // that wanted it.
      EXPECT_EQ(takeMissing(), "") << specimen.name << " on the " << sight::screen();
      popups().clearPopUps();
    }
  }
}

}  // namespace
