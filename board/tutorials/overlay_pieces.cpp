// What the overlay of a lesson is made of: the mascot's speech, holes, outlines, hands and target marks.
#include <algorithm>
#include <utility>

#include "app/kit/kit.h"
#include "app/kit/speech.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

using Screen = MultiResolutionData;

// Children of the top layer; a target mark's two parts add its kind
constexpr int POINTER_TAG = 123, HAND_TAG = 124, MARK_TAG = 125, MARK_GLOW_TAG = 225;
// Shared by addTin and changeText, so that a replaced text wraps at the same width as the first
// one.
constexpr float speechWidth = 190;
// Marks take the tags 125 to 128 and their glows 225 to 228. A kind of 4 or more would not be
// found by removeGlowTarget.
constexpr int markKinds = 4;

// Null while no overlay is on screen, so the functions that go through it do nothing then. The
// default argument is evaluated at each call and so follows a change of scene.
Node* topLayer(Node* parent = stage::scene()) { return parent ? parent->child(TUTORIAL_TOP_TAG) : nullptr; }

void removeFromTopLayer(int tag) {
  if (Node* top = topLayer()) top->remove(tag);
}

Vec2 mascotPoint(int layout, Size mascot, int topRow) {
  // Heights count upwards from the point of the topmost lit row; the distance from the left stays
  // 60.
  auto overRow = [=](float height) { return Vec2{60, hudPoint({0, float(topRow)}).y + height}; };
  switch (layout) {
    case 0:
      return Screen::leftTop(mascot, {8, -25});
    case 1:
      return Screen::LeftBottom(mascot, {8, 25});
    case 3:
      return Screen::leftCenter(mascot, {8, -60});
    case 4:
      return overRow(60);
    case 5:
      // With row 0 lit the mascot goes 100 below that row's point, as there is little room above
      // the board; for other rows it goes 90 above.
      return overRow(topRow == 0 ? -100 : 90);
    case 7:
      return Screen::leftCenter(mascot, {8, -15});
    case 8:
      return Screen::leftCenter(mascot, {8, 90});
    case 9:
      return Screen::LeftBottom(mascot, {8, 75});
    case 10:
      return Screen::leftTop(mascot, {8, -40});
    case 11:
      return overRow(120);
    case 12:
      return Screen::leftCenter(mascot, {10, 55});
    case 13:  // between lit cells in the upper and in the lower rows
      // Row 4.5 is the middle between rows 4 and 5.
      return {60, hudPoint({0, 4.5f}).y + 5};
    default:
      return Screen::leftCenter(mascot, {10, 25});
  }
}

// These fill the box to its very edge.
bool isCrowded(TextId speech) {
  enum { german = 2, spanish = 3, french = 5 };
  constexpr std::pair<int, TextId> crowded[] = {{german, text::lessonDucks},      {german, text::lessonGiftBomb},
                                                {spanish, text::lessonDonut},     {spanish, text::lessonStriped},
                                                {spanish, text::lessonPanda},     {spanish, text::lessonUndo},
                                                {french, text::lessonRowCleaner}, {french, text::lessonDonut}};
  // Language and speech must both match. A missing language setting reads as 1, which is in none
  // of the pairs, so nothing is shrunk then.
  return std::ranges::count(crowded, std::pair{store::get(key::language, 1), speech}) > 0;
}

// Takes the board's scale so that the hole fits a cell, or 1 without a board. It fades in as long
// as the outlines do.
Sprite* addHole(Node* parent, const char* frame, Cell cell) {
  Node* board = OLayer::current();
  auto* hole = addSprite(parent, frame, hudPoint(cell),
                         {.scale = board ? board->scale.x : 1, .opacity = 0, .colour = colour::black});
  hole->run(fadeTo(200, 0.5f));
  return hole;
}

struct OutlinePiece {
  int frame;  // -1: none
  bool flipX = false, flipY = false;
};

