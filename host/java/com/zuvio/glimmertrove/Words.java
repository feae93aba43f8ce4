package com.zuvio.glimmertrove;

import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.Map;

/** The words with which a script or a test tells the stand-in how to behave. The program's --help lists them. */
final class Words {
  /** The settings with their values, the usual one first. */
  static final Map<String, List<String>> CHOICES = Map.of(
      "network", List.of("on", "off"),
      "purchase", List.of("works", "fails", "owned", "cancelled"),
      "video", List.of("works", "none", "capped", "skipped"),
      "login", List.of("works", "fails", "newAccount", "otherAccount"),
      "session", List.of("off", "on"),
      "permission", List.of("on", "off", "refused"),
      "requests", List.of("work", "fail"),
      "pictures", List.of("on", "off"),
      "activity", List.of("there", "gone"));

  static String follow(String line) throws ReflectiveOperationException {
    List<String> words = List.of(line.strip().split(" +"));
    require(words.size() > 1, "a word is missing");
    String first = words.get(0), second = words.get(1);
    List<String> others = words.subList(2, words.size());
    switch (first) {
      case "call" -> {
        return call(second, others);
      }
      case "got" -> require(StandIn.hasGot(String.join(" ", words.subList(1, words.size()))), "there was no such call");
      case "mail" -> mail(second, others.isEmpty() ? 1 : count(others.get(0)));
      case "cloud" -> {
        Cloud.reach(count(second));
        if (FacebookManagerV4.isOnline()) Cloud.sync();
      }
      case "friends" -> {
        StandIn.set(first, String.valueOf(count(second)));
        if (FacebookManagerV4.isOnline()) Friends.handOver();
      }
      case "throwing" -> StandIn.set(first, second);
      default -> choose(first, second);
    }
    return "";
  }

  private static void choose(String setting, String value) {
    require(CHOICES.containsKey(setting), "the stand-in does not know " + setting);
    require(CHOICES.get(setting).contains(value), setting + " is one of " + CHOICES.get(setting));
    if (StandIn.is(setting, value)) return;
    StandIn.set(setting, value);
    switch (setting + " " + value) {
      case "network on" -> SyncInterface.connectionOn();
      case "network off" -> {
        SyncInterface.connectionOff();
        if (StandIn.is("session", "on")) SyncInterface.wifiLost();
      }
      case "session on" -> AppActivity.social.beginSession();
      case "session off" -> AppActivity.social.endSession();
      case "pictures on", "permission on" -> {
        if (StandIn.is("session", "on")) AppActivity.social.beginSession();
      }
      default -> {}
    }
  }

  private static void mail(String kind, int count) {
    require(Mail.KINDS.contains(kind), "mail is one of " + Mail.KINDS);
    for (int number = 0; number < count; ++number) Mail.send(Friends.id(number), kind);
    Mail.deliver();
  }

  /** Calls a method such as "JavaInterface.addFreeGems", and tells what it returned. */
  private static String call(String name, List<String> words) throws ReflectiveOperationException {
    String[] parts = name.split("\\.");
    require(parts.length == 2, name + " is no Class.method");
    for (Method method : Class.forName(Words.class.getPackageName() + "." + parts[0]).getDeclaredMethods()) {
      if (!method.getName().equals(parts[1]) || method.getParameterCount() != words.size()) continue;
      Object[] arguments = new Object[words.size()];
      Arrays.setAll(arguments, at -> valueOf(words.get(at), method.getParameterTypes()[at]));
      Object result = method.invoke(Modifier.isStatic(method.getModifiers()) ? null : AppActivity.activity, arguments);
      return method.getReturnType() == void.class ? "" : String.valueOf(result);
    }
    throw new NoSuchMethodException(name);
  }

  private static Object valueOf(String word, Class<?> type) {
    if (type == boolean.class) return Boolean.valueOf(word);
    if (type == int.class) return Integer.valueOf(word);
    if (type == float.class) return Float.valueOf(word);
    if (type == double.class) return Double.valueOf(word);
    if (word.equals("null")) return null;
    return type == String.class ? word : new ArrayList<>(List.of(word.split(",")));
  }

  private static int count(String word) {
    require(word.matches("\\d{1,4}"), word + " is no number from 0 to 9999");
    return Integer.parseInt(word);
  }

  private static void require(boolean holds, String otherwise) {
    if (!holds) throw new IllegalArgumentException(otherwise);
  }
}
