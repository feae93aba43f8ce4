/*
 * Draws a level's goals as a strip of icons with counts. addIconsObjective spaces the goals out
 * and gives each to addGoal, which adds a blank sprite, has addIconSprites dress it, and puts the
 * count below. addIconSprites reads the picture's name: it either sets a frame or leaves the icon
 * blank and has addComposition build it from pieces. The tile size in the shared game state is
 * overwritten on the way and sets the spacing.
 */
#include "app/kit/objective_icons.h"

#include <array>
#include <string>

#include "app/kit/anchors.h"
#include "app/kit/characters.h"
#include "app/kit/labels.h"
#include "app/kit/sprites.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int iconOrder = 10001;

bool isOneOf(char sign, std::string_view signs) { return signs.find(sign) != std::string_view::npos; }

// What stands between "object" and ".png"; empty for a name of another form.
std::string_view pieceOf(std::string_view name) {
  // "object" and ".png" cannot overlap, so a name that passes has at least 10 characters and the
  // subtraction stays at zero or above. "object@.png" has 11 and gives "@".
  if (!name.starts_with("object") || !name.ends_with(".png")) return {};
  return name.substr(6, name.size() - 10);
}

// Three pieces in a heap, of the colours c, a and b.
struct Heap {
  // Needs three characters, one for each piece in the order c, a, b: "|-|" gives "objectc|.png",
  // "objecta-.png" and "objectb|.png".
  std::string_view markers;  // of the three pieces
  float iconScale = 0.85f;
  float pieceScale = 0.75f;
  float top = 0.7f;    // the height of the upper piece,
  float side = 0.25f;  // and how far from the edges the lower two lie
};

// The places are fractions of the icon's size, so its picture must be set before. The pieces come
// back in the order c, a, b, the upper one first, and callers count on that.
std::array<Sprite*, 3> addHeap(Node* icon, const Heap& heap) {
  const Vec2 places[] = {icon->size.at(0.4f, heap.top), icon->size.at(1 - heap.side, 0.4f),
                         icon->size.at(heap.side, 0.4f)};
  constexpr float rotations[] = {-10, 15, -15};
  icon->scale = heap.iconScale;
  std::array<Sprite*, 3> pieces;
  for (size_t i = 0; i < pieces.size(); ++i) {
    const std::string frame = std::string("object") + "cab"[i] + heap.markers[i] + ".png";
    pieces[i] =
        addSprite(icon, frame, places[i], {.scale = heap.pieceScale, .rotation = rotations[i], .passOpacity = true});
  }
  return pieces;
}

void addOpenEyes(Node* piece, const std::string& frame) {
  // "objectc%.png" becomes "objectc%open_eyes.png".
  addCentred(piece, frame.substr(0, frame.rfind(".png")) + "open_eyes.png", {.z = 3});
}

void addFluffyHeap(Node* icon) {
  const auto pieces = addHeap(icon, {.markers = "%%%", .top = 0.65f});
  // The letters must run in the same order as in addHeap, or a piece would get the eyes of another
  // colour.
  for (size_t i = 0; i < pieces.size(); ++i) addOpenEyes(pieces[i], std::string("object") + "cab"[i] + "%.png");
}

void addWingedHeap(Node* icon) {
  const auto pieces = addHeap(icon, {.markers = "@@@", .iconScale = 0.82f, .side = 0.2f});
  for (Sprite* piece : pieces) {
    // The upper piece, first in the array, gets ears and wings but no snail eyes.
    if (piece != pieces.front()) {
      for (const char* eye : {"snail_eye_left.png", "snail_eye_right.png"}) addCentred(piece, eye, {.z = 3});
    }
    for (const char* ear : {"ear_left.png", "ear_right.png"}) addCentred(piece, ear, {.z = -1});
    addCentred(piece, "wing_left.png", {.z = -1, .scale = 0.6f, .rotation = -40, .passOpacity = true});
    addCentred(piece, "wing_right.png", {.z = -1, .scale = 0.6f, .rotation = 40, .passOpacity = true});
  }
}

void addMaskedHeap(Node* icon) {
  for (Sprite* piece : addHeap(icon, {.markers = "@@@"})) {
    addCentred(piece, "snail_horns.png", {.z = 4});
    addCentred(piece, "snail_mask_back.png", {.z = 5});
    addCentred(piece, "snail_mask_front.png", {.z = 5});
  }
}

