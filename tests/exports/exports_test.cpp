// What the exports do when Java uses them as it should.
#include "tests/exports/exports.h"

#include <thread>

#include "core/words.h"
#include "economy/purchases.h"
#include "economy/videos.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/popup_manager.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/server/server.h"

using namespace stage;
using namespace testing;

TEST_F(Exports, WhatJavaStoresItReadsBack) {
  PLAY("player 12");
  // The rows run in order within one session, and some rest on earlier ones: FRNDPRMSSNS holds
  // what set_current_friends_permission stored, and tempProgressWorld is read a row after it was
  // written. The rows that expect a default for X must stay ahead of the first write to X. writes
  // may hold several calls parted by semicolons, or none.
  const struct {
    const char *javaClass, *writes, *read, *wanted;
  } cases[] = {
      {"UserDefaults", "", "getStringForKey X", ""},
      {"UserDefaults", "", "getIntegerForKeyWithDefaultValue X 7", "7"},
      {"UserDefaults", "setIntegerForKey X 0", "getIntegerForKeyWithDefaultValue X 7", "0"},
      {"UserDefaults", "setIntegerForKey X -3", "getIntegerForKey X", "-3"},
      {"UserDefaults", "setBooleanForKey X true", "getBooleanForKey X", "true"},
      {"UserDefaults", "setStringForKey X ä🎁", "getStringForKey X", "ä🎁"},
      {"DatabaseHelper", "set_safeToShowPopUpNewProgress false", "get_safeToShowPopUpNewProgress", "false"},
      {"DatabaseHelper", "set_dbReadyToOverwriteData true", "get_dbReadyToOverwriteData", "true"},
      {"DatabaseHelper", "", "getFriendsIDs", "[]"},
      {"SyncInterface", "set_shouldSyncOnActive true", "get_shouldSyncOnActive", "true"},
      {"SyncInterface", "set_giveGemsConnect true", "get_giveGemsConnect", "true"},
      {"SyncInterface", "set_isSyncRunning true", "get_isSyncRunning", "true"},
      {"SyncInterface", "askForFriendsRequest true", "getAskForFriendsRequest", "true"},
      {"SyncInterface", "isFinalFacebookWindowRequest true", "isFinalFacebookWindowRequest", "true"},
      {"SyncInterface", "isReadyToReadRequest false", "isReadyToReadRequest", "false"},
      {"SyncInterface", "setIsMultipleFacebookAccountPopupActive true", "getIsMultipleFacebookAccountPopupActive",
       "true"},
      {"SyncInterface", "set_current_friends_permission 5", "get_current_friends_permission", "1"},
      {"UserDefaults", "", "getIntegerForKey FRNDPRMSSNS", "1"},
      {"SyncInterface", "set_defaultuserid 7", "get_defaultuserid", "7"},
      {"SyncInterface", "set_defaultusername Ann;clear_defaultuserid", "get_defaultusername", "Ann"},
      {"SyncInterface", "", "get_defaultuserid", ""},
      {"SyncInterface", "clear_defaultusername", "get_defaultusername", ""},
      {"SyncInterface", "set_userEncodedId e", "userEncodedId", "e"},
      {"SyncInterface", "set_user_fb_current_state 2", "get_user_fb_current_state", "2"},
      {"SyncInterface", "set_user_fb_current_state 3", "get_user_fb_current_state", "0"},
      {"SyncInterface", "set_friendsDataState 1", "get_friendsDataState", "1"},
      {"SyncInterface", "set_friendsDataState -1", "get_friendsDataState", "0"},
      {"SyncInterface", "set_lastUpdatedAt -5", "get_lastUpdatedAt", "-5"},
      {"SyncInterface", "tempProgressLevel 45;tempProgressWorld 2", "tempProgressLevel", "45"},
      {"SyncInterface", "invitedFriends 6", "tempProgressWorld", "2"},
      {"SyncInterface", "", "invitedFriends", "6"},
      {"SyncInterface", "ticketsystemPushBack a;ticketsystemPushBack b", "ticketsystem", "[a, b]"},
      {"SyncInterface", "clear_ticketSystem", "ticketsystem", "[]"},
      {"JavaInterface", "setIsFacebookLoginSuccesfull true", "getIsFacebookLoginSuccesfull", "true"},
      {"JavaInterface", "friends_data_time_threshold 1.5", "get_friends_data_time_threshold", "1.5"},
      {"JavaInterface", "checkTickets ann;checkTickets bob", "getTickets", "[ann.png, bob.png]"},
      {"JavaInterface", "", "concatNamePNG a", "a.png"},
      {"JavaInterface", "", "getProgressLevel", "12"},
      {"JavaInterface", "", "getCurrentLevel", "12"},
      {"JavaInterface", "updateStatus", "getRemainingLives", "5"},
      {"JavaInterface", "", "invitable_enabled", "1"},
  };
  // Three rows write one value and expect another back: friends permission 5 gives 1, Facebook
  // state 3 gives 0 and friends data state -1 gives 0.
  for (const auto& [javaClass, writes, read, wanted] : cases) {
    for (const std::string& write : splitWords(writes, ";")) {
      if (!write.empty()) callExport(javaClass + ("." + write));
    }
    EXPECT_EQ(callExport(javaClass + std::string(".") + read), wanted) << writes << " " << read;
  }
}

