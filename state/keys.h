// The keys of the key-value store, shared by the whole game and the Java side. Times are texts of Unix seconds.
#pragma once

#include <string>

namespace key {

// Start, shell and sound
constexpr const char* CreateAppData = "CreateAppData";  // set at every launch, absent only at the first
constexpr const char* isFirstRun = "isFirstRun";
constexpr const char* isFirstRun2 = "isFirstRun2";  // the consent popup was opened on the first run
constexpr const char* version = "version";
constexpr const char* language = "LANGUAGE";  // 1 English, 2 German, 3 Spanish, 4 Italian, 5 French
constexpr const char* IsGDPRShown = "IsGDPRShown";
constexpr const char* musicEnabled = "musicEnabled";
constexpr const char* soundEnabled = "soundEnabled";

// Game state
constexpr const char* progressLevel = "progressLevel";
constexpr const char* rateAskLevel = "rateAskLevel";
constexpr const char* notificationAskLevel = "notificationAskLevel";
constexpr const char* isRatedAlgoStart = "isRatedAlgoStart";
constexpr const char* totalFailsWorld = "totalFailsWorld";
constexpr const char* totalFailsLevel = "totalFailsLevel";
constexpr const char* totalFailsLevelParallel = "an_totalFailsLevelParallel";
constexpr const char* emt = "emt";
constexpr const char* rtLD = "rtLD";
constexpr const char* CounterMatch = "CounterMatch";
constexpr const char* CounterMatch5 = "CounterMatch5";
constexpr const char* CounterBlocks = "CounterBlocks";
constexpr const char* CounterBoss = "CounterBoss";
constexpr const char* CounterBoosters = "CounterBoosters";
constexpr const char* CounterStars = "CounterStars";
constexpr const char* CounterDaysInRow = "CounterDaysInRow";
constexpr const char* counterPlay = "counterPlay";
constexpr const char* dayPlayed = "dayPlayed";    // the last day that was counted, 5-3-2026
constexpr const char* rowsOfDays = "rowsOfDays";  // others, as length:last day: "7:5-3-2026 2:1-1-1970"
constexpr const char* chestUnlock = "chestUnlock";
constexpr const char* chestPrizeGiven = "chestPrizeGiven";  // numbered by its level, until the database knows it too
constexpr const char* unbookedWin = "unbookedWin";          // while the shows of a won level run
constexpr const char* unwrittenWins = "unwrittenWins";  // not in the database yet: a level and its score in each line
constexpr const char* hasSendUnique = "an_has_send_unique";

// Local database
constexpr const char* CreateAppDatabase = "CreateAppDatabase";
constexpr const char* levelsFromCloud = "levelsFromCloud";  // their scores, until all is done that they bring
constexpr const char* balloonTableMade = "UpdateDBUserDataSchemaV2";
constexpr const char* invitableTableMade = "InvitableDBSchema";
constexpr const char* invitableSavedTableMade = "InvitableSavedDBSchema";

// Mailbox: property lists of what its file does not hold yet
constexpr const char* mailboxToWrite = "mailboxToWrite";  // all messages, in place of the file's
constexpr const char* mailToAdd = "mailToAdd";            // those that came while the file could not be read

// Remote configuration and level patches
constexpr const char* testCategory = "ABC_CAT";
constexpr const char* configurationTag = "Last-Modified-Config";
constexpr const char* patchesTag = "Last-Modified-LVL";
constexpr const char* SinglePatch = "SinglePatch";
constexpr const char* LevelSinglePatch = "LevelSinglePatch";
constexpr const char* LevelSinglePatchBool = "LevelSinglePatchBool";
constexpr const char* ParallelSinglePatch = "ParallelSinglePatch";
constexpr const char* ParallelLevelSinglePatch = "ParallelLevelSinglePatch";
constexpr const char* ParallelLevelSinglePatchBool = "ParallelLevelSinglePatchBool";

// Inventory
constexpr const char* gems = "gems";
constexpr const char* FreeGems = "FreeGems";
constexpr const char* totalGemsBought = "totalGemsBought";
constexpr const char* NumStripes = "NumStripes";
constexpr const char* NumBombs = "NumBombs";
constexpr const char* NumColorBombs = "NumColorBombs";
constexpr const char* NumMinebug = "NumMinebug";
constexpr const char* NumKind = "NumKind";
constexpr const char* NumUndo = "NumUndo";
constexpr const char* NumRow = "NumRow";
constexpr const char* NumGrapple = "NumGrapple";
constexpr const char* NumColumn = "NumColumn";
constexpr const char* isStripeUnlocked = "isStripeUnlocked";
constexpr const char* isBombUnlocked = "isBombUnlocked";
constexpr const char* isColorbombUnlocked = "isColorbombUnlocked";
constexpr const char* isMineBugUnlocked = "isMineBugUnlocked";
constexpr const char* isKindUnlocked = "isKindUnlocked";
constexpr const char* isUndoUnlocked = "isUndoUnlocked";
constexpr const char* isRowUnlocked = "isRowUnlocked";
constexpr const char* isGrappleUnlocked = "isGrappleUnlocked";
constexpr const char* isColumnUnlocked = "isColumnUnlocked";

// Lives and timed items
constexpr const char* lives = "lives";
constexpr const char* lastRecordedTime = "lastRecordedTimeId";
constexpr const char* askFriendsCooldownRuns = "LivesCounterIsStarted";
constexpr const char* lastRecordedTimeAskFriends = "lastRecordedTimeAskFriendsId";
constexpr const char* livesUnDate = "livesUnDate";
constexpr const char* extraLives = "extraLives";
constexpr const char* extraMovesUnTries = "extraMovesUnTries";
constexpr const char* freeSpinUnDate = "freeSpinUnDate";
constexpr const char* spinAgainGranted = "spinAgainGranted";
constexpr const char* mapInvitePopUp = "mapInvitePopUp";
constexpr const char* lastSessionSeconds = "lastSessionSeconds";
constexpr const char* allRanksUnDate = "allRanksUnDate";  // also with 0 to 4 behind it

// Purchases and videos
constexpr const char* isFirstTimeBuy = "isFirstTimeBuy";
constexpr const char* isLobbyOffer = "isLobbyOffer";
constexpr const char* productPurchasedButNotConsumed = "productPurchasedButNotConsumed";
constexpr const char* purchasesToGrant = "purchasesToGrant";  // keys of products, each ended by a line feed
constexpr const char* InterVideoWatched = "InterVideoWatched";
constexpr const char* allowMovesRewardVideo = "allowMovesRewardVideo";  // + level

// Parallel events
constexpr const char* parallelState = "parallel_state";
constexpr const char* parallelTimer = "parallel_timer";
constexpr const char* parallelTimerBefore = "parallel_timer_before";  // earlier ones, since the clock was wrong
constexpr const char* parallelProgressLevel = "_parallelProgressLevel";
constexpr const char* parallelCurrentLevel = "_parallelCurrentLevel";
constexpr const char* parallelEventNum = "_parallelEventNum";
constexpr const char* isTutorialMoves = "_isTutorialMoves";
constexpr const char* parallelScores = "_parallelScores";       // + 0 to 16
constexpr const char* fireworksCounters = "fireworksCounters";  // + 0 to 16
constexpr const char* moonCounters = "moonCounters";            // + 0 to 16
constexpr const char* parallelReward = "parallelReward";
constexpr const char* parallelStartDate = "parallelStartDate";
constexpr const char* fireworkFloor = "fireworkFloor";
constexpr const char* isFireworksTutStart = "isFireworksTutStart";
constexpr const char* isFireworksTutMoreGifts = "isFireworksTutMoreGifts";
constexpr const char* isMoonTutStart = "isMoonTutStart";
constexpr const char* isMoonTutMoreGifts = "isMoonTutMoreGifts";

// Daily reward
constexpr const char* dailyState = "dailyState";
constexpr const char* isPriceClaimed = "isPriceClaimed";
constexpr const char* savedServerTime = "savedServerTime";

// Map, popups and tutorials
constexpr const char* chestForFirstTime = "chestForFirstTime";
constexpr const char* isBalloonFirstTime1 = "isBalloonFirstTime1";
constexpr const char* isBalloonFirstTime2 = "isBalloonFirstTime2";
constexpr const char* InstallConversion = "InstallConversion";
constexpr const char* isRated = "isRated";
constexpr const char* notificationsPermissions = "notifications-permissions";
constexpr const char* tutorialMap = "tutorialMap";
constexpr const char* isTutStripe = "isTutStripe";
constexpr const char* isTutBomb = "isTutBomb";
constexpr const char* isTutColorbomb = "isTutColorbomb";
constexpr const char* isTutMinebug = "isTutMinebug";
constexpr const char* isTutKind = "isTutKind";
constexpr const char* isTutUndo = "isTutUndo";
constexpr const char* isTutRow = "isTutRow";
constexpr const char* isTutGrapple = "isTutGrapple";
constexpr const char* isTutColumn = "isTutColumn";
constexpr const char* isFreeGemsPop = "isFreeGemsPop";
constexpr const char* isFrostLeaderBoard = "isFrostLeaderBoard";
constexpr const char* isHauntedLeaderBoard = "isHauntedLeaderBoard";
constexpr const char* isRobotLeaderBoard = "isRobotLeaderBoard";
constexpr const char* isTotemtLeaderBoard = "isTotemtLeaderBoard";

// Platform, social services and analytics
constexpr const char* installYear = "Install-Year";
constexpr const char* installMonth = "Install-Month";
constexpr const char* installDay = "Install-Day";
constexpr const char* installTimestamp = "Install-Timestamp";
constexpr const char* androidAdvId = "androidAdvId";
constexpr const char* notificationYear = "Notf-Year";
constexpr const char* notificationMonth = "Notf-Month";
constexpr const char* notificationDay = "Notf-Day";
constexpr const char* achievementClaimed = "isClaimed";             // behind the id of an achievement
constexpr const char* achievementFinished = "isAnalyticsFinished";  // behind the id of an achievement
constexpr const char* friendsPlayed = "FRIENDS03";                  // the progress of that achievement
constexpr const char* leaderBoardLevel = "leaderBoardLevel";        // + a digit
constexpr const char* leaderRank = "leaderRank";                    // + a digit
constexpr const char* freeAttempts = "freeAttempts";                // behind the id of a leaderboard
constexpr const char* dateLeaderBoard = "dateLeaderBoard";
constexpr const char* invitedFriends = "invitedFriends";
constexpr const char* verifiedInvitedFriends = "verifiedInvitedFriends";
constexpr const char* friendsInvitedForPortal = "UPFRIENDS";
constexpr const char* friendsPermission = "FRNDPRMSSNS";
constexpr const char* facebookId = "facebookId";
constexpr const char* isSignedInOnce = "isSignedInOnce";
constexpr const char* isSignedInOnceForAnalytics = "isSignedInOnceForAnalytics";
constexpr const char* isPortalLocked = "isPortalLocked";
constexpr const char* portalUnDate = "portalUnDate";
constexpr const char* Ticket = "Ticket";  // + 1 to 3
constexpr const char* storedRequests = "MAX_STORED_TELVO_REQUEST";
constexpr const char* storedRequestUrl = "STORED_TELVO_URL_";    // + number
constexpr const char* storedRequestData = "STORED_TELVO_DATA_";  // + number

// One of a family of keys, such as "Ticket2".
inline std::string numbered(const char* family, int n) { return family + std::to_string(n); }

}  // namespace key
