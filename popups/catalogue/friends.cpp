// The tall popups around the lists: asking friends, inviting them, and the mailbox.
#include "platform/sync_interface.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/lists.h"
#include "state/database.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// The callback keeps the plain pointer to the frame, so the frame must outlive the tab. The tab's
// number picks its side and names the menu around it, "tab1" or "tab2", while the item itself gets
// `name`.
Item* addTab(Node* frame, int tab, TextId caption, const char* name) {
  auto* item = CustomMenuItemSprite::create("tabtab.png",
                                            [tab, frame](Item* sender) { popups().tabFunctions(sender, tab, frame); });
  item->name = name;
  item->anchor = {0.5f, 0};
  // The anchor is at the bottom, so the tab's own height is taken off as well. This puts its top
  // edge 71.7 under the frame's top whatever the height of the picture.
  item->position = frame->size.at(tab == 1 ? 0.3f : 0.7f, 1) - Vec2{0, 71.7f + item->size.h};
  addSmallTitle(item, item->centre(), caption, 12, {95, 0});
  addInMenu(frame, item)->name = "tab" + std::to_string(tab);
  return item;
}

}  // namespace

void askFriends(Popup& popup) {
  Node* frame = popup.frame;
  makeTall(popup);
  frame->name = "requestLives";
  addTitle(frame, popup.fromTop(40), popup.tag == REQUEST_LIVES ? text::askForLives : text::askForKeys, 18, {130, 0});
  popups().addLives(popup.fromTop(45), frame);
  Item* playing = addTab(frame, 1, text::friendsPlaying, "gpfriends");
  Item* everybody = addTab(frame, 2, text::allFriends, "allfriends");
  addDivider(frame, "line.png", popup.fromTop(65 + playing->size.h), frame->size.w, {.z = 2});
  addStarPattern(frame);

  // The friends are selected before the first tab is chosen, because that choice looks at
  // requestFriendCells.
  DatabaseHelper::getSingleton()->SelectFriendsDependingFromDateForRequests();
  // No tab has been tapped yet, so there is no sender. The list of all friends opens first when
  // none of the playing ones can be asked.
  popups().tabFunctions(nullptr, SyncInterface::getSingleton()->requestFriendCells.empty() ? 2 : 1, frame);
  for (Item* tab : {playing, everybody}) tab->setEnabled(true);  // until one is tapped
}

// Two popup ids lead here, and the content is the same for both.
void inviteFriends(Popup& popup) {
  makeTall(popup);
  popup.frame->name = "newInvitable";
  addTitle(popup.frame, popup.fromTop(40), text::askFriendsToJoin, 18, {230, 0});
  const Vec2 top = popup.fromTop(10);
  popups().addSearchBar(popup.frame, top.x, top.y, POPUP_SEARCH_FIELD_TAG, "newInviteTextfield");
  addStarPattern(popup.frame);
}

void mailbox(Popup& popup) {
  Node* frame = popup.frame;
  // Both counters go back to zero before the list is filled, so that nothing from an earlier visit
  // is carried over.
  popups().mailboxReplyCount = 0;
  SyncInterface::getSingleton()->counterRequestMailbox = 0;
  makeTall(popup);
  frame->name = "newInvitable";
  addTitle(frame, popup.fromTop(36), text::mailbox, 18, {200, 0});
  addDivider(frame, "line.png", popup.fromTop(60), frame->size.w, {.z = 21});
  // The captions lie one layer above the divider's 21.
  addSmallTitle(frame, popup.fromTop(85, -70), text::receivedItems, 12, {120, 0})->setZ(22);
  addSmallTitle(frame, popup.fromTop(85, 60), text::helpYourFriends, 12, {120, 0})->setZ(22);
  popups().addMailListNew(popup.fromTop(10), frame->size);
  popups().checkIfMessageLivesMailbox();
  addStarPattern(frame);
}

}  // namespace catalogue
