// The map's layer: the order in which it is built, its sheets, and the lock that keeps the player's hands off it.
#include "map/map_layer.h"

#include <utility>

#include "app/above.h"
#include "app/kit/above.h"
#include "app/kit/sheets.h"
#include "app/settings_panel.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "map/daily_button.h"
#include "platform/above.h"
#include "platform/achievements.h"
#include "platform/jni_manager.h"
#include "platform/sync_interface.h"
#include "platform/telvo.h"
#include "platform/tickets.h"
#include "popups/above.h"
#include "popups/popup_manager.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int touchLockZ = 60;
constexpr int lockFades = 1;  // the action that removes the lock layer

void switchButtons(const MapLayer& map, bool on) {
  // Level and chest buttons listen by themselves, so each listener is switched. levelsLayer must
  // exist, which binds both locking and unlocking to a built map.
  for (Node* child : map.levelsLayer->children()) {
    if (auto* button = dynamic_cast<MapLevel*>(child)) button->touchListener->on = on;
    if (auto* chest = dynamic_cast<MapChest*>(child)) chest->touchListener->on = on;
  }
  for (Item* item : {map.gemsButton, map.inboxButton, map.livesButton, map.achievementsButton, map.connectButton,
                     map.salesButton, map.eventButton, map.backButton, map.eventInfoButton}) {
    if (!item) continue;
    item->setEnabled(on);
    item->opacity = on ? 255 : 100;
  }
}

}  // namespace

Scene* MapLayer::scene() {
  logStep("SCENE INIT");
  MapLayer* map = create();
  Scene* scene = map->intoNewScene();
  map->checkSynchProgress();
  PopUpManager::getSingleton()->forgetPopUps();
  SharedGameData::getSingleton()->currentSceneName = "MapScene";
  map->blockMultitouch();
  return scene;
}

MapLayer* MapLayer::create() {
  logStep("CONSTRUCTOR");
  auto* map = make<MapLayer>();
  return map->init() ? map : nullptr;
}

MapLayer* MapLayer::onScreen() { return current<MapLayer>(); }

MapLayer::~MapLayer() {
  logStep("DECONSRUCTOR");
  SocialData::clear(SyncInterface::getSingleton()->requestFriendCells);
  // If the layer dies before the delayed call in onEnter has run, the input would stay off and the
  // next screen would be deaf.
  if (holdsInput) enableTheTouch();
}

bool MapLayer::init() {
  logStep("INIT");
  // This comes first, since the progress, the sheets and the settings panel all go by it.
  eventWorld = ParallelManager::getSingleton()->getIsParallel();
  ShopManager::getSingleton()->checkForCheating();
  SharedGameData::getSingleton()->checkPlayDate();
  checkTelvoAttribution();
  initUserProgress();
  logStep("DAILY_GIFT");
  Daily::create(this);  // which the cloud's progress may just have unlocked
  initPopupLogic();

  initAssets();
  initBg();
  initLayers();
  initMap();
  initElements();
  initLevels();
  initPortals();
  initComingSoonArea();
  initFacebookFriends();
  initFacebookProfileToLevel();
  initHUD();
  Settings::create(this, eventWorld ? Settings::inEventWorld : Settings::onMap);
  if (!eventWorld) initBalloonLevels();
  OnOrientationChange();
  showCounters();  // for the first frame

  // Locking reaches for the gear, the daily button, the level buttons and the HUD items, so all of
  // them must be built by now. onEnter unlocks again.
  lockTouch();
  scrollToCurrentLevel();
  checkForPopup();
  onKey([this](Key key) { onKeyReleased(key); });
  input::enable(false);
  // The input is switched off for the whole game, not just for this layer, so the debt is noted
  // here until enableTheTouch pays it.
  holdsInput = true;
  if (eventWorld) checkForParallelTutorials();
  return true;
}

void MapLayer::checkTelvoAttribution() {
  std::string attribution = store::get(key::InstallConversion, "");
  if (attribution.empty()) return;
  if (!attributionSent) stage::log("Attribution Send");
  attributionSent = true;
  Telvo::saveAttribution(attribution);
}

