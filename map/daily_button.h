// The daily reward on the map: a button in the lower right corner, and the panel that it opens.
#pragma once

#include "economy/daily_calendar.h"
#include "stage/menu.h"
#include "stage/sprite.h"

class CustomMenuItemSprite;

class Daily : public stage::Layer, public DailyCalendar {
 public:
  static constexpr const char* nodeName = "Daily";
  static Daily* create(stage::Node* parent);  // adds itself to the map, under that name

  void openDaily();  // does nothing while the reward is not unlocked
  bool isOpen() const { return parent()->child(panelName); }
  void lockDaily();
  void unlockDaily();

 private:
  static constexpr const char* panelName = "dailyBack";  // in the map

  // daily_button.cpp
  void init();
  void dailyIsLocked();
  void reloadBut();
  void checkFunction();

  // daily_panel.cpp
  void dailyBtnCallback(int tag);

  stage::Menu* buttonMenu = nullptr;
  CustomMenuItemSprite* dailyButton = nullptr;
};
