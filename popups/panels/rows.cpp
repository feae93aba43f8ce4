/*
 * Builds the cards of the friends list and the mailbox and turns taps on them into selections. A
 * constructor draws the card, puts it in the list and writes its address into its record;
 * afterwards the record is found by searching the shared lists for that address, and the
 * destructor clears it. A tap goes through touchEnded and setSelected to the subclass's
 * selectionChanged, which copies the new state into the record. Only then may allAreSelected be
 * asked, because it reads the records and not the rows.
 */
#include "popups/panels/rows.h"

#include <algorithm>
#include <cmath>

#include "platform/sync_interface.h"
#include "popups/panels/lists.h"
#include "stage/log.h"

using namespace stage;
using namespace panel;

namespace {

SyncInterface& social() { return *SyncInterface::getSingleton(); }

// Compares addresses only. Null means that no record points to the row, as after the lists were
// emptied, so callers have to check.
template <class Record, class Row>
Record* shownBy(const std::vector<Record*>& records, const Row* row) {
  const auto found = std::ranges::find(records, row, &Record::cell);
  return found == records.end() ? nullptr : *found;
}

Label* addRowText(Node* row, std::string words, Vec2 at) {
  auto* label = row->add(make<Label>(std::move(words), font::names, 9, Align::left), 2);
  label->anchor = {0, 0.5f};
  label->position = at;
  label->colour = colour::cocoa;
  return label;
}

struct MailKind {
  const char* icon;
  Phrase what;
};

// An unknown type is logged and gets an empty name for the thing, so the constructor can lay out
// its row like the others.
MailKind mailKind(const std::string& type) {
  if (type == request_kind::life) return {"usersFrames/heart.png", text::aLife};
  if (type == request_kind::key) return {"usersFrames/key.png", text::aKey};
  print("Error in MailCell type\n");
  return {"empty.png", ""};
}

}  // namespace

// The list clips the touches of its rows to its own window.
ListRow::ListRow(std::string_view frameName, Node* list, bool selected, const char* tint)
    : Sprite(frameName), isSelected(selected), tint(tint) {
  scale = 1.07f;
  selectButton = addCentred(this, "usersFrames/greybutton.png", {.z = 3, .tag = 1});
  // Not setSelected: that calls selectionChanged, which is pure virtual and has no body to run
  // while the base is being constructed.
  showSelection();
  list->add(this);
  touches = listen({.began =
                        [this](Touch touch) {
                          if (!hit(touch.at)) return false;
                          // The list's position is kept, not the finger's, because touchEnded
                          // wants to know how far the list has moved.
                          listStartY = parent()->position.y;
                          return true;
                        },
                    .ended = [this](Touch touch) { touchEnded(touch.at); }});
}

void ListRow::addPortrait(const std::string& file, float up) {
  constexpr Photo inRing{.heightShare = 0.78f, .offset = {-41.4f, 2.6f}, .spinner = true};
  Node* holder = addSprite(this, "usersFrames/frame.png", centre() + Vec2{-5, up}, {.z = 2, .passOpacity = true});
  // This one picture is made at once; other files go through addFriendPhoto, which can wait for
  // them.
  if (file == "me.png") return addPhoto(holder, make<Sprite>(file), inRing);
  addFriendPhoto(holder, file, inRing);
}

void ListRow::touchEnded(Vec2 world) {
  // A list that went from 120 to 131 has moved 11, so nothing changes; with 129 it is 9 and still
  // counts as a tap.
  if (std::abs(parent()->position.y - listStartY) >= 10) return;  // the list was scrolled
  // Letting go beside the row clears it, even if it was ticked before, and makes no sound.
  if (!hit(world)) return unSelect();
  playSound("buttons");
  setSelected(!isSelected);
  // A row that was just cleared already rules out "all", so the records are searched only after a
  // tick.
  showAllSelected(popups().topFrame(), isSelected && allAreSelected());
}

// isSelected has to be set first, since both calls below read it.
void ListRow::setSelected(bool on) {
  isSelected = on;
  showSelection();
  selectionChanged();
}

