// The application as the stage sees it: what happens at the launch, and when the game is left and taken up again.
#pragma once

#include "stage/frame.h"

class GameApp : public stage::App {
 public:
  static constexpr const char* title = "Glimmer Trove";

  bool launch() override;
  void background() override;
  void foreground() override;
  void turned() override;
};

namespace iOSBridge {

// Both open the game's page in the store.
struct CommonInterface {
  static void openURI();
  static void openURIRateLink();
};

}  // namespace iOSBridge
