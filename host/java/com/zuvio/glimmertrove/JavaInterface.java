package com.zuvio.glimmertrove;

import java.util.ArrayList;

/** The game's progress, popups, mailbox and portals. */
public final class JavaInterface {
  public static native void addFreeGems(int count);
  public static native void setIsFacebookLoginSuccesfull(boolean value);
  public static native boolean getIsFacebookLoginSuccesfull();
  public static native int getProgressLevel();
  public static native int getProgressWorld();
  /** The level played or chosen. Level n of an event has the number event x 10000 + n. */
  public static native int getCurrentLevel();
  public static native int current_score();
  public static native void clear_mailRequests();
  public static native void filterMessageRequestFileLogOut();
  public static native void showPopUp(int id);
  public static native void friends_data_time_threshold(double value);
  public static native double get_friends_data_time_threshold();
  public static native void setFBErrorMessage(int code);
  public static native void facebookSharedSucceedRemovePopUpShare();
  public static native void respondRequestMailbox(String kind, boolean accepted);
  public static native void setNOAdsPopup(boolean value);
  public static native void TelvoSaveAttribution(String text);
  public static native void updatePortalFbPictures();
  public static native void unlockWorld();
  public static native void isUnlockedWorldPop(boolean value);
  public static native void faceBookRequestRespond(boolean failed, boolean closeNow);
  public static native boolean isTicketMode();
  public static native boolean isRequestInFile(ArrayList<StructureTypes.Messagerequestscell> list);
  public static native void insertMessagerequestscell(ArrayList<StructureTypes.Messagerequestscell> list);
  public static native boolean isGameScene();
  public static native boolean isLoadingScene();
  public static native void handleJSONConfigurations(String path);
  public static native void handleJSONLevels(String path);
  public static native int invitable_enabled();
  public static native void registerParseErrorEvent();
  public static native void registerFacebookErrorEvent();
  public static native void registerInviteEvent();
  public static native void registerInvitationAcceptedEvent(String first, String second);
  public static native void registerFriendsCount();
  public static native void registerHarvestingEvent(String text);
  public static native void registerLocalNotificationEvent(String first, String second);
  public static native void updateStatus();
  public static native int getRemainingLives();
  public static native int getRemainingSeconds();
  public static native int getFullLives();
  public static native boolean checkFBPortalStatus();
  public static native void portalStatusChangedCloud(boolean value);
  public static native void tempPortalStatus(boolean value);
  public static native void updateInvitedFriends();
  public static native void updateInboxReadFileActionCallback();
  public static native void checkTickets(String friendId);
  public static native String concatNamePNG(String name);
  public static native ArrayList<String> getTickets();
  public static native int getNumberOfWorlds();
  public static native int datesDifferenceNotifications();
}
