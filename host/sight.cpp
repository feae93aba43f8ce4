/*
 * Reads from the tree of nodes what a player could see, and finds texts, pictures and buttons by
 * their words. collect() walks the tree from the top down, note() keeps what has words and is in
 * sight, and the searches rely on that order to prefer what lies on top. Nothing is remembered
 * between calls, so an answer holds for the scene as it is at that moment, and so do the node
 * pointers in it.
 */
#include "host/sight.h"

#include <algorithm>

#include "app/loading.h"
#include "board/scene/game_scene.h"
#include "devtools/popup_testing.h"
#include "map/map_layer.h"
#include "popups/popup_manager.h"
#include "stage/stage.h"

using namespace stage;

namespace sight {
namespace {

Vec2 middle(const Node* node) { return node->toWorld(node->centre()); }

bool inSight(const Node* node) {
  const Vec2 at = middle(node);
  // The middle decides: a node that is half off the screen counts as long as its middle is on it.
  // The second test drops what is shrunk to almost nothing: 100 by 40 at a scale of 0.01 has its
  // corner about 0.54 from the middle.
  if (!Rect{{}, view::size()}.has(at) || (node->toWorld(node->size) - at).length() < 1) return false;
  for (const Node* above = node->parent(); above; above = above->parent()) {
    // Every clipping node above has to contain the middle, not just the nearest one.
    if (above->clip && !above->hit(at)) return false;
  }
  return node->shown();
}

// Runs of blanks and line breaks become one blank, and those at the ends go, so a text can be
// matched however it is wrapped.
std::string oneLine(const std::string& text) {
  std::string line;
  for (const char sign : text) {
    const bool blank = sign == ' ' || sign == '\n';
    if (!blank || (!line.empty() && line.back() != ' ')) line += blank ? ' ' : sign;
  }
  if (line.ends_with(' ')) line.pop_back();
  return line;
}

void note(Node* node, std::vector<Thing>& into) {
  Thing thing{node, "", true};
  if (const auto* label = dynamic_cast<Label*>(node)) thing.words = oneLine(label->text());
  if (const auto* field = dynamic_cast<TextField*>(node)) thing.words = field->text();
  if (const auto* sprite = dynamic_cast<Sprite*>(node); sprite && sprite->picture()) {
    thing = {node, sprite->picture().name(), false};
  }
  if (!thing.words.empty() && inSight(node)) into.push_back(std::move(thing));
}

void collect(Node* node, std::vector<Thing>& into) {
  // A node with opacity 0 hides its children only if it passes its opacity on. Otherwise they are
  // still visited, and just the node itself is left out.
  if (!node->visible || (node->opacity == 0 && node->passOpacity)) return;
  const auto& children = node->children();
  auto child = children.rbegin();
  // Children are expected in order of z. Those from 0 up lie over the node and those below 0 under
  // it, so children with z -1, 0 and 2 are visited as 2, 0, the node, -1.
  for (; child != children.rend() && (*child)->z() >= 0; ++child) collect(*child, into);
  if (node->opacity > 0) note(node, into);
  for (; child != children.rend(); ++child) collect(*child, into);
}

std::vector<Thing> thingsIn(Node* node) {
  std::vector<Thing> all;
  if (node) collect(node, all);
  return all;
}

// Exact ones before those that only contain the words.
std::vector<Thing> matching(std::string_view words) {
  std::vector<Thing> found = things();
  // The blanks around both sides make only whole words match: Play is found in "Play now", but not
  // in "Player".
  const std::string whole = " " + std::string(words) + " ";
  std::erase_if(found, [&](const Thing& thing) { return (" " + thing.words + " ").find(whole) == std::string::npos; });
  // Stable, so that within the exact ones, and within the others, the topmost stays first.
  std::ranges::stable_partition(found, [&](const Thing& thing) { return thing.words == words; });
  return found;
}

std::string captionOf(Node* button) {
  std::string texts, picture;
  for (const Thing& thing : thingsIn(button)) {
    // Things come topmost first, so each text is put in front of those before it and the caption
    // reads from the bottom up. The picture is simply overwritten, which leaves the lowest one.
    if (thing.isText) texts = thing.words + (texts.empty() ? "" : " " + texts);
    if (!thing.isText) picture = thing.words;
  }
  return texts.empty() ? picture : texts;
}

// A node counts as within itself. Past the root the pointer is null, which makes the answer false.
bool isWithin(const Node* node, const Node* outer) {
  while (node && node != outer) node = node->parent();
  return node;
}

}  // namespace

std::vector<Thing> things() { return thingsIn(scene()); }

std::optional<Thing> find(std::string_view words) {
  const std::vector<Thing> found = matching(words);
  return found.empty() ? std::nullopt : std::optional(found.front());
}

std::vector<Button> buttons() {
  std::vector<Button> all;
  const auto add = [&](Node* node) {
    if (inSight(node)) all.push_back({node, captionOf(node), middle(node)});
  };
  for (Node* node : input::touchable()) {
    // A menu is not a button itself; its children are, taken from the last to the first. Other
    // layers that listen are passed over.
    if (dynamic_cast<Menu*>(node)) {
      std::for_each(node->children().rbegin(), node->children().rend(), add);
    } else if (!dynamic_cast<Layer*>(node)) {
      add(node);
    }
  }
  return all;
}

std::optional<Button> button(std::string_view words) {
  const std::vector<Thing> found = matching(words);
  const std::vector<Button> all = buttons();
  // The things form the outer loop, so an exact text on a lower button wins over a partial one on
  // a higher button.
  for (const Thing& thing : found) {
    for (const Button& button : all) {
      if (isWithin(thing.node, button.node)) return button;
    }
  }
  // A caption that only lies on its button, or one whose button does not listen just now.
  if (found.empty()) return {};
  return Button{found.front().node, found.front().words, middle(found.front().node)};
}

std::string screen() {
  if (OLayer::current<GameScene>()) return "board";
  if (OLayer::current<MapLayer>()) return "map";
  if (OLayer::current<LoadingScene>()) return "loading";
  if (OLayer::current<PopupTesting>()) return "popup list";
  // Reached when none of the known screens is current: some other layer means a transition, and no
  // layer at all gives splash, also before a launch.
  return OLayer::current() ? "transition" : "splash";
}

std::vector<int> popups() {
  std::vector<int> ids;
  for (const Node* layer : PopUpManager::getSingleton()->popupStack) ids.push_back(layer->tag);
  return ids;
}

std::string describe() {
  std::string words = "scene: " + screen() + "\npopups:";
  for (const int id : popups()) words += " " + std::to_string(id);
  words += "\ntexts:";
  for (const Thing& thing : things()) {
    if (thing.isText) words += " \"" + thing.words + "\"";
  }
  words += "\nbuttons:";
  for (const Button& button : buttons()) {
    // The places are cut to whole numbers and are in the same units that Session::tap takes, so a
    // script can tap what was printed here.
    words +=
        " [" + button.caption + " @ " + std::to_string(int(button.at.x)) + " " + std::to_string(int(button.at.y)) + "]";
  }
  return words + "\n";
}

}  // namespace sight
