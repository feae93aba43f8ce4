// The backdrop with the board's cells cut out of it, and the frame around them. Both are drawn once into canvases. The
// engine tells of each cell, as bits, whether it is part of the board and which pieces of frame meet in it.
#include <cmath>

#include "app/above.h"
#include "app/kit/kit.h"
#include "board/pieces/drawing_order.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int sides = 4, piecesASide = 4;  // right, top, left, bottom; middle, two ends, elbow
constexpr int cellBit = 0, firstFrameBit = 5, firstWallBit = 21, firstEdgeBit = 25;

// The frame pieces of a wall between two cells, as 10 x (side + 1) + piece; the neighbour completes a left wall.
const std::vector<int> wallPieces[sides] = {{10, 11, 42}, {20, 21, 12}, {30, 31}, {40, 41, 32}};

// A board that is scaled down needs canvases larger than the window: by so much on every side.
Vec2 marginOf(const GameScene& board) {
  const Size window = MultiResolutionData::getWinSize();
  return Vec2{window.w, window.h} * ((1 / board.scale.x - 1) / 2);
}

Canvas* addCanvas(GameScene& board, int z) {
  const Size window = MultiResolutionData::getWinSize();
  const Size size{std::ceil(window.w / board.scale.x), std::ceil(window.h / board.scale.x)};
  auto* canvas = board.add(make<Canvas>(size), z);
  canvas->anchor = {0, 0};
  canvas->position = marginOf(board) * -1;
  return canvas;
}

void makeStamps(GameScene& board) {
  board.holeTile = tile::create("pastourmas/tile5.png");
  board.holeTile->blend = Blend::erase;
  for (int side = 0; side < sides; ++side) {
    board.edgeTiles.push_back(tile::create(formatted("pastourmas/db%d.png", side)));
    for (int piece = 0; piece < piecesASide; ++piece)
      board.borderTiles.push_back(tile::create(formatted("Mpeikon/mpeikon%d.png", 10 * (side + 1) + piece), TILE_FILE));
  }
}

struct BlockCell {
  int column, row, bits;
  bool has(int bit) const { return bits >> bit & 1; }
};

std::vector<BlockCell> cellsOf(const GameScene::BackgroundBlock& block) {
  std::vector<BlockCell> cells;
  int x = block.x0, y = block.y0;
  for (int bits : block.values) {
    if (x >= block.x1 || y >= block.y1) break;
    cells.push_back({x, y, bits});
    if (++x < block.x1) continue;
    x = block.x0;
    ++y;
  }
  return cells;
}

void stamp(const GameScene& board, Canvas* canvas, tile* picture, const BlockCell& cell) {
  const Vec2 margin = marginOf(board);
  picture->put(float(cell.column), float(cell.row), margin.x, margin.y);
  canvas->draw(picture);
}

void stampFrame(const GameScene& board, const BlockCell& cell) {
  for (int side = 0; side < sides; ++side)
    for (int piece = piecesASide - 1; piece >= 0; --piece)
      if (cell.has(firstFrameBit + sides * piece + side))
        stamp(board, board.backgroundTexture, board.borderTiles[piecesASide * side + piece], cell);
}

void stampWalls(const GameScene& board, const BlockCell& cell) {
  for (int side = 0; side < sides; ++side) {
    if (!cell.has(firstWallBit + side)) continue;
    for (int number : wallPieces[side])
      stamp(board, board.borderTexture, board.borderTiles[piecesASide * (number / 10 - 1) + number % 10], cell);
  }
  for (int side = 0; side < sides; ++side)
    if (cell.has(firstEdgeBit + side)) stamp(board, board.borderTexture, board.edgeTiles[side], cell);
}

}  // namespace

void above::restoreBoardBackground() {
  const auto* board = OLayer::current<GameScene>();
  if (!board || !board->backgroundTexture) return;
  board->backgroundTexture->restore();
  board->borderTexture->restore();
}

void GameScene::clearBackground() {
  clearPastourmas();
  backgroundBlocks.clear();
  if (!backgroundTexture) return;
  backgroundTexture->clear();
  borderTexture->clear();
  renderBackground();
}

void GameScene::clearPastourmas() {
  holeTile = nullptr;
  edgeTiles.clear();
  borderTiles.clear();
}

void GameScene::renderBackground() {
  const Vec2 margin = marginOf(*this);
  logf("DIFFY:%f", double(margin.y));
  if (!backgroundTexture) return;
  auto* backdrop = make<Sprite>(chooseBackGroundSprite());
  backdrop->position = MultiResolutionData::CenterCenterGameScene(margin);
  backdrop->blend = Blend::replace;
  backdrop->scale = {1 / scale.x, MultiResolutionData::getWinSize().h / backdrop->size.h / scale.x};
  backgroundTexture->draw(backdrop);
}

void GameScene::createPareaMap(BackgroundBlock block) {
  if (!backgroundTexture) {
    backgroundTexture = addCanvas(*this, order::backdrop);
    borderTexture = addCanvas(*this, order::innerWalls);
    renderBackground();
  }
  if (!holeTile) makeStamps(*this);
  for (const BlockCell& cell : cellsOf(block))
    if (cell.has(cellBit)) stamp(*this, backgroundTexture, holeTile, cell);
  backgroundBlocks.push_back(std::move(block));
}

// One canvas after the other: a change of canvas costs more than a stamp.
void GameScene::createBeikon() {
  if (!holeTile) return;
  for (auto draw : {stampFrame, stampWalls})
    for (const BackgroundBlock& block : backgroundBlocks)
      for (const BlockCell& cell : cellsOf(block)) draw(*this, cell);
}
