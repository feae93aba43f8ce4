// Blasts and sparks: of a match, of striped gifts, gift bombs and the colour bomb.

#include <cmath>
#include <string>

#include "app/kit/audio_manager.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// exploCallback finds its node on the HUD layer by this number, so the node has to be added there
// under the same tag or no blast is shown.
constexpr int EXPLODING_NODE_TAG = 1122;

// Each axis draws its own length from 1 to reach and its own direction, so with a reach of 25 an
// offset may be (-7, 25) but is never zero on either axis.
Vec2 scattered(int reach) {
  return {eitherWay(float(randomBelow(reach) + 1)), eitherWay(float(randomBelow(reach) + 1))};
}

// The first star goes up and the other three take 90, 180 and 270 degrees, which keeps the burst
// even. A turning star makes 3 times 150 to 359 degrees, so 450 to 1077, either way round. The
// wait and the fade add up to seconds, so the stars vanish just as their flight ends.
void starBurst(Vec2 at, std::string_view frame, Rgb tint, float reach, float seconds, bool turning) {
  auto* stars = make<Sparks>(at, order::stars);
  for (int i = 0; i < 4; ++i) {
    const Vec2 way = i == 0 ? sprayedUp(reach) : sprayed(90.0f * float(i));
    stars->addSpark(frame, {.scale = 0.3f, .colour = tint}, way,
                    turning ? 3 * eitherWay(float(randomBelow(210) + 150)) : 0);
  }
  playOnce(stars, 0, stars->fly(seconds), fadeLate(seconds / 3, seconds * 2 / 3));
}

// A white star on one in the piece's colour.
Sprite* colouredBlast(Type colour, Vec2 at, Placing placing) {
  // The coloured star is a child of the white one. Without passing the opacity down, a fade run on
  // the returned sprite would leave the colour standing.
  placing.passOpacity = true;
  Sprite* blast = onBoard("blast2.png", at, placing);
  addCentred(blast, "blast1.png", {.z = -1, .colour = SharedGameData::getColor3BviaType(colour)});
  return blast;
}

// To its new size, fading on the second half of the way.
void swell(Node* node, float wait, float size, float seconds) {
  // Both actions begin after the same wait and last equally long: the fade in and the fade out
  // take half of seconds each, with no pause between them.
  playOnce(node, wait, scaleTo(size, seconds), flash(seconds / 2, 0, seconds / 2));
}

// Playing in reverse swaps the start and end sizes: the star and the ring begin full and shrink to
// nothing. For seconds = 0.5 the star takes 0.44 s, while the ring starts 0.033 s later and takes
// 0.5 s. Seconds must stay above about 0.012, or the star's time is no longer positive.
void bombBlast(Type colour, float seconds, Cell cell, Blast size, bool reverse) {
  const float blastSize = size == Blast::joined ? 2.8f : 2, ringSize = size == Blast::joined ? 2.1f : 1.3f;
  Sprite* blast = colouredBlast(colour, boardPoint(cell), {.z = order::bombBlast, .scale = reverse ? blastSize : 0});
  swell(blast, 0, reverse ? 0 : blastSize, seconds * 0.9f - 0.01f);
  Sprite* ring = onBoard("outer.png", boardPoint(cell), {.z = order::blast, .scale = reverse ? ringSize : 0});
  playOnce(ring, seconds / 15, scaleTo(reverse ? 0 : ringSize, seconds), fadeLate(seconds * 0.4f, seconds * 0.6f));
}

// Up, and down to the lower edge of the screen.
Action tossedDown(Vec2 from, float side) {
  // The sum of two draws lies between 0 and 98 and falls near the middle more often than one draw
  // would. The height is undone exactly by -from.y, so the fall ends at y = 0 after one second.
  const int first = randomBelow(50);
  return jumpBy({side * float(first + randomBelow(50)), -from.y}, 100, 1);
}

}  // namespace

