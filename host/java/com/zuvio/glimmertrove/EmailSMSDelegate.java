package com.zuvio.glimmertrove;

import static com.zuvio.glimmertrove.StandIn.got;

import java.util.ArrayList;

/** Writes e-mails. This one sends none. */
public final class EmailSMSDelegate {
  public void inviteViaEmail() { got("inviteViaEmail"); }
  public void sendSupportEmail(ArrayList<String> to, String subject, String body) {
    got("sendSupportEmail", to, subject, body);
  }
}
