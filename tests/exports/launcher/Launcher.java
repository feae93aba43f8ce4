package com.zuvio.glimmertrove;

import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Comparator;
import java.util.function.BooleanSupplier;

/** Does for the real library what an application must: names the data folder, loads it, and gives it a thread. */
final class Launcher {
  @SuppressWarnings("restricted") // what newer Java calls loadLibrary
  static Path load() throws IOException {
    Path folder = Path.of(System.getProperty("glimmertrove.data"));
    if (Files.exists(folder))
      Files.walk(folder).sorted(Comparator.reverseOrder()).forEach(path -> path.toFile().delete());
    System.loadLibrary("glimmertrove");
    System.loadLibrary("launcher");
    return folder;
  }

  static Thread start() {
    Thread game = new Thread(null, Launcher::runGame, "game", 8 << 20);
    game.setDaemon(true);
    game.start();
    return game;
  }

  static void await(String what, BooleanSupplier done) throws InterruptedException {
    for (int tries = 0; !done.getAsBoolean(); ++tries) {
      if (tries == 6000) throw new AssertionError("waited in vain until " + what);
      Thread.sleep(10);
    }
  }

  static native int runGame();
  static native String orientations(); // that SDL is told to allow
}
