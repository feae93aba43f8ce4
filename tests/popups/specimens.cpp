/*
 * Holds a table of popups, each with the script steps and the preparation that bring the game into
 * the state worth seeing, and shows them one at a time. Showing a specimen starts a session of its
 * own, plays the steps, lets the player arrive and then opens the popup once for each language of
 * the device, calling the caller's function while it is open. The preparations write straight into
 * the game's singletons and its store, which the popup then reads as it opens. They run again for
 * each language within the same session, so they must bear repetition. A step that fails ends the
 * specimen with a StepError.
 */
#include "tests/popups/specimens.h"

#include <algorithm>
#include <sstream>

#include "app/texts/texts.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "host/script.h"
#include "platform/achievements.h"
#include "platform/sync_interface.h"
#include "popups/popup.h"
#include "stage/stage.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }

// The table is constexpr and its preparations take no arguments, so values such as the level are
// template arguments: at<22> is a function of its own.
template <int level>
void at() {
  game().setcurrentLevel(level);
}

template <ItemType item>
void about() {
  BoosterManager::getSingleton()->currentItemType = item;
}

template <int count>
void withLives() {
  // Lives are only taken away, never added. In the second language the count is already reached
  // and the loop does nothing.
  auto* lives = LivesCounter::getSingleton();
  while (lives->getRemainingLives() > count) lives->deductLive();
}

// Needs a level that has been started, since levelMeta is used without a check. The rows with
// lostBy therefore have a level step.
template <int cause, int times>
void lostBy() {
  game().levelMeta->loseCause = cause;
  BoosterManager::getSingleton()->gameOverCount = times;
}

template <RewardedVideoType type>
void afterVideo() {
  VideoManager::getSingleton()->showRewardedVideo(type);
}

void withHighScore() { game().currentScore = int(game().starScores[1]); }

// The third of a chest's four levels.
void inChest() {
  game().setChestLevelsVector({{102001}, {102002}, {102003}, {102004}});
  // The two levels before the current one are stored as won, so the chest is seen half done.
  for (int won : {102001, 102002}) DatabaseHelper::getSingleton()->UpdateBalloonUserDataScores(won, 20000, 1, 1);
  game().setcurrentLevel(102003);
}

// Only the list of levels is set; the current level stays what the steps made it.
void inChestOfFive() { game().setChestLevelsVector({{101001}, {102001}, {102002}, {102003}, {102004}}); }

template <ParallelEvent event, int level>
void inEvent() {
  auto* events = ParallelManager::getSingleton();
  events->setParallelEventNum(event);
  events->setIsParallel(true);
  events->setParallelProgressLevel(level);
  // The player stands at the furthest level reached, not at an earlier one that is played again.
  events->setParallelCurrentLevel(level);
  events->setFireworksCounter(level - 1, 38);
  // Four levels make a floor, rounded down but at least 1: level 2 gives 1, level 9 gives 2 and
  // level 17 gives 4.
  store::set(key::fireworkFloor, std::max(1, level / 4));
}

template <ParallelEvent event, ParallelState state>
void invitedTo() {
  auto* events = ParallelManager::getSingleton();
  events->setParallelEventNum(event);
  events->startPreview();
  // Comes last, so that the state asked for replaces whatever the preview has set.
  events->setState(state);
}

void withUnlimitedLives() { ShopManager::getSingleton()->unlockUnlimitedLives(); }

void afterFreeSpin() { ShopManager::getSingleton()->lockFreeSpin(); }

template <TextId title, TextId reason>
void afterError() {
  // The texts are looked up here and stored as strings. This works for each language because
  // showSpecimen sets the language before it calls the preparation.
  popups().fbErrorTitle = std::string(localisedText(title));
  popups().fbErrorText = std::string(localisedText(reason));
}

void withLoginReward() { SyncInterface::getSingleton()->giveGemsConnect = true; }

template <bool newAccount>
void withOtherAccount() {
  popups().fbMultipleVariant = newAccount;
}

