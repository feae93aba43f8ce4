// Small panels that several popups share.
#include "economy/event_prizes.h"
#include "platform/sync_interface.h"
#include "popups/panels/pieces.h"

using namespace stage;
using namespace panel;

// Dresses up popup nodes with small shared pieces: turning rays, a text with a warning icon, the
// prizes of an event, a particle burst, a friend's photo, a text cell and snow. The helpers don't
// depend on one another and need no order of calls; the caller supplies the node and the place.
// Only the rays can do without a parent: they fall back on the top popup and draw nothing when
// there is none.
void PopUpManager::addRays(Vec2 position, float scale, Node* parent, int z) {
  if (!parent) parent = Popup::top();
  if (!parent) return;
  addSprite(parent, "rays.png", position, {.z = z, .scale = scale, .opacity = 130})->run(spinning(4));
  addSprite(parent, "rays.png", position, {.z = z, .scale = scale, .opacity = 120})->run(spinning(8, -360));
}

void PopUpManager::addTextWithIcon(Node* parent, Vec2 position, Rgb colour, Text text, Text font, int fontSize,
                                   float maxLineWidth) {
  auto* label = parent->add(make<Label>(text, font, fontSize), 2);
  label->colour = colour;
  label->setMaxWidth(maxLineWidth);
  // The icon's place depends on the label's width, so text and wrap width must be set before this.
  // A label 100 wide puts the icon 53 to the left of the position.
  auto* icon =
      addSprite(parent, "sign_warning.png", position - Vec2{label->size.w / 2 + 3, 0}, {.z = 2, .scale = 0.3f});
  label->position = position + Vec2{0.15f * icon->size.w, 0};
}

void PopUpManager::addParallelRewards(Node* parent, Vec2 position) {
  const auto prizes = event_prizes::ofCurrentEvent();
  constexpr float width = 55;
  // Steps back to the first pocket so that the row is centred: three prizes stand at -55, 0 and 55
  // from the given x, and a single one stays on it.
  position.x -= width * float(prizes.size() - 1) / 2;
  for (auto [item, count] : prizes) {
    addPrizePocket(parent, position, item, count);
    position.x += width;
  }
}

void PopUpManager::addParticlesOnOpenChest(Node*, Node* target) {
  auto* burst = target->add(make<Particles>("particleLevelUnlock.plist"), 100, 2);
  burst->position = target->centre();
  burst->scale = 0.5f;
}

void PopUpManager::addVippiWindowPicture(Vec2 position, Node* parent, Text frame) {
  addBigPicture(parent, frame, position);
}

void PopUpManager::checkFriendPicture(Node* holder, Node* placeholder, Text file, float heightShare, Vec2 offset) {
  Picture picture = SyncInterface::getSingleton()->friendPicture(file);
  if (!picture) return;
  // Removed only once a picture is at hand, or the holder would be left empty.
  placeholder->remove();
  addPhoto(holder, make<Sprite>(picture), {.heightShare = heightShare, .offset = offset});
}

void PopUpManager::addNotPopUpCell(Node* parent, Vec2 position, Text text, Vec2 anchor, float iconScale,
                                   Text iconFrame) {
  Node* box = panel::addPocket(parent, {200, 53}, position, {.anchor = anchor});
  Node* icon = addSprite(box, iconFrame, {10, box->size.h / 2}, {.z = 10, .anchor = {0, 0.5f}, .scale = iconScale});
  panel::addSparkles(icon);
  HelperAdd::addText(box, box->size.at(0.33f, 0.52f), text,
                     {.size = 11,
                      .colour = colour::darkBrown,
                      .z = 10,
                      .anchor = {0, 0.5f},
                      .align = Align::left,
                      .wrapAt = box->size.w - icon->size.w - 15});
}

void PopUpManager::addSnowOnPopUp(Node* popup) {
  // Anchored at three quarters of its height, so a quarter of the snow rises above the popup's
  // upper edge.
  fitWidth(addSprite(popup, "popup-snow.png", popup->size.at(0.5f, 1), {.anchor = {0.5f, 0.75f}}), popup->size.w);
}
