// A step of a lesson on screen: the screen darkens but for what the step is about, and only the taught touches pass.
#include <algorithm>
#include <set>
#include <utility>

#include "app/kit/kit.h"
#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "economy/parallel_events.h"
#include "engine/api.h"
#include "platform/analytics.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Builds a step's overlay on the running scene and takes it down again. showTutorial creates a
// dark layer, a layer of holes in it and a layer above both. A builder for board steps or one for
// booster steps fills them and decides which touches the dark layer swallows. The functions that
// end a step share `pendingSteps` with the queueing code, and report on its front before dropping
// it. showTutorial locks the gear, which is unlocked once the queue is empty.
constexpr int dimOpacity = 200;
constexpr float boosterBarTop = 75;
constexpr const char *wholeHole = "pastourmas/tilenew.png", *closedFrame = "pastourmas/tileblur0.png",
                     *frameOpenBelow = "pastourmas/tileblur1.png", *halfFrame = "pastourmas/tileblur9.png";

// What analytics hear of a step.
constexpr const char *shown = "-1", *done = "-2", *skipped = "0";

// The nodes start detached. The builders fill them first, and showTutorial then puts `dim` inside
// a cutout made of `holes`, with `top` one level higher so that it is not darkened.
struct Overlay {
  Node* dim = make<ColourLayer>(Rgba{0, 0, 0, 0});
  Node* holes = make<Layer>();  // what they cover stays bright
  Node* top = make<Layer>();
};

TutorialManager& tutorials() { return *TutorialManager::getSingleton(); }

void report(int step, const char* outcome) {
  AnalyticsManagerV2::getSingleton()->sendEvent(
      "Tutorial", {{"Level", std::to_string(SharedGameData::getSingleton()->getCurrentLevel())},
                   {"Step", std::to_string(step)},
                   {"Complete", outcome}});
}

// Reads the step number from the front of the queue, so it has to run before the pop. With an
// empty queue it reports step 1.
void reportFirstStep(const char* outcome) {
  auto& pending = tutorials().pendingSteps;
  report(pending.empty() ? 1 : pending.front()->step, outcome);
}

// False when there was none.
bool removeOverlay() {
  Scene* running = stage::scene();
  // Both layers are added together, so the spotlight alone tells whether an overlay is up.
  if (!running || !running->remove(TUTORIAL_SPOTLIGHT_TAG)) return false;
  running->remove(TUTORIAL_TOP_TAG);
  return true;
}

// The handler outlives the builder that sets it, so `swallows` must hold what it needs by value.
void swallowTouches(Node* dim, std::function<bool(Vec2)> swallows) {
  dim->listen({.began = [=](Touch touch) { return swallows(touch.at); }, .swallow = true});
}

// At -1 the outline lies below the speech and the hand. It fades in over the same half second as
// the darkness. The board must exist, which showTutorial checks before building.
void outlineCell(const Overlay& overlay, Sprite* outline, Cell cell) {
  overlay.top->add(outline, -1);
  outline->position = hudPoint(cell);
  outline->scale = runningBoard()->scale;
  outline->opacity = 0;
  outline->run(fadeTo(200, 0.5f));
}

// An exit at the bottom of the board fills only the upper half of its cell.
void lightHalfCell(const Overlay& overlay, Cell cell) {
  tutorials().addTileHalf(cell.col, cell.row, overlay.holes);
  outlineCell(overlay, make<Sprite>(halfFrame), cell);
}

// The area's upper right corner counts from the middle of the top edge.
void lightHudArea(const Overlay& overlay, Vec2 corner, Size size) {
  Vec2 at = MultiResolutionData::CenterTop({}, corner);
  addNineSlice(overlay.holes, wholeHole, size, at, {.anchor = {1, 1}});
  addNineSlice(overlay.top, closedFrame, size, at, {.z = -1, .anchor = {1, 1}, .opacity = 0})->run(fadeTo(200, 0.5f));
}

