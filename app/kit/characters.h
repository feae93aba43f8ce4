// The factory's characters. They come alive by themselves; each builder returns the body.
#pragma once

#include "stage/skeleton.h"
#include "stage/sprite.h"

struct VippaPose {
  bool sad = false;
  bool fullBody = false;  // z 10 and centred on its place; otherwise z -1, looking over an edge that her hands hold
  bool handsOnBody = false;
};

enum class Mood { greeting, surprised, sad };

// Any other number only takes the rage away.
enum BossPhase { BOSS_CALM = 0, BOSS_FROWN = 1, BOSS_RAGE = 2, BOSS_SPELL = 3, BOSS_DAZED = 4, BOSS_RELIEVED = 5 };

// The tags of the parts that others move.
namespace part {
constexpr int body = 1;       // of every character, in the caller's parent
constexpr int vippaHead = 1;  // in the body; her face in the head:
constexpr int vippaNose = 1, vippaMouth = 2, vippaLeftEye = 3, vippaRightEye = 4, vippaBrows = 5, vippaClosedEyes = 6,
              vippaSadEyes = 10;
constexpr int pandaLeftArm = 1, pandaRightArm = 2, pandaHead = 5;  // in the body; his face in the head:
constexpr int pandaNose = 1, pandaMouth = 2, pandaHappyMouth = 3, pandaHungryMouth = 4, pandaHat = 5,
              pandaClosedEyes = 6, pandaCheeks = 10;
constexpr int bossHead = 5;                           // in the body
constexpr int bossRightHand = 10, bossLeftHand = 11;  // in the caller's parent
constexpr int bunnyHead = 10, bunnyNose = 20, bunnyLeftEar = 30, bunnyRightEar = 40, bunnyEyes = 50;  // in the body
}  // namespace part

namespace HelperAdd {

// The mascot as a puppet of sprites, named "vippa"; her hands are "handL" and "handR".
stage::Sprite* addVippa(stage::Node* parent, stage::Vec2 at, VippaPose pose = {});
void animateVippa(stage::Node* mascot, float delay, float duration);  // the puppet talks; any other node does nothing

// The mascot as a skeleton, at z -1. A greeting one waves every 8 s.
stage::Skeleton* addSpineVippa(stage::Node* parent, stage::Vec2 at, Mood mood = Mood::greeting);
void idleToHello(stage::Node* mascot);
// A short screen has little room above a frame: the mascot in this layer shrinks rather than be cut off.
void fitMascot(stage::Node* layer);

// Named "panda", z -1. A hungry one has the hidden mouths and cheeks that he eats with.
stage::Sprite* addPanda(stage::Node* parent, stage::Vec2 at, bool hungry);

// Named "boss", z -1.
stage::Sprite* addBoss(stage::Node* parent, stage::Vec2 at);
void animateBoss(stage::Node* boss, float delay, float duration, int phase);

// These two are not added to any parent.
stage::Sprite* addEvilBunny();
stage::Sprite* addGolfie();

}  // namespace HelperAdd