TEST_F(Exports, WhatOnlyTheGameReadsArrivesThere) {
  for (const char* words :
       {"SyncInterface.counterRequestMailbox 3", "SyncInterface.counterRequestMailbox 3", "SyncInterface.shareCount 2",
        "SyncInterface.shareCount 2", "SyncInterface.verifiedRequests a,b", "SyncInterface.verifiedRequests c",
        "JavaInterface.setNOAdsPopup true", "JavaInterface.tempPortalStatus true", "JavaInterface.addFreeGems 4",
        "JavaInterface.isUnlockedWorldPop true", "AppActivity.enableSoundAllergy",
        "AppActivity.setproductPurchasedButNotConsumed true", "Trials.friends 5 1", "Trials.friends 2 3"}) {
    // The doubled calls show what adds up and what replaces: 3 + 3 gives 6 requests and 2 + 2
    // gives 4 shares, whereas the second verifiedRequests leaves only c and the second
    // Trials.friends leaves 2 friends instead of 7.
    callExport(words);
  }
  auto& social = *SyncInterface::getSingleton();
  auto& portals = *TicketManager::getSingleton();
  EXPECT_EQ(social.counterRequestMailbox, 6);
  EXPECT_EQ(social.shareCount, 4);
  EXPECT_THAT(social.verifiedRequests.get(), ElementsAre("c"));
  EXPECT_THAT(social.friendstruct.get(),
              ElementsAre(_, FieldsAre("🎁 1", "id1", ElementsAre(4200, 4200, 4200), 4, "today")));
  EXPECT_TRUE(VideoManager::getSingleton()->noAdsPopupRequested);
  EXPECT_TRUE(portals.tempPortalStatus && portals.isUnlockedWorldPop && !portals.portalStatusChangedCloud);
  EXPECT_TRUE(SharedGameData::getSingleton()->soundAllergy);
  EXPECT_TRUE(inAppManager::getSingleton()->getproductPurchasedButNotConsumed());
  // The 20 gems of the start and the 4 free ones.
  EXPECT_EQ(gems(), 24);
}

TEST_F(Exports, AnEarlyCallDoesNotMakeAnOldPlayerANewOne) {
  PLAY("player 31; set gems 77; java call JavaInterface.checkTickets ann; set isFirstRun true");
  const std::string installed = store::get(key::installTimestamp, "");
  // The flag is forced to true again before the restart, so only the other stored data can tell
  // that this player is not new.
  PLAY("wait 2; set isFirstRun true; restart");  // the stand-in creates managers before every launch
  EXPECT_EQ(gems(), 77);
  EXPECT_EQ(callExport("JavaInterface.getTickets"), "[ann.png]");
  EXPECT_EQ(store::get(key::installTimestamp, ""), installed);
}

TEST_F(Exports, TheRunningScreenIsKnownOnJavaThreads) {
  const auto screen = [&] {
    return callExport("JavaInterface.isLoadingScene") + " " + callExport("JavaInterface.isGameScene");
  };
  PLAY("player 12");
  EXPECT_EQ(screen(), "false false");
  // Stops at the loading screen itself, which arrive would pass by.
  ASSERT_TRUE(passUntil([] { return sight::screen() == "loading"; }));
  EXPECT_EQ(screen(), "true false");
  arrive();
  EXPECT_EQ(screen(), "false false");
  PLAY("level 12; wait 1");
  EXPECT_EQ(screen(), "false true");
}

TEST_F(Exports, ASyncShowsOnTheScreenButNotWhileLoading) {
  PLAY("player 3");
  ASSERT_TRUE(passUntil([] { return sight::screen() == "loading"; }));
  // The wait lets a frame pass, so a notice put off to the next frame would be there by now.
  PLAY("java call SyncInterface.startSyncing; wait 0.02");
  EXPECT_FALSE(scene()->child(10090));
  arrive();
  PLAY("java call SyncInterface.startSyncing; until syncing.png; java call SyncInterface.endSyncing false");
  PLAY("until notsynced.png; wait 4; java call SyncInterface.wifiLost; until wifiactive.png");
}

