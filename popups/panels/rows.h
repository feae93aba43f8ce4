// The rows of the friends list and of the mailbox: a card with a person on it, ticked by a tap.
//
// A record points to its row, but a row keeps no pointer back: the lists of records may be emptied while their rows are
// still on screen.
#pragma once

#include <string>

#include "stage/sprite.h"
#include "state/friend_records.h"

class ListRow : public stage::Sprite {
 public:
  void select() { setSelected(true); }
  void unSelect() { setSelected(false); }
  void setSelected(bool on);
  void Discard();  // shows that it has failed

 protected:
  // `tint` is that of its marks, "blue" or "green".
  ListRow(std::string_view frameName, stage::Node* list, bool selected, const char* tint);

  void addPortrait(const std::string& file, float up);
  void showDone();

  virtual void selectionChanged() = 0;
  virtual bool allAreSelected() const = 0;  // of the list that it is in

  stage::Sprite* selectButton;  // only a picture: the whole row takes the taps
  stage::Listener* touches;
  bool isSelected;

 private:
  void showSelection();
  void touchEnded(stage::Vec2 world);

  std::string tint;
  float listStartY = 0;  // when the finger came down
};

class FriendsCell : public ListRow {
 public:
  FriendsCell(std::string_view frameName, stage::Node* list, bool selected, Livesrequestscell* record);
  ~FriendsCell() override;
  void Accepted() { showDone(); }

 private:
  void selectionChanged() override;
  bool allAreSelected() const override;
  Livesrequestscell* record() const;  // null once it has gone
};

class MailCell : public ListRow {
 public:
  MailCell(std::string_view frameName, stage::Node* list, bool selected, Messagerequestscell* message, int index);
  ~MailCell() override;
  void Accepted();  // also marks the message, and takes no more taps

 private:
  void selectionChanged() override;
  bool allAreSelected() const override;
  Messagerequestscell* message() const;  // null once it has gone
};
