// The one place where a won level is booked: score, progress, the life, counters, and notes for the map.
#include <cstdio>

#include "board/hud/hud.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "platform/achievements.h"
#include "platform/analytics.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/popup_manager.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }
DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }
SyncInterface& social() { return *SyncInterface::getSingleton(); }

void reportPassed() {
  auto& status = game().engineStatus;
  int level = game().getCurrentLevel(), specials = 0;
  for (auto shape : {STATUS_MATCH4, STATUS_MATCH5, STATUS_MATCHT, STATUS_MATCHL, STATUS_MATCHS})
    specials += status[shape];
  AnalyticsManagerV2::getSingleton()->sendEvent(
      "Level_Passed", {{"Level", std::to_string(level)},
                       {"Gameplay", std::to_string(game().levelMeta->goalKind)},
                       {"Emt", std::to_string(status[STATUS_EMTMOVEADD])},
                       {"Times_Played", std::to_string(game().totalFailsLevel)},
                       {"Special_Obj", std::to_string(specials)},
                       {"Currency_1", "0"},
                       {"Moves_Left", std::to_string(status[STATUS_MOVEMAX] - status[STATUS_MOVEHAPP])},
                       {"Patch", game().getBuildPatchVersion()},
                       {"Single_Patch", game().isSinglePatch(level)},
                       {"Installation_Date", store::get(key::installTimestamp, "")}});
}

void reportRetry() {
  AnalyticsManagerV2::getSingleton()->sendEvent("Level_Retry",
                                                {{"Level", std::to_string(game().getCurrentLevel())},
                                                 {"Emt", std::to_string(game().engineStatus[STATUS_EMTMOVEADD])},
                                                 {"Success", "1"},
                                                 {"Progress", std::to_string(game().getProgressLevel())},
                                                 {"Patch", game().getBuildPatchVersion()}});
}

struct MapNote {
  bool newLevelUnlocked;
  bool reopenLevelStart = true;
};
void tellMap(MapNote note) {
  game().levelExitFlags[0] = note.newLevelUnlocked;
  game().levelExitFlags[1] = note.reopenLevelStart;
}

void keepMostCollected(ParallelManager& events, int collected) {
  int index = events.getParallelCurrentLevel() - 1, event = events.getParallelEventNum();
  if (collected <= event_floors::collected(index + 1)) return;
  if (event == EVENT_FIREWORK) events.setFireworksCounter(index, collected);
  if (event == EVENT_MOON) events.setMoonCounter(index, collected);
}

// Before a gate any level of the floor may bring the last gifts that open it.
void bookEventLevel(const GameScene& board) {
  auto& events = *ParallelManager::getSingleton();
  int level = events.getParallelCurrentLevel(), progress = events.getParallelProgressLevel();
  events.setParallelScoreLevel(level, board.hudScore);
  keepMostCollected(events, board.eventCollected);

  bool newest = level == progress;
  bool advances = event_floors::isGate(progress) ? event_floors::gifts(event_floors::inPlay()).met() : newest;
  if (!advances) return tellMap({.newLevelUnlocked = false});
  events.setParallelProgressLevel(progress + 1);
  tellMap({.newLevelUnlocked = true, .reopenLevelStart = newest});
  reportPassed();
  if (newest) game().an_totalFailsLevelParallel = 0;
}

void countFriendsPassed(int level, int score, int passedBefore) {
  int passed = database().selectCurrentLevelPossition(level);
  std::printf("Current Possition: %d\n", passed);
  if (passed <= passedBefore) return;
  std::printf("SHARE PASS FRIEND:\nCurrentPos: %d | lastPos: %d\n", passed, passedBefore);
  social().friendsPassed = passed - passedBefore;
  social().saveAndSynchAchievments();
  database().SelectFriendScoreToShare(level, score);
}

void bookFirstWin(int level, int score) {
  reportPassed();
  game().totalFailsLevel = 0;
  int passedBefore = database().selectCurrentLevelPossition(level);
  std::printf("Last Possition: %d (1)\n", passedBefore);
  database().winNewestLevel(level, score);
  TicketManager::getSingleton()->updatePortalProgress();
  game().isSinglePatchExist(game().getProgressLevel());
  countFriendsPassed(level, score, passedBefore);
  social().updateUserDataParse();
  tellMap({.newLevelUnlocked = game().getProgressLevel() > level});
  game().setChestUnlock(game().levelMeta->mapLevelFlag);
}

void bookReplay(int level, int score) {
  if (game().isBalloonLevel(level)) database().UpdateBalloonUserDataScores(level, score, 0, 0);
  reportRetry();
  SocialData::clear(social().shareFriend);
  int passedBefore = database().selectCurrentLevelPossition(level);
  database().UpdateUserDataV2(level, score, false);
  countFriendsPassed(level, score, passedBefore);
  tellMap({.newLevelUnlocked = false});
}

void bookMainLevel(const GameScene& board) {
  int level = game().getCurrentLevel();
  game().anHasSendUnique = false;
  store::set(key::hasSendUnique, false);
  std::printf("The current level is: %u", unsigned(level));

  if (level == game().getProgressLevel()) {
    if (board.bossActive) game().setBossDefeatCounter(game().getBossDefeatCounter() + 1);
    bookFirstWin(level, board.hudScore);
  } else if (game().isBalloonLevel(level) && database().getLastWinForLevel(level) == 0) {
    database().UpdateBalloonUserDataScores(level, board.hudScore, 0, 1);
    reportPassed();
  } else {
    bookReplay(level, board.hudScore);
  }
  GamecenterManager::getSingleton()->updateLevelAchievment(game().getProgressLevel());
  ++game().winStreak;
}

bool isTimeToAskForRating() {
  return social().isNetworkAvailable() && game().getProgressLevel() > game().rateAskLevel &&
         toInt(social().getBuildVersion()) >= Configurations::getSingleton()->intValue(CONF_RATE_BUILD_MIN) &&
         !store::get(key::isRated, false);
}

PopUpId mainResult() {
  if (isTimeToAskForRating()) return RATE_US;
  return social().shareFriend.size() >= 2 ? FACEBOOK_SHARE_VICTORY : WIN;
}

}  // namespace

void GameScene::LevelCompletePopUp() {
  unlockGear();
  game().currentScore = hudScore;
  bool inEvent = ParallelManager::getSingleton()->getIsParallel();
  {
    store::Together wholeWin;
    if (inEvent) {
      bookEventLevel(*this);
    } else {
      bookMainLevel(*this);
    }
    LivesCounter::getSingleton()->addLive();  // the one that the level cost
    game().savePersistantOnUserDefaults();
  }
  PopUpManager::getSingleton()->ShowPopUp(inEvent ? WIN : mainResult(), parent());
}
