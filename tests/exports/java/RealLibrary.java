package com.zuvio.glimmertrove;

/** The real library in a Java program: exports before the launch, while the game runs, and while the process ends. */
public final class RealLibrary {
  private static final int FIRST_GEMS = 20, PACK = 20;

  public static void main(String[] words) throws Exception {
    StandIn.open(Launcher.load().toString());
    StandIn.startProcess();
    AppActivity.activity.purchaseSuccesfully("GEMS01");
    DatabaseHelper.overwriteLocalDataWithParseData(true); // asks for the map, which has no window yet
    Trials.startCrowd(2, 0);
    Thread game = Launcher.start();
    Launcher.await("the loading screen shows", JavaInterface::isLoadingScene);
    int packs = 1 + Trials.endCrowd();
    Launcher.await(
        "every pack is granted once", () -> UserDefaults.getIntegerForKey("gems") == FIRST_GEMS + packs * PACK);

    Trials.startCrowd(3, 1);
    AppActivity.activity.stopMusicPlease();
    Launcher.await("the game has ended", () -> !game.isAlive());
    System.exit(0);
  }
}
