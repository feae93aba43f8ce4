/*
 * Builds scrolling panels inside a popup's frame and keeps the scroll bar in step with the list.
 * addList() puts the view, two divider lines and the bar into the frame under fixed tags and
 * names; later calls find them again by those, not by stored pointers, so a renamed node is lost
 * to removeList() and the button helpers. While the thumb is not dragged, a timer on the popup
 * moves it after the list; during a drag the timer is off and the thumb moves the list. The flag
 * popups().scrollThumbDragging tells the two states apart.
 */
#include "popups/panels/lists.h"

#include <algorithm>
#include <cmath>
#include <optional>

using namespace stage;
using namespace panel;

namespace {

// ScrollBar::in() finds the parts by these tags, so no other child of the frame may share them;
// listTag is 10.
constexpr int trackTag = 11, thumbTag = 12;
// Key of the timer that keepFollowing() starts; a drag and removeList() stop it by the same key.
constexpr char following[] = "scrollUpdate";

// A list with its scroll bar. Progress runs from 0 at the bottom of both to 1 at their top.
struct ScrollBar {
  ScrollView* list;
  Node *track, *thumb;

  // Empty if a part is missing, the thumb fills the track or the content fits the view.
  // followList() and dragTo() divide by hidden() and travel(), so they rely on both being above
  // zero here.
  static std::optional<ScrollBar> in(Node* frame) {
    if (!frame) return {};
    const ScrollBar bar{frame->child<ScrollView>(listTag), frame->child(trackTag), frame->child(thumbTag)};
    if (!bar.list || !bar.track || !bar.thumb || bar.travel() <= 0 || bar.hidden() <= 0) return {};
    return bar;
  }

  float travel() const { return track->size.h - thumb->size.h; }
  // Positions are centres. With a track 200 high at y 300 and a thumb 40 high, travel is 160 and
  // the thumb's centre runs from 220 to 380.
  float lowest() const { return track->position.y - travel() / 2; }
  float hidden() const { return list->content()->size.h - list->size.h; }

  // The list's offset is 0 at the bottom and -hidden() at the top. With 400 hidden and an offset
  // of -100 the progress is 0.25, a quarter of the travel above lowest(). The clamp holds the
  // thumb on the track when the list is pulled past an end.
  void followList() const {
    thumb->position.y = lowest() + travel() * std::clamp(-list->offset().y / hidden(), 0.f, 1.f);
  }

  // The inverse of followList(): y is in the frame's coordinates, and y 260 on a run from 220 to
  // 380 gives 0.25, so 400 hidden units become an offset of -100. The thumb is then placed from
  // the new offset, which keeps both in agreement.
  void dragTo(float y) const {
    const float progress = std::clamp((y - lowest()) / travel(), 0.f, 1.f);
    list->setOffset({list->offset().x, -hidden() * progress});
    followList();
  }

  // The thumb is narrow, so half its width to the right counts as well.
  bool isGrabbedAt(Vec2 world) const {
    return Rect{thumb->worldPosition() - thumb->centre(), {1.5f * thumb->size.w, thumb->size.h}}.has(world);
  }
};

void enable(Node* frame, const char* menuName, bool on) {
  auto* menu = frame ? frame->child<Menu>(menuName) : nullptr;
  if (!menu) return;
  menu->first()->setEnabled(on);
  menu->first()->opacity = on ? 255 : 150;
}

// The timer belongs to the layer and looks the bar up anew at each tick through
// scheduleScrollUpdate(), so it holds no pointer to the list or thumb.
void keepFollowing(Node* layer) {
  popups().scrollThumbDragging = false;
  layer->every(
      0.01f, [layer](float) { popups().scheduleScrollUpdate(layer); }, following);
}

Touches thumbDragging(Node* frame, Node* layer) {
  auto letGo = [layer](Touch) {
    // A tap without a move never stopped the timer, so there is nothing to restart.
    if (popups().scrollThumbDragging) keepFollowing(layer);
  };
  return {.began =
              [frame](Touch touch) {
                const auto bar = ScrollBar::in(frame);
                return bar && bar->isGrabbedAt(touch.at);
              },
          .moved =
              [frame, layer](Touch touch) {
                const auto bar = ScrollBar::in(frame);
                if (!bar) return;
                bar->dragTo(frame->toLocal(touch.at).y);
                popups().scrollThumbDragging = true;
                // From here the finger leads; letGo starts the timer again when the touch ends or
                // is cancelled.
                layer->cancel(following);
              },
          .ended = letGo,
          .cancelled = letGo,
          .swallow = true};
}

// One face of a toggle. The same base carries a different icon when pressed; addToggleButton()
// passes the other face's icon for that, so a press already previews the state it leads to.
Item* toggleState(const std::string& base, const std::string& icon, const std::string& pressedIcon,
                  const std::string& caption) {
  auto image = [&](const std::string& picture) {
    auto* sprite = make<Sprite>(base + ".png");
    sprite->passOpacity = true;
    addCentred(sprite, picture);
    return sprite;
  };
  Item* state = CustomMenuItemSprite::create(image(icon), image(pressedIcon));
  addBody(state, state->size.at(0.45f, 0.54f), caption, 14, {0.7f * state->size.w, 0});
  return state;
}

}  // namespace