void addComposition(Node* icon, char piece) {
  // Keep these signs in step with the list in addIconSprites: one that is listed there without a
  // case here would leave the icon blank.
  switch (piece) {
    case '#':
      icon->add(HelperAdd::addEvilBunny())->position = icon->centre();
      break;
    case '%':
      addFluffyHeap(icon);
      break;
    case '&':
      addWingedHeap(icon);
      break;
    case '_':
      addMaskedHeap(icon);
      break;
    case '@':
      addHeap(icon, {.markers = "@@@"});
      break;
    case '+':
      addHeap(icon, {.markers = "+++", .pieceScale = 0.8f});
      break;
    case '/':
      addHeap(icon, {.markers = "|-|"});
      break;
  }
}

// For a goal whose pieces are brought down to an exit. A heap of ducks is wider than one piece.
void addExit(Node* icon, std::string_view piece) {
  const Vec2 at = icon->size.at(0.5f, 0.8f);
  const float scale = piece == "@" ? 1.2f : 1;
  addSprite(icon, "emitters/emitter_out.png", at, {.z = 2, .scale = scale});
  addSprite(icon, "emitters/emitter_out_back.png", at, {.z = -1, .scale = scale});
}

void addGoal(Node* strip, const LevelGoal& goal, size_t index, float x, ObjectiveStrip style) {
  const std::string number = std::to_string(index + 1);
  const bool toExit = goal.code.starts_with('c');
  Sprite* icon = addSprite(strip, "empty.png", {x, toExit ? 48.6f : 45.6f},
                           {.z = iconOrder, .tag = int(index), .name = "iconObj" + number, .passOpacity = true});
  HelperAdd::addIconSprites(icon, goal.code, goal.picture);
  // Set after addIconSprites, because a heap sets the icon's scale itself, to 0.85 or 0.82, and
  // would undo this one.
  icon->scale = toExit ? 0.8f : 0.9f;

  Sprite* box = addSprite(strip, style.countBox ? "ObjectivesCount.png" : "text_box_objectives.png", {x, 19},
                          {.z = iconOrder, .name = "backLabelObj" + number});
  Label* label = HelperAdd::addText(strip, box->position, std::to_string(goal.count),
                                    {.size = 10,
                                     .colour = style.countBox ? colour::berry : colour::white,
                                     .z = iconOrder + 1,
                                     .name = "labelObj" + number});
  // A negative count marks a goal without a number: its box and label are made all the same, but
  // stay hidden unless the style asks for them. A count of 0 is shown.
  box->visible = label->visible = goal.count >= 0 || style.showGhostCounts;
}

}  // namespace

Node* HelperAdd::addIconsObjective(ObjectiveStrip style) {
  auto* strip = make<Node>();
  strip->size = {320, 114};
  strip->passOpacity = true;

  auto* game = SharedGameData::getSingleton();
  MultiResolutionData::initScreenPositioningVariables();
  // Must come before the loop, which takes its spacing from this width.
  game->tileSize = frameSize("empty.png");

  const std::vector<LevelGoal>& goals = game->levelMeta->goals;
  for (size_t i = 0; i < goals.size(); ++i) {
    // The row is centred on 160, half the strip's width, with 1.5 tiles from goal to goal. With
    // tiles 40 wide, three goals stand at 100, 160 and 220. Without goals the loop does not run,
    // so size() - 1 is never taken of zero.
    addGoal(strip, goals[i], i, 160 + (float(i) - float(goals.size() - 1) / 2) * 1.5f * game->tileSize.w, style);
  }
  return strip;
}

void HelperAdd::addIconSprites(Sprite* icon, std::string_view code, std::string_view picture) {
  const std::string_view piece = pieceOf(picture);
  // Only a lone sign is composed. "objecta%.png" has the two characters "a%" and keeps a frame of
  // its own.
  const bool composed = piece.size() == 1 && isOneOf(piece[0], "#%&_@+/");
  std::string frame(picture);
  if (composed) frame = "empty.png";
  // These two borrow the "@" frame of their colour: "objecta&.png" shows "objecta@.png".
  if (piece.size() == 2 && isOneOf(piece[1], "&_")) frame = std::string("object") + piece[0] + "@.png";
  const Picture known = Picture::named(frame);
  // Comes before the parts below, which are placed by the icon's size. A name without a picture
  // shows "unknown.png" rather than nothing.
  icon->setPicture(known ? known : Picture::named("unknown.png"));

  if (composed) addComposition(icon, piece[0]);
  if (piece == "o") addCentred(icon, "objecto_pano.png");
  if (piece.starts_with('l')) addSprite(icon, "jelly_shadow.png", icon->centre() - Vec2{0, 0.4f}, {.z = -1});
  if (piece.size() == 2 && piece[1] == '%') addOpenEyes(icon, frame);
  // The code, not the picture, decides on the exit, so composed icons and plain ones can both have
  // it.
  if (code.starts_with('c')) addExit(icon, piece);
}