void addNormalMatchExplotion(const object* piece, float seconds, Cell cell) {
  constexpr const char* frames[] = {"particleconfetti1.png", "particleconfetti2.png", "particleconfetti3.png",
                                    "particlestar2.png"};
  const Vec2 at = boardPoint(cell);
  // Only a colour is looked up in the shared data; a piece of another type keeps the default tint.
  const Rgb tint = kind::isColour(piece->type) ? SharedGameData::getColor3BviaType(piece->type) : Rgb{};
  auto* confetti = make<Sparks>(at, order::confetti);
  for (int left = randomBelow(7) + 14; left > 0; --left) {
    const float turn = eitherWay(float(randomBelow(450) + 300));
    // The 4 has to equal the number of frames above, or a draw would miss a picture or read past
    // the end.
    const char* frame = frames[randomBelow(4)];
    confetti->addSpark(frame, {.scale = 1.5f, .colour = tint}, scattered(25), turn);
  }
  // The whole cloud turns by 30 to 129 degrees while its 14 to 20 pieces fly and spin by
  // themselves, which bends their paths.
  playOnce(confetti, 0, confetti->fly(seconds, 0), rotateBy(eitherWay(float(randomBelow(100) + 30)), seconds));

  // The stars start from the middle of the piece's own box, not from the cell point used for the
  // confetti, so they follow a piece that is drawn off its cell.
  starBurst(piece->box().at + piece->box().size / 2, "lake_star1.png", {}, 100, seconds, true);
  playOnce(onBoard("explodebubble.png", at, {.z = order::bubble, .scale = 0, .opacity = 180}), 0,
           scaleTo(1.5f, seconds).easeOut(3), fadeLate(seconds * 2 / 3, seconds / 3));
}

void addJamSplashAnimation(const object* piece, float seconds, Cell cell) {
  constexpr Rgb jamColour{224, 48, 78};
  auto* droplets = make<Sparks>(piece->placeAt(cell), order::confetti);
  for (int left = randomBelow(3) + 4; left > 0; --left) {
    const float turn = eitherWay(float(randomBelow(10) + 10));
    // Seven draws in ten take the first picture.
    const char* frame = randomBelow(10) >= 3 ? "particlejam1.png" : "particlejam2.png";
    const float size = randomBetween(0.3f, 0.6f);
    droplets->addSpark(frame, {.scale = size, .colour = jamColour}, scattered(15), turn);
  }
  playOnce(droplets, 0, droplets->fly(seconds, 0));
  starBurst(piece->position, "particlejam2.png", jamColour, 50, seconds, false);
}

void addWrappedExplosion(Type colour, float seconds, Cell cell, Blast size) {
  bombBlast(colour, seconds, cell, size, false);
}

void addWrappedExplosionR(Type colour, float seconds, Cell cell, Blast size) {
  bombBlast(colour, seconds, cell, size, true);
}

// The piece itself is animated and stays on the board, faded out; nothing here removes it. A
// striped piece stretches along the blast and thins across it, while another piece shrinks to
// nothing. With seconds = 1 the star waits 0.077 s and runs 0.89 s, the bubble waits 0.067 s and
// runs 0.9 s, so both end at 0.967 s.
void strippedExplosion(object* piece, float seconds, bool horizontal, Cell cell) {
  const float length = seconds * 0.9f;
  const bool striped = piece->typeSpecial == mark::rowStripes || piece->typeSpecial == mark::columnStripes;
  // The scale is reset first because scaleBy multiplies whatever size an earlier look has left.
  piece->scale = GameScene::pieceScale;
  piece->setZ(order::burstingPiece);
  if (striped) {
    piece->run(all(scaleBy(horizontal ? Scale(1.3f, 0.9f) : Scale(0.9f, 1.3f), length / 2), fadeOut(length / 2)));
  } else {
    piece->run(all(scaleTo(0, (length - 0.01f) / 2), fadeOut((length - 0.01f) / 2)));
  }
  const Vec2 at = boardPoint(cell);
  swell(colouredBlast(piece->type, at, {.z = order::blast, .scale = 0}), seconds / 15 + 0.01f, striped ? 3 : 2,
        length - 0.01f);
  swell(onBoard("explodebubble.png", at, {.z = order::shockWave, .scale = 0}), seconds / 15, striped ? 5 : 3.5f,
        length);
}

