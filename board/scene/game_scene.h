// The screen on which a level is played. It holds no rules: touches go to the rules engine as commands, and the lines
// that come back are shown. Times called `start` and `duration` are engine time (board/pieces/timing.h).
#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/kit/layer.h"
#include "board/pieces/kinds.h"
#include "board/pieces/timing.h"
#include "stage/frame.h"
#include "stage/label.h"
#include "stage/sprite.h"

class CustomMenuItemSprite;
class object;
class tile;

class GameScene : public OLayer {
 public:
  static constexpr int HUD_TAG = 2;                               // child of the scene
  static constexpr int SHOUT_TAG = 1345, NOT_ALLOWED_TAG = 1888;  // children of the HUD
  static constexpr int HINT_ACTION = 124, GLOW_ACTION = 125;      // on the action node
  static constexpr float pieceScale = 0.85f;

  // Set-up and life (set_up.cpp)
  static stage::Scene* scene();  // for the current level
  ~GameScene() override;
  bool init();
  void onEnter() override;
  void onExit() override;
  void onKeyReleased(stage::Key key);
  void initAssets() override;
  void removeAssets() override;
  static std::string chooseBackGroundSprite() { return "background.png"; }

  // The level into the engine (level_start.cpp)
  static void initK3Level();
  static void initk3Settings();
  static int initEmtTut();  // the seed
  static void initTutorials(bool peek);
  int initTutorialsGame();
  static void resetEmt(int n);

  stage::Ref<stage::Layer> hudLayer;  // beside the board in the scene, and not scaled with it
  stage::Node* actionNode = nullptr;  // runs every delayed call of the level
  bool editMode = false;
  int pendingTutorialCount = 0;

  // The start banner (banner.cpp)
  void initObjectiveStart();
  void starExecution();
  void addPreGameBooster();

  std::array<stage::Vec2, 4> objectiveSlots{{{29, 53}, {64, 53}, {29, 23}, {64, 23}}};  // on the objectives board
  bool bannerSkipWindow = false, bannerSkipped = false;
  bool preGameBoostersPending = true;

  // Touches, the turn and hints (turn.cpp)
  void touchBegan(stage::Vec2 point);  // in the board's space
  void touchMove(stage::Vec2 point);
  void touchEnd(stage::Vec2 point);
  static stage::Vec2 convertCordinates(stage::Vec2 point);  // 0 at the centre of the first cell
  static stage::Vec2 deconvertCordinates(float col, float row);
  void disabletouch();
  void enabletouch(float engineTime);
  void enableCallback();  // the hand-back itself
  void sendhappend(float engineTime);
  static void happend() { happend2(1); }
  static void happend2(float engineTime);
  void startHint();
  void executeHint();
  void resetHint();
  void hintMonsters(int first, int second) { hintedPair = {first, second}; }
  void gravityGlow();
  void addLabelNotAllowed(float col, float row);
  void fadeTutorialTiles();
  void removeTutorialTiles();
  void removeTutorialCallback();

  bool touchEnabled = false, boosterTouchEnabled = false;
  bool tutorialStepArmed = false;  // the next move may complete the lesson's step
  bool lastTutorialShown = false;
  std::vector<int> hintIds;
  std::array<int, 2> hintedPair{};

  // Pieces (board/pieces/kinds.cpp, creation.cpp)
  static Type chooseType(std::string_view word);
  static TypeSpecial chooseSpecialType(std::string_view word, Type type);
  static std::string chooseSpriteName(std::string_view word, Type type, TypeSpecial special);
  static int returnZorder(Type type, TypeSpecial special);
  void createMonster(std::string_view word, int id, bool lowered);
  object* piece(int id) const;  // null when there is none
  void killMonsters();

  std::vector<object*> pieces, gravityArrows;
  std::map<std::string, std::vector<int>> teddyGroups;
  std::map<int, stage::Weak<stage::Node>> sactMarkers;

  // Lines that act at once (reception.cpp)
  void putMonster(int id, float col, float row);
  void actMonster(int id);
  void sactMonster(int id);
  void deactMonster(int id);

  std::vector<std::string> signalQueue;  // timed lines, until the next tick
  bool undoAvailable = false;

  // The backdrop with the cells cut out of it (background.cpp)
  struct BackgroundBlock {
    int x0, y0, x1, y1;
    std::vector<int> values;  // row by row
  };
  void clearBackground();
  void renderBackground();
  void createPareaMap(BackgroundBlock block);
  void createBeikon();
  void clearPastourmas();

  stage::Canvas *backgroundTexture = nullptr, *borderTexture = nullptr;
  std::vector<BackgroundBlock> backgroundBlocks;
  stage::Ref<stage::Sprite> holeTile;
  std::vector<stage::Ref<stage::Sprite>> borderTiles, edgeTiles;

  // Timed lines (playback.cpp, piece_events.cpp, sounds.cpp)
  void update(float);
  void moveMonster(int id, Route route, When when, int serial);
  void grappleMonster(int id, Route route, When when, int marker);
  void gingerMonster(int id, Route route, When when, int variant);  // 1 to 6
  void shufflemoveMonster(int id, Route route, When when);
  void shufflemove2Monster(int id, Route route, When when);
  void hocusMonster(int id, Route route, When when);
  void pocusMonster(int id, Route route, When when, int throwerId);
  void waxOn(int id, When when);
  void waxOff(int id, When when);
  void usermoveMonster(int id, int flag, Route route, When when);
  void userfailmoveMonster(int id, int flag, Route route, When when);
  void bossPut(int id, Cell cell, When when);
  void actGrapMonster(int id, int index);
  void awayMonster(int id, Cell cell, When when, char mode, Cell source, const std::string& code, bool flyToGoal);
  void transformMonster(int id, const std::string& codeA, const std::string& codeB, Cell cell, Cell source, char mark,
                        When when);
  void animateObjects(int id, int id2, const std::string& name, Cell cell, Cell cell2, const std::string& text,
                      When when);
  void undoSoundEffect(float start, float duration);
  void SoundEffects(float start, std::string name, float count, float pan);
  void PlaySoundsCallback(const std::string& name, float count, float pan);
  static float OffsetForKey(const std::string& name);
  static void undoStopCallback();

  int moveSerial = 1;
  int movesLeft = 0;
  bool levelEnded = false;     // won; the turn is never handed back
  bool lossSignalled = false;  // until the level is continued
  bool failArmed = true, winArmed = true, happyArmed = true;
  int rocketCount = -1;  // the rockets of a row or column cleaner so far; -1 while none flies

  bool bossActive = false;
  int bossCounter = 0;  // moves until the boss acts
  bool bossWarned = false;

  // Effects (effects.cpp, rockets.cpp)
  void hitBoss(float delay);
  void hitBoss2(float delay);  // leaves the warning alone
  void shoutSomething(int worth);
  void showFeedbackText(const std::string& text, float col, float row, char colour, float start);
  void addWebFountain(stage::Vec2 at, stage::Node* parent);
  void addSprayEffect(stage::Rgb colour);
  void createExpCallback(stage::Vec2 at);
  void addRocketAnimation(const std::string& name, Route route, float start, float seconds, bool boosterRocket);
  void addRocketAnimationR(const std::string& name, Route route, float start, float seconds);

  int shoutVoiceIndex = 0;
};

// The board that was built last; null once it is gone.
GameScene* runningBoard();
