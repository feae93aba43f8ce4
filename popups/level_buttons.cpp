// The buttons that lead into a level and out of it, and the notes that they leave for the map.
#include <algorithm>

#include "app/transition.h"
#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "platform/analytics.h"
#include "platform/sync_interface.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace catalogue;

namespace {

// Turns presses on the win, lose and exit popups into a new current level, flags for the map and a
// change of screen. A win goes through moveOn, a retry after a loss through tryAgain and a quit
// through bookQuit. Levels and flags are written to SharedGameData first, and goToMap or startGame
// comes last, because these close the popups and present the next scene. startGame may itself turn
// back to the map.
SharedGameData& game() { return *SharedGameData::getSingleton(); }
ParallelManager& events() { return *ParallelManager::getSingleton(); }

// No touch reaches the old screen while it waits for the new one.
void closeForGood() {
  // The shield goes in at a very high z order, above the old screen's own nodes. Without a parent
  // there is nothing to cover.
  if (Node* parent = popups().parent()) parent->add(panel::makeShield(0), 100000);
  popups().removeAllCallback();
  popups().removeLeaderBoard();
}

void goToMap() {
  closeForGood();
  present(TransitionTipOutGameMap::scene());
}

// This drops the flags for the map, while plain goToMap keeps them. A path that has just set such
// a flag must therefore use goToMap.
void giveUpToMap() {
  game().resetMapFlags();
  goToMap();
}

// Winning the level opens a chest that stands at its button or at the next.
void noteNearChest() {
  const int level = game().getCurrentLevel();
  const auto here = above::chestOfLevel(level);
  if (!here) return;
  const auto next = above::chestOfLevel(level + 1);
  // The next level may have no entry, so it is tested before use. If the level itself has none,
  // the flag keeps its value.
  game().levelMeta->mapLevelFlag = here->hasChest || (next && next->hasChest);
}

void moveOnInEvent() {
  // With gifts missing, neither the event's level nor the flag changes.
  if (event_floors::giftsMissing()) return;
  const int next = events().getParallelCurrentLevel() + 1;
  // With progress at 9, winning level 8 keeps the flag, as 9 is new, but winning level 4 again
  // clears it, as 5 was open before.
  if (next != events().getParallelProgressLevel()) game().levelExitFlags.newLevelUnlocked = false;
  events().setParallelCurrentLevel(next);
}

bool chestHasLevelsLeft() {
  // With three levels in the chest and two balloons popped, one is left and the chest is to be
  // opened again.
  return std::ranges::count_if(panel::chestBalloons(), &panel::Balloon::popped) < std::ssize(game().chestLevels);
}

void moveOn() {
  if (events().getIsParallel()) return moveOnInEvent();
  const int level = game().getCurrentLevel();
  if (game().isOnBalloonLevel()) {
    if (chestHasLevelsLeft()) game().levelExitFlags.reopenBalloonChest = true;
    // A balloon level leads back to the level that it hangs on, not to the next number.
    return game().setcurrentLevel(game().findParentdependLevel(level));
  }
  if (level + 1 != game().getProgressLevel()) game().levelExitFlags.newLevelUnlocked = false;
  game().setcurrentLevel(level + 1);
}

void tryAgain() {
  const int level = game().getCurrentLevel();
  if (game().isOnBalloonLevel()) {
    game().setcurrentLevel(game().findParentdependLevel(level));
    game().levelExitFlags.reopenBalloonChest = true;
    // A retry of a balloon level goes by way of the map, where the chest is flagged to open again,
    // and does not start the level directly.
    return goToMap();
  }
  // The level's data is loaded first, because startGame writes the chest flag into levelMeta.
  game().loadMeta(level);
  popups().startGame();
}

void reportQuit() {
  using std::to_string;
  const auto& status = game().engineStatus;
  const int level = game().getCurrentLevel();
  int specials = 0;
  for (auto match : {STATUS_MATCH4, STATUS_MATCH5, STATUS_MATCHT, STATUS_MATCHL, STATUS_MATCHS})
    specials += status[match];
  AnalyticsManagerV2::getSingleton()->sendEvent(
      "Level_Quit", {{"Objects_Left", to_string(above::getObjectsLeft())},
                     {"Moves_Left", to_string(status[STATUS_MOVEMAX] - status[STATUS_MOVECUR])},
                     {"Emt", to_string(status[STATUS_EMTMOVEADD])},
                     {"Special_Obj", to_string(specials)},
                     {"Times_Played", to_string(game().totalFailsLevel)},
                     {"Grid", "0"},
                     {"Grid_Init_Moves", to_string(status[STATUS_MOVEMAX])},
                     {"Level", to_string(level)},
                     {"Objects_pos", game().filterdumpObject(game().dumpObjectText)},
                     {"Patch", game().getBuildPatchVersion()},
                     {"Gameplay", to_string(game().levelMeta->goalKind)},
                     {"Single_Patch", game().isSinglePatch(level)}});
}

// Giving up counts as a fail only when enough of the moves have been played.
void bookQuit() {
  const auto& status = game().engineStatus;
  // A level without a move limit counts as 0 used, which avoids a division by zero. With 12 of 30
  // moves played the share is 0.4, and a share equal to the configured one is not yet a fail.
  const float used = status[STATUS_MOVEMAX] != 0 ? float(status[STATUS_MOVECUR]) / status[STATUS_MOVEMAX] : 0;
  game().setQuited(true);
  if (used > float(Configurations::getSingleton()->realValue(CONF_QUIT_MOVES_SHARE))) game().countFail();
  game().winStreak = 0;
  // The report comes after countFail, so it sends totalFailsLevel as it stands after that call.
  // The win streak ends even when the quit is not a fail.
  reportQuit();
  if (game().isOnBalloonLevel()) game().resetChestScoresForLevel(game().getCurrentLevel());
}

}  // namespace

