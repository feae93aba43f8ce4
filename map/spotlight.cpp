#include "map/spotlight.h"

#include "map/map_layer.h"

using namespace stage;

namespace {

constexpr int shadeZ = 60, contentZ = 61;
constexpr int shadeTag = 111, boxTag = 1111, speechTag = 10, skipTag = 10;

Node* addSpeakingMascot(Node* content, const std::string& speech, bool onTop) {
  auto* mascot = addSprite(content, "tutorials/body.png", {}, {.z = 1, .opacity = 0, .passOpacity = true});
  mascot->position = onTop ? MultiResolutionData::leftTop(mascot->size, {10, -25})
                           : MultiResolutionData::leftCenter(mascot->size, {10, 25});
  mascot->run(after(0.3f, fadeIn(0.2f)));

  auto* box = addNineSlice(content, "tutbox.png", {242.5f, 84.5f}, mascot->position + Vec2{130, -5},
                           {.tag = boxTag, .opacity = 0, .passOpacity = true});
  box->run(after(1, fadeIn(0.2f)));

  // The label is fitted to the whole text, then emptied and typed.
  auto* words =
      HelperAdd::addText(box, box->centre() + Vec2{13, 0}, speech,
                         {.size = 10, .colour = colour::black, .z = 12, .tag = speechTag, .shrinkTo = {180, 55}});
  words->setText("");
  words->run(after(1.2f, ProgressiveTypingLetters(speech, 0.018f * speech.size())));
  return box;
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
  auto skip = [cutout = shade->parent(), content = content, then] {
    content->remove();
    cutout->remove();
    then();
  };
  auto* button = HelperAdd::addButton(box, box->size.at(0.74f, 0), localisedText(text::skip),
                                      {.frame = "blue_button.png", .scale = 0.65f, .tag = skipTag}, skip);
  button->run(forever(scaleTo({0.65f, 0.6f}, 0.5f).easeInOut(2), scaleTo({0.6f, 0.65f}, 1).easeInOut(2)));
  addSprite(box, "next_btn_speech.png", {0.73f * box->size.w, 3});
}
