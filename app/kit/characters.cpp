/*
 * Builds each character as a body sprite with its parts hung on it by tag, or as a skeleton, and
 * starts endless actions that make it breathe, blink, glance or wave. The later calls keep no
 * object of their own: they find the parts again by tag and run further actions on them, so tags
 * and parents must stay as the builders set them. Some hands hang in the caller's parent instead
 * of the body, which keeps them still while the body breathes. The boss's condition is likewise
 * read from which children he has at the moment.
 */
#include "app/kit/characters.h"

#include <algorithm>
#include <cstdlib>

#include "app/kit/actions.h"
#include "app/kit/anchors.h"
#include "app/kit/audio_manager.h"
#include "app/kit/sprites.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr auto randomFloat = SharedGameData::RandomFloat;
constexpr Vec2 standing{0.5f, 0};  // the anchor of what stands on its place

Sprite* addBody(Node* parent, std::string_view frame, Vec2 at, std::string name, int z = -1) {
  return addSprite(parent, frame, at,
                   {.z = z, .tag = part::body, .name = std::move(name), .anchor = standing, .passOpacity = true});
}

// `height` is measured from the body's lower edge to the head's. As a child of the body, the head
// grows and shrinks with each breath.
Sprite* addHead(Node* body, std::string_view frame, float height, int z, int tag) {
  return addSprite(body, frame, {body->size.w / 2, height},
                   {.z = z, .tag = tag, .anchor = standing, .passOpacity = true});
}

// The closed eyes lie over the open ones and are shown for 0.05 s at a time. With a pause of 5 one
// cycle is 5 + 0.5 + 3 s of waiting and three blinks, 8.65 s in all.
void addBlinking(Node* head, std::string_view closedEyes, int tag, float pause) {
  const Action blink = seq(show(), delay(0.05f), hide());
  addCentred(head, closedEyes, {.z = 6, .tag = tag, .visible = false})
      ->run(forever(blink, delay(pause), blink, delay(0.5f), blink, delay(3)));
}

// Breathing out goes to scale 1 itself, not back by a factor, so this suits a body whose resting
// scale is 1. Another resting scale would be lost after the first breath.
Action breath(const Action& inhale) { return forever(inhale.easeInOut(2), scaleTo(1, 0.8f).easeInOut(2)); }

}  // namespace

// The mascot

