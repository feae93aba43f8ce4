// Looks that the engine asks for by name. Portals, entries and whirls play theirs whatever the name.

#include <algorithm>
#include <cmath>
#include <vector>

#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Plays the looks that object::animate picks by the first letters of the name and by the piece's
// own type; several of them can start in one call. Each helper reads its delay and length from
// `when`, hands actions to the piece or to loose sprites and returns at once, so what has to
// follow something else is timed by adding up seconds. Looks that need a second piece come last in
// animate, after the lookup of the partner. With `when.reverse` a whirl or a colour bomb plays its
// way back and the totem does nothing.
constexpr float rest = GameScene::pieceScale;

// Emitters and portals

bool givesKeys(const object* piece) {
  // Decided by the frame's name and not by the kind, so a renamed frame must be changed here too.
  // Such an emitter showers on "gl", and animate leaves out its entry light.
  return piece->name == "emitters/emitter_out_key.png" || piece->name == "emitters/emitter_out_key_corn.png";
}

void lightUp(object* piece, When when) {
  // The three parts add up to the whole: 1 second gives 0.1 up, 0.8 lit and 0.1 down. A piece
  // without a light child is skipped.
  const float seconds = when.seconds();
  if (Node* light = piece->child(object::LIGHT_TAG))
    light->run(after(when.wait(), flash(seconds / 10, seconds * 0.8f, seconds / 10)));
}

// It rises and fades again and again; when the shower is over it hurries to the top and is gone.
struct Stroke {
  static constexpr float lastRise = 0.4f;
  Sprite* sprite;
  Vec2 low, high;
  float rise, degreesASecond;

  // `age` stops growing at showerEnd while `ending` goes from 0 to 1, so the stroke leaves for the
  // top from wherever it was. With a rise of 1, a showerEnd of 2.5 and a time of 2.7, age is 0.5
  // and ending 0.5: it stands at 0.75 of the way with an opacity of about 127.
  void showAt(float time, float showerEnd) const {
    const auto share = [](float part, float whole) { return std::clamp(part / whole, 0.0f, 1.0f); };
    const float age = std::fmod(std::min(time, showerEnd), rise), ending = share(time - showerEnd, lastRise);
    sprite->position = low + (high - low) * std::lerp(age / rise, 1.0f, ending);
    // Invisible for the last 0.2 seconds of a rise, which hides the jump back to the bottom. A
    // rise of 1 second is full until 0.6 and gone from 0.8.
    sprite->opacity = uint8_t(255 * share(rise - 0.2f - age, 0.2f) * (1 - ending));
    sprite->rotation = degreesASecond * time;
  }
};

// One action moves all strokes: a row of portals makes a thousand of them in a frame.
void strokeBurstAnimation(object* piece, Vec2 from, int count, float seconds, Rgb colour) {
  // An exit ignores the colour it is given and has smaller strokes; every second one of them spins
  // the other way.
  const bool exit = mark::isExit(piece->typeSpecial);
  const Placing placing{.scale = exit ? 1.1f : 1.5f, .opacity = 0, .colour = exit ? Rgb{} : colour};
  const Picture picture = Picture::named("stroke.png");
  Node* shower = piece->add(make<Node>(), -1);
  std::vector<Stroke> strokes;
  // Both ends count: 50 makes 51 strokes.
  for (int i = 0; i <= count; ++i) {
    const Vec2 low{from.x + randomBetween(-10, 10), from.y};
    strokes.push_back({.sprite = addSprite(shower, picture, low, placing),
                       .low = low,
                       .high = {randomBetween(0.5f, 1.5f) * low.x, from.y + randomBetween(15, 40)},
                       .rise = randomBetween(0.9f, 1.6f),
                       .degreesASecond = exit && i % 2 == 1 ? -600.0f : 600.0f});
  }
  const float length = seconds + Stroke::lastRise;
  // The strokes are captured by copy because the local vector is gone when the tween runs. The
  // tween goes from 0 to `length` in `length` seconds, so its value is the time elapsed.
  playOnce(shower, 0, tween(0, length, length, [strokes, seconds](float time) {
             for (const Stroke& stroke : strokes) stroke.showAt(time, seconds);
           }));
}

// The strokes are made when their time has come: a cascade asks for many showers at once.
void teleportInAnimation(object* piece, When when, Rgb colour) {
  lightUp(piece, when);
  // An exit showers for seven steps however long `when` is; only its light follows `when`.
  const float seconds = mark::isExit(piece->typeSpecial) ? 7 * stepSeconds : when.seconds();
  piece->run(
      after(when.wait(), [=] { strokeBurstAnimation(piece, piece->size.at(0.5f, 1.0f / 6), 50, seconds, colour); }));
}

constexpr auto teleportOutAnimation = teleportInAnimation;  // both ends of a portal look alike

