#include "app/kit/objective_icons.h"

#include <array>
#include <map>
#include <string_view>

#include "app/kit/anchors.h"
#include "app/kit/characters.h"
#include "app/kit/labels.h"
#include "app/kit/sprites.h"
#include "economy/parallel_events.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int iconOrder = 10001;

bool isOneOf(char sign, std::string_view signs) { return signs.find(sign) != std::string_view::npos; }

// What stands between "object" and ".png"; empty for a name of another form.
std::string_view codeOf(std::string_view name) {
  if (!name.starts_with("object") || !name.ends_with(".png")) return {};
  return name.substr(6, name.size() - 10);
}

// Three pieces in a heap, of the colours c, a and b.
struct Heap {
  std::string_view markers;  // of the three pieces
  float iconScale = 0.85f;
  float pieceScale = 0.75f;
  float top = 0.7f;    // the height of the upper piece,
  float side = 0.25f;  // and how far from the edges the lower two lie
};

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
  addCentred(piece, frame.substr(0, frame.rfind(".png")) + "open_eyes.png", {.z = 3});
}

void addFluffyHeap(Node* icon) {
  const auto pieces = addHeap(icon, {.markers = "%%%", .top = 0.65f});
  for (size_t i = 0; i < pieces.size(); ++i) addOpenEyes(pieces[i], std::string("object") + "cab"[i] + "%.png");
}

