// A screen that lists the popups by name and opens the real ones over itself. The back key leads to the map.
#pragma once

#include "app/kit/screen_layer.h"
#include "stage/menu.h"

class PopupTesting : public OLayer {
 public:
  static stage::Scene* scene();
  bool init();

 private:
  void initInterface();
  static void popPop(stage::Item* item);
  static void closeFunc();  // a fresh screen, without the popups of this one
};
