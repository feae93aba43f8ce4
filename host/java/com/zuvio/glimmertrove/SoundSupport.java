package com.zuvio.glimmertrove;

/** Plays a sound on the Java side. This one is mute. */
public final class SoundSupport {
  public static int playEffect(String file, boolean loop, float pitch, float pan, float gain) {
    StandIn.got("playEffect", file, loop, pitch, pan, gain);
    return 0;
  }
}
