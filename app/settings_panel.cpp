/*
 * Shows the gear and runs its fan of four buttons for home, more settings, sound and music.
 * mainButtonCallback flips isOpen and calls showSettings or hideSettings; both take half a second,
 * during which the gear is disabled, and end in a callback that enables it again. Opening lays a
 * shade and a panel that catches touches over the screen and suspends the screen's parts; closing
 * resumes them and removes what was added. The buttons are made anew at each opening, while the
 * sound and music states stay in this object.
 */
#include "app/settings_panel.h"

#include "app/above.h"
#include "app/kit/kit.h"
#include "app/transition.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"

using namespace stage;

namespace {

constexpr int panelTag = 10, fanTag = 30, shadeTag = 40;
constexpr int hudTag = 2;  // in the board's scene
constexpr char gearFrame[] = "settings/button.png";

// In the order of Settings::fanButtons().
struct FanPlace {
  Vec2 withHome, withoutHome;  // from the gear
  float flight, bobDelay;
};
// Each bobDelay is at least as long as its flight, 0.4 for 0.4 in the third row, so that the
// bobbing does not begin while the button still flies out. No flight may exceed the 0.5 seconds
// after which the buttons are enabled or, on closing, their menu is removed.
constexpr FanPlace fanPlaces[] = {
    {.withHome = {90, 0}, .withoutHome = {0, 0}, .flight = 0.2f, .bobDelay = 1.2f},
    {.withHome = {70, 37}, .withoutHome = {80, 7}, .flight = 0.3f, .bobDelay = 0.8f},
    {.withHome = {8, 90}, .withoutHome = {12, 72}, .flight = 0.4f, .bobDelay = 0.4f},
    {.withHome = {45, 72}, .withoutHome = {53, 43}, .flight = 0.5f, .bobDelay = 1.6f},
};

const char* soundFrame(bool on) { return on ? "settings/soundOn.png" : "settings/soundOff.png"; }
const char* musicFrame(bool on) { return on ? "settings/musicOn.png" : "settings/musicOff.png"; }

void flyOut(Node* button, Vec2 to, const FanPlace& place) {
  button->scale = 0;
  button->run(seq(moveTo(to, place.flight).easeIn(2), [] { playSound("setIn"); }));
  button->run(all(rotateBy(-360, place.flight), scaleTo(0.9, place.flight)).easeIn(2));
  button->run(
      after(place.bobDelay, forever(moveTo(to - Vec2{0, 2}, 1).easeInOut(2), moveTo(to + Vec2{0, 2}, 1).easeInOut(2))));
}

void flyBack(Node* button, Vec2 to, float flight) {
  button->run(seq(
      moveTo(to, flight).easeIn(2), [] { playSound("setOut"); }, removeSelf()));
  button->run(all(rotateBy(360, flight), scaleTo(0, flight)).easeIn(2));
}

// All that the screen and its HUD are made of.
std::vector<Node*> partsOfScreen() {
  std::vector<Node*> parts;
  for (const int tag : {MAP_LAYER_TAG, hudTag}) {
    // A layer that the scene lacks is passed over, so a screen without a HUD gives only its own
    // parts.
    const Node* layer = scene() ? scene()->child(tag) : nullptr;
    if (layer) parts.insert(parts.end(), layer->children().begin(), layer->children().end());
  }
  return parts;
}

}  // namespace

Settings* Settings::create(Node* parent, int mode) { return parent->add(make<Settings>(mode), 10000, SETTINGS_TAG); }

Settings::Settings(int mode)
    : mode(mode),
      soundOn(AudioManager::getSingleton()->isSoundEnabled()),
      musicOn(AudioManager::getSingleton()->isMusicEnabled()) {
  passOpacity = true;
  gearButton = CustomMenuItemSprite::create(gearFrame, [this] { mainButtonCallback(); });
  gearButton->position = MultiResolutionData::LeftBottom(gearButton->size, {2, 0});
  gearMenu = addInMenu(this, gearButton, 10, SETTINGS_TAG);
}

void Settings::lockSettings() {
  gearMenu->enabled = false;
  gearButton->setNormalImage(make<Sprite>("settings/buttonDisabled.png"));
}