namespace {

constexpr Vec2 leftEye{27, 19}, rightEye{52, 19};

Action glancing() {
  // The share runs from 0.3 to just under 0.7, as 2^31 / 5368709120 is 0.4. Times 4 to 9 it gives
  // a rest between 1.2 and 6.3 s, drawn once and kept for every round.
  const double share = double(lrand48()) / 5368709120.0 + 0.3;
  const float rest = float(share * double(lrand48() % 6 + 4));
  // The three moves add up to zero, {1, -1} + {-2, 0} + {1, 1}, so the eye does not drift however
  // long this runs.
  return forever(delay(rest), moveBy({1, -1}, 0.1f), delay(1.5f), moveBy({-2, 0}, 0.2f), delay(3), moveBy({1, 1}, 0.1f),
                 delay(rest));
}

// `fall` is the way from the eye to the end of the drop, not a point in the head.
void addTear(Node* head, Vec2 eye, Vec2 fall, float seconds) {
  const Vec2 top = fall + Vec2{0, 45};
  Sprite* tear = addSprite(head, "vippa/tear.png", eye, {.z = 10, .opacity = 0});
  // The curve is relative, so the tear must be put back at the eye before the next round, or each
  // fall would begin where the last one ended.
  tear->run(repeat(1000, BezierByWithRotation({fall, top, top}, seconds), place(eye), delay(0.1f)));
  // Runs beside the fall and has to last as long: 0.3 + 0.4 + 0.3 of `seconds`, then the same 0.1
  // s. So the tear is transparent when it jumps back to the eye.
  tear->run(repeat(1000, fadeIn(0.3f * seconds), delay(0.4f * seconds), fadeOut(0.3f * seconds), delay(0.1f)));
}

// Five pairs, mirrored about the nose. Their falls last from 0.9 to 1.7 s, so the pairs soon get
// out of step and look like a steady stream.
void addTears(Node* head) {
  for (int i = 1; i <= 5; ++i) {
    const float seconds = 0.7f + 0.2f * float(i);
    const float outwards = 20 + randomFloat(1, 15);
    const float downwards = 30 - randomFloat(1, 15);
    addTear(head, leftEye, {-outwards, -downwards}, seconds);
    addTear(head, rightEye, {outwards, -downwards}, seconds);
  }
}

void addVippaFace(Node* head, bool sad) {
  addCentred(head, "vippa/nose.png", {.z = 7, .tag = part::vippaNose});
  addCentred(head, sad ? "vippa/sad_mouth.png" : "vippa/happy_mouth.png", {.z = 8, .tag = part::vippaMouth});
  // One action for both eyes: two calls of `glancing` would draw two different rests, and the eyes
  // would look in different directions.
  const Action eyes = sad ? bobbing({0, -0.3f}, 0.1f) : glancing();
  addSprite(head, "vippa/eye.png", leftEye, {.z = 3, .tag = part::vippaLeftEye})->run(eyes);
  addSprite(head, "vippa/eye.png", rightEye, {.z = 3, .tag = part::vippaRightEye})->run(eyes);
  addCentred(head, "vippa/happy_eye_brows.png", {.z = 4, .tag = part::vippaBrows});
  addBlinking(head, "vippa/closedEyes.png", part::vippaClosedEyes, 5);
  if (!sad) return;
  addCentred(head, "vippa/sad_eyes.png", {.z = 6, .tag = part::vippaSadEyes});
  addTears(head);
}

// The node's lower edge is at `y` on the screen, where it is shown at `scale`.
void fitMascotsIn(Node* node, float y, float scale) {
  for (Node* child : node->children()) {
    // The search ends at a mascot; its own parts are not visited, since they shrink with it.
    if (const bool puppet = child->name == "vippa"; puppet || dynamic_cast<Skeleton*>(child)) {
      const float mascotHeight = puppet ? 97 : 115;
      // The child's position counts in its parent, so it is scaled before it is added to the
      // parent's edge on the screen.
      const float room = MultiResolutionData::getSafeMaxY() - (y + child->position.y * scale);
      // Takes the smaller scale, so a mascot with room enough keeps its size and a repeated call
      // does not enlarge it. For a puppet at 100 in a node whose edge is at 300 and whose scale is
      // 0.5, with the safe top at 380: room 380 - 350 = 30, scale at most 30 / (97 * 0.5) = 0.62.
      child->scale = std::min(child->scale.x, room / (mascotHeight * scale));
    } else {
      // Hands the child's own lower edge and accumulated scale down, so that the heights stay in
      // screen units at any depth.
      fitMascotsIn(child, y + child->box().at.y * scale, scale * child->scale.y);
    }
  }
}

}  // namespace

Sprite* HelperAdd::addVippa(Node* parent, Vec2 at, VippaPose pose) {
  Sprite* body =
      addBody(parent, pose.fullBody ? "vippa/full_body.png" : "vippa/body.png", at, "vippa", pose.fullBody ? 10 : -1);
  // The anchor is at the feet, so a full body goes down by half its height to have its middle at
  // the place asked for.
  body->position.y -= pose.fullBody ? body->size.h / 2 : 5;
  // She breathes around the size that she has, which `fitMascot` may lessen.
  if (!pose.fullBody) body->run(forever(scaleBy(1.03f, 1.5f).easeInOut(2), scaleBy(1 / 1.03f, 0.8f).easeInOut(2)));
  addVippaFace(addHead(body, "vippa/head.png", body->size.h - (pose.fullBody ? 3 : 5), 1, part::vippaHead), pose.sad);

  constexpr const char* hand = "vippa/hand.png";
  // Hands on the body breathe with it. The others belong to the parent and are placed from `at`,
  // not from the lowered body, so they stay still and `fitMascot` does not shrink them. With a
  // full body they exist but are hidden.
  if (pose.handsOnBody) {
    addSprite(body, hand, {7, 25}, {.z = 20, .name = "handL", .rotation = -90, .flipX = true});
    addSprite(body, hand, {45, 25}, {.z = 20, .name = "handR", .rotation = 90});
  } else {
    addSprite(parent, hand, at - Vec2{20, 0}, {.name = "handL", .flipX = true, .visible = !pose.fullBody});
    addSprite(parent, hand, at + Vec2{20, 0}, {.name = "handR", .visible = !pose.fullBody});
  }
  return body;
}

