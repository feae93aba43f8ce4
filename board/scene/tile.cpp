/*
 * Makes a sprite from a named frame or from a picture file and places it by column and row, with
 * an extra shift.
 */
#include "board/scene/tile.h"

#include "state/shared_game_data.h"

using namespace stage;

tile* tile::create(const std::string& name, TileType type) {
  auto* made = make<tile>();
  return made->init(name, type) ? made : nullptr;
}

bool tile::init(const std::string& frame) {
  setPicture(frame);
  return true;
}

bool tile::init(const std::string& source, TileType from) {
  type = from;
  if (type != TILE_FILE) return init(source);
  setPicture(Picture::file(source));
  return true;
}

// Parts of a cell count for the position only: column 2.5 is drawn at 2.5 but remembered as 2.
void tile::put(float col, float line, float dx, float dy) {
  column = int(col);
  row = int(line);
  position = SharedGameData::getSingleton()->calculatePosOfObjectDefaultTile(col, line) + Vec2{dx, dy};
}
