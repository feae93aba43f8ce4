// The gear in the lower left corner of map and board, and the fan of buttons that it opens. While the fan is open the
// rest of the screen stands still under a shade.
#pragma once

#include <array>

#include "stage/menu.h"

class CustomMenuItemSprite;

constexpr int SETTINGS_TAG = 20;

class Settings : public stage::Node {
 public:
  enum Mode { onMap = 1, inEventWorld = 2, onBoard = 4 };

  static Settings* create(stage::Node* parent, int mode);  // adds itself to the parent, with SETTINGS_TAG
  explicit Settings(int mode);

  void lockSettings();  // the gear takes no touches; an open fan stays open
  void unlockSettings();

  bool isOpen = false;
  stage::Menu* gearMenu = nullptr;  // enabled unless locked

 private:
  void mainButtonCallback();
  void showSettings();
  void hideSettings();
  void addFanButtons();

  void soundButtonCallback();
  void musicButtonCallback();
  void moreCallback();
  void backButtonCallbackGameScene();
  void backButtonCallbackMainMap();
  void enableButtonCallback();
  void enableAllButtonCallback();
  std::array<CustomMenuItemSprite*, 4> fanButtons() const { return {homeButton, moreButton, soundButton, musicButton}; }

  int mode;
  bool soundOn, musicOn;
  CustomMenuItemSprite* gearButton = nullptr;
  // These live only while the fan is open.
  stage::Node* panelNode = nullptr;
  CustomMenuItemSprite *homeButton = nullptr, *moreButton = nullptr, *soundButton = nullptr, *musicButton = nullptr;
};
