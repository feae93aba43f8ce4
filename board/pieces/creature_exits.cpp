// Freed creatures leave the screen on their own feet.

#include <cmath>

#include "app/kit/anchors.h"
#include "app/kit/characters.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

constexpr float rest = GameScene::pieceScale;
constexpr int FLYING_COPY_TAG = 12308, LEFT_EAR_TAG = 10, RIGHT_EAR_TAG = 20, LEAVING_Z = 100;

// A copy jumps to the nearer side of the screen and climbs out along it; the piece itself is gone at once.
Sprite* climbOut(object* piece, Cell cell, float wait) {
  // After three quarters of a turn the copy's height lies across the screen, so half of it, less
  // 2, brings its edge just past the side. The climb of window.h - from.y starts half a height or
  // more above from.y and so ends beyond the top: with a window of 480, from.y 200 and half 30, a
  // low start reaches 250 to 270 on the wall and ends at 530 to 550.
  const Size window = MultiResolutionData::getWinSize();
  const Vec2 from = piece->placeAt(cell);
  Sprite* copy = onHud(piece->name, hudPoint(cell),
                       {.z = -1, .tag = FLYING_COPY_TAG, .scale = rest, .opacity = 0, .passOpacity = true});
  const float half = copy->size.h / 2;
  const bool left = from.x <= window.w / 2, high = from.y > window.h / 2;
  const Vec2 wall{left ? half - 2 : window.w - half + 2, from.y + half + (high ? 0 : randomBetween(20, 40))};
  const float height = high ? 10 : float(20 + randomBelow(20));
  playOnce(copy, wait,
           seq(appear(), all(jumpTo(wall, height, 0.7f), rotateBy(left ? -270 : 270, 0.7f)), object::changeAnchor2,
               moveBy({0, window.h - from.y}, randomBetween(3, 4))));
  // Starts just after the 0.7 second jump has landed, so the endless squashing belongs to the
  // climb alone.
  copy->run(after(wait + 0.71f,
                  forever(scaleTo(squashed(-0.05f), 0.2f).easeInOut(2), scaleTo(squashed(0.05f), 0.4f).easeInOut(2))));
  piece->run(after(wait, piece->die()));
  return copy;
}

// The flight must last longer than 0.31 seconds, because tearWeb subtracts that much for fading in
// and out.
struct Shreds {
  int opacity;
  float flight, secondsPerNudge;  // a nudge turns a shred by 20 degrees
};

void tearWeb(const object* piece, Cell cell, float wait, Shreds shreds) {
  for (int i = 0; i < 4; ++i) {
    // The first shred goes straight up by at most 50; the others follow the vector to the piece's
    // centre turned by 90, 180 and 270 degrees, so their reach grows with the piece.
    const Vec2 way = i == 0 ? Vec2{0, 50} : turned(piece->centre(), 90.0f * float(i));
    Sprite* shred = onHud("webeffect.png", hudPoint(cell), {.z = 10, .scale = i % 2 == 0 ? 0.6f : 0.8f, .opacity = 0});
    // The three parts of the flash add up to the flight: 0.01 + 0.69 + 0.3 for a flight of 1
    // second.
    playOnce(shred, wait, moveBy(way * randomBetween(0.1f, 1), shreds.flight),
             flash(0.01f, shreds.flight - 0.31f, 0.3f, shreds.opacity));
    shred->run(rotateBy(100, 5 * shreds.secondsPerNudge));
  }
}

void throwOffDisguise(object* piece, Cell cell, float wait) {
  piece->run(after(wait, scaleTo(0, 0.2f), piece->die()));
  playOnce(onHud("snail_horns.png", hudPoint(cell), {.z = LEAVING_Z}), wait, scaleTo(1.1f, 0.2f), fadeOut(0.2f));
  const float side = eitherWay(1);
  // Drawn once before the loop, so the back and the front of the mask get the same path and spin
  // and fall as one object, the front one order higher.
  const Vec2 way{side * randomBetween(20, 100), piece->position.y - MultiResolutionData::getWinSize().h};
  int z = 104;
  for (const char* frame : {"snail_mask_back.png", "snail_mask_front.png"}) {
    Sprite* mask =
        onHud(frame, hudPoint(cell) + Vec2{0, 0.2f * piece->size.h}, {.z = z++, .anchor = {0.5f, 0.2f}, .opacity = 0});
    playOnce(mask, wait, jumpBy(way, 130, 1), rotateBy(side * 720, 1), flash(0.01f, 0.79f, 0.2f));
  }
}

}  // namespace

void snailAwayAnimation(object* piece, Cell cell, When when) {
  // The stars run on the board's actionNode and hold their own copy of the point, since climbOut
  // ends the piece at that same moment.
  runningBoard()->actionNode->run(after(when.wait(), [at = boardPoint(cell)] { throwBlueStars(at); }));
  climbOut(piece, cell, when.wait());
}

