// The sounds that the rules engine writes into its timeline.
#include "app/kit/kit.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"

void GameScene::SoundEffects(float start, std::string name, float count, float pan) {
  const float wait = start * stepSeconds;
  if (name == "cbomb")  // until the bomb goes off
    return actionNode->run(after(wait, [] { AudioManager::getSingleton()->playSoundEffect("cbombLoop", true); }));
  if (name == "tpd" || name == "tpa" || name == "tpdc" || name == "tpac") return;
  // With a boss the name changes, so the character's greeting in PlaySoundsCallback, which waits
  // for "letsplay", is left out as well. With lessons pending and no boss nothing is played.
  if (name == "letsplay") {
    if (bossActive)
      name = "bossIntro";
    else if (!TutorialManager::getSingleton()->pendingSteps.empty())
      return;
  }
  actionNode->run(after(wait - OffsetForKey(name), [=, this] { PlaySoundsCallback(name, count, pan); }));
}

void GameScene::PlaySoundsCallback(const std::string& name, float count, float pan) {
  if (name == "letsplay") HelperAdd::animateVippa(shelfCharacter, 0, 1.3f);
  AudioManager::getSingleton()->playSoundEffectPitchStereo(name, count, pan);
}

float GameScene::OffsetForKey(const std::string& name) { return AudioManager::getSingleton()->getOffsetForKey(name); }

void GameScene::undoStopCallback() {
  // Stopping comes first, or it would silence the rewind sound too.
  AudioManager::getSingleton()->stopAllSoundEffects();
  playSound("rewind3");
}