// A syllable is three pictures of 0.1 s, and only whole syllables are played: a duration of 2 s
// gives 6 of them, 1.8 s. The last step closes the mouth whatever picture the loop ended on.
void HelperAdd::animateVippa(Node* mascot, float delay, float duration) {
  Node* head = mascot ? mascot->child(part::vippaHead) : nullptr;
  auto* mouth = head ? head->child<Sprite>(part::vippaMouth) : nullptr;
  if (!mouth) return;
  const Action syllable =
      frames({"vippa/mouth.png", "vippa/happy_mouth.png", "vippa/happy_mouth_close.png"}, 0.1f, true);
  mouth->run(after(delay, repeat(int(duration / 0.3f), syllable),
                   [mouth] { mouth->setPicture("vippa/happy_mouth_close.png"); }));
}

Skeleton* HelperAdd::addSpineVippa(Node* parent, Vec2 at, Mood mood) {
  const std::string files = "SpineAnimation/vippi/Final-Vippa";
  auto* mascot = parent->add(make<Skeleton>(files + ".json", files + ".atlas", 0.1f), -1);
  mascot->position = at;
  if (mood == Mood::sad) {
    mascot->play("Sad-Cry", true);
  } else if (mood == Mood::surprised) {
    mascot->play("Surprise", false);
  } else {
    mascot->play("Idle-Normal", true);
    // The wave comes before the pause, so she greets as soon as this starts, not after 8 s.
    mascot->run(forever(idleToHello, delay(8)));
  }
  return mascot;
}

// Can be a step of an action, as above, or be called directly. The idle animation is queued behind
// the single wave and loops from then on. Null or a node that is no skeleton is left alone.
void HelperAdd::idleToHello(Node* mascot) {
  auto* skeleton = dynamic_cast<Skeleton*>(mascot);
  if (!skeleton) return;
  skeleton->play("Hello", false);
  skeleton->queue("Idle-Normal", true);
}

// Starts from edge 0 and scale 1, so the layer must itself lie unscaled at the bottom of the
// screen for the heights to be right.
void HelperAdd::fitMascot(Node* layer) { fitMascotsIn(layer, 0, 1); }

// The panda

namespace {

void addPandaFace(Node* head, bool hungry) {
  const float middle = head->size.w / 2;
  addSprite(head, "panda/partyhat.png", {middle, head->size.h - 10},
            {.z = -1, .tag = part::pandaHat, .anchor = standing});
  addSprite(head, "panda/nose.png", {middle, 15}, {.z = 7, .tag = part::pandaNose});
  addSprite(head, hungry ? "panda/mouth.png" : "panda/happy_mouth.png", {middle, 7}, {.z = 8, .tag = part::pandaMouth});
  addBlinking(head, "panda/closedEyes.png", part::pandaClosedEyes, 7);
  if (!hungry) return;
  addSprite(head, "panda/happy_mouth.png", {middle, 7}, {.z = 8, .tag = part::pandaHappyMouth, .visible = false});
  addSprite(head, "panda/hungryMouth.png", {middle, 2}, {.z = 8, .tag = part::pandaHungryMouth, .visible = false});
  addSprite(head, "panda/vukkes.png", {middle, 10}, {.z = 8, .tag = part::pandaCheeks, .visible = false});
}

// While the waving arm is up, the resting arm and its hand are gone. He waves soon, and then now and again.
void keepWaving(Node* wavingArm, Node* restingArm, Node* restingHand) {
  // The turns add up to zero, so the arm ends as it began; flattened to height 0 it is out of
  // sight and can be set to 13 degrees for the next wave. All steps together last 3.21 s.
  const Action wave = seq(scaleTo(1, 0.2f), delay(0.5f), rotateBy(15, 0.2f), rotateBy(-25, 0.3f), rotateBy(15, 0.2f),
                          rotateBy(-15, 0.2f), rotateBy(25, 0.3f), rotateBy(-15, 0.2f), delay(1), scaleTo({1, 0}, 0.1f),
                          rotateTo(13, 0.01f));
  // 0.1 + 3.05 + 0.06 s is also 3.21 s. If the wave's length changes, this must change too, or the
  // arms drift apart a little more with each round.
  const Action giveWay = seq(fadeOut(0.1f), delay(3.05f), fadeIn(0.06f));
  const float soon = randomFloat(2.5f, 4.5f);
  const float pause = randomFloat(10.5f, 35.5f);
  // Both times are drawn before this, once for the three limbs, so that they start and repeat
  // together.
  const auto keepUp = [=](Node* limb, const Action& move) {
    limb->run(after(soon, move, forever(delay(pause), move)));
  };
  keepUp(wavingArm, wave);
  keepUp(restingArm, giveWay);
  keepUp(restingHand, giveWay);
}

}  // namespace