void MapLayer::initUserProgress() {
  logStep("INIT USER PROGRESS");
  auto& game = *SharedGameData::getSingleton();
  above::bookInterruptedWin();
  DatabaseHelper::getSingleton()->overwriteLocalDataWithParseData(false);
  // exchange clears the flag as it reads it, so replaced levels are handled once. The flags from
  // the level that was left no longer fit, and the player is set at his progress level.
  if (std::exchange(game.levelExitFlags.levelsReplaced, false)) {
    game.resetMapFlags();
    game.setcurrentLevel(game.getProgressLevel());
  }
  game.updateStarsVector();
  GamecenterManager::getSingleton()->updateLevelAchievment(game.getProgressLevel());
  hudTickCounter = 13;  // the first refresh asks for messages
  mapHeight = 0;
  if (eventWorld) {
    auto& events = *ParallelManager::getSingleton();
    events.setParallelCurrentLevel(events.getParallelCurrentLevel());
    progressLevel = events.getParallelProgressLevel();
    currentLevel = events.getParallelCurrentLevel();
  } else {
    // The catalogue goes on beyond the road, but no button leads there.
    int level = game.getCurrentLevel();
    // Level mainLevels + 1 thus becomes mainLevels, while a balloon level keeps its number.
    if (level > SharedGameData::mainLevels && !game.isBalloonLevel(level)) {
      level = SharedGameData::mainLevels;
      game.levelExitFlags.reopenLevelStart = false;  // or the level just won would be offered as the next
    }
    setCurrentLevel(level);
    progressLevel = game.getProgressLevel();
  }
  // An event world does not wait at the main road's portals, so ticket mode is ignored there.
  ticketMode = !eventWorld && TicketManager::getSingleton()->isTicketMode();
}

void MapLayer::setCurrentLevel(int mainLevel) {
  auto& game = *SharedGameData::getSingleton();
  game.setcurrentLevel(mainLevel);
  // Read back rather than copied from the argument, so that the field shows what the game state
  // really holds.
  currentLevel = game.getCurrentLevel();
}

int MapLayer::getNumberOfLevels() const {
  auto& events = *ParallelManager::getSingleton();
  return eventWorld ? events.getNumLvPerEvent(events.getParallelEventNum()) : SharedGameData::mainLevels;
}

int MapLayer::catalogueNumber(int level) const {
  // Event levels count within their event, and eventLevel turns such a number into the
  // catalogue's. Main levels already carry it.
  return eventWorld ? eventLevel(ParallelManager::getSingleton()->getParallelEventNum(), level) : level;
}

void MapLayer::initAssets() {
  logStep("INIT ASSETS");
  // These four sheets serve both kinds of world; the return below spares the main map the sheets
  // that only events need.
  for (const char* sheet : {"map", "map2", "map6", "map7"}) needSheet(sheet);
  if (!eventWorld) return;
  for (const char* sheet : {"map3", "map5"}) needSheet(sheet);
  if (ParallelManager::getSingleton()->getParallelEventNum() == EVENT_FIREWORK) needSheet("map4");
}

void MapLayer::removeAssets() {
  logStep("REMOVE ASSETS");
  for (const char* sheet : {"map", "map2", "map3", "map4", "map5", "map6"}) {
    SharedGameData::getSingleton()->removeTexture(sheet, true, ".png");
  }
}

// ---- on the stage ---------------------------------------------------------------------------------------------------

void MapLayer::onEnter() {
  logStep("ON_ENTER");
  // Two locks end here independently: the global input after 0.2 seconds, and the map's own lock
  // through unlockTouch, unless the arrival holds it.
  run(after(0.2f, [this] { enableTheTouch(); }));
  initWorldMusic();
  // When it stays locked, whatever greets the player has to end in unlockTouch, for instance
  // through above::unlockMapTouch.
  if (!arrival.keepsMapLocked()) unlockTouch();
}

void MapLayer::onExit() { logStep("ON_EXIT"); }

void MapLayer::enableTheTouch() {
  holdsInput = false;
  input::enable(true);
}

void MapLayer::initWorldMusic() {
  logStep("INIT MUSIC");
  auto& audio = *AudioManager::getSingleton();
  audio.stopAllSoundEffects();
  // The flag outlives the map, so coming back while the music still plays does not start it over.
  if (!audio.mapMusicOn) audio.playMusic("menuloop", true);
  audio.mapMusicOn = true;
}

