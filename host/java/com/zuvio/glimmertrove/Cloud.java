package com.zuvio.glimmertrove;

import java.util.Arrays;
import java.util.List;
import java.util.stream.Collectors;
import java.util.stream.IntStream;

/** The cloud's copy of the progress: a score for each unlocked level. */
final class Cloud {
  private static final int PROGRESS_CHANGED_POPUP = 46;

  static List<Integer> scores() {
    return Arrays.stream(StandIn.setting("cloud").split(",")).map(Integer::valueOf).toList();
  }

  static void keep(List<Integer> scores) {
    if (!scores.isEmpty()) StandIn.set("cloud", scores.stream().map(String::valueOf).collect(Collectors.joining(",")));
  }

  /** As if the player had won all levels below this one on another device. */
  static void reach(int level) {
    keep(IntStream.rangeClosed(1, level).mapToObj(one -> one < level ? 25000 : 0).toList());
  }

  /** Whichever has come further, the cloud or the device, is given to the other. */
  static void compare() {
    List<Integer> local = DatabaseHelper.getScoresFromDb();
    if (scores().size() > Math.max(local.size(), 1)) {
      handOver();
    } else {
      keep(local);
    }
  }

  static void handOver() {
    List<Integer> scores = scores();
    SyncInterface.tempProgressLevel(scores.size());
    SyncInterface.tempProgressWorld(1);
    SyncInterface.tempParseLevels_Clear();
    scores.forEach(SyncInterface::tempParseLevels_PushBack);
    DatabaseHelper.set_dbReadyToOverwriteData(true);
  }

  /** A comparison that the player sees going on. */
  static void sync() {
    SyncInterface.set_isSyncRunning(true);
    SyncInterface.startSyncing();
    StandIn.later(1, () -> {
      boolean online = FacebookManagerV4.isOnline();
      if (online) compare();
      SyncInterface.set_isSyncRunning(false);
      SyncInterface.endSyncing(online);
      boolean waits = DatabaseHelper.get_dbReadyToOverwriteData() && DatabaseHelper.get_safeToShowPopUpNewProgress();
      if (waits && !JavaInterface.isGameScene()) JavaInterface.showPopUp(PROGRESS_CHANGED_POPUP);
    });
  }
}