// Names that strain the layout and the text code: leading blanks with great length, several
// scripts with one that runs from right to left, 5000 wide letters, and a format sign, a line
// break and angle brackets followed by bytes that are not valid UTF-8.
const std::string oddNames[] = {"  Maximiliane-Konstanze Oberhausen-Wittelsbach zu Lichtenfels", "李小龍 Ελένη שלום",
                                std::string(5000, 'W'), "%s\n<level>\xff\xc3", ""};

template <int rank, int friends>
void havingPassed() {
  auto* social = SyncInterface::getSingleton();
  // Empties the list first, or the rows of the previous language would still be in it.
  social->clearShareFriend();
  social->friendsPassed = friends;
  // Row 0 is the player and the friends follow at the next ranks. With <3, 1> the player is third
  // and Ada Quill fourth. With <1, 12> the ranks run from 1 to 13 and the five odd names repeat,
  // so friend 6 has the same name as friend 1.
  for (int i = 0; i <= friends; ++i) {
    const std::string name = i == 0 ? "Robin Player" : friends > 1 ? oddNames[(i - 1) % 5] : "Ada Quill";
    DatabaseHelper::getSingleton()->insertShareFriendCell(name, 1000, std::to_string(1000 + i) + ".png", rank + i, true,
                                                          "");
  }
}

void withOddFriends() {
  std::vector<friendsdata> friends;
  // The ids are "../0", "../1" and so on, which would lead out of the folder if they were used as
  // file names unchanged.
  for (const std::string& name : oddNames) friends.push_back({name, "../" + std::to_string(friends.size()), {}, 1, ""});
  // Has to precede the call below, which gets no arguments and so depends on the friends being set
  // already.
  SyncInterface::getSingleton()->friendstruct = friends;
  DatabaseHelper::getSingleton()->InsertFriendsTable();
}

void withOddMail() {
  // Starts from an empty mailbox in each language, so that the messages do not pile up.
  SharedGameData::deleteMessagerequestcellFile();
  for (const std::string& name : oddNames) {
    // Names longer than 40 bytes come as gifts, which are the first and the one of 5000 letters;
    // the others come as requests. A message with an empty name gets the type cake instead of one
    // of the request kinds.
    Messagerequestscell message(name, "../" + name, name, name.empty() ? "cake" : request_kind::key, "1",
                                name.size() > 40);
    SharedGameData::insertMessagerequestscell({&message});
  }
  SharedGameData::mailLivesFromMascot(1);
}

// The members are pasted into the JSON as they are, so they must be complete pairs with their
// quotes, separated by commas. Each call overwrites the file of the one before.
void configure(const std::string& members) {
  const std::string file = files::writable() + "settings.json";
  files::write(file, R"({"config": {)" + members + "}}");
  Configurations::getSingleton()->getConfigurationsJSON(file);
}

void withNews() {
  configure(R"("motd_ttl": "Spring is here!", "motd_msg": "Thirty new levels wait behind the next portal, with )"
            R"(creatures that nobody has met yet.$$The wheel has better prizes this week.")");
}

void afterAskingFriends() {
  // The length of the cool-down has to be read before the cool-down starts.
  configure(R"("ask_sec": "127")");
  LivesCounter::getSingleton()->startCoolDownTime();
}

// One group is complete, one at its second tier and one has a reward waiting.
void withAchievements() {
  auto* trophies = GamecenterManager::getSingleton();
  for (Achievement* one : trophies->achievements) {
    // The number of tiers to finish, indexed by group, so group numbers must stay within 0 to 8.
    // In group 1 the limit is 1: its tier 1 is reached and claimed, while tier 2 is passed over.
    const int tiersDone[] = {3, 1, 0, 0, 0, 0, 0, 0, 0};
    if (one->getGroupNum() > tiersDone[one->getAchievementGroup()]) continue;
    // Reaches the goal first, so that there is a reward to claim in the next line.
    one->updateAchievement(one->getCounterToReach());
    one->claimAchievementReward();
  }
  // This one is not claimed, which leaves its reward waiting in the picture. It comes after the
  // loop, which would otherwise have no part in it.
  trophies->updateAchievment("MATCH501", 30);
}