// The blast runs backwards: star and bubble start large and unseen, appear after 0.4 of seconds
// and shrink to nothing. They sit at the piece's position rather than at a cell, and the piece
// gets back its scale only if it may be scaled.
void strippedExplosionR(object* piece, float seconds) {
  if (piece->canByScaled()) piece->scale = GameScene::pieceScale;
  Sprite* blast = colouredBlast(piece->type, piece->position, {.z = order::blast, .scale = 2.5f, .opacity = 0});
  Sprite* wave = onBoard("explodebubble.png", piece->position, {.z = order::shockWave, .scale = 4, .opacity = 0});
  for (Sprite* sprite : {blast, wave}) playOnce(sprite, seconds * 0.4f, scaleTo(0, seconds), appear());
}

void bossHitExplosion(Vec2 at) {
  // The waits and lengths are paired so that both sprites end together: 0.1433 + 1.79 and 0.1333 +
  // 1.8 both make 1.9333 s.
  swell(onBoard("first_explo.png", at, {.z = order::blast, .scale = 0}), 0.1433f, 2, 1.79f);
  swell(onBoard("explodebubble.png", at, {.z = order::shockWave, .scale = 0}), 0.1333f, 3.5f, 1.8f);
}

void exploCallback() {
  const Node* node = runningBoard()->hudLayer->child(EXPLODING_NODE_TAG);
  // The node may already be gone when the call comes, and then there is no place to show the
  // blast.
  if (!node) return;
  swell(onHud("first_explo.png", node->position, {.z = 1125, .scale = 0}), 0.03f, 2, 0.26f);
  swell(onHud("explodebubble.png", node->position, {.z = 1124, .scale = 0}), 0.02f, 2, 0.27f);
}

void addcolorBombAnimation(float seconds, Vec2 at, Type partner, bool reverse) {
  SharedGameData* game = SharedGameData::getSingleton();
  // Two colour bombs swapped with each other count as two, any other partner as one. The reverse
  // play leaves the counter as it is.
  if (!reverse) game->setMatch5Counter(game->getMatch5Counter() + (partner == kind::colourBomb ? 2 : 1));
  Sprite* bomb = onBoard("object^.png", at, {.z = order::chargingBomb, .scale = GameScene::pieceScale});
  // Growth and pause fill exactly seconds, then 0.2 s more brings the bomb to 1.2, the size at
  // which rompertAwayAnimation starts its own bomb.
  playOnce(bomb, 0, seq(scaleTo(1.4f, seconds * 0.4f), delay(seconds * 0.6f), scaleTo(1.2f, 0.2f)));
  addCentred(bomb, "cb_bright.png", {.z = 103, .scale = GameScene::pieceScale, .opacity = 0})
      ->run(fadeIn(seconds * 0.4f));
}

void rompertAwayAnimation(Vec2 at, float awayFromX) {
  Sprite* bomb = onBoard("object^.png", at, {.z = order::bombBurst, .scale = 1.2f, .opacity = 0});
  throwBlueStars(at);
  const float halfTurn = randomBetween(0.3f, 0.8f);
  // The bomb flies to the side it already lies on: at x = 100 with awayFromX = 160 it goes left.
  // Equal values need the random choice, since copysign would turn a difference of zero into a
  // fixed side.
  const float side = at.x == awayFromX ? eitherWay(1) : std::copysign(1.0f, at.x - awayFromX);
  playOnce(bomb, 0, tossedDown(at, side), flash(0.01f, 0.89f, 0.1f));
  bomb->run(spinning(halfTurn, eitherWay(180)));
}

void throwBlueStars(Vec2 at) {
  for (int i = 0; i < 5; ++i) {
    const float size = randomBetween(0.3f, 0.8f);
    Sprite* star = onBoard("win_star_blue.png", at, {.z = order::bombBurst, .scale = size, .opacity = 0});
    playOnce(star, 0, tossedDown(at, 1), appear());
    star->run(spinning(size));  // the small ones turn faster
  }
}

