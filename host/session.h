// The whole game without a window, with a clock that moves only when it is told to: what scripts and tests play on.
// Time, date and the random stream are fixed, so the same steps give the same game.
#pragma once

#include <cstdio>
#include <functional>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "app/application.h"
#include "host/java_side.h"
#include "host/options.h"

// A step cannot be done; the text says why.
struct StepError : std::runtime_error {
  using runtime_error::runtime_error;
};

class Session {
 public:
  static constexpr long long firstMoment = 1767268800;  // noon on 1 January 2026

  explicit Session(Options options = {});
  ~Session();
  Session(const Session&) = delete;

  void becomePlayer(int level);  // before the launch
  void launch();                 // unless that has happened; every step that needs the game begins with it
  bool arrive();                 // launches, and waits for the end of splash and loading; false when that was over
  void endProcess();             // as a kill does: only what was written is there at the next launch
  void restart();                // that, and the next launch
  void away(long long seconds);

  void pass(float seconds);
  bool passUntil(const std::function<bool()>& done, float seconds = 60);  // false when the time ran out

  void look();  // as long as a player needs to see what his last touch has done

  // Touches that take a finger's time. True when something on the screen followed the finger.
  bool tap(stage::Vec2 at);
  bool drag(stage::Vec2 from, stage::Vec2 to);

  std::vector<std::string> takeLog();  // the lines since the last call
  std::string takeMissing();           // pictures, sounds, fonts and texts that were asked for in vain; empty if none

  const Options options;
  const std::string folder;          // the player's progress
  std::FILE* terminal = stdout;      // where `look` prints
  std::FILE* logFile = nullptr;      // if there is one, lines go there and are not kept
  std::optional<JavaSide> javaSide;  // with --java

 private:
  void frame();
  void hear(std::string_view line);

  GameApp app;
  bool launched = false;
  long long frames = 0;
  std::mutex hearing;  // other threads log too
  std::vector<std::string> lines;
  std::string missing;
};
