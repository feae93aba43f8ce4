// A piece is made, takes its place and its order on the board, and changes its picture.
#include "board/pieces/piece.h"

#include <algorithm>

#include "app/kit/kit.h"
#include "board/pieces/effects.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "economy/parallel_events.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Builds a piece and keeps its fields, its place and its entry in the board's lists in step.
// create() runs init(), which sets the picture and the kind first, because the children, dress()
// and the layers are chosen by them, and then enters the piece in the board's list; dieCallback()
// takes it out again. A change of kind goes through changeSprite(), which rebuilds the children
// from the current fields. Every placement in a cell passes the anchor to boardPoint, so anchor
// and position belong together. The Action methods wrap the same calls and read the piece's state
// only when their step is reached.
constexpr float rest = GameScene::pieceScale;

Size cellSize() { return SharedGameData::getSingleton()->tileSize; }

void dressEmitter(object& emitter) {
  const TypeSpecial side = emitter.typeSpecial;
  emitter.rotation = mark::turnOf(side);
  // Portals and entries keep their light under the same tag, unseen until an animation flashes it.
  if (mark::isPortalIn(side) || mark::isPortalOut(side))
    addCentred(&emitter, "emitters/teleport_in_light.png", {.tag = object::LIGHT_TAG, .opacity = 0});
  if (mark::isEntry(side))
    addCentred(&emitter, "emitters/emitter_in_active.png", {.tag = object::LIGHT_TAG, .opacity = 0});
}

void dressBeaver(object& beaver) {
  beaver.anchor = {0.5f, 0.35f};
  beaver.passOpacity = true;
  addBeaverWings(&beaver);
  addCentred(&beaver, "beaverLids.png", {.tag = object::EYELIDS_TAG, .opacity = 0});
}

const char* largePicture(Type type) {
  if (type == kind::teddy) return "koufetta.png";
  return ParallelManager::getSingleton()->getParallelEventNum() == EVENT_MOON ? "moon/MoonKey.png" : "keys.png";
}

// The picture hangs from the item's upper left cell. It is drawn upright, and turned for an item that lies flat.
void addLargePicture(object& item) {
  Sprite* picture = addCentred(&item, largePicture(item.type), {.tag = object::LARGE_PICTURE_TAG});
  // An unknown span is treated as two by two.
  const TypeSpecial span = mark::isKnownSpan(item.typeSpecial) ? item.typeSpecial : mark::span(2, 2);
  // The span holds columns times 1000 plus rows: 3002 is 3 columns and 2 rows.
  const int columns = span / 1000, rows = span % 1000;
  const bool flat = columns > rows;
  const float narrow = float(std::min(columns, rows)), wide = float(std::max(columns, rows));
  // The picture is measured upright, before its turn, so for a flat item the sides of the cell
  // change places. For 3 columns and 2 rows its width has to fill 2 cell heights and its height 3
  // cell widths.
  const Size cell = flat ? Size{cellSize().h, cellSize().w} : cellSize();
  const Scale fit{narrow * cell.w / picture->size.w, wide * cell.h / picture->size.h};
  if (item.type == kind::teddy)
    picture->scale = {fit.x + 0.04f * narrow, fit.y + 0.055f * wide};
  else if (span == mark::span(2, 1))
    picture->scale = {cellSize().w / picture->size.w + 0.1f, fit.y + 0.06f};
  else if (span == mark::span(1, 2))
    picture->scale = {0.9f * fit.x + 0.15f, 0.9f * fit.y + 0.18f};
  else
    picture->scale = {fit.x + 0.15f, fit.y + 0.18f};
  // After the quarter turn to the left the picture's upper right corner is at the upper left, so
  // anchor and rotation must change together.
  picture->anchor = {flat ? 1.f : 0.f, 1};
  picture->rotation = flat ? -90 : 0;
  picture->position = {2, item.size.h - 1};
  item.anchor = {0, 1};
}

