package com.zuvio.glimmertrove;

import java.util.ArrayList;

/** Made-up friends, the same at every run. Their ids count from 1001. */
final class Friends {
  private static final String[] NAMES = {"Ada Quill", "Bruno Tamm", "Chloé Varga", "Dev Okoro", "Elif Sandström",
      "Finn Marlowe", "Greta Pires", "Hiro Lind", "Isla Novak", "Jonas Reyes"};
  private static final int[] LEVELS = {4, 9, 14, 23, 38, 52, 7, 17, 30, 75};
  private static final int FIRST_ID = 1001;

  static int count() { return Integer.parseInt(StandIn.setting("friends")); }
  static String id(int number) { return String.valueOf(FIRST_ID + number); }
  static String name(String id) { return NAMES[Math.floorMod(Integer.parseInt(id) - FIRST_ID, NAMES.length)]; }

  static void handOver() {
    ArrayList<StructureTypes.friendsdata> friends = new ArrayList<>();
    for (int number = 0; StandIn.is("permission", "on") && number < count(); ++number) {
      friends.add(make(number));
      Portrait.save(id(number), number + 1);
    }
    SyncInterface.friendstruct(friends);
    SyncInterface.friendsPlayed(friends.size());
    DatabaseHelper.dbReadyToOverwriteFriendsData(true);
    if (!DatabaseHelper.get_dbReadyToOverwriteData()) DatabaseHelper.overwriteLocalDataWithParseData(false);
    SyncInterface.saveAndSyncAchievements();
  }

  private static StructureTypes.friendsdata make(int number) {
    StructureTypes.friendsdata one = new StructureTypes.friendsdata();
    one.friendid = id(number);
    one.name = name(one.friendid);
    one.current_level = LEVELS[number % LEVELS.length] + number / LEVELS.length;
    one.date = "01/01/2026";
    one.levelscore = new ArrayList<>();
    for (int level = 1; level < one.current_level; ++level)
      one.levelscore.add(3000 + (number * 7 + level * 3) % 19 * 1730);
    return one;
  }
}
