// What the game calls on the Java side, and what it does when that side fails.
#include <gmock/gmock.h>

#include <thread>

#include "platform/achievements.h"
#include "platform/jni_manager.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "tests/game.h"

using namespace stage;
using namespace testing;

namespace {

jniManager& activity() { return *jniManager::getSingleton(); }
SyncInterface& social() { return *SyncInterface::getSingleton(); }
GamecenterManager& services() { return *GamecenterManager::getSingleton(); }

using Ids = std::vector<std::string>;

// The upper bound is left out: numbers(0, 3) gives 0, 1 and 2.
Ids numbers(int from, int to) {
  Ids ids;
  while (from < to) ids.push_back(std::to_string(from++));
  return ids;
}

std::string asJavaPrints(const Ids& ids) {
  std::string text;
  for (const std::string& id : ids) text += (text.empty() ? "" : ", ") + id;
  return "[" + text + "]";
}

// Makes a lambda without captures, which converts to the plain function pointer of the table.
// Commas have to stay inside the parentheses of the call, or the macro would see more than one
// argument.
#define DOES(call) [] { call; }

// Each row pairs an operation with the one line that the Java side records for it: the method's
// name and its arguments, parted by spaces. An empty argument leaves two spaces in a row, and a
// byte that is not valid UTF-8, such as \xff, arrives as U+FFFD. The scores in the updateUserCloud
// row fit the player that the test sets up first.
const struct {
  void (*operation)();
  const char* call;
} calls[] = {
    {DOES(activity().connectTappedJNI()), "connectTapped"},
    {DOES(activity().disconnectTappedJNI()), "disconnectTapped"},
    {DOES(activity().achievementsTappedJNI()), "achievementsTapped"},
    {DOES(activity().leaderBoardTappedJNI()), "leaderBoardTapped"},
    {DOES(activity().setisUpdateAchievementsNeedJNI()), "setisUpdateAchievementsNeedJNI"},
    {DOES(activity().loadAchievementsJNI()), "loadAchievements"},
    {DOES(activity().updateAchievementJNI("", 50)), "updateAchievement  50.0"},
    {DOES(services().updateOneTimeAchievEment("X")), "updateAchievement X 100.0"},
    {DOES(services().showAchievments()), "showAchievementsRequested"},
    {DOES(services().resetAchievments()), "resetAchievments"},
    {DOES(services().showLeaderboards()), "showLeaderboardsRequested"},
    {DOES(services().loadLeaderBoardsData()), "loadLeaderBoards"},
    {DOES(services().sumbitScoreToLeaderboard(1, 120)), "submitScoreLeaderBoard WR001 120"},
    {DOES(activity().logEventD2DJNI("🎁a", "\xff!")), "logEventD2D 🎁a \uFFFD!"},
    {DOES(activity().cacheVideoJNI(2)), "cacheVideo 2"},
    {DOES(activity().showVideoJNI(3)), "showVideo 3"},
    {DOES(activity().showInterstitial()), "showInterstitial"},
    {DOES(activity().isPlacementCappedReached("Moves")), "isPlacementCappedReached Moves"},
    {DOES(activity().isRewardVideoReady()), "isRewardVideoReady"},
    {DOES(activity().showRewardVideo("Moves")), "showRewardVideo Moves"},
    {DOES(activity().requestProductsJNI()), "inAppsRequestProducts"},
    {DOES(activity().buyProduct("gems01")), "inAppBuyProduct gems01"},
    {DOES(activity().openGooglePlayLinkJNI()), "openGooglePlayLink"},
    {DOES(activity().googlePlayClearOpenJNI()), "googlePlayClearOpenJNI"},
    {DOES(activity().simulateHomeButtonJNI()), "simulateHomeButtonJNI"},
    {DOES(activity().testBoolJNI()), "testBoolJNI"},
    {DOES(activity().showAlertViewJNI()), "showAlertViewJNI"},
    {DOES(activity().testStaticStringJNI()), "testStaticStringJNI"},
    {DOES(activity().getAdvId()), "getAdvId"},
    {DOES(activity().getDeviceId()), "getDeviceId"},
    {DOES(activity().getLanguageAndLocale()), "getLanguageAndLocale"},
    {DOES(activity().playSoundEffect("a.ogg", true)), "playEffect a.ogg true 1.0 0.0 1.0"},
    {DOES(social().isNetworkAvailable()), "isNetworkAvailable"},
    {DOES(social().getGameVersion()), "getAppVersion"},
    {DOES(social().getBuildVersion()), "getAppBuildVersion"},
    {DOES(social().generateUserDecodedID()), "getUserID"},
    {DOES(social().showIDPopup()), "showNativeAlertPopup  player-0042 Copy [Close, Copy]"},
    {DOES(social().isFacebookSessionActive()), "isSessionActive"},
    {DOES(social().developModeSetParseObject(7, 1)), "developModeUpdate 7 1"},
    {DOES(social().updateResetedUserParse(1, 2, {})), "updateUserParseReset 1 2 []"},
    {DOES(social().updateUserDataParse()), "updateUserCloud 3 1 [20000, 20000, 0] false"},
    {DOES(social().signInToFacebook()), "parseFacebookLoginV4"},
    {DOES(social().signOutOfFacebook()), "parseFacebookLogOut false"},
    {DOES(social().cancelLogin()), "parseFacebookCancelLogout"},
    {DOES(social().continueFacebookLoginForNewUser(true, 2)), "resetDifferentUserProgress true 2"},
    {DOES(social().InviteFriends()), "inviteFacebookFriendsViaWebDialog"},
    {DOES(social().InviteFriendsViaFBMessenger()), "inviteFriendsViaFBMessenger"},
    {DOES(social().UserFriendsPermissions()), "userFriendsPermissions"},
    {DOES(social().callFriendsPermission()), "requestUserFriendsPermission"},
    {DOES(social().requestToFriends({}, "askforlive", "askfor")), "requestToFriendsFP [] askforlive askfor"},
    {DOES(social().ReadRequests()), "readRequests"},
    {DOES(social().ShareDialog()), "shareActions"},
    {DOES(social().sendSmsInv()), "inviteViaEmail"},
};

// The answers of all questions, in one line.
std::string answers() {
  // Each yes or no becomes a digit, so four times yes gives 1111 in front of the versions and the
  // quoted id.
  return std::to_string(activity().isRewardVideoReady()) + std::to_string(social().isNetworkAvailable()) +
         std::to_string(social().isFacebookSessionActive()) + std::to_string(social().UserFriendsPermissions()) + " " +
         social().getGameVersion() + " " + social().getBuildVersion() + " '" + social().generateUserDecodedID() + "'";
}
const std::string defaults = "0000 0 0 ''";

}  // namespace

