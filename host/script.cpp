#include "host/script.h"

#include <fstream>
#include <iostream>
#include <sstream>

#include "stage/stage.h"

using namespace stage;

namespace {

constexpr float dragSeconds = 0.2f;
constexpr int dragSteps = 6;

void drag(Vec2 from, Vec2 to) {
  input::down(0, from);
  for (int i = 1; i <= dragSteps; ++i) {
    pass(dragSeconds / dragSteps);
    input::move(0, from + (to - from) * (float(i) / dragSteps));
  }
  input::up(0, to);
}

bool play(std::istringstream line) {
  std::string word, text;
  Vec2 at, to;
  float seconds;
  line >> word;
  if (word.empty() || word[0] == '#') return true;
  if (word == "tap" && line >> at.x >> at.y) {
    input::tap(at);
  } else if (word == "drag" && line >> at.x >> at.y >> to.x >> to.y) {
    drag(at, to);
  } else if (word == "key" && line >> text && text == "back") {
    input::key(Key::back);
  } else if (word == "type" && std::getline(line >> std::ws, text)) {
    input::type(text);
  } else if (word == "wait" && line >> seconds) {
    pass(seconds);
  } else if (word == "shot" && line >> text) {
    return shot().save(text);
  } else {
    return false;
  }
  return true;
}

}  // namespace

bool playScript(const std::string& file) {
  std::ifstream script(file);
  if (!script) std::cerr << file << ": cannot be read\n";
  bool fine = bool(script);
  std::string line;
  for (int number = 1; fine && std::getline(script, line); ++number) {
    fine = play(std::istringstream(line));
    if (!fine) std::cerr << file << ":" << number << ": cannot be played: " << line << "\n";
  }
  return fine;
}