void glow(object* piece, When when, char colour) {
  if (givesKeys(piece)) teleportOutAnimation(piece, when, SharedGameData::returnColorViaType(colour));
  // A second copy of the piece's own picture, added to the light beneath it, makes the shine.
  Sprite* shine = addCentred(piece, piece->name, {.opacity = 0});
  shine->blend = Blend::add;
  playOnce(shine, when.wait(), flash(0.1f, 0.2f, 0.1f));
  // Only the height changes. The steps last 0.4 seconds together, like the flash, and end at the
  // resting scale.
  piece->run(
      after(when.wait(), scaleThrough({{{rest, rest + 0.05f}, 0.1f}, {{rest, rest - 0.05f}, 0.2f}, {rest, 0.1f}})));
}

// The totem takes a move away.
void curse(object* totem, Cell signCell, float wait) {
  const Action shudder =
      scaleThrough({{squashed(0.1f), 0.1f}, {squashed(-0.2f), 0.1f}, {squashed(0.2f), 0.1f}, {rest, 0.1f}});
  // The order is raised when the wait is over, not now, and must be put back after the shudder, or
  // the totem would stay above its neighbours.
  totem->run(after(wait, totem->toTop(), shudder, totem->toOwnOrder()));
  playOnce(addCentred(totem, "totemred.png", {.opacity = 0}), wait + 0.1f, flash(0.001f, 2.5f, 1));

  Sprite* sign = onHud("minus1.png", hudPoint(signCell) + Vec2{0, totem->size.h / 2}, {.z = 101, .scale = 0});
  // Both tracks last 3 seconds. The sideways steps cancel out (3 - 6 + 6 - 3), so the sign sways
  // and ends 48 higher in its own column.
  playOnce(sign, wait, seq(scaleTo(1, 0.5f).bounceOut(), delay(2), all(scaleTo(0, 0.5f), fadeOut(0.5f))),
           seq(moveBy({3, 8}, 0.5f), moveBy({-6, 16}, 1), moveBy({6, 16}, 1), moveBy({-3, 8}, 0.5f)));
}

// Whirls

void runLightsAround(object* whirl, When when) {
  constexpr int lights = 16;
  for (int i = 0; i < lights; ++i) {
    // The lights stand in the same places for both kinds of whirl; only the order in which they
    // flash is turned round. In a turn of 0.8 seconds they start 0.05 apart, the last one at 0.75.
    const int turn = whirl->typeSpecial == mark::leftWhirl ? i : lights - 1 - i;
    playOnce(
        addSprite(whirl, "whirl_light.png", whirl->centre() + towards(float(i) * 360 / lights, 46), {.opacity = 0}),
        when.wait() + float(turn) * when.seconds() / lights, flash(0.1f, 0, 0.4f));
  }
}

void turnWhirl(object* whirl, const std::string& word, When when) {
  const float wait = when.wait(), seconds = when.seconds();
  // The length is tested first, so that word[7] exists; a shorter word means half a turn.
  const float angle = word.size() > 7 && word[5] == '3' && word[7] == '1' ? 90 : 180;
  // A left whirl turns by the negative angle and any other by the positive one; reverse swaps the
  // two, so an undo turns back the same way.
  const float turn = (whirl->typeSpecial == mark::leftWhirl) == when.reverse ? angle : -angle;
  whirl->run(after(wait, rotateBy(turn, seconds).easeInOut(2)));
  // The shadow is a child and would turn with the whirl. The opposite turn with the same easing
  // cancels that, so change both together.
  if (Node* shadow = whirl->child(object::WHIRL_SHADOW_TAG))
    shadow->run(after(wait, rotateBy(-turn, seconds).easeInOut(2)));
  if (when.reverse) {
    // The swelling has to end at the scale the whirl rests at, which is 1 for turntables, as
    // dress() sets it.
    const float size = reskinned(Reskin::turntables) ? 1 : rest;
    return whirl->run(after(wait, scaleTo(size * 1.1f, seconds / 2).easeIn(2), scaleTo(size, seconds / 2).easeIn(2)));
  }
  if (!reskinned(Reskin::turntables)) runLightsAround(whirl, when);
  // The counter is a companion and not a child, so it has to be faded by itself; it is away for as
  // long as the turn lasts.
  if (Node* counter = whirl->companionNode) counter->run(after(wait, fadeOut(0.1f), delay(seconds), fadeIn(0.1f)));
}

// Colour bombs. A loose bomb stands in for the piece while it charges; the engine removes the pieces afterwards.

Action charge(Vec2 at, const object* partner, float seconds, bool reverse) {
  // The partner's type is read now, while the partner exists, and not when the charge starts.
  return [=, colour = partner->type] { addcolorBombAnimation(seconds, at, colour, reverse); };
}

void burstAfter(float wait, Vec2 at) {
  // Run by the board's node and not by the bomb, so the burst does not depend on the piece still
  // being there.
  runningBoard()->actionNode->run(after(
      wait, [at] { rompertAwayAnimation(at); }, colorbombExplosion));
}