TEST_F(GameWithJava, EveryOperationReachesItsMethodAlsoWhenThatThrows) {
  PLAY("player 3; wait 0");
  for (const char* throwing : {"throwing none", "throwing all"}) {
    javaSide->tell(throwing);
    // Empties the record of what came before, so that each operation below answers for its own
    // call alone.
    javaSide->takeCalls();
    for (const auto& [operation, call] : calls) {
      // When everything throws, the call is recorded all the same, and the next row shows that the
      // exception was cleared: JNI allows hardly any call while one is pending.
      operation();
      EXPECT_THAT(javaSide->takeCalls(), ElementsAre(call));
    }
  }
}

TEST_F(GameWithJava, QuestionsGetTheirDefaultWhenJavaThrowsOrIsGone) {
  PLAY("java session on; wait 0");
  const std::string real = "1111 1.0.2 102 'player-0042'";
  // Asked from a second thread, which has to be attached to the Java machine before it can use
  // JNI. Joining it at once makes sure that the answers are compared before Java is told to throw.
  std::thread([&] { EXPECT_EQ(answers(), real); }).join();
  PLAY("java throwing all");
  EXPECT_EQ(answers(), defaults);
  EXPECT_EQ(activity().getDeviceId(), "");
  // The throwing is ended first, so that the defaults can now come only from the missing activity.
  PLAY("java throwing none; java activity gone");
  EXPECT_EQ(answers(), defaults);
  EXPECT_THAT(takeLog(), Contains("isRewardVideoReadyJNI failed getStaticObjectJNI"));
  PLAY("java activity there");
  // A failed question leaves nothing behind: the answers are right again as soon as the activity
  // is back.
  EXPECT_EQ(answers(), real);
}

