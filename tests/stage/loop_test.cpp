// The program's loop with the events of a window.
#include <SDL.h>

#include <thread>

#include "scene.h"

namespace {

// Read while globals are still being set up, to show that the size can be asked for before any
// view is open.
const Size sizeBeforeMain = view::size();

// Notes in heard what the loop calls, so that one string shows both the calls and their order.
struct Program : App {
  std::string heard;
  Ref<Scene> first = make<Scene>();

  bool launch() override {
    heard += "launch ";
    EXPECT_TRUE(view::open("test", 720, 1280, false));
    auto* button = make<Item>([this](Item*) { heard += "tap "; });
    button->position = {80, 100};
    button->size = {40, 40};
    first->add(make<Menu>(button));
    first->onKey([this](Key) {
      heard += "back ";
      // The calls come from another thread, and the key handler waits for it. Their effects still
      // follow "back " in order: background, foreground, and the last background that quitting
      // brings.
      std::thread([] {
        setAway(true);
        setAway(false);
        quit();
      }).join();
    });
    // The events are pushed from an action, not in launch(), so they meet a loop that is already
    // running.
    first->run(seq(delay(0), [this] { events(); }));
    present(first);
    return true;
  }
  void background() override { heard += "background "; }
  void foreground() override { heard += "foreground "; }

  static void events() {
    auto push = [](Uint32 type, auto fill) {
      SDL_Event event{};
      event.type = type;
      fill(event);
      SDL_PushEvent(&event);
    };
    const auto at = [](float x, float y) {  // fractions of the screen, y down
      // Assigning tfinger overwrites the type as well, since all members of the union share it;
      // that is why event.type is passed in first. 77 is the finger, the same for down, motion and
      // up.
      return [=](SDL_Event& event) { event.tfinger = {event.type, 0, 0, 77, x, y, 0, 0, 1, 0}; };
    };
    // 1 - 100 / height lies 100 points above the lower edge, which is the button's position.
    push(SDL_FINGERDOWN, at(0.25f, 1 - 100 / view::size().h));
    // A hundredth of the width is too little to turn the tap into a drag.
    push(SDL_FINGERMOTION, at(0.26f, 1 - 100 / view::size().h));
    push(SDL_FINGERUP, at(0.25f, 1 - 100 / view::size().h));
    // This touch is cut short by the lost focus, so its release gives no second "tap ".
    push(SDL_FINGERDOWN, at(0.25f, 1 - 100 / view::size().h));
    push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
    push(SDL_FINGERUP, at(0.25f, 1 - 100 / view::size().h));
    // Minimising and entering the background together give one "background ", not two.
    push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_MINIMIZED; });
    push(SDL_APP_WILLENTERBACKGROUND, [](SDL_Event&) {});
    push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_RESTORED; });
    push(SDL_KEYUP, [](SDL_Event& event) { event.key.keysym.sym = SDLK_ESCAPE; });
  }
};

}  // namespace

TEST(Loop, TurnsEventsIntoTouchesAndKeys) {
  reset();
  EXPECT_EQ(sizeBeforeMain, view::size());
  Program program;
  EXPECT_EQ(run(program), 0);
  EXPECT_EQ(program.heard, "launch tap background foreground back background foreground background ");
  reset();
}

void pushEvent(Uint32 type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}

// The foreground event stands behind SDL_QUIT in the queue and must no longer be answered. This
// launch() notes nothing, so "background " is all that is heard, and only once although quitting
// follows.
TEST(Loop, DoesNotComeBackToAGameThatIsSwipedAway) {
  struct Resting : Program {
    bool launch() override {
      EXPECT_TRUE(view::open("test", 720, 1280, false));
      first->run(seq(delay(0), [] {
        for (const Uint32 type : {SDL_APP_WILLENTERBACKGROUND, SDL_QUIT, SDL_APP_DIDENTERFOREGROUND}) pushEvent(type);
      }));
      present(first);
      return true;
    }
  };
  reset();
  Resting program;
  EXPECT_EQ(run(program), 0);
  EXPECT_EQ(program.heard, "background ");
  reset();
}

// As a phone does that is held sideways: the window that was to be upright becomes so only after the launch.
TEST(Loop, FollowsAWindowThatIsTurnedUpright) {
  struct Turning : Program {
    // A watch is called while the event is being added, so the window changes its size while
    // view::open() is still at work. What a watch returns is ignored.
    static int lie(void*, SDL_Event* event) {
      SDL_Window* window = SDL_GetWindowFromID(event->window.windowID);
      if (event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_SHOWN && window) {
        SDL_SetWindowSize(window, 1280, 720);
      }
      return 0;
    }
    bool launch() override {
      SDL_AddEventWatch(lie, nullptr);
      EXPECT_TRUE(view::open("test", 720, 1280, false));
      SDL_DelEventWatch(lie, nullptr);
      EXPECT_EQ(view::pixels(), (Size{1280, 720}));
      // The 0.1 seconds leave the loop time to see the new size before it quits.
      first->run(seq(
          delay(0), [] { SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 720, 1280); }, delay(0.1f), quit));
      present(first);
      return true;
    }
    void turned() override { heard += "turned "; }
  };
  reset();
  Turning program;
  EXPECT_EQ(run(program), 0);
  EXPECT_EQ(program.heard, "turned background ");
  EXPECT_EQ(view::pixels(), (Size{720, 1280}));
  reset();
}

TEST(Loop, CountsThePauseBetweenTapsThroughALongFrame) {
  struct Slow : Program {
    // -1 would stay if the action never ran, and the test would fail rather than pass by chance.
    float left = -1;
    bool launch() override {
      // quick is in seconds. The halt uses up the whole pause within one frame; if the loop
      // counted that frame as shorter than it was, some of the pause would be left.
      const auto tapAndHalt = [] {
        input::tap({1, 1});
        SDL_Delay(Uint32(1000 * input::quick));
      };
      first->run(seq(delay(0), tapAndHalt, delay(0.05f), [this] {
        left = input::quickLeft();
        quit();
      }));
      present(first);
      return true;
    }
  };
  reset();
  Slow program;
  EXPECT_EQ(run(program), 0);
  EXPECT_EQ(program.left, 0);
  reset();
}

TEST(Loop, EndsItsFrameBeforeAnotherThreadEndsTheProcess) {
  struct Busy : Program {
    bool launch() override {
      first->run(seq(delay(0), [] {
        std::thread([] { std::exit(0); }).detach();
        // Long enough for the other thread to reach exit() in the middle of this frame. The text
        // after it gets out only if the process waits for the frame.
        SDL_Delay(100);
        std::fputs("frame ended", stderr);
      }));
      present(first);
      return true;
    }
  };
  // The program is never deleted, so nothing is destroyed under a frame that still runs. pause()
  // keeps this thread from returning, which a death test counts as a failure.
  const auto play = [] {
    reset();
    run(*new Busy);
    pause();
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(play(), testing::ExitedWithCode(0), "frame ended");
}