void panel::makeTall(Popup& popup, float heightShare) {
  popup.resize({300, heightShare * MultiResolutionData::getWinSize().h});
  popup.frame->scale = 1;
}

Sprite* panel::addDivider(Node* parent, std::string_view picture, Vec2 at, float frameWidth, const Placing& placing) {
  auto* line = addSprite(parent, picture, at, placing);
  stretchTo(line, {0.915f * frameWidth, line->size.h});
  return line;
}

ScrollView* panel::addScrollView(Node* parent, Size view, Size content, Vec2 at, int z) {
  auto* list = parent->add(make<ScrollView>(view, content), z, listTag);
  list->position = at;
  // Lines up the top of the content with the top of the view: 500 high in a view of 300 gives
  // -200. Shorter content gets a positive offset, 200 in 300 giving 100, and so also hangs from
  // the top.
  list->setOffset({0, view.h - content.h});
  return list;
}

ScrollView* panel::addList(Popup& popup, const ListShape& shape) {
  Node* frame = popup.frame;
  // The view reaches past both lines by the overlap: lines at 300 and 100 with an overlap of 5
  // give a height of 210, from 95 to 305. The lines have the higher z and are drawn over the rows.
  const Size view{0.9f * shape.width, std::abs(shape.upper - shape.lower) + 2 * shape.overlap};
  auto* list = addScrollView(frame, view, {view.w, shape.contentHeight}, {16, shape.lower - shape.overlap}, 20);
  list->name = "friendlistScroll";
  addDivider(frame, shape.line, {shape.middle, shape.upper}, shape.width,
             {.z = 21, .tag = upperLineTag, .name = "line1", .flipY = shape.upperLineFlipped});
  addDivider(frame, shape.line, {shape.middle, shape.lower}, shape.width,
             {.z = 21, .tag = lowerLineTag, .name = "line2", .flipY = !shape.upperLineFlipped});
  // The popup is passed as the layer since scheduleScrollUpdate() looks for the frame among the
  // layer's children.
  popups().addScrollbarFuncNew2(frame, &popup, list, {shape.middle + 130, (shape.upper + shape.lower) / 2},
                                shape.contentHeight > view.h);
  return list;
}

void panel::removeList(Node* frame) {
  // The timer sits on the frame's parent, not on the bar, so removing the bar alone would leave it
  // running.
  if (frame->parent()) frame->parent()->cancel(following);
  for (auto name :
       {"line1", "line2", "scrollbarSmall", "scrollbarBig", "friendlistScroll", "searchBox", "btn1", "btn2"})
    frame->remove(name);
}

void panel::addListButtons(Popup& popup, Phrase selectAll, Phrase action, int actionTag, const Press& press) {
  Item* button = HelperAdd::addButton(popup.frame, popup.fromBottom(33, 70), action,
                                      {.frame = "fbmainbutton.png", .scale = 0.87f, .tag = actionTag}, press);
  Item* toggle = popups().addToggleButton(popup.fromBottom(33, -62), selectAll, "usersFrames/largebox",
                                          "usersFrames/greybutton.png", "usersFrames/bluebutton.png", 1, selectAllTag,
                                          popup.frame, false);
  // Replaces the closeCallback that addToggleButton() has set.
  toggle->callback = press;
  // The names go to the menus around the items; enable(), showAllSelected() and removeList()
  // search for these.
  toggle->parent()->name = "btn1";
  button->parent()->name = "btn2";
}

void panel::showAllSelected(Node* frame, bool all) {
  Node* menu = frame ? frame->child("btn1") : nullptr;
  // Index 0 is the blue icon and means all are selected, index 1 the grey one. addListButtons()
  // gets this order by passing false for startOnFirst, which puts the second icon at index 0.
  if (auto* toggle = menu ? menu->child<Toggle>(selectAllTag) : nullptr) toggle->setIndex(all ? 0 : 1);
}

// The cast is unchecked: pass the toggle itself, not its menu.
bool panel::asksForAll(Node* toggle) { return static_cast<Toggle*>(toggle)->index() == 0; }

void panel::enableAction(Node* frame, bool on) { enable(frame, "btn2", on); }

void panel::disableListButtons(Node* frame) {
  for (auto name : {"btn1", "btn2"}) enable(frame, name, false);
}

