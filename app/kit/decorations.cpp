/*
 * Fills a node with background tiles, and sets off rays and confetti that run by themselves once
 * added. The patterns work outwards from the parent's centre, so the parent must have its size
 * before they are called; the sprites are not moved if it changes later. Tile counts come from the
 * size of the picture, and a picture without a size draws nothing. Rays and confetti draw their
 * random times and distances when they are made, so that no two look alike.
 */
#include "app/kit/decorations.h"

#include <cmath>

#include "app/kit/actions.h"
#include "app/kit/sprites.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr auto randomFloat = SharedGameData::RandomFloat;

// Patterns grow from the parent's centre into these four directions.
constexpr Vec2 quadrants[] = {{1, 1}, {-1, 1}, {1, -1}, {-1, -1}};

// A tile whose inner corner lies this far from the centre.
Sprite* addTile(Node* parent, std::string_view frame, Vec2 quadrant, Vec2 away, float opacity) {
  // The anchor is the corner nearest the centre, so the tile grows away from it. In quadrant {-1,
  // 1} the anchor is {1, 0}: the tile's lower right corner lies `away.x` to the left and `away.y`
  // up.
  return addSprite(parent, frame, parent->centre() + Vec2{quadrant.x * away.x, quadrant.y * away.y},
                   {.anchor = {quadrant.x < 0, quadrant.y < 0}, .opacity = int(opacity)});
}

// Only the width tells whether an area was given. A parent of 300 x 400 gives 300 x 360; an area
// of 200 x 100 gives 200 x 95.
Size usableArea(const Node* parent, Size area) {
  return area.w > 0 ? Size{area.w, 0.95f * area.h} : Size{parent->size.w, 0.9f * parent->size.h};
}

// The fading and the stretching are separate loops of different length, so the ray does not repeat
// one plain pulse. Both go to absolute values and cannot drift.
void addPulsingRay(Node* container, float rotation, Scale scale, float seconds) {
  Sprite* ray = addSprite(container, "single-ray.png", {}, {.anchor = {0.5f, 0}, .scale = scale, .rotation = rotation});
  ray->run(
      forever(delay(randomFloat(0.1f, seconds)), fadeTo(80, seconds).easeInOut(2), fadeTo(255, seconds).easeInOut(2)));
  ray->run(forever(scaleTo({scale.x - 0.01f, scale.y + 0.03f}, 0.9f * seconds).easeIn(2),
                   scaleTo({scale.x + 0.03f, scale.y - 0.03f}, 0.6f * seconds).easeOut(2),
                   delay(randomFloat(0.1f, 0.2f))));
}

void throwConfetti(Node* parent, Vec2 from, Vec2 flight, int index) {
  const bool even = index % 2 == 0;
  // Even pieces are all picture 1; odd ones take 2, 3 or 4, as index 1 gives 3, index 3 gives 2
  // and index 5 gives 4.
  const std::string frame = "winPart" + std::to_string(even ? 1 : 2 + index % 3) + ".png";
  Sprite* piece = addSprite(parent, frame, from);
  piece->rotation = randomFloat(0, 180);
  piece->scale = randomFloat(0.1f, 0.4f);
  const float seconds = 2.2f * randomFloat(0.7f, 1);
  const int spin = SharedGameData::RandomInt(90, 360);
  // The fade waits for three quarters of the flight and takes the last one, so it ends with the
  // move, and the piece is removed when nothing of it is seen.
  piece->run(seq(all(moveBy(flight + Vec2{0, -30}, seconds), rotateBy(float(even ? -spin : spin), seconds),
                     after(0.75f * seconds, fadeTo(0, 0.25f * seconds))),
                 removeSelf()));
}

// The first piece flies straight up and far; the others follow counter-clockwise, each as far as chance wills.
void throwRing(Node* parent, Vec2 from, int pieces, float reach) {
  float distance = randomFloat(reach - 15, reach);
  for (int i = 0; i < pieces; ++i) {
    const float angle = 360 * radians * float(i) / float(pieces);
    // Angle 0 gives {0, 1}, straight up. Piece 10 of 40 is at 90 degrees and gives {-1, 0}, to the
    // left.
    throwConfetti(parent, from, Vec2{-std::sin(angle), std::cos(angle)} * distance, i);
    distance = std::trunc(randomFloat(5, reach));
  }
}

}  // namespace

