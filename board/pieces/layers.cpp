// What lies on a piece: the decorations of its kind, and the layers that the player takes off one by one.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// The closed eyes lie over the open ones (z 6 over 5) at opacity 0, so a blink only has to fade
// them in and out; the open pair stays as it is. For "objecta.png" the pictures are
// "objectaclosed_eyes.png" and "objectaopen_eyes.png".
void addEyes(Sprite* body, const std::string& frame) {
  body->passColour = true;
  addCentred(body, stemOf(frame) + "closed_eyes.png",
             {.z = 6, .tag = object::CLOSED_EYES_TAG, .opacity = 0, .passOpacity = true});
  addCentred(body, stemOf(frame) + "open_eyes.png", {.z = 5, .tag = object::OPEN_EYES_TAG, .passOpacity = true});
}

void addCountdown(Sprite* bomb, int moves) {
  bomb->passOpacity = true;
  object::fitCountdown(HelperAdd::addText(bomb, bomb->centre() + Vec2{-0.5f, -4}, std::to_string(moves),
                                          {.size = 12,
                                           .outlineColour = colour::white,
                                           .colour = colour::black,
                                           .z = 1,
                                           .tag = object::COUNTDOWN_LABEL_TAG}));
}

void addBox(Sprite* egg, const char* front) {
  addCentred(egg, "robix_box_back.png", {.z = -1});
  addSprite(egg, "robix.png", egg->size.at(0.5f, 0.47f), {.tag = object::ROBIX_TAG, .passOpacity = true});
  addCentred(egg, front, {.z = 1});
}

// A box shows only the state that it is in; an egg's shells lie on one another.
void addEggLayers(Sprite* egg, int count) {
  // Without layers the egg keeps what addObjectChilds gave it.
  if (count < 1) return;
  egg->scale = GameScene::pieceScale;
  // tags has four entries, and a greater count would read past its end.
  count = std::min(count, 4);
  if (!reskinned(Reskin::boxes)) {
    constexpr int tags[] = {1, 2, 4, 2};
    // Layer i takes picture i + 2, since addObjectChilds has already laid egg.png and egg1.png: a
    // count of 3 adds egg2, egg3 and egg4.
    for (int i = 0; i < count; ++i) addCentred(egg, "egg" + std::to_string(i + 2) + ".png", {.tag = tags[i]});
    return;
  }
  // The box that addObjectChilds built has to go first, or the new state would be drawn over the
  // old one.
  egg->removeAll();
  // The number in a picture's name falls as the count rises: 1 gives the box "two", 2 the box
  // "one", 3 "robix_two" and 4 "robix_one". The last two are whole pictures and need no box.
  if (count <= 2)
    addBox(egg, count == 1 ? "robix_box_two.png" : "robix_box_one.png");
  else
    addCentred(egg, count == 3 ? "robix_two.png" : "robix_one.png");
}

// Kinds with any number of layers.
struct Stack {
  Type type;
  // A format pattern: addStacked fills %d with the layer, so "ice%d.png" becomes "ice2.png" for
  // layer 2.
  const char* frame;  // with the layer's number, unless all look alike
  // Logged when the picture of a layer cannot be found.
  const char* missing;
  bool topOnly = false;  // a layer is a whole picture of the piece, and hides those under it
};
constexpr Stack stacks[] = {
    {kind::movingWall, "objectgPart.png", "WALL PART NOT FOUND"},
    {kind::wall, "object!Part.png", "WALL PART NOT FOUND"},
    {kind::goldenWall, "object!layer%d.png", "GOLDEN PART NOT FOUND"},
    {kind::goldenMovingWall, "objectglayer%d.png", "GOLDEN PART NOT FOUND"},
    {kind::smoke, "objectslayer%d.png", "SMOKE PART NOT FOUND", true},
    {kind::ice, "ice%d.png", "ICE PART NOT FOUND", true},
    {kind::creature, "ice%d.png", "ICE PART NOT FOUND"},
};
constexpr int mostLayers = 63;  // that the engine can count

// The result points into the constant table, so it stays valid; null means that the kind does not
// stack.
const Stack* stackOf(Type type) {
  for (const Stack& stack : stacks)
    if (stack.type == type) return &stack;
  return nullptr;
}