void setOffColourBomb(object* bomb, const object* partner, Vec2 at, When when) {
  // Forwards the charge takes half the time and the burst follows it: 1 second gives a burst at
  // 0.5. In reverse it takes the whole second and the bomb shows again at 1.02, without a burst.
  const float wait = when.wait(), seconds = when.seconds() * (when.reverse ? 1 : 0.5f);
  bomb->passOpacity = true;
  bomb->run(after(wait, charge(at, partner, seconds, when.reverse), fadeOut(0.01f)));
  if (when.reverse) return bomb->run(after(wait + seconds + 0.02f, fadeIn(0.001f)));
  burstAfter(wait + seconds, at);
}

void joinColourBombs(object* bomb, object* partner, Vec2 at, When when) {
  const float wait = when.wait(), seconds = when.seconds() * 0.8f;
  bomb->passOpacity = partner->passOpacity = true;
  bomb->run(after(wait, moveTo(at, stepSeconds), charge(at, partner, seconds, false), fadeOut(0.01f)));
  partner->run(after(wait, moveTo(at, stepSeconds), fadeOut(stepSeconds)));
  // The charge starts only after the step to the meeting point, so the burst has to add that step
  // as well.
  burstAfter(wait + stepSeconds + seconds, at);
}

void partColourBombs(object* bomb, object* partner, Vec2 at, When when) {
  const float wait = when.wait(), seconds = when.seconds();
  bomb->run(after(wait, charge(at, partner, seconds, true)));
  for (object* piece : {bomb, partner}) {
    // The way home is built from the piece's position before the lines below set that to `at`; the
    // other way round it would lead nowhere. Of 1 second the move takes the last 0.26, and the
    // piece shows once it is home.
    piece->run(after(wait + seconds - 0.26f, moveTo(piece->position, 0.26f), fadeIn(0.001f)));
    piece->passOpacity = true;
    piece->opacity = 0;
    piece->position = at;
  }
}

}  // namespace

void object::animate(int otherId, const std::string& animation, Cell cell, Cell cell2, const std::string& text,
                     When when) {
  // An empty text gives the character 0 here, which is still a valid read.
  if (animation.starts_with("gl")) glow(this, when, text[0]);
  if (type == kind::emitter) {
    if (mark::isPortalIn(typeSpecial)) teleportInAnimation(this, when, {});
    if (mark::isPortalOut(typeSpecial)) teleportOutAnimation(this, when, {});
    if (mark::isEntry(typeSpecial) && !givesKeys(this)) lightUp(this, when);
  }
  if (animation.starts_with("sm")) magnetAnimation(otherId, cell, when);
  if (animation.starts_with("to") && !when.reverse) curse(this, cell2, when.wait());
  if (type == kind::whirl) turnWhirl(this, animation, when);

  // The looks above do without a partner and must stay before this return. For the magnet otherId
  // is the magnet itself, which it looks up again.
  object* partner = runningBoard()->piece(otherId);
  if (!partner) return;
  if (animation.starts_with("cs")) setOffColourBomb(this, partner, placeAt(cell2), when);
  if (!animation.starts_with("cc")) return;
  if (when.reverse) return partColourBombs(this, partner, placeAt(cell2), when);
  joinColourBombs(this, partner, placeAt(cell2), when);
}

// The magnet turns to the cell and gives way to its glowing double, while lines fly from the cell into it.
void object::magnetAnimation(int magnetId, Cell cell, When when) {
  object* magnet = runningBoard()->piece(magnetId);
  if (!magnet) return;
  const float wait = when.wait(), seconds = when.seconds();
  const Vec2 pole = magnet->position, pulled = boardPoint(cell);
  const float facing = facingDown(pole, pulled);

  // Turning fills the wait, so the magnet faces the cell at the moment the double, already turned,
  // begins to show.
  magnet->run(seq(rotateTo(facing, wait), fadeOut(seconds / 10), delay(seconds * 0.8f), fadeIn(seconds / 10)));
  playOnce(onBoard("magn_glow.png", pole, {.z = order::magnetRays, .rotation = facing, .opacity = 0}), wait,
           flash(seconds / 10, seconds * 0.8f, seconds / 10));

  // Four tiles apart gives 3 lines and neighbours give none. The margin of 0.001 in the loop keeps
  // a rounding error, such as 3.0000002, from adding one more.
  const float cellsBetween = (pulled - pole).length() / SharedGameData::getSingleton()->tileSize.w - 1;
  for (float i = 0; i < cellsBetween - 0.001f; ++i) {
    // All lines start at the pulled cell, 0.08 seconds after one another, and widen and narrow
    // again during the flight.
    playOnce(
        onBoard("magn_line.png", pulled, {.z = order::magnetRays, .scale = {0, 1}, .rotation = facing, .opacity = 0}),
        wait + 0.08f * i, flash(seconds * 0.3f, 0, seconds * 0.7f),
        scaleThrough({{1, seconds * 0.3f}, {0, seconds * 0.7f}}), moveTo(pole, seconds));
  }
}