void Settings::unlockSettings() {
  gearMenu->enabled = true;
  gearButton->setNormalImage(make<Sprite>(gearFrame));
}

void Settings::mainButtonCallback() {
  gearButton->setEnabled(false);
  isOpen = !isOpen;
  if (isOpen) return showSettings();
  hideSettings();
  panelNode->run(after(0.3f, removeSelf()));
}

void Settings::showSettings() {
  add(make<ColourLayer>(Rgba{0, 0, 0, 0}), 1, shadeTag)->run(fadeTo(180, 0.5f));

  // A touch beside the buttons closes the fan, once it has opened.
  panelNode = add(make<Node>(), 1, panelTag);
  const auto close = [this](Touch) {
    // While the fan moves the gear is disabled, so a touch is swallowed but closes nothing; the
    // same test keeps a second touch from reopening a fan that is closing.
    if (isOpen && gearButton->enabled()) mainButtonCallback();
  };
  panelNode->listen({.began = [](Touch) { return true; }, .ended = close, .swallow = true});

  addFanButtons();
  run(after(0.5f, [this] { enableAllButtonCallback(); }));
  for (Node* part : partsOfScreen()) {
    // This node must go on running, or the timer just set would stand still and the gear would
    // stay disabled.
    if (part != this) part->suspend();
  }
}

void Settings::addFanButtons() {
  homeButton = CustomMenuItemSprite::create("settings/home.png", [this] { backButtonCallbackGameScene(); });
  if (mode == inEventWorld && ParallelManager::getSingleton()->getIsParallel()) {
    homeButton->setCallback([this] { backButtonCallbackMainMap(); });
  }
  // On the map the home button is still made and only hidden, because places are matched to
  // buttons by their order: the plus button must take the second place, which there is 80, 7 from
  // the gear.
  homeButton->visible = mode != onMap;
  moreButton = CustomMenuItemSprite::create("settings/plus.png", [this] { moreCallback(); });
  soundButton = CustomMenuItemSprite::create(soundFrame(soundOn), [this] { soundButtonCallback(); });
  musicButton = CustomMenuItemSprite::create(musicFrame(musicOn), [this] { musicButtonCallback(); });
  soundButton->position = musicButton->position = gearButton->position;

  auto* fan = add(make<Menu>(), 9, fanTag);
  const FanPlace* place = fanPlaces;
  for (auto* button : fanButtons()) {
    fan->add(button)->setEnabled(false);
    flyOut(button, gearButton->position + (mode == onMap ? place->withoutHome : place->withHome), *place);
    ++place;
  }
}

void Settings::hideSettings() {
  const FanPlace* place = fanPlaces;
  for (auto* button : fanButtons()) {
    button->setEnabled(false);
    flyBack(button, gearButton->position, place++->flight);
  }
  run(after(0.5f, [this] { enableButtonCallback(); }));
  if (Node* shade = child(shadeTag)) shade->run(seq(fadeOut(0.5f), removeSelf()));
  for (Node* part : partsOfScreen()) part->resume();
}

void Settings::soundButtonCallback() {
  soundOn = !soundOn;
  AudioManager::getSingleton()->setSoundEnabled(soundOn);
  soundButton->setFrame(soundFrame(soundOn));
}

void Settings::musicButtonCallback() {
  musicOn = !musicOn;
  AudioManager::getSingleton()->setMusicEnabled(musicOn);
  musicButton->setFrame(musicFrame(musicOn));
}

// The popup goes two levels up, so this node's parent needs a parent of its own.
void Settings::moreCallback() { above::showPopUpOn(MORE_SETTINGS, parent()->parent()); }

void Settings::backButtonCallbackGameScene() { above::showPopUpOn(EXIT, parent()->parent()); }

void Settings::backButtonCallbackMainMap() {
  ParallelManager::getSingleton()->setIsParallel(false);
  rebuildMap();
}

// The fan has closed: its buttons are gone, and their menu goes too.
void Settings::enableButtonCallback() {
  // The button pointers are not reset here; they may be used again only after addFanButtons has
  // filled them.
  remove(fanTag);
  gearButton->setEnabled(true);
}

void Settings::enableAllButtonCallback() {
  gearButton->setEnabled(true);
  for (auto* button : fanButtons()) button->setEnabled(true);
}
