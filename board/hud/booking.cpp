// The one place where a won level is booked: score, progress, the life, counters, and notes for the map.
#include <string>
#include <vector>

#include "app/above.h"
#include "board/hud/hud.h"
#include "board/scene/event_line.h"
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
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }
DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }
ParallelManager& events() { return *ParallelManager::getSingleton(); }
SyncInterface& social() { return *SyncInterface::getSingleton(); }

// All that is stored of a win.
struct Win {
  int event;  // 0 on the main map
  int level, score, collected;
  // `newest` decides whether progress and the counters that go with it move; `boss` and
  // `chestNear` matter only for a newest level on the main map.
  bool newest, boss, chestNear;
};

// Must be taken before anything is booked: `newest` compares with the progress that the booking
// itself moves on. In an event the level is the event's own, not the one of the main map.
Win winOf(const GameScene& board) {
  bool inEvent = events().getIsParallel();
  int level = inEvent ? events().getParallelCurrentLevel() : game().getCurrentLevel();
  return {.event = inEvent ? events().getParallelEventNum() : 0,
          .level = level,
          .score = board.hudScore,
          .collected = board.eventCollected,
          .newest = game().isOnNewestLevel(),
          .boss = board.bossActive,
          .chestNear = game().levelMeta->mapLevelFlag};
}

// The order of the numbers is the format that `readNote` expects. A first win of level 12 on the
// main map with 3400 points, nothing collected, no boss and no chest reads "0 12 3400 0 1 0 0 ".
std::string noteOf(const Win& win) {
  std::string note;
  for (int number :
       std::initializer_list<int>{win.event, win.level, win.score, win.collected, win.newest, win.boss, win.chestNear})
    note += std::to_string(number) + " ";
  return note;
}

Win readNote(const std::string& note) {
  std::vector<std::string> words = splitWords(note);
  // A short or empty note is padded to seven words, so that the indexes below stay within the
  // vector.
  words.resize(7);
  auto number = [&](size_t i) { return toInt(words[i]); };
  return {number(0), number(1), number(2), number(3), number(4) != 0, number(5) != 0, number(6) != 0};
}

// Reads the failure count and the engine's status as they stand, so it has to run before the
// failure count of a newest level is set to zero.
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

// By default the map opens the level's start again; only an event win says otherwise.
struct MapNote {
  bool newLevelUnlocked;
  bool reopenLevelStart = true;
};
void tellMap(MapNote note) {
  game().levelExitFlags.newLevelUnlocked = note.newLevelUnlocked;
  game().levelExitFlags.reopenLevelStart = note.reopenLevelStart;
}

// Stores a count only if it beats the one kept for the level, so a poorer replay takes nothing
// away. The counters start at 0, hence level 1 goes to index 0. Events other than these two keep
// no count.
void keepMostCollected(const Win& win) {
  if (win.collected <= event_floors::collected(win.level)) return;
  if (win.event == EVENT_FIREWORK) events().setFireworksCounter(win.level - 1, win.collected);
  if (win.event == EVENT_MOON) events().setMoonCounter(win.level - 1, win.collected);
}

// Returns whether the event goes on. Before a gate any level of the floor may bring the last gifts that open it.
bool storeEventWin(const Win& win) {
  events().setParallelScoreLevel(win.level, win.score);
  keepMostCollected(win);
  int progress = events().getParallelProgressLevel();
  // `gifts` is not given this win, so it can see the win's gifts only because `keepMostCollected`
  // stored them first. Away from a gate only the newest level moves the progress, and a replay
  // does not.
  bool advances = event_floors::isGate(progress) ? event_floors::gifts(event_floors::inPlay()).met() : win.newest;
  if (advances) events().setParallelProgressLevel(progress + 1);
  return advances;
}

void bookEventLevel(const Win& win) {
  if (!storeEventWin(win)) return tellMap({.newLevelUnlocked = false});
  // A replay can open a gate with its last gift: that unlocks a level, but the map is told not to
  // reopen the level start.
  tellMap({.newLevelUnlocked = true, .reopenLevelStart = win.newest});
  reportPassed();
  if (win.newest) game().an_totalFailsLevelParallel = 0;
}

// Has to be asked before the win is stored, since afterwards the level has a last win.
bool isNewSideLevel(int level) { return game().isBalloonLevel(level) && database().getLastWinForLevel(level) == 0; }

void storeMainWin(const Win& win) {
  database().storeWin(win.level, win.score, win.newest);
  game().anHasSendUnique = false;
  store::set(key::hasSendUnique, false);
  ++game().winStreak;
  // Replays and side levels end here, with their score stored and the win streak raised. What
  // follows belongs to progress and must happen once per level.
  if (!win.newest) return;
  if (win.boss) game().setBossDefeatCounter(game().getBossDefeatCounter() + 1);
  game().totalFailsLevel = 0;
  TicketManager::getSingleton()->updatePortalProgress();
  game().isSinglePatchExist(game().getProgressLevel());
  game().setChestUnlock(win.chestNear);
}

// `passedBefore` must be read before the win is stored, or the difference is lost. With 2 before
// and 5 now, 3 friends were passed; an equal or lower number shares nothing.
void countFriendsPassed(int level, int score, int passedBefore) {
  int passed = database().selectCurrentLevelPossition(level);
  print("Current Possition: %d\n", passed);
  if (passed <= passedBefore) return;
  print("SHARE PASS FRIEND:\nCurrentPos: %d | lastPos: %d\n", passed, passedBefore);
  social().friendsPassed = passed - passedBefore;
  social().saveAndSynchAchievments();
  database().SelectFriendScoreToShare(level, score, passed - passedBefore);
}

