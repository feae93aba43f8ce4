// The world map: the road of the main levels, or the world of the running event. It is built anew at every arrival and
// keeps nothing between visits.
#pragma once

#include <string>
#include <vector>

#include "app/kit/kit.h"
#include "economy/popup_id.h"
#include "map/chest.h"
#include "map/decoration.h"
#include "map/level_button.h"
#include "map/scroll_view.h"
#include "stage/field.h"
#include "stage/frame.h"
#include "stage/label.h"
#include "stage/log.h"
#include "stage/menu.h"

class Daily;

constexpr int MAP_SCROLL_TAG = 2567;  // in the map layer
constexpr int MAP_LEVELS_TAG = 9567;  // in the scroll view's container
constexpr int MAP_TOUCH_LOCK_TAG = 500;
constexpr int CHEST_TUTORIAL_SHADE_TAG = 123098456;
constexpr int CHEST_TUTORIAL_LAYER_TAG = 123098457;

// Why the player has come and what awaits him. It is read before the map is built, and the chests add what they know.
// One thing in it greets him.
struct MapArrival {
  // From the level that he has left
  bool newLevelUnlocked = false;  // his picture travels to it
  bool reopenLevelStart = false;
  bool reopenBalloonChest = false;

  // From the events
  bool eventPreviewStarted = false;
  bool eventFinished = false;
  bool eventFloorComplete = false;
  bool eventObjectivesMissing = false;  // the floor's first three levels are played and have not given enough gifts

  // What offers itself when none of the above greets him
  bool showConnectOffer = false, showDailyPanel = false, showAchievementsNotice = false;

  // From the chests, which are built after the road
  bool chestRewardPending = false;   // it is in the inventory, and its popup is due
  bool chestArrivalRunning = false;  // a chest flies in, or a tip about chests comes

  // What greets him then goes by the current level, which a tap would change.
  bool keepsMapLocked() const {
    return reopenLevelStart || reopenBalloonChest || chestRewardPending || chestArrivalRunning;
  }
};

class MapLayer : public OLayer {
 public:
  // The layer and its touch lock (map_layer.cpp)
  static stage::Scene* scene();
  static MapLayer* create();
  static MapLayer* onScreen();  // the map of the running scene; null on any other screen
  ~MapLayer() override;
  bool init();
  void onEnter() override;
  void onExit() override;
  void onKeyReleased(stage::Key key);
  void initAssets() override;
  void removeAssets() override;
  void connectionOn() override {}
  void connectionOff() override {}
  void initWorldMusic();
  void enableTheTouch();
  void lockTouch();
  void unlockTouch();  // ends any number of locks
  void checkTelvoAttribution();
  void initUserProgress();
  void setCurrentLevel(int mainLevel);  // here and in the game state
  int getNumberOfLevels() const;
  int catalogueNumber(int level) const;  // of a level of the world shown
  bool inEventWorld() const { return eventWorld; }
  MapLevel* levelButton(int level) const;  // null when the world has none
  Daily* daily() const;
  void lockGear(bool locked);
  void showPopUp(int id);   // on the map's scene
  bool underPopUp() const;  // things that overlap all hear a tap, but only the first may open something
  bool isAtRest() const;    // nothing greets, asks or teaches the player
  static void logStep(const char* step) { stage::print("\nMAP_LAYER::%s", step); }

  // What greets the player (arrival.cpp)
  void initPopupLogic();  // fills `arrival`
  void checkForPopup();
  void showPopUpWithDelay(int id);
  void newProgressActionCallback();

  // The buttons that stay on the screen (hud.cpp)
  void initHUD();
  void OnOrientationChange() override;
  void addTouchListener(stage::Node* eventPicture);  // makes it a part of the button that it stands on
  void showCounters();
  void updateHudCallback();
  void updateLivesActionCallback();
  void updateAchievementsActionCallback();
  void updateInboxActionCallback();  // asks for new messages
  void updateInboxReadFileActionCallback();

