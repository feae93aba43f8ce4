// A won level's score has passed friends: the player's new rank beside theirs, and the offer to tell them.
#include <algorithm>
#include <span>

#include "platform/sync_interface.h"
#include "popups/catalogue/catalogue.h"
#include "popups/catalogue/notice.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// Shows the player on the left and the passed friends on the right, under a title that names how
// many were beaten. The count in the title comes from friendsPassed, while the pictures come from
// shareFriend, whose first entry is drawn as the player and the rest as friends. With fewer than
// two entries a made-up player stands in and no friends are drawn.
constexpr Photo inWhiteFrame{.heightShare = 0.82f, .offset = {0, 0.5f}};
constexpr Photo underCrown{.heightShare = 0.78f, .offset = {5, 1}};

// The sign of right picks the side: -55 for the player, 50 for the first friend. A name wider than
// 82 is shrunk, so that the two cannot run into each other.
void addNameAndRank(Popup& popup, float right, const leaderboardcell& person) {
  auto* name = popup.frame->add(make<Label>(firstName(person.name), font::names, 12), 10);
  name->position = popup.fromTop(191, right);
  name->colour = colour::cocoa;
  shrinkToWidth(name, 82);
  addSmallTitle(popup.frame, popup.fromTop(178, right), SharedGameData::numberTostring(person.position), 11);
}

void addPlayer(Popup& popup, const leaderboardcell& player) {
  // The rank picks the frame, its height and the fit of the photo together, because the crowned
  // picture needs the photo placed differently from the plain frame.
  const bool best = player.position == 1;
  Node* holder =
      addSprite(popup.frame, best ? "king.png" : "whiteFrame.png", popup.fromTop(best ? 148 : 147, -55), {.z = 10});
  addFriendPhoto(holder, player.picture, best ? underCrown : inWhiteFrame);
  addNameAndRank(popup, -55, player);
}

// Each stands smaller behind the one before; more than six would leave the frame.
void addPassedFriends(Popup& popup, std::span<leaderboardcell* const> passed) {
  // The first friend stands at 50 in full size with z 10; the sixth stands at 100 with scale 0.45
  // and z 5, behind the others.
  for (int k = 0; k < std::min(int(passed.size()), 6); ++k) {
    Node* holder = addSprite(popup.frame, "whiteFrame.png", popup.fromTop(150, 50 + 10 * k),
                             {.z = 10 - k, .scale = 1 - 0.11f * k});
    addFriendPhoto(holder, passed[k]->picture, inWhiteFrame);
  }
  // Only the foremost friend gets a name and rank. front() needs at least one friend, which
  // shareVictory ensures by its check for two entries.
  addNameAndRank(popup, 50, *passed.front());
}

}  // namespace

void shareVictory(Popup& popup) {
  auto* social = SyncInterface::getSingleton();
  // The share button of the win popup sets 0 here instead, so the value must be set anew for each
  // kind of sharing.
  social->sharing_Type = 1;
  const int passed = social->friendsPassed;
  const Phrase title =
      passed >= 2
          ? Phrase(localisedText(text::youJustBeat) + std::to_string(passed) + localisedText(text::friendsSuffix))
          : Phrase(text::beatAFriend);
  addNotice(popup, {.title = {title, 45, 16, {180, 60}},
                    .buttons = {{text::shareVictory, 280, &PopUpManager::buttonShareVicory, "fb_new_blue.png", 1,
                                 Needs{.network = true}, true}}});
  addSprite(popup.frame, "arrows.png", popup.fromTop(138), {.z = 10});
  addBody(popup.frame, popup.fromTop(233), text::shareYourVictory, 11, {220, 50});

  const std::span people(social->shareFriend);
  if (people.size() < 2)
    return addPlayer(
        popup, {.name = "Friend", .score = 0, .picture = "dummy", .position = 2, .pictureIsFile = true, .type = {}});
  addPlayer(popup, *people.front());
  addPassedFriends(popup, people.subspan(1));
}

}  // namespace catalogue
