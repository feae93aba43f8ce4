// The popups of the login, of friends and of the mailbox.
#include "economy/lives.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/panels/lists.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/keys.h"
#include "tests/popups/popups.h"

using namespace stage;
using testing::SizeIs;

namespace {

SyncInterface& social() { return *SyncInterface::getSingleton(); }
LivesCounter& lives() { return *LivesCounter::getSingleton(); }

// The sender also fills the id, which is how storedSenders can tell the messages apart.
void mail(const char* sender, const char* type, bool gift) {
  Messagerequestscell message(sender, "none.png", sender, type, sender, gift);
  SharedGameData::insertMessagerequestscell({&message});
}

std::vector<std::string> storedSenders() {
  std::vector<std::string> senders;
  // The predicate answers true for a sender with a name, so that reading the mail keeps it. It
  // would answer false for an empty id, so tests should name their senders.
  SharedGameData::keepMessages([&](const auto& message) { return !senders.emplace_back(message.iduser).empty(); });
  return senders;
}

// Looks at the popup on top, so a popup with a list has to be open and uncovered. The same holds
// for row and allTicked.
ScrollView* list() { return popups().topFrame()->child<ScrollView>(panel::listTag); }
Vec2 row(int index) { return list()->content()->children().at(index)->worldPosition(); }
bool allTicked() { return panel::asksForAll(popups().topFrame()->child<Menu>("btn1")->first()); }
long selectedFriends() { return std::ranges::count_if(social().requestFriendCells, &Livesrequestscell::selected); }

// One finger makes the whole way in a single move. The length of that move decides whether the
// list takes it for a tap or for scrolling.
void dragBy(Vec2 from, Vec2 by) {
  input::down(0, from);
  input::move(0, from + by);
  input::up(0, from + by);
}

// This fixture runs without the Java side, unlike PopupsWithJava.
TEST_F(Popups, ALoginThatCannotReachTheJavaSideEndsInAnError) {
  begin("player 12");
  popups().buttonConnect(nullptr);
  EXPECT_THAT(sight::popups(), ElementsAre(FACEBOOK_ERROR));
}

TEST_F(PopupsWithJava, TheChoiceBetweenTwoAccountsReachesTheJavaSide) {
  const struct {
    bool newAccount;
    // The first word told to Java repeats newAccount and the second is the answer, 0 being a
    // refusal. In the second row the back key gives no answer, since the only call comes from
    // Continue.
    const char *step, *told;
    // What is open right after the answer: the waiting popup when the login goes on, nothing after
    // a refusal. MORE_SETTINGS, which lay below, is gone in both cases.
    std::vector<int> left;
  } choices[] = {{true, "press New Game", "true 1", {FACEBOOK_LOADING}},
                 {true, "key back; press Continue", "true 2", {FACEBOOK_LOADING}},
                 {false, "press Continue", "false 1", {FACEBOOK_LOADING}},
                 {false, "press Cancel", "false 0", {}},
                 {false, "key back", "false 0", {}}};
  begin("player 12");
  for (const auto& choice : choices) {
    popups().fbMultipleVariant = choice.newAccount;
    open({MORE_SETTINGS, FB_MULTIPLE});
    PLAY(choice.step);
    // Exactly one call is expected in each round, so javaCalls has to hand out only those made
    // since it was last asked.
    EXPECT_THAT(javaCalls("resetDifferentUserProgress"), ElementsAre(choice.told));
    EXPECT_EQ(sight::popups(), choice.left) << choice.step;
    pass(2);
    popups().clearPopUps();
  }
}

TEST_F(PopupsWithJava, AfterANewGameTheMapStandsAtTheFirstLevel) {
  begin("player 12; java login newAccount");
  PLAY("press Connect; until New Game; wait 1; press New Game; until Facebook sync; wait 1; press Continue; wait 2");
  EXPECT_EQ(game().getProgressLevel(), 1);
  EXPECT_EQ(game().getCurrentLevel(), 1);
}

TEST_F(PopupsWithJava, NoButtonOrAnswerOfTheSocialNetworkTakesAwayALevelsResult) {
  const std::pair<PopUpId, const char*> roads[] = {
      {FACEBOOK_UPDATE_VERSION, "key back"},
      {FB_MULTIPLE, "press Cancel"},
      {FACEBOOK_ERROR_2, "press Try again; until Facebook sync; wait 1; key back"},
      {REQUEST_LIVES, "java call JavaInterface.faceBookRequestRespond false true"},
      {REQUEST_TICKETS, "java call JavaInterface.faceBookRequestRespond true false"},
      {SELECT_LANGUAGE, "press Continue"}};
  begin("player 12; level 11; wait 5");
  open({WIN});
  for (const auto& [id, steps] : roads) {
    open({id});
    PLAY(steps);
    pass(3);
    // An ASSERT, because the next road needs the result still open beneath its popup.
    ASSERT_THAT(sight::popups(), ElementsAre(WIN)) << steps;
  }
}

TEST_F(PopupsWithJava, AVictoryLeadsToTheResultWhetherItIsSharedOrNot) {
  begin("player 12; set isRated true; java session on; level 11; win; until Share!");
  for (const char* step : {"key back", "press Share!"}) {
    open({FACEBOOK_SHARE_VICTORY});
    PLAY(step);
    pass(3);
    EXPECT_THAT(sight::popups(), ElementsAre(WIN)) << step;
    popups().clearPopUps();
  }
}

TEST_F(PopupsWithJava, TheSettingsOfferTheLogoutAfterALoginOverThem) {
  begin("player 12; level 11; wait 5");
  // The settings stay open under the other popups for the whole test, so the logout has to appear
  // in them without their being opened again.
  open({MORE_SETTINGS, FACEBOOK_ERROR});
  PLAY("absent Log Out; java session on");
  social().user_fb_current_state = 1;
  open({FACEBOOK_SYNC_SUCCEED});
  // Continue closes the news of the login and the back key closes the error, which brings the
  // settings back on top.
  PLAY("press Continue; wait 1; key back; until Log Out");
}

TEST_F(PopupsWithJava, RowsFollowTapsButNotScrolling) {
  begin("player 12; java friends 70; java session on");
  open({REQUEST_TICKETS});
  // Of 70 friends, 50 are selected when the popup opens.
  ASSERT_EQ(selectedFriends(), 50);
  // Moving by 10.5 scrolls and leaves the selection alone, while 9 still counts as a tap and takes
  // row 4 out. As row reads the position anew, the second drag finds the row where the first one
  // left it.
  dragBy(row(4), {0, 10.5f});
  EXPECT_EQ(selectedFriends(), 50);
  dragBy(row(4), {0, 9});
  EXPECT_EQ(selectedFriends(), 49);
  EXPECT_FALSE(allTicked());
  input::tap(row(4));
  EXPECT_TRUE(allTicked());
  input::tap(row(18));  // hidden under the list's lower edge
  EXPECT_EQ(selectedFriends(), 50);

  // Everything is selected at this point, so the button clears the selection. The tap then chooses
  // friend 5 alone, and the call must carry just that id.
  PLAY("press Select All");
  input::tap(row(5));
  PLAY("press Ask Now!");
  EXPECT_THAT(javaCalls("requestToFriendsFP"),
              ElementsAre("[" + social().requestFriendCells[5]->id + "] askforticket askfor"));
  // After the tick the popup closes by itself.
  PLAY("until usersFrames/tick_blue.png; wait 2.5");
  EXPECT_THAT(sight::popups(), IsEmpty());
}

TEST_F(PopupsWithJava, TheThumbAndTheListMoveEachOther) {
  begin("player 12; java friends 40; java session on");
  open({REQUEST_LIVES});
  PLAY("press All friends!; absent Ask Now!");
  // The search box needs the tap first, so that the typed text goes into it.
  input::tap(popups().topFrame()->child("searchBox")->worldPosition());
  PLAY("type Ada; wait 0.3");
  EXPECT_EQ(popups().lastSearchText, "Ada");
  PLAY("press Friends Playing!");

  Node* thumb = popups().topFrame()->child("scrollbarBig");
  // Both are read while the list stands at its top, to be compared with after the way down and
  // back.
  const float top = thumb->position.y, topOffset = list()->offset().y;
  // Grips the thumb near its right edge and pulls much further than the track is long. The list
  // must stop at offset 0, its lower end.
  dragBy(thumb->worldPosition() + Vec2{0.9f * thumb->size.w, 0}, {0, -1000});
  EXPECT_EQ(list()->offset().y, 0);
  EXPECT_LT(thumb->position.y, top - 200);
  list()->setOffset({0, topOffset});
  // The thumb follows a list that was moved by code only as time passes.
  pass(0.1f);
  EXPECT_FLOAT_EQ(thumb->position.y, top);
}

TEST_F(PopupsWithJava, OnlyARequestThatWentOutStartsTheCoolDown) {
  begin("player 12; java session on; java requests fail");
  // The failing round has to come first: a cool-down started by the other one would still be
  // stored.
  for (bool works : {false, true}) {
    open({REQUEST_LIVES});
    PLAY("press Ask Now!; wait 0.5");
    PLAY(works ? "until usersFrames/tick_blue.png" : "until usersFrames/cancel_red.png");
    // Covers the request popup before it closes by itself. Its closing must take away neither
    // VIDEO_FAIL nor anything else in its place.
    open({VIDEO_FAIL});
    pass(2);
    EXPECT_THAT(sight::popups(), ElementsAre(VIDEO_FAIL));
    EXPECT_EQ(store::get(key::askFriendsCooldownRuns, false), works);
    popups().clearPopUps();
    PLAY("java requests work");
  }
}

TEST_F(PopupsWithJava, FriendsAreAskedOnlyWhenOneIsChosenAndACallThatFailsEndsThePopup) {
  begin("player 12; java session on");
  for (int id : {REQUEST_LIVES, REQUEST_TICKETS}) {
    open({id});
    // The popup opens with friends selected, so the first press of Select All clears them and Ask
    // Now! must call nothing. The second press below selects them again.
    PLAY("press Select All; press Ask Now!; wait 1");
    EXPECT_THAT(javaCalls("requestToFriendsFP"), IsEmpty());
    PLAY("press Select All; java throwing requestToFriendsFP; press Ask Now!; until usersFrames/cancel_red.png");
    PLAY("wait 3; java throwing none");
    EXPECT_THAT(sight::popups(), IsEmpty());
    EXPECT_THAT(javaCalls("requestToFriendsFP"), SizeIs(1));
  }
}

TEST_F(PopupsWithJava, TheFirstLoginEarnsTheHammerThatWasPromised) {
  begin("player 10; set NumMinebug 0");
  // At level 10 a login earns nothing yet, as the unchanged 0 shows.
  PLAY("java session on; java session off; stored NumMinebug 0");
  DatabaseHelper::getSingleton()->DeveloperMode(11);
  // Makes the next login count as the first one again, now after the move to 11.
  store::set(key::isSignedInOnce, false);
  // Two logins follow but only one hammer is expected, and the restart shows that it was stored.
  PLAY("java session on; java session off; java session on; restart; stored NumMinebug 1");
}

TEST_F(PopupsWithJava, ADoubleTapReachesThePhoneOnce) {
  const struct {
    PopUpId popup;
    const char *button, *method;
  } rows[] = {{REQUEST_LIVES, "Ask Now!", "requestToFriendsFP"},
              {REQUEST_TICKETS, "Ask Now!", "requestToFriendsFP"},
              {MAILBOX, "Accept!", "mailBoxRequestsFP"},
              {WIN, "Share!", "shareActions"},
              {WIN, "inviterobix.png", "inviteFacebookFriendsViaWebDialog"},
              {FACEBOOK_SHARE_VICTORY, "Share!", "shareActions"},
              {GET_LIVES, "videoButton.png", "showRewardVideo"},
              {MORE_SETTINGS, "Rate Us", "openGooglePlayLink"},
              {MORE_SETTINGS, "Contact Support", "sendSupportEmail"},
              {MORE_SETTINGS, "Copy ID", "showNativeAlertPopup"},
              {ACHIEVEMENTS, "gplay.png", "showAchievementsRequested"},
              {FACEBOOK_UPDATE_VERSION, "blue_button.png", "openGooglePlayLink"},
              {PURCHASE_FAIL_ALREADY, "Take me there", "googlePlayClearOpenJNI"}};
  begin("player 30; java session on; java video skipped; level 22; wait 5");
  // The message and the lost life are there for the rows of MAILBOX and GET_LIVES.
  mail("a", request_kind::life, false);
  lives().deductLive();
  for (const auto& row : rows) {
    open({row.popup});
    // The place is kept from before the first tap, since that tap may change or close the popup.
    // The second tap, 0.15 seconds later, hits the same spot whatever is there by then.
    const Vec2 button = sight::button(row.button).value().at;
    input::tap(button);
    pass(0.15f);
    input::tap(button);
    EXPECT_THAT(javaCalls(row.method), SizeIs(1)) << row.button << " of popup " << row.popup;
    pass(3);
    popups().clearPopUps();
  }
}

TEST_F(PopupsWithJava, TheLivesPopupIsUpToDateOverOtherPopups) {
  begin("player 30; java session on");
  while (lives().canPlay()) lives().deductLive();
  open({BALLOON_POP_START, GET_LIVES});
  // With no life left the popup offers five. The life from the video leaves four to fill, and the
  // popup must show it although it was open beneath the reward.
  PLAY("until +5; press videoButton.png; until Video reward!; wait 1; press Continue; wait 1");
  PLAY("absent out of lives!; until +4");

  const std::string file = files::writable() + "settings.json";
  files::write(file, R"({"config": {"ask_sec": "127"}})");
  Configurations::getSingleton()->getConfigurationsJSON(file);
  // Starts after the settings were read, so that it runs for 127 seconds. The clock reaches 2:05
  // two seconds later.
  lives().startCoolDownTime();
  PLAY("until 2:05; absent Ask Now!");
}

TEST_F(Popups, LivesBeyondTheFreeSlotsAndMailThatArrivesMeanwhileStay) {
  begin("player 12");
  // Leaves three of five lives, so two slots are free for the four gifts.
  for (int lost = 0; lost < 2; ++lost) lives().deductLive();
  // The newest message stands first, so sending from d to a puts a in row 0.
  for (auto sender : {"d", "c", "b", "a"}) mail(sender, request_kind::life, true);
  open({MAILBOX});
  // Takes a out of the selection. Of b, c and d, the first two fill the free slots and d stays in
  // the mail, together with a and the message that comes later.
  input::tap(row(0));
  EXPECT_TRUE(sight::shows("Any extra lives"));
  mail("late", request_kind::life, true);

  PLAY("press Accept!");
  EXPECT_EQ(lives().getRemainingLives(), 5);
  EXPECT_THAT(storedSenders(), ElementsAre("late", "a", "d"));
  pass(2.5f);
  EXPECT_THAT(sight::popups(), IsEmpty());
}

TEST_F(PopupsWithJava, AnsweredRequestsLeaveTheMailboxAndFailedOnesStay) {
  begin("player 12; java session on; java requests fail");
  mail("a", request_kind::life, false);
  mail("b", request_kind::key, false);
  // In the first round the requests fail and both messages stay. In the second they work and none
  // is left. The popup closes by itself either way.
  for (int left : {2, 0}) {
    open({MAILBOX});
    PLAY("press Accept!; wait 1");
    EXPECT_EQ(sight::shows("usersFrames/cancel_red.png"), left > 0);
    EXPECT_THAT(storedSenders(), SizeIs(left));
    PLAY("wait 2; absent Mailbox; java requests work");
  }
}

TEST_F(PopupsWithJava, ALateReplyClosesNoOtherPopupAndAnOpenedPortalFollowsTheMailbox) {
  begin("player 12; java session on");
  mail("a", request_kind::life, false);
  open({MAILBOX});
  // The mailbox is closed before the reply to Accept! has come, so the reply meets the settings
  // instead and must leave them open.
  PLAY("press Accept!; press x_button.png");
  open({MORE_SETTINGS});
  pass(3);
  EXPECT_THAT(sight::popups(), ElementsAre(MORE_SETTINGS));

  popups().clearPopUps();
  mail("b", request_kind::key, true);
  open({MAILBOX});
  // Set while the mailbox is open, so that its closing has a portal to announce.
  TicketManager::getSingleton()->isUnlockedWorldPop = true;
  PLAY("press Accept!; wait 3");
  EXPECT_THAT(sight::popups(), ElementsAre(FACEBOOK_UNLOCK_NEW));
}

}  // namespace