  // Sky, land and level buttons (road.cpp)
  void initBg();
  void initLayers();
  void initMap();
  void initLevels();
  void initComingSoonArea();
  void scrollToCurrentLevel();
  void scrollTo(const MapLevel* button);  // a quarter of the window above its lower edge
  void scrollMapForVideo();               // slowly to the top

  // Decorations (decoration.cpp); without a parent they go into the scenery.
  MapElement* addElement(const std::string& name, stage::Node* parent, stage::Vec2 position, stage::Vec2 anchor,
                         const ElementOptions& options = {});
  void addParticle(const std::string& file, stage::Vec2 position, int z, MapElement* parent);

  // Gates between the episodes (portals.cpp)
  void initPortals();

  // Friends and the player on their levels (portraits.cpp)
  void initFacebookFriends();
  void initFacebookProfileToLevel();
  void updateFacebookPicture(stage::Sprite* placeholder, const std::string& file);

  // Chests of side levels (chest_plan.cpp, chest_tutorial.cpp)
  void initBalloonLevels();
  void addChest(int offsetY, stage::Vec2 position, int parentLevel, ChestType type);
  MapChest* chestAt(int parentLevel) const;
  bool checkForChest(bool chestBehind, bool chestAhead);  // true when it has begun a flight or a tip
  void addChestTutorial(stage::Scale spotScale, stage::Vec2 spotPosition, const std::string& text,
                        const std::string& spotFrame, bool pointAtChest);
  void removeChestTutorial();  // and unlocks the map

  // Event worlds (event_scenery.cpp, event_boards.cpp, event_tutorials.cpp, fireworks.cpp)
  void initElements();
  void addEventBoards();
  void checkForParallelTutorials();
  bool eventTutorialDue() const;
  void addFireworksAnim();

  // For developers (devtools/)
  void initDeveloperMenu();
  void callbackDeveloperMenu(stage::Item* item);
  bool levelEditMode = false;  // level buttons follow the finger and open nothing
  stage::Weak<stage::TextField> resetLevelBox, resetChestBox;

  MapArrival arrival;
  int progressLevel = 0, currentLevel = 0;  // of the world shown
  bool ticketMode = false;                  // the player stands before a locked portal
  bool attributionSent = false;

  stage::Layer* hudLayer = nullptr;
  stage::Menu* hudMenu = nullptr;
  stage::Item *gemsButton = nullptr, *livesButton = nullptr, *inboxButton = nullptr, *achievementsButton = nullptr,
              *connectButton = nullptr, *salesButton = nullptr, *eventButton = nullptr, *backButton = nullptr;
  stage::Item* eventInfoButton = nullptr;  // null on the main map
  int eventOnButton = 0;                   // the event that `eventButton` leads to
  stage::Sprite *eventButtonArt = nullptr, *backButtonArt = nullptr;
  stage::Label *livesCountLabel = nullptr, *livesTimerLabel = nullptr, *gemsLabel = nullptr, *inboxLabel = nullptr,
               *achievementsLabel = nullptr, *eventTimerLabel = nullptr, *backTimerLabel = nullptr;
  stage::Node *unlimitedLivesSign = nullptr, *achievementsBadge = nullptr, *connectRewardIcon = nullptr;
  int hudTickCounter = 0;
  stage::Scale hudButtonScale = 0.8f;  // of the two event buttons

  // In the three layers that scroll, x = 0 is the middle of the screen and y = 0 the bottom of the world.
  stage::Layer *overlayLayer = nullptr, *levelsLayer = nullptr, *sceneryLayer = nullptr;
  std::vector<BalloonLvData> balloonLevels;  // of the chest being built
  KKScrollView* scrollView = nullptr;
  int mapHeight = 0;

 private:
  bool eventWorld = false;
  bool holdsInput = false;  // it has switched all input off and must switch it on again
};
