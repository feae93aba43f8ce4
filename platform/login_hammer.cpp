/*
 * Grants one hammer for the first login, provided that the player has learnt to use it by then.
 */
#include "platform/login_hammer.h"

#include <mutex>

#include "economy/inventory.h"
#include "platform/sync_interface.h"
#include "stage/store.h"
#include "state/keys.h"

using namespace stage;

bool loginEarnsHammer() { return !store::get(key::isSignedInOnce, false) && BoosterManager::isLearnt(ITEM_MINEBUG); }

void noteLogin() {
  static std::mutex guard;
  // Without the lock two logins at once could both find the promise open and each add a hammer.
  std::lock_guard lock(guard);
  if (!loginEarnsHammer()) return store::set(key::isSignedInOnce, true);
  store::Together promiseAndHammer;
  store::set(key::isSignedInOnce, true);
  BoosterManager::getSingleton()->addRemoveItem(ITEM_MINEBUG, 1, "login");
  SyncInterface::getSingleton()->giveGemsConnect = true;  // the news of the login shows it
}