// The report comes first because `storeMainWin` clears the failure count that it sends.
void bookFirstWin(const Win& win) {
  reportPassed();
  int passedBefore = database().selectCurrentLevelPossition(win.level);
  print("Last Possition: %d (1)\n", passedBefore);
  storeMainWin(win);
  countFriendsPassed(win.level, win.score, passedBefore);
  social().updateUserDataParse();
  // Compared after storing: with progress 13 after a win of level 12 there is a new level, with
  // progress still at 12 there is none.
  tellMap({.newLevelUnlocked = game().getProgressLevel() > win.level});
}

void bookReplay(const Win& win) {
  reportRetry();
  int passedBefore = database().selectCurrentLevelPossition(win.level);
  storeMainWin(win);
  countFriendsPassed(win.level, win.score, passedBefore);
  tellMap({.newLevelUnlocked = false});
}

void bookMainLevel(const Win& win) {
  print("The current level is: %u", unsigned(win.level));
  if (win.newest) {
    bookFirstWin(win);
  } else if (isNewSideLevel(win.level)) {
    // Here the report may follow the storing: a side level that is not the newest leaves
    // `storeMainWin` before the failure count is cleared.
    storeMainWin(win);
    reportPassed();
  } else {
    bookReplay(win);
  }
  GamecenterManager::getSingleton()->updateLevelAchievment(game().getProgressLevel());
}

// Shared by the regular and the interrupted booking. The note goes last, once the win is stored
// and the life given back, because its presence is what makes `bookInterruptedWin` act.
void finishBooking() {
  LivesCounter::getSingleton()->addLive();  // the one that the level cost
  game().savePersistantOnUserDefaults();
  store::remove(key::unbookedWin);
}

// All conditions must hold. The progress has to be beyond the level of the last question: with
// `rateAskLevel` at 20, level 20 does not ask and 21 does.
bool isTimeToAskForRating() {
  return social().isNetworkAvailable() && game().getProgressLevel() > game().rateAskLevel &&
         toInt(social().getBuildVersion()) >= Configurations::getSingleton()->intValue(CONF_RATE_BUILD_MIN) &&
         !store::get(key::isRated, false);
}

// The question for a rating goes before the sharing of the victory, which needs at least two
// friends; one friend gives the plain win popup.
PopUpId mainResult() {
  if (isTimeToAskForRating()) return RATE_US;
  return social().shareFriend.size() >= 2 ? FACEBOOK_SHARE_VICTORY : WIN;
}

}  // namespace

// Writes the note of the win before the board has played its last events, so that the win can
// still be booked if `LevelCompletePopUp` is never reached.
void secureWin(const GameScene& board) {
  lockGear();
  closeExitQuestion();
  Win win = winOf(board);
  // The engine is seconds ahead of the screen.
  for (const std::string& text : board.signalQueue) {
    const EventLine line(text);
    if (line.event() != "progress") continue;
    // The line carries the old and the new value: 1200 and 1500 add 300 to what the HUD shows so
    // far. Adding differences lets several waiting lines for the same figure sum up correctly.
    const int more = line.number(10) - line.number(9);
    if (line.letter(8) == 's') win.score += more;
    if (countsForEvent(line.text(8))) win.collected += more;
  }
  store::set(key::unbookedWin, noteOf(win));
  store::flush();
}

void above::forgetMainWin() {
  const Win win = readNote(store::get(key::unbookedWin, ""));
  // Wins in events and on side levels keep their note, and one that is already blank stays so.
  if (!win.level || win.event || game().isBalloonLevel(win.level)) return;
  store::set(key::unbookedWin, noteOf({}));  // the life that the level cost is still due
}

// Books the win from the figures on the screen, which have caught up with the engine by now. The
// friends are cleared first, because the booking counts them anew and `mainResult` then chooses
// the popup by them.
void GameScene::LevelCompletePopUp() {
  unlockGear();
  game().currentScore = hudScore;
  winBooked = true;
  social().clearShareFriend();
  social().friendsPassed = 0;
  const Win win = winOf(*this);
  {
    // The booking, the returned life and the removal of the note all fall within the lifetime of
    // `wholeWin`; the braces end it before the popup is shown.
    store::Together wholeWin;
    if (win.event) {
      bookEventLevel(win);
    } else {
      bookMainLevel(win);
    }
    finishBooking();
  }
  PopUpManager::getSingleton()->ShowPopUp(win.event ? WIN : mainResult(), parent());
}

// Without a word to analytics, friends or the map: the figures of that game are gone.
void above::bookInterruptedWin() {
  if (!store::has(key::unbookedWin)) return;
  const Win win = readNote(store::get(key::unbookedWin, ""));
  store::Together wholeWin;
  if (!win.event) {
    // Level 0 is the blank note that `forgetMainWin` leaves: no win is stored, but `finishBooking`
    // still returns the life.
    if (win.level) storeMainWin(win);
  } else if (win.event == events().getParallelEventNum()) {
    if (storeEventWin(win) && win.newest) game().an_totalFailsLevelParallel = 0;
  }
  finishBooking();
}