void vampireSnailAwayAnimation(object* piece, Cell cell, When when) {
  const float wait = when.wait();
  Sprite* copy = climbOut(piece, cell, wait);
  // This takes 0.3 seconds plus 0.15 of the move's seconds. With 2 seconds it is over at 0.6,
  // before climbOut's squashing begins at 0.71; from about 2.7 seconds on, the two would scale the
  // copy at the same time.
  copy->run(after(wait, scaleThrough({{rest + 0.2f, 0.2f}, {rest - 0.2f, 0.1f}}),
                  scaleTo(rest, 0.15f * when.seconds()).bounceOut()));
  addCentred(copy, "ear_left.png", {.z = -1, .tag = LEFT_EAR_TAG});
  addCentred(copy, "ear_right.png", {.z = -1, .tag = RIGHT_EAR_TAG});
  // Eyes and wings shrink away as the copy sets off, while the two ears have no such action and
  // travel with it.
  for (Sprite* lost :
       {addCentred(copy, "snail_eye_left.png", {.z = 3}), addCentred(copy, "snail_eye_right.png", {.z = 3}),
        addCentred(copy, "wing_left.png", {.z = -1, .tag = object::LEFT_BAT_WING_TAG, .scale = 0.7f, .rotation = -40}),
        addCentred(copy, "wing_right.png",
                   {.z = -1, .tag = object::RIGHT_BAT_WING_TAG, .scale = 0.7f, .rotation = 40})}) {
    lost->run(after(wait, scaleTo(0, 0.1f)));
  }
  tearWeb(piece, cell, wait, {.opacity = 200, .flight = 1, .secondsPerNudge = when.seconds() / 3});
}

// Only fluffy and masked creatures get an exit of their own here, and only for them is the piece
// ended. With other marks just the web is torn, and removing the piece is left to the caller.
void epicSnailAwayAnimation(object* piece, Cell cell, When when) {
  const bool fluffy = piece->typeSpecial == mark::fluffy;
  if (fluffy) addCentred(climbOut(piece, cell, when.wait()), stemOf(piece->name) + "open_eyes.png");
  if (piece->typeSpecial == mark::masked) throwOffDisguise(piece, cell, when.wait());
  tearWeb(piece, cell, when.wait(),
          {.opacity = 180, .flight = 0.8f, .secondsPerNudge = (fluffy ? 3.5f : when.duration) / 3});
}

void setZFlyingCopyCallback() {
  if (Node* copy = runningBoard()->hudLayer->child(FLYING_COPY_TAG)) copy->setZ(499);
}

void ghostAway(float wait, Cell cell) {
  const Vec2 from = hudPoint(cell);
  // Columns up to 4 leave to the left and the others to the right, with a target 30 beyond the
  // edge.
  const float exit =
      cell.col <= 4 ? MultiResolutionData::LeftBottom({}).x - 30 : MultiResolutionData::rightBottom({}).x + 30;
  Sprite* bunny = runningBoard()->hudLayer->add(HelperAdd::addEvilBunny(), LEAVING_Z, -1);
  // The bunny stands on its bottom edge so that it squashes towards its feet; lowering it by half
  // its height keeps it centred on the cell.
  bunny->anchor = {0.5f, 0};
  bunny->position = from - Vec2{0, bunny->size.h / 2};
  bunny->scale = rest;
  bunny->visible = false;
  const float seconds = randomBetween(0.4f, 0.6f);
  playOnce(bunny, wait,
           seq(show(), scaleTo({rest, rest - 0.1f}, 0.1f), scaleBy({rest, rest + 0.1f}, 0.05f),
               jumpTo({exit, from.y}, randomBetween(50, 100), seconds)));
}

// The train drops to the bottom of the screen and runs off to the left.
void awayTrain(const object* piece, float wait, Cell cell) {
  constexpr float speed = 150, rails = 60, end = -50;
  const Vec2 from = hudPoint(cell);
  // Times come from distances at a fixed speed, so longer ways take longer. From y 360 the fall of
  // 300 takes 2 seconds, swelling for one and shrinking for the other; from x 250 the run to -50
  // takes 2 more. The absolute value keeps the time positive for a start below the rails.
  const float fall = std::abs(from.y - rails) / speed;
  playOnce(onHud(piece->name, from, {.z = LEAVING_Z, .visible = false}), wait, show(),
           scaleThrough({{1.3f, fall / 2}, {1, fall / 2}}),
           seq(moveTo({from.x, rails}, fall).easeIn(2), delay(0.1f),
               moveTo({end, rails}, (from.x - end) / speed).easeIn(2)));
}
