package com.zuvio.glimmertrove;

import java.util.ArrayList;
import java.util.List;

/** What friends have sent and the game has not fetched yet. */
final class Mail {
  static final List<String> KINDS = List.of("life", "key", "askLife", "askKey");
  static final List<StructureTypes.Messagerequestscell> waiting = new ArrayList<>();

  static void send(String friendId, String kind) {
    StructureTypes.Messagerequestscell message = new StructureTypes.Messagerequestscell();
    message.name = Friends.name(friendId);
    message.image = friendId + ".png";
    message.iduser = friendId;
    message.type = "torvellanglimmertrove:" + (kind.equals("life") || kind.equals("askLife") ? "life" : "key");
    message.objectid = "request-" + StandIn.nextNumber();
    message.isreceived = !kind.startsWith("ask");
    waiting.add(message);
  }

  static void sendWelcome() {
    for (int number = 0; number < Math.min(Friends.count(), KINDS.size()); ++number)
      send(Friends.id(number), KINDS.get(number));
  }

  static void deliver() {
    if (waiting.isEmpty()) return;
    for (StructureTypes.Messagerequestscell message : waiting) {
      ArrayList<StructureTypes.Messagerequestscell> one = new ArrayList<>(List.of(message));
      if (!JavaInterface.isRequestInFile(one)) JavaInterface.insertMessagerequestscell(one);
    }
    waiting.clear();
    JavaInterface.updateInboxReadFileActionCallback();
  }
}
