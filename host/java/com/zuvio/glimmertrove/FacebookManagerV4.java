package com.zuvio.glimmertrove;

import static com.zuvio.glimmertrove.StandIn.got;
import static com.zuvio.glimmertrove.StandIn.is;
import static com.zuvio.glimmertrove.StandIn.later;
import static com.zuvio.glimmertrove.StandIn.set;
import static com.zuvio.glimmertrove.StandIn.soon;

import java.util.ArrayList;
import java.util.List;

/** The social network: the login, and the way from the game to the cloud, the friends and their mail. */
public final class FacebookManagerV4 {
  static final String PLAYER = "1000";

  private static final int SYNC_SUCCEED_POPUP = 6, ERROR_POPUP = 10, NO_PERMISSION_POPUP = 22, LOGOUT_POPUP = 34;
  private static final int NO_INTERNET = 2, CANCELLED = 4, SHARING_FAILED = 12;
  private static final int LOGGED_IN = 2;

  // Login

  public boolean isSessionActive() {
    got("isSessionActive");
    return is("session", "on");
  }

  public void parseFacebookLoginV4() {
    got("parseFacebookLoginV4");
    later(1, () -> {
      if (is("network", "off")) {
        fail(NO_INTERNET);
      } else if (is("login", "fails")) {
        fail(CANCELLED);
      } else if (is("login", "works")) {
        finishLogin(Cloud::compare);
      } else {
        SyncInterface.showUpdatedProgressPopup(is("login", "newAccount"));
      }
    });
  }

  /** The device's progress belongs to another account. Choice 0 gives up, 1 takes the cloud's, 2 keeps the device's. */
  public void resetDifferentUserProgress(boolean newAccount, int choice) {
    got("resetDifferentUserProgress", newAccount, choice);
    if (choice == 0) return;
    later(1, () -> {
      Cloud.keep(choice == 2 ? DatabaseHelper.getScoresFromDb() : newAccount ? List.of(0) : Cloud.scores());
      finishLogin(choice == 1 ? Cloud::handOver : Cloud::compare);
    });
  }

  private void finishLogin(Runnable settleProgress) {
    boolean firstTime = !UserDefaults.getBooleanForKey("isSignedInOnce");
    DatabaseHelper.set_safeToShowPopUpNewProgress(false); // until the player has closed the popup
    settleProgress.run(); // first, for a game that is killed begins its session again with what the device holds
    beginSession();
    SyncInterface.didFinishConnectingWithFacebook();
    UserDefaults.setBooleanForKey("isSignedInOnceForAnalytics", true);
    UserDefaults.flush();
    if (firstTime) Mail.sendWelcome();
    JavaInterface.showPopUp(SYNC_SUCCEED_POPUP);
  }

  /** Tells the game who is logged in: after a login, and at every start that finds a session. */
  void beginSession() {
    set("session", "on");
    UserDefaults.setBooleanForKey("isSignedInOnce", true);
    UserDefaults.setStringForKey("facebookId", PLAYER);
    SyncInterface.set_user_fb_current_state(LOGGED_IN);
    SyncInterface.set_defaultuserid(PLAYER);
    SyncInterface.set_defaultusername("Robin Player");
    SyncInterface.set_current_friends_permission(is("permission", "on") ? 1 : 0);
    JavaInterface.setIsFacebookLoginSuccesfull(true);
    Portrait.save(PLAYER, 0);
    Friends.handOver();
  }

  void endSession() {
    set("session", "off");
    SyncInterface.set_user_fb_current_state(0);
    SyncInterface.clear_defaultuserid();
    SyncInterface.clear_defaultusername();
    SyncInterface.friendstruct_Clear();
    DatabaseHelper.deleteFriendsAndScoreRecords();
    DatabaseHelper.set_dbReadyToOverwriteData(false);
    JavaInterface.setIsFacebookLoginSuccesfull(false);
    JavaInterface.filterMessageRequestFileLogOut();
  }

  public void parseFacebookLogOut(boolean quietly) {
    got("parseFacebookLogOut", quietly);
    soon(() -> {
      endSession();
      if (!quietly) JavaInterface.showPopUp(LOGOUT_POPUP);
    });
  }

  public void parseFacebookCancelLogout() { got("parseFacebookCancelLogout"); }

  public boolean userFriendsPermissions() {
    got("userFriendsPermissions");
    return is("session", "on") && is("permission", "on");
  }

  public void requestUserFriendsPermission() {
    got("requestUserFriendsPermission");
    later(1, () -> {
      if (is("permission", "refused")) {
        JavaInterface.showPopUp(NO_PERMISSION_POPUP);
        return;
      }
      set("permission", "on");
      finishLogin(Cloud::compare);
    });
  }

  private static void fail(int code) {
    JavaInterface.setFBErrorMessage(code);
    JavaInterface.showPopUp(ERROR_POPUP);
  }

  // The cloud

  public void updateUserCloud(int level, int world, ArrayList<Integer> scores, boolean flag) {
    got("updateUserCloud", level, world, scores, flag);
    if (isOnline()) Cloud.add(scores);
  }

  public void updateUserParseReset(int level, int world, ArrayList<Integer> scores) {
    got("updateUserParseReset", level, world, scores);
    if (isOnline()) Cloud.keep(scores);
  }

  public void developModeUpdate(int level, int world) {
    got("developModeUpdate", level, world);
    if (isOnline()) Cloud.reach(level);
  }

  public void updateTicketCloud() { got("updateTicketCloud"); }

  // Requests

  public void requestToFriendsFP(ArrayList<String> friends, String data, String kind) {
    got("requestToFriendsFP", friends, data, kind);
    boolean sent = requestsWork();
    if (sent && kind.equals("askfor")) {
      later(5, () -> friends.forEach(id -> Mail.send(id, data.equals("askforticket") ? "key" : "life")));
    }
    if (!SyncInterface.isFinalFacebookWindowRequest()) return;
    SyncInterface.isFinalFacebookWindowRequest(false);
    soon(() -> JavaInterface.faceBookRequestRespond(!sent, false));
  }

  public void mailBoxRequestsFP(ArrayList<String> friends, ArrayList<String> requests, String action, String kind) {
    got("mailBoxRequestsFP", friends, requests, action, kind);
    SyncInterface.counterRequestMailbox(1); // before returning, or the mailbox would not wait for the reply
    soon(() -> {
      SyncInterface.verifiedRequests(requests);
      JavaInterface.respondRequestMailbox(action, requestsWork());
    });
  }

  public void readRequests() {
    got("readRequests");
    if (isOnline()) soon(Mail::deliver);
  }

  public void shareActions() {
    got("shareActions");
    soon(() -> {
      if (!requestsWork()) {
        fail(SHARING_FAILED);
        return;
      }
      SyncInterface.shareCount(1);
      JavaInterface.facebookSharedSucceedRemovePopUpShare();
    });
  }

  public void inviteFacebookFriendsViaWebDialog() { invite("inviteFacebookFriendsViaWebDialog"); }
  public void inviteFriendsViaFBMessenger() { invite("inviteFriendsViaFBMessenger"); }

  private static void invite(String way) {
    got(way);
    soon(SyncInterface::resetInviteTime);
  }

  static boolean isOnline() { return is("session", "on") && is("network", "on"); }
  private static boolean requestsWork() { return isOnline() && is("requests", "work"); }
}
