// The small parts that the board's looks are composed of. All times are seconds.
//
//   playOnce(onBoard("explo.png", at, {.scale = 0, .opacity = 0}), wait, scaleTo(1, 0.3f), flash(0.1f, 0, 0.2f));
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "app/kit/actions.h"
#include "app/kit/sprites.h"

// Loose sprites

stage::Sprite* onBoard(std::string_view frame, stage::Vec2 at, const Placing& placing = {});
stage::Sprite* onHud(std::string_view frame, stage::Vec2 at, const Placing& placing = {});

// A turning ring with a pulsing glow, over the piece that a booster is aimed at.
void addTargetMarker(stage::Node* parent, stage::Vec2 at, int ringTag, int glowTag, stage::Rgb tint = {});

// The whole life of an effect: it waits, plays its parts together and removes itself.
template <class... Parts>
void playOnce(stage::Node* node, float wait, Parts... parts) {
  node->run(stage::seq(stage::delay(wait), stage::all(std::move(parts)...), stage::removeSelf()));
}

// Small sprites that leave one point on straight ways. One action moves them all, and they fade with the group.
class Sparks : public stage::Node {
 public:
  Sparks(stage::Vec2 at, int z, int opacity = 255);  // adds itself to the board
  void addSpark(std::string_view frame, const Placing& placing, stage::Vec2 way, float turn = 0);
  stage::Action fly(float seconds, float endScale = 1);  // for the group itself; the scale is a factor

 private:
  struct Spark {
    stage::Sprite* sprite;
    stage::Vec2 way;
    float turn, rotation;
    stage::Scale scale;
  };
  std::vector<Spark> sparks;
};

// Steps

stage::Action appear(int opacity = 255);                               // at once
stage::Action flash(float in, float hold, float out, int peak = 255);  // fades in, stays, fades out
stage::Action fadeLate(float hold, float out);                         // stays, then fades out
stage::Action wiggle(float degrees, float quarter);                    // to one side, to the other, and back
stage::Action sound(std::string name);

struct ScaleStep {
  stage::Scale to;
  float seconds;
};
stage::Action scaleThrough(std::initializer_list<ScaleStep> steps);

// A piece's scale, that much wider and that much lower; taller and narrower below 0.
stage::Scale squashed(float by);

// Places on the HUD

struct Goal {  // where a flight ends, and how large
  stage::Vec2 at = {};
  float scale = 1;
};
stage::Vec2 topOfScreen(stage::Vec2 offset);   // from the middle of its upper edge
stage::Vec2 aboveScreen();                     // where flies what has no goal
stage::Node* goalIcon(std::string_view code);  // null when the level has no such goal
Goal goalAt(const stage::Node* icon, Goal without = {aboveScreen()});

// Directions; degrees count anticlockwise from the right

stage::Vec2 turned(stage::Vec2 way, float degrees);
inline stage::Vec2 towards(float degrees, float distance) { return turned({distance, 0}, degrees); }
float facingDown(stage::Vec2 from, stage::Vec2 to);  // the rotation that points a picture's lower edge there

// Chance, for looks only

int randomBelow(int limit);
float randomBetween(float low, float high);
bool coinToss();
inline float eitherWay(float amount) { return coinToss() ? amount : -amount; }
stage::Vec2 sprayed(float degrees);  // a spark's way: up to a tenth of the way to the screen's corner, turned
stage::Vec2 sprayedUp(float reach);  // the same straight up, up to a tenth of `reach`

// "objecta.png" without its ending
std::string stemOf(std::string_view frame);
