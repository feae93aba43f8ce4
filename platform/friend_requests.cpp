// Requests to friends for lives and keys, and the answers to theirs.
#include <algorithm>

#include "core/words.h"
#include "platform/above.h"
#include "platform/java.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

using Ids = std::vector<std::string>;

constexpr size_t batchSize = 50;  // what the social network takes in one call

// Answers of one kind that wait to go out together.
struct Answers {
  const char* action;
  Ids users = {}, objects = {};

  // The two lists grow in step, so the same index in both means the same request. With 120
  // answers, two batches of 50 leave from here and the closing send takes the other 20.
  void add(const Messagerequestscell& request) {
    users.push_back(request.iduser);
    objects.push_back(request.objectid);
    if (users.size() == batchSize) send();
  }

  void send() {
    // After exactly 50 or 100 answers nothing is left, and the closing send must not make an empty
    // call.
    if (users.empty()) return;
    java::call(java::socialManager, "mailBoxRequestsFP", {users, objects, action, "send"});
    users.clear();
    objects.clear();
  }

  // Only the types of the arguments decide which method is found, so empty ones will do. They must
  // match those in `send`.
  static bool canBeSent() { return java::canCall(java::socialManager, "mailBoxRequestsFP", {Ids(), Ids(), "", ""}); }
};

}  // namespace

bool SyncInterface::requestToFriends(const Ids& friendIds, const std::string& data, const std::string& kind) {
  if (!java::canCall(java::socialManager, "requestToFriendsFP", {Ids(), data, kind})) return false;
  const size_t count = friendIds.size();
  print("friendsid div 50 => %zu, remainder %zu.\n", count / (batchSize + 1), count % (batchSize + 1));
  size_t from = 0;
  bool answerComes = false;  // the last call is the one that is answered
  // Runs at least once, so an empty list of friends still makes one call, marked as the final one.
  // For 120 friends the batches are 50, 50 and 20, and the flag is true only for the last; it is
  // set before the call so that it already holds while Java handles the batch.
  do {
    const size_t to = std::min(from + batchSize, count);
    isFinalFacebookWindowRequest = to == count;
    const Ids batch(friendIds.begin() + from, friendIds.begin() + to);
    answerComes = java::call(java::socialManager, "requestToFriendsFP", {batch, data, kind}) == java::done;
    from = to;
  } while (from < count);
  return answerComes;
}

void SyncInterface::mailBoxRequests(Messages messages) {
  // Leaves before anything is touched, so the received keys are not taken in either.
  if (!Answers::canBeSent()) return;
  Answers keys{"sendticket"}, lives{"sendlive"};
  Ids keySenders;
  for (const Messagerequestscell* message : messages) {
    if (!message->selected) continue;
    const bool isKey = message->type == request_kind::key;
    if (message->isreceived) {
      // A received key needs no answer to its sender and is redeemed below; a received life is
      // passed over here.
      if (isKey) keySenders.push_back(message->iduser);
    } else if (isKey) {
      keys.add(*message);
    } else if (message->type == request_kind::life) {
      lives.add(*message);
    }
  }
  keys.send();
  lives.send();
  if (keySenders.empty()) return;

  for (const std::string& sender : keySenders) TicketManager::getSingleton()->checkTickets(sender);
  ++counterRequestMailbox;  // before the reply, or the mailbox would close too early
  above::respondRequestMailbox("keys", true, {});
  updateTicketCloud();
}

void SyncInterface::updateTicketCloud() {
  // Nothing goes to the cloud outside ticket mode or while there is no ticket text.
  if (ticketsystem.get().empty() || !TicketManager::getSingleton()->isTicketMode()) return;
  java::call(java::socialManager, "updateTicketCloud");
}

void SyncInterface::ReadRequests() { java::call(java::socialManager, "readRequests"); }

void SyncInterface::updateMailboxLabel() { above::updateInboxReadFileActionCallback(); }

SyncInterface::Messages SyncInterface::compareRequests(const Messages& incoming) {
  Messages kept;
  const auto keepIfNew = [&](Messagerequestscell* message) {
    const bool isNew = std::ranges::none_of(kept, [&](const auto* earlier) { return earlier->isLike(*message); });
    if (isNew) kept.push_back(message);
    return isNew;
  };
  // The incoming messages go first, so that they win over stored ones like them.
  for (auto* message : incoming) keepIfNew(message);
  for (auto* stored : SharedGameData::readMessagerequestscell()) {
    // The stored messages are owned here: one that is kept passes to the caller in the result, one
    // that is not must be deleted. An incoming duplicate is only left out and stays in the
    // caller's list.
    if (!keepIfNew(stored)) delete stored;
  }
  return kept;
}

bool SyncInterface::sortViaFriendsId(const Messagerequestscell* a, const Messagerequestscell* b) {
  // False for two keys and for two others, as a sort requires of messages that rank the same.
  return a->type == request_kind::key && b->type != request_kind::key;
}

Ids SyncInterface::getVerifiedInvitedFriends() {
  Ids ids = splitWords(store::get(key::verifiedInvitedFriends, ""), ",");
  // A list that ends in a comma leaves an empty last piece: "a,b," gives a and b.
  if (ids.back().empty()) ids.pop_back();
  return ids;
}

void SyncInterface::resetInvitedFriends() {
  store::set(key::verifiedInvitedFriends, "");
  store::set(key::invitedFriends, "");
  store::flush();
}
