// The board's life: it is built, enters the stage, answers the back key and leaves.
#include <algorithm>
#include <functional>

#include "app/kit/above.h"
#include "app/kit/kit.h"
#include "app/kit/sheets.h"
#include "app/settings_panel.h"
#include "app/transition.h"
#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/popup_id.h"
#include "platform/analytics.h"
#include "popups/above.h"
#include "popups/popup.h"
#include "stage/log.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Loading and removing share this name, so the sheet that is freed is the one that was loaded.
constexpr const char* hudSheet = "gameHudObjects";

// There is one rules engine: a board that is about to be replaced must not talk to it any more.
void takeOver(GameScene* board) {
  // The old board is suspended through its parent, and that must happen before the pointer moves
  // on, for afterwards the old board can't be reached from here.
  SharedGameData& game = *SharedGameData::getSingleton();
  if (game.runningGameScene && game.runningGameScene->parent()) game.runningGameScene->parent()->suspend();
  game.runningGameScene = board;
  game.mapDataCollecting = false;
  // The backdrop's shade gets its opacity from this number: 255 - 170 = 85.
  game.gameBackgroundShade = 170;
  game.currentScore = 0;
  game.initTileSize();
  BoosterManager::getSingleton()->gameOverCount = 0;
  currentIdCount = 1;
}

// Each handler is wrapped so that it gets the point in the board's own coordinates, which matters
// because the board may be scaled down.
void listenToTouches(GameScene* board) {
  auto passOn = [board](void (GameScene::*handler)(Vec2)) {
    return [=](Touch touch) {
      // Asked at each touch, not once when the listener is set up, so switching touches off takes
      // effect in the middle of a drag too.
      if (!board->touchEnabled) return false;
      (board->*handler)(board->toLocal(touch.at));
      return true;
    };
  };
  // The engine holds on to a drag until it hears of its end, so a popup and a cancelled touch end it too.
  auto moved = [move = passOn(&GameScene::touchMove), end = passOn(&GameScene::touchEnd)](Touch touch) {
    return PopUpManager::getSingleton()->popupStack.empty() ? move(touch) : end(touch);
  };
  board->listen({.began = passOn(&GameScene::touchBegan),
                 .moved = moved,
                 .ended = passOn(&GameScene::touchEnd),
                 .cancelled = passOn(&GameScene::touchEnd),
                 .swallow = true});
}

// Sends one event for each start of a level, and before it a fuller one, with the player's stock,
// when the level is the one the progress stands at and that event has not been sent yet.
void reportStart() {
  SharedGameData& game = *SharedGameData::getSingleton();
  const BoosterManager& stock = *BoosterManager::getSingleton();
  const int level = game.getCurrentLevel();
  auto number = [](int n) { return std::to_string(n); };

  if (level == game.getProgressLevel() && !game.anHasSendUnique) {
    AnalyticsManagerV2::getSingleton()->sendEvent("New_Level",
                                                  {{"Level", number(level)},
                                                   {"Installation_Date", store::get(key::installTimestamp, "")},
                                                   {"Currency_1", number(stock.gems)},
                                                   {"Prebooster_1", number(stock.stripeCount)},
                                                   {"Prebooster_2", number(stock.bombCount)},
                                                   {"Prebooster_3", number(stock.colorbombCount)},
                                                   {"Booster_1", number(stock.minebugCount)},
                                                   {"Booster_2", number(stock.undoCount)},
                                                   {"Booster_3", number(stock.rowCount)},
                                                   {"Booster_4", number(stock.columnCount)},
                                                   {"Booster_5", number(stock.grappleCount)},
                                                   {"Booster_6", number(stock.kindCount)},
                                                   {"Patch", game.getBuildPatchVersion()}});
    // The flag is set in memory for this run and stored at once, so that it outlasts an app that
    // is closed during the level.
    game.anHasSendUnique = true;
    store::set(key::hasSendUnique, true);
    store::flush();
  }
  AnalyticsManagerV2::getSingleton()->sendEvent(
      "Play_Level",
      {{"Level", number(level)}, {"Patch", game.getBuildPatchVersion()}, {"Single_Patch", game.isSinglePatch(level)}});
}

}  // namespace

// Null before the first board and after the running one is destroyed, so callers have to check it.
GameScene* runningBoard() { return SharedGameData::getSingleton()->runningGameScene; }

Scene* above::newBoardScene() { return GameScene::scene(); }
Node* above::boardLayer() { return runningBoard(); }
// A null layer gives false, because the cast of a null pointer is null.
bool above::isBoardLayer(Node* layer) { return dynamic_cast<GameScene*>(layer); }

// A level that is over has its popup, whose buttons lead to the map.
void above::showNewLevels() {
  // On the map the levels are rebuilt in any case. On a board this happens only for a main level
  // beyond the progress: with progress 12, level 13 rebuilds the map, while a replay of level 12
  // or 8 does not.
  auto& game = *SharedGameData::getSingleton();
  const int level = game.getCurrentLevel();
  const bool playsMainLevel = runningBoard() && !getIsParallel() && !game.isBalloonLevel(level) &&
                              !hasFriendsStrip(PopUpManager::getSingleton()->bottomId());
  if (mapLayer() || (playsMainLevel && level > game.getProgressLevel())) rebuildMap();
}

