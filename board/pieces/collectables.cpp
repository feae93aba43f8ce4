// Copies of collected pieces fly over the HUD: to the icon of their goal, or into the boss.

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "app/kit/anchors.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "economy/parallel_events.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int COPY_Z = 21, KICKED_Z = 44, LARGE_COPY_Z = 101, ROCKET_Z = 100000;

Vec2 bossPoint() { return topOfScreen({-3, -45}); }

// The HUD is not scaled with the board.
float scaleOnHud(const Node* piece) { return runningBoard()->scale.x * piece->scale.x; }

Sprite* hiddenCopy(const object* piece, Picture picture, Cell cell) {
  // The copy takes its picture, place and scale now, so the flight does not look at the piece
  // again. It stays hidden until the caller's show(), and passOpacity lets whatever is hung on it
  // fade with it.
  return addSprite(runningBoard()->hudLayer, std::move(picture), hudPoint(cell),
                   {.z = COPY_Z, .scale = scaleOnHud(piece), .visible = false, .passOpacity = true});
}

// A gift with a mark goes to the goal of all gifts with such a mark, and else to that of its colour.
Node* iconFor(const object* piece, const std::string& code) {
  const auto has = [&code](const char* marks) { return code.find_first_of(marks) != code.npos; };
  // A goal for exactly this code comes before the shared ones: a code with "+" tries its own icon
  // first, then "e+", then the colour's.
  if (Node* own = goalIcon("e" + code)) return own;
  Node* icon = nullptr;
  if (has("+")) {
    icon = goalIcon("e+");
  } else if (has("-|")) {
    // Stripes in either direction count towards one goal.
    icon = goalIcon("e/");
  } else if (has("@&%")) {
    // With several of these marks "@" wins over "&", and "&" over "%".
    icon = goalIcon(has("@") ? "e@" : has("&") ? "e&" : "e%");
  }
  return !icon && kind::isColour(piece->type) ? goalIcon(std::string{'e', char(piece->type)}) : icon;
}

}  // namespace

void flyToGoal(const object* piece, const std::string& code, float wait, Cell cell) {
  const Goal goal = goalAt(iconFor(piece, code));
  const float stray = eitherWay(float(randomBelow(40)));
  // Copies from columns 0 to 3 swing out to the right and the others to the left, with a stray of
  // less than 40 so that they do not share one path. For column 2 and a stray of 10 the bend is at
  // {110, -140} from the top.
  const Vec2 bend = topOfScreen({stray + (cell.col < 4 ? 100.0f : -100.0f), stray - 150});
  playOnce(hiddenCopy(piece, piece->picture(), cell), wait, show(), curveTo({goal.at, bend, bend}, 1),
           after(0.5f, scaleTo(goal.scale, 0.5f), fadeOut(0.2f)));
}

void flyIntoBoss(object* piece, float wait, Cell cell) {
  Sprite* copy = hiddenCopy(piece, piece->picture(), cell);
  piece->addObjectChilds(copy, piece->name, piece->type, piece->typeSpecial);
  const float seconds = randomBetween(0.8f, 1.3f);
  // The boss is told at the start when the blow will land, so the same seconds must serve here and
  // in the flight below.
  runningBoard()->hitBoss(wait + seconds);
  playOnce(copy, wait, show(), moveTo(bossPoint(), seconds).easeIn(2),
           after(seconds / 2, scaleTo(0.4f, seconds / 2), fadeOut(0.1f)));
}

// The kick keeps its own time, whatever the engine's line says.
void flyKicked(object* piece, Cell cell, Cell target, bool intoBoss) {
  constexpr float windUp = 0.4875f;
  // The copy is visible from the start and stands on the piece's own cell during the wind-up.
  Sprite* copy = onHud(piece->name, hudPoint({piece->col, piece->row}),
                       {.z = KICKED_Z, .scale = scaleOnHud(piece), .passOpacity = true});
  piece->addObjectChilds(copy, piece->name, piece->type, piece->typeSpecial);
  piece->addObjectLayerParts(copy, piece->name, piece->type, piece->typeSpecial, piece->value);
  // Five rows above the target and midway between the columns, rounded down for whole cells: from
  // column 2 to column 5 the summit is over column 3.
  const Vec2 summit = hudPoint({(cell.col + target.col) / 2, target.row - 5});
  const Action arc =
      BezierToWithRotation({hudPoint(target) - Vec2{0, 50}, summit, summit}, randomBetween(0.3f, 0.6f) * 1.625f);
  // A kick that is not meant for the boss ends with the arc and reports no hit.
  if (!intoBoss) return playOnce(copy, windUp, arc);

  const float seconds = randomBetween(0.8f, 1.3f);
  playOnce(copy, windUp, seq(arc, rotateTo(0, 0.1625f), moveTo(bossPoint(), seconds), fadeOut(0.1f)));
  // 1.1375 is the wind-up of 0.4875, the shortest arc of 0.3 * 1.625 = 0.4875 and the turn of
  // 0.1625.
  runningBoard()->hitBoss(seconds + 1.1375f);
}

void flyEggToGoal(const object* egg, When when, Cell cell) {
  const Goal goal = goalAt(goalIcon("eegg"));
  playOnce(hiddenCopy(egg, Picture::named("egg.png"), cell), when.wait() + when.seconds() / 2,
           seq(show(), delay(when.seconds() * randomBetween(0.1f, 0.5f)),
               all(scaleThrough({{1.5f, 0.5f}, {goal.scale, 0.5f}}), moveTo(goal.at, 1).easeIn(2))));
}

