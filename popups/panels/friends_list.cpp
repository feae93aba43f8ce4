// Asking friends for lives or keys: the list under its two tabs, its buttons, and the social network's answer.
#include <algorithm>

#include "app/transition.h"
#include "economy/lives.h"
#include "platform/jni_manager.h"
#include "platform/sync_interface.h"
#include "popups/panels/lists.h"
#include "popups/panels/rows.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

// Shows the friends who can be asked for lives or tickets, sends the request and displays its
// result. Choosing a tab clears the old list, and the first tab builds a new one from the records
// in requestFriendCells. Rows, select-all toggle, sending and answer all work on those same
// records, which the social singleton holds. The ask button gathers the ids of the selected ones;
// faceBookRequestRespond later marks their rows and closes the popup. Other callbacks here open
// further popups or start an invitation.
constexpr int askTag = 5;

SyncInterface& social() { return *SyncInterface::getSingleton(); }

void showTab(Node* menu, bool inFront) {
  menu->setZ(inFront ? 3 : 1);
  menu->colour = inFront ? colour::white : Rgb{225, 205, 180};
}

void selectAllRows(Node* toggle) {
  // Goes by rows: a record whose cell is null is skipped, and its selected flag is left as it was.
  for (auto* record : social().requestFriendCells)
    if (record->cell) record->cell->setSelected(asksForAll(toggle));
}

// Appends without clearing, so that calls for several record lists can fill one set of ids.
void collectSelected(const std::vector<Livesrequestscell*>& records, std::vector<std::string>& ids) {
  for (const auto* record : records)
    if (record->selected) ids.push_back(record->id);
}

// The popup stays in use until the answer, which may never come. A call that failed is a failed request.
void ask(Node* button, const char* what, const std::vector<std::string>& ids) {
  ignoreSecondTap(button);
  // closeNow is false here, so the popup stays up long enough to show the failure on its rows.
  if (!social().requestToFriends(ids, what, "askfor")) popups().faceBookRequestRespond(true, false);
}

void freeze(Popup& popup) {
  // Shield, list buttons and close item are all shut off, because the popup stays visible until
  // closeAfter takes it away and must not send or close a second time.
  popup.add(makeShield(0), 1000, inputShieldTag);
  disableListButtons(popup.frame);
  popup.closeItem->setEnabled(false);
  popup.closeItem->opacity = 150;
}

// True when there was a row to mark.
bool markSelectedRows(bool failed) {
  bool any = false;
  for (auto* record : social().requestFriendCells) {
    // A selected record without a row was still sent by collectSelected, but it can't be marked
    // and doesn't count for the return value.
    if (!record->selected || !record->cell) continue;
    any = true;
    if (failed) {
      record->cell->Discard();
    } else {
      record->cell->Accepted();
    }
  }
  return any;
}

}  // namespace

void PopUpManager::addLives(Vec2 centre, Node* parent) {
  auto heart = [&](Vec2 offset, float scale, float rotation = 0) {
    addSprite(parent, "cheart.png", centre + offset, {.z = 10, .scale = scale, .rotation = rotation});
  };
  if (topId() == REQUEST_LIVES) {
    for (int side : {-1, 1}) heart({85 * side, 5}, 0.9f);
    // The side also sets the tilt: -15 at x -110 and 15 at x 110, which makes the outer hearts
    // mirror each other.
    for (int side : {-1, 1}) heart({110 * side, -5}, 0.65f, 15 * side);
  } else if (topId() == REQUEST_TICKETS) {
    for (int x : {-98, 95})
      addSprite(parent, "pop_keys.png", centre + Vec2{x, 0}, {.z = 10, .scale = 0.9f, .flipX = x > 0});
  } else {
    heart({-50, -30}, 1, -5);
    heart({50, -40}, 1);
    heart({-70, 0}, 0.7f, 10);
    heart({70, -10}, 0.65f, -10);
  }
}

void PopUpManager::tabFunctions(Node*, int tab, Node* frame) {
  friendsTab = tab;
  removeList(frame);
  auto *playing = frame->child<Menu>("tab1"), *everybody = frame->child<Menu>("tab2");
  if (!playing || !everybody) return;
  // Any number but 2 brings the first tab to the front. An unknown number gets no further than
  // that: the old list is gone and no search bar or new list is added.
  showTab(playing, tab != 2);
  showTab(everybody, tab == 2);
  if (tab != 1 && tab != 2) return log("Notha!");

  // The open tab's own button is disabled, so tapping it can't rebuild the list and lose its
  // scroll position.
  playing->first()->setEnabled(tab != 1);
  everybody->first()->setEnabled(tab != 2);
  log(tab == 1 ? "tab GP FRIENDS" : "tab All FRIENDS");
  const auto [w, h] = frame->size;
  addSearchBar(frame, w / 2, h - 55, POPUP_SEARCH_FIELD_TAG,
               tab == 1 ? "askLivesTextfieldGRFriends" : "askLivesTextfieldInvitable");
  if (tab == 1) addFriendsList({w / 2, h - 55}, {w, h - 45});
}

