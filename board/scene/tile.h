// A stamp with which the board's outline is drawn into the backdrop. It is never part of the scene.
#pragma once

#include <string>

#include "stage/sprite.h"

enum TileType { TILE_FRAME = 0, TILE_FILE = 2 };  // where the picture comes from

class tile : public stage::Sprite {
 public:
  static tile* create(const std::string& name, TileType type = TILE_FRAME);  // empty without such a picture
  virtual bool init(const std::string& name);
  virtual bool init(const std::string& name, TileType type);
  void put(float col, float row, float dx, float dy);

  TileType type = TILE_FRAME;
  int column = 0, row = 0;  // where it was put last
};
