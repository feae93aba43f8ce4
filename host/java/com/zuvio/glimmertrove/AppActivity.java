package com.zuvio.glimmertrove;

import static com.zuvio.glimmertrove.StandIn.got;
import static com.zuvio.glimmertrove.StandIn.is;
import static com.zuvio.glimmertrove.StandIn.soon;

import java.util.ArrayList;
import java.util.Locale;

/** The application: a store that charges nothing, videos that end at once, and game services that only listen. */
public final class AppActivity {
  static final AppActivity activity = new AppActivity();
  static final FacebookManagerV4 social = new FacebookManagerV4();

  // Seven packs of gems, three offers, no more adverts.
  private static final String PRICES = "$0.99#$4.99#$9.99#$19.99#$29.99#$49.99#$99.99#$1.99#$3.99#$5.99#$2.99";

  public static AppActivity getStaticObjectJNI() { return is("activity", "gone") ? null : activity; }
  public static FacebookManagerV4 getFacebookObject() { return is("activity", "gone") ? null : social; }

  // The store

  public void inAppsRequestProducts() {
    got("inAppsRequestProducts");
    if (is("network", "on")) soon(() -> setinAppsData(PRICES, PRICES.replace("$", "")));
  }

  public void inAppBuyProduct(String storeId) {
    got("inAppBuyProduct", storeId);
    soon(() -> {
      if (is("network", "off") || is("purchase", "fails")) {
        purchaseFailed();
      } else if (is("purchase", "owned")) {
        purchaseFailedAlreadyOwn();
      } else if (is("purchase", "works")) {
        purchaseSuccesfully(storeId.equals("offeor01") ? "OFFER01" : storeId.toUpperCase(Locale.ROOT));
        StandIn.writeReceipt(storeId);
        logPurchaseTelvo(storeId, "0.00", "USD", "order-" + StandIn.nextNumber(), "{\"paid\": \"nothing\"}");
      } else {
        removeBlocker();
      }
    });
  }

  public static void openGooglePlayLink() { got("openGooglePlayLink"); }
  public static void googlePlayClearOpenJNI() { got("googlePlayClearOpenJNI"); }

  // Videos

  public boolean isRewardVideoReady() {
    got("isRewardVideoReady");
    return is("network", "on") && !is("video", "none");
  }

  public boolean isPlacementCappedReached(String placement) {
    got("isPlacementCappedReached", placement);
    return is("video", "capped");
  }

  public void showRewardVideo(String placement) {
    got("showRewardVideo", placement);
    soon(() -> {
      if (is("network", "off") || is("video", "none")) {
        videoCantPlay();
        return;
      }
      willDisplayVideo();
      if (is("video", "skipped")) {
        unsuccesfullyWatched();
      } else {
        succesfullyWatched();
      }
      videoEnded();
    });
  }

  public void showInterstitial() { got("showInterstitial"); }
  public static void cacheVideo(int video) { got("cacheVideo", video); }
  public static void showVideo(int video) { got("showVideo", video); }

  // Game services

  public void updateAchievement(String id, float percent) {
    got("updateAchievement", id, percent);
    soon(() -> setPercentageGameCenter(id, percent));
  }

  public void connectTapped() { got("connectTapped"); }
  public void disconnectTapped() { got("disconnectTapped"); }
  public void showAchievementsRequested() { got("showAchievementsRequested"); }
  public void achievementsTapped() { got("achievementsTapped"); }
  public void resetAchievments() { got("resetAchievments"); }
  public void loadAchievements() { got("loadAchievements"); }
  public void setisUpdateAchievementsNeedJNI() { got("setisUpdateAchievementsNeedJNI"); }
  public void leaderBoardTapped() { got("leaderBoardTapped"); }
  public void showLeaderboardsRequested() { got("showLeaderboardsRequested"); }
  public void loadLeaderBoards() { got("loadLeaderBoards"); }
  public void submitScoreLeaderBoard(String id, int score) { got("submitScoreLeaderBoard", id, score); }

  // The device

  public boolean isNetworkAvailable() { return answer("isNetworkAvailable", is("network", "on")); }
  public String getAppVersion() { return answer("getAppVersion", "1.0.2"); }
  public int getAppBuildVersion() { return answer("getAppBuildVersion", 102); }
  public String getUserID() { return answer("getUserID", "player-0042"); }
  public static String getDeviceId() { return answer("getDeviceId", "device-0007"); }
  public static String getLanguageAndLocale() { return answer("getLanguageAndLocale", "en-US"); }

  public static void getAdvId() {
    got("getAdvId");
    UserDefaults.setStringForKey("androidAdvId", "adverts-0815");
  }

  public void showNativeAlertPopup(String title, String message, String tag, ArrayList<String> buttons) {
    got("showNativeAlertPopup", title, message, tag, buttons);
  }

  public void showUpdateNativePopup(String title, String message, int forced) {
    got("showUpdateNativePopup", title, message, forced);
  }

  public void simulateHomeButtonJNI() { got("simulateHomeButtonJNI"); }
  public static void logEventD2D(String first, String second) { got("logEventD2D", first, second); }
  public void showAlertViewJNI() { got("showAlertViewJNI"); }
  public boolean testBoolJNI() { return answer("testBoolJNI", true); }
  public static String testStaticStringJNI() { return answer("testStaticStringJNI", "Greetings from Java"); }

  private static <T> T answer(String question, T value) {
    got(question);
    return value;
  }

  // Implemented by the game

  public native void videoCantPlay();
  public native void videoEnded();
  public native void willDisplayVideo();
  public native void unsuccesfullyWatched();
  public native void succesfullyWatched();
  public native void setinAppsData(String prices, String others);
  public native void logPurchaseTelvo(String item, String price, String currency, String transactionId, String receipt);
  public native void purchaseSuccesfully(String key);
  public native void purchaseFailed();
  public native void purchaseFailedAlreadyOwn();
  public native void removeBlocker();
  public native void setproductPurchasedButNotConsumed(boolean on);
  public native void setGameCenterHighScore(String id, int score);
  public native void setGameCenterRank(String id, int rank);
  public native void setGameCenterWorldBest(String id, int score);
  public native void setPercentageGameCenter(String id, float percent);
  public native void synchLeaderBoards();
  public native void synchAchievement();
  public native void initialiseNativeSingletons();
  public native void stopMusicPlease();
  public native void clearMemory();
  public native void retreiveUserDefaultsAnalytic();
  public native void enableSoundAllergy();
}