TEST_F(Exports, FreeingMemoryTakesNoPictureThatIsStillNeeded) {
  PLAY("player 5; wait 8; java call AppActivity.clearMemory; wait 1; popup 3; wait 1; press Play!; wait 4");
  ASSERT_EQ(sight::screen(), "board");
  // The level has to go on to its win after memory was cleared a second time, now with the board
  // on the screen.
  PLAY("java call AppActivity.clearMemory; win; wait 10");
}

TEST_F(Exports, AnErrorCodeChoosesTheTextsOfItsPopup) {
  // Codes 6 and 13 share the general title; the others have one of their own.
  const std::pair<int, const char*> titles[] = {
      {1, "Facebook sync\nfailed!"},        {5, "Facebook\nsession expired"},      {6, "Something went\nwrong!"},
      {7, "Facebook\nUser Account Error!"}, {12, "Facebook post\nsharing Failed"}, {13, "Something went\nwrong!"}};
  for (const auto& [code, title] : titles) {
    callExport("JavaInterface.setFBErrorMessage " + std::to_string(code));
    EXPECT_EQ(PopUpManager::getSingleton()->fbErrorTitle.get(), title);
  }
  // Code 13 was set last, so this is its text.
  EXPECT_EQ(PopUpManager::getSingleton()->fbErrorText.get(), "Please retry");
}

TEST_F(Exports, MailIsStoredInFrontAndOnlyLivesMayComeTwice) {
  EXPECT_EQ(callExport("Trials.isStored ann:gives:key"), "false");
  callExport("Trials.store ann:gives:key");
  // The new batch goes in front of ann but keeps its own order, which gives bob, cy, ann.
  callExport("Trials.store bob:gives:life,cy:asks:life");
  auto stored = SharedGameData::readMessagerequestscell();
  const auto from = [](const char* sender) { return Field(&Messagerequestscell::iduser, sender); };
  ASSERT_THAT(stored, ElementsAre(from("bob"), from("cy"), from("ann")));
  EXPECT_EQ(stored[0]->name, "🎁\uFFFD");
  SocialData::clear(stored);

  // Sender, direction and kind all have to match: ann gave a key but asked for none. A given life
  // is not reported as known, so the answer for bob is false although his message is stored. In a
  // list the last message decides, so cy followed by di is false and di followed by cy is true.
  const std::pair<const char*, const char*> questions[] = {{"ann:gives:key", "true"},
                                                           {"ann:asks:key", "false"},
                                                           {"bob:gives:life", "false"},
                                                           {"cy:asks:life", "true"},
                                                           {"cy:asks:key", "false"},
                                                           {"cy:asks:life,di:asks:life", "false"},
                                                           {"di:asks:life,cy:asks:life", "true"}};
  for (const auto& [messages, known] : questions) {
    EXPECT_EQ(callExport(std::string("Trials.isStored ") + messages), known) << messages;
  }
}

TEST_F(Exports, TheFriendsThatAScorePassesAreNamedForTheShare) {
  PLAY("player 3; java session on; wait 0");
  DatabaseHelper::getSingleton()->SelectFriendScoreToShare(2, 99999);
  const auto& cells = SyncInterface::getSingleton()->shareFriend;
  // Index 1 is read below, so two cells are the least that will do. Index 9 is taken to lie past
  // the end and has to give an empty name.
  ASSERT_THAT(cells, SizeIs(Gt(1)));
  EXPECT_EQ(callExport("SyncInterface.shareFriend_Size"), std::to_string(cells.size()));
  EXPECT_EQ(callExport("SyncInterface.shareFriend_GetName 1"), cells[1]->name);
  EXPECT_EQ(callExport("SyncInterface.shareFriend_GetName 9"), "");
}

TEST_F(Exports, PricesReachTheStoreAtTheNextFrame) {
  launch();
  auto& purchases = *inAppManager::getSingleton();
  // gems2 gets the second part of the list, while gems3 has no part and stays at Loading. Nothing
  // changes until a frame has passed, so the first check still sees the old text.
  callExport("AppActivity.setinAppsData 1#2 null");
  EXPECT_EQ(purchases.priceText(Product::gems2), "Loading");
  pass(0.02f);
  EXPECT_EQ(purchases.priceText(Product::gems2) + purchases.priceText(Product::gems3), "2Loading");
}

TEST_F(Exports, APurchaseThatIsReportedLateInterruptsNeitherTheStartNorALevel) {
  const std::string buy = "java call AppActivity.purchaseSuccesfully OFFER03";
  PLAY("player 12;" + buy + "; wait 2");
  // The purchase has to wait its turn: two seconds in, the splash screen must still be there.
  EXPECT_EQ(sight::screen(), "splash");
  PLAY("level 12; autoplay 1;" + buy + "; wait 3");
  EXPECT_EQ(sight::screen(), "board");
}