void lightHud(const Overlay& overlay, const TutorialData& step) {
  // Two goals widen the area from 46 to 86. From three on the width stays and the height grows
  // from 42 to 71, downwards, because the upper right corner is fixed.
  size_t goals = SharedGameData::getSingleton()->levelMeta->goals.size();
  if (goals == 1) lightHudArea(overlay, {106, -7}, {46, 42});
  if (goals == 2) lightHudArea(overlay, {144, -7}, {86, 42});
  if (goals >= 3) lightHudArea(overlay, {144, -7}, {86, 71});
  if (step.textId == text::lessonWantedGifts) lightHudArea(overlay, {45, -10}, {96, 70});
  if (step.textId == text::lessonEvilBear) lightHudArea(overlay, {50, 0}, {100, 96});
}

using LitCells = std::set<std::pair<int, int>>;  // column and row

// Being a set, it lights a cell once even if both the step and the blocked cells name it. A second
// hole and outline would otherwise lie on the first.
LitCells litCells(const TutorialData& step) {
  LitCells lit;
  auto light = [&](const std::vector<int>& columns, const std::vector<int>& rows) {
    // Columns and rows are paired by index; a surplus entry in the longer list is ignored.
    for (size_t i = 0; i < std::min(columns.size(), rows.size()); ++i) lit.emplace(columns[i], rows[i]);
  };
  light(step.columns, step.rows);
  if (step.type == TUTORIAL_MOVE) light(tutorials().blockedColumns, tutorials().blockedRows);
  return lit;
}

// Returns the topmost lit row.
int lightCells(const Overlay& overlay, const TutorialData& step) {
  bool showsExit = step.textId == text::lessonFirework && !ParallelManager::getSingleton()->getIsParallel();
  LitCells lit = litCells(step);
  // Stays 100 when nothing is lit. Only the mascot layouts that stand over a row use the value.
  int topRow = 100;
  for (std::pair place : lit) {
    Cell cell{float(place.first), float(place.second)};
    topRow = std::min(topRow, place.second);
    if (showsExit && cell == Cell{4, 8}) {
      lightHalfCell(overlay, cell);
      continue;
    }
    // Rows grow downwards, so (0, 1) is the cell below. A halved exit still counts as lit here:
    // the outline of column 4, row 7 opens towards row 8.
    auto isLit = [&](int right, int down) { return lit.contains({place.first + right, place.second + down}); };
    tutorials().addTile(cell.col, cell.row, overlay.holes, false);
    outlineCell(overlay,
                tutorials().selectSprite(isLit(1, 0), isLit(0, 1), isLit(-1, 0), isLit(0, -1), isLit(1, 1),
                                         isLit(-1, 1), isLit(-1, -1), isLit(1, -1)),
                cell);
  }
  return topRow;
}

// The engine refuses every swap but the taught one, so only the boosters need to be covered.
void buildBoardStep(const Overlay& overlay, const TutorialData& step) {
  bool onlyTells = step.type == TUTORIAL_INFO;
  // An explanation swallows touches everywhere. During a forced move a touch at height 74 is
  // swallowed and one at 75 passes to the board.
  swallowTouches(overlay.dim, [=](Vec2 at) { return onlyTells || at.y < boosterBarTop; });
  lightHud(overlay, step);
  // Has to come before the speech, as some layouts place the mascot by the topmost lit row.
  int topRow = lightCells(overlay, step);
  if (step.withPanel) tutorials().addTin(step.layout, overlay.top, step, topRow);
  if (auto& hand = step.hand; hand.fromColumn >= 0)
    tutorials().addHand(hand.fromColumn, hand.fromRow, hand.toColumn, hand.toRow, overlay.top);
}

// Both return the area in which touches pass.
Rect lightButton(const Overlay& overlay, const BarBooster& booster) {
  addSprite(overlay.top, "activeBoosterInnerShadow.png", buttonPoint(booster), {.z = -1, .scale = 1.06f});
  // The picture that cuts the hole also gives the touch area, so what is bright and what can be
  // touched agree.
  return addSprite(overlay.holes, "activeBooster.png", buttonPoint(booster))->box();
}

Rect lightTarget(const Overlay& overlay, Cell cell, const char* frame) {
  outlineCell(overlay, make<Sprite>(frame), cell);
  return addSprite(overlay.holes, wholeHole, hudPoint(cell), {.scale = runningBoard()->scale})->box();
}

