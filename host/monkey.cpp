// A player without a plan, who at times plays well and at times wants to go back to the map. It finds crashes, and
// screens that cannot be left.
#include <algorithm>
#include <climits>
#include <random>

#include "app/settings_panel.h"
#include "app/texts/texts.h"
#include "board/hud/boosters.h"
#include "board/pieces/piece.h"
#include "host/board_steps.h"
#include "host/script.h"
#include "host/sight.h"
#include "map/map_layer.h"
#include "popups/popup.h"
#include "stage/stage.h"

using namespace stage;

namespace {

constexpr float patience = 60;  // seconds without anything that can be pressed
constexpr int stepsBetweenWaysBack = 200;
constexpr float longestTurn = 180;   // seconds; a cascade may last over a minute
constexpr int longestWayBack = 300;  // seconds; so may the show of a win

// With no popup and no tip over it, and not locked.
bool mapIsFree() {
  const MapLayer* map = MapLayer::onScreen();
  return map && !map->underPopUp() && !map->child(MAP_TOUCH_LOCK_TAG) &&
         map->child<Settings>(SETTINGS_TAG)->gearMenu->enabled;
}

// Null under a popup too.
GameScene* bareBoard() { return Popup::top() ? nullptr : OLayer::current<GameScene>(); }

// The open gear halts it.
bool boardIsInPlay() {
  const GameScene* board = bareBoard();
  return board && !board->levelEnded && !board->lossSignalled &&
         !board->hudLayer->child<Settings>(SETTINGS_TAG)->isOpen;
}

const TutorialData* lesson() {
  const auto& steps = TutorialManager::getSingleton()->pendingSteps;
  return steps.empty() ? nullptr : steps.front();
}

class Monkey {
 public:
  Monkey(Session& session, int seed) : session(session), dice(seed) {}

  void step() {
    if (++steps % stepsBetweenWaysBack == 0) {
      goBackToMap();
    } else if (bareBoard() && below(30) == 0) {
      playWell(below(3) ? 60 : below(10));
    } else {
      fumble();
    }
    noticeWin();
  }

  int wins = 0, waysBack = 0;

 private:
  void fumble() {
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

  // Until the level ends or something opens over it. The show of a win is left to the next steps.
  void playWell(int moves) {
    for (; moves > 0 && turnComes(); --moves) makeGoodMove(*bareBoard());
  }

  // False when the play stops first.
  bool turnComes() {
    if (!session.passUntil([] { return !boardIsInPlay() || bareBoard()->touchEnabled; }, longestTurn)) {
      throw StepError("the board does not give the turn back");
    }
    return boardIsInPlay();
  }

  // Nothing is demanded of it: the steps before may have left a booster armed.
  void makeGoodMove(GameScene& board) {
    if (lesson() && lesson()->type != TUTORIAL_MOVE) return followLesson(board, *lesson());
    if (board.anyBoosterArmed()) {
      session.tap(anywhere());
    } else {
      const Route swap = bestSwap();
      session.drag(hudPoint(swap.from), hudPoint(swap.to));
    }
  }

  void followLesson(GameScene& board, const TutorialData& step) {
    const BarBooster* booster = boosterTaught(step.type);
    if (!booster) {
      press(localisedText(text::lessonContinue));
    } else if (!board.anyBoosterArmed()) {
      session.tap(buttonPoint(*booster));
    } else {
      const int lit = below(step.columns.size());
      session.tap(hudPoint({float(step.columns[lit]), float(step.rows[lit])}));
    }
    session.pass(0.5f);
  }

  void noticeWin() {
    GameScene* board = OLayer::current<GameScene>();
    if (!board || !board->levelEnded || lastWon.get() == board) return;
    lastWon = board;
    ++wins;
  }

  void goBackToMap() {
    for (int seconds = 0; !mapIsFree(); ++seconds) {
      if (seconds == longestWayBack) throw StepError("there is no way back to the map");
      if (Popup* popup = Popup::top()) {
        leavePopup(*popup);
      } else if (bareBoard()) {
        leaveBoard();
      } else if (MapLayer::onScreen()) {
        const auto hand = sight::find("chest_tut_hand.png");
        session.tap(hand ? hand->node->worldPosition() : onButton());
      }
      session.pass(1);
      noticeWin();
    }
    ++waysBack;
  }

  // One that has a close button must be left by it, though "Play!" would lead away too.
  void leavePopup(const Popup& popup) {
    const Node* close = popup.closeItem;
    session.tap(close && close->visible ? close->toWorld(close->centre()) : onButton());
  }

  // Only at the player's turn, as a board that hangs could be left too. A lesson locks the gear and the back key.
  void leaveBoard() {
    if (turnComes() && lesson()) return makeGoodMove(*bareBoard());
    input::key(Key::back);
    session.pass(1);
    if (popups().topId() == EXIT) press(localisedText(text::quit));
  }

  void press(std::string_view words) {
    if (const auto button = sight::button(words)) session.tap(button->at);
  }

  Session& session;
  std::mt19937 dice;  // of its own, so that the game's stream is not touched
  int steps = 0;
  int unanswered = 0;  // steps since a touch was followed
  Weak<Node> lastWon;
};

}  // namespace

void monkeyStep(Session& session, Words& words) {
  const int steps = words.whole(1, INT_MAX);
  Monkey monkey(session, words.whole(0, INT_MAX));
  session.arrive();
  for (int step = 0; step < steps; ++step) monkey.step();
  std::fprintf(session.terminal, "monkey: %d steps, %d levels won, %d ways back to the map\n", steps, monkey.wins,
               monkey.waysBack);
}