// Order matters: init has set the resting scale, and each later line here may replace what an
// earlier one set, as the switch does after fillsItsCell.
void dress(object& piece) {
  const Type type = piece.type;
  const TypeSpecial special = piece.typeSpecial;
  if (kind::isWater(type)) piece.scale = 0;
  if (type == kind::cookie3) piece.anchor = {0, 1};
  if (type == kind::bee) piece.anchor = {0.5f, 0.3f};
  if (type == kind::bee && special == mark::beaver) dressBeaver(piece);
  if (special == mark::litBomb || special == mark::litBigBomb) piece.blinkingWrapAnimation();
  if (fillsItsCell(type, special)) piece.scale = 1;

  switch (type) {
    case kind::teddy:
    case kind::keys:
      addLargePicture(piece);
      break;
    case kind::cakeTeddy: {
      // Any span but three by three is drawn as two by two.
      const float cells = special == mark::span(3, 3) ? 3 : 2;
      stretchTo(&piece, {cells * cellSize().w, cells * cellSize().h});
      piece.anchor = {0, 1};
      break;
    }
    case kind::cake:
      stretchTo(&piece, cellSize());
      break;
    case kind::dama:
      piece.opacity = 120;
      break;
    case kind::whirl:
      if (reskinned(Reskin::turntables)) piece.scale = 1;
      break;
    case kind::magnet:
      addCentred(&piece, "magn_disable.png", {.z = 1, .tag = object::MAGNET_SHADE_TAG, .visible = false});
      break;
    case kind::cage:
      piece.passOpacity = true;
  }
}

void flashRays(object& bomb) {
  auto* rays = addCentred(&bomb, "rays.png", {.z = -1, .scale = 0.4f, .opacity = 0, .passOpacity = true});
  rays->run(spinning(1));
  // Gone after 0.7 seconds; removing the node also ends the spin, which has no end of its own.
  rays->run(seq(fadeIn(0.3f), delay(0.1f), fadeOut(0.3f), removeSelf()));
}

void lightUp(object& pumpkin) {
  // Makes a ray reach 1.3 times half a cell's height: a cell of 60 and a ray picture of 39 give a
  // scale of 1.
  const float reach = 1.3f * 0.5f * cellSize().h / frameSize("single-ray.png").h;
  Node* rays = HelperAdd::addNewRaysAnimation(&pumpkin, {.z = -1, .rayScale = reach, .seconds = 0.6f});
  rays->tag = object::LIGHT_TAG;
  rays->opacity = 0;
  rays->run(fadeTo(200, 0.2f));
}

}  // namespace

Vec2 boardPoint(Cell cell, Vec2 offset) {
  return SharedGameData::getSingleton()->calculatePosOfObject(cell.col, cell.row, offset);
}

Vec2 hudPoint(Cell cell) { return SharedGameData::getSingleton()->calculatePosOfObjectHUD(cell.col, cell.row); }

object* object::create(const std::string& frame, Type type, TypeSpecial special, const std::string& label, int value) {
  auto* piece = make<object>();
  return piece->init(frame, type, special, label, value) ? piece : nullptr;
}

bool object::init(const std::string& frame, Type newType, TypeSpecial special, const std::string& label, int count) {
  // Fails before the piece is entered in any list, so create() can return null with nothing to
  // undo.
  if (!setPicture(frame)) return false;
  name = frame;
  changeTypes(newType, special);
  // Must be set before the layers are added below, which are built from this count.
  value = count;
  position = {-100, -100};  // out of sight, until a line of the engine brings it in
  scale = rest;

  addObjectChilds(this, frame, type, special);
  if (type == kind::emitter) dressEmitter(*this);
  if (!label.empty()) createLabelDebug(label);
  dress(*this);
  addObjectLayerParts(this, frame, type, special, value);
  startIddleAnimation();
  // Gravity arrows stay out of this list. A board must be running here, as it is not tested.
  if (!mark::isGravityArrow(special)) runningBoard()->pieces.push_back(this);
  return true;
}

// The children are built from `name`, the type and `value`, not from `frame`, so these must be up
// to date before the call. dress() does not run again: the scale and anchor it set stay as they
// are.
void object::changeSprite(Picture frame, const std::string& label, bool quiet, char cause) {
  stopIddleAnimation();
  removeAll();
  rotation = 0;
  if (!label.empty()) createLabelDebug(label);
  if (cause == 'x' && !quiet) electricAnimation(0);
  // An empty picture keeps the present one and still rebuilds the children.
  if (frame) setPicture(frame);
  if (type == kind::colourBomb && !quiet) flashRays(*this);
  addObjectChilds(this, name, type, typeSpecial);
  addObjectLayerParts(this, name, type, typeSpecial, value);
  if (type == kind::path) resetZ2Callback();
  if (type == kind::litPumpkin) lightUp(*this);
  startIddleAnimation();
}