void MapLayer::onKeyReleased(Key key) {
  if (key != Key::back) return;
  auto* gear = child<Settings>(SETTINGS_TAG);
  // A popup takes the key before the gear does. Without one, the key acts as the home button only
  // while the gear menu is enabled, and otherwise does nothing.
  if (underPopUp()) {
    PopUpManager::getSingleton()->executeCloseCallbackOfLastPopUp();
  } else if (gear && gear->gearMenu->enabled) {
    jniManager::getSingleton()->simulateHomeButtonJNI();
  }
}

MapLevel* MapLayer::levelButton(int level) const { return levelsLayer->child<MapLevel>(level); }

Daily* MapLayer::daily() const { return child<Daily>(Daily::nodeName); }

void MapLayer::showPopUp(int id) { PopUpManager::getSingleton()->ShowPopUp(id, parent()); }

bool MapLayer::underPopUp() const { return !PopUpManager::getSingleton()->popupStack.empty(); }

bool MapLayer::isAtRest() const {
  const bool isGiftOpen = daily() && daily()->isOpen();
  // The lock layer counts until it is really gone, so the map is not at rest for the 0.2 seconds
  // after unlockTouch.
  return !underPopUp() && !isGiftOpen && !child(MAP_TOUCH_LOCK_TAG) && !child(CHEST_TUTORIAL_SHADE_TAG);
}

// ---- the lock -------------------------------------------------------------------------------------------------------

// The gear and the daily button lie above the lock layer and are locked one by one.
void MapLayer::lockTouch() {
  logStep("INIT LOCK TOUCH");
  lockGear(true);
  if (daily()) daily()->lockDaily();
  if (Node* lock = child(MAP_TOUCH_LOCK_TAG)) {
    stage::log("Already locked");
    // A lock that is about to go is kept. Unlocked at 0 seconds and locked again at 0.1, it would
    // otherwise still vanish at 0.2 and leave the map open.
    lock->stop(lockFades);
  } else {
    add(make<Layer>(), touchLockZ, MAP_TOUCH_LOCK_TAG)->block();
  }
  switchButtons(*this, false);
}

void MapLayer::unlockTouch() {
  logStep("INIT UNLOCK TOUCH");
  // The gear alone stays locked while an event tutorial is due.
  if (!eventTutorialDue()) lockGear(false);
  if (daily()) daily()->unlockDaily();
  if (Node* lock = child(MAP_TOUCH_LOCK_TAG)) lock->run(after(0.2f, removeSelf()), lockFades);
  switchButtons(*this, true);
}

void MapLayer::lockGear(bool locked) {
  auto* gear = child<Settings>(SETTINGS_TAG);
  if (!gear) return;
  if (locked) {
    gear->lockSettings();
  } else {
    gear->unlockSettings();
  }
}

// ---- what the rooms below ask ---------------------------------------------------------------------------------------

Scene* above::newMapScene() { return MapLayer::scene(); }
Node* above::mapLayer() { return MapLayer::onScreen(); }
bool above::isMapLayer(Node* layer) { return dynamic_cast<MapLayer*>(layer); }
bool above::isMapInTicketMode() { return MapLayer::onScreen() && MapLayer::onScreen()->ticketMode; }

bool above::takeReopenLevelStart() {
  MapLayer* map = MapLayer::onScreen();
  // The request is used up by asking: the first caller gets true, the next false. Without a map on
  // the screen the answer is false.
  return map && std::exchange(map->arrival.reopenLevelStart, false);
}

void above::unlockMapTouch() {
  if (MapLayer* map = MapLayer::onScreen()) map->unlockTouch();
}

// Empty when there is no map or the world has no button for the level. If the button is marked but
// no MapChest is found, the second value is false.
std::optional<LevelChest> above::chestOfLevel(int level) {
  MapLayer* map = MapLayer::onScreen();
  MapLevel* button = map ? map->levelButton(level) : nullptr;
  if (!button) return {};
  const MapChest* chest = map->chestAt(level);
  return LevelChest{button->hasChest, chest && chest->unlockState == 1, button->chestType};
}

void above::updateInboxReadFileActionCallback() {
  if (MapLayer* map = MapLayer::onScreen()) map->updateInboxReadFileActionCallback();
}