// Builds the board and the screen around it. The shade is at z 1, the board at 2 and the HUD at 3;
// the HUD hangs on the screen and not on the board, so the board's scale does not touch it.
Scene* GameScene::scene() {
  SharedGameData& game = *SharedGameData::getSingleton();
  auto* board = make<GameScene>();
  // If the board can't be set up the caller still gets a scene, though an empty one.
  if (!board->init()) return make<Scene>();
  Scene* screen = board->intoNewScene();
  board->setZ(2);
  screen->add(board->hudLayer.get(), 3, HUD_TAG);
  board->checkSynchProgress();

  // What shows through the cells: the same picture as around them, darkened.
  Sprite* shade = addSprite(screen, chooseBackGroundSprite(), MultiResolutionData::CenterCenter(),
                            {.z = 1, .opacity = 255 - game.gameBackgroundShade});
  shade->blend = Blend::replace;
  // Only the height is fitted to the window; the width keeps its scale.
  shade->scale.y = MultiResolutionData::getWinSize().h / shade->size.h;

  PopUpManager::getSingleton()->forgetPopUps();
  game.currentSceneName = "GameScene";
  board->blockMultitouch();
  return screen;
}

// The order matters. The board registers itself as the running one before the level is built, so
// code called from there finds it through runningBoard(). The node for timed actions and the HUD
// layer exist before the steps that may need them, and touches are switched off near the end, to
// stay off until the turn is handed to the player.
bool GameScene::init() {
  SharedGameData& game = *SharedGameData::getSingleton();
  opacity = 0;
  initAssets();
  // The number of an event or side level is above all others.
  BoosterManager::getSingleton()->setPowerUpsLockFlags(std::min(game.getCurrentLevel(), game.getProgressLevel()));
  LivesCounter::getSingleton()->deductLive();
  takeOver(this);

  // The first value tells the kind of boss, the last is the counter. The last is read without
  // asking hasBoss, so bossValues must not be empty even in a level without a boss.
  bossActive = game.levelMeta->hasBoss && game.levelMeta->bossValues.front() != WEB_FOUNTAIN;
  bossCounter = game.levelMeta->bossValues.back();
  MultiResolutionData::initScreenPositioningVariables();
  const Size window = MultiResolutionData::getWinSize();
  // Squat windows get a smaller board: 768 by 1024 has a ratio of 1.33 and is scaled to 0.85, 1080
  // by 1920 has 1.78 and keeps its size.
  if (window.h / window.w < 1.5f) scale = 0.85f;
  // Sounds, hints and messages to the engine are timed on this node, and stopping one of its
  // tagged actions leaves the others running.
  actionNode = add(make<Node>());
  hudLayer = make<Layer>();

  initK3Level();
  initInterface();
  initPowerUps();
  startLevel();

  listenToTouches(this);
  initObjectiveStart();
  disabletouch();
  // Fifty times a second.
  every(0.02f, std::bind_front(&GameScene::update, this), "playback");
  reportStart();
  onKey(std::bind_front(&GameScene::onKeyReleased, this));
  return true;
}

void GameScene::onEnter() {
  AudioManager& sound = *AudioManager::getSingleton();
  sound.playMusic("super", true);
  sound.stopMusic();
  sound.mapMusicOn = false;
}

void GameScene::onExit() {
  signalQueue.clear();
  AudioManager::getSingleton()->stopAllSoundEffects();      // a charging colour bomb hums until it is stopped
  AudioManager::getSingleton()->effectsRestricted = false;  // the win show may not have come to its end
}

GameScene::~GameScene() {
  print("\nDestructor");
  // A new board takes over before the old one is destroyed, and the old one must then not wipe out
  // the pointer to its successor.
  if (runningBoard() == this) SharedGameData::getSingleton()->runningGameScene = nullptr;
}

// An open popup takes the back key for itself, and only its close callback runs. Without one, the
// question whether to leave comes up only while the gear menu exists and is enabled; at other
// times the key does nothing.
void GameScene::onKeyReleased(Key key) {
  if (key != Key::back) return;
  PopUpManager& popups = *PopUpManager::getSingleton();
  if (!popups.popupStack.empty()) return popups.executeCloseCallbackOfLastPopUp();
  const auto* settings = hudLayer->child<Settings>(SETTINGS_TAG);
  if (settings && settings->gearMenu && settings->gearMenu->enabled) popups.ShowPopUp(EXIT);
}

void GameScene::initAssets() { needSheet(hudSheet); }

void GameScene::removeAssets() {
  SharedGameData::getSingleton()->removeTexture(hudSheet, true, SharedGameData::assetFormat);
  clearPastourmas();
}
