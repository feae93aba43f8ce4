#include "stage/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "stage/files.h"
#include "stage/log.h"
#include "stage/tree.h"
#include "stage/worker.h"

namespace stage::audio {
namespace {

constexpr int channels = 32;

// Opened at the first sound. Without a device everything else goes on as usual.
bool device() {
  static const bool open = [] {
    bool works = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
    if (works) {
      Mix_AllocateChannels(channels);
    } else {
      logf("There is no sound: %s", SDL_GetError());
    }
    return works;
  }();
  return open;
}

class Sound {
 public:
  explicit Sound(std::string file) : file(std::move(file)) {}
  ~Sound() {
    if (chunk) Mix_FreeChunk(chunk);
  }

  // Loads at the first call; who asks meanwhile on another thread waits for it.
  bool ready() {
    std::call_once(loading, [this] {
      std::string path = files::find(file);
      if (device() && !path.empty()) {
        SDL_RWops* bytes = SDL_RWFromFile(path.c_str(), "rb");
        if (bytes) chunk = Mix_LoadWAV_RW(bytes, 0);  // would not close a broken file
        if (bytes) SDL_RWclose(bytes);
      }
      audible = device() ? chunk != nullptr : !path.empty();
      if (!audible) logf("Cannot play %s", file.c_str());
    });
    return audible;
  }

  Mix_Chunk* chunk = nullptr;

 private:
  std::string file;
  std::once_flag loading;
  bool audible = false;
};

struct Player {
  std::map<std::string, std::shared_ptr<Sound>> sounds;
  std::array<std::shared_ptr<Sound>, channels> playing;  // keeps an unloaded sound to its end
  Mix_Music* music = nullptr;
  std::function<void(const std::string&, bool)> spy;
  bool looping = false;
  int started = 0;
  std::map<std::pair<std::string, bool>, int> startedNow;  // numbers of the effects that began in this frame
  unsigned frame = 0;
  Worker loader;

  const std::shared_ptr<Sound>& sound(const std::string& file) {
    auto& sound = sounds[file];
    if (!sound) sound = std::make_shared<Sound>(file);
    return sound;
  }

  void dropEnded() {
    for (int i = 0; i < channels; ++i) {
      if (playing[i] && !Mix_Playing(i)) playing[i] = nullptr;
    }
  }

  bool play(const std::shared_ptr<Sound>& sound, bool loop, float pan) {
    dropEnded();
    auto free = std::ranges::find(playing, nullptr);
    if (free == playing.end()) return false;
    int channel = static_cast<int>(free - playing.begin());
    auto side = [](float share) { return static_cast<uint8_t>(255 * std::clamp(share, 0.f, 1.f)); };
    Mix_SetPanning(channel, side(1 - pan), side(1 + pan));
    if (Mix_PlayChannel(channel, sound->chunk, loop ? -1 : 0) < 0) return false;
    *free = sound;
    return true;
  }
};

Player& player() {
  static Player& it = *new Player;
  return it;
}

// The mixer only adds up: without some room above it, a loud effect on a beat of the music would be clipped.
int loudness(float volume) {
  constexpr float full = 0.75f * MIX_MAX_VOLUME;
  return static_cast<int>(full * std::clamp(volume, 0.f, 1.f));
}

}  // namespace

void music(const std::string& file, bool loop) {
  stopMusic();
  std::string path = files::find(file);
  if (device() && !path.empty()) player().music = Mix_LoadMUS(path.c_str());
  bool plays = device() ? player().music && Mix_PlayMusic(player().music, loop ? -1 : 0) == 0 : !path.empty();
  if (!plays) return logf("Cannot play %s", file.c_str());
  if (player().spy) player().spy(file, loop);
}

void stopMusic() {
  if (auto* old = std::exchange(player().music, nullptr)) Mix_FreeMusic(old);
}

void pauseMusic() {
  if (player().music) Mix_PauseMusic();
}

void resumeMusic() {
  if (player().music) Mix_ResumeMusic();
}

void musicVolume(float volume) {
  if (device()) Mix_VolumeMusic(loudness(volume));
}

// A file starts once a frame: equal sounds add up to a louder one, which would be clipped.
int effect(const std::string& file, bool loop, float pan) {
  auto& it = player();
  if (std::exchange(it.frame, Tree::frame) != Tree::frame) it.startedNow.clear();
  int& number = it.startedNow[{file, loop}];
  if (number) return number;
  auto sound = it.sound(file);
  if (!sound->ready() || (device() && !it.play(sound, loop, pan))) return 0;
  number = ++it.started;
  it.looping |= loop;
  if (it.spy) it.spy(file, loop);
  return it.started;
}

bool looping() { return player().looping; }

void stopEffects() {
  player().looping = false;
  player().startedNow.clear();
  if (!device()) return;
  Mix_HaltChannel(-1);
  player().dropEnded();
}

void effectVolume(float volume) {
  if (device()) Mix_Volume(-1, loudness(volume));
}

void preload(const std::string& file) {
  device();  // not to be opened by the loader's thread
  player().loader.add([sound = std::weak_ptr(player().sound(file))] {
    if (auto wanted = sound.lock()) wanted->ready();
  });
}

void unload(const std::string& file) {
  player().dropEnded();
  player().sounds.erase(file);
}

void spy(std::function<void(const std::string&, bool)> heard) { player().spy = std::move(heard); }

void reset() {
  auto& it = player();
  it.spy = nullptr;
  it.started = 0;
  it.startedNow.clear();
  it.looping = false;
  stopMusic();
  if (Mix_QuerySpec(nullptr, nullptr, nullptr)) {
    stopEffects();
    effectVolume(1);
    musicVolume(1);
  }
  it.sounds.clear();
}

}  // namespace stage::audio
