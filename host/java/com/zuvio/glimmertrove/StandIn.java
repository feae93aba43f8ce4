package com.zuvio.glimmertrove;

import static java.nio.file.StandardOpenOption.APPEND;
import static java.nio.file.StandardOpenOption.CREATE;

import java.io.IOException;
import java.io.Reader;
import java.io.UncheckedIOException;
import java.io.Writer;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.util.ArrayDeque;
import java.util.ArrayList;
import java.util.Deque;
import java.util.List;
import java.util.Map;
import java.util.Properties;
import java.util.TreeMap;
import java.util.concurrent.Callable;
import java.util.concurrent.ExecutionException;
import java.util.concurrent.ExecutorService;
import java.util.concurrent.Executors;
import java.util.concurrent.atomic.AtomicInteger;

/**
 * What the stand-in application has besides the classes that the game calls: its settings, the calls that it got, and
 * the thread that answers. Its clock is the game's frames, so that a script gives the same game at every run.
 */
@SuppressWarnings("restricted") // what newer Java calls loadLibrary
public final class StandIn {
  private static final int FRAMES_A_SECOND = 60, CALLS_KEPT = 20000;

  static volatile Path folder;
  static volatile Runnable whenAsked = () -> {}; // what a test does in every call that the game makes

  private static final Properties settings = new Properties();
  private static final Deque<String> calls = new ArrayDeque<>();
  private static final TreeMap<Long, List<Runnable>> answers = new TreeMap<>(); // by the frame at which they are due
  private static final AtomicInteger numbers = new AtomicInteger();
  private static final ExecutorService answering = Executors.newSingleThreadExecutor(work -> {
    Thread thread = new Thread(work, "stand-in");
    thread.setDaemon(true);
    return thread;
  });
  static volatile long frames;

  static { System.loadLibrary("glimmertrove"); }

  // For the program that runs the game. Each of these returns its result, and throws what went wrong.

  /** Begins with what was kept in this folder: settings, session and cloud. */
  public static String open(String name) throws Exception {
    folder = Path.of(name);
    settings.clear();
    Words.CHOICES.forEach((setting, choices) -> settings.put(setting, choices.get(0)));
    settings.putAll(Map.of("friends", "6", "cloud", "0", "throwing", "none"));
    if (Files.exists(file())) {
      try (Reader reader = Files.newBufferedReader(file())) {
        settings.load(reader);
      }
    }
    numbers.set(0);
    Mail.waiting.clear();
    return takeCalls();
  }

  /** What an application does at its start, before the game is launched. */
  public static String startProcess() throws Exception {
    return onOwnThread(() -> {
      AppActivity.activity.initialiseNativeSingletons();
      SyncInterface.set_userDecodedID("player-0042");
      if (is("session", "on")) {
        AppActivity.social.beginSession();
        if (is("network", "on")) Cloud.compare();
      }
      return "";
    });
  }

  public static String endProcess() {
    synchronized (answers) { answers.clear(); }
    return "";
  }

  /** Gives the answers that have become due. */
  public static String frame() throws Exception {
    List<Runnable> due;
    synchronized (answers) { due = answers.remove(++frames); }
    if (due == null) return "";
    return onOwnThread(() -> {
      due.forEach(Runnable::run);
      return "";
    });
  }

  public static String tell(String words) throws Exception { return onOwnThread(() -> Words.follow(words)); }

  /** The calls since the last time, one on each line: "inAppBuyProduct gems01". */
  public static String takeCalls() {
    synchronized (calls) {
      String lines = String.join("\n", calls);
      calls.clear();
      return lines;
    }
  }

  // For the classes of the application

  static void got(String method, Object... arguments) {
    StringBuilder line = new StringBuilder(method);
    for (Object argument : arguments) line.append(' ').append(argument);
    synchronized (calls) {
      calls.add(line.toString().replace("\n", "\\n"));
      if (calls.size() > CALLS_KEPT) calls.remove();
    }
    whenAsked.run();
    if (is("throwing", "all") || is("throwing", method)) throw new IllegalStateException(method + " was told to throw");
  }

  static boolean hasGot(String words) {
    synchronized (calls) { return calls.stream().anyMatch(call -> call.startsWith(words)); }
  }

  static void soon(Runnable answer) { later(0.25, answer); }

  static void later(double seconds, Runnable answer) {
    synchronized (answers) {
      answers.computeIfAbsent(frames + Math.round(seconds * FRAMES_A_SECOND), frame -> new ArrayList<>()).add(answer);
    }
  }

  static int nextNumber() { return numbers.incrementAndGet(); }
  static String setting(String name) { return settings.getProperty(name); }
  static boolean is(String name, String value) { return value.equals(setting(name)); }

  static synchronized void set(String name, String value) {
    settings.put(name, value);
    try {
      Path fresh = folder.resolve("stand-in.new"); // a kill must not leave half a file
      try (Writer writer = Files.newBufferedWriter(fresh)) {
        settings.store(writer, null);
      }
      Files.move(fresh, file(), StandardCopyOption.ATOMIC_MOVE);
    } catch (IOException error) {
      throw new UncheckedIOException(error);
    }
  }

  /** The store's own record of what the game has taken from it, which it will never deliver again. */
  static void writeReceipt(String storeId) {
    try {
      Files.writeString(folder.resolve("receipts.txt"), storeId + "\n", CREATE, APPEND);
    } catch (IOException error) {
      throw new UncheckedIOException(error);
    }
  }

  private static Path file() { return folder.resolve("stand-in.properties"); }

  private static String onOwnThread(Callable<String> work) throws Exception {
    try {
      return answering.submit(work).get();
    } catch (ExecutionException wrapped) {
      throw wrapped.getCause() instanceof Exception cause ? cause : wrapped;
    }
  }
}
