// The pictures of the player and of friends on the levels that they have reached. The platform downloads them; until
// then a placeholder stands in the frame.
#include <algorithm>

#include "map/looks.h"
#include "map/map_layer.h"
#include "platform/sync_interface.h"
#include "platform/tickets.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

void putInto(Node* frame, Sprite* picture) {
  // At z -1 the picture lies behind its frame, which is drawn over it.
  frame->add(picture, -1)->position = frame->centre();
  fitWidth(picture, 0.75f * frame->size.w);
}

Sprite* addFrame(MapLevel* button, Sprite* picture, float belowTop, int z) {
  auto* frame = addSprite(button, "level_frame2.png", {button->centre().x, button->size.h - belowTop},
                          {.z = z, .anchor = {0.5f, 0}});
  putInto(frame, picture);
  return frame;
}

// The cheapest question comes first: without a login neither the disk nor Java is asked.
Picture downloaded(const std::string& file) {
  auto& social = *SyncInterface::getSingleton();
  if (social.user_fb_current_state == 0) return {};
  Picture picture = social.friendPicture(file);
  return picture && social.isFacebookSessionActive() ? picture : Picture{};
}

Sprite* portrait(MapLayer& map, const std::string& file, const char* placeholderFrame) {
  if (Picture picture = downloaded(file)) return make<Sprite>(picture);
  auto* placeholder = make<Sprite>(placeholderFrame);
  // The file name is captured by copy because the caller's string may be gone by the next tick.
  // The loop lives on the placeholder and ends when updateFacebookPicture() removes it.
  placeholder->run(forever(delay(1), [&map, placeholder, file] { map.updateFacebookPicture(placeholder, file); }));
  return placeholder;
}

// Clouds cover the first level behind a closed gate, and the road ends where all levels are won.
int placeOnRoad(int progress) {
  auto& portals = *TicketManager::getSingleton();
  // With episodes of 30 and the next gate at 31, progress 31 gives 31 % 30 = 1 and 31 >= 31, so
  // the picture stands on level 30. Once the next gate is 61, the same progress stays on 31.
  const bool atGate = progress % TicketManager::episodeLevels == 1 && progress >= portals.getNextPortalLevel();
  return std::min(atGate ? progress - 1 : progress, SharedGameData::mainLevels);
}

}  // namespace

void MapLayer::initFacebookFriends() {
  logStep("INIT FB FRIENDS");
  if (eventWorld) return;
  DatabaseHelper::getSingleton()->DisplayMapFriends();
  if (!store::get(key::isSignedInOnce, false)) return;
  for (const mapfriendscell* who : SyncInterface::getSingleton()->mapFriendCells) {
    MapLevel* button = levelButton(placeOnRoad(who->level));
    // The first friend in the list keeps the button's frame. These frames must be there before the
    // player's is added, since addUserProfilePicture() hides or shows them.
    if (button && !button->friendFrame) button->setFacebookFriend(portrait(*this, who->picture, "f_default.png"));
  }
}

void MapLayer::initFacebookProfileToLevel() {
  logStep("INIT FB PROFILE");
  const int level = eventWorld ? progressLevel : placeOnRoad(progressLevel);
  MapLevel* button = levelButton(level);
  if (!button) return;
  std::string file = SyncInterface::getSingleton()->defaultuserid.get() + ".png";
  // At a closed gate level is progressLevel - 1, and a journey would start at the very button
  // where it ends, so there is none.
  bool travels = arrival.newLevelUnlocked && level == progressLevel;
  button->addUserProfilePicture(portrait(*this, file, "me.png"), travels ? levelButton(progressLevel - 1) : nullptr);
}

void MapLayer::updateFacebookPicture(Sprite* placeholder, const std::string& file) {
  Picture picture = downloaded(file);
  if (!picture || !SyncInterface::getSingleton()->isNetworkAvailable()) return;
  putInto(placeholder->parent(), make<Sprite>(picture));
  // Goes last, because the frame is reached through the placeholder and the file name belongs to
  // the action that it runs.
  placeholder->remove();
}

void MapLevel::setFacebookFriend(Sprite* picture) { friendFrame = addFrame(this, picture, 8, 10); }

void MapLevel::addUserProfilePicture(Sprite* picture, MapLevel* previous) {
  profileFrame = addFrame(this, picture, 10, 20);
  if (previous) {
    if (previous->friendFrame) {
      previous->friendFrame->scale = 0;
      previous->friendFrame->run(scaleTo(1, 1));
    }
    // The frame is a child of the button, so the way is converted to the button's scale: 40 points
    // at a baseScale of 0.8 become 50. The frame starts that far back, and moveBy() brings it to
    // its proper place.
    Vec2 way = (position - previous->position) * (1 / baseScale);
    profileFrame->position = profileFrame->position - way;
    profileFrame->run(seq(moveBy(way, 1.5f).easeInOut(2), [this] { animateUnlock(); }));
    if (friendFrame) friendFrame->run(scaleTo(0, 1));
  } else if (friendFrame) {
    // Without a journey the friend is hidden at once; with one he shrinks away over a second while
    // the player approaches.
    friendFrame->scale = 0;
  }
  profileFrame->run(idling());
  profileFrame->run(bobbing({0, 5}, 1));
}