void ListRow::showSelection() {
  selectButton->setPicture("usersFrames/" + (isSelected ? tint : "grey") + "button.png");
}

// Only pictures change. isSelected stays, and a later setSelected would draw the plain button over
// the tick.
void ListRow::showDone() {
  setPicture("usersFrames/largebox_" + tint + "_cover.png");
  selectButton->setPicture("usersFrames/tick_" + tint + ".png");
}

void ListRow::Discard() { selectButton->setPicture("usersFrames/cancel_red.png"); }

FriendsCell::FriendsCell(std::string_view frameName, Node* list, bool selected, Livesrequestscell* record)
    : ListRow(frameName, list, selected, "blue") {
  constexpr size_t longestName = 120;  // bytes; more than the box can show
  const std::string shownName = record->name.substr(0, longestName);
  // From here on record() can find this row. The record's own `selected` is left alone until
  // selectionChanged runs.
  record->cell = this;
  addPortrait(record->picture, -2);
  addRowText(this, shownName, {40, size.h / 2})->setBox({0.5f * size.w, 0.62f * size.h});
}

// The record may outlive the row and must not keep its address. If a newer row has taken the
// record over, the search finds nothing and the newer address stays.
FriendsCell::~FriendsCell() {
  if (auto* mine = record()) mine->cell = nullptr;
}

Livesrequestscell* FriendsCell::record() const {
  auto* playing = shownBy(social().requestFriendCells, this);
  return playing ? playing : shownBy(social().inviteFriendCells, this);
}

void FriendsCell::selectionChanged() {
  auto* mine = record();
  if (!mine) return;
  mine->selected = isSelected;
  enableAction(popups().topFrame(), std::ranges::any_of(social().requestFriendCells, &Livesrequestscell::selected));
}

// Friends hidden by the search don't count: with five friends of whom three match, three ticks are
// enough. An empty list counts as all selected.
bool FriendsCell::allAreSelected() const {
  const int top = popups().topId();
  const bool inviting =
      top == NEW_INVITE || top == UNLOCK_PORTAL_INV || (top == REQUEST_LIVES && popups().friendsTab == 2);
  return std::ranges::all_of(inviting ? social().inviteFriendCells : social().requestFriendCells,
                             [](const auto* other) { return other->selected || !other->matchesSearch; });
}

MailCell::MailCell(std::string_view frameName, Node* list, bool selected, Messagerequestscell* message, int index)
    : ListRow(frameName, list, selected, message->isreceived ? "green" : "blue") {
  tag = index;
  passOpacity = true;
  message->cell = this;
  message->selected = selected;
  // A message that was accepted earlier gets a row that takes no taps from the start.
  touches->on = !message->accepted;
  selectButton->position.y += 7;

  const MailKind kind = mailKind(message->type);
  addPortrait(message->image, 0);
  for (auto picture : {"usersFrames/objective.png", kind.icon})
    addSprite(this, picture, centre() - Vec2{5, 0}, {.z = 2});
  Label* sender = addRowText(this, firstName(message->name), {42, 26});
  if (sender->size.w > 50 || sender->size.h > 12) fitInside(sender, {50, 12});
  const Phrase deed = message->isreceived ? text::sentYou : text::asksFor;
  // The two texts are joined with nothing between them, so a space has to come from the texts
  // themselves.
  HelperAdd::scaleTextToFit(addRowText(this, deed + kind.what, {42, 14}), 80);
}

MailCell::~MailCell() {
  if (auto* mine = message()) mine->cell = nullptr;
}

Messagerequestscell* MailCell::message() const { return shownBy(popups().mailMessages, this); }

// The row changes even when its message has gone; the mark on the message is for rows built later.
void MailCell::Accepted() {
  if (auto* mine = message()) mine->accepted = true;
  touches->on = false;
  showDone();
}

void MailCell::selectionChanged() {
  if (auto* mine = message()) mine->selected = isSelected;
  popups().checkIfMessageLivesMailbox();
}

bool MailCell::allAreSelected() const {
  return std::ranges::all_of(popups().mailMessages, &Messagerequestscell::selected);
}
