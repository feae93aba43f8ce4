// The strip under the level popups: how the friends did on the level, or a button that leads to them. It stands on the
// popup parent, so that it stays in place while popups slide over each other.
#include <algorithm>

#include "app/transition.h"
#include "economy/item_type.h"
#include "platform/achievements.h"
#include "platform/login_hammer.h"
#include "platform/sync_interface.h"
#include "popups/panels/pieces.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

constexpr Size band{360, 116.5f};
constexpr float rowY = 46, rowWidth = 80;
constexpr int bandTag = 304, rowsTag = 10129;
constexpr Rgb raspberry{179, 68, 94};

// A place above the part of the screen that belongs to the phone.
Vec2 inStrip(Node* strip, float across, float up) {
  return {across * strip->size.w, up * band.h + view::safeArea().at.y};
}

// Only its upper rim is on the screen. It hangs on an unseen box, by whose height the strip sinks.
void addBand(Node* strip) {
  auto* anchor = addSprite(strip, "box1.png", inStrip(strip, 0.5f, 0.5f) - Vec2{0, 50}, {.tag = bandTag, .opacity = 0});
  addNineSlice(anchor, "box1.png", band * 2, anchor->centre() + Vec2{0, band.h / 2}, {.anchor = {0.5f, 1}});
}

Item* addSocialButton(Node* parent, const char* picture, Vec2 at, Needs needs, Press press, int z) {
  auto* button = PermissionMenuItemSprite::create(picture, std::move(press), needs);
  button->position = at;
  addInMenu(parent, button, z);
  return button;
}

void addCaption(Item* button, Vec2 share, TextId words, float size, float widthShare) {
  HelperAdd::addTextTitles(button, button->size.at(share.x, share.y), localisedText(words),
                           {.size = size,
                            .outline = 1,
                            .outlineColour = colour::blue,
                            .z = 1,
                            .shrinkTo = {widthShare * button->size.w, 0}});
}

void addFreeHammer(Node* strip) {
  auto* hammer = addItemIcon(strip, ITEM_MINEBUG, inStrip(strip, 0.83f, 0.3f), 0);
  hammer->scale = 0.35f;
  HelperAdd::addTextTitles(
      hammer, hammer->size.at(0.7f, 0.3f), localisedText(text::plusOneFree),
      {.size = 34, .outline = 3, .outlineColour = colour::berry, .z = 2, .align = Align::right, .shrinkTo = {100, 0}});
}

void addConnectButton(Node* strip) {
  Item* button = addSocialButton(strip, "connect_button.png", inStrip(strip, 0.5f, 0.25f), {.network = true},
                                 runs(&PopUpManager::buttonConnectLeaderBoard), 10);
  addCaption(button, {0.55f, 0.5f}, text::playWithFriends, 14, 0.7f);
  addSprite(button, "fbicon.png", button->size.at(0.12f, 0.5f), {.z = 10});
  if (loginEarnsHammer()) addFreeHammer(strip);
}

void addPermissionButton(Node* strip) {
  Item* button =
      addSocialButton(strip, "connect_button.png", inStrip(strip, 0.5f, 0.25f),
                      {.network = true, .socialSession = true}, runs(&PopUpManager::buttonNoFriendsPermission), 10);
  button->scale = 0.9f;
  addCaption(button, {0.56f, 0.5f}, text::giveAccess, 14, 0.64f);
  addSprite(button, "fbicon.png", button->size.at(0.16f, 0.5f), {.z = 10});
}

Label* addRowText(Node* rows, Vec2 at, std::string words, float size) {
  auto* label = rows->add(make<Label>(std::move(words), font::names, size), 1);
  label->position = at;
  shrinkToWidth(label, 72);
  return label;
}

void addRow(Node* rows, const leaderboardcell& row, float x) {
  auto* holder = addSprite(rows, "white_frame.png", {x, rowY + 11}, {.z = 2, .name = row.picture, .scale = 0.9f});
  if (row.pictureIsFile) {
    addFriendPhoto(holder, row.picture, {.spinner = true});
  } else {
    addPhoto(holder, make<Sprite>(row.picture));
  }
  if (row.type == request_kind::self) holder->run(wobbling(0.9f, 0.05f, 1, 0.5f));

  addRowText(rows, {x, rowY - 22}, std::to_string(row.position) + ". " + firstName(row.name), 10)->colour = raspberry;
  addRowText(rows, {x, rowY - 35}, row.score == 0 ? "-" : std::to_string(row.score), 11)
      ->setOutline(opaque(raspberry), 1);
}

