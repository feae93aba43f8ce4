/*
 * Makes the sprites, actions, directions and random amounts that effects are put together from.
 * The sprite helpers add to the running board or its HUD layer at once, so a board must be running
 * when they are called, while the actions do nothing until a node runs them. Sparks joins the two:
 * the group puts itself on the board, collects its sparks, and a single action then moves them
 * all.
 */
#include "board/pieces/looks.h"

#include <cmath>
#include <cstdlib>

#include "app/kit/anchors.h"
#include "app/kit/audio_manager.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

Sprite* onBoard(std::string_view frame, Vec2 at, const Placing& placing) {
  return addSprite(runningBoard(), frame, at, placing);
}

Sprite* onHud(std::string_view frame, Vec2 at, const Placing& placing) {
  return addSprite(runningBoard()->hudLayer, frame, at, placing);
}

void addTargetMarker(Node* parent, Vec2 at, int ringTag, int glowTag, Rgb tint) {
  Sprite* ring = addSprite(parent, "target.png", at, {.tag = ringTag, .opacity = 0, .colour = tint});
  // Run apart from the spin, so that the ring turns while it fades in.
  ring->run(fadeIn(0.2f));
  ring->run(spinning(3));
  addSprite(parent, "target_glow.png", at, {.z = 1, .tag = glowTag, .opacity = 0, .colour = tint})
      ->run(glowing(255, 0, 0.6f));
}

Sparks::Sparks(Vec2 at, int z, int startOpacity) {
  position = at;
  opacity = uint8_t(startOpacity);
  passOpacity = true;
  runningBoard()->add(this, z);
}

// The starting turn and scale are stored because fly works out each step from them.
void Sparks::addSpark(std::string_view frame, const Placing& placing, Vec2 way, float turn) {
  sparks.push_back({addSprite(this, frame, {}, placing), way, turn, placing.rotation, placing.scale});
}

// Each step is computed from the start and not from the step before, so no error adds up. With an
// endScale of 0.5, halfway gives a factor of 0.75. The action holds a pointer to this group, which
// must outlive it.
Action Sparks::fly(float seconds, float endScale) {
  return tween(0, 1, seconds, [this, endScale](float t) {
    const float grown = std::lerp(1.0f, endScale, t);
    for (const Spark& spark : sparks) {
      spark.sprite->position = spark.way * t;
      spark.sprite->rotation = spark.rotation + spark.turn * t;
      spark.sprite->scale = {spark.scale.x * grown, spark.scale.y * grown};
    }
  });
}

Action appear(int opacity) { return fadeTo(opacity, 0); }

Action flash(float in, float hold, float out, int peak) { return seq(fadeTo(peak, in), delay(hold), fadeOut(out)); }

Action fadeLate(float hold, float out) { return seq(delay(hold), fadeOut(out)); }

// The three turns add up to 0, as in 10, -20, 10, so the node ends at the angle it had.
Action wiggle(float degrees, float quarter) {
  return seq(rotateBy(degrees, quarter), rotateBy(-2 * degrees, 2 * quarter), rotateBy(degrees, quarter));
}

Action sound(std::string name) {
  return [name = std::move(name)] { playSound(name); };
}

Action scaleThrough(std::initializer_list<ScaleStep> steps) {
  std::vector<Action> actions;
  for (const ScaleStep& step : steps) actions.push_back(scaleTo(step.to, step.seconds));
  return seq(std::move(actions));
}

Scale squashed(float by) { return {GameScene::pieceScale + by, GameScene::pieceScale - by}; }

Vec2 topOfScreen(Vec2 offset) { return MultiResolutionData::CenterTop({}, offset); }

Vec2 aboveScreen() { return topOfScreen({0, 50}); }

Node* goalIcon(std::string_view code) {
  const Node* icons = runningBoard()->objectivesBoard;
  return icons ? icons->child(code) : nullptr;
}

Goal goalAt(const Node* icon, Goal without) { return icon ? Goal{icon->worldPosition(), icon->scale.x} : without; }

Vec2 turned(Vec2 way, float degrees) {
  const float cos = std::cos(degrees * radians), sin = std::sin(degrees * radians);
  return {way.x * cos - way.y * sin, way.x * sin + way.y * cos};
}

// A goal straight below gives 0, and one straight to the right gives -90.
float facingDown(Vec2 from, Vec2 to) { return std::atan2(to.x - from.x, to.y - from.y) / radians - 180; }

// Gives 0 to limit - 1; the limit must be above 0, as it divides.
int randomBelow(int limit) { return int(lrand48() % limit); }

float randomBetween(float low, float high) { return SharedGameData::RandomFloat(low, high); }

bool coinToss() { return randomBelow(2) == 1; }

Vec2 sprayed(float degrees) {
  const Size window = MultiResolutionData::getWinSize();
  return turned({window.w / 2, window.h / 2}, degrees) * randomBetween(0.01f, 0.1f);
}

Vec2 sprayedUp(float reach) { return {0, reach * randomBetween(0.01f, 0.1f)}; }

// A name without ".png" comes back whole, since substr then runs to the end.
std::string stemOf(std::string_view frame) { return std::string(frame.substr(0, frame.rfind(".png"))); }