void addWingedHeap(Node* icon) {
  const auto pieces = addHeap(icon, {.markers = "@@@", .iconScale = 0.82f, .side = 0.2f});
  for (Sprite* piece : pieces) {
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

// The frame of a combination of two specials shows it all by itself.
void addComposition(Node* icon, const ObjectiveLook& look) {
  switch (look.kind) {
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
      if (look.word != "e++") addHeap(icon, {.markers = "+++", .pieceScale = 0.8f});
      break;
    case '/':
      if (look.word != "e//" && look.word != "e/+") addHeap(icon, {.markers = "|-|"});
      break;
    case 'o':
      addCentred(icon, "objecto_pano.png");
      break;
  }
}

const char* buriedItemFrame() {
  const auto* game = SharedGameData::getSingleton();
  if (game->levelMeta->mainIcon == "objectiveCake.png" || game->reskinFlags[2]) return "objectiveCake.png";
  if (game->reskinFlags[1]) return "objectiveCandy.png";
  const bool onTheMoon = ParallelManager::getSingleton()->getParallelEventNum() == EVENT_MOON;
  return onTheMoon ? "moon/keysObjective.png" : "keysObjective.png";
}

// The picture that a goal's word lays over its icon; empty for none.
std::string pictureOfWord(const ObjectiveLook& look) {
  if (look.word == "ftedd") return "carrottaki.png";
  if (look.word == "eice") return "ice_objective.png";
  if (look.kind != 'l' || look.word.empty()) return "";
  return look.special == '$' ? "objectl.png" : std::string("objectl") + look.special + ".png";
}

void addGoal(Node* strip, size_t index, float x, ObjectiveStrip style) {
  const LevelMeta& meta = *SharedGameData::getSingleton()->levelMeta;
  const std::string& iconName = meta.objectiveIcons[index];
  const std::string number = std::to_string(index + 1);
  const bool toExit = meta.goalKind == GOAL_KIND_CREATURES;

  const ObjectiveLook look = objectiveLook(iconName, meta.goalKind);
  Sprite* icon = addSprite(strip, look.frame, {x, toExit ? 48.6f : 45.6f},
                           {.z = iconOrder, .tag = int(index), .name = "iconObj" + number, .passOpacity = true});
  if (toExit) addExitToGoal(icon, look, 0);
  HelperAdd::addIconSprites(icon, look);
  icon->scale = toExit ? 0.8f : 0.9f;

  const int count = index < meta.objectiveCounts.size() ? meta.objectiveCounts[index] : 0;
  Sprite* box = addSprite(strip, style.countBox ? "ObjectivesCount.png" : "text_box_objectives.png", {x, 19},
                          {.z = iconOrder, .name = "backLabelObj" + number});
  Label* label = HelperAdd::addText(strip, box->position, std::to_string(count),
                                    {.size = 10,
                                     .colour = style.countBox ? colour::berry : colour::white,
                                     .z = iconOrder + 1,
                                     .name = "labelObj" + number});
  box->visible = label->visible = meta.goalKind != GOAL_KIND_ALL_GHOSTS || style.showGhostCounts;
}

}  // namespace

ObjectiveLook objectiveLook(const std::string& iconName, int goalKind) {
  static const std::map<std::string_view, const char*> ownPictures = {
      {"ice", "ice_objective.png"},      {"te", "carrottaki.png"},
      {"tedr", "objectiveCandy.png"},    {"jam", "choco.png"},
      {"mo", "objectiveMosh.png"},       {"//", "objectiveStripes.png"},
      {"/+", "objectiveStripeBomb.png"}, {"^/", "objectiveCbombStripe.png"},
      {"^+", "objectiveCbombBomb.png"},  {"++", "objectiveBombBomb.png"},
      {"^^", "objectiveCbombCbomb.png"}};

  const std::string_view code = codeOf(iconName);
  ObjectiveLook look{.frame = iconName};
  if (const auto own = ownPictures.find(code); own != ownPictures.end()) {
    look.frame = own->second;
  } else if (code.size() == 1 && isOneOf(code[0], "+/@%&_#o^")) {
    look.kind = code[0];
    if (!isOneOf(code[0], "o^")) look.frame = "empty.png";  // all of it is composed
  } else if (code.size() == 2 && isOneOf(code[0], "abcdef") && isOneOf(code[1], "@%&_")) {
    look.special = code[1];
    if (isOneOf(code[1], "&_")) look.frame = std::string("object") + code[0] + "@.png";
  }
  if (goalKind == GOAL_KIND_JELLY && look.kind != '#') look.kind = 'l';
  return look;
}

void addExitToGoal(Node* icon, const ObjectiveLook& look, int z) {
  const Vec2 at = icon->size.at(0.5f, 0.8f);
  const float scale = look.kind == '@' ? 1.2f : 1;  // a heap of ducks is wider than one piece
  addSprite(icon, "emitters/emitter_out.png", at, {.z = z, .scale = scale});
  addSprite(icon, "emitters/emitter_out_back.png", at, {.z = -1, .scale = scale});
}

Node* HelperAdd::addIconsObjective(ObjectiveStrip style) {
  auto* strip = make<Node>();
  strip->size = {320, 114};
  strip->passOpacity = true;

  auto* game = SharedGameData::getSingleton();
  MultiResolutionData::initScreenPositioningVariables();
  game->tileSize = frameSize("empty.png");

  const size_t goals = game->levelMeta->objectiveIcons.size();
  for (size_t i = 0; i < goals; ++i) {
    addGoal(strip, i, 160 + (float(i) - float(goals - 1) / 2) * 1.5f * game->tileSize.w, style);
  }
  return strip;
}

void HelperAdd::addIconSprites(Node* icon, const ObjectiveLook& look) {
  const auto cover = [icon](std::string_view frame) {
    addCentred(icon, frame);
    icon->scale = 0.9f;
  };
  addComposition(icon, look);
  if (look.word == "etedd" || look.word == "etede" || look.word == "etedc") cover(buriedItemFrame());
  if (const std::string picture = pictureOfWord(look); !picture.empty()) cover(picture);
  if (look.kind == 'l' && look.word != "ftedd" && look.word != "eice") {
    addSprite(icon, "jelly_shadow.png", icon->centre() - Vec2{0, 0.4f}, {.z = -1});
  }
  if (look.special == '%') addOpenEyes(icon, look.frame);
}
