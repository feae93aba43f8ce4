/*
 * Builds the content of a popup from a Notice: headings first, then mascot, note and buttons, each
 * placed by its distance from the frame's upper edge. An empty text, a mascot at 0 and a null
 * jingle are skipped, so parts left at their defaults add nothing. Each button runs its own
 * callback, and may hand the same one to the close button.
 */
#include "popups/catalogue/notice.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

void addButton(Popup& popup, const Notice::Button& button) {
  const Vec2 at = popup.fromTop(button.down);
  if (button.needs) {
    HelperAdd::addButtonPermission(
        popup.frame, at, button.caption,
        {.frame = button.picture, .scale = button.scale, .tag = 1, .needs = *button.needs, .socialIcon = true},
        runs(button.press));
  } else {
    HelperAdd::addButton(popup.frame, at, button.caption, {.frame = button.picture, .scale = button.scale, .tag = 1},
                         runs(button.press));
  }
  if (button.alsoOnClose) popup.onClose(runs(button.press));
}

}  // namespace

Node* addNotice(Popup& popup, const Notice& notice) {
  // Generic, because Title and Subtitle are separate types that merely share their field names.
  auto addHeading = [&](const auto& line) {
    if (!line.words.empty()) addTitle(popup.frame, popup.fromTop(line.down), line.words, line.size, line.fit);
  };
  addHeading(notice.title);
  addHeading(notice.subtitle);
  Node* mascot = nullptr;
  if (notice.mascot.down > 0)
    mascot = HelperAdd::addVippa(popup.frame, popup.fromTop(notice.mascot.down), notice.mascot.pose);
  if (const auto& note = notice.note; !note.words.empty())
    addBody(popup.frame, popup.fromTop(note.down), note.words, note.size, {220, 50});
  for (const auto& button : notice.buttons) addButton(popup, button);
  if (notice.jingle) popup.playJingle(notice.jingle);
  return mascot;
}

}  // namespace catalogue
