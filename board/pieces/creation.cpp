// Pieces come onto the board, are found on it, and are all taken off again.

#include "app/kit/kit.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

void addEditorArrow(GameScene& board, TypeSpecial direction, int id) {
  object* arrow = object::create("emitters/arrow.png", kind::editorArrow, mark::none, "", 0);
  if (!arrow) return;
  arrow->rotation = mark::turnOf(direction);
  arrow->scale = 0.25f;  // the picture would cover the piece that is being edited
  board.add(arrow, order::editorArrow, id);
}

int startValue(std::string_view word, Type type, TypeSpecial special) {
  // For these two the number follows directly after the first character.
  if (type == kind::bridge || type == kind::conveyor) return toInt(word.substr(1));
  const int counter = counterOf(word, type, special).value_or(0);
  // A whirl whose word is longer than four characters starts one higher than its counter: 3
  // becomes 4.
  return type == kind::whirl && word.size() > 4 ? counter + 1 : counter;
}

// The part of a picture that other pieces pass in front of, or behind.
struct OtherHalf {
  std::string_view of;
  const char* frame;
  int z;
};
constexpr OtherHalf otherHalves[] = {
    {"emitters/emitter_out.png", "emitters/emitter_out_back.png", order::emitterBack},
    {"emitters/teleport_in.png", "emitters/teleport_in_up.png", order::emitterBack},
    {"emitters/teleport_out.png", "emitters/teleport_out_up.png", order::emitterBack},
    {"object$.png", "object$hole.png", order::burrowHole},
    {"object$1.png", "object$hole.png", order::burrowHole},
    {"beaver_nest.png", "beaver_nest_up2.png", order::nestFront},
};

Node* addOtherHalf(GameScene& board, const object& piece, const OtherHalf& half) {
  const bool hole = piece.type == kind::burrow;
  object* other = object::create(half.frame, hole ? kind::burrowHole : piece.type, piece.typeSpecial, "", piece.value);
  if (!other) return nullptr;
  // piece() and killMonsters walk through board.pieces and would take the half for a piece in its
  // own right.
  std::erase(board.pieces, other);  // it goes with its piece
  return board.add(other, half.z);
}

// Gives the node that createMonster keeps as the piece's companionNode, or null for a piece that
// needs none. The halves are chosen by the name of the picture, not by the type, so a renamed
// frame needs its entry in otherHalves changed too.
Node* addCompanion(GameScene& board, const object& piece) {
  if (piece.type == kind::magnet) {
    auto* plate = addSprite(&board, "magn_plate.png", {}, {.z = piece.z() + 1, .visible = false, .passOpacity = true});
    HelperAdd::addTextTitles(plate, plate->centre(), "0",
                             {.size = 10, .outline = 1, .z = 102, .tag = object::MAGNET_LABEL_TAG});
    return plate;
  }
  if (piece.type == kind::whirl) {
    const Rgb ink = reskinned(Reskin::turntables) ? colour::white : colour::black;
    auto* counter =
        HelperAdd::addTextTitles(&board, {}, piece.value ? std::to_string(piece.value) : "",
                                 {.size = 12, .outlineColour = colour::black, .colour = ink, .z = order::counter});
    counter->passOpacity = true;
    return counter;
  }
  for (const OtherHalf& half : otherHalves)
    if (piece.name == half.of) return addOtherHalf(board, piece, half);
  return nullptr;
}

void stretchConveyor(object& box) {
  const Size cell = SharedGameData::getSingleton()->tileSize;
  // Stretches the box along one axis to just one cell: a picture 50 high in a cell of 70 gets a
  // scale of 1.4. Values 4 to 7 stretch its height, others its width.
  if (box.value >= 4 && box.value <= 7)
    box.scale.y = cell.h / box.size.h;
  else
    box.scale.x = cell.w / box.size.w;
}

}  // namespace

void GameScene::createMonster(std::string_view word, int id, bool lowered) {
  Type type = chooseType(word);
  const TypeSpecial special = chooseSpecialType(word, type);
  std::string frame = chooseSpriteName(word, type, special), label;
  const bool gravityArrow = type == kind::emitter && mark::isGravityArrow(special);
  // In the editor an arrow picture stands in for the field, and nothing is entered in
  // gravityArrows.
  if (gravityArrow && editMode) return addEditorArrow(*this, special, id);

  // The value is read while type is still what the word says, as substituteKind may put another in
  // its place.
  const int value = startValue(word, type, special);
  substituteKind(type, frame);
  if (!Picture::named(frame)) {
    // An unknown word still becomes a piece, with the word as its label, so that the mistake can
    // be seen on the board.
    label = word;
    print("VANTOREL DOES NOT RECOGNIZE THIS TYPE OF OBJECT %s\n", label.c_str());
    frame = "unknown.png";
    type = kind::unknown;
  }
  object* made = object::create(frame, type, special, label, value);
  if (!made) return;
  const bool behind = lowered && type != kind::bunny && type != kind::web2;
  add(made, returnZorder(type, special) + (behind ? order::behindBackdrop : 0), id);
  // The piece must be on the board by now, because a magnet's plate takes its order from the
  // piece's z.
  made->companionNode = addCompanion(*this, *made);

  // Bricks with the same ending are one carrot: "abcd12" joins the group "12", which
  // carrotAwayAnimation later empties as a whole.
  if (type == kind::brick && word.size() > 4) teddyGroups[std::string(word.substr(4))].push_back(id);
  if (type == kind::conveyor) stretchConveyor(*made);
  if (mark::isGravityArrow(special)) {
    // The arrow works unseen; three characters from the third on give its glow index, so "xx012"
    // gives 12.
    made->opacity = 0;
    made->glowIndex = toInt(word.substr(2, 3));
    gravityArrows.push_back(made);
  }
  if (type == kind::tutorialTile) {
    made->colour = colour::black;
    made->visible = false;
  }
  if (special == mark::cake7 || special == mark::cake7Hit) made->position.y += 1;
}

// The newest first: an undo makes a piece again while the old one of that id may still be on its way out.
object* GameScene::piece(int id) const {
  // Pieces are searched before gravity arrows, and an id that neither list holds gives null.
  for (const auto* list : {&pieces, &gravityArrows})
    for (auto candidate = list->rbegin(); candidate != list->rend(); ++candidate)
      if ((*candidate)->tag == id) return *candidate;
  return nullptr;
}

// The two loops rely on dieCallback taking the piece out of its list; if it did not, they would
// not end.
void GameScene::killMonsters() {
  constexpr int burstTags[] = {1122, 1123, 1127, 1124, 1125};
  hudLayer->remove(SHOUT_TAG);
  for (int burst : burstTags) hudLayer->remove(burst);
  resetHint();
  hintIds.clear();
  teddyGroups.clear();
  if (objectivesBoard) objectivesBoard->removeAll();
  while (!pieces.empty()) pieces.back()->dieCallback();
  while (!gravityArrows.empty()) gravityArrows.back()->dieCallback();
  clearBackground();
  // Ids are dealt from 1 again, so the hints and carrot groups had to be cleared above: their old
  // ids would now point at new pieces.
  currentIdCount = 1;
  signalQueue.clear();
}