void HelperAdd::addPattern(Node* parent, std::string_view frame, float opacity, Size area) {
  const Size tile = frameSize(frame), usable = usableArea(parent, area);
  // The sizes are divided by below.
  if (tile.w <= 0 || tile.h <= 0) return;
  // A fraction counts as one more row: 3.5 makes 4 rows each way. At a usable height of exactly
  // 280 one tile is taken off first, so with tiles of 40 it is (7 - 1) / 2 = 3 rows, not 4.
  const float halfRows = std::abs((usable.h / tile.h - (usable.h == 280 ? 1 : 0)) / 2);
  // One column less on each side leaves a margin: a width of 300 with tiles of 30 gives 5 - 1 = 4
  // columns each way.
  const float halfColumns = std::abs(usable.w / tile.w / 2) - 1;
  for (int row = 0; float(row) < halfRows; ++row) {
    // True only for a row that the fraction added: with 3.5 it is row 3, the outermost, while with
    // 3 the rows end at 2 and none fades.
    const bool fades = frame == "patstar.png" && row == int(halfRows);
    for (int column = 0; float(column) < halfColumns; ++column) {
      for (const Vec2 quadrant : quadrants) {
        const char* faded = quadrant.y > 0 ? "down_faded_star.png" : "up_faded_star.png";
        addTile(parent, fades ? faded : frame, quadrant, tile.at(float(column), float(row)), opacity);
      }
    }
  }
}

void HelperAdd::addStripePattern(Node* parent, std::string_view frame, float opacity) {
  const Size stripe = frameSize(frame);
  if (stripe.w <= 0 || stripe.h <= 0) return;
  const Placing look{.scale = {0.85f, (parent->size.h - 15) / stripe.h}, .opacity = int(opacity)};
  // A parent 300 wide and stripes of 20 give 5 steps of 34, that is 9 stripes, the outermost 136
  // from the centre.
  for (int i = 0; i < int(std::abs(parent->size.w / (3 * stripe.w))); ++i) {
    const Vec2 away{1.7f * stripe.w * float(i), 0};
    addSprite(parent, frame, parent->centre() + away, look);
    // At step 0 both would lie on the centre, and the doubled stripe would look denser than the
    // rest.
    if (i > 0) addSprite(parent, frame, parent->centre() - away, look);
  }
}

void HelperAdd::addCirclePattern(Node* parent, std::string_view frame, float opacity, Size area) {
  const Size picture = frameSize(frame), usable = usableArea(parent, area);
  if (picture.w <= 0 || picture.h <= 0) return;
  const float across = parent->size.h / 20;
  const Size cell{across, picture.h * across / picture.w};
  const int rows = int(std::abs(usable.h / (cell.h + 4) / 2));
  const int columns = int(std::abs(usable.w / (cell.w + 5) / 2));
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      // Starting at 2.5, half the gap of 5, leaves the same gap across the centre as between other
      // tiles.
      const Vec2 away{(cell.w + 5) * float(column) + 2.5f, (cell.h + 5) * float(row) + 2.5f};
      for (const Vec2 quadrant : quadrants) {
        // Neighbouring quadrants must be opposite, or equal tiles would meet at the axes. At row
        // 0, column 0 the tiles of {1, 1} and {-1, -1} are hidden and the other two are shown.
        const bool hidden = ((row + column) % 2 == 0) == (quadrant.x == quadrant.y);  // a checkerboard
        stretchTo(addTile(parent, frame, quadrant, away, hidden ? 0 : opacity), {across, across});
      }
    }
  }
}

Node* HelperAdd::addRays(Node* parent, Vec2 at, float scale, int z) {
  auto* container = parent->add(make<Node>(), z);
  container->position = at;
  addSprite(container, "rays.png", {}, {.scale = scale, .opacity = 130})->run(spinning(4));
  addSprite(container, "rays.png", {}, {.scale = scale, .opacity = 120})->run(spinning(8, -360));
  return container;
}

Node* HelperAdd::addNewRaysAnimation(Node* parent, const Rays& rays) {
  auto* container = parent->add(make<Node>(), rays.z);
  container->position = parent->centre() + rays.offset;
  container->anchor = {0.5f, 0.5f};
  container->scale = 0;
  container->passOpacity = true;
  // Ten steps of 36 degrees close the circle; another number of rays needs another angle.
  for (int i = 0; i < 10; ++i) addPulsingRay(container, 36 * float(i), rays.rayScale, rays.seconds);
  container->run(scaleTo(1, rays.seconds).easeOut(2));
  return container;
}

// The marker is never seen: it keeps the time and the place of the burst.
void HelperAdd::addFireworkAnim(Node* parent, Vec2 at) {
  Sprite* marker = addSprite(parent, "explodebubble.png", at, {.z = 2, .scale = 0});
  const auto burst = [marker] {
    marker->opacity = 0;
    // Parent and position are read when the burst comes, so a marker moved in the meantime takes
    // the fireworks along.
    throwRing(marker->parent(), marker->position, 30, 50);
    throwRing(marker->parent(), marker->position, 40, 45);
  };
  marker->run(after(randomFloat(0, 1), burst, scaleTo(1.5f, 0.11f), fadeTo(0, 0.91f)));
}
