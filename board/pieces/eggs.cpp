// Eggs crack and mend shell by shell; where they are shown as boxes, the boxes lose ribbon, lid and sides.

#include <string>

#include "app/kit/anchors.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Shows the stages of an egg and the hatching of the winged creature, forwards and as an undo.
// eggTransformation derives the stage from the egg's count, queues the caller's change together
// with a jolt, and then has a shell or a box part thrown off or brought back. purpleBeeAnimation
// works apart from that count and only adds sprites to the board. The sprites made here start with
// zero opacity and appear when their wait is over.
constexpr float rest = GameScene::pieceScale;

// Swings in, out, slightly in and back to rest within 0.286 seconds. A depth of 0.3 goes through
// rest - 0.3, rest + 0.2 and rest - 0.1; ending at rest keeps repeated jolts from adding up.
Action jolt(float deep) {
  return scaleThrough({{rest - deep, 0.091f}, {rest + deep - 0.1f, 0.091f}, {rest - 0.1f, 0.065f}, {rest, 0.039f}});
}

// The shell that is lost when the count falls to this number.
std::string shell(int count) { return "egg" + std::to_string(count + 2) + ".png"; }

// Boxes

struct BoxSides {
  const char *right, *left;  // the left one is the right one mirrored when it has no picture
  Vec2 rightAnchor, leftAnchor;
  float scale, lift;  // the lift in cells
  float turn;
  // Given for the right side; dropSides mirrors x and the turn for the left.
  Vec2 way;
  float height, seconds;
};

// By the count that the box is left with.
constexpr BoxSides boxSides[] = {
    {.right = "box_part_right.png",
     .left = "box_part_left.png",
     .rightAnchor = {0.5, 0.5},
     .leftAnchor = {0.5, 0.5},
     .scale = rest,
     .lift = 0,
     .turn = 30,
     .way = {15, -100},
     .height = 25,
     .seconds = 0.8f},
    {.right = "box_part_right_1.png",
     .left = "box_part_left_1.png",
     .rightAnchor = {0.58, 0.56},
     .leftAnchor = {0.4, 0.52},
     .scale = rest,
     .lift = 0,
     .turn = 50,
     .way = {15, -80},
     .height = 25,
     .seconds = 0.8f},
    {.right = "box_part_top_right.png",
     .left = nullptr,
     .rightAnchor = {0.5, 1},
     .leftAnchor = {0.5, 1},
     .scale = rest - 0.1f,
     .lift = 0.3f,
     .turn = 50,
     .way = {10, -80},
     .height = 50,
     .seconds = 1},
};

void dropSides(const BoxSides& sides, Cell cell, float wait) {
  const Vec2 middle = boardPoint(cell) + Vec2{0, sides.lift * SharedGameData::getSingleton()->tileSize.h};
  for (const float side : {1.0f, -1.0f}) {
    const bool left = side < 0;
    Sprite* sprite = onBoard(left && sides.left ? sides.left : sides.right, middle,
                             {.z = order::shell,
                              .anchor = left ? sides.leftAnchor : sides.rightAnchor,
                              .scale = sides.scale,
                              .opacity = 0,
                              .flipX = left && !sides.left});
    // Moves the picture out by half its drawn width, so that the two sides start out next to each
    // other: a width of 40 at scale 0.8 shifts it by 16.
    sprite->position.x += side * sprite->size.w / 2 * sides.scale;
    playOnce(sprite, wait, rotateBy(side * sides.turn, sides.seconds),
             jumpBy({side * sides.way.x, sides.way.y}, sides.height, sides.seconds),
             flash(0, sides.seconds / 2, sides.seconds / 2),
             after(sides.seconds / 10, scaleTo(0.6f, sides.seconds * 0.9f)));
  }
}

void throwRibbon(const object* box, Cell cell, float wait) {
  const float side = eitherWay(1);
  Sprite* ribbon = onBoard("robix_ribbon.png", boardPoint(cell), {.z = order::shell, .scale = rest, .opacity = 0});
  // Lifts the ribbon from the middle to the top of the cell. With a tile of 60 and a ribbon of 20
  // it rises by 20, and its unscaled top edge meets the cell's at 30.
  ribbon->position.y += (SharedGameData::getSingleton()->tileSize.h - ribbon->size.h) / 2;
  const Vec2 way{side * randomBetween(50, 70), box->position.y - MultiResolutionData::getWinSize().h};
  playOnce(ribbon, wait, jumpBy(way, 120, 1), rotateBy(side * 180, 1), flash(0.001f, 0.7f, 0.3f));
}

// Reads the count at once, before the wait, so it has to be the count that the box is left with.
// Only the step to 1 scatters shreds as well.
void unpack(const object* box, Cell cell, Cell source, float wait) {
  if (box->value == 3) return throwRibbon(box, cell, wait);
  dropSides(boxSides[box->value], cell, wait);
  if (box->value != 1) return;
  for (const char* shred : {"box_particle_one.png", "box_particle_two.png"}) {
    throwPart(box, shred, wait, box->position, source);
  }
}

// The creature in a purple egg

