// The lessons, played by touches on their own levels.
#include "board/tutorials/lessons.h"

#include "app/kit/speech.h"
#include "app/texts/texts.h"
#include "board/hud/boosters.h"
#include "board/pieces/piece.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "host/board_steps.h"
#include "popups/above.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;

namespace {

// The lessons' state is read from here throughout: `pendingSteps` holds the steps still to be
// taught, the current one in front.
TutorialManager& tutorials() { return *TutorialManager::getSingleton(); }
bool overlayShown() { return scene()->child(TUTORIAL_SPOTLIGHT_TAG) || scene()->child(TUTORIAL_TOP_TAG); }
Cell cellAt(int column, int row) { return {float(column), float(row)}; }

// One lesson in one world. The pointer goes into the list that lessons() hands out, so that list
// must outlive the test parameters.
struct Taught {
  const Lesson* lesson;
  int event;  // 0 on the main map
  int number() const { return eventLevel(event, lesson->level); }
};
// PrintToStringParamName makes the test's name from this, so two entries must not share a level
// number: the names within a suite have to be unique.
void PrintTo(const Taught& taught, std::ostream* out) { *out << taught.number(); }

std::vector<Taught> everyLesson() {
  std::vector<Taught> all;
  for (const Lesson& lesson : lessons()) {
    // A lesson without events is tested once, on the main map; one with two events is tested
    // twice.
    for (int event : lesson.events.empty() ? std::vector{0} : lesson.events) all.push_back({&lesson, event});
  }
  return all;
}

struct EveryLesson : Game, testing::WithParamInterface<Taught> {
  using Game::Game;

  void SetUp() override {
    auto [lesson, event] = GetParam();
    // On the main map the player stands at the lesson's own level, so it is the newest one. For an
    // event the main progress is just 40.
    becomePlayer(event ? 40 : lesson->level);
    arrive();
    ASSERT_TRUE(SharedGameData::getSingleton()->hasDefinition(GetParam().number()));
    // Two of each booster, so that a wrong press in the bar could really arm one.
    for (auto& booster : barBoosters()) BoosterManager::getSingleton()->addRemoveItem(booster.item, 2, "test");
    // The event and its progress are set before the level opens, because opening it is what
    // prepares the steps.
    if (event) {
      ParallelManager::getSingleton()->setParallelEventNum(event);
      ParallelManager::getSingleton()->setParallelProgressLevel(lesson->level);
    }
    openLevel(*this, GetParam().number());
    ASSERT_TRUE(awaitTurn(*this));
    ASSERT_EQ(tutorials().pendingSteps.size(), lesson->steps.size());
    pass(1.5f);
  }

  // Every other booster, the gear, the back key, and a swap from each cell that the step is not about.
  void expectWrongTouchesDoNothing(const TutorialData& step) {
    // Taken before the first wrong touch and compared after the last; neither number may move.
    const int moves = runningBoard()->movesLeft, score = runningBoard()->hudScore;
    auto& hand = step.hand;
    bool taughtBooster = boosterTaught(step.type) && boosterTaught(step.type)->word;
    // If the step teaches a booster from the bar, the wrong touches are made while it is armed.
    // They must leave it armed, and a second tap then takes the first one back.
    if (taughtBooster) tapBooster(*this, boosterTaught(step.type)->item);
    for (auto& booster : barBoosters()) {
      // The speech may lie over the bar, and its button is no wrong touch.
      auto skip = sight::button(localisedText(text::skip));
      if (&booster != boosterTaught(step.type) && !(skip && skip->node->hit(buttonPoint(booster))))
        tap(buttonPoint(booster));
    }
    PLAY("tap 27 25; key back");
    for (int row = 0; row < 9; ++row) {
      for (int column : {0, 1, 2, 6, 7}) {
        // Both ends of the shown swap are spared, since a swipe from either could be the right
        // move.
        bool taught =
            (column == hand.fromColumn && row == hand.fromRow) || (column == hand.toColumn && row == hand.toRow);
        if (taught) continue;
        input::down(0, hudPoint(cellAt(column, row)));
        input::move(0, hudPoint(cellAt(column, row + 2)));  // a button lets go of a finger that has left it
        input::up(0, hudPoint(cellAt(column, row + 2)));
        pass(0.05f);
      }
    }
    EXPECT_EQ(runningBoard()->anyBoosterArmed(), taughtBooster);
    if (taughtBooster) tapBooster(*this, boosterTaught(step.type)->item);
    pass(1);
    EXPECT_EQ(runningBoard()->movesLeft, moves);
    EXPECT_EQ(runningBoard()->hudScore, score);
    EXPECT_EQ(sight::popups(), std::vector<int>{});
    // Compares addresses: the very same step must still be in front, not just one of the same
    // type.
    ASSERT_EQ(tutorials().pendingSteps.front(), &step);
  }

