// The screen on which a level is played. It holds no rules: touches go to the rules engine as commands, and the lines
// that come back are shown. Times called `start` and `duration` are engine time (board/pieces/timing.h).
#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/kit/screen_layer.h"
#include "board/pieces/kinds.h"
#include "board/pieces/timing.h"
#include "board/scene/tile.h"
#include "economy/item_type.h"
#include "stage/frame.h"
#include "stage/label.h"
#include "stage/sprite.h"

class CustomMenuItemSprite;
class object;

class GameScene : public OLayer {
 public:
  static constexpr int HUD_TAG = 2;                               // child of the scene
  static constexpr int SHOUT_TAG = 1345, NOT_ALLOWED_TAG = 1888;  // children of the HUD
  static constexpr int HINT_ACTION = 124, GLOW_ACTION = 125;      // on the action node; the glow also on its arrows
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
  void startLevel();  // all that follows the level's own lines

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
  static void startExchangeTimer();  // unless it runs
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
  stage::Ref<tile> holeTile;
  std::vector<stage::Ref<tile>> borderTiles, edgeTiles;

  // Timed lines (playback.cpp, piece_events.cpp, sounds.cpp)
  void update(float);
  void sendAndPlay(const std::string& command);  // shows the answer without waiting for the tick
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
  bool winBooked = false;      // and its result is due, or shown
  bool lossSignalled = false;  // until the level is continued
  bool failArmed = true, winArmed = true, happyArmed = true;
  int rocketCount = -1;  // the rockets of a row or column cleaner so far; -1 while none flies

  static constexpr int WEB_FOUNTAIN = 4;  // the kind of boss that is none
  bool bossActive = false;
  int bossCounter = 0;  // moves until the boss acts
  bool bossWarned = false;

  // Effects (effects.cpp, rockets.cpp)
  static stage::Action popUpAndRise();  // of a notice that starts at scale 0 and opacity 0; removes it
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

  // The HUD (board/hud/layout.cpp, goals.cpp, score.cpp)
  struct Progress {    // a counter moves down by down1 - down0 and up by up1 - up0
    std::string kind;  // "s" score, "y" moves, or the code of a goal
    int down0 = 0, down1 = 0, up0 = 0, up1 = 0;
    Cell cell;      // where points are shown,
    char mark = 0;  // and in which colour
  };
  void initInterface();
  void addInterfaceObjective(const std::string& code, int done, int target);
  void fadeObjective(int index);  // from 0
  void progressMonster(const Progress& progress, When when);
  static int getObjectsLeft();  // 0 without a board
  static void changeAnyLabelText(stage::Label* label, const std::string& text) { label->setText(text); }
  static void changeLabelText(stage::Label* label, const std::string& text) { label->setText(text); }
  int calculateAvailableBoostObjects() const;
  void initTargetScore(int score);
  void removeTargetScore();
  void setScore(int points, float start, float duration);  // adds them
  void updateMoveLabel(int moves);

  stage::Node* shelfCharacter = nullptr;     // mascot, panda or boss, if any
  stage::Sprite* objectivesBoard = nullptr;  // a goal's icon is the child named by its code
  stage::Sprite* targetScoreBanner = nullptr;
  stage::Label *movesLabel = nullptr, *scoreLabel = nullptr, *eventCounterLabel = nullptr;
  stage::Bar* scoreBar = nullptr;
  std::array<stage::Sprite*, 3> starMarks{};
  std::array<bool, 3> starMarkLit{};
  static constexpr float scoreBarLow = 0, scoreBarHigh = 100;  // per cent at no score and at the third star
  std::map<std::string, int> objectiveCounts;                  // what each goal still misses; may go below 0
  int objectiveTotal = 0;                                      // their sum at the start
  int hudScore = 0;
  int eventCollected = 0;  // for the chest of a collecting event
  bool zeroMovesShown = false;

  // The booster bar (board/hud/booster_bar.cpp, booster_use.cpp, undo.cpp)
  static constexpr int BOOSTER_ICON_TAG = 123, BOOSTER_ARMED_ICON_TAG = 1234;  // children of a booster's button
  void initPowerUps();                                                         // all six buttons, from nothing
  void updatePowerUpsLabels();                                                 // the same after a purchase
  void enablePowerUps();                                                       // the player has the turn
  void lockPowerUps();                                                         // and loses it
  void powerEnCallback();                                                      // a use is over
  virtual void powerUpsCallback(int itemType);                                 // taps: on a booster in stock,
  virtual void powerUpsDisableCallback(int itemType);                          // on a locked one,
  virtual void buyPowerUpsCallback(int itemType);                              // and on "+"
  void initBooster(int itemType);                                              // builds its button anew
  void enableBooster(int itemType);                                            // the armed look
  void disableBooster(int itemType);                                           // disarms; the engine is not told
  void disableBoosters();
  bool anyBoosterArmed() const { return std::ranges::any_of(slots, &BoosterSlot::armed); }
  void powerUpsEnabled(int itemType);  // tells what to do with it
  void removeActGlow(bool afterUse);
  void useBooster(int itemType);                // the engine has applied it, and it has been taken from the stock
  static void powerUpUseWrapper(int itemType);  // reports the use; also that of a booster chosen before the level
  void animateMineBug(float col, float row, float seconds);
  void animateRow(float col, float row, float seconds);
  void animateColumn(float col, float row, float seconds);
  void animateKind(float col, float row, float seconds);
  void enableUndo();
  void disableUndo();
  void useUndo(float duration, float = 0);

