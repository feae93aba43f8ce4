package com.zuvio.glimmertrove;

import java.awt.image.BufferedImage;
import java.io.IOException;
import java.io.UncheckedIOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import javax.imageio.ImageIO;

/** Draws the pictures that a real application would download: a smiling face in colours of its own. */
final class Portrait {
  private static final int SIZE = 100;
  private static final int[] BACKGROUNDS = {0x7fc8f8, 0xf9a8c9, 0x9be3a4, 0xffd97a, 0xc5a8f5, 0xffab85, 0x86dfd6};
  private static final int[] SKINS = {0xffdcb8, 0xe8b58a, 0xb97c50, 0x8a5a3a};
  private static final int[] HAIRS = {0x5a3620, 0xe3a52f, 0x25211f, 0xb5471f, 0xd9d4cf};

  static void save(String id, int number) {
    String file = id + ".png";
    if (StandIn.is("pictures", "off") || SyncInterface.findDownloadedPath(file)) return;
    BufferedImage image = new BufferedImage(SIZE, SIZE, BufferedImage.TYPE_INT_RGB);
    for (int y = 0; y < SIZE; ++y) {
      for (int x = 0; x < SIZE; ++x) image.setRGB(x, y, colourAt(x - SIZE / 2 + 0.5, y - SIZE / 2 + 0.5, number));
    }
    try {
      // Half a picture, left by a kill, would pass for downloaded.
      Path fresh = Files.createTempFile(StandIn.folder, id, ".new");
      ImageIO.write(image, "png", fresh.toFile());
      Files.move(fresh, StandIn.folder.resolve(file), StandardCopyOption.ATOMIC_MOVE);
    } catch (IOException error) {
      throw new UncheckedIOException(error);
    }
  }

  // From the middle of the picture, y downwards.
  private static int colourAt(double x, double y, int number) {
    boolean eye = Math.hypot(Math.abs(x) - 11, y) < 3.5;
    boolean smile = y > 11 && Math.abs(Math.hypot(x, y - 4) - 15) < 2;
    if (eye || smile) return 0x3a2418;
    if (Math.hypot(x, y - 3) < 30 && y > -14 + x * x / 90) return SKINS[number % SKINS.length];
    if (Math.hypot(x, y + 3) < 35) return HAIRS[number % HAIRS.length];
    if (Math.hypot(x, y - 68) < 38) return BACKGROUNDS[(number + 3) % BACKGROUNDS.length];
    return BACKGROUNDS[number % BACKGROUNDS.length];
  }
}