void colorbombExplosion() {
  // Stopping the loop comes first in the sequence, so it is silent before the closing sound
  // begins.
  const auto endCharging = [] { AudioManager::getSingleton()->stopSoundEffect("cbombLoop"); };
  Node* white = runningBoard()->hudLayer->add(make<ColourLayer>(Rgba{255, 255, 255, 0}), 201);
  playOnce(white, 0, seq(endCharging, sound("cbombEnd"), flash(0.3f, 0, 1, 200)));
}

void lightingCall(When when, Cell from, Cell to) {
  const Vec2 way = boardPoint(to) - boardPoint(from);
  // The bolt takes a tenth of the time to reach its target, and the glow there waits for the same
  // moment.
  const float reached = when.seconds() * 0.1f;
  // The anchor is the middle of the left edge, so stretching and turning leave the bolt's start on
  // the first cell. The angle is negated because a node turns clockwise: a target straight above
  // gives -90 degrees.
  Sprite* bolt =
      onBoard("lt1.png", boardPoint(from),
              {.z = order::bolt, .anchor = {0, 0.5f}, .scale = 0, .rotation = -std::atan2(way.y, way.x) / radians});
  // The width is scaled to the distance: for a way of (30, 40) and a picture 100 wide it becomes
  // 50 / 100 = 0.5.
  playOnce(bolt, when.wait(),
           seq(scaleTo({way.length() / bolt->size.w, 1}, reached), delay(when.seconds() - reached), scaleTo(0, 0.01f)));
  bolt->run(
      after(when.wait(), forever(frames({"lt1.png", "lt2.png", "lt3.png", "lt4.png", "lt5.png", "lt6.png"}, 0.1f))));

  Sprite* glow = onBoard("giftGlow.png", boardPoint(to), {.z = order::shockWave, .scale = 0, .opacity = 0});
  // Ten beats of 0.1 s keep the glow for about one second, whatever the length of the bolt.
  playOnce(glow, when.wait() + reached, appear(),
           seq(scaleTo(1.1f, 0.01f), repeat(10, scaleTo(1.2f, 0.05f), scaleTo(1, 0.05f))));
}

void happySack(const object* piece, int stars, float wait, std::string_view frame) {
  const Vec2 at = boardPoint({piece->col, piece->row});
  if (piece->type != kind::whirl) {
    for (const float lag : {0.0f, 0.3f, 0.6f}) {
      playOnce(onBoard("happy_light.png", at, {.z = order::happyLight, .scale = 0, .opacity = 0}), lag,
               flash(0.01f, 0.19f, 0.3f), scaleThrough({{1, 0.2f}, {1.5f, 0.1f}}));
    }
  }
  auto* burst = make<Sparks>(at, order::happyStars, 0);
  // There is one spark more than stars says, which also keeps the divisor above zero. With stars =
  // 5 the step is 60 degrees: the first goes up, the others take 60 to 300.
  for (int i = 0; i <= stars; ++i) {
    burst->addSpark(frame, {.scale = 0.2f}, i == 0 ? sprayedUp(100) : sprayed(float(i * (360 / (stars + 1)))), 900);
  }
  playOnce(burst, wait, burst->fly(1), flash(0.01f, 0.89f, 0.1f, 180));
}

void trailCallBack(const Node* node) {
  const auto gap = float(randomBelow(8) + 5);
  // One number serves as size and lifetime, so larger sparkles last longer.
  const float size = randomBetween(0.3f, 0.9f), seconds = size;
  // The anchor is taken out to find the true middle: an anchor of (0, 0) on a 40 by 40 node adds
  // (20, 20).
  const Vec2 middle = node->position + node->size.at(0.5f - node->anchor.x, 0.5f - node->anchor.y);
  float turn = 360;
  for (const Vec2 offset : {Vec2{0, 0}, Vec2{0, gap}, Vec2{0, -gap}, Vec2{gap, 0}, Vec2{-gap, 0}}) {
    Sprite* sparkle = onHud("particlestar2.png", middle + offset, {.z = -2, .scale = size});
    playOnce(sparkle, 0, fadeLate(seconds / 2, seconds / 2), moveBy({0, -15}, seconds));
    sparkle->run(spinning(0.3f, turn));
    turn = -turn;
  }
}
