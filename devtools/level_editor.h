// The level editor: bars of buttons over a running board. The level being edited lives in the rules engine; the buttons
// only send it lines. The editor is a child of its board, and what it shows lies in the board's HUD.
#pragma once

#include <string>

#include "app/kit/menu_items.h"
#include "stage/field.h"

class GameScene;

class LevelEditor : public stage::Node {
 public:
  enum ButtonTag { cheatOnTag = 12, cheatOffTag = 13, winTag = 13, loseTag = 14, code33Tag = 15 };
  static constexpr int COUNTER_TAG = 4;                             // in the carrot button, after its images
  static constexpr int KEYPAD_BACK_TAG = 55, KEYPAD_KEYS_TAG = 56;  // in the edit layer
  static constexpr int SERIES_ACTION = 87;                          // on the board's action node

  explicit LevelEditor(GameScene& board) : board(board) {}

  // What it shows (editor_bars.cpp)
  void initDevMenu();  // the invisible button that opens it, and the level's number
  void initEditMenu();
  void dropDown(stage::Sprite* bar);  // or up again
  static stage::Item* addButton(stage::Vec2 at, stage::Vec2 anchor, const std::string& caption,
                                const std::string& image, float scale, int tag, stage::Node* parent, Press press);

  // The buttons that do more than send one fixed line (level_editor.cpp)
  void EditPlay(stage::Item* sender);
  void EditCarrot(stage::Item* sender);
  void EditClose(stage::Item* sender);
  void EditSavePass(stage::Item* sender);
  void mainCallback(stage::Item* sender);
  void EditNintendoCode(stage::Item* sender);  // shows or hides the keypad
  void EditDialNintendoCode(stage::Item* key);
  void EmtFunc(stage::Item* sender);
  void scoreFunc(stage::Item* sender);
  void EvalFunc(stage::Item* sender);  // these three do nothing until somebody gives them their box
  void EvSeedFunc(stage::Item* sender);
  void EditEvaluate(stage::Item* sender);

  // One step of a series of level captions, for a repeating action with the tag SERIES_ACTION. It counts `level` on.
  void takeScreenshot(int& level, int lastLevel);

  stage::Weak<stage::Item> editOpenButton;
  stage::Weak<stage::Layer> editLayer;  // holds all of the following
  stage::Weak<stage::Sprite> piecesBar, settingsBar, boardBar, spareBar, extrasBar, actionBar;
  stage::Weak<stage::TextField> emtBox, scoreBox, evaluateBox, evalRndBox, evaluateCountBox;

 private:
  GameScene& board;
  bool editBarDown = false;
  std::string nintendoCode;  // the line that the keypad composes
};