Sprite* HelperAdd::addPanda(Node* parent, Vec2 at, bool hungry) {
  Sprite* body = addBody(parent, "panda/body.png", at - Vec2{0, 16}, "panda");
  body->run(breath(scaleBy(1.03f, 1.5f)));
  addPandaFace(addHead(body, "panda/head.png", body->size.h - 12, 1, part::pandaHead), hungry);

  addSprite(body, "panda/armback.png", {2, 23}, {.z = -2, .tag = part::pandaLeftArm});
  Sprite* arm = addSprite(body, "panda/armback.png", {42, 23}, {.z = -2, .tag = part::pandaRightArm, .flipX = true});
  // Height 0 keeps the arm invisible until `keepWaving` stretches it. The anchor in its corner is
  // the point that it grows from and turns about.
  Sprite* wavingArm =
      addSprite(body, "panda/helloArm.png", {32, 20}, {.z = -1, .anchor = {}, .scale = {1, 0}, .rotation = 10});
  // Both hands hang in the parent and do not breathe. The one on the right gives way to the wave;
  // the other needs no handle.
  Sprite* hand = addSprite(parent, "panda/hand.png", at + Vec2{23, 0}, {.flipX = true});
  addSprite(parent, "panda/hand.png", at - Vec2{23, 0});
  keepWaving(wavingArm, arm, hand);
  return body;
}

// The boss

namespace {

enum BossFace { bossMouth = 1, bossRightEye = 2, bossLeftEye = 3, bossRightBrow = 4, bossLeftBrow = 5 };
// One number can serve both, because a tag is looked up among the children of one node.
constexpr int rageTag = 20;  // of the angry mouth in the head and of the glow in the body
constexpr int firstStarTag = 30, stars = 5;

Action bossBreath() { return breath(scaleTo(1.03f, 1.5f)); }

// One reaction of the boss: the parts that it moves, and when. His nodes are all the state that he has.
struct Reaction {
  // `hand` is in the body's parent, the rest is in the body or the head. `seconds` stretches only
  // the rage and the spell; the other reactions have fixed times.
  Node *body, *head, *mouth, *leftBrow, *rightBrow, *hand;
  float wait, seconds;

  // Stops the body before it breathes again, so that no second breath runs over the first, and
  // also restarts one that `beDazed` ended. The angry mouth and the glow are left to `clearRage`.
  void calmDown() const {
    tiltBrows(0);
    body->run(after(wait, [](Node* boss) {
      boss->stop();
      boss->run(bossBreath());
    }));
    for (int i = 0; i < stars; ++i) fadeAway(head->child(firstStarTag + i), 0.2f);
  }

  void frown() const {
    tiltBrows(13);
    head->run(after(wait, scaleTo(0.95f, 0.1f), scaleTo(1, 0.1f)));
  }

