package com.zuvio.glimmertrove;

import java.util.ArrayList;

/** The records that the game reads field by field. */
public final class StructureTypes {
  public static final class friendsdata {
    public String name, friendid, date;
    public ArrayList<Integer> levelscore;
    public int current_level;
  }

  public static final class Messagerequestscell {
    public String name, image, iduser, type, objectid;
    public boolean isreceived;
  }
}
