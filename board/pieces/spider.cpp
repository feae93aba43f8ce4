// The spider that lets itself down on a thread to spin a web.

#include <string>

#include "app/kit/anchors.h"
#include "app/kit/sprites.h"
#include "board/pieces/piece.h"

using namespace stage;

Sprite* object::addSpider() {
  Sprite* body = addSprite(this, "game_spider_body.png", {}, {.tag = SPIDER_TAG});
  body->position = {position.x, MultiResolutionData::getWinSize().h + body->size.h};
  for (int eye = 1; eye <= 3; ++eye) {
    addCentred(body, "game_spider_eye" + std::to_string(eye) + ".png", {.tag = 100 + eye, .opacity = 0});
  }
  addSprite(body, "game_spider_line.png", {24, 30}, {.z = -1, .anchor = {0.5f, 0}, .scale = {1, 3}});
  addSprite(body, "game_spider_fung.png", {20, 5}, {.tag = 104, .anchor = {0.7f, 0.8f}});
  addSprite(body, "game_spider_fung.png", {28, 5}, {.tag = 105, .anchor = {0.3f, 0.8f}, .flipX = true});

  struct Leg {  // on the left; those on the right mirror them
    Vec2 hip;
    float rotation;
  };
  constexpr Leg legs[] = {{{12, 10}, 35}, {{7, 18}, 45}, {{6, 26}, 65}, {{9, 33}, 90}};
  int legTag = 201;
  for (const Leg& leg : legs) {
    addSprite(body, "game_spider_leg.png", leg.hip,
              {.z = -1, .tag = legTag, .anchor = {0.8f, 0.8f}, .rotation = leg.rotation});
    addSprite(body, "game_spider_leg.png", {49 - leg.hip.x, leg.hip.y},
              {.z = -1, .tag = legTag + 4, .anchor = {0.2f, 0.8f}, .rotation = -leg.rotation, .flipX = true});
    ++legTag;
  }
  return body;
}
