package com.zuvio.glimmertrove;

/** The game's stored settings. */
public final class UserDefaults {
  public static native void setBooleanForKey(String key, boolean value);
  public static native boolean getBooleanForKey(String key);
  public static native void setStringForKey(String key, String value);
  public static native String getStringForKey(String key);
  public static native void setIntegerForKey(String key, int value);
  public static native int getIntegerForKey(String key);
  public static native int getIntegerForKeyWithDefaultValue(String key, int absent);
  public static native void flush();
}