TEST_F(Exports, TheCloudsCopyDoesNotCutTheStartShort) {
  const std::string takeOver = "java call DatabaseHelper.overwriteLocalDataWithParseData true";
  // The copy is announced twice, before the launch and again one second into the start.
  PLAY("player 12;" + takeOver + "; wait 1;" + takeOver + "; wait 1");
  EXPECT_EQ(sight::screen(), "splash");
}

TEST_F(Exports, APurchaseIsGrantedOnceWheneverItIsReported) {
  const std::string buy = "java call AppActivity.purchaseSuccesfully GEMS01";
  PLAY("player 12;" + buy + "; wait 7");  // before the launch
  EXPECT_EQ(gems(), 20 + gemsInPack);
  // With the game halted the report can only be noted. It is granted once frames run again, which
  // makes 20 + 2 * 20 = 60 gems.
  halt();  // as in the background
  PLAY(buy + "; wait 1");
  resume();
  PLAY("wait 1");
  EXPECT_EQ(gems(), 20 + 2 * gemsInPack);
  // The report has to outlive the process, as no frame passes before the restart. The second
  // restart shows that the grant uses it up: 80 gems, not 100.
  PLAY(buy + "; restart; wait 1; restart; wait 1");  // the process ends before the next frame
  EXPECT_EQ(gems(), 20 + 3 * gemsInPack);
  // Taken line by line, this text would add two packs of 20.
  inAppManager::getSingleton()->purchaseReported("GEMS01\nGEMS01\nx");
  PLAY("wait 1");
  EXPECT_EQ(gems(), 20 + 3 * gemsInPack) << "lines of keys are no key";
}

TEST_F(Exports, ADocumentIsReadBeforeItsExportReturns) {
  PLAY("player 12; wait 1");
  const std::string path = folder + "/handed.json";
  files::write(path, R"({"config": {"invitab": "7"}, "lvlpatch": {"patch0X12_3": [["star1 700"]]}})");
  // The exports run on a thread other than the test's, and the file is deleted as soon as they
  // return. Reading it later, in a frame of the game, would find nothing. The join makes sure that
  // both calls are over before the frames below.
  std::thread([&] {
    callExport("JavaInterface.handleJSONConfigurations " + path);
    callExport("JavaInterface.handleJSONLevels " + path);
    files::remove(path);
  }).join();
  pass(0.1f);
  EXPECT_EQ(callExport("JavaInterface.invitable_enabled"), "7");
  // The name patch0X12_3 stands for level 12 and version 3.
  EXPECT_EQ(SharedGameData::getSingleton()->levelPatchVersions[12], 3);
}

TEST_F(Exports, TheApplicationNamesTheAuthoritiesThatAreTrusted) {
  test::Server server([](const test::Received&) { return test::Reply{}; });
  launch();
  const auto codeWith = [&](const std::string& certificates) {
    // The property comes first, so that it is there when the library starts anew.
    callExport("Trials.setProperty glimmertrove.certificates " + certificates);
    javaSide.emplace(folder);  // loads the library again
    std::optional<int> code;
    // The callback writes to a local by reference, so the loop must not end before it has run. A
    // failed request has to answer as well, with code 0, or the wait would not end.
    http::send({.url = server.url("/")}, [&](const Response& response) { code = response.code; });
    while (!code) pass(0.1f);
    return *code;
  };
  EXPECT_EQ(codeWith(folder + "/missing.pem"), 0);
  EXPECT_EQ(codeWith(server.certificate()), 200);
}

TEST_F(Exports, NamesAndIdsStayOutOfTheLog) {
  // A file that is no picture lies under one of the ids searched for below, so a complaint that
  // names the file would be caught.
  files::write(folder + "/1001.png", "a download that broke off");
  internal::CaptureStdout();
  printTo(stdout);
  const auto played = play(
      "player 5; java session on; java friends 3; java mail life; wait 9; popup 225; wait 1; press Ask; until Bruno "
      "Tamm;"
      "level 4; win; until fwd_btn.png; wait 3; set prevDefaultUsername Robin; popup 70; wait 1");
  callExport("DatabaseHelper.getFriendsIDs");
  // Ends the capture before the assertion, which leaves the test when it fails and would otherwise
  // leave stdout redirected.
  std::string all = internal::GetCapturedStdout();
  ASSERT_TRUE(played);
  // The log is searched along with the printed text, as a name could turn up in just one of them.
  for (const std::string& line : takeLog()) all += "\n" + line;
  for (const std::string& line : splitWords(all, "\n")) {
    // The ids searched for are 1000 to 1003. Longer numbers and decimals that contain them, such
    // as 21003 or 0.1001, do not count.
    EXPECT_THAT(line, Not(ContainsRegex("Robin|Bruno|Tamm|[^0-9.]100[0-3]([^0-9]|$)")));
  }
}
