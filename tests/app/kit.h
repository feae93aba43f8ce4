// The running game with an empty screen of the test's own and the sheets that the kit draws from.
#pragma once

#include "app/kit/kit.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

struct Kit : Game {
  void SetUp() override { open(18); }

  void open(int progressLevel) {
    becomePlayer(progressLevel);
    launch();
    for (const std::string sheet : {"common", "commonTwo", "gameObjects", "gameHudObjects"}) {
      stage::sheets::add(sheet + ".plist", sheet + ".png");
    }
    screen = stage::make<OLayer>();
    stage::present(screen->intoNewScene());
    pass(0.1f);
    stage::audio::spy([this](const std::string& file, bool) { heard.push_back(file); });
  }

  OLayer* screen = nullptr;
  std::vector<std::string> heard;  // files of effects and music
};

inline int countSprites(const stage::Node* parent, std::string_view frameBeginsWith) {
  return int(std::ranges::count_if(parent->children(), [&](const stage::Node* child) {
    const auto* sprite = dynamic_cast<const stage::Sprite*>(child);
    return sprite && sprite->picture().name().starts_with(frameBeginsWith);
  }));
}
