// What is shown is what the engine holds.
#include "tests/board/shown.h"

#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "host/board_steps.h"
#include "tests/board/element_boards.h"
#include "tests/game.h"

namespace {

// Each case takes one board from elementBoards and is named after it.
struct Shown : Game, testing::WithParamInterface<ElementBoard> {};

TEST_P(Shown, IsWhatTheEngineHoldsThroughSwapsBoostersAndUndo) {
  PLAY("player 40");
  openBoard(*this, GetParam().lines);
  // Fourteen moves with seed 1. Comparing with an empty string puts the wording of the fault into
  // the failure message.
  EXPECT_EQ(playAndCompare(*this, 14, 1), "");
}

INSTANTIATE_TEST_SUITE_P(Board, Shown, testing::ValuesIn(elementBoards),
                         [](const auto& board) { return board.param.name; });

}  // namespace
