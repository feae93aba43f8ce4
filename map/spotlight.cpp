/*
 * Dims the map and lets a mascot speak above the dimming. The constructor hands the still empty
 * `holes` layer to the Cutout that wraps the shade, so sprites which addHole puts there later
 * shape the same cutout, while `content` lies one step higher, outside it.
 */
#include "map/spotlight.h"

#include "app/kit/speech.h"
#include "map/map_layer.h"

using namespace stage;

namespace {

constexpr int shadeZ = 60, contentZ = 61;
constexpr int shadeTag = 111;

Node* addSpeakingMascot(Node* content, const std::string& speech, bool onTop) {
  Vec2 at = onTop ? MultiResolutionData::leftTop(teacherSize(), {10, -25})
                  : MultiResolutionData::leftCenter(teacherSize(), {10, 25});
  return addTeacher(content, at, speech, 180);
}

}  // namespace

Spotlight::Spotlight(MapLayer& map, const std::string& speech, const SpotlightStyle& style) : holes(make<Layer>()) {
  map.lockGear(true);
  auto* cutout = map.add(make<Cutout>(holes, 0.1f), shadeZ, style.shadeTag);
  shade = cutout->add(make<ColourLayer>(Rgba{0, 0, 0, 0}), 1, shadeTag);
  shade->run(fadeTo(200, 0.5f));
  content = map.add(make<Layer>(), contentZ, style.contentTag);
  box = addSpeakingMascot(content, speech, style.mascotOnTop);
}

Sprite* Spotlight::addHole(const std::string& frame, Vec2 world, Scale scale) {
  return addSprite(holes, frame, world, {.scale = scale});
}

void Spotlight::addSkip(std::function<void()> then) {
  // Copies the node pointers instead of `this`, so the button does not depend on the Spotlight
  // handle still existing.
  auto skip = [cutout = shade->parent(), content = content, then] {
    content->remove();
    cutout->remove();
    then();
  };
  addSpeechButton(box, localisedText(text::skip), "blue_button.png", skip);
}
