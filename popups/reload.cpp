// Bringing the open popups up to date after a purchase, a reward or a change of the connection.
#include "platform/sync_interface.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"

using namespace stage;

namespace {

void reloadFrame(int id, Node* frame) {
  if (frame->child("boosterPanel")) popups().addBoostersPanel({frame->size.w / 2, 110}, frame);
  switch (id) {
    case MORE_SETTINGS:
      if (auto* row = frame->child<Menu>(catalogue::SETTINGS_LOG_OUT))
        row->first()->visible = SyncInterface::getSingleton()->user_fb_current_state != 0;
      break;
    case GET_LIVES:
      popups().addLivesOffers(frame);
      break;
    case DAILY_SPIN:  // a waiting prize or free spin is never thrown away
      if (!frame->child("unclaimed")) popups().addDailySpin(frame);
  }
}

}  // namespace

void PopUpManager::reload() {
  if (!bottomFrame()) return;
  popupSize = bottomFrame()->size;
  if (hasFriendsStrip(bottomId())) addLeaderBoard({}, parent(), true);
  for (Node* popup : std::vector(popupStack))
    if (Node* frame = popup->child(POPUP_FRAME_TAG)) reloadFrame(popup->tag, frame);
}

void above::reloadPopUps() { popups().reload(); }
