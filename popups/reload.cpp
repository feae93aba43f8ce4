// Bringing an open popup up to date after a purchase, a reward or a change of the connection.
#include "platform/sync_interface.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"

using namespace stage;

void PopUpManager::reload() {
  Node* frame = bottomFrame();
  if (!frame) return;
  popupSize = frame->size;

  if (isLevelPopup(bottomId())) addLeaderBoard({}, parent(), true);
  // Whatever has a boosters panel gets a new one, also the level start over a chest's balloons.
  for (Node* popup : std::vector(popupStack)) {
    Node* itsFrame = popup->child(POPUP_FRAME_TAG);
    if (itsFrame && itsFrame->child("boosterPanel")) addBoostersPanel({itsFrame->size.w / 2, 110}, itsFrame);
  }

  switch (bottomId()) {
    case MORE_SETTINGS:
      if (auto* row = frame->child<Menu>(catalogue::SETTINGS_LOG_OUT))
        row->first()->visible = SyncInterface::getSingleton()->user_fb_current_state != 0;
      break;
    case GET_LIVES:
      addLivesOffers(frame);
      break;
    case DAILY_SPIN:
      if (!frame->child("unclaimed")) addDailySpin(frame);  // a waiting prize or free spin is never thrown away
  }
}

void above::reloadPopUps() { popups().reload(); }
