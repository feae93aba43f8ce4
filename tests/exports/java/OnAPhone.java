package com.zuvio.glimmertrove;

/** The real library on a phone that has a notch, can be turned, and keeps the process when the game has ended. */
public final class OnAPhone {
  private static final int STARTED_BEFORE = 2;

  public static void main(String[] words) throws Exception {
    StandIn.open(Launcher.load().toString());
    StandIn.startProcess();
    System.setProperty("glimmertrove.notch", "90 60"); // known only once there is a window
    Thread game = Launcher.start();
    Launcher.await("the loading screen shows", JavaInterface::isLoadingScene);
    if (!Launcher.orientations().equals("Portrait")) throw new AssertionError("the screen may turn");

    if (Launcher.runGame() != STARTED_BEFORE) throw new AssertionError("a second game ran beside the first");
    AppActivity.activity.stopMusicPlease();
    Launcher.await("the game has ended", () -> !game.isAlive());
    if (Launcher.runGame() != STARTED_BEFORE) throw new AssertionError("a second game ran after the first");
    System.out.println("All is well");
    System.exit(0);
  }
}