  void rage() const {
    // The glow is the sign that he rages. It gets its tag at once, before `wait` is over, so a
    // second call in the meantime adds nothing.
    if (body->child(rageTag)) return;
    // The normal mouth is faded, not removed: `clearRage` brings the same node back, and every
    // reaction needs it.
    mouth->run(after(wait, fadeOut(0.1f * seconds)));
    addSprite(head, "Boss/mouthAngry.png", mouth->position, {.z = mouth->z(), .tag = rageTag, .opacity = 0})
        ->run(after(wait, fadeIn(0.1f * seconds)));
    addSprite(body, "Boss/rage.png", body->size.at(0.5f, 0),
              {.z = -3, .tag = rageTag, .anchor = standing, .opacity = 0})
        ->run(after(wait, fadeIn(0.1f), [] { playSound("bossAttack"); }));
  }

  void clearRage() const {
    // Without a glow there is nothing to undo. The glow keeps its tag until it has faded, after
    // `wait` and 0.1 s more.
    if (!body->child(rageTag)) return;
    fadeAway(body->child(rageTag), 0.1f);
    fadeAway(head->child(rageTag), 0.1f);
    mouth->run(after(wait, fadeIn(0.1f)));
  }

  // The spell is laid out in tenths of `seconds`. With 2 s, the magic hand grows until 0.2, stands
  // until 1.8 and is gone at 2; the ordinary hand is back at that same moment, and the dust is
  // seen from 0.2 to 1.8.
  void castSpell() const {
    clearRage();
    const float tenth = 0.1f * seconds;
    hand->run(after(wait, fadeOut(tenth), delay(8.5f * tenth), fadeIn(0.5f * tenth)));
    Sprite* magicHand = addSprite(body, "Boss/magicHand.png", {78, 3}, {.z = -1, .anchor = standing, .scale = {1, 0}});
    const auto sound = [] { playSound("bossIntro"); };
    magicHand->run(after(wait, sound, scaleTo(1, tenth), delay(8 * tenth), scaleTo({1, 0}, tenth), removeSelf()));
    // The dust is a child of the magic hand, so it must be done before the hand removes itself; it
    // starts one tenth later and lasts eight.
    Sprite* dust =
        addSprite(magicHand, "Boss/magicDust.png", magicHand->size.at(0.65f, 0.97f), {.z = -1, .opacity = 0});
    dust->run(after(wait + tenth, fadeIn(tenth), delay(6 * tenth), fadeOut(tenth), removeSelf()));
    dust->run(spinning(0.5f));
    dust->run(pulsing(1.1f, 1, 0.1f));
  }

  void beDazed() const {
    clearRage();
    tiltBrows(13);
    body->run(after(wait, [](Node* boss) { boss->stop(); }));
    for (int i = 0; i < stars; ++i) {
      // Stars that are already circling stay, so being dazed twice does not double the ring.
      if (!head->child(firstStarTag + i)) addCirclingStar(i);
    }
  }

  void addCirclingStar(int index) const {
    struct Stop {
      Vec2 at;
      float scale;
    };
    // Round his brow: right above his head the screen ends.
    constexpr Stop ring[stars] = {
        {{20, 31}, 1}, {{42, 34}, 0.8f}, {{32, 40}, 0.6f}, {{10, 42}, 0.6f}, {{-2, 36}, 0.8f}};
    std::vector<Action> round;
    // Starts at the next stop and ends at its own, so that the rounds join without a jump: star 3
    // visits 4, 0, 1, 2, 3. Every leg takes 0.25 s, which keeps the stars one stop apart.
    for (int i = 1; i <= stars; ++i) {
      const Stop& next = ring[(index + i) % stars];
      round.push_back(all(moveTo(next.at, 0.25f), scaleTo(next.scale, 0.25f)));
    }
    addSprite(head, "Boss/star.png", ring[index].at,
              {.z = 10, .tag = firstStarTag + index, .scale = ring[index].scale, .opacity = 0})
        ->run(after(wait, fadeIn(0.1f), repeat(100000, round)));
  }

  // The angles are absolute, so repeated frowns do not add up and 0 levels the brows again. The
  // opposite signs make the two mirror each other.
  void tiltBrows(float degrees) const {
    leftBrow->run(after(wait, rotateTo(-degrees, 0.1f)));
    rightBrow->run(after(wait, rotateTo(degrees, 0.1f)));
  }

  // Null is expected here: a boss who was not dazed has no stars to fade.
  void fadeAway(Node* node, float fading) const {
    if (node) node->run(after(wait, fadeOut(fading), removeSelf()));
  }
};

}  // namespace

