// The mailbox: gifts on the left, friends' requests on the right, and what accepting them does.
#include <algorithm>

#include "economy/lives.h"
#include "platform/above.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "popups/panels/lists.h"
#include "popups/panels/rows.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

using Message = Messagerequestscell;

constexpr int acceptTag = 2, warningTag = 321;

std::vector<Message*>& messages() { return popups().mailMessages; }

bool isChosenLife(const Message* message) {
  return message->selected && message->isreceived && message->type == request_kind::life;
}

bool isChosenKey(const Message* message) {
  return message->selected && message->isreceived && message->type == request_kind::key;
}

// The messages whose answer comes through respondRequestMailbox(): requests for lives or keys, and
// gifts of keys. Gifts of lives are left out because accept() takes them at once.
bool getsReply(const Message* message) {
  const bool known = message->type == request_kind::life || message->type == request_kind::key;
  return known && message->selected && !isChosenLife(message);
}

// Not cut off at zero, unlike a plain count: with more lives than the full number it is negative,
// and accept() then takes no gift of a life.
int freeLifeSlots() {
  auto* lives = LivesCounter::getSingleton();
  lives->updateStatus();
  return lives->getFullLives() - lives->getRemainingLives();
}

// Each accepted message takes one stored one with it, so what has arrived since the mailbox opened stays. A life
// is given as its gift goes.
void dropAccepted() {
  // Holds the messages after they leave the shared list, since they are still needed for the
  // matching below and for SocialData::clear().
  std::vector<Message*> accepted;
  std::erase_if(messages(), [&](Message* message) {
    if (message->accepted) accepted.push_back(message);
    return message->accepted;
  });
  if (accepted.empty()) return;

  // A copy, used up by the matching, so that accepted stays complete for the clearing. Each entry
  // is erased once matched: of two equal stored messages, one accepted message removes one, and
  // the other stays.
  auto unmatched = accepted;
  SharedGameData::keepMessages([&](const Message& stored) {
    const auto same = std::ranges::find_if(
        unmatched, [&](const Message* one) { return one->isLike(stored) && one->objectid == stored.objectid; });
    if (same == unmatched.end()) return true;
    unmatched.erase(same);
    if (stored.isLifeGift()) LivesCounter::getSingleton()->addLive();
    return false;
  });
  // Comes after the matching, which reads the same messages through unmatched.
  SocialData::clear(accepted);
  SyncInterface::getSingleton()->updateMailboxLabel();
}

// The close button lies above the shield: it is the way out when a reply never comes.
void accept(Popup& mailbox) {
  disableListButtons(mailbox.frame);
  mailbox.frame->add(makeShield(0), 1000, inputShieldTag);

  int room = freeLifeSlots();
  // room-- is tested last, so it counts down only for chosen gifts of lives that have a cell. With
  // room for 2 and 3 chosen, the first two are accepted and the third stays in the mailbox.
  for (Message* message : messages()) {
    if (isChosenLife(message) && message->cell && room-- > 0) message->cell->Accepted();
  }
  // Must precede the next two steps, so that gifts already taken are not sent along. If no message
  // is left to be answered, the mailbox closes by itself; otherwise respondRequestMailbox() closes
  // it after the last reply.
  dropAccepted();
  if (std::ranges::none_of(messages(), getsReply)) mailbox.closeAfter(2);
  SyncInterface::getSingleton()->mailBoxRequests(messages());
}

void announceOpenPortal() {
  Node* home = popups().parent();
  if (!home) return;
  // Runs on the popups' parent, so it still happens if the mailbox is closed during the two
  // seconds. What is on top is looked up only then: the mailbox is replaced, while over anything
  // else the popup simply opens.
  home->run(after(2, [] {
    if (popups().topId() == MAILBOX) return popups().removeCurrentAndPopCallback(nullptr, FACEBOOK_UNLOCK_NEW);
    popups().ShowPopUpCallback(nullptr, FACEBOOK_UNLOCK_NEW);
  }));
}

}  // namespace