void addRows(Node* strip) {
  const auto& cells = SyncInterface::getSingleton()->leaderboardCells;
  const Size window{std::min(band.w, strip->size.w), 0.7f * band.h};
  auto* rows = strip->add(make<ScrollView>(window, Size{(cells.size() + 1.5f) * rowWidth, window.h}, true), 2, rowsTag);
  rows->position.y = view::safeArea().at.y;
  Item* invite = addSocialButton(rows, "inviterobix.png", {45, rowY - 3}, {.network = true},
                                 runs(&PopUpManager::buttonInvite), 100);
  addCaption(invite, {0.5f, 0.26f}, text::inviteFriends, 10, 0.9f);
  for (size_t i = 0; i < cells.size(); ++i) addRow(rows, *cells[i], rowWidth * i + 120);
}

// How many popups lie over the last one that the strip belongs under; at least one when that is on its way out.
int coveringPopups() {
  constexpr int wideSizeClass = 3;
  int count = 0;
  for (size_t i = popups().popupStack.size(); i-- > 0;) {
    auto* popup = static_cast<Popup*>(popups().popupStack[i]);
    if (popup->leaving) continue;
    if (popup->tag % 4 == wideSizeClass) return count;
    ++count;
  }
  return std::max(count, 1);
}

}  // namespace

void PopUpManager::addLeaderBoard(Vec2, Node* parent, bool refresh) {
  if (refresh && !leaderboardStrip) return;
  const int state =
      DatabaseHelper::getSingleton()->LeaderboardNewVersion(SharedGameData::getSingleton()->getCurrentLevel());
  if (refresh) {
    leaderboardStrip->removeAll();
  } else {
    removeLeaderBoard();
    leaderboardStrip = parent->add(make<Layer>(), POPUP_STRIP_Z, POPUP_STRIP_TAG);
  }

  addBand(leaderboardStrip);
  if (!SyncInterface::getSingleton()->isFacebookSessionActive()) return addConnectButton(leaderboardStrip);
  if (state == LEADERBOARD_NO_PERMISSION) return addPermissionButton(leaderboardStrip);
  addRows(leaderboardStrip);
  if (refresh) return;
  leaderboardStrip->position.y = -band.h;
  placeStrip();
}

// The tag of the move is the depth that it leads to, so that asking for the same place again does not restart it.
void PopUpManager::placeStrip() {
  Node* anchor = leaderboardStrip ? leaderboardStrip->child(bandTag) : nullptr;
  const int depth = coveringPopups();
  if (!anchor || leaderboardStrip->running(depth)) return;
  leaderboardStrip->stop();
  const float outOfSight = 1.4f * anchor->size.h + view::safeArea().at.y;
  leaderboardStrip->run(moveTo({0, -outOfSight * depth}, 0.2f), depth);
}

void PopUpManager::removeLeaderBoard(Node*) {
  if (leaderboardStrip) leaderboardStrip->remove();
  leaderboardStrip = nullptr;
}

// The map that is built after the login opens the level start again.
void PopUpManager::buttonConnectLeaderBoard(Node* sender) {
  auto& flags = SharedGameData::getSingleton()->levelExitFlags;
  flags.newLevelUnlocked = false;
  flags.reopenLevelStart = true;
  buttonConnect(sender);
}

void PopUpManager::buttonInvite(Node* sender) {
  ignoreSecondTap(sender);
  SyncInterface::getSingleton()->InviteFriends();
}

// The sender's tag is the number of friends that its reward asks to be passed.
void PopUpManager::leaderBoardGems(Node* sender, int, int count, int state) {
  constexpr int tooltipTag = 246;
  Node* home = sender->parent() ? sender->parent()->parent() : nullptr;
  if (!home) return;
  std::string words = "Harvest your reward on the map!";
  if (count < sender->tag) words = "Pass " + std::to_string(sender->tag - count) + " more friends to get this reward!";
  if (state != 0) words = "You have already harvested this reward!";
  addRemark(home, sender->position + Vec2{0, 30}, words, {.picture = "rounded_box.png"})->tag = tooltipTag;
}

void PopUpManager::restartLeaderBoardLevel(Node*) { present(TransitionTipInMapGame::scene()); }

void PopUpManager::goToMapLeaderBoard(Node*) {
  SharedGameData::getSingleton()->levelExitFlags.reopenLevelStart = false;
  present(TransitionTipOutGameMap::scene());
}

void PopUpManager::callLeaderBoardGameCenter(Node*) { GamecenterManager::getSingleton()->showLeaderboards(); }
