package com.zuvio.glimmertrove;

import java.util.ArrayList;

/** The game's local database. */
public final class DatabaseHelper {
  public static native void set_safeToShowPopUpNewProgress(boolean value);
  public static native boolean get_safeToShowPopUpNewProgress();
  public static native void set_dbReadyToOverwriteData(boolean value);
  public static native boolean get_dbReadyToOverwriteData();
  public static native void dbReadyToOverwriteFriendsData(boolean value);
  public static native ArrayList<Integer> getScoresFromDb();
  public static native ArrayList<String> getFriendsIDs();
  public static native void deleteFriendsAndScoreRecords();
  public static native void overwriteLocalDataWithParseData(boolean goToMap);
}