// Layers count from 1, and the number is also the tag by which a layer can be found again. A
// missing picture is logged and gives null, which callers have to check.
Sprite* addStacked(Sprite* target, const Stack& stack, int layer, int z) {
  const Picture picture = Picture::named(formatted(stack.frame, layer));
  if (!picture) {
    print("%s", stack.missing);
    return nullptr;
  }
  // The plates of a wall fill its quarters, from the lower right.
  const bool right = layer % 2, upper = layer > 2;
  // Layers 1 to 4 go lower right, lower left, upper right, upper left; for a moving wall that is
  // (22, 13), (11, 13), (22, 23), (11, 23). From 5 on they alternate between the two upper places.
  Vec2 at = target->centre();
  if (stack.type == kind::movingWall) at = {right ? 22.f : 11.f, upper ? 23.f : 13.f};
  if (stack.type == kind::wall) at = {right ? 23.f : 10.f, upper ? 25.f : 12.f};
  // Golden plates share one centre, so each is turned by a further 80 degrees to keep them apart:
  // 80, 160, 240.
  const float turn = stack.type == kind::goldenWall ? 80.f * float(layer) : 0;
  return addSprite(target, picture, at, {.z = z, .tag = layer, .rotation = turn});
}

// Kinds with one layer at most: what they say to any other number.
const char* onlyOneLayer(Type type) {
  switch (type) {
    case kind::cage:
      return "ENSLAVED ONLY 2 LAYERS";
    case kind::bunny:
      return "GHOST ONLY 2 LAYERS";
    case kind::wrap:
      return "JELLIES ONLY 2 LAYERS";
    case kind::cake:
      return "CAKE PART ONLY 2 LAYERS";
  }
  // Null also tells callers that the kind is not of this sort, so the message doubles as a test.
  return nullptr;
}

// Call it only for kinds that onlyOneLayer knows: whatever is not a cage, wrap or cake gets the
// bunny's mask. Only a wrap uses the frame.
Sprite* addOnlyLayer(Sprite* target, const std::string& frame, Type type, TypeSpecial special) {
  if (type == kind::cage) return addCentred(target, "enslaved_layer1.png", {.z = 1, .tag = 1});
  if (type == kind::wrap) return addCentred(target, stemOf(frame) + "layer1.png", {.z = 1, .tag = 1});
  if (type == kind::cake) {
    // One picture serves four slices by mirroring: cake5Hit is flipped sideways, cake8Hit upside
    // down, cake7Hit both ways, and cake6Hit not at all.
    return addCentred(target, "cakeStrawberry.png",
                      {.z = 1,
                       .tag = 1,
                       .flipX = special == mark::cake5Hit || special == mark::cake7Hit,
                       .flipY = special == mark::cake7Hit || special == mark::cake8Hit});
  }
  // The mask is returned as the handle of the whole layer; the second picture is its child and
  // fades with it.
  Sprite* mask = addCentred(target, "evilBunny/mask.png", {.z = 10, .tag = object::MASK_TAG, .passOpacity = true});
  addCentred(mask, "evilBunny/kolani.png", {.z = 1});
  return mask;
}

}  // namespace

void object::fitCountdown(Node* label) { fitInside(label, {20, 25}, {10, 10}); }

