// The booster bar, by touches.
#include "board/hud/boosters.h"

#include "app/kit/menu_items.h"
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "economy/popup_id.h"
#include "host/board_steps.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;

namespace {

struct Boosters : Game {
  // The stock is handed out before the level opens, so that the bar is built with it, and the turn
  // is awaited because touches on the board count only then.
  void start(int stockOfEach, int progress = 40) {
    becomePlayer(progress);
    arrive();
    for (auto& booster : barBoosters())
      BoosterManager::getSingleton()->addRemoveItem(booster.item, stockOfEach, "test");
    openLevel(*this, 8);
    awaitTurn(*this);
  }
  int stock(ItemType item) { return BoosterManager::getSingleton()->*barBooster(item)->stock; }
  // What the bar shows, apart from what the manager holds, so that a test can tell the two apart.
  std::string shownStock(ItemType item) { return board().slot(item).button->child<Label>(BOOSTER_COUNT_TAG)->text(); }
  std::string notice() {
    Node* box = board().hudLayer->child(NOTICE_BOX_TAG);
    return box ? box->child<Label>(NOTICE_BOX_TAG)->text() : "";
  }
  // Goes by the wobble, that is by what the player sees; the engine's own selection can differ
  // from it.
  auto selected() {
    return std::ranges::count_if(runningBoard()->pieces,
                                 [](object* one) { return one->running(object::WOBBLE_ACTION); });
  }
  GameScene& board() { return *runningBoard(); }
};

TEST_F(Boosters, EachCostsOneOfItsStockAndNoMoveAndLeavesNothingBehind) {
  start(1);
  // Taken before the first booster, to notice any node that one of them leaves in the HUD.
  const size_t hudNodes = board().hudLayer->children().size();
  const int moves = board().movesLeft;
  int used = 0;
  for (ItemType item : {ITEM_MINEBUG, ITEM_GRAPPLE, ITEM_ROW, ITEM_COLUMN, ITEM_KIND}) {
    SCOPED_TRACE(item);
    tapBooster(*this, item);
    // The glove swaps two cells, so it needs a first pick before the shared tap on 4,6.
    if (item == ITEM_GRAPPLE) tapCell(*this, {2, 1});
    PLAY("cell 4,6; wait 0.2");
    // The booster is paid for as soon as it is used, while its effect still plays and the board
    // takes no touches.
    EXPECT_EQ(stock(item), 0);
    EXPECT_EQ(shownStock(item), "+");
    EXPECT_FALSE(board().touchEnabled);

    PLAY("autoplay 0; wait 4");
    EXPECT_FALSE(board().anyBoosterArmed());
    EXPECT_EQ(board().hudLayer->children().size(), hudNodes);
    EXPECT_EQ(SharedGameData::getSingleton()->getBoosterCounter(), ++used);
  }
  EXPECT_EQ(board().movesLeft, moves);

  // Its single one is used up, so a tap now offers it for sale instead of arming it.
  tapBooster(*this, ITEM_ROW);
  EXPECT_EQ(sight::popups(), std::vector<int>{BUY_BOOSTER});
  EXPECT_EQ(BoosterManager::getSingleton()->currentItemType, ITEM_ROW);
}

TEST_F(Boosters, BarAndEngineAgreeOnWhatIsArmed) {
  // Progress 21 keeps the glove locked until 23, and taking away both column boosters leaves one
  // that has to be bought.
  start(2, 21);
  BoosterManager::getSingleton()->addRemoveItem(ITEM_COLUMN, -2, "test");
  board().updatePowerUpsLabels();
  const struct {
    const char *what, *steps;
    bool staysArmed;
  } cases[] = {
      {"a second tap", "tap 95 23", false},
      {"a locked booster", "tap 295 23", false},
      {"the grey undo", "tap 135 23", false},
      {"a booster to buy", "tap 215 23; wait 1; key back; wait 1", false},
      {"a hole in the board", "cell 0,3", false},
      {"a touch beside the board", "tap 160 470", true},
      {"the gear", "press settings/button.png; wait 1; press settings/button.png; wait 1", true},
  };
  for (auto [what, steps, staysArmed] : cases) {
    SCOPED_TRACE(what);
    // A case that stays armed spends a hammer, so each starts again from 2.
    BoosterManager::getSingleton()->minebugCount = 2;
    tapBooster(*this, ITEM_MINEBUG);
    EXPECT_EQ(notice(), "Select an object to smash!");
    PLAY(std::string(steps) + "; wait 0.5");
    EXPECT_EQ(board().mineBugArmed, staysArmed);
    // Asks the engine itself: if it is still armed, the tap smashes a piece and the stock falls to
    // 1, otherwise it stays 2.
    PLAY("cell 4,6; autoplay 0; wait 1");
    EXPECT_EQ(stock(ITEM_MINEBUG), staysArmed ? 1 : 2);
  }

  // Tapping another booster replaces the armed one. Only the row is paid for; the hammers stay at
  // the 1 that the last case left.
  PLAY("tap 95 23; tap 175 23; cell 4,6; wait 1");
  EXPECT_EQ(stock(ITEM_ROW), 1);
  EXPECT_EQ(stock(ITEM_MINEBUG), 1);
}

TEST_F(Boosters, APurchaseThatArrivesLateDisarmsTheEngineWithTheBar) {
  start(2);
  tapBooster(*this, ITEM_MINEBUG);
  // Refreshes the bar while the hammer is armed, as a late purchase does. The tap that follows
  // must not spend a hammer.
  board().updatePowerUpsLabels();
  PLAY("cell 4,6; autoplay 0; wait 1");
  EXPECT_EQ(stock(ITEM_MINEBUG), 2);
}

TEST_F(Boosters, ALockedOneTellsItsLevel) {
  start(0, 9);
  tapBooster(*this, ITEM_MINEBUG);
  EXPECT_EQ(notice(), "The Hammer booster will be unlocked on level 10!");
  tapBooster(*this, ITEM_GRAPPLE);
  EXPECT_EQ(notice(), "Glove booster will be unlocked on level 23!");
  pass(3);
  EXPECT_EQ(notice(), "");
}

TEST_F(Boosters, UndoTakesBackAMoveButNeitherTheStartNorABooster) {
  start(2);
  tapBooster(*this, ITEM_UNDO);
  EXPECT_EQ(notice(), "Cannot use on 1st move.");

  // The hammer is armed when the undo is tapped: the undo disarms it, brings the score back to 0
  // and costs one of the two.
  PLAY("autoplay 1; tap 95 23; tap 135 23; wait 0.2; autoplay 0; wait 1");
  EXPECT_FALSE(board().mineBugArmed);
  EXPECT_EQ(board().scoreLabel->text(), "0");
  EXPECT_EQ(shownStock(ITEM_UNDO), "1");

  // A refused undo costs nothing, so one is left for the move below.
  PLAY("autoplay 1; tap 95 23; cell 4,6; autoplay 0; wait 1; tap 135 23");
  EXPECT_EQ(notice(), "Cannot use after booster.");
  EXPECT_EQ(stock(ITEM_UNDO), 1);

  BoosterManager::getSingleton()->gameOverCount = 1;
  board().aboutToLosePlus(5);
  // The extra moves begin a new stretch: one move in it can be taken back, which uses the last
  // undo, but the second tap would go back beyond its start.
  PLAY("autoplay 1; tap 135 23; wait 0.2; autoplay 0; wait 1; tap 135 23");
  EXPECT_EQ(notice(), "Cannot go back any further.");
  EXPECT_EQ(stock(ITEM_UNDO), 0);
}

TEST_F(Boosters, UndoIsSoldOnlyWhenItCanBeUsed) {
  start(0);
  BoosterManager::getSingleton()->addRemoveItem(ITEM_MINEBUG, 1, "test");
  board().updatePowerUpsLabels();
  tapBooster(*this, ITEM_UNDO);
  EXPECT_EQ(notice(), "Cannot use on 1st move.");
  PLAY("autoplay 1; tap 95 23; cell 4,6; autoplay 0; wait 1");
  tapBooster(*this, ITEM_UNDO);
  EXPECT_EQ(notice(), "Cannot use after booster.");
  // The extra moves change the reason for the refusal from the booster to the start of the
  // stretch.
  board().aboutToLosePlus(5);
  PLAY("autoplay 0; wait 1");
  tapBooster(*this, ITEM_UNDO);
  EXPECT_EQ(notice(), "Cannot go back any further.");
  // None of the three refusals may have opened the shop, although there is no undo in stock; it
  // opens only after a move that can be taken back.
  EXPECT_EQ(sight::popups(), std::vector<int>{});
  PLAY("autoplay 1; autoplay 0; wait 1");
  tapBooster(*this, ITEM_UNDO);
  EXPECT_EQ(sight::popups(), std::vector<int>{BUY_BOOSTER});
}

TEST_F(Boosters, NoPieceStaysSelectedAfterAnUndoOrTheGlove) {
  start(2);
  PLAY("autoplay 1; autoplay 0");
  // Tags grow with each new piece, so the highest belongs to one that the undo takes off the board
  // while it is selected.
  const auto newest = std::ranges::max(board().pieces, {}, &object::tag);  // it came with the move
  tapCell(*this, {newest->col, newest->row});
  ASSERT_EQ(selected(), 1);
  tapBooster(*this, ITEM_UNDO);
  EXPECT_EQ(selected(), 0);

  // This time an ordinary selection is standing when the glove is taken up, and it must not be
  // left wobbling after the swap.
  PLAY("autoplay 0; wait 1; cell 4,6");
  ASSERT_EQ(selected(), 1);
  tapBooster(*this, ITEM_GRAPPLE);
  PLAY("cell 2,1; cell 6,1; autoplay 0");
  EXPECT_EQ(selected(), 0);
}

TEST_F(Boosters, TheGlovesFirstPickLooksSelectedOnceTheGloveIsPutBack) {
  start(2);
  // The glove is put back either by a second tap on it or by taking the hammer instead.
  for (ItemType next : {ITEM_GRAPPLE, ITEM_MINEBUG}) {
    tapBooster(*this, ITEM_GRAPPLE);
    tapCell(*this, {2, 1});
    EXPECT_EQ(selected(), 0);
    tapBooster(*this, next);
    EXPECT_EQ(selected(), 1);  // the engine keeps its selection
  }
}

TEST_F(Boosters, NoneCanBeArmedWhileAMoveIsPlayed) {
  start(2);
  playBestMove(*this);
  // Refreshing the bar during a move must not open it for touches before the turn is back.
  board().updatePowerUpsLabels();
  PLAY("tap 95 23");
  EXPECT_FALSE(board().mineBugArmed);
}

}  // namespace
