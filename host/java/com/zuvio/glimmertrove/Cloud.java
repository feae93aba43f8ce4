package com.zuvio.glimmertrove;

import java.util.Arrays;
import java.util.List;
import java.util.stream.Collectors;
import java.util.stream.IntStream;

/** The cloud's copy of the progress: a score for each unlocked level. */
final class Cloud {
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

  static void compare() { add(DatabaseHelper.getScoresFromDb()); }

  /** Keeps the better score of each level, and gives the device what it has not reached. */
  static void add(List<Integer> device) {
    if (DatabaseHelper.get_dbReadyToOverwriteData()) return; // these may still be another account's
    List<Integer> cloud = scores();
    keep(IntStream.range(0, Math.max(device.size(), cloud.size()))
        .mapToObj(level -> Math.max(scoreIn(device, level), scoreIn(cloud, level)))
        .toList());
    if (cloud.size() > Math.max(device.size(), 1)) handOver();
  }

  private static int scoreIn(List<Integer> scores, int level) { return level < scores.size() ? scores.get(level) : 0; }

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
      // On the map the player is asked first. The win of a level that is being played must count in the new ones.
      if (JavaInterface.isGameScene()) DatabaseHelper.overwriteLocalDataWithParseData(false);
    });
  }
}
