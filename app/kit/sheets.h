// When memory is short, the sprite sheets of the other screen are released. Who shows their pictures asks first.
#pragma once

#include <string>

#include "stage/picture.h"
#include "state/shared_game_data.h"

inline void needSheet(const std::string& name) {
  if (!stage::sheets::has(name + ".plist")) stage::sheets::add(name + ".plist", name + SharedGameData::assetFormat);
}
