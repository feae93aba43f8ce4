package com.zuvio.glimmertrove;

import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.Collections;
import java.util.List;
import java.util.Set;
import java.util.concurrent.atomic.AtomicInteger;

/** What the tests do to the exports that takes more than one plain call. */
public final class Trials {
  private static final String ODD_TEXT = "../\uD83C\uDF81/\uD800'\"<&\0%s\n";
  // They would end the game, or unload what a script's short cut to a level has loaded.
  private static final Set<String> NOT_FOR_THE_CROWD = Set.of("stopMusicPlease", "clearMemory");

  private static final List<Thread> crowd = new ArrayList<>();
  private static final AtomicInteger purchases = new AtomicInteger();
  private static final AtomicInteger keptWaiting = new AtomicInteger();
  private static volatile boolean crowdGoesOn;
  private static volatile Exception crowdsTrouble;

  public static void setProperty(String name, String value) { System.setProperty(name, value); }

  /** From now on every call of the game waits until another thread has called an export. */
  public static void waitInEveryCall() {
    StandIn.whenAsked = () -> {
      Thread other = new Thread(() -> JavaInterface.getProgressLevel());
      other.start();
      try {
        other.join(2000);
      } catch (InterruptedException ignored) {
        other.interrupt();
      }
      if (other.isAlive()) keptWaiting.incrementAndGet();
    };
  }

  public static int callsKeptWaiting() { return keptWaiting.get(); }

  static List<Method> exports() {
    List<Method> all = new ArrayList<>();
    for (Class<?> type : List.of(
             AppActivity.class, UserDefaults.class, DatabaseHelper.class, SyncInterface.class, JavaInterface.class)) {
      Arrays.stream(type.getDeclaredMethods())
          .filter(method -> Modifier.isNative(method.getModifiers()))
          .forEach(all::add);
    }
    all.sort((a, b) -> a.toString().compareTo(b.toString()));
    return all;
  }

  /** Calls each export with this number wherever it takes one, and with odd texts and lists or with null. */
  public static int everyExport(int number, boolean nulls) throws ReflectiveOperationException {
    for (Method export : exports()) call(export, number, nulls);
    return exports().size();
  }

  private static void call(Method export, int number, boolean nulls) throws ReflectiveOperationException {
    Object[] arguments = Arrays.stream(export.getParameterTypes()).map(type -> valueOf(type, number, nulls)).toArray();
    Object result = export.invoke(AppActivity.activity, arguments);
    if (result == null && export.getReturnType() != void.class) throw new IllegalStateException(export + " gave null");
  }

  private static Object valueOf(Class<?> type, int number, boolean nulls) {
    if (type == boolean.class) return number > 0;
    if (type == int.class) return number;
    if (type == float.class || type == double.class) return number < 0 ? Float.NaN : number;
    if (nulls) return null;
    if (type == String.class) return ODD_TEXT;
    return new ArrayList<>(
        Arrays.asList(null, 7, ODD_TEXT, new StructureTypes.friendsdata(), new StructureTypes.Messagerequestscell()));
  }

  /** The UTF-16 units that come back of these, all in hexadecimal. */
  public static String throughTheGame(ArrayList<String> units) {
    StringBuilder text = new StringBuilder();
    units.forEach(unit -> text.append((char) Integer.parseInt(unit, 16)));
    SyncInterface.set_defaultusername(text.toString());
    return String.join(",", SyncInterface.get_defaultusername().chars().mapToObj(Integer::toHexString).toList());
  }

  public static void friends(int count, int levels) {
    ArrayList<StructureTypes.friendsdata> friends = new ArrayList<>();
    ArrayList<Integer> scores = new ArrayList<>(Collections.nCopies(levels, 4200));
    for (int number = 0; number < count; ++number) {
      StructureTypes.friendsdata one = new StructureTypes.friendsdata();
      one.friendid = "id" + number;
      one.name = "\uD83C\uDF81 " + number;
      one.date = "today";
      one.current_level = levels + 1;
      one.levelscore = scores;
      friends.add(one);
    }
    SyncInterface.friendstruct(friends);
  }

  public static void store(ArrayList<String> messages) { JavaInterface.insertMessagerequestscell(records(messages)); }
  public static boolean isStored(ArrayList<String> messages) {
    return JavaInterface.isRequestInFile(records(messages));
  }

  // Each is written as "ann:gives:key" or "bob:asks:life".
  private static ArrayList<StructureTypes.Messagerequestscell> records(List<String> messages) {
    ArrayList<StructureTypes.Messagerequestscell> records = new ArrayList<>();
    for (String[] words : messages.stream().map(message -> message.split(":")).toList()) {
      StructureTypes.Messagerequestscell record = new StructureTypes.Messagerequestscell();
      record.iduser = words[0];
      record.name = "\uD83C\uDF81\uDC00";
      record.image = "image";
      record.objectid = "object" + StandIn.nextNumber();
      record.isreceived = words[1].equals("gives");
      record.type = "torvellanglimmertrove:" + words[2];
      records.add(record);
    }
    return records;
  }

  /** Threads that call export after export with this number, log in and buy a pack of gems after each round. */
  public static void startCrowd(int threads, int number) {
    crowdGoesOn = true;
    purchases.set(0);
    for (int i = 0; i < threads; ++i) {
      Thread thread = new Thread(() -> jostle(number));
      thread.setDaemon(true);
      crowd.add(thread);
      thread.start();
    }
  }

  private static void jostle(int number) {
    List<Method> exports = exports();
    exports.removeIf(export -> NOT_FOR_THE_CROWD.contains(export.getName()) || export.getName().startsWith("purchase"));
    try {
      do {
        Collections.shuffle(exports);
        for (Method export : exports) call(export, number, false);
        for (boolean on : List.of(false, true)) UserDefaults.setBooleanForKey("isSignedInOnce", on); // the first login
        AppActivity.activity.purchaseSuccesfully("GEMS01");
        purchases.incrementAndGet();
        rest();
      } while (crowdGoesOn);
    } catch (ReflectiveOperationException | InterruptedException trouble) {
      crowdsTrouble = trouble;
    }
  }

  // Where frames are counted, for some of them too: a slow game would never catch up with the tasks that pile up.
  private static void rest() throws InterruptedException {
    long since = StandIn.frames;
    Thread.sleep(50);
    while (crowdGoesOn && since > 0 && StandIn.frames < since + 10) Thread.sleep(5);
  }

  /** Tells how many packs were bought. */
  public static int endCrowd() throws Exception {
    crowdGoesOn = false;
    for (Thread thread : crowd) thread.join();
    crowd.clear();
    if (crowdsTrouble != null) throw crowdsTrouble;
    return purchases.get();
  }
}