void robixAwayAnimation(Cell cell, float wait) {
  const Node* icons = runningBoard()->objectivesBoard;
  const Scale end = icons ? Scale(0.9f * icons->scale.x, 0.9f * icons->scale.y) : Scale(0.9f);
  const Action flight =
      all(moveTo(goalAt(goalIcon("eegg"), {}).at, 1).easeInOut(2),
          seq(scaleTo({0.8f, 1}, 0.1f).bounceOut(), scaleTo(1.5f, 0.5f).easeInOut(2), scaleTo(end, 0.4f).easeInOut(2)));
  playOnce(onHud("robix_objective.png", hudPoint(cell), {.z = LARGE_COPY_Z, .scale = 0.9f, .visible = false}), wait,
           seq(show(), sound("robbixObj"), scaleTo({1, 0.8f}, 0.1f), flight));
}

void keysAwayAnimation(const object* piece, Cell cell) {
  const Node* key = piece->child(object::LARGE_PICTURE_TAG);
  // What flies is a copy of the large picture; a piece without one sends off nothing and makes no
  // sound.
  if (!key) return;
  const bool moon = ParallelManager::getSingleton()->getParallelEventNum() == EVENT_MOON;
  const float board = runningBoard()->scale.x;
  Sprite* copy = onHud(moon ? "moon/MoonKey.png" : "keys.png", hudPoint(cell) + Vec2{-10, 10},
                       {.z = LARGE_COPY_Z,
                        .anchor = key->anchor,
                        .scale = {key->scale.x * board, key->scale.y * board},
                        .rotation = key->rotation});
  const Vec2 corner{key->anchor.x == 0 ? -10 : 10, 17};  // by which the key hangs
  playOnce(copy, 0, sound("carrotObj"), moveTo(goalAt(goalIcon("etede"), {}).at + corner, 1).easeInOut(2),
           after(0.1f, scaleTo(0.4f, 0.5f).easeInOut(2)), after(0.3f, rotateTo(0, 0.5f).easeInOut(2)));
}

// The first cell of a carrot that is removed takes all its cells along.
void carrotAwayAnimation(Cell cell, const std::string& code) {
  GameScene* board = runningBoard();
  // The group's name is what follows the first four characters, just as createMonster files it.
  // The min keeps substr within a shorter code.
  const auto entry = board->teddyGroups.find(code.substr(std::min<size_t>(4, code.size())));
  if (entry == board->teddyGroups.end() || entry->second.empty()) return;

  Node* group = board->hudLayer->add(make<Node>(), COPY_Z);
  group->position = hudPoint(cell);
  Cell first = cell, last = cell;
  // The exchange leaves an empty list behind, so the calls for the other cells of this carrot
  // return at the check above.
  for (const int id : std::exchange(entry->second, {})) {
    const object* member = board->piece(id);
    // A cell whose piece has already left the board is passed over.
    if (!member) continue;
    addSprite(group, "carrot.png", hudPoint({member->col, member->row}) - group->position,
              {.scale = scaleOnHud(member)});
    first = {std::min(first.col, member->col), std::min(first.row, member->row)};
    last = {std::max(last.col, member->col), std::max(last.row, member->row)};
  }

  const Size tile = SharedGameData::getSingleton()->tileSize;
  // A single row or column is given some thickness: what has no area is not scaled at all.
  const Size span{std::max((last.col - first.col) * tile.w, 1.0f), std::max((last.row - first.row) * tile.h, 1.0f)};
  const float scale = first == last ? 1 : SharedGameData::scaleToFit(span, tile, {10, 10});
  const Node* icon = goalIcon("ftedd");
  // The centre of the carrot as seen from the group's own origin, which lies on the cell that was
  // removed first.
  const Vec2 middle = (hudPoint(first) + hudPoint(last)) / 2 - group->position;
  // The group is moved by its origin, so the scaled way to its centre is taken off: with the
  // middle 40 to the right and a scale of 0.5, the origin stops 20 left of the icon and the carrot
  // is centred on it.
  const Vec2 target = icon ? icon->worldPosition() - middle * scale : aboveScreen();
  playOnce(group, 0.3f, moveTo(target, 1).easeInOut(2), scaleTo(scale, 1).easeInOut(2));
}

void object::missleAwayAnimation(Cell cell, float start) {
  const Goal goal = goalAt(goalIcon("k"));
  const Vec2 from = hudPoint(cell);
  const float wait = start * stepSeconds, seconds = randomBetween(0.8f, 1.3f), climb = std::abs(from.y - goal.at.y);
  // The path swings to the right edge at 0.3 of the climb and to the left edge at 0.6: from height
  // 100 to a goal at 500 the bends lie at 220 and 340.
  const Curve path{goal.at,
                   {MultiResolutionData::rightCenter({}).x, from.y + 0.3f * climb},
                   {MultiResolutionData::leftCenter({}).x, from.y + 0.6f * climb}};
  Sprite* rocket = onHud("objectkIsios.png", from, {.z = ROCKET_Z, .visible = false});
  // This relies on the Bezier action before it in all() setting the rotation afresh at every
  // update; without that the 90 degrees would add up.
  const Action noseFirst = tween(0, 1, seconds, [rocket](float) { rocket->rotation += 90; });  // it is drawn upright
  playOnce(rocket, wait, seq(show(), all(BezierToWithRotation(path, seconds), noseFirst), rotateTo(40, 0.1f)),
           after(seconds / 2, scaleTo(goal.scale, seconds / 2), fadeOut(0.2f)));

  Sprite* flame =
      addSprite(rocket, "firefire.png", {rocket->size.w / 2, 3}, {.anchor = {0.5f, 0}, .scale = 0.3f, .rotation = 180});
  // The flicker and the fade run side by side; the fade fills the last tenth of the flight.
  flame->run(pulsing({0.3f, 0.35f}, {0.35f, 0.3f}, 0.02f));
  flame->run(fadeLate(wait + 0.9f * seconds, 0.1f * seconds));
}
