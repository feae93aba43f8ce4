// The effects that removals, transformations and named animations choose from. Each makes its sprites at once, and they
// remove themselves. `wait` and `seconds` are seconds; effects without a `wait` begin at once.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "board/pieces/piece.h"

// What pieces do themselves (piece_looks.cpp)

void defaultAnimation(object* piece, float wait, stage::Action change);  // the change, then a squash
void removeElectros(object* piece, float wait);
void removeElectroCallback(object* piece);
void addBeaverWings(stage::Sprite* body);
void hitBeaverAnimation(object* beaver);
void changeZCallback(object* piece);    // under the other pieces
void z2InFrontCallback(object* piece);  // over covers
void dieStupidSprite(stage::Node* copy);
void stopActionByTagFunc(stage::Node* node, int actionTag);

// Blasts and sparks (explosions.cpp)

enum class Blast { single, joined };  // of one gift bomb, or of two
void addNormalMatchExplotion(const object* piece, float seconds, Cell cell);
void addJamSplashAnimation(const object* piece, float seconds, Cell cell);
void addWrappedExplosion(Type colour, float seconds, Cell cell, Blast size);
void addWrappedExplosionR(Type colour, float seconds, Cell cell, Blast size);
void strippedExplosion(object* piece, float seconds, bool horizontal, Cell cell);
void strippedExplosionR(object* piece, float seconds);
void bossHitExplosion(stage::Vec2 at);
void exploCallback();
void addcolorBombAnimation(float seconds, stage::Vec2 at, Type partner, bool reverse);  // it charges,
void rompertAwayAnimation(stage::Vec2 at, float awayFromX = 0);                         // bursts,
void colorbombExplosion();                                                              // and the screen flashes
void throwBlueStars(stage::Vec2 at);
void lightingCall(When when, Cell from, Cell to);
void happySack(const object* piece, int stars, float wait, std::string_view frame);
void trailCallBack(const stage::Node* node);

// What breaks off a piece, and comes back to it in an undo (breakage.cpp). `source` is the cell that the hit came from.

// The halves of "name.png" are "nameL.png" and "nameR.png".
void jellyAway(const object* piece, float wait, float seconds, Cell cell, std::string_view frame);
void jellyAwayR(const object* piece, float wait, float seconds, Cell cell, std::string_view frame);
void throwPart(const object* piece, std::string_view frame, float wait, stage::Vec2 from, Cell source);
void throwPartReverse(const object* piece, std::string_view frame, When when, stage::Vec2 to);

struct Fragments {  // pictures as large as the cell, each turning about its own point
  std::string name;
  std::vector<stage::Vec2> anchors;
};
Fragments wrapFragments();
Fragments bridgeFragments(bool turned, bool lastOfIt);
void particlesExplotionNew(const object* piece, const Fragments& fragments, Cell source, Cell cell, float wait);
void particlesExplotionRNew(const object* piece, const Fragments& fragments, Cell source, Cell cell, float wait,
                            float seconds);
// The same in the piece's own cell, for fragments that are named after a frame
void particlesExplotion(const object* piece, const Fragments& fragments, Cell source, float wait);
void particlesExplotionR(const object* piece, const Fragments& fragments, Cell source, float wait, float seconds);

struct Flight {  // the time of each is drawn from between the two
  float shortest, longest;
};
void webDrops(stage::Node* parent, stage::Vec2 around, int z, float wait, Flight flight);
void webSplash2(const object* piece, int strands, stage::Vec2 strandAnchor, Cell cell, float wait);  // with hearts
void mysteryOpenAnimation(object* piece, float wait, Cell cell);
void movingWallAway(const object* piece, float wait, float seconds, Cell cell);

// Eggs, and the boxes that stand in for them (eggs.cpp)

void eggTransformation(object* egg, Cell cell, Cell source, When when, stage::Action change);
void purpleBeeAnimation(const object* piece, Cell cell, When when);

// Creatures that leave (creature_exits.cpp)

void snailAwayAnimation(object* piece, Cell cell, When when);
void vampireSnailAwayAnimation(object* piece, Cell cell, When when);
void epicSnailAwayAnimation(object* piece, Cell cell, When when);
void resetSnailPos(object* piece, Cell cell);
void setZFlyingCopyCallback();
void ghostAway(float wait, Cell cell);
void awayTrain(const object* piece, float wait, Cell cell);

// Copies that fly to a goal, into the boss or to the panda (collectables.cpp)

void flyToGoal(const object* piece, const std::string& code, float wait, Cell cell);
void flyIntoBoss(object* piece, float wait, Cell cell);
void flyKicked(object* piece, Cell cell, Cell target, bool intoBoss);
void flyEggToGoal(const object* egg, When when, Cell cell);
void robixAwayAnimation(Cell cell, float wait);
void keysAwayAnimation(const object* piece, Cell cell);
void carrotAwayAnimation(Cell cell, const std::string& code);

// Feeding the panda (panda.cpp)

void candyAwayAnimation(const object* piece);
void cakePieceAwayAnimation(object* piece, float wait);
void strawberryAwayAnimation(object* piece, float wait, stage::Action change);
void cannonShootAnimation(object* cannon);
void isEatingOff();

// The spider that spins a web (spider.cpp)

void wriggleSpider(stage::Node* spider);  // eyes, fangs and legs, for ever

// An undo brings back what was removed (comeback.cpp)

void awayReverse(object* piece, const object::Removal& removal, When when);
