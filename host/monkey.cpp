// A player without a plan. It finds crashes, and screens that cannot be left.
#include <algorithm>
#include <climits>
#include <random>

#include "host/script.h"
#include "host/sight.h"
#include "stage/stage.h"

using namespace stage;

namespace {

constexpr float patience = 60;  // seconds without anything that can be pressed

class Monkey {
 public:
  Monkey(Session& session, int seed) : session(session), dice(seed) {}

  void step() {
    const int choice = below(100);
    bool followed = false;
    if (choice < 50) {
      followed = session.tap(onButton());
    } else if (choice < 58) {
      followed = session.tap(anywhere());
    } else if (choice < 82) {
      followed = swipe(35);  // a cell of the board
    } else if (choice < 87) {
      followed = swipe(200);
    } else if (choice < 91) {
      input::key(Key::back);
    } else if (choice < 92) {
      input::type("a 1");
    } else if (choice < 93) {
      session.away(below(2) ? below(600) : below(200000));
    } else {
      session.pass(float(below(30)) / 10);
    }
    unanswered = followed ? 0 : unanswered + 1;
    if (unanswered >= 30) findWayOut();
  }

 private:
  int below(size_t limit) { return int(dice() % limit); }

  Vec2 anywhere() {
    const int x = below(size_t(view::size().w));
    return {x, below(size_t(view::size().h))};
  }

  // Mostly one of the upper ones, which are not covered.
  Vec2 onButton() {
    const auto buttons = sight::buttons();
    if (buttons.empty()) return anywhere();
    return buttons[below(1 + below(buttons.size()))].at;
  }

  bool swipe(float length) {
    const Vec2 from = anywhere();
    const int across = below(3) - 1;
    return session.drag(from, from + Vec2{across, below(3) - 1} * length);
  }

  // Tries every button, and every place on the screen, once a second.
  void findWayOut() {
    for (float waited = 0; waited < patience; ++waited) {
      if (canTouch()) {
        unanswered = 0;
        return;
      }
      session.pass(1);
    }
    throw StepError("nothing could be pressed for a minute");
  }

  static bool canTouch() {
    std::vector<Vec2> places;
    for (const sight::Button& button : sight::buttons()) places.push_back(button.at);
    for (float y = 10; y < view::size().h; y += 20) {
      for (float x = 10; x < view::size().w; x += 20) places.push_back({x, y});
    }
    return std::ranges::any_of(places, [](Vec2 at) {
      input::down(0, at);
      const bool followed = input::followed(0);
      input::cancel(0);
      return followed;
    });
  }

  Session& session;
  std::mt19937 dice;   // of its own, so that the game's stream is not touched
  int unanswered = 0;  // steps since a touch was followed
};

}  // namespace

void monkeyStep(Session& session, Words& words) {
  const int steps = words.whole(1, INT_MAX);
  Monkey monkey(session, words.whole(0, INT_MAX));
  session.arrive();
  for (int step = 0; step < steps; ++step) monkey.step();
}
