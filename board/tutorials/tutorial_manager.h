// The lessons of the board: which steps a level teaches, which the player has seen, and the overlay that shows a step.
// The board scene shows the first pending step whenever the player has the turn, and ends it when its move was made.
#pragma once

#include <array>
#include <list>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "stage/sprite.h"

enum TutorialType {
  TUTORIAL_MOVE,  // a forced swap
  TUTORIAL_INFO,  // an explanation, ended by its button
  TUTORIAL_HAMMER,
  TUTORIAL_UNDO,
  TUTORIAL_ROW,
  TUTORIAL_COLUMN,
  TUTORIAL_BUCKET,
  TUTORIAL_GLOVE
};

// Children of the running scene while a step is on screen.
constexpr int TUTORIAL_SPOTLIGHT_TAG = 111, TUTORIAL_TOP_TAG = 113;

// One step of a lesson.
struct TutorialData {
  struct Swap {
    int fromColumn = -1, fromRow = -1, toColumn = -1, toRow = -1;
  };

  TutorialType type = TUTORIAL_MOVE;
  int textId = 0;
  std::string text;  // in the player's language
  bool withPanel = true;
  int layout = 0;  // where the mascot and its speech stand
  int level = 0;
  int step = 1;                    // within the lesson, from 1
  float closeDelay = 0;            // seconds from the taught swap to the end of the overlay
  std::vector<int> columns, rows;  // lit cells; a booster's targets come first
  Swap hand;                       // what the sliding hand shows; -1 for no hand
};

class TutorialManager : public Singleton<TutorialManager> {
 public:
  void init();

  // What was seen, and the steps of a level (tutorial_manager.cpp)
  void retrieveFromLocalDatabase();
  void saveToLocalDatabase();
  void resetTutorialsPowerUps(int progressLevel);  // as for a player who has come this far
  void resetTutorialsForcedNonForced();
  void resetPopUpsUnlockFlags();
  void setTutorialMapFlag(bool on);
  bool getTutorialMapFlag();
  void resetTutorialMapFlag();
  // Queues the steps of an unseen lesson and forces its moves in the engine. A peek does not mark it as seen.
  void prepareTutorialsK3Vantorel(int level, bool peek);
  bool isLessonUnseen(int level);  // false for a main level without a lesson
  bool firstStepIs(TutorialType type) const { return !pendingSteps.empty() && pendingSteps.front()->type == type; }
  int takeUnlockedBooster();  // the ItemType of the first `boosterUnlockPopup` that is set, which is cleared; or 0

  // The overlay and the ends of a step (overlay.cpp)
  void showTutorial(TutorialData* step);
  void finishMoveStep();                                  // the taught swap was made: reports and drops the first step
  void removeTutorial();                                  // a booster's step is done, overlay and all
  void removeTutorialLayers();                            // the overlay only
  void clearAllTutorials(stage::Node* sender = nullptr);  // "Skip" and "Continue"
  void startHintGame(stage::Node* = nullptr);

  // What an overlay is made of (overlay_pieces.cpp)
  void addTin(int layout, stage::Node* parent, const TutorialData& step, int topRow);  // the mascot's speech
  void changeText(const std::string& text);
  void tinPopCallback(stage::Node* = nullptr);
  void addTile(float column, float row, stage::Node* parent, bool touchable);
  void addTileHalf(float column, float row, stage::Node* parent);
  // The outline of a lit cell, by which of its neighbours are lit.
  stage::Sprite* selectSprite(bool right, bool below, bool left, bool above, bool belowRight, bool belowLeft,
                              bool aboveLeft, bool aboveRight);
  void addHand(int fromColumn, int fromRow, int toColumn, int toRow, stage::Node* parent);
  void addArrowScissor();
  void removeArrowScissor();  // the sliding hand
  void addArrow(stage::Vec2 point, stage::Node* parent = nullptr);
  void removeArrow();  // the bouncing pointer
  void addGlowTarget(int kind, stage::Vec2 point);
  void removeGlowTarget();
  float getBoosterPositionY();

  std::list<TutorialData*> pendingSteps;  // the first is on screen or next; dropping one frees nothing
  std::vector<std::string> feedShuffleLines;
  std::array<bool, 42> levelTutorialShown{};  // until the program ends
  bool isTutUndo = false, isTutKind = false, isTutMinebug = false, isTutRow = false, isTutGrapple = false,
       isTutColumn = false;                                             // the booster was presented
  bool isTutStripe = false, isTutBomb = false, isTutColorbomb = false;  // the free boosters were given
  std::array<bool, 6> boosterUnlockPopup{};  // undo, colour bucket, hammer, row cleaner, glove, column cleaner
  bool isFreeGemsPop = false, isRobotLeaderBoard = false, isTotemtLeaderBoard = false, isHauntedLeaderBoard = false,
       isFrostLeaderBoard = false;
  bool letsPlaySoundPending = false;
  bool levelHasTutorial = false;                 // the last run of the table queued steps
  TutorialData* currentStep = nullptr;           // whose overlay was built last
  std::vector<int> blockedColumns, blockedRows;  // cells that the engine leaves free to touch; they are lit too

 private:
  std::list<TutorialData> steps;  // of the lesson that was queued last
};