TextField* panel::addTextField(Node* parent, Vec2 at, Phrase placeholder, float points, Size box, Align align, int z) {
  auto* field = parent->add(make<TextField>(placeholder, "Arial", points, box, align), z);
  field->position = at;
  field->colour = colour::darkBrown;
  field->placeholderColour = colour::white;
  popups().watchTextField(field);
  // The handler returns false, so the touch is not claimed and still reaches what lies below. The
  // popup manager is asked first; if it answers true, the keyboard is left as it is.
  field->listen({.began = [field](Touch touch) {
    const bool inside = field->hit(touch.at);
    if (inside && !popups().onTextFieldAttachWithIME(field)) field->attach();
    if (!inside && !popups().onTextFieldDetachWithIME(field)) field->detach();
    return false;
  }});
  return field;
}

Toggle* PopUpManager::addToggleButton(Vec2 position, Text caption, Text baseFrame, Text firstIcon, Text secondIcon,
                                      float scale, int tag, Node* parent, bool startOnFirst) {
  Item* first = toggleState(baseFrame, firstIcon, secondIcon, caption);
  Item* second = toggleState(baseFrame, secondIcon, firstIcon, caption);
  auto* toggle = startOnFirst ? make<Toggle>(first, second) : make<Toggle>(second, first);
  toggle->callback = runs(&PopUpManager::closeCallback);
  toggle->tag = tag;
  toggle->position = position;
  toggle->scale = scale;
  addInMenu(parent, toggle, 12, tag);
  return toggle;
}

void PopUpManager::addScrollbarFuncNew2(Node* parent, Node* layer, ScrollView* list, Vec2 position, bool active) {
  Node* track = addNineSlice(parent, "box_bar.png", {10, 0.93f * list->size.h}, position,
                             {.z = 20, .tag = trackTag, .name = "scrollbarSmall"});
  Node* thumb =
      addSprite(parent, "baroulli.png", position, {.z = 21, .tag = thumbTag, .name = "scrollbarBig", .scale = 0.85f});
  // Starts the thumb at the top of the track, where addScrollView() has put the content. An
  // inactive bar stays there, with neither timer nor touches.
  thumb->position += {-0.3f, (track->size.h - thumb->size.h) / 2};
  if (!active) return;
  keepFollowing(layer);
  // On the thumb, so that it is asked before the rows and goes with the bar.
  thumb->listen(thumbDragging(parent, layer));
}

void PopUpManager::scheduleScrollUpdate(Node* layer) {
  if (const auto bar = ScrollBar::in(layer->child(POPUP_FRAME_TAG))) bar->followList();
}

void PopUpManager::addSearchBar(Node* parent, float x, float y, int tag, Text name) {
  Node* box = addNineSlice(parent, "yellow_edit.png", {0.65f * parent->size.w, 20}, {x, y - 70},
                           {.z = 100002, .name = "searchBox"});
  addSprite(box, "search_icon.png", {0.7f * frameSize("search_icon.png").w, box->size.h / 2});
  auto* field =
      addTextField(box, box->centre(), text::searchFriends, 14, {0.8f * box->size.w, 18}, Align::centre, 1000);
  field->tag = tag;
  field->name = name;
  // Forgets the previous search before the field is first polled.
  lastSearchText.clear();
  const bool asksFriends = name.starts_with("askLivesTextfield") && !friendsSearchFlag;
  // Polls the text five times a second, so lastSearchText may lag behind the typing by up to 0.2
  // s. The action runs on the field and ends with it.
  field->run(forever([this, field, asksFriends] { updateTextField(field, asksFriends); }, delay(0.2f)));
}

void PopUpManager::updateTextField(TextField* field, bool) { lastSearchText = field->text(); }

// Returns null for an empty text, else a label without a parent, which the caller has to add. Its
// position is the upper left corner.
Label* PopUpManager::addNewsCell(Node* popup, Text text, Vec2 position, float) {
  if (text.empty()) return nullptr;
  auto* block = make<Label>(text, font::body, 11, Align::left);
  block->colour = colour::darkBrown;
  block->setMaxWidth(0.62f * popup->size.w);
  block->setLineHeight(0.8f * block->lineHeight());
  block->anchor = {0, 1};
  block->position = {5, position.y};
  // The tag carries the height, cut to a whole number after adding one: 40.7 becomes 41. Width and
  // line height must be set before this, as they change the size.
  block->tag = int(block->size.h + 1);
  return block;
}

// One step of an endless upward roll; the caller repeats it. Once the content has left through the
// top of the view, it is put back just below the bottom. Content 1000 high in a view of 300 thus
// runs from -1000 to 300, half a unit per call.
void PopUpManager::animateCredits(Node*, ScrollView* credits) {
  Vec2 offset = credits->offset();
  if (offset.x > 0 || (offset.x == 0 && offset.y > credits->size.h)) offset = {0, -credits->content()->size.h};
  credits->setOffset(offset + Vec2{0, 0.5f});
}