// A cell with lit neighbours on all four sides has no edge to draw, but still gets an empty
// sprite, because selectSprite may have to hang inner corners on it.
Sprite* newOutline(OutlinePiece piece) {
  auto* sprite =
      make<Sprite>(piece.frame < 0 ? "empty.png" : "pastourmas/tileblur" + std::to_string(piece.frame) + ".png");
  sprite->flipX = piece.flipX;
  sprite->flipY = piece.flipY;
  return sprite;
}

// Open towards the lit neighbours, closed towards the others.
OutlinePiece sidesOf(bool right, bool below, bool left, bool above) {
  // Rows: no lit neighbour beside it, one, both. Columns: the same above and below.
  constexpr int frames[3][3] = {{0, 1, 6}, {2, 3, 4}, {7, 5, -1}};
  constexpr int cornerFrame = 3, underlineFrame = 5;  // drawn the other way round than the rest
  // The sums count lit neighbours per axis, and flips tell which side is meant. Lit right and
  // below gives frames[1][1], the corner frame 3, unflipped. Lit on the right only gives
  // frames[1][0], frame 2, mirrored, because it is drawn open to the left.
  int frame = frames[left + right][above + below];
  // A flip is needed only when exactly one of the two opposite neighbours is lit; with none or
  // both the picture is the same either way.
  return {.frame = frame,
          .flipX = left != right && (frame == cornerFrame ? left : right),
          .flipY = above != below && (frame == underlineFrame ? below : above)};
}

Sprite* addHandPicture(Node* parent, Vec2 at, Vec2 anchor, int tag) {
  return addSprite(parent, "hint_hand.png", at, {.tag = tag, .anchor = anchor, .scale = 0.8f});
}

}  // namespace

void TutorialManager::addTin(int layout, Node* parent, const TutorialData& step, int topRow) {
  Node* box = addTeacher(parent, mascotPoint(layout, teacherSize(), topRow), step.text, speechWidth);
  // Multiplies the scale that the speech already has, so it shrinks by 5 percent whatever that
  // was.
  if (Node* speech = box->child(SPEECH_TAG); isCrowded(step.textId)) speech->scale = speech->scale.x * 0.95f;

  // A booster's lesson cannot be skipped, and the move before the undo belongs to one.
  auto end = [this] { clearAllTutorials(); };
  // Both buttons run clearAllTutorials, so "Continue" also drops whatever steps are left.
  if (step.type == TUTORIAL_INFO) {
    addSpeechButton(box, localisedText(text::lessonContinue), "green_button.png", end);
  } else if (step.type == TUTORIAL_MOVE && step.textId != text::lessonAnyMove) {
    addSpeechButton(box, localisedText(text::skip), "blue_button.png", end);
  }
}

void TutorialManager::changeText(const std::string& text) {
  // There is no box to write into without an overlay, or when the step was built without its
  // panel.
  Node* box = topLayer() ? topLayer()->child(SPEECH_BOX_TAG) : nullptr;
  if (box) typeSpeech(box, text, speechWidth, 0);
}

void TutorialManager::tinPopCallback(Node*) {
  // The exchange lets the sound play once per queueing; prepareTutorialsK3Vantorel sets the flag
  // again.
  if (std::exchange(letsPlaySoundPending, false)) playSound("letsplay");
}

void TutorialManager::addTile(float column, float row, Node* parent, bool touchable) {
  Sprite* tile = addHole(parent, "pastourmas/tilenew.png", {column, row});
  // A touchable tile takes the touches that hit it and lets the others through. The step overlay
  // passes false and leaves that choice to its dark layer.
  if (touchable) tile->listen({.began = [=](Touch touch) { return tile->hit(touch.at); }, .swallow = true});
}

void TutorialManager::addTileHalf(float column, float row, Node* parent) {
  addHole(parent, "pastourmas/tilenewhalf.png", {column, row});
}