// The special mark is handled before the kind, so a piece can get parts for both. A countdown
// reads the piece's value, which must be set by then.
void object::addObjectChilds(Sprite* target, const std::string& frame, Type as, TypeSpecial special) {
  if (special == mark::fluffy) addEyes(target, frame);
  if (special == mark::snailEmitter) addCentred(target, "emitters/emitter_in_active.png", {.z = -1, .tag = LIGHT_TAG});
  if (special == mark::countdown) addCountdown(target, value);

  switch (as) {
    case kind::conveyor:
      if (frame != "blocker.png" && frame != "empty.png") addCentred(target, formatted("conv/p%d.png", randomBelow(3)));
      break;
    case kind::cage:
      for (const char* bars : {"enslaved_1.png", "enslaved_2.png"})
        addCentred(target, bars, {.z = 1, .tag = DECORATION_TAG});
      break;
    case kind::creature:
      addCentred(target, "ice.png", {.tag = DECORATION_TAG});
      break;
    case kind::whirl:
      if (reskinned(Reskin::turntables)) break;
      addCentred(target, "whirlL_timer.png",
                 {.z = 1, .tag = WHIRL_DIAL_TAG, .scale = 1.1f, .flipX = special == mark::leftWhirl});
      addCentred(target, "whirl_shadow.png", {.z = -1, .tag = WHIRL_SHADOW_TAG});
      break;
    case kind::mystery:
      // Both the lid and the piece get passColour, so a tint put on the piece reaches the lid as
      // well.
      target->passColour = addCentred(target, "objecto_pano.png", {.tag = LID_TAG})->passColour = true;
      break;
    case kind::bunny:
      target->add(HelperAdd::addEvilBunny())->position = target->centre();
      break;
    case kind::litPumpkin: {
      // Scales a ray to half a tile's height: with a tile of 40 and a picture of 100 it would be
      // 0.2.
      const float reach = 0.5f * SharedGameData::getSingleton()->tileSize.h / frameSize("single-ray.png").h;
      HelperAdd::addNewRaysAnimation(target, {.z = -1, .rayScale = reach, .seconds = 0.6f});
      break;
    }
    case kind::mosh: {
      Sprite* golfie = target->add(HelperAdd::addGolfie());
      // Lowered by half its own height, which centres a figure that is placed by its lower edge.
      golfie->position = target->centre() - Vec2{0, golfie->size.h / 2};
      break;
    }
    case kind::egg:
      if (reskinned(Reskin::boxes)) return addBox(target, "robix_box_three.png");
      addCentred(target, "egg.png");
      addCentred(target, "egg1.png", {.tag = DECORATION_TAG});
  }
}

// Gives a piece all its layers at once. Eggs, kinds with one layer and stacks are tried in that
// order, and a kind that is none of these stays as it was.
void object::addObjectLayerParts(Sprite* target, const std::string& frame, Type as, TypeSpecial special, int count) {
  if (as == kind::egg) return addEggLayers(target, count);

  if (const char* complaint = onlyOneLayer(as)) {
    if (count != 1) {
      print("%s", complaint);
      return;
    }
    addOnlyLayer(target, frame, as, special);
    // The wrap's own picture is hidden, and the layer is seen in its place.
    if (as == kind::wrap && reskinned(Reskin::sweets)) target->opacity = 0;
    return;
  }

  const Stack* stack = stackOf(as);
  if (!stack) return;
  count = std::min(count, as == kind::creature ? 2 : mostLayers);
  for (int layer = 1; layer <= count; ++layer) {
    // A creature's layers rise with their number, whole pictures go behind the piece, and wall
    // plates go well above it.
    Sprite* part = addStacked(target, *stack, layer, as == kind::creature ? layer : stack->topOnly ? -1 : 10);
    if (!part || !stack->topOnly) continue;
    // The piece is hidden only once a layer has been found to replace it. Lower layers stay as
    // transparent children: with a count of 3, layers 1 and 2 are at opacity 0 and layer 3 shows.
    target->opacity = 0;
    if (layer < count) part->opacity = 0;
  }
}

// Adds a single layer to a piece already in play. It is returned at opacity 0, so the caller has
// to fade it in, and must expect null when nothing was added.
Sprite* object::addObjectLayerPartLive(Sprite* target, const std::string&, Type as, TypeSpecial special, int layer) {
  if (layer == 0 || as == kind::cake) return nullptr;

  Sprite* part = nullptr;
  if (const Stack* stack = stackOf(as)) {
    part = addStacked(target, *stack, layer, 10);
  } else if (const char* complaint = onlyOneLayer(as)) {
    if (layer == 1)
      part = addOnlyLayer(target, reskinned(Reskin::sweets) ? "objectlReskin.png" : "objectl.png", as, special);
    else
      print("%s", complaint);
  }
  // Eggs end here too, being neither a stack nor a kind with one layer.
  if (!part) return nullptr;
  // Lifts the layer from z 1, which it would share with the cage's bars.
  if (as == kind::cage) part->setZ(10);
  part->opacity = 0;
  return part;
}
