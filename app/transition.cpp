/*
 * Builds the short cover screens between map and board and sends the player on when their time is
 * up. Each `scene` function assembles a cover layer and hands it to `showFor`, which fades its
 * pieces in, starts the wait and wraps the layer in a scene. When the wait ends, `presentMap` or
 * `presentBoard` makes the next scene, so that scene reads the shared game data as it is then.
 */
#include "app/transition.h"

#include "app/above.h"
#include "app/kit/above.h"
#include "app/kit/kit.h"
#include "app/loading.h"
#include "core/words.h"
#include "state/above.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

Label* addCaption(OLayer* layer, Vec2 at, std::string caption, float size) {
  return HelperAdd::addTextTitles(layer, at, std::move(caption),
                                  {.size = size, .outline = 1, .outlineColour = colour::berry, .z = 2});
}

// What all three share: a back of two mirrored halves, and "Loading..." at its foot.
OLayer* newCover() {
  auto* layer = make<OLayer>(Rgba{0, 0, 0, 0});
  const Size window = MultiResolutionData::getWinSize();
  const Scale overWindow{window.w / 211.0 + 0.01, window.h / 281.5 + 0.05};
  // The lower half hangs on the upper one, mirrored at its bottom edge, so it shares its scale,
  // and `passOpacity` takes it along in the fade that `showFor` runs on the layer's direct
  // children.
  auto* upperHalf = addSprite(layer, "tips_back_half.png", MultiResolutionData::CenterCenterGameScene(),
                              {.z = 1, .anchor = {0.5, 0}, .scale = overWindow, .passOpacity = true});
  addSprite(upperHalf, "tips_back_half.png", upperHalf->size.at(0.5, 0), {.z = -1, .anchor = {0.5, 1}, .flipY = true});
  addCaption(layer, MultiResolutionData::CenterBottom({0, 20}, {0, 10}), localisedText(text::loading), 14);
  return layer;
}

// `tip` is a picture's name, "$" and a title.
OLayer* newTipCover(const std::string& tip) {
  OLayer* layer = newCover();
  auto parts = splitWords(tip, "$");
  // "a.png$Hello" gives picture and title. Without a "$" the title becomes an empty string instead
  // of an index past the end.
  parts.resize(2);
  const Vec2 middle = MultiResolutionData::CenterCenterGameScene();
  fitWidth(addSprite(layer, parts[0], middle, {.z = 2}), layer->size.w);
  HelperAdd::scaleTextToFit(addCaption(layer, middle - Vec2{0, 60}, parts[1], 15), 300, 50);
  return layer;
}

// The layer must be complete by now, as only children that it already has are faded in. The popups
// are forgotten when the cover is made, not when it is presented.
Scene* showFor(float seconds, OLayer* layer, Action changeScene) {
  for (Node* piece : layer->children()) {
    piece->opacity = 0;
    piece->run(fadeIn(0.3f));
  }
  layer->run(after(seconds, changeScene));
  above::forgetPopUps();
  return layer->intoNewScene();
}

void presentMap() { present(above::newMapScene()); }

// The cloud may have replaced the levels meanwhile, and the chosen one may be gone.
void presentBoard() {
  if (SharedGameData::getSingleton()->levelExitFlags.levelsReplaced) return presentMap();
  // Counted only when the board really follows; the detour to the map leaves the index as it was.
  ++SharedGameData::getSingleton()->tipIndexIn;
  present(above::newBoardScene());
}

}  // namespace

Scene* TransitionTipInMapGame::scene() {
  return showFor(1, newTipCover(SharedGameData::getSingleton()->getTipSpriteIn()), presentBoard);
}

Scene* TransitionTipOutGameMap::scene() {
  return showFor(1, newTipCover(SharedGameData::getSingleton()->getTipSpriteOut()), presentMap);
}

Scene* TransitionLight::scene(int target, float delay) {
  OLayer* layer = newCover();
  addSprite(layer, "logo.png", MultiResolutionData::CenterCenterGameScene({0, 5}),
            {.z = 2, .scale = 0.85, .passOpacity = true});
  layer->blockMultitouch();
  // Any target but the map gets an empty action, so the cover itself presents nothing after the
  // delay.
  return showFor(delay, layer, target == SCENE_MAP ? Action(presentMap) : Action());
}

void rebuildMap() { present(TransitionLight::scene(SCENE_MAP, 0.3f)); }

// The loading finds its own way, and must not be cut short.
void above::openMap() {
  if (!isStartScreen(scene())) rebuildMap();
}
