// Building the HUD: the top board with moves, score, shelf and goals, and the strip behind the boosters.
#include <algorithm>

#include "app/kit/kit.h"
#include "app/settings_panel.h"
#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "board/scene/game_scene.h"
#include "economy/parallel_events.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

using Screen = MultiResolutionData;

constexpr Rgba numberShadow{0, 0, 0, 120};

// Returns the middle of its lower edge.
Vec2 addTopBoard(Node* hud) {
  bool night = inCollectingEvent();
  const char* frame = night ? "firework/backouin.png" : "backgroundHud.png";
  // Measured on the plain frame even when the safe area's picture is drawn, so the shelf and the
  // goals, which hang on the returned point, follow the plain frame in both cases.
  Size size = frameSize(frame);
  Vec2 at = Screen::CenterTop(size);
  if (SharedGameData::getSingleton()->useSafeArea) {
    addSprite(hud, night ? "firework/backouinpattent.png" : "backgroundHud2.png", Screen::CenterTopGameScene(size));
  } else {
    addSprite(hud, frame, at);
  }
  return {at.x, at.y - size.h / 2};
}

// Mirrored downwards, for screens that go on below the safe area.
void addBottomStrip(Node* hud) {
  constexpr const char* tile = "powerUpsBoard.png";
  Node* strip = hud->add(make<Node>());
  strip->position = Screen::LeftBottom({});
  // A notch lifts the boosters even where nothing is cut off the bottom.
  strip->position.y = std::max(strip->position.y, buttonPoint(barBoosters().front()).y - frameSize(tile).h / 2);
  // Each pair meets at the strip's zero line: the upright tile stands on it and the flipped one
  // hangs from it, so the picture runs on through the seam.
  for (int i = 0; i < 15; ++i) {
    Vec2 at{float(i) * frameSize(tile).w, 0};
    addSprite(strip, tile, at, {.anchor = {0, 0}});
    addSprite(strip, tile, at, {.anchor = {0, 1}, .flipY = true});
  }
}

// Any letter but these three gives pink.
const char* paintOf(char gift) {
  if (gift == kind::blue) return "blue";
  if (gift == kind::orange) return "orange";
  return gift == kind::green ? "green" : "pink";
}

// Returns the counter on its front.
Label* addEventChest(Node* shelf, char gift) {
  // A point on the shelf's upper edge, a little left of the middle; the chest, the gift and the
  // counter are all placed from it.
  Vec2 top = shelf->size.at(0.49f, 1);
  if (ParallelManager::getSingleton()->getParallelEventNum() == EVENT_FIREWORK) {
    const std::string paint = paintOf(gift);
    addSprite(shelf, "firework/" + paint + "Chest.png", top + Vec2{0, 13});
    addSprite(shelf, "firework/" + paint + "_close2.png", top + Vec2{0, 36});
  } else {
    addSprite(shelf, "moon/objectsBox.png", top + Vec2{0, 13});
  }
  addSprite(shelf, std::string("object") + gift + ".png", top + Vec2{-7, 13}, {.scale = 0.5f});
  // Anchored at its right edge, so a longer number grows to the left. collectForEvent rewrites it
  // as gifts come in.
  return HelperAdd::addTextTitles(shelf, top + Vec2{13, 10}, "0",
                                  {.size = 11, .outline = 1, .z = 1, .anchor = {1, 0.5f}});
}

Node* addHungryPanda(Node* shelf, bool withPancakes) {
  Node* panda = HelperAdd::addPanda(shelf, shelf->size.at(0.49f, 1), true);
  if (withPancakes) {
    addSprite(shelf, "pancakes.png", shelf->size.at(0.37f, 1.3f), {.scale = 0.8f});
    addSprite(shelf, "jam-jar.png", shelf->size.at(0.61f, 1.22f), {.scale = 0.9f});
  }
  return panda;
}

// The turn back is as wide as the turn out, so the angle does not drift however long it rocks; one
// round takes 2.25 seconds.
Action rocking(float wait, float degrees) {
  return after(wait, forever(rotateBy(degrees, 1), rotateBy(-degrees, 1.25f)));
}

// The first rise begins at one random spot. After each rise the bubble jumps to a second one, its
// home, and climbs from there ever after. Waits of 1 to 10 seconds and rises of 5 to 20 keep the
// ten bubbles out of step.
void addBubble(Node* bath) {
  auto draw = SharedGameData::RandomFloat;
  Vec2 middle = bath->centre();
  Vec2 home = middle + Vec2{draw(-50, 50), 0};
  Vec2 start = middle + Vec2{draw(-50, 50), 0};
  float scale = draw(0.5f, 1);
  float wait = draw(1, 10);
  float seconds = draw(5, 20);
  float height = draw(100, 150);
  auto* bubble = addSprite(bath, "bathBubble.png", start, {.z = -1, .scale = scale});
  bubble->run(after(wait, forever(moveBy({0, height}, seconds).easeOut(2), place(home))));
  // The second half goes to an absolute scale, so each round ends at the size that was drawn and
  // nothing adds up.
  bubble->run(forever(scaleBy(scale + 0.05f, 1.5f).easeInOut(2), scaleTo(scale, 0.8f).easeInOut(2)));
}

