// What the platform tells of a sync and of the connection goes to the running screen.
#include "app/loading.h"
#include "platform/sync_interface.h"
#include "stage/log.h"

using namespace stage;

namespace {

OLayer* listeningScreen() { return OLayer::current<LoadingScene>() ? nullptr : OLayer::current(); }

}  // namespace

void SyncInterface::startSyncing() {
  if (OLayer* screen = listeningScreen()) screen->syncStarted();
}

void SyncInterface::endSyncing(bool succeeded) {
  if (OLayer* screen = listeningScreen()) screen->syncEnded(succeeded);
}

void SyncInterface::wifiLost() {
  if (OLayer* screen = listeningScreen()) screen->wifiConnectionLost();
}

void SyncInterface::connectionOn() {
  log("Android - Connection ON");
  if (OLayer* screen = listeningScreen()) screen->connectionOn();
}

void SyncInterface::connectionOff() {
  log("ANDROID - Connection OFF");
  if (OLayer* screen = listeningScreen()) screen->connectionOff();
}