void object::changeLabelChildText(int labelTag, const std::string& text) {
  const bool countdown = typeSpecial == mark::countdown;
  if (countdown) {
    const float left = float(toInt(text));
    // The old pulse is stopped first, or one more would be added with each count. Stopping can
    // leave the piece half swollen, which is why a count above 5 sets the scale back.
    stop(PULSE_ACTION);
    if (left <= 5)
      run(forever(scaleTo(rest + 0.1f, left * 0.05f), scaleTo(rest, left * 0.15f)), PULSE_ACTION);
    else
      scale = rest;
  }
  // Looked up after the pulse, so a countdown pulses even when it has no such label.
  auto* label = child<Label>(labelTag);
  if (!label) return;
  label->setText(text);
  if (countdown) fitCountdown(label);
}

void object::createLabelDebug(const std::string& text) {
  if (auto* label = child<Label>(NUMBER_LABEL_TAG)) return label->setText(text);
  add(make<Label>(text, font::body, 10, Align::left), 2, NUMBER_LABEL_TAG)->position = centre();
}

void object::changeTypes(Type newType, TypeSpecial newSpecial) {
  type = newType;
  typeSpecial = newSpecial;
}

Vec2 object::placeAt(Cell cell) const { return boardPoint(cell, anchor); }

void object::setXY(float column, float line) { setXY2(column, line, anchor); }

// The piece is always placed, but only the latest path move may end the path action; the end of an
// older one leaves the newer running.
void object::setXYWithFinalCheck(float column, float line, int moveId) {
  setXY(column, line);
  if (moveId != pendingMoveId) return;
  stop(PATH_ACTION);
  pendingMoveEnd = 0;
  pendingMoveId = 0;
}

// The offset serves this placement only and the anchor stays, so a later changeAnchor or placeAt
// goes by the anchor again.
void object::setXY2(float column, float line, Vec2 offset) {
  col = column;
  row = line;
  position = boardPoint({col, row}, offset);
}

// A new anchor alone would shift the picture, so the position is worked out again for the same
// cell.
void object::changeAnchor(Vec2 to) {
  anchor = to;
  position = placeAt({col, row});
}

void object::changeAnchor2(Node* node) {
  node->anchor = {0.5f, 0};
  // In the left half the two steps come to minus half the height, in the right half to plus half
  // the height and 1. A height of 20 moves the node by -10 or by 11.
  if (node->position.x <= MultiResolutionData::getWinSize().w / 2) node->position.x -= node->size.h + 1;
  node->position.x += node->size.h / 2 + 1;
}

void object::changeAnchor4(int mode) {
  anchor = {0.5f, mode == 1 ? 0.5f : 1};
  position = mode == 1 ? MultiResolutionData::CenterCenterGameScene()
                       : MultiResolutionData::CenterTop(frameSize("foliabunny.png"), {20, 0}) + Vec2{18, -18};
}

void object::resetZ2Callback() { setZ(GameScene::returnZorder(type, typeSpecial)); }

void object::resetZAboveCallback() { setZ(type == kind::ice ? order::liftedIce : order::liftedPiece); }

void object::resetZBehindCallback() {
  // The offset is added to the order of its kind, so pieces sent behind the backdrop with the same
  // offset keep their order among themselves.
  setZ(GameScene::returnZorder(type, typeSpecial) +
       (type == kind::conveyor ? order::conveyorBehindBackdrop : order::behindBackdrop));
}

void object::zInFrontCallback(Node* node) { node->setZ(order::nudgingPiece); }

void object::dieCallback() {
  if (companionNode) companionNode->remove();
  remove();
  if (GameScene* board = runningBoard()) {
    // The lists are searched by address only. A piece that is not in one of them leaves it
    // unchanged, so arrows and other pieces need no separate case.
    std::erase(board->pieces, this);
    std::erase(board->gravityArrows, this);
  }
}

Action object::arrive(Cell cell) {
  // The cell is copied into the step, but the anchor is the one the piece has when the step runs.
  return [this, cell] { setXY(cell.col, cell.row); };
}

Action object::toOwnOrder() {
  // Uses the kind the piece has when the step is reached, so a change of kind earlier in the
  // sequence counts.
  return [this] { resetZ2Callback(); };
}

Action object::toTop() {
  return [this] { resetZAboveCallback(); };
}

Action object::toBehind() {
  return [this] { resetZBehindCallback(); };
}

Action object::die() {
  return [this] { dieCallback(); };
}