  // Shows that the lesson has let go: the back key opens the exit question, closes it again, and a
  // move can be made.
  void expectFreePlay() {
    ASSERT_TRUE(awaitTurn(*this));
    pass(1);
    EXPECT_FALSE(overlayShown());
    const int moves = runningBoard()->movesLeft;
    PLAY("key back; wait 1");
    EXPECT_EQ(sight::popups(), std::vector<int>{EXIT});
    PLAY("key back; wait 1; autoplay 1");
    EXPECT_LT(runningBoard()->movesLeft, moves);
  }
};

TEST_P(EveryLesson, TakesOnlyWhatItShowsAndCostsNoBooster) {
  while (!tutorials().pendingSteps.empty()) {
    // Refers to the step itself, not to its place in the list. It is still used after the list has
    // dropped it.
    const TutorialData& step = *tutorials().pendingSteps.front();
    ASSERT_TRUE(awaitTurn(*this));
    ASSERT_TRUE(passUntil([&] { return sight::shows(step.text); }, 5)) << step.text;
    ASSERT_NO_FATAL_FAILURE(expectWrongTouchesDoNothing(step));

    const BarBooster* booster = boosterTaught(step.type);
    // `stock` is a pointer to a member of BoosterManager, so it is applied to the manager to read
    // the number. The value before the step must equal the one after it, as a lesson's use is
    // free.
    const int stock = booster ? (BoosterManager::getSingleton()->*booster->stock).get() : 0;
    // A negative column means that the step shows no hand; then any best move will do.
    if (auto& hand = step.hand; hand.fromColumn >= 0) {
      swapCells(*this, cellAt(hand.fromColumn, hand.fromRow), cellAt(hand.toColumn, hand.toRow));
    } else {
      playBestMove(*this);
    }
    pass(0.1f);
    // Searches the whole list, so a step that was only moved back would fail too.
    ASSERT_EQ(std::ranges::count(tutorials().pendingSteps, &step), 0) << step.text;
    if (booster) {
      EXPECT_EQ(BoosterManager::getSingleton()->*booster->stock, stock);
    }
  }
  expectFreePlay();

  openLevel(*this, GetParam().number());
  EXPECT_TRUE(tutorials().pendingSteps.empty());
}

TEST_P(EveryLesson, EndsByItsButtonIfItHasOne) {
  const Lesson& lesson = *GetParam().lesson;
  auto button = sight::button(lesson.steps.front().type == TUTORIAL_INFO ? "Continue" : "Skip");
  // A lesson that unlocks something must have no such button, and all others must have one.
  // Without a button there is nothing more to try.
  ASSERT_EQ(button.has_value(), !lesson.unlocks);
  if (!button) return;
  tap(button->at);
  EXPECT_TRUE(tutorials().pendingSteps.empty());
  expectFreePlay();
}

INSTANTIATE_TEST_SUITE_P(Level, EveryLesson, testing::ValuesIn(everyLesson()), testing::PrintToStringParamName());

// The widest screen leaves the least room beside the board.
struct EveryLessonOnATablet : EveryLesson {
  EveryLessonOnATablet() : EveryLesson({.width = 384, .height = 512}) {}
};

TEST_P(EveryLessonOnATablet, SpeaksBesideTheCellsThatItLights) {
  while (!tutorials().pendingSteps.empty()) {
    const TutorialData& step = *tutorials().pendingSteps.front();
    ASSERT_TRUE(awaitTurn(*this));
    const Node* box = scene()->child(TUTORIAL_TOP_TAG)->child(SPEECH_BOX_TAG);
    // Columns and rows are parallel lists: entry i of both together names one cell. The speech box
    // must not cover the middle of it.
    auto expectInSight = [&](const std::vector<int>& columns, const std::vector<int>& rows) {
      for (size_t i = 0; i < columns.size(); ++i)
        EXPECT_FALSE(box->hit(hudPoint(cellAt(columns[i], rows[i])))) << columns[i] << "," << rows[i];
    };
    if (step.type != TUTORIAL_UNDO) expectInSight(step.columns, step.rows);  // that one lights its button alone
    // A move also needs its blocked cells in sight, on top of those that the step lists.
    if (step.type == TUTORIAL_MOVE) expectInSight(tutorials().blockedColumns, tutorials().blockedRows);
    playBestMove(*this);
    pass(0.1f);
  }
}

INSTANTIATE_TEST_SUITE_P(Level, EveryLessonOnATablet, testing::ValuesIn(everyLesson()),
                         testing::PrintToStringParamName());

using Lessons = Game;

TEST_F(Lessons, AButtonThatIsNotYetSeenTakesNoTouch) {
  PLAY("player 30; set NumMinebug 5; level 30; autoplay 0; wait 0.2");
  // The first three taps come within half a second of the level's start and must change nothing.
  // After three seconds the first point is tapped again, and now it closes the overlay.
  PLAY("tap 250 262; wait 0.1; tap 95 23; wait 0.1; tap 160 240; wait 3; stored NumMinebug 5");
  EXPECT_TRUE(overlayShown());
  PLAY("tap 250 262");
  EXPECT_FALSE(overlayShown());
}

TEST_F(Lessons, TheMysteryGiftOfLevelThreeIsStillShutWhenTheMascotSpeaksOfIt) {
  PLAY("player 3; level 3; autoplay 1; until reveal what's inside");
  // Checks kind and place together: the gift has to be still on cell 4,4 while the text is up.
  EXPECT_TRUE(std::ranges::any_of(runningBoard()->pieces, [](const object* piece) {
    return piece->type == kind::mystery && Cell{piece->col, piece->row} == Cell{4, 4};
  }));
}

TEST_F(Lessons, APeekLeavesALessonUnseenAndOnlyABoostersLessonStaysSeenAfterARestart) {
  PLAY("player 10");
  arrive();
  // Only asks whether there is a lesson; the two lines after it show that this neither marks it as
  // seen nor hands out its booster.
  EXPECT_TRUE(above::isTutorialLevel());
  EXPECT_TRUE(tutorials().isLessonUnseen(10));
  EXPECT_EQ(tutorials().takeUnlockedBooster(), 0);

  // Preparing marks both lessons as seen. After the restart 12 is new again, while 10, which gave
  // ITEM_MINEBUG, stays seen.
  tutorials().prepareTutorialsK3Vantorel(12, false);
  tutorials().prepareTutorialsK3Vantorel(10, false);
  EXPECT_EQ(tutorials().takeUnlockedBooster(), ITEM_MINEBUG);
  EXPECT_FALSE(tutorials().isLessonUnseen(12));
  restart();
  arrive();
  EXPECT_TRUE(tutorials().isLessonUnseen(12));
  EXPECT_FALSE(above::isTutorialLevel());

  tutorials().resetTutorialsPowerUps(10);
  EXPECT_TRUE(tutorials().isLessonUnseen(10));
  // Called with 10 it makes lesson 10 unseen; called with 11 it leaves lesson 10 as seen, so the
  // number is the first level whose lesson comes back.
  tutorials().resetTutorialsPowerUps(11);
  EXPECT_FALSE(tutorials().isLessonUnseen(10));
}

TEST_F(Lessons, AnEventWorldTeachesOnlyItsOwnAndNothingThatTheMapHasTaught) {
  PLAY("player 12");
  arrive();
  auto& events = *ParallelManager::getSingleton();
  // Gives the text of the first step that the event would teach on level 12, or 0 for no lesson.
  // Preparing also marks what it finds as seen, so the order of the calls below is part of the
  // test.
  auto taughtIn = [&](int event) {
    events.setParallelEventNum(event);
    tutorials().prepareTutorialsK3Vantorel(12, false);
    return tutorials().levelHasTutorial ? tutorials().pendingSteps.front()->textId : 0;
  };
  // Done while still on the main map, so that its lesson counts as taught before the event worlds
  // are asked.
  tutorials().prepareTutorialsK3Vantorel(211, false);
  events.setIsParallel(true);
  EXPECT_EQ(taughtIn(EVENT_VIPPAS_ROOM), 0);
  EXPECT_EQ(taughtIn(EVENT_MAGIC_FOREST), 0);
  EXPECT_EQ(taughtIn(EVENT_MOON), text::lessonWantedGifts);
  EXPECT_EQ(taughtIn(EVENT_FIREWORK), 0);
}

}  // namespace
