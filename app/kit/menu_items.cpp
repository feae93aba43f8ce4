/*
 * Switches pictures and scales items as they are pressed, released, enabled and disabled. The
 * image setters go through replaceImage, which ends in updateImagesVisibility, so a new picture
 * starts with the visibility that the enabled state asks for. A press runs selected and then
 * unselected, which share baseScale and one action tag. PermissionMenuItemSprite puts its checks
 * into activate, ahead of the callback.
 */
#include "app/kit/menu_items.h"

#include "app/kit/above.h"
#include "app/kit/actions.h"
#include "app/kit/audio_manager.h"
#include "app/texts/texts.h"
#include "economy/above.h"
#include "economy/popup_id.h"
#include "platform/sync_interface.h"
#include "stage/input.h"

using namespace stage;

namespace {

enum ImageTag { normalTag = 1, selectedTag = 2, disabledTag = 3 };
constexpr int zoomTag = int(0xC0C05002);

void setVisible(Node* node, bool visible) {
  if (node) node->visible = visible;
}

}  // namespace

// The normal image goes first: the item takes its size from it, and the other two setters compare
// their image with it.
bool ImageItem::initWithNormalSprite(Node* normal, Sprite* selected, Node* disabled, Press press) {
  setCallback(std::move(press));
  setNormalImage(normal);
  setSelectedImage(selected);
  setDisabledImage(disabled);
  baseScale = scale;
  glow = true;
  return true;
}

void ImageItem::setNormalImage(Node* image) {
  if (image == normalImage) return;
  if (image) size = image->size;
  replaceImage(normalImage, image, normalTag);
}

void ImageItem::setSelectedImage(Sprite* image) {
  // One node cannot play both parts, so the normal image is turned away here and the old selected
  // one stays.
  if (image == normalImage) return;
  if (image) image->blend = Blend::screen;
  replaceImage(selectedImage, image, selectedTag);
}

void ImageItem::setDisabledImage(Node* image) {
  if (image != normalImage) replaceImage(disabledImage, image, disabledTag);
}

void ImageItem::setFrame(std::string_view frame) {
  setNormalImage(make<Sprite>(frame));
  setSelectedImage(make<Sprite>(frame));
}

void ImageItem::replaceImage(Weak<Node>& slot, Node* image, int imageTag) {
  if (slot) slot->remove();
  slot = image;
  if (image) add(image, 0, imageTag)->anchor = {0, 0};
  updateImagesVisibility();
}

void ImageItem::setEnabled(bool on) {
  // Setting the same value again leaves the pictures alone, or an item held down would lose its
  // pressed look.
  if (on == enabled()) return;
  Item::setEnabled(on);
  updateImagesVisibility();
}

void ImageItem::updateImagesVisibility() {
  // Without a disabled image the normal one stays visible on a disabled item.
  const bool looksDisabled = !enabled() && disabledImage;
  setVisible(normalImage, !looksDisabled);
  setVisible(selectedImage, false);
  setVisible(disabledImage, looksDisabled);
}

void ImageItem::selected() {
  if (!enabled()) return;
  playSound("buttons");
  // While it still springs back from the last press, its scale is not the one at rest.
  if (!running(zoomTag)) baseScale = scale;
  stop(zoomTag);
  // At rest at 0.8 and with the factor 0.9, the goal is 0.72. A second press at 0.75 on the way
  // back still aims at 0.72, not at 0.675.
  run(scaleTo(baseScale * scaleValue, 0.1f), zoomTag);

  if (!normalImage) return;
  setVisible(disabledImage, false);
  if (!selectedImage) normalImage->visible = true;
  if (glow) setVisible(selectedImage, true);
}

void ImageItem::unselected() {
  if (!enabled()) return;
  stop(zoomTag);
  run(scaleTo(baseScale, 0.1f), zoomTag);
  // The qualified name runs this class's version even when a subclass overrides the method.
  if (normalImage) ImageItem::updateImagesVisibility();
}

void CustomMenuItemSprite::selected() {
  ImageItem::selected();
  if (enabled() && getNormalImage()) setVisible(getNormalImage()->child(highlightTag), false);
}

void CustomMenuItemSprite::unselected() {
  ImageItem::unselected();
  if (enabled() && getNormalImage()) setVisible(getNormalImage()->child(highlightTag), true);
}

void ignoreSecondTap(Node* button) {
  auto* menu = button ? dynamic_cast<Menu*>(button->parent()) : nullptr;
  if (!menu) return;
  menu->enabled = false;
  menu->run(after(0.5f, [menu] { menu->enabled = true; }));
}

Press paid(Press press) {
  // The test is made at each tap, not when the button is built. The wrapper is never empty, so the
  // press given must not be either: calling an empty function throws.
  return [press = std::move(press)](Item* button) {
    if (!input::isQuick()) press(button);
  };
}

PermissionMenuItemSprite* PermissionMenuItemSprite::create(Node* normal, Sprite* selected, Press press, Needs needs) {
  auto* item = create(normal, selected, std::move(press));
  item->needs = needs;
  return item;
}

PermissionMenuItemSprite* PermissionMenuItemSprite::create(std::string_view frame, Press press, Needs needs) {
  return create(make<Sprite>(frame), make<Sprite>(frame), std::move(press), needs);
}

void PermissionMenuItemSprite::activate() {
  if (enabled() && !busy) {
    // Both ways out skip stayBusy, so the next tap is checked afresh. A tap while busy or disabled
    // falls through to it instead.
    if (SyncInterface::getSingleton()->isSyncRunning || askForWhatIsMissing()) return;
    Item::activate();
  }
  stayBusy();
}

// True when a popup was opened.
bool PermissionMenuItemSprite::askForWhatIsMissing() const {
  auto* social = SyncInterface::getSingleton();
  if (needs.network && !social->isNetworkAvailable()) {
    above::setSocialError(localisedText(text::noInternet), localisedText(text::noInternetHint));
    above::ShowPopUp(FACEBOOK_ERROR);
  } else if (needs.socialSession && !social->isFacebookSessionActive()) {
    above::ShowPopUp(FACEBOOK_LOGIN);
  } else if (needs.friendsPermission && !social->UserFriendsPermissions()) {
    above::ShowPopUp(FACEBOOK_NO_FRIENDS_PERMISSION);
  } else {
    return false;
  }
  return true;
}

void PermissionMenuItemSprite::stayBusy() {
  busy = true;
  run(after(0.1f, [this] { busy = false; }));
}