Sprite* HelperAdd::addBoss(Node* parent, Vec2 at) {
  Sprite* body = addBody(parent, "Boss/body.png", at - Vec2{0, 3}, "boss");
  body->run(bossBreath());
  addSprite(body, "Boss/sideHand.png", {70.5f, 10}, {.z = -2, .tag = 1});
  addSprite(body, "Boss/sideHand.png", {12, 10}, {.z = -2, .tag = 2, .flipX = true});

  Sprite* head = addHead(body, "Boss/head.png", 0.47f * body->size.h, 2, part::bossHead);
  addSprite(head, "Boss/mouthNormal.png", {head->size.w / 2, 10}, {.z = 1, .tag = bossMouth});
  addSprite(head, "Boss/eye.png", {28, 24}, {.z = 2, .tag = bossRightEye});
  addSprite(head, "Boss/eye.png", {14, 24}, {.z = 2, .tag = bossLeftEye, .flipX = true});
  addSprite(head, "Boss/brow.png", {28, 26}, {.z = 3, .tag = bossRightBrow});
  addSprite(head, "Boss/brow.png", {14, 26}, {.z = 3, .tag = bossLeftBrow, .flipX = true});

  // These tags are in the caller's parent, where `animateBoss` looks for the right hand. The boss
  // must therefore stay in the parent he was built in.
  addSprite(parent, "Boss/hand.png", at + Vec2{27, 1}, {.z = 1, .tag = part::bossRightHand, .flipX = true});
  addSprite(parent, "Boss/hand.png", at + Vec2{-27, 1}, {.z = 1, .tag = part::bossLeftHand});
  return body;
}

void HelperAdd::animateBoss(Node* boss, float delay, float duration, int phase) {
  Node* head = boss && boss->parent() ? boss->child(part::bossHead) : nullptr;
  if (!head) return;
  const Reaction reaction{.body = boss,
                          .head = head,
                          .mouth = head->child(bossMouth),
                          .leftBrow = head->child(bossLeftBrow),
                          .rightBrow = head->child(bossRightBrow),
                          .hand = boss->parent()->child(part::bossRightHand),
                          .wait = delay,
                          .seconds = duration};
  // A reaction uses its parts unchecked, so nothing at all is started unless all of them are
  // there.
  if (!reaction.mouth || !reaction.leftBrow || !reaction.rightBrow || !reaction.hand) return;
  switch (phase) {
    case BOSS_CALM:
      return reaction.calmDown();
    case BOSS_FROWN:
      return reaction.frown();
    case BOSS_RAGE:
      return reaction.rage();
    case BOSS_SPELL:
      return reaction.castSpell();
    case BOSS_DAZED:
      return reaction.beDazed();
    default:
      return reaction.clearRage();
  }
}

// The creatures of the board

namespace {

// The caller adds the body to a parent. Its opacity passes to its children, so fading the body
// fades the whole creature.
Sprite* makeCreature(std::string_view frame) {
  auto* body = make<Sprite>(frame);
  body->tag = part::body;
  body->passOpacity = true;
  return body;
}

}  // namespace

Sprite* HelperAdd::addEvilBunny() {
  Sprite* body = makeCreature("evilBunny/body.png");
  addCentred(body, "evilBunny/head.png", {.z = 2, .tag = part::bunnyHead});
  addCentred(body, "evilBunny/nose.png", {.z = 3, .tag = part::bunnyNose});
  addCentred(body, "evilBunny/earL.png", {.z = 1, .tag = part::bunnyLeftEar});
  addCentred(body, "evilBunny/earR.png", {.z = 1, .tag = part::bunnyRightEar});
  addCentred(body, "evilBunny/open_eyes.png", {.z = 4, .tag = part::bunnyEyes});
  return body;
}

Sprite* HelperAdd::addGolfie() {
  Sprite* body = makeCreature("golfie/golfie.png");
  // Golfie stands on its place with its lower edge, while the bunny keeps the sprite's usual
  // anchor.
  body->anchor = standing;
  addSprite(body, "golfie/eyes.png", body->size.at(0.5f, 0.6f));
  return body;
}
