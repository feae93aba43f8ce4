#include "app/application.h"

#include <cstdlib>

#include "app/above.h"
#include "app/kit/kit.h"
#include "app/loading.h"
#include "app/storage.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "economy/purchases.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "platform/achievements.h"
#include "platform/analytics.h"
#include "platform/jni_manager.h"
#include "platform/notifications.h"
#include "platform/sync_interface.h"
#include "platform/telvo.h"
#include "platform/tickets.h"
#include "stage/log.h"
#include "state/clock.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/first_run.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

struct ResolutionProfile {
  Size size;  // pixels
  const char* directory;
};
constexpr ResolutionProfile profile{{720, 960}, "hd-png"};
constexpr Size design{320, 480};  // points; the width always fills the screen

void createManagers() {
  isFirstRun();
  Configurations::getSingleton();
  SharedGameData::getSingleton();
  BoosterManager::getSingleton();
  VideoManager::getSingleton();
  AnalyticsManagerV2::getSingleton();
  GamecenterManager::getSingleton();
  above::createTutorialManager();
  ShopManager::getSingleton();
  SyncInterface::getSingleton();
  TicketManager::getSingleton();
  inAppManager::getSingleton();  // grants what the last process was paid for and did not get to

  SharedGameData::timeOfAppOpening = SharedGameData::getCurrentSystemTime();
  SharedGameData::cpuTicksOnStart = SharedGameData::getCurrentCpuCycles();
  Configurations::getSingleton()->httpRequestUnixTime();
  ParallelManager::getSingleton();
}

void reportStart() {
  log("initTelvo");
  Telvo::reportAppStarted();
  Telvo::sessionStarted();
}

void setUpView() {
  if (!view::isOpen()) view::open(GameApp::title, int(view::pixels().w), int(view::pixels().h), true);
  log("Portrait orientation");
  print("screenSize %d.000000  %d.000000\n", int(view::pixels().w), int(view::pixels().h));
  logf("maxTextureSize %d\n", view::maxTextureSize());
  log("hd");

  view::setContentScale(profile.size.h / design.h);
  files::setSearch({profile.directory});
  fonts::setFallback({font::body, "fonts/fallback.ttf"});
  view::setDesignWidth(design.w);
  MultiResolutionData::initScreenPositioningVariables();
}

}  // namespace

bool GameApp::launch() {
  if (!openStorage()) return false;
  srand48(game_clock::now());
  createManagers();
  DatabaseHelper::getSingleton()->writeDueWins();
  above::bookInterruptedWin();
  reportStart();
  setUpView();
  present(NewSplashSceene::scene());
  return true;
}

void GameApp::background() {
  log("applicationDidEnterBackground");
  ShopManager::getSingleton()->saveLastSessionSeconds();
  SharedGameData::getSingleton()->checkPlayDate();  // who plays past midnight plays on both days
  halt();
  NotificationManagerV2::getSingleton()->scheduleNotifications();
  Telvo::sessionEnded();
  audio::pauseMusic();
  if (audio::looping()) audio::stopEffects();  // the frame that would end it does not come
  writeWhatIsDue();                            // a game in the background may be ended without another word
}

void GameApp::foreground() {
  log("applicationWillEnterForeground");
  resume();
  SharedGameData::getSingleton()->checkPlayDate();
  reportStart();
  audio::resumeMusic();
  above::restoreBoardBackground();
}

// A phone does this while the splash is shown. A later screen, which the player may be in the middle of, keeps its
// places.
void GameApp::turned() {
  MultiResolutionData::initScreenPositioningVariables();
  if (isStartScreen(scene())) present(NewSplashSceene::scene());
}

void iOSBridge::CommonInterface::openURI() { jniManager::getSingleton()->openGooglePlayLinkJNI(); }
void iOSBridge::CommonInterface::openURIRateLink() { openURI(); }