TEST_F(Game, WithoutJavaEveryOperationDoesNothing) {
  PLAY("player 3; wait 0");
  // This fixture has no Java side that could record a call. Coming through the whole table is the
  // check, along with the defaults below.
  for (const auto& [operation, call] : calls) operation();
  EXPECT_EQ(answers(), defaults);
}

TEST_F(GameWithJava, DialogsAndTheSupportMailCarryTheirTexts) {
  PLAY("java session on; wait 0");
  // With a session the id shown is 1000, where the table above expects player-0042 without one.
  social().showIDPopup();
  EXPECT_THAT(javaCalls("showNativeAlertPopup"), ElementsAre(" 1000 Copy [Close, Copy]"));
  social().sendMail();
  EXPECT_THAT(javaCalls("sendSupportEmail"),
              ElementsAre(MatchesRegex(R"(\[.+@.+\] Support Email ~~ Please.*Issue: )")));
  // The build is 102. A lowest build of 102 still admits it, so the text of the optional update
  // goes out with 0; 103 is above it, which gives the forced text and 1.
  for (const char* lowestBuild : {"102", "103"}) {
    const std::string document = folder + "/settings.json";
    files::write(document, R"({"config": {"upd_title": "T", "upd_msg_frcd": "must", "upd_msg_non_frcd": "may", )"
                           R"("forced_upd": ")" +
                               std::string(lowestBuild) + "\"}}");
    callExport("JavaInterface.handleJSONConfigurations " + document);
    social().showUpdateNativePopup();
  }
  EXPECT_THAT(javaCalls("showUpdateNativePopup"), ElementsAre("T may 0", "T must 1"));
}

TEST_F(GameWithJava, RequestsGoOutFiftyAtATimeAndOnlyTheLastIsAnswered) {
  PLAY("java session on; wait 0");
  // The counts lie around the limit: 51 gives calls of 50 and 1, and 101 gives 50, 50 and 1, while
  // 50 and 150 fill their last call and must not cause an empty one.
  for (const int count : {50, 51, 101, 150}) {
    social().requestToFriends(numbers(0, count), "sendlive", "send");
    Ids wanted;
    for (int from = 0; from < count; from += 50) {
      wanted.push_back(asJavaPrints(numbers(from, std::min(from + 50, count))) + " sendlive send");
    }
    EXPECT_EQ(javaCalls("requestToFriendsFP"), wanted);
    EXPECT_FALSE(social().isFinalFacebookWindowRequest) << "the Java side takes it back at the last call";
  }
}

TEST_F(GameWithJava, SelectedRequestsAreAnsweredAndKeysBecomeTickets) {
  PLAY("player 31; java session on; java call SyncInterface.ticketsystemPushBack 9; wait 0");
  std::vector<Messagerequestscell> mail;
  const auto add = [&](const std::string& sender, const std::string& type, bool gift, bool selected = true) {
    mail.emplace_back("", "", sender, type, sender, gift).selected = selected;
  };
  // These ask for lives and need two calls: 0 to 49 go out together, then 50 alone.
  for (const std::string& id : numbers(0, 51)) add(id, request_kind::life, false);
  add("asks", request_kind::key, false);
  add("unselected", request_kind::key, true, false);
  // The kind has to match whole: with one more letter it is no longer a key and gives no ticket.
  add("odd", request_kind::key + std::string("s"), true);
  // A life that is given causes no call, unlike one that is asked for.
  add("life", request_kind::life, true);
  add("ann", request_kind::key, true);
  add("bob", request_kind::key, true);
  SyncInterface::Messages messages;
  // The pointers are taken only when mail is complete, since a growing vector moves its elements.
  for (auto& message : mail) messages.push_back(&message);

  social().mailBoxRequests(messages);
  const std::string fifty = asJavaPrints(numbers(0, 50));
  EXPECT_THAT(javaCalls("mailBoxRequestsFP"), ElementsAre(fifty + " " + fifty + " sendlive send",
                                                          "[asks] [asks] sendticket send", "[50] [50] sendlive send"));
  // Only the two selected gifts of keys become tickets, and a single update takes both to the
  // cloud.
  EXPECT_THAT(TicketManager::getSingleton()->getTickets(), ElementsAre("ann.png", "bob.png"));
  EXPECT_EQ(social().counterRequestMailbox, 4) << "three calls, and one for all the keys";
  EXPECT_THAT(javaCalls("updateTicketCloud"), SizeIs(1));
}