void PopUpManager::addFriendsList(Vec2 position, Size size) {
  Popup* popup = Popup::top();
  if (!popup) return;
  // Held by reference and counted only after the database call, so that records added by that call
  // get rows too.
  const auto& friends = social().requestFriendCells;
  if (friends.empty()) DatabaseHelper::getSingleton()->SelectFriendsDependingFromDateForRequests();

  const int count = int(friends.size());
  // Two friends share a line and an odd one takes a line of its own: five friends make three
  // lines, 45 * 3 + 4.5 = 139.5.
  const float height = 45 * ((count + 1) / 2) + 4.5f;
  Node* list = addList(*popup, {.middle = position.x - 0.5f,
                                .upper = position.y - 95,
                                .lower = position.y - size.h + 70,
                                .width = size.w,
                                .overlap = 5,
                                .contentHeight = height,
                                .line = "line.png",
                                .upperLineFlipped = true});
  for (int i = 0; i < count; ++i) {
    auto* row = make<FriendsCell>("usersFrames/largebox_blue.png", list, friends[i]->selected, friends[i]);
    // Even indices go left at x 65, odd ones right at 195, and i / 2 picks the line. With five
    // friends the lines lie at 112.5, 67.5 and 22.5.
    row->position = {65 + 130 * (i % 2), height - 27 - 45 * (i / 2)};
    row->scale = 0.96f;
  }
  addListButtons(*popup, text::selectAll, text::inviteNow, askTag, runs(&PopUpManager::buttonRequestLives));
  // For an empty list all_of is true and any_of false: the toggle shows everything selected while
  // the action stays disabled.
  showAllSelected(popup->frame, std::ranges::all_of(friends, &Livesrequestscell::selected));
  enableAction(popup->frame, std::ranges::any_of(friends, &Livesrequestscell::selected));
}

void PopUpManager::buttonRequestLives(Node* sender) {
  if (sender->tag == selectAllTag) return selectAllRows(sender);
  if (sender->tag != askTag) return;
  std::vector<std::string> ids;
  collectSelected(social().requestFriendCells, ids);
  collectSelected(social().inviteFriendCells, ids);
  // The popup on top at the moment of the tap decides what is asked for, as one handler serves
  // both kinds.
  ask(sender, topId() == REQUEST_TICKETS ? "askforticket" : "askforlive", ids);
}

void PopUpManager::AskForTicketsCallback(Node* sender) {
  if (sender->tag == selectAllTag) return selectAllRows(sender);
  if (sender->tag != askTag) return;
  std::vector<std::string> ids;
  collectSelected(social().requestFriendCells, ids);
  ask(sender, "askforticket", ids);
}

void PopUpManager::faceBookRequestRespond(bool failed, bool closeNow) {
  Popup* popup = Popup::top();
  if (!popup) return;
  // Settled before closeCallback, after which the popup is no longer touched.
  const bool livesAsked = !failed && popup->tag == REQUEST_LIVES;
  if (livesAsked) LivesCounter::getSingleton()->startCoolDownTime();
  if (closeNow) clearUnderTop();
  if (popup->tag != REQUEST_LIVES && popup->tag != REQUEST_TICKETS) return;

  // The quick way out: no rows are marked, and achievements are saved only after a successful
  // request for lives.
  if (closeNow) {
    closeCallback();
    if (!livesAsked) return;
    jniManager::getSingleton()->setisUpdateAchievementsNeedJNI();
    return social().saveAndSynchAchievments();
  }
  freeze(*popup);
  const bool marked = markSelectedRows(failed);
  clearUnderTop();
  // Staying open, achievements are saved only if at least one row was marked.
  if (livesAsked && marked) social().saveAndSynchAchievments();
  popup->closeAfter(2);
}

void PopUpManager::buttonSendLives(Node* sender) { ShowPopUpCallback(sender, REQUEST_LIVES); }

void PopUpManager::buttonAskForKeys(Node*) { ShowPopUp(REQUEST_TICKETS); }

void PopUpManager::buttonGoldenTickets(Node*) { rebuildMap(); }

void PopUpManager::inviteBtns(Node* sender) {
  enum { bySms = 1, byDialog, byMail, byMessenger, fromList = 10, takeLives = 198 };
  ignoreSecondTap(sender);
  switch (sender->tag) {
    case bySms:
      return social().sendSmsInv();
    case byDialog:
      return social().InviteFriends();
    case byMail:
      return social().sendMailInv();
    case byMessenger:
      return social().InviteFriendsViaFBMessenger();
    case fromList:
      return ShowPopUpCallback(sender, NEW_INVITE);
    case takeLives:
      // Unlike the cases above, this one doesn't return, so the popup closes; an unknown tag ends
      // the same way.
      SharedGameData::useLivesOfMailbox();
  }
  closeCallback();
}

// The button of an invitation card has been used: it goes, and the card's description takes its room.
void PopUpManager::invCardFnc(Node* sender) {
  Node* card = sender->parent() ? sender->parent()->parent() : nullptr;
  if (!card) return;
  if (auto* label = dynamic_cast<Label*>(SharedGameData::getChildWithNames(card, "pocnm", "wrldnm", "lbnm")))
    label->setText(" ");
  if (Node* description = card->child("harvestDesc")) description->position = card->size.at(0.66f, 0.53f);
  // The button is disabled and hidden but not removed, so the sender stays in the tree while its
  // own callback runs.
  if (auto* item = dynamic_cast<Item*>(sender)) item->setEnabled(false);
  sender->opacity = 0;
}