void PopUpManager::startGame(Node*) {
  if (!events().isWorthPlaying()) return giveUpToMap();
  DatabaseHelper::getSingleton()->overwriteLocalDataWithParseData(false);  // levels that wait would undo this one's win
  // levelsReplaced is read after the database call above, so a replacement noted by then stops the
  // start. The player goes back to the map with the flag to reopen the level's start, which
  // goToMap leaves in place.
  if (!LivesCounter::getSingleton()->canPlay() || game().levelExitFlags.levelsReplaced) {
    game().levelExitFlags.reopenLevelStart = true;
    return goToMap();
  }
  game().setQuited(false);
  noteNearChest();
  closeForGood();
  present(TransitionTipInMapGame::scene());
}

void PopUpManager::buttonWinPopUp(Node* sender) {
  switch (sender->tag) {
    case WIN_REPLAY:
      return startGame();
    case WIN_SHARE:
      // Sharing returns without moving on, so the win popup is not closed here.
      ignoreSecondTap(sender);
      SyncInterface::getSingleton()->sharing_Type = 0;
      return SyncInterface::getSingleton()->ShareDialog();
    case WIN_NEXT:
    case WIN_CLOSE:
      offerInterstitial("level_complete_");
      // The level must move on before the map is presented. Closing the popup counts the same as
      // the button for the next level.
      moveOn();
      goToMap();
  }
}

void PopUpManager::buttonLosePopUp(Node* sender) {
  logf("The Current level is: %u", unsigned(game().getCurrentLevel()));
  // A retry leaves before the interstitial and before the level is marked as quit.
  if (sender->tag == LOSE_REPLAY) return tryAgain();
  if (sender->tag != LOSE_CLOSE) return;
  offerInterstitial("level_failed_");
  game().setQuited(true);
  giveUpToMap();
}

void PopUpManager::buttonExitPopUp(Node* sender) {
  if (sender->tag == EXIT_PLAY_ON) return closeCallback();
  if (sender->tag != EXIT_QUIT) return;
  // The quit is booked while the level's state is still in place. The map flags are then reset
  // before the save, so the saved data has them cleared, and goToMap need not reset them again.
  bookQuit();
  game().resetMapFlags();
  game().savePersistantOnUserDefaults();
  goToMap();
}

void PopUpManager::buttonBeatBoss(Node* sender) {
  // Other senders are ignored; the close button leads on to the win popup.
  if (sender->tag == POPUP_CLOSE_ITEM_TAG) openWin();
}

void PopUpManager::buttonUnlockPowerUps(Node*) { openWin(); }
