// The first two screens of every start: the logo, then a picture while the database and the sheets are made ready.
#pragma once

#include "app/kit/screen_layer.h"
#include "stage/label.h"

class NewSplashSceene : public OLayer {
 public:
  static stage::Scene* scene();
  NewSplashSceene();

 private:
  void animateLogo(stage::Node* logo);
};

// Ends with the consent popup, the board or the map.
class LoadingScene : public OLayer {
 public:
  static stage::Scene* scene();
  LoadingScene();

  void onEnter() override;
  void removeAssets() override;

 private:
  void addPictures();
  void increaseAssetLoadCount();
  void transitionToMain();

  int loadedSteps = 0, totalSteps = 0;
  stage::Bar* progressBar = nullptr;
  stage::Label* statusLabel = nullptr;
  long loadStartTime = 0;
};

bool isStartScreen(stage::Node* scene);  // one of these two, or none at all: the game's pictures are not there yet