// The cells must come in the order used here: none are read for the undo, three for the glove and
// one for the others. `at` throws if the step lists too few.
void buildBoosterStep(const Overlay& overlay, const TutorialData& step, const BarBooster& booster) {
  auto cell = [&](size_t i) { return Cell{float(step.columns.at(i)), float(step.rows.at(i))}; };
  tutorials().addTin(step.layout, overlay.top, step, -1);
  std::vector<Rect> open{lightButton(overlay, booster)};
  if (step.type == TUTORIAL_UNDO) {
    // Dark from the start: the fade in showTutorial then runs from 200 to 200 and changes nothing.
    overlay.dim->opacity = dimOpacity;
  } else {
    open.push_back(lightTarget(overlay, cell(0), closedFrame));
  }
  if (step.type == TUTORIAL_GLOVE) {
    open.push_back(lightTarget(overlay, cell(1), frameOpenBelow));
    // The third cell is lit but not added to `open`, so touches on it are swallowed. Only the
    // button and the first two cells react.
    lightHalfCell(overlay, cell(2));
  }
  // `open` is copied into the handler, as the local list is gone by the time of the first touch.
  swallowTouches(overlay.dim,
                 [=](Vec2 at) { return std::ranges::none_of(open, [&](const Rect& area) { return area.has(at); }); });
}

}  // namespace

void TutorialManager::showTutorial(TutorialData* step) {
  // Repeated calls with the same step neither report nor build again. A null step is accepted only
  // while `currentStep` is null too; otherwise it would be dereferenced below.
  if (std::exchange(currentStep, step) == step) return;
  report(step->step, shown);
  lockGear();
  Scene* running = stage::scene();
  if (!running || !runningBoard() || step->type > TUTORIAL_GLOVE) return;

  const BarBooster* booster = boosterTaught(step->type);
  Overlay overlay;
  if (booster) {
    buildBoosterStep(overlay, *step, *booster);
  } else {
    buildBoardStep(overlay, *step);
  }
  running->add(make<Cutout>(overlay.holes, booster ? 0.1f : 0.05f), 90, TUTORIAL_SPOTLIGHT_TAG)->add(overlay.dim);
  running->add(overlay.top, 91, TUTORIAL_TOP_TAG);
  overlay.dim->run(fadeTo(dimOpacity, 0.5f));
  // addArrow finds the top layer by its tag on the scene, so it must follow the adding of that
  // layer.
  if (booster) addArrow(pointerOverButton(*booster));
}

// Leaves the darkness and the lit cells on screen and takes away just the sliding hand. The layers
// go with removeTutorialLayers, which also unlocks the gear after the last step.
void TutorialManager::finishMoveStep() {
  if (pendingSteps.empty()) return;
  reportFirstStep(done);
  pendingSteps.pop_front();
  removeArrowScissor();
}

void TutorialManager::removeTutorial() {
  // Without an overlay nothing is dropped, so a second call in a row cannot use up the next step.
  if (!removeOverlay()) return;
  reportFirstStep(done);
  if (!pendingSteps.empty()) pendingSteps.pop_front();
  if (pendingSteps.empty()) unlockGear();
}

void TutorialManager::removeTutorialLayers() {
  removeOverlay();
  if (pendingSteps.empty()) unlockGear();
}

// Ends the whole lesson, not just the step on screen: later steps are dropped without a report of
// their own.
void TutorialManager::clearAllTutorials(Node*) {
  // Must be read before the queue is cleared, or it would be false each time.
  bool onlyTold = firstStepIs(TUTORIAL_INFO);
  removeOverlay();
  reportFirstStep(skipped);
  pendingSteps.clear();
  unlockGear();
  GameScene* board = runningBoard();
  if (board) board->removeTutorialTiles();
  // Counterpart of the "forcetut" commands that prepareTutorialsK3Vantorel sends when it queues
  // the steps.
  apij2c("skiptut");
  if (board && onlyTold) board->enableCallback();  // starts the hints, which an explanation holds back
}

void TutorialManager::startHintGame(Node*) {
  if (GameScene* board = runningBoard(); board && !firstStepIs(TUTORIAL_INFO)) board->startHint();
}
