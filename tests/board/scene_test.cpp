// The board from its banner to its end: turns, hints, sounds, and input that comes at the wrong moment.
#include <algorithm>
#include <functional>

#include "app/settings_panel.h"
#include "board/hud/boosters.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/popup_id.h"
#include "engine/glogic.h"
#include "host/board_steps.h"
#include "popups/popup_manager.h"
#include "state/shared_game_data.h"
#include "tests/board/shown.h"
#include "tests/game.h"

using namespace stage;

namespace {

// Goes from the cell to the engine's record and from there to the id under which the scene knows
// the piece, so it follows the engine's board and not the positions on the screen.
object* pieceAt(int column, int row) { return runningBoard()->piece(gl().crec[gl().cellat(column, row)].sprite1); }

struct Board : Game {
  static constexpr const char* twoColourBombs = "board l1 ^ 4,4 5,4";

  void SetUp() override { becomePlayer(40); }

  float secondsUntil(const std::function<bool()>& done) {
    // Starts at -1 because the counter goes up before the question is asked: what is true at the
    // first look took 0 seconds. If it does not become true, the result is the time that passUntil
    // waited.
    int frames = -1;
    passUntil([&] { return ++frames, done(); });
    return float(frames) / 60;
  }
  float secondsUntilTurn() {
    return secondsUntil([] { return runningBoard()->touchEnabled; });
  }
  void listen() {
    audio::spy([this](const std::string& file, bool loop) { heard += file + (loop ? " looping\n" : "\n"); });
  }
  bool hasHeard(const std::string& words) const { return heard.find(words) != heard.npos; }

