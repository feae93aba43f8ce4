// The two shows of a won level: the logo when the goals are met, and the banner when the bonus moves are spent.
#include "app/kit/above.h"
#include "app/kit/kit.h"
#include "app/settings_panel.h"
#include "board/hud/hud.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// One word of the logo rushes in, brakes in the middle, takes a run-up and leaves. Direction 1 is to the right.
void flyLogo(Node* layer, const char* frame, float y, float direction) {
  // x is the word's right edge with direction 1 and its left edge with -1, so one set of numbers
  // serves both ways. For a word 200 wide in a window 400 wide, offScreen is 400: the leading edge
  // starts at -400, rests at 100, which centres the word, and ends at 400, when the trailing edge
  // has just left the window.
  float width = frameSize(frame).w, offScreen = MultiResolutionData::getWinSize().w / 2 + width;
  auto at = [=](float x) { return MultiResolutionData::CenterCenter({x * direction, y}); };
  Vec2 rest = at(width / 2), nudge{20 * direction, 0};
  addSprite(layer, frame, at(-offScreen), {.anchor = {direction > 0 ? 1.0f : 0.0f, 0.5f}})
      ->run(after(0.4f, moveTo(rest, 0.34f), all(scaleTo({0.9f, 1}, 0.085f), moveTo(rest + nudge, 0.085f)),
                  all(scaleTo(1, 0.085f), moveTo(rest, 0.085f)), delay(1.36f), moveTo(rest - nudge, 0.255f),
                  moveTo(at(offScreen), 0.255f)));
}

// All falls silent for the voice that calls the game's name.
Action logoSounds(Node* mascot) {
  AudioManager* audio = AudioManager::getSingleton();
  auto hush = [=] {
    // The flag stays up for 0.7 seconds, past the call at 0.3. This same sequence lowers it and
    // brings the music back, so whoever stops the action early has to do both.
    audio->stopMusic();
    audio->stopAllSoundEffects();
    audio->effectsRestricted = true;
  };
  auto call = [=] {
    if (mascot) HelperAdd::animateVippa(mascot, 0, 1.5f);
    playSound("voices/glimmerTrove");
  };
  return seq(hush, after(0.3f, call), after(0.4f, [=] { audio->effectsRestricted = false; }),
             after(2, [=] { audio->playMusic("super", true); }));
}

void addWinBanner(Node* shade) {
  Vec2 centre = MultiResolutionData::CenterCenter();
  auto* banner = addSprite(shade, "banner_back.png", centre, {.anchor = {1, 0.5f}, .opacity = 0, .passOpacity = true});
  // In the banner's own coordinates this is its right edge, which the anchor puts on the centre of
  // the screen; the mirrored half starts from there.
  Vec2 middle = banner->size.at(1, 0.5f);
  addSprite(banner, "banner_back.png", middle, {.anchor = {0, 0.5f}, .flipX = true});
  HelperAdd::addTextTitles(banner, middle, localisedText(text::youWin),
                           {.size = 20, .outline = 1, .outlineColour = colour::berry, .z = 10});

  auto* dome = addSprite(banner, "winDome.png", middle + Vec2{0, 30}, {.z = -1, .anchor = {0.5f, 0}});
  HelperAdd::addSpineVippa(banner, middle + Vec2{0, 27}, Mood::surprised);
  for (Vec2 spot : {Vec2{0.72f, 0.65f}, Vec2{0.34f, 0.5f}, Vec2{0.6f, 0.72f}})
    HelperAdd::addFireworkAnim(dome, dome->size.at(spot.x, spot.y));

  banner->run(seq(fadeIn(0.1f), delay(1.9f), fadeOut(0.1f)));
  // The banner begins to fade at 0.1 + 1.9 = 2 seconds; at that moment the dome goes without a
  // fade, and the fireworks go with it as its children.
  dome->run(after(2, removeSelf()));
}

}  // namespace

// The duration counts steps and holds back just the boss; the logo starts at once.
void GameScene::addWinAnimation(float duration) {
  secureWin(*this);
  initPowerUps();
  disabletouch();
  if (bossActive) {
    float showSeconds = duration * stepSeconds;
    actionNode->run(after(showSeconds, sound("bossDazed")));
    HelperAdd::animateBoss(shelfCharacter, showSeconds, 0.2f, BOSS_DAZED);
  }

  Node* gear = hudLayer->child(SETTINGS_TAG);
  // Just in front of the settings button, or, without one, in front of the shade that
  // LevelComplete puts at 10000.
  Node* layer = hudLayer->add(make<Layer>(), gear ? gear->z() + 1 : 10001);
  // The sounds also measure the layer's life: it goes after 0.3 + 0.4 + 2 = 2.7 seconds, and the
  // words with it.
  layer->run(seq(logoSounds(shelfCharacter), removeSelf()));
  flyLogo(layer, "logo_glimmer.png", 60, 1);
  flyLogo(layer, "logo_trove.png", -20, -1);
}

void GameScene::won(float start) {
  actionNode->run(after(start * stepSeconds, [this] { LevelComplete(); }));
}

void GameScene::LevelComplete() {
  secureWin(*this);
  Node* shade = hudLayer->add(make<ColourLayer>(Rgba{0, 0, 0, 0}), 10000);
  // 0.1 + 2.1 + 0.1 = 2.3 seconds, the wait before the pop-up opens below; change the two
  // together.
  shade->run(seq(fadeTo(100, 0.1f), delay(2.1f), fadeOut(0.1f), removeSelf()));
  addWinBanner(shade);

  auto fanfare = [] {
    AudioManager::getSingleton()->stopMusic();
    playSound("win");
  };
  actionNode->run(seq(fanfare, after(2.3f, [this] { LevelCompletePopUp(); })));
  actionNode->run(after(1, sound("win2")));
}

void GameScene::closeCallback() {
  SharedGameData::getSingleton()->levelExitFlags.reopenLevelStart = false;
  present(above::newMapScene());
}