// Returns the mascot who sits in it.
Node* addBath(Node* shelf) {
  auto* bath = addSprite(shelf, "bath.png", shelf->size.at(0.49f, 1), {.anchor = {0.5f, 0.2f}, .scale = 0.8f});
  // The seat's scale multiplies the mascot's own instead of replacing it. It shrinks her position
  // too: 0.8 and 0.5 of the bath come out at 0.56 and 0.35.
  Node* seat = bath->add(make<Node>(), -1);
  seat->scale = 0.7f;
  Node* mascot = HelperAdd::addSpineVippa(seat, bath->size.at(0.8f, 0.5f));
  addSprite(bath, "objecte@.png", bath->size.at(0.35f, 0.85f), {.z = -1, .scale = 0.6f})->run(rocking(0.4f, 5));
  addSprite(bath, "objectf@.png", bath->size.at(0.75f, 0.77f), {.z = -1, .scale = 0.6f, .flipX = true})
      ->run(rocking(0.9f, -5));
  for (int i = 0; i < 10; ++i) addBubble(bath);
  return mascot;
}

Node* addMascot(Node* shelf) {
  Node* mascot = HelperAdd::addSpineVippa(shelf, shelf->size.at(0.49f, 0.3f));
  mascot->scale = 0.74f;  // her ears stay on the screen
  return mascot;
}

Bar* addBar(Node* back, const char* frame, Vec2 offset, float percent) {
  auto* bar = back->add(make<Bar>(Picture::named(frame)), 1, 1);
  bar->position = back->centre() + offset;
  bar->percent = percent;
  return bar;
}

// showBossHealth finds the bar through these two names, and it starts full.
Node* addBossWithHealth(Node* shelf) {
  Node* boss = HelperAdd::addBoss(shelf, shelf->size.at(0.49f, 1));
  auto* back = addSprite(shelf, "Boss/healthBar.png", {shelf->size.w * 0.49f, 10}, {.z = 3, .name = "progressBack"});
  addBar(back, "Boss/health.png", {6, 0}, 100)->name = "progressBar";
  return boss;
}

// The first case that fits gets the shelf, so the order is a ranking: in a level that collects
// gifts the chest stands there even if a boss is active, and then there is no health bar. Neither
// the fountain nor the chest sets shelfCharacter.
void fillShelf(GameScene& board, Node* shelf) {
  const LevelMeta& level = *SharedGameData::getSingleton()->levelMeta;
  if (level.bossValues[0] == GameScene::WEB_FOUNTAIN) {
    board.addWebFountain(shelf->size.at(0.48f, 0.5f), shelf);
  } else if (char gift = chestColour()) {
    board.eventCounterLabel = addEventChest(shelf, gift);
  } else if (board.bossActive) {
    board.shelfCharacter = addBossWithHealth(shelf);
  } else if (level.goalKind >= GOAL_KIND_TEDDIES && level.goalKind <= GOAL_KIND_CAKES) {
    board.shelfCharacter = addHungryPanda(shelf, level.goalKind == GOAL_KIND_JAM);
  } else if (level.mainIcon == "gamePlayIcons/snails.png") {
    board.shelfCharacter = addBath(shelf);
  } else {
    board.shelfCharacter = addMascot(shelf);
  }
}

void addScoreBar(GameScene& board, Node* scoreBoard) {
  auto* back = addSprite(scoreBoard, "scoreProgressBack.png", scoreBoard->size.at(0.5f, 0.25f));
  board.scoreBar = addBar(back, "scoreBar.png", {}, 0);
  const auto& starScores = SharedGameData::getSingleton()->starScores;
  for (size_t i = 0; i < starScores.size(); ++i) {
    // The last star stands at the end of the bar and the others in proportion: scores of 100, 200
    // and 400 give 0.25, 0.5 and 1. Without a last score they stand at each third.
    float share = starScores.back() > 0 ? starScores[i] / starScores.back() : float(i + 1) / 3;
    Vec2 at = back->size.at(share, 0.5f) + Vec2{-3, 1};
    addSprite(back, "starBase.png", at, {.z = 2});
    // The lit star lies invisible over its base until setScore fades it in.
    board.starMarks[i] = addSprite(back, "starScore.png", at, {.z = 3, .opacity = 0});
  }
}

void addMovesAndScore(GameScene& board) {
  auto* moves =
      addSprite(board.hudLayer, "movesBoard.png", Screen::leftTop({40, 0}, {-10, 0}), {.z = 20, .anchor = {0, 1}});
  board.movesLabel = HelperAdd::addTextTitles(moves, moves->size.at(0.5f, 0.25f), "0", {.size = 22, .z = 1});
  board.movesLabel->setShadow(numberShadow, {-0.5f, -2});

  // Hangs from the lower edge of the moves board and, being its child, moves along with it.
  auto* score = addSprite(moves, "scoreBoard.png", moves->size.at(0.5f, 0), {.z = -1, .anchor = {0.5f, 1}});
  board.scoreLabel = HelperAdd::addText(score, {score->size.w / 2, moves->size.h * 0.42f}, "0", {.size = 10, .z = 1});
  board.scoreLabel->setShadow(numberShadow, {-0.25f, -1});
  addScoreBar(board, score);
}

}  // namespace

// The top board comes first because its lower edge places the shelf and the goals. bossActive and
// the level's data must be set by now, as they decide what goes on the shelf; goals can be added
// only once objectivesBoard exists.
void GameScene::initInterface() {
  Vec2 lowerEdge = addTopBoard(hudLayer);
  addBottomStrip(hudLayer);
  // showBossHealth looks the shelf up by this name.
  fillShelf(*this, addSprite(hudLayer, "shelf.png", lowerEdge, {.z = 10, .name = "shelf"}));
  addMovesAndScore(*this);
  // Its lower right corner is fixed, 8 in from the screen's edge and 5 above the top board's lower
  // edge.
  objectivesBoard = addSprite(hudLayer, "objectivesBoard.png", {Screen::rightTop({}).x - 8, lowerEdge.y + 5},
                              {.z = 20, .anchor = {1, 0}});
  Settings::create(hudLayer, Settings::onBoard);
}