// A row gives the name, the popup, the steps and the preparation; what it leaves out keeps the
// default of Specimen. The sheets are chosen by the beginning of a name, so variants of a popup
// should share one: "win" also draws win_event and win_balloon. A preparation that depends on a
// running level needs a level step in the same row, as with lostBy. The steps must be free of
// semicolons other than those that part them.
constexpr Specimen table[] = {
    {"start", LEVEL_START, "player 30; set NumStripes 12", at<22>},
    {"start_lesson", LEVEL_START, "player 1", at<1>},
    {"start_gift", LEVEL_START, "player 7; set isTutBomb false", at<7>},
    {"start_hard_friends", LEVEL_START, "player 30; java session on", at<24>},
    {"start_chest_no_permission", LEVEL_START, "player 30; java permission off; java session on", at<29>},
    {"start_balloon", LEVEL_START, "player 45", inChest},
    {"win", WIN, "player 30; java session on; level 22", withHighScore},
    {"win_event", WIN, "player 30", inEvent<EVENT_FIREWORK, 2>},
    {"win_balloon", WIN, "player 45", inChest},
    {"lose", LOSE, "player 30; level 22"},
    {"lose_balloon", LOSE, "player 45", inChest},
    {"continue_early", ABOUT_TO_LOSE, "player 9; level 8; wait 5"},
    {"continue_video", ABOUT_TO_LOSE, "player 30; level 27; wait 5", lostBy<LOSE_CAUSE_MOVES, 1>},
    {"continue_bomb_sale", ABOUT_TO_LOSE, "player 30; level 22; wait 5", lostBy<LOSE_CAUSE_BOMB, 2>},
    {"continue_magnet", ABOUT_TO_LOSE, "player 30; level 24; wait 5", lostBy<LOSE_CAUSE_MAGNET, 1>},
    {"exit", EXIT, "player 30; level 22"},
    {"exit_unlimited", EXIT, "player 30; level 22", withUnlimitedLives},
    {"exit_balloon", EXIT, "player 45", inChest},
    {"quit_confirm", EVENT_QUIT_CONFIRM, "player 45", inChest},

    {"store", GEM_STORE},
    {"store_buyer", GEM_STORE, "player 12; set isFirstTimeBuy true; set gems 12345"},
    {"gems_bought", PURCHASE_GEMS_DONE},
    {"lives_bought", PURCHASE_LIVES_DONE},
    {"offer_bought", PURCHASE_OFFER_DONE},
    {"purchase_failed", PURCHASE_FAIL},
    {"purchase_owned", PURCHASE_FAIL_ALREADY},
    {"lives_full", GET_LIVES},
    {"lives_missing", GET_LIVES, "player 12", withLives<2>},
    {"lives_none", GET_LIVES, "player 30", withLives<0>},
    {"lives_asked", GET_LIVES, "player 30", afterAskingFriends},
    {"lives_unlimited", GET_LIVES, "player 30", withUnlimitedLives},
    {"spin_free", DAILY_SPIN},
    {"spin_paid", DAILY_SPIN, "player 30", afterFreeSpin},

    {"buy_hammer", BUY_BOOSTER, "player 30", about<ITEM_MINEBUG>},
    {"buy_colour_gifts", BUY_BOOSTER, "player 30", about<ITEM_COLORBOMB>},
    {"buy_glove", BUY_BOOSTER, "player 30", about<ITEM_GRAPPLE>},
    {"new_booster", POWERUP_UNLCOKED, "player 30", about<ITEM_COLUMN>},
    {"bought_stripes", PURCHASE_POWERUP_DONE, "player 30", about<ITEM_STRIPE>},
    {"bought_bucket", PURCHASE_POWERUP_DONE, "player 30", about<ITEM_KIND>},
    {"bought_row_cleaner", PURCHASE_POWERUP_DONE, "player 30", about<ITEM_ROW>},
    {"bought_unlimited", PURCHASE_POWERUP_DONE, "player 30", about<ITEM_UNLIMITED_LIVES>},
    {"bought_life_slot", PURCHASE_POWERUP_DONE, "player 30", about<ITEM_EXTRA_LIFE_SLOT>},
    {"free_gems", FREE_GEMS},
    {"video_life", VIDEO_REWARD, "player 30; java video skipped", afterVideo<REWARDED_LIVES>},
    {"video_gem", VIDEO_REWARD, "player 30; java video skipped", afterVideo<REWARDED_GEMS>},
    {"video_failed", VIDEO_FAIL},

    {"offer_no_ads", REMOVE_ADS_OFFER},
    {"offer_magical", MAGICAL_DEAL_OFFER},
    {"offer_special", SPECIAL_DEAL_OFFER},
    {"offer_balloon_buyer", BALLOON_DEAL_OFFER, "player 30; set isFirstTimeBuy true"},
    {"portal", UNLOCK_PORTAL, "player 31"},
    {"portal_keys", UNLOCK_PORTAL, "player 61; java session on; set Ticket1 1001.png; set Ticket2 1002.png"},
    {"portal_three_keys", UNLOCK_PORTAL, "player 91; java session on; set Ticket1 a; set Ticket2 b; set Ticket3 c"},
    {"portal_open", FACEBOOK_UNLOCK_NEW},
    {"portal_open_plain", NEW_LEVELS_UNLOCKED},
    {"event_1", PARALLEL_START, "player 15", invitedTo<EVENT_VIPPAS_ROOM, PARALLEL_PREVIEW>},
    {"event_2", PARALLEL_START, "player 30", invitedTo<EVENT_FLOWER_TOWER, PARALLEL_PREVIEW_UNLOCKED>},
    {"event_3", PARALLEL_START, "player 30", invitedTo<EVENT_SUGAR_HILLS, PARALLEL_READY>},
    {"event_4", PARALLEL_START, "player 30", invitedTo<EVENT_MAGIC_FOREST, PARALLEL_PLAYING>},
    {"event_5", PARALLEL_START, "player 30", invitedTo<EVENT_FIREWORK, PARALLEL_PLAYING>},
    {"event_6", PARALLEL_START, "player 30", invitedTo<EVENT_TREASURE_ISLAND, PARALLEL_PLAYING>},
    {"event_7", PARALLEL_START, "player 30", invitedTo<EVENT_MOON, PARALLEL_PLAYING>},
    {"event_8", PARALLEL_START, "player 30", invitedTo<EVENT_AIRSHIP, PARALLEL_PLAYING>},
    {"event_prize_ahead", PARALLEL_PRIZE, "player 30", inEvent<EVENT_MOON, 2>},
    {"event_prize", PARALLEL_PRIZE, "player 30", inEvent<EVENT_VIPPAS_ROOM, 11>},
    {"event_floor", PARALLEL_FLOOR_COMPLETE, "player 30", inEvent<EVENT_MOON, 9>},
    {"event_last_floor", PARALLEL_FLOOR_COMPLETE, "player 30", inEvent<EVENT_FIREWORK, 17>},
    {"event_more_gifts", PARALLEL_GET_MORE, "player 30", inEvent<EVENT_FIREWORK, 3>},
    {"chest", BALLOON_POP_START, "player 60", inChest},
    {"chest_of_five", BALLOON_POP_START, "player 60", inChestOfFive},
    {"chest_prize", BALLOON_POP_REWARDS, "player 60", at<102005>},
    {"chest_info", BALLOON_POP_INFO},
    {"chest_welcome", BALLOON_POP_WELCOME},

    {"social_login", FACEBOOK_LOGIN},
    {"social_login_early", FACEBOOK_LOGIN, "player 10"},
    {"social_permission", FACEBOOK_NO_FRIENDS_PERMISSION},
    {"social_waiting", FACEBOOK_LOADING},
    {"social_synced", FACEBOOK_SYNC_SUCCEED},
    {"social_synced_reward", FACEBOOK_SYNC_SUCCEED, "player 30", withLoginReward},
    {"social_error", FACEBOOK_ERROR},
    {"social_error_session", FACEBOOK_ERROR, "player 30", afterError<text::sessionExpired, text::sessionExpiredHint>},
    {"social_offline", FACEBOOK_ERROR_2},
    {"social_logged_out", FACEBOOK_SUCCESFULLY_LOGOUT},
    {"social_progress", FACEBOOK_PROGRESS_CHANGED},
    {"social_update", FACEBOOK_UPDATE_VERSION},
    {"social_benefits", FACEBOOK_BENEFITS},
    {"social_new_account", FB_MULTIPLE, "player 30", withOtherAccount<true>},
    {"social_other_account", FB_MULTIPLE, "player 30", withOtherAccount<false>},
    {"social_passed_one", FACEBOOK_SHARE_VICTORY, "player 30; java session on", havingPassed<3, 1>},
    {"social_passed_all", FACEBOOK_SHARE_VICTORY, "player 30; java session on", havingPassed<1, 12>},

    {"friends_lives", REQUEST_LIVES, "player 30; java friends 25; java session on"},
    {"friends_keys_odd_names", REQUEST_TICKETS, "player 30", withOddFriends},
    {"friends_none", REQUEST_LIVES},
    {"friends_invite", NEW_INVITE},
    {"friends_invite_portal", UNLOCK_PORTAL_INV},
    {"friends_mail", MAILBOX,
     "player 30; java session on; java mail life 6; java mail key; java mail askLife 2; java mail askKey"},
    {"friends_mail_odd_names", MAILBOX, "player 30", withOddMail},
    {"friends_mail_empty", MAILBOX},

    {"settings", MORE_SETTINGS, "player 30; java session on"},
    {"settings_language", SELECT_LANGUAGE},
    {"settings_rate", RATE_US},
    {"settings_feedback", FEEDBACK},
    {"info_consent", TERMS_CONSENT},
    {"info_achievements", ACHIEVEMENTS, "player 30", withAchievements},
    {"info_notifications", ENABLE_NOTIFICATIONS},
    {"info_news", NEWS_FEEDS, "player 30", withNews},
};