// Works in two passes: the four direct neighbours choose the edges, then the diagonals add inner
// corners.
Sprite* TutorialManager::selectSprite(bool right, bool below, bool left, bool above, bool belowRight, bool belowLeft,
                                      bool aboveLeft, bool aboveRight) {
  constexpr int innerCorner = 8;
  Sprite* outline = newOutline(sidesOf(right, below, left, above));
  // outlineCell fades just the outline itself; the corners are its children and would otherwise
  // not fade along.
  outline->passOpacity = true;
  auto addCorner = [&](OutlinePiece corner) { outline->add(newOutline(corner))->position = outline->centre(); };
  // An inner corner is due where two adjoining sides are lit but the cell between them is dark.
  // With (2,3), (3,3) and (2,4) lit, cell (2,3) gets one at its lower right, the corner picture
  // flipped both ways.
  if (above && left && !aboveLeft) addCorner({.frame = innerCorner});
  if (above && right && !aboveRight) addCorner({.frame = innerCorner, .flipX = true});
  if (below && left && !belowLeft) addCorner({.frame = innerCorner, .flipY = true});
  if (below && right && !belowRight) addCorner({.frame = innerCorner, .flipX = true, .flipY = true});
  return outline;
}

void TutorialManager::addHand(int fromColumn, int fromRow, int toColumn, int toRow, Node* parent) {
  Vec2 from = hudPoint({float(fromColumn), float(fromRow)}), to = hudPoint({float(toColumn), float(toRow)});
  Sprite* hand = addHandPicture(parent, from, {0.2f, 0}, HAND_TAG);
  hand->opacity = 0;
  // The hand must be put back at the start in each round, as the slide leaves it at the target.
  // Being transparent at first, it does not show during the opening delay.
  hand->run(forever(delay(0.95f), place(from), all(seq(flash(0.05f, 0.6f, 0.15f), delay(0.25f)), moveTo(to, 0.6f))));
}

void TutorialManager::addArrowScissor() {
  Node* top = topLayer();
  // Shares its tag with the hand of addHand, so there is one sliding hand at most, and
  // removeArrowScissor removes either.
  if (!top || top->child(HAND_TAG)) return;
  Vec2 from = boardPoint({2, 7}) + Vec2{0, 30}, to = boardPoint({6, 7}) + Vec2{10, 30};
  Sprite* hand = addHandPicture(top, from, {0.5f, 0.5f}, HAND_TAG);
  hand->opacity = 0;
  hand->run(forever(place(from), all(seq(flash(0.1f, 1.3f, 0.1f), delay(1)), moveTo(to, 1.3f))));
}

void TutorialManager::removeArrowScissor() { removeFromTopLayer(HAND_TAG); }

void TutorialManager::addArrow(Vec2 point, Node* parent) {
  Node* top = parent ? topLayer(parent) : topLayer();
  // A second call is ignored while a pointer exists, even for another point; removeArrow has to
  // come first. `parent` is where the top layer is looked up, not what the pointer is added to.
  if (!top || top->child(POINTER_TAG)) return;
  addHandPicture(top, point, {0.4f, 0}, POINTER_TAG)
      ->run(forever(moveBy({0, -5}, 0.3f).easeIn(2), moveBy({0, 5}, 0.3f).easeIn(2)));
}

void TutorialManager::removeArrow() { removeFromTopLayer(POINTER_TAG); }

void TutorialManager::addGlowTarget(int kind, Vec2 point) {
  Node* top = topLayer();
  // No mark is added while the bouncing pointer is shown.
  if (!top || top->child(POINTER_TAG)) return;
  Rgb tint = kind == 2 ? SharedGameData::GIFTS_YELLOW_ : kind == 3 ? SharedGameData::GIFTS_BLUE_ : colour::white;
  addTargetMarker(top, point, MARK_TAG + kind, MARK_GLOW_TAG + kind, tint);
}

void TutorialManager::removeGlowTarget() {
  // Tries every kind, so the caller need not remember which marks it added.
  for (int kind = 0; kind < markKinds; ++kind) {
    removeFromTopLayer(MARK_TAG + kind);
    removeFromTopLayer(MARK_GLOW_TAG + kind);
  }
}

float TutorialManager::getBoosterPositionY() { return SharedGameData::getSingleton()->useSafeArea ? 46 : 23; }