  std::string heard;
};

TEST_F(Board, TheBannerLastsLongerForEachGoalAndATapInItsMiddleSecondEndsIt) {
  constexpr const char* threeGoals = "board goal order ea 9 | goal order eb 9 | goal order ec 9";
  auto secondsUntilGo = [&] { return secondsUntil([] { return gl().gostarted; }); };
  PLAY(threeGoals);
  PLAY("wait 0.5; tap 160 100");
  // The banner for three goals lasts 4.15 seconds. A tap after half a second comes too early to
  // end it, so the rest of the time, less the 0.62 seconds already spent, still has to pass.
  EXPECT_NEAR(secondsUntilGo(), 4.15 - 0.62, 0.05);

  PLAY(threeGoals);
  PLAY("wait 1.5; tap 160 100");
  EXPECT_LT(secondsUntilGo(), 0.1);
  EXPECT_LT(secondsUntilTurn(), 0.2);
  EXPECT_EQ(runningBoard()->objectivesBoard->child("ec")->opacity, 255);
}

TEST_F(Board, BoostersChosenBeforeTheLevelArePaidOnceAndComeOntoTheBoard) {
  arrive();
  BoosterManager& stock = *BoosterManager::getSingleton();
  stock.stripeCount = stock.bombCount = stock.colorbombCount = 3;
  stock.stripeSelected = stock.colorbombSelected = true;
  PLAY("board; autoplay 0; wait 2");
  // Counts pieces of the given type together with coloured pieces that carry one of the marks, so
  // a caller fills in one of the two and leaves the other empty.
  auto count = [](const char* marks, Type type) {
    return std::ranges::count_if(runningBoard()->pieces, [&](const object* piece) {
      return piece->type == type || (kind::isColour(piece->type) && mark::oneOf(piece->typeSpecial, marks));
    });
  };
  EXPECT_EQ(count("-|", 0), 2);
  EXPECT_EQ(count("+", 0), 0);
  EXPECT_EQ(count("", kind::colourBomb), 2);
  // The stock is read after play has gone on, so a second payment would show. The two chosen kinds
  // go from 3 to 2, and the bomb, which was not chosen, stays at 3.
  PLAY("autoplay 1");
  EXPECT_EQ(std::tuple(int(stock.stripeCount), int(stock.bombCount), int(stock.colorbombCount)), std::tuple(2, 3, 2));
}

TEST_F(Board, ASwapMovesWithinTwoFramesOfTheTouch) {
  for (int phase = 0; phase < 6; ++phase) {  // of the playback's tick against the frames
    PLAY("board; autoplay 0");
    pass(float(phase) / 60);
    const Route swap = bestSwap();
    // The partner is watched, not the piece under the finger, because its movement shows that the
    // swap itself has begun.
    const object* partner = pieceAt(int(swap.to.col), int(swap.to.row));
    const Vec2 before = partner->position;
    swapCells(*this, swap.from, swap.to);
    pass(2.f / 60);
    EXPECT_GT((partner->position - before).length(), 1);
  }
}

TEST_F(Board, AWaitingPlayerGetsAHintThatAMoveEnds) {
  PLAY("board; autoplay 0");
  auto hinting = [] {
    return std::ranges::any_of(runningBoard()->pieces, [](object* one) { return one->running(object::HINT_ACTION); });
  };
  auto glowing = [] {
    return std::ranges::any_of(runningBoard()->gravityArrows, [](object* arrow) { return arrow->visible; });
  };
  // The hint comes after 5 seconds, and the arrows glow shortly after it. A move has to end both,
  // and the arrows must stay dark for a second while the board is falling.
  EXPECT_NEAR(secondsUntil(hinting), 5, 0.05);
  pass(0.3f);
  EXPECT_TRUE(glowing());
  playBestMove(*this);
  EXPECT_FALSE(hinting());
  EXPECT_FALSE(passUntil(glowing, 1));
  awaitTurn(*this);
  EXPECT_EQ(differenceAtRest(*this), "");
}

TEST_F(Board, ATouchThatBeganWithoutTheTurnStaysIgnored) {
  PLAY("board; autoplay 0");
  playBestMove(*this);
  // The finger goes down while the move is still running. The turn then comes back, and the rest
  // is a complete swap, but it belongs to a touch that began too early. movecur therefore stays at
  // 1, from the move before.
  input::down(0, hudPoint({4, 4}));
  awaitTurn(*this);
  const Route swap = bestSwap();
  input::move(0, hudPoint(swap.from));
  input::move(0, hudPoint(swap.to));
  input::up(0, hudPoint(swap.to));
  EXPECT_EQ(gl().movecur, 1);
  EXPECT_TRUE(gl().actcells.empty());
}

TEST_F(Board, ADragIsOverWhenSomethingComesBeforeTheBoard) {
  // Each case says what comes in the way and how it goes away again. The drag is finished while it
  // is there, and movecur must stay 0.
  const struct {
    const char* what;
    std::function<void()> comes;
    const char* goes;
  } cases[] = {
      {"the question whether to quit", [] { input::key(Key::back); }, "key back"},
      {"another popup", [] { PopUpManager::getSingleton()->ShowPopUp(BUY_BOOSTER); }, "key back"},
      {"another application", [this] { away(60); }, "wait 0"},
  };
  // The popup of the second case is opened directly, so the item it is about has to be set by hand
  // first.
  BoosterManager::getSingleton()->currentItemType = ITEM_MINEBUG;
  for (const auto& [what, comes, goes] : cases) {
    SCOPED_TRACE(what);
    PLAY("board; autoplay 0");
    const Route swap = bestSwap();
    input::down(0, hudPoint(swap.from));
    comes();
    pass(1);
    input::move(0, hudPoint(swap.to));
    EXPECT_EQ(gl().movecur, 0);
    input::up(0, hudPoint(swap.to));
    PLAY(std::string(goes) + "; wait 1");

    input::down(0, hudPoint({4, -1.5f}));  // a finger from beside the board does not carry the old drag on
    input::move(0, hudPoint(swap.to));
    input::up(0, hudPoint(swap.to));
    EXPECT_EQ(gl().movecur, 0);
    PLAY("autoplay 1");
    EXPECT_EQ(differenceAtRest(*this), "");
  }
}

TEST_F(Board, ASecondFingerCannotOpenTheGearOverADrag) {
  PLAY("board; autoplay 0");
  const auto* gear = runningBoard()->hudLayer->child<Settings>(SETTINGS_TAG);
  const Vec2 at = gear->gearMenu->first()->worldPosition();
  input::down(0, hudPoint({4, 4}));
  input::down(1, at);
  input::up(1, at);
  pass(1);
  EXPECT_FALSE(sight::shows("settings/home.png"));
  input::up(0, hudPoint({4, 4}));
  // The same tap opens the gear once the first finger is up. That proves the place was right, and
  // that the drag was what held the menu shut before.
  tap(at);
  pass(1);
  EXPECT_TRUE(sight::shows("settings/home.png"));
}

TEST_F(Board, SoundsWaitForTheirStartAndThoseOfPortalsAreLeftOut) {
  PLAY("board; autoplay 0");
  listen();
  apic2j("at 0 10 0 sound whirl 1 0 0");
  apic2j("at 0 0 0 sound tpd 1 0 0");
  // Both lines were sent together. The portal's sound has the earlier start, so by the time the
  // whirl is heard it would have been heard too.
  EXPECT_NEAR(secondsUntil([&] { return hasHeard("whirl"); }), 1.3, 0.06);
  EXPECT_FALSE(hasHeard("tpd"));
}

TEST_F(Board, OnlyTheFirstLossOfABatchCounts) {
  PLAY("board; autoplay 0");
  apic2j("at 0 0 0 fail0 4 11");
  apic2j("at 0 0 0 fail0 4 22");
  pass(0.1f);
  EXPECT_EQ(SharedGameData::getSingleton()->failColourPieces, 11);
}

// The next hand-back would disarm it on the screen, and the engine would spend it on the next touch.
TEST_F(Board, NoBoosterCanBeArmedWhileTheFirstBoostersArePlacedOrALossIsOnItsWay) {
  arrive();
  BoosterManager& stock = *BoosterManager::getSingleton();
  stock.minebugCount = stock.stripeCount = 1;
  stock.stripeSelected = true;
  // Taps the hammer in the bar and answers whether the engine now holds a tool.
  auto hammerArms = [&] {
    tap(buttonPoint(*barBooster(ITEM_MINEBUG)));
    return gl().tool != 0;
  };
  PLAY("board l1 magn 0,8 | l1 f@ 1,8");
  ASSERT_TRUE(passUntil([] { return !runningBoard()->preGameBoostersPending; }));
  // Holds the test to the moment it is about: the first boosters are no longer pending, but the
  // turn has not been given. Once the turn is there, the tap would be an ordinary one.
  ASSERT_FALSE(runningBoard()->touchEnabled);
  EXPECT_FALSE(hammerArms());

  PLAY("autoplay; wait 0.5");
  ASSERT_TRUE(runningBoard()->snailAtMagnet);
  EXPECT_FALSE(hammerArms());
}

TEST_F(Board, ARefusedSwapDoesNotCalmTheBoss) {
  // The pieces are laid so that the swap makes no line: row 0 begins b a c afterwards, column 0 b
  // a c and column 1 a b c. The engine has to refuse it.
  PLAY("board boss 1 1 1 1 1 | goal order ea 900 | l1 a 0,0 0,1 | l1 b 1,0 1,1 | l1 c 2,0 0,2 2,1 1,2; autoplay 0");
  ASSERT_TRUE(runningBoard()->bossWarned);
  PLAY("swap 0,0 1,0");
  EXPECT_FALSE(passUntil([] { return !runningBoard()->bossWarned; }, 2));
  EXPECT_EQ(gl().movecur, 0);
}

TEST_F(Board, LinesThatAreCutUnknownOrOfAMissingPiecePlayNothing) {
  PLAY("board; autoplay 0; wait 2");
  const std::string id = std::to_string(pieceAt(4, 4)->tag);
  // The first start is a valid one and the second is an unknown word. With each, an event is sent
  // cut short for a real piece, and most of them again in full length for the id 9999, which no
  // piece has.
  for (const char* start : {"at 7 0 1 ", "ta 7 0 1 "}) {
    for (const char* event :
         {"move", "usermove", "userfail", "hocus", "pocus", "transform", "gingermove", "ginger2move", "grapplemove",
          "shufflemove", "shufflemove2", "bossput", "progress", "grapple0", "dance"}) {
      apic2j((start + (event + (" " + id)) + " 1").c_str());
      if (event != std::string("progress"))
        apic2j((start + (event + std::string(" 9999 1 1 1 1 1 1 1 1 1 . 1 1"))).c_str());
    }
    for (const char* rest :
         {"", "away", "away 9999 1 1 m 1 1  0", "animate 9999 9998 maggot 1 1 2 2", "animate 0 0 rx"})
      apic2j((start + std::string(rest)).c_str());
    pass(0.1f);
  }
  for (const std::string& line :
       {"put " + id, std::string("put 9999 1 1"), std::string("act"), std::string(""), std::string("at"),
        std::string("hint 9999 9998 9997"), std::string("parea 9 9 0 0 1,")})
    apic2j(line.c_str());
  pass(1);
  // Ignoring the lines is not enough: the board has to match the engine still, and also after one
  // more move.
  EXPECT_EQ(differenceFromEngine(), "");
  EXPECT_EQ(playAndCompare(*this, 0, 1), "");
}

TEST_F(Board, LinesWithoutABoardAreIgnored) {
  arrive();
  for (const char* line : {"create a", "at 1 0 1 won0", "ready 0", "happ 1", "killsprites", "pareaend", "abort 1 1"})
    apic2j(line);
  // A board opened afterwards has to play as usual, so none of the lines may have been kept for
  // it.
  PLAY("board; autoplay 1");
  EXPECT_EQ(differenceAtRest(*this), "");
}

// The name becomes part of the test's name, for which googletest allows letters, digits and
// underscores, and which has to be unique. The function is a plain pointer, so the lambdas in the
// table cannot capture anything and get the game as an argument.
struct Interruption {
  const char* name;
  void (*happen)(Session&);
};

const Interruption interruptions[] = {
    {"Touches",
     [](Session& game) {
       game.drag(hudPoint({2, 2}), hudPoint({3, 2}));
     }},
    {"ASecondFinger",
     [](Session& game) {
       input::down(0, hudPoint({2, 2}));
       input::down(1, hudPoint({6, 6}));
       game.pass(0.2f);
       input::move(1, hudPoint({7, 6}));
       input::up(0, hudPoint({2, 2}));
       input::up(1, hudPoint({7, 6}));
     }},
    {"TheBackKey",
     [](Session& game) {
       input::key(Key::back);
       game.pass(1);
       input::key(Key::back);
       game.pass(1);
     }},
    {"TheBackground",
     [](Session& game) {
       input::down(0, hudPoint({2, 2}));
       game.away(600);
       input::up(0, hudPoint({2, 2}));
     }},
};

struct Interrupted : Board, testing::WithParamInterface<Interruption> {};

TEST_P(Interrupted, TheBoardGoesOn) {
  // Every moment gets a new board and two interruptions: one after a third of the time, under the
  // banner, and one that long after the two colour bombs were swapped. For 1.5 that is half a
  // second into the banner and 1.5 seconds into the look.
  for (float moment : {0.f, 0.2f, 0.7f, 1.5f, 3.f, 9.f}) {
    PLAY(twoColourBombs);
    pass(moment / 3);
    GetParam().happen(*this);  // under the banner
    PLAY("swap 4,4 5,4");
    pass(moment);
    GetParam().happen(*this);
    PLAY("autoplay 1");
    EXPECT_EQ(differenceAtRest(*this), "") << moment;
  }
}

INSTANTIATE_TEST_SUITE_P(By, Interrupted, testing::ValuesIn(interruptions),
                         [](const auto& row) { return row.param.name; });

TEST_F(Board, AChargingColourBombDoesNotHumOnInTheBackground) {
  PLAY("board l1 ^ 4,4; swap 4,4 5,4");
  // The hum has to have started first, or the silence after the return would prove nothing.
  ASSERT_TRUE(passUntil(audio::looping, 3));
  away(60);
  EXPECT_FALSE(audio::looping());
}

TEST_F(Board, LeavingInTheMiddleOfALookLeavesNothingBehind) {
  for (float moment : {0.1f, 0.4f, 1.f, 2.f}) {
    PLAY(twoColourBombs);
    PLAY("swap 4,4 5,4");
    pass(moment);
    runningBoard()->closeCallback();
    // Time for whatever the look had still planned. It must not run into the board that is gone,
    // nor bring back a looping sound.
    pass(3);
    EXPECT_EQ(sight::screen(), "map");
    EXPECT_FALSE(runningBoard());
    EXPECT_FALSE(audio::looping());
  }
}

TEST_F(Board, ANewBoardIsNotDisturbedByTheCascadeOfTheOldOne) {
  PLAY("board; autoplay 0");
  // Leaves an answer of the old board on its way when the new one opens. If it reached the new
  // board, that would hand out the turn while the banner is still showing.
  runningBoard()->sendhappend(0);
  PLAY("board");
  EXPECT_FALSE(passUntil([] { return runningBoard()->touchEnabled; }, 2));
}

}  // namespace
