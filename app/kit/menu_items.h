// The two kinds of item that every button is: pictures that click, shrink and light up under the finger. Set an item's
// scale before it can be pressed. For a finished button in a menu of its own see buttons.h.
#pragma once

#include <functional>
#include <string_view>
#include <type_traits>
#include <utility>

#include "stage/menu.h"
#include "stage/sprite.h"

// What a button does: anything that can be called with the item, or with nothing.
struct Press : std::function<void(stage::Item*)> {
  Press() = default;
  template <class F>
  requires std::is_invocable_v<F&, stage::Item*> Press(F call) : function(std::move(call)) {}
  template <class F>
  requires(std::is_invocable_v<F&> && !std::is_invocable_v<F&, stage::Item*>) Press(F call) {
    std::function<void()> plain = std::move(call);
    if (plain) function::operator=([plain](stage::Item*) { plain(); });
  }
};

// What both kinds share. The item is as large as its normal image; the images are its children 1, 2 and 3.
class ImageItem : public stage::Item {
 public:
  void setCallback(Press press) { callback.swap(press); }  // an assignment would wrap an empty one, and call it
  void setNormalImage(stage::Node* image);
  void setSelectedImage(stage::Sprite* image);  // laid over the normal one while pressed, to brighten it
  void setDisabledImage(stage::Node* image);
  void setFrame(std::string_view frame);  // new normal and selected images
  stage::Node* getNormalImage() const { return normalImage; }
  stage::Node* getSelectedImage() const { return selectedImage; }
  stage::Node* getDisabledImage() const { return disabledImage; }
  void setGlow(bool on) { glow = on; }                       // off: a press does not show the selected image
  void setScaleValue(float factor) { scaleValue = factor; }  // how far a press shrinks it

  bool initWithNormalSprite(stage::Node* normal, stage::Sprite* selected, stage::Node* disabled, Press press);
  void selected() override;
  void unselected() override;
  void setEnabled(bool on) override;
  virtual void updateImagesVisibility();

 private:
  void replaceImage(stage::Weak<stage::Node>& slot, stage::Node* image, int imageTag);

  stage::Weak<stage::Node> normalImage, selectedImage, disabledImage;
  stage::Scale baseScale;  // at rest
  bool glow = true;
  float scaleValue = 0.9f;
};

// The ways to create an item of either kind.
template <class Kind>
class CreatableItem : public ImageItem {
 public:
  // From two sprites of one frame, as nearly all buttons are.
  static Kind* create(std::string_view frame, Press press = {}) {
    return create(stage::make<stage::Sprite>(frame), stage::make<stage::Sprite>(frame), std::move(press));
  }
  static Kind* create(stage::Node* normal, stage::Sprite* selected, Press press) {
    return create(normal, selected, nullptr, std::move(press));
  }
  static Kind* create(stage::Node* normal, stage::Sprite* selected, stage::Node* disabled = nullptr, Press press = {}) {
    auto* item = stage::make<Kind>();
    item->initWithNormalSprite(normal, selected, disabled, std::move(press));
    return item;
  }
  template <class Target>
  static Kind* create(stage::Node* normal, stage::Sprite* selected, stage::Node* disabled, Target* target,
                      void (Target::*selector)(stage::Item*)) {
    return create(normal, selected, disabled, std::bind_front(selector, target));
  }
  template <class Target>
  static Kind* create(stage::Node* normal, stage::Sprite* selected, Target* target,
                      void (Target::*selector)(stage::Item*)) {
    return create(normal, selected, nullptr, target, selector);
  }
};

class CustomMenuItemSprite : public CreatableItem<CustomMenuItemSprite> {
 public:
  static constexpr int highlightTag = 123123;  // a child of the normal image that hides while the item is pressed

  void selected() override;
  void unselected() override;
  void forceExecuteCallback() { Item::activate(); }  // without a touch or a sound; only when enabled
};

// For a button that hands something to the phone and stays on the screen: its menu is deaf for half a second.
void ignoreSecondTap(stage::Node* button);

// For a button that costs something: it hears no quick touches, as nobody can have seen yet what he would pay for.
Press paid(Press press);

// What must hold before a permission item runs its callback; the first that is missing opens its popup instead.
struct Needs {
  bool network = false;
  bool socialSession = false;
  bool friendsPermission = false;
  bool spare = false;  // kept, never asked
};

// Also ignores taps during a cloud sync and for 0.1 s after the last one. It is no CustomMenuItemSprite.
class PermissionMenuItemSprite : public CreatableItem<PermissionMenuItemSprite> {
 public:
  using CreatableItem::create;
  static PermissionMenuItemSprite* create(stage::Node* normal, stage::Sprite* selected, Press press, Needs needs);
  static PermissionMenuItemSprite* create(std::string_view frame, Press press, Needs needs);

  void activate() override;

 private:
  bool askForWhatIsMissing() const;
  void stayBusy();

  Needs needs;
  bool busy = false;
};