Sprite* addWingedCreature(Vec2 at) {
  Sprite* body =
      onBoard("egg@.png", at, {.z = order::hatchling, .anchor = {1, 0.5f}, .opacity = 0, .passOpacity = true});
  // The body is anchored at its right edge, so flyAway swings it round that edge; the shift by
  // half a width keeps the picture centred on the given point until then.
  body->position.x += body->size.w / 2;
  addCentred(body, "egg@eyes.png");
  addCentred(body, "egg@mouth.png");
  // One wing picture serves for all four. It is flipped for the right and the lower ones, and the
  // anchor moves to the opposite corner so that each spreads outwards from its root.
  for (const Vec2 root : {Vec2{0.4, 0.5}, Vec2{0.6, 0.5}, Vec2{0.45, 0.33}, Vec2{0.55, 0.33}}) {
    const bool right = root.x > 0.5f, lower = root.y < 0.5f;
    Sprite* wing =
        addSprite(body, "egg@wing.png", body->size.at(root.x, root.y),
                  {.z = -1, .anchor = {right ? 0 : 1, lower ? 1 : 0}, .scale = 0, .flipX = right, .flipY = lower});
    wing->run(scaleTo(lower ? 0.7f : 1, randomBetween(0.1f, 0.4f)));
    // A hundred flaps take 10 seconds, well beyond the 3 seconds of flyAway.
    wing->run(repeat(100, rotateBy(-10, 0.05f), rotateBy(10, 0.05f)));
  }
  return body;
}

Action flyAway(const Node* body) {
  // One draw decides both style and side: from 61 up it makes a full loop and a low climb, and odd
  // numbers from 3 up go right. So 75 turns by 360 and leaves to the right, five body heights up,
  // while 40 turns by 400 to the left and climbs a whole window height.
  const int path = randomBelow(100);
  const bool looping = path >= 61, right = path % 2 == 1 && path >= 2;
  const float side = right ? 1 : -1;
  const Size window = MultiResolutionData::getWinSize();
  const Vec2 climb = looping ? Vec2{side * window.w, 5 * body->size.h} : Vec2{side * window.w, window.h};
  return seq(rotateBy(side * (looping ? 360.0f : 400.0f), 1.3f), moveBy(climb, 1.7f).easeIn(2));
}

void throwCrackedShell(Vec2 at, float wait) {
  for (int number = 1; number <= 3; ++number) {
    Sprite* shard = onBoard("egg@cracked_part/p" + std::to_string(number) + ".png", at,
                            {.z = order::shard, .scale = randomBetween(0.8f, 1), .opacity = 0});
    const int first = randomBelow(50);
    // Adding two draws makes middling distances more frequent than very short or very long ones.
    const float sideways = eitherWay(float(first + randomBelow(50)));
    playOnce(shard, wait, jumpBy({sideways, -80}, 50, 1), rotateBy(eitherWay(720), 1), flash(0.01f, 0.5f, 0.5f));
  }
}

}  // namespace

void eggTransformation(object* egg, Cell cell, Cell source, When when, Action change) {
  egg->passOpacity = true;
  const int count = when.reverse ? egg->value - 1 : egg->value;  // after the crack that is shown
  // Outside this range the function ends before anything is queued, and the caller's change is not
  // run either.
  if (count < 0 || count > 3) return;
  const float wait = when.wait();

  if (when.reverse) {
    // The change waits half a second longer than the returning shell, which needs time to get near
    // the egg. With a value of 3 the count is 2, so egg4.png comes back, the same shell that a
    // crack down to 2 throws off. Boxes get the jolt but no returning parts.
    egg->run(after(wait + 0.5f, change, jolt(0.3f)));
    if (reskinned(Reskin::boxes)) return;
    if (count == 0) return jellyAwayR(egg, wait, when.seconds(), cell, "egg.png");
    return throwPartReverse(egg, shell(count), when, egg->placeAt(cell));
  }
  // The first crack, which leaves 3, jolts deeper than the later ones.
  egg->run(after(wait, change, jolt(count == 3 ? 0.3f : 0.2f)));
  if (reskinned(Reskin::boxes)) return unpack(egg, cell, source, wait);
  if (count == 0) return jellyAway(egg, wait, when.seconds(), cell, "egg.png");
  throwPart(egg, shell(count), wait, egg->position, source);
}

void purpleBeeAnimation(const object* piece, Cell cell, When when) {
  const Vec2 at = piece->placeAt(cell);
  const float wait = when.wait(), windowHeight = MultiResolutionData::getWinSize().h;
  // Takes the node's present position as its home and moves it away at once, so the node must be
  // fully placed before the call. The node then returns within 1 second, turning upright, and
  // fades to an opacity of 50.
  const auto comeBackFrom = [wait](Node* node, Vec2 offset) {
    const Vec2 home = node->position;
    node->position += offset;
    playOnce(node, wait, moveTo(home, 1), rotateTo(0, 1), seq(appear(), delay(0.99f), fadeTo(50, 0.1f)));
  };

  Sprite* body = addWingedCreature(at);
  for (const float side : {1.0f, -1.0f}) {
    Sprite* half = onBoard(side > 0 ? "egg@down_left.png" : "egg@down_right.png", at,
                           {.z = order::shell, .anchor = {0.5f, 0}, .opacity = 0});
    // A half is anchored at the middle of its bottom edge and lowered by half its height: it sits
    // centred on the cell but tilts about its foot.
    half->position.y -= half->size.h / 2;
    if (when.reverse) {
      half->rotation = -50 * side;
      comeBackFrom(half, {-10 * side, -windowHeight});
    } else {
      playOnce(half, wait, rotateBy(50 * side, 1), jumpBy({10 * side, -80}, 50, 1), flash(0, 0.5f, 0.5f));
    }
  }
  // In an undo the creature comes down from one window height above while the halves rise from
  // below, and no shards are thrown.
  if (when.reverse) return comeBackFrom(body, {0, windowHeight});
  throwCrackedShell(at, wait);
  playOnce(body, wait, appear(), flyAway(body));
}