// Takes the steps by value because it changes them: the script has one step on each line, while
// the table parts them with semicolons. An empty answer from playScript means success, and any
// other becomes the text of the error.
void play(Session& session, std::string steps, const char* name) {
  std::ranges::replace(steps, ';', '\n');
  std::istringstream script(steps);
  if (const std::string problem = playScript(session, script, name); !problem.empty()) throw StepError(problem);
}

}  // namespace

// The table lives as long as the program, so the span stays valid for its callers.
std::span<const Specimen> specimens() { return table; }

void showSpecimen(const Specimen& specimen, const Device& device, const std::function<void(int)>& look) {
  // Each call has its own session, so a specimen does not build on what an earlier one did to the
  // game. The languages of one specimen share it.
  Session session({.java = true,
                   .width = device.width,
                   .height = device.height,
                   .notchTop = device.notchTop,
                   .notchBottom = device.notchBottom});
  // Played before the launch, so that the game starts with the player and the Java side already
  // set up. Steps such as "level 22" go on into a level.
  play(session, specimen.steps, specimen.name);
  session.launch();
  // Done between launch and arrival, so that no daily offer is pending when the player arrives.
  game().dailyOfferPending = false;
  session.arrive();
  session.pass(2);  // what the screen opens by itself has come by then
  // Languages count from 1, so a device with one language gets a single call of look, with 1.
  for (int language = 1; language <= device.languages; ++language) {
    // Removes what the game opened by itself and, from the second round on, the popup in the
    // previous language.
    popups().clearPopUps();
    // Must come before the preparation and the opening, since both may look up texts.
    store::set(key::language, language);
    if (specimen.prepare) specimen.prepare();
    // Opened only after the preparation, so that the popup is built from the prepared state.
    popups().ShowPopUp(specimen.id);
    // Gives the popup time to finish opening before it is looked at.
    play(session, "wait 2.5", specimen.name);
    // The popup is still open during this call, so the caller can take its picture here.
    look(language);
  }
}
