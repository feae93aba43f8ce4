// Doughnuts, cake and the cannon's sweets fly into the mouth of the panda on the shelf, who chews them. On a level
// without him they fly to their goal's icon.

#include <algorithm>
#include <string>

#include "app/kit/anchors.h"
#include "app/kit/characters.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Sends a loose copy of the food over the HUD to the panda's mouth, or to a goal's icon when
// pandaHead() finds no panda. Doughnuts and cake share one flight, pandaChewingAnimation; the
// cannon rebuilds its barrel, then shoots a ball on a flight of its own. Both start chew() at the
// same time as the flight, so its wait must match the flight's length.
constexpr int FOOD_Z = 101, BALL_Z = 1000, DOUGHNUT_TAG = 1991784;

// The boss has a head with the same tag, but no cheeks.
Node* pandaHead() {
  const Node* figure = runningBoard()->shelfCharacter;
  Node* head = figure ? figure->child(part::pandaHead) : nullptr;
  // Both parts are required, because mouthOf and the callers use the head without another test.
  return head && head->child(part::pandaCheeks) && head->child(part::pandaMouth) ? head : nullptr;
}

Vec2 mouthOf(const Node* head) { return head->child(part::pandaMouth)->worldPosition() - Vec2{0, 3}; }

// He opens his mouth until the food arrives, then chews for a second.
void chew(Node* head, float wait, const char* noise) {
  // Stopping first lets new food interrupt a chew that is still running, without two sets of
  // actions at odds. The hungry mouth is not tested by pandaHead, hence the null check.
  const auto replace = [](Node* node, Action look) {
    if (!node) return;
    node->stop();
    node->run(std::move(look));
  };
  // One of the three shows at a time. With a wait of 1.5 the hungry mouth shows until 1.5, the
  // cheeks until 2.5, and then the usual mouth.
  replace(head->child(part::pandaMouth), seq(hide(), delay(wait + 1), show()));
  replace(head->child(part::pandaHungryMouth), seq(show(), delay(wait), hide()));
  replace(head->child(part::pandaCheeks), seq(hide(), delay(wait), show(), delay(1), hide()));
  // A bite takes 0.2 seconds, so five fill the second in which the cheeks show.
  const Action bite = seq(scaleTo({1.05f, 0.95f}, 0.1f).easeOut(2), scaleTo({0.95f, 1.05f}, 0.1f).easeOut(2));
  replace(head, after(wait, sound(noise), repeat(5, bite), scaleTo(1, 0.1f)));
}

// The food swells on its way and shrinks into its target.
void pandaChewingAnimation(Sprite* food) {
  Goal goal = goalAt(goalIcon("etede"), {aboveScreen(), 0.1f});
  if (Node* head = pandaHead()) {
    goal = {mouthOf(head), 0.1f};
    chew(head, 1.5f, "bunnyChew");
  }
  // The centre is worked out with the old anchor, so this must come before the anchor moves to the
  // middle, or the food would jump.
  food->position = food->toWorld(food->centre());
  food->anchor = {0.5f, 0.5f};
  // A target scale of 0.1 swells to 1 on the way; from 0.15 on the limit of 1.5 holds.
  const float swollen = std::min(10 * goal.scale, 1.5f);
  playOnce(food, 0, moveTo(goal.at, 1).easeInOut(2),
           seq(scaleTo(swollen, 0.5f).easeInOut(2), scaleTo(goal.scale, 0.5f).easeInOut(2)));
}

void serve(const object* cake, std::string_view frame, bool flipX = false, bool flipY = false) {
  // The HUD is not scaled, so the copy takes the board's scale to match the piece it replaces.
  pandaChewingAnimation(onHud(frame, cake->worldPosition(),
                              {.z = FOOD_Z, .scale = runningBoard()->scale, .flipX = flipX, .flipY = flipY}));
}

// The cannon

const char* ballColour() {
  struct Share {
    int below;  // of 99
    const char* colour;
  };
  // Each limit is the end of a range that starts at the one before: 0 to 14 is pink, 15 to 30 red.
  // Blue has two ranges, 16 and 4 draws. The limits must rise, and the last must stay above the
  // highest draw, since the result of the search is used untested.
  constexpr Share shares[] = {{15, "Pink"},   {31, "Red"},    {47, "Green"}, {63, "Blue"},
                              {79, "Orange"}, {95, "Yellow"}, {99, "Blue"}};
  const int draw = randomBelow(99);
  return std::ranges::find_if(shares, [draw](const Share& share) { return draw < share.below; })->colour;
}