void PopUpManager::addMailListNew(Vec2 position, Size size) {
  Popup* popup = Popup::top();
  if (!popup) return;
  // mailMessages holds plain pointers, so the old messages are cleared before the list is
  // overwritten.
  clearMailMessages();
  mailMessages = SharedGameData::readMessagerequestscell();

  const int count = int(mailMessages.size());
  const int gifts = int(std::ranges::count_if(mailMessages, &Message::isreceived));
  const float upper = position.y - 95, lower = position.y - size.h + 90;
  // Gifts and requests stand in two columns, and the longer one sets the height. With 220 between
  // the lines, 6 gifts and 2 requests, both terms below give 330, which is six rows of 55.
  const int lines = std::max(gifts, count - gifts);
  // On a low screen fewer than four lines are in sight, and the last one must still be reached.
  const float height = std::max(upper - lower + 55 * std::max(lines - 4, 0), 55.f * lines);
  Node* list = addList(*popup, {.middle = position.x,
                                .upper = upper,
                                .lower = lower,
                                .width = size.w,
                                .overlap = 0,
                                .contentHeight = height,
                                .line = "grammoua.png",
                                .upperLineFlipped = false});
  int giftsAbove = 0, requestsAbove = 0;
  for (int i = 0; i < count; ++i) {
    const bool gift = mailMessages[i]->isreceived;
    auto* row = make<MailCell>(gift ? "usersFrames/largebox_green.png" : "usersFrames/largebox_blue.png", list, true,
                               mailMessages[i], i);
    // Each column counts its own rows from the top: at a height of 330 the first row is centred at
    // y 303 and the second at 248.
    row->position = {gift ? 65 : 195, height - 27 - 55 * (gift ? giftsAbove++ : requestsAbove++)};
    row->scale = 0.96f;
  }

  addListButtons(*popup, text::mailboxSelectAll, text::accept, acceptTag, runs(&PopUpManager::buttonMailbox));
  if (count == 0) disableListButtons(popup->frame);
  Node* warning = addBody(popup->frame, popup->fromBottom(63), text::extraLivesStay, 9, {250, 0});
  warning->tag = warningTag;
  // Stays hidden until checkIfMessageLivesMailbox() finds more chosen gifts of lives than free
  // places, for example 3 for 2.
  warning->visible = false;
}

void PopUpManager::checkIfMessageLivesMailbox() {
  Popup* mailbox = Popup::find(MAILBOX);
  if (Node* warning = mailbox ? mailbox->frame->child(warningTag) : nullptr)
    warning->visible = std::ranges::count_if(mailMessages, isChosenLife) > freeLifeSlots();
}

// Serves both buttons under the list and tells them apart by tag. Messages without a cell are
// passed over.
void PopUpManager::buttonMailbox(Node* sender) {
  if (sender->tag == selectAllTag) {
    for (Message* message : mailMessages)
      if (message->cell) message->cell->setSelected(asksForAll(sender));
  } else if (Popup* mailbox = Popup::find(MAILBOX); mailbox && sender->tag == acceptTag) {
    accept(*mailbox);
  }
}

// Handles one reply, of which several may follow a single accept(). For "keys" the ids are ignored
// and the chosen gifts of keys are meant; for other kinds the ids decide. Gifts of lives are
// skipped, as accept() has dealt with them.
void PopUpManager::respondRequestMailbox(Text kind, bool accepted, const std::vector<std::string>& ids) {
  Popup* mailbox = Popup::find(MAILBOX);
  for (Message* message : mailMessages) {
    const bool meant = kind == "keys" ? isChosenKey(message) : std::ranges::count(ids, message->objectid) > 0;
    if (!mailbox || !meant || !message->cell || message->isLifeGift()) continue;
    if (accepted) {
      message->cell->Accepted();
    } else {
      message->cell->Discard();
    }
  }
  dropAccepted();

  // Counted even if the mailbox is gone. Only the reply that brings the count up to the number
  // expected goes on to close the mailbox or announce the portal.
  if (++mailboxReplyCount != SyncInterface::getSingleton()->counterRequestMailbox) return;
  // Reads and clears the flag in one step, so one unlocking is announced once.
  if (TicketManager::getSingleton()->isUnlockedWorldPop.exchange(false)) return announceOpenPortal();
  if (mailbox) mailbox->closeAfter(2);
}

void PopUpManager::clearMailMessages() { SocialData::clear(mailMessages); }

void above::respondRequestMailbox(const std::string& kind, bool accepted, const std::vector<std::string>& ids) {
  popups().respondRequestMailbox(kind, accepted, ids);
}