  void initMineBug() { initBooster(ITEM_MINEBUG); }
  void initKind() { initBooster(ITEM_KIND); }
  void initUndo() { initBooster(ITEM_UNDO); }
  void initRow() { initBooster(ITEM_ROW); }
  void initGrapple() { initBooster(ITEM_GRAPPLE); }
  void initColumn() { initBooster(ITEM_COLUMN); }
  void enableMineBug() { enableBooster(ITEM_MINEBUG); }
  void enableKind() { enableBooster(ITEM_KIND); }
  void enableRow() { enableBooster(ITEM_ROW); }
  void enableGrapple() { enableBooster(ITEM_GRAPPLE); }
  void enableColumn() { enableBooster(ITEM_COLUMN); }
  void disableMineBug() { disableBooster(ITEM_MINEBUG); }
  void disableKind() { disableBooster(ITEM_KIND); }
  void disableRow() { disableBooster(ITEM_ROW); }
  void disableGrapple() { disableBooster(ITEM_GRAPPLE); }
  void disableColumn() { disableBooster(ITEM_COLUMN); }
  void useMineBug() { useBooster(ITEM_MINEBUG); }
  void useKind() { useBooster(ITEM_KIND); }
  void useRow() { useBooster(ITEM_ROW); }
  void useGrapple() { useBooster(ITEM_GRAPPLE); }
  void useColumn() { useBooster(ITEM_COLUMN); }

  struct BoosterSlot {
    CustomMenuItemSprite* button = nullptr;  // null until the bar is built
    bool armed = false;                      // by a tap; the undo never is
    bool armedShown = false;
    bool inUse = false;  // from the engine's confirmation to the end of the flight
  };
  std::array<BoosterSlot, ITEM_COLUMN - ITEM_MINEBUG + 1> slots;
  BoosterSlot& slot(int itemType) { return slots[itemType - ITEM_MINEBUG]; }
  int undoRefusal = 0;  // why nothing can be undone: 1 after a booster

  // The slots by name, for reading only
  CustomMenuItemSprite* const& mineBugButton = slot(ITEM_MINEBUG).button;
  CustomMenuItemSprite* const& kindButton = slot(ITEM_KIND).button;
  CustomMenuItemSprite* const& undoButton = slot(ITEM_UNDO).button;
  CustomMenuItemSprite* const& rowButton = slot(ITEM_ROW).button;
  CustomMenuItemSprite* const& grappleButton = slot(ITEM_GRAPPLE).button;
  CustomMenuItemSprite* const& columnButton = slot(ITEM_COLUMN).button;
  const bool &mineBugArmed = slot(ITEM_MINEBUG).armed, &kindArmed = slot(ITEM_KIND).armed,
             &rowArmed = slot(ITEM_ROW).armed, &grappleArmed = slot(ITEM_GRAPPLE).armed,
             &columnArmed = slot(ITEM_COLUMN).armed;
  const bool &mineBugArmedShown = slot(ITEM_MINEBUG).armedShown, &kindArmedShown = slot(ITEM_KIND).armedShown,
             &rowArmedShown = slot(ITEM_ROW).armedShown, &grappleArmedShown = slot(ITEM_GRAPPLE).armedShown,
             &columnArmedShown = slot(ITEM_COLUMN).armedShown;
  const bool &mineBugInUse = slot(ITEM_MINEBUG).inUse, &kindInUse = slot(ITEM_KIND).inUse,
             &rowInUse = slot(ITEM_ROW).inUse, &grappleInUse = slot(ITEM_GRAPPLE).inUse,
             &columnInUse = slot(ITEM_COLUMN).inUse;

  // Losing and winning (board/hud/losing.cpp, winning.cpp, booking.cpp)
  void fail(float start, int code);
  void GameOver(int code);
  void LevelFailed();
  void aboutToLosePlus(int moves);  // the lost level goes on
  void Plus5PopUp();
  void increaseEmt();
  void addWinAnimation(float duration);  // the goals are met; the moves left become a bonus
  void won(float start);
  void LevelComplete();
  void LevelCompletePopUp();     // books the win and opens the result
  virtual void closeCallback();  // straight to the map

  bool snailAtMagnet = false;  // the coming loss waits for the magnet to catch it
  stage::Weak<stage::Node> magnetPiece, snailPiece;
};

// The board that was built last; null once it is gone.
GameScene* runningBoard();

// Whole lines of the rules engine; see engine/api.h for apic2j, which times the call and passes the line on.
extern "C" {
int apic2jb(const char* line);
extern int currentIdCount;  // of the piece that was made last
extern int resettimer;      // the next line begins a new exchange with the engine
}
