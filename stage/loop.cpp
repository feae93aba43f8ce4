// The program's loop: the window's events become touches, keys and typing, and every frame gets its time.
#include <SDL.h>

#include <chrono>
#include <cstdlib>
#include <mutex>
#include <optional>
#include <thread>

#include "stage/frame.h"
#include "stage/input.h"
#include "stage/log.h"
#include "stage/tree.h"

namespace stage {
namespace {

using Clock = std::chrono::steady_clock;
constexpr double longest = 0.1;  // a halt or the long building of a scene is not made up for
// Less than a refresh of the screen: a sleep may end late.
constexpr auto frameTime = std::chrono::milliseconds(16);
constexpr SDL_FingerID mouse = -1;

// Which finger of the system has which number: always the lowest that is free.
class Fingers {
 public:
  int down(SDL_FingerID id) {
    const int known = number(id);
    if (known >= 0) return known;
    size_t free = 0;
    while (free < ids.size() && ids[free]) ++free;
    if (free == ids.size()) ids.emplace_back();
    ids[free] = id;
    return int(free);
  }
  int number(SDL_FingerID id) const {
    for (size_t i = 0; i < ids.size(); ++i) {
      if (ids[i] == id) return int(i);
    }
    return -1;
  }
  int up(SDL_FingerID id) {
    const int gone = number(id);
    if (gone >= 0) ids[size_t(gone)].reset();
    return gone;
  }

 private:
  std::vector<std::optional<SDL_FingerID>> ids;
};

Vec2 world(float x, float y) {  // from fractions of the window, y down
  const Size size = view::size(), window = view::windowPixels();
  const Rect picture = view::fitted();
  return {(x * window.w - picture.at.x) / picture.size.w * size.w,
          ((1 - y) * window.h - picture.at.y) / picture.size.h * size.h};
}

// What other threads have to do with the loop. Never torn down.
struct Door {
  std::mutex wishing;
  std::vector<bool> wishes;  // to be away, in their order
  std::recursive_timed_mutex frame;
  std::atomic<bool> exiting = false;
};

Door& door() {
  static Door& it = *new Door;
  return it;
}

std::vector<bool> takeWishes() {
  std::lock_guard lock(door().wishing);
  return std::exchange(door().wishes, {});
}

// When another thread ends the process, the frame under way is finished and no other begins: what is torn down from
// here on is not in use. A frame that waits for that very thread is not waited for long.
void stopForExit() {
  if (door().exiting.exchange(true)) return;
  if (door().frame.try_lock_for(std::chrono::seconds(2))) door().frame.unlock();
}

Vec2 world(Uint32 window, int x, int y) {
  int w = 0, h = 0;
  if (SDL_Window* found = SDL_GetWindowFromID(window)) SDL_GetWindowSize(found, &w, &h);
  return w > 0 && h > 0 ? world(float(x) / float(w), float(y) / float(h)) : Vec2{};
}

class Loop {
 public:
  explicit Loop(App& app) : app(app) {}

  void handle(const SDL_Event& event) {
    switch (event.type) {
      case SDL_QUIT:
        ending = true;
        return quit();
      case SDL_APP_WILLENTERBACKGROUND:
        return background(true);
      case SDL_APP_DIDENTERFOREGROUND:
        return background(false);
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) background(true);
        if (event.window.event == SDL_WINDOWEVENT_RESTORED) background(false);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) letGo();
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED && view::hasTurnedUpright()) app.turned();
        return;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT) return;
        return touch(event.type == SDL_MOUSEBUTTONDOWN ? SDL_FINGERDOWN : SDL_FINGERUP, mouse,
                     world(event.button.windowID, event.button.x, event.button.y));
      case SDL_MOUSEMOTION:
        if (event.motion.which == SDL_TOUCH_MOUSEID) return;
        return touch(SDL_FINGERMOTION, mouse, world(event.motion.windowID, event.motion.x, event.motion.y));
      case SDL_FINGERDOWN:
      case SDL_FINGERUP:
      case SDL_FINGERMOTION:
        return touch(event.type, event.tfinger.fingerId, world(event.tfinger.x, event.tfinger.y));
      case SDL_RENDER_DEVICE_RESET:
        return view::contextLost();  // a phone has taken the context away
      case SDL_TEXTINPUT:
        return input::type(event.text.text);
      case SDL_KEYDOWN:
        if (event.key.keysym.sym == SDLK_BACKSPACE) input::erase();
        return;
      case SDL_KEYUP:
        if (event.key.keysym.sym == SDLK_ESCAPE || event.key.keysym.sym == SDLK_AC_BACK) input::key(Key::back);
        return;
    }
  }

  // A phone holds a resting game in here. Other threads may end the process meanwhile.
  bool next(SDL_Event& event, std::unique_lock<std::recursive_timed_mutex>& frame) {
    if (!away) return SDL_PollEvent(&event);
    frame.unlock();
    const bool found = SDL_PollEvent(&event);
    frame.lock();
    return found && !door().exiting;
  }

  // A phone tells it twice, as a window and as an application.
  void background(bool on) {
    if (away == on || (ending && !on)) return;  // who swipes a resting game away does not come back to it
    away = on;
    letGo();
    on ? app.background() : app.foreground();
  }

 private:
  // Nobody tells a resting game, or a window without the focus, when the fingers are lifted.
  void letGo() {
    fingers = {};
    Tree::cancelTouches();
  }

  void touch(Uint32 what, SDL_FingerID id, Vec2 at) {
    if (what == SDL_FINGERDOWN) return input::down(fingers.down(id), at);
    const int number = what == SDL_FINGERUP ? fingers.up(id) : fingers.number(id);
    if (number < 0) return;
    what == SDL_FINGERUP ? input::up(number, at) : input::move(number, at);
  }

  App& app;
  Fingers fingers;
  bool away = false, ending = false;
};

}  // namespace

void quit() { Tree::quitting = true; }

void setAway(bool away) {
  std::lock_guard lock(door().wishing);
  door().wishes.push_back(away);
}

int run(App& app) {
  std::atexit(stopForExit);
  std::unique_lock frame(door().frame);
  claimStage();
  view::setFormat(app.glFormat());
  if (!app.launch()) {
    Tree::quitting = false;
    return 1;
  }
  std::atexit(stopForExit);  // once more, to come before what the launch has made
  Loop loop(app);
  for (auto last = Clock::now();;) {
    const auto now = Clock::now();
    const double passed = std::chrono::duration<double>(now - last).count(), played = std::min(passed, longest);
    last = now;
    Tree::time += passed - played;  // the step adds the rest
    for (SDL_Event event; loop.next(event, frame);) loop.handle(event);
    if (door().exiting) return 0;
    for (const bool away : takeWishes()) loop.background(away);
    if (Tree::quitting.exchange(false)) break;
    step(float(played));
    draw();
    frame.unlock();
    std::this_thread::sleep_until(now + frameTime);  // where no screen keeps the pace
    frame.lock();
    if (door().exiting) return 0;
  }
  loop.background(true);
  return 0;
}

}  // namespace stage
