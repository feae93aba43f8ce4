package com.zuvio.glimmertrove;

import java.util.ArrayList;
import java.util.List;

/** An application that has next to none of the classes and methods that the game calls. The game runs all the same. */
public final class AppActivity {
  public static AppActivity getStaticObjectJNI() { return new AppActivity(); }

  public static void main(String[] words) throws Exception {
    Launcher.load();
    Thread game = Launcher.start();
    SyncInterface.friendsPlayed(3);
    SyncInterface.saveAndSyncAchievements(); // finds the activity without the method
    SyncInterface.friendstruct(new ArrayList<>(List.of("no record"))); // finds no class of records
    DatabaseHelper.overwriteLocalDataWithParseData(false); // finds no social manager
    Launcher.await("the achievement is counted", () -> UserDefaults.getIntegerForKey("FRIENDS03") == 3);
    new AppActivity().stopMusicPlease();
    Launcher.await("the game has ended", () -> !game.isAlive());
    System.exit(0);
  }

  native void stopMusicPlease();
}

final class SyncInterface {
  static native void friendsPlayed(int count);
  static native void saveAndSyncAchievements();
  static native void friendstruct(ArrayList<String> list);
}

final class DatabaseHelper { static native void overwriteLocalDataWithParseData(boolean goToMap); }

final class UserDefaults { static native int getIntegerForKey(String key); }
