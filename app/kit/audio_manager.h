// All music and sound effects, by their short names, behind the player's two switches.
#pragma once

#include <string>
#include <vector>

#include "core/singleton.h"

class AudioManager : public Singleton<AudioManager> {
 public:
  static constexpr const char* OPEN_CHEST_SOUND = "chestOpenEffect";

  void init();

  void setMusicEnabled(bool on);  // music that is off plays on in silence
  void setSoundEnabled(bool on);
  bool isMusicEnabled() const { return musicEnabled; }
  bool isSoundEnabled() const { return soundEnabled; }

  void playMusic(const std::string& name, bool loop);  // "empty" changes nothing
  void playMusicLevel(int level, bool = true);
  void stopMusic();
  void pauseMusic();
  void resumeMusic();

  // The sound's id; 0 when effects are off or restricted, -1 when too many started for a player with a sound allergy.
  int playSoundEffect(const std::string& name, bool loop = false);
  int playSoundEffect(const std::string& name, bool loop, float pitch, float pan);  // asks no switch or restriction
  void playSoundEffectPitchStereo(const std::string& name, float pitch, float pan);
  void stopSoundEffect(const std::string& name);  // stops all of them
  void stopAllSoundEffects();
  void setEffectsVolume(float volume);
  float getOffsetForKey(const std::string& name) const;  // seconds by which the board shifts this effect

  void preloadSound(const std::string& name);
  void unloadSound(const std::string& name);
  void preloadGameSounds();
  void preloadVoiceSounds();
  void removeAllSounds();
  void removeAllMapSounds();

  bool effectsRestricted = false;  // only the title's voice and the dazed boss are heard
  bool mapMusicOn = false;         // set by the map, cleared by the board

 private:
  struct SoundData {
    int soundId;
    long startTime;  // Unix seconds
  };

  bool musicEnabled = true, soundEnabled = true;
  bool gameSoundsRemoved = false;
  std::vector<SoundData> recentEffects;
};

inline int playSound(const std::string& name) { return AudioManager::getSingleton()->playSoundEffect(name); }
