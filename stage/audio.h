// Music and sound effects, by file name through the search folders.
#pragma once

#include <functional>
#include <string>

namespace stage::audio {

void music(const std::string& file, bool loop);  // replaces the music that plays
void stopMusic();
void pauseMusic();
void resumeMusic();
void musicVolume(float volume);                                         // 0 to 1
int effect(const std::string& file, bool loop = false, float pan = 0);  // above 0 when it plays; pan -1 to 1
void stopEffects();
bool looping();  // an effect plays that only stopEffects() ends
void effectVolume(float volume);
void preload(const std::string& file);
void unload(const std::string& file);
void spy(std::function<void(const std::string& file, bool loop)> heard);  // for tests: every file that would sound
void reset();                                                             // silence, nothing loaded

}  // namespace stage::audio
