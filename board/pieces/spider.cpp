// The spider that lets itself down on a thread to spin a web.

#include <string>

#include "app/kit/anchors.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"

using namespace stage;

namespace {

// Builds a spider from a body with eyes, fangs, legs and a thread as its children, and sets these
// parts moving. addSpider gives the parts the tags below and returns the body; wriggleSpider finds
// them by the same tags, so the ranges must match what addSpider hands out.
constexpr int FIRST_EYE_TAG = 101, LAST_EYE_TAG = 103, LEFT_FANG_TAG = 104, RIGHT_FANG_TAG = 105;
constexpr int FIRST_LEG_TAG = 201, LAST_LEG_TAG = 208;

}  // namespace

Sprite* object::addSpider() {
  Sprite* body = addSprite(this, "game_spider_body.png", {}, {.tag = SPIDER_TAG});
  body->position = {position.x, MultiResolutionData::getWinSize().h + body->size.h};
  for (int eye = 1; eye <= 3; ++eye) {
    // The eyes start transparent; wriggleSpider makes them flash.
    addCentred(body, "game_spider_eye" + std::to_string(eye) + ".png", {.tag = FIRST_EYE_TAG + eye - 1, .opacity = 0});
  }
  // Anchored at its lower end, the thread stretches upwards when scaled to three times its length.
  addSprite(body, "game_spider_line.png", {24, 30}, {.z = -1, .anchor = {0.5f, 0}, .scale = {1, 3}});
  addSprite(body, "game_spider_fung.png", {20, 5}, {.tag = LEFT_FANG_TAG, .anchor = {0.7f, 0.8f}});
  addSprite(body, "game_spider_fung.png", {28, 5}, {.tag = RIGHT_FANG_TAG, .anchor = {0.3f, 0.8f}, .flipX = true});

  struct Leg {  // on the left; those on the right mirror them
    Vec2 hip;
    float rotation;
  };
  constexpr Leg legs[] = {{{12, 10}, 35}, {{7, 18}, 45}, {{6, 26}, 65}, {{9, 33}, 90}};
  int legTag = FIRST_LEG_TAG;
  for (const Leg& leg : legs) {
    addSprite(body, "game_spider_leg.png", leg.hip,
              {.z = -1, .tag = legTag, .anchor = {0.8f, 0.8f}, .rotation = leg.rotation});
    // Mirrored about x = 24.5: the first hip at 12 becomes 37, its rotation 35 becomes -35, and
    // its tag 201 becomes 205.
    addSprite(body, "game_spider_leg.png", {49 - leg.hip.x, leg.hip.y},
              {.z = -1, .tag = legTag + 4, .anchor = {0.2f, 0.8f}, .rotation = -leg.rotation, .flipX = true});
    ++legTag;
  }
  return body;
}

void wriggleSpider(Node* spider) {
  auto animate = [&](int partTag, Action action) {
    // A part that is not there is skipped.
    if (Node* part = spider->child(partTag)) part->run(std::move(action));
  };
  auto swing = [](float degrees, float seconds) {
    return forever(rotateBy(degrees, seconds).easeInOut(2), rotateBy(-degrees, seconds).easeInOut(2));
  };
  // Drawn once per call, so the three eyes of a spider flash together while another spider may
  // keep a different rhythm.
  const float before = float(randomBelow(5) + 3);
  const float behind = float(randomBelow(5) + 3);
  for (int eye = FIRST_EYE_TAG; eye <= LAST_EYE_TAG; ++eye)
    animate(eye, forever(delay(before), fadeIn(0.1f), fadeOut(0.1f), delay(behind)));
  animate(LEFT_FANG_TAG, swing(20, 0.2f));
  animate(RIGHT_FANG_TAG, swing(-20, 0.2f));
  // Odd and even tags start in opposite directions, so neighbouring legs on a side move against
  // each other.
  for (int leg = FIRST_LEG_TAG; leg <= LAST_LEG_TAG; ++leg) animate(leg, swing(leg % 2 ? -20 : 20, 0.1f));
}