float flightSeconds(float climb) {
  // A climb of a quarter of the screen takes 0.45 seconds, half of it 0.6 and anything from 0.6 up
  // 0.7. A target below the cannon counts as a short climb.
  const float share = climb / MultiResolutionData::getWinSize().h;
  if (share < 0.3f) return 0.45f;
  return share < 0.6f ? 0.6f : 0.7f;
}

// Returns the barrel.
Sprite* rebuildWithSmoke(object* cannon) {
  constexpr Vec2 pivot{0.5f, 0.3f};
  // Clears what the shot before left, so barrels and smoke do not pile up.
  cannon->removeAll();
  Sprite* barrel = addSprite(cannon, "canonBody.png", cannon->size.at(pivot.x, pivot.y), {.z = 2, .anchor = pivot});
  Sprite* muzzle = addSprite(cannon, "canonHole.png", barrel->position, {.anchor = pivot});
  playOnce(addSprite(muzzle, "smoke_ring.png", muzzle->size.at(0.5f, 0.9f), {.scale = 0}), 0.1f, moveBy({0, 20}, 1),
           scaleTo(0.35f, 0.2f).easeInOut(2), fadeLate(0.7f, 0.3f));
  return barrel;
}

}  // namespace

void candyAwayAnimation(const object* piece) {
  const Node* doughnut = piece->child(object::LARGE_PICTURE_TAG);
  if (!doughnut) return;
  const Scale board = runningBoard()->scale;
  // The scales of picture, piece and board multiply: 0.5, 0.9 and 1.2 give 0.54. With the same
  // anchor and rotation the copy covers the picture it stands for.
  const Scale scale{doughnut->scale.x * piece->scale.x * board.x, doughnut->scale.y * piece->scale.y * board.y};
  pandaChewingAnimation(onHud(
      "koufetta.png", doughnut->worldPosition(),
      {.z = FOOD_Z, .tag = DOUGHNUT_TAG, .anchor = doughnut->anchor, .scale = scale, .rotation = doughnut->rotation}));
}

void cakePieceAwayAnimation(object* piece, float wait) {
  piece->run(after(wait, [piece] { serve(piece, piece->name); }));
}

void strawberryAwayAnimation(object* piece, float wait, Action change) {
  piece->run(after(wait, std::move(change), [piece] {
    // Read after `change` has run, so the flips fit the quarter the piece is by then.
    const TypeSpecial quarter = piece->typeSpecial;
    serve(piece, "cakeStrawberry.png", quarter == mark::cake5 || quarter == mark::cake7,
          quarter == mark::cake7 || quarter == mark::cake8);
  }));
}

void cannonShootAnimation(object* cannon) {
  const Sprite* barrel = rebuildWithSmoke(cannon);
  // Needs the new barrel's height; the ball starts a fifth of it below the cell's point, at the
  // board's scale.
  const Vec2 from = hudPoint({cannon->col, cannon->row}) - Vec2{0, 0.2f * barrel->size.h * runningBoard()->scale.x};
  Node* head = pandaHead();
  const Vec2 target = head ? mouthOf(head) : goalAt(goalIcon("ebee"), {}).at;
  const float seconds = head ? flightSeconds(target.y - from.y) : 0.7f;
  // The ball leaves at 0.1, arrives `seconds` later and takes 0.2 to shrink away. A flight of 0.6
  // ends at 0.9, and the chewing starts at 0.91.
  if (head) chew(head, seconds + 0.31f, "pinkChew");

  // The turn takes the 0.1 seconds that the recoil and the ball wait for.
  cannon->run(rotateTo(facingDown(target, from), 0.1f));
  cannon->run(after(0.1f, scaleThrough({{squashed(0.15f), 0.1f}, {squashed(-0.05f), 0.1f}, {squashed(0), 0.1f}})));
  Sprite* ball = onHud(std::string("canonBall") + ballColour() + ".png", from, {.z = BALL_Z, .scale = 0});
  playOnce(
      ball, 0, sound("cCanonShoot"), after(0.1f, moveTo(target, seconds)),
      after(0.1f, scaleTo(0.7f, 0.1f * seconds).easeInOut(2), delay(0.9f * seconds), scaleTo(0, 0.2f).easeInOut(2)));
}

void isEatingOff() { SharedGameData::getSingleton()->isEating = false; }
