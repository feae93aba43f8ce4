/*
 * Turns short names into file paths and hands them to the stage's audio, behind the player's two
 * switches. A setter applies the volume, keeps the flag and stores the setting, and init sends the
 * stored values through the same setters before it preloads. Music that is off still runs, at
 * volume 0, while effects are refused before they start. Sets of effects can be unloaded, and the
 * music of the next level brings the game's own set back.
 */
#include "app/kit/audio_manager.h"

#include <algorithm>

#include "app/kit/sound_lists.h"
#include "core/words.h"
#include "stage/audio.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

std::string musicFile(const std::string& name) { return "music_android/" + name + ".ogg"; }
std::string effectFile(const std::string& name) { return "sound_effects_android/" + name + ".ogg"; }

void remember(const char* setting, bool on) {
  store::set(setting, on);
  // Written out at once, so that the choice does not depend on a later save.
  store::flush();
}

}  // namespace

void AudioManager::init() {
  // On a first start nothing is stored and both switches come out on. The setters write that down,
  // which playMusic needs, since it takes a missing setting for off.
  setMusicEnabled(store::get(key::musicEnabled, true));
  setSoundEnabled(store::get(key::soundEnabled, true));
  preloadGameSounds();
  preloadVoiceSounds();
}

void AudioManager::setMusicEnabled(bool on) {
  audio::musicVolume(on ? 1 : 0);
  musicEnabled = on;
  remember(key::musicEnabled, on);
}

void AudioManager::setSoundEnabled(bool on) {
  audio::effectVolume(on ? 1 : 0);
  soundEnabled = on;
  remember(key::soundEnabled, on);
}

void AudioManager::playMusic(const std::string& name, bool loop) {
  if (name == "empty") return;
  const bool audible = store::get(key::musicEnabled, false);
  logf("Music :%d", audible);
  audio::music(musicFile(name), loop);
  // The music has been started all the same, so switching it on later only has to raise the
  // volume.
  if (!audible) audio::musicVolume(0);
}

void AudioManager::playMusicLevel(int level, bool) {
  // What a shortage of memory has taken comes back before the play begins.
  if (gameSoundsRemoved) preloadGameSounds();
  playMusic(level % 2 == 0 ? "music1" : "music2", true);
}

void AudioManager::stopMusic() { audio::stopMusic(); }
void AudioManager::pauseMusic() { audio::pauseMusic(); }
void AudioManager::resumeMusic() { audio::resumeMusic(); }

int AudioManager::playSoundEffect(const std::string& name, bool loop) {
  if (!soundEnabled) return 0;
  if (effectsRestricted && name != "voices/glimmerTrove" && name != "bossDazed") return 0;
  return playSoundEffect(name, loop, 1, 0);
}

int AudioManager::playSoundEffect(const std::string& name, bool loop, float, float pan) {
  const bool throttled = SharedGameData::getSingleton()->soundAllergy;
  const long now = SharedGameData::getCurrentTime();
  if (throttled) {
    // Times are whole seconds: an effect started in second 10 still counts in second 11 and drops
    // out in second 12.
    std::erase_if(recentEffects, [now](const SoundData& effect) { return effect.startTime + 2 <= now; });
    // With six effects remembered, the seventh is refused until one of them has dropped out.
    if (recentEffects.size() >= 6) {
      stage::log("IGNORE SOUND");
      return -1;
    }
  }
  // Two of the names have no file of their own here and share that of a third.
  const int id = audio::effect(effectFile(name == "cbmkw1" || name == "cbmkw2" ? "cbmkn" : name), loop, pan);
  // An effect asked for again in the same frame is still the same one.
  if (throttled && std::ranges::find(recentEffects, id, &SoundData::soundId) == recentEffects.end())
    recentEffects.push_back({id, now});
  return id;
}

void AudioManager::playSoundEffectPitchStereo(const std::string& name, float, float pan) {
  if (soundEnabled && !effectsRestricted) playSoundEffect(name, false, 1, pan);
}

void AudioManager::stopSoundEffect(const std::string&) { audio::stopEffects(); }
void AudioManager::stopAllSoundEffects() { audio::stopEffects(); }
void AudioManager::setEffectsVolume(float volume) { audio::effectVolume(volume); }
float AudioManager::getOffsetForKey(const std::string& name) const { return name == "drop1" ? 0.1f : 0; }

void AudioManager::preloadSound(const std::string& name) { audio::preload(effectFile(name)); }
void AudioManager::unloadSound(const std::string& name) { audio::unload(effectFile(name)); }

void AudioManager::preloadGameSounds() {
  for (const auto list : {sounds::ofTheGame, sounds::rare}) {
    for (const std::string& name : splitWords(list)) preloadSound(name);
  }
  // Cleared here so that playMusicLevel does not load the set again at every level.
  gameSoundsRemoved = false;
}

// The files are named after the praise words, without their exclamation marks.
void AudioManager::preloadVoiceSounds() {
  for (int i = 1; i <= 20; ++i) {
    const std::string praise = SharedGameData::getVoiceExpression(i);
    // "Great!" would load voices/Great. Without an exclamation mark find gives npos, and substr
    // then keeps the whole word.
    preloadSound("voices/" + praise.substr(0, praise.find('!')));
  }
}

void AudioManager::removeAllSounds() {
  for (const auto list : {sounds::ofTheGame, sounds::rare}) {
    for (const std::string& name : splitWords(list)) unloadSound(name);
  }
  // Tells playMusicLevel to load the game's set again. The flag does not cover the map's sounds,
  // and the praise voices are not unloaded here.
  gameSoundsRemoved = true;
  removeAllMapSounds();
}

void AudioManager::removeAllMapSounds() {
  for (const std::string& name : splitWords(sounds::ofTheMap)) unloadSound(name);
}
