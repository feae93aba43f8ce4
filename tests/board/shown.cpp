/*
 * Reads the board twice, from the engine's cell records and from the scene's nodes, and words a
 * mismatch as text, with an empty string for agreement. The records become a map from sprite id to
 * word and cell, against which the sprites' places and looks are held; the HUD labels are compared
 * with the engine's counters. playAndCompare drives this in a loop: await the turn, compare at
 * rest, make a seeded random move, and finally look for nodes left behind. It all works on the one
 * running board and engine, so a board has to be open first.
 */
#include "tests/board/shown.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <random>
#include <set>

#include "board/hud/boosters.h"
#include "board/pieces/piece.h"
#include "engine/glogic.h"
#include "host/board_steps.h"
#include "stage/audio.h"
#include "stage/menu.h"

using namespace stage;

namespace {

struct Held {
  std::string word;  // empty for what only marks a cell
  Cell cell;
};

Cell cellOf(int index) { return {float(gl().xof(index)), float(gl().yof(index))}; }

// The map is keyed by sprite id, so a piece named by several cells appears once, under the last of
// them by index. Ids of zero or below stand for no sprite and are passed over.
std::map<int, Held> heldPieces() {
  const glogic& engine = gl();
  std::map<int, Held> held;
  for (int index = 0; index < engine.ncells; ++index) {
    const cellrec& cell = engine.crec[index];
    auto hold = [&](int id, std::string word) {
      if (id > 0) held[id] = {std::move(word), cellOf(index)};
    };
    for (const layerwords& layer : layers) {
      // The layer is recognised by its address, so the loop has to run by reference; with a copy
      // the test would never hold and papersz would never be used.
      const auto write = &layer == &layers[1] ? papersz : charsz;
      hold(cell.*layer.sprite, write(ic2vantorel(cell.*layer.code), cell.*layer.count));
    }
    // These sprites get no word, so their presence, cell and place are checked later, but not
    // their look.
    for (int id : cell.cornersprite) hold(id, "");
    for (int id : engine.clay[index].decosprite) hold(id, "");
    for (int id : engine.clay[index].retsprite) hold(id, "");
  }
  return held;
}

// What comes and goes on a resting piece, is drawn by chance, or stays on a cannon that has fired.
bool isPassing(const std::string& picture) {
  // The words match anywhere in a name, so a short one like "ray" also drops names that merely
  // contain it. Label texts pass through the same test.
  for (const char* word : {"empty", "glow", "magn_", "closed_eyes", "Lids", "ray", "conv/p", "canon"})
    if (picture.find(word) != picture.npos) return true;
  return false;
}

// A hidden or overlay node drops out with its whole subtree. Opacity multiplies on the way down,
// so 128 under 128 counts as 128 * 128 / 255 = 64, unless a node does not pass it on and its
// children start from 255 again. As the result is a set, the order of children and repeated equal
// parts make no difference.
void collectLook(const Node* node, int passed, std::set<std::string>& look) {
  if (!node->visible || node->tag == object::OVERLAY_TAG) return;
  const int opacity = node->opacity * passed / 255;
  std::string shown;
  if (auto* sprite = dynamic_cast<const Sprite*>(node); sprite && sprite->picture()) shown = sprite->picture().name();
  if (auto* label = dynamic_cast<const Label*>(node)) shown = '"' + label->text() + '"';
  // A direct child of the board carries its piece id as tag, which must differ between the piece
  // and its fresh twin, so it is written as 0. Deeper tags are kept and have to agree.
  if (opacity && !shown.empty() && !isPassing(shown))
    look.insert(shown + compose("#%d", node->parent() == runningBoard() ? 0 : node->tag) +
                (opacity < 255 ? " faint" : ""));
  for (const Node* child : node->children()) collectLook(child, node->passOpacity ? opacity : 255, look);
}

std::string lookOf(const object& piece) {
  std::set<std::string> look;
  collectLook(&piece, 255, look);
  // The walk follows children only, so the companion has to be added by hand.
  if (piece.type == kind::whirl) collectLook(piece.companionNode, 255, look);
  // For a cake, orders of 12 and 40 both read as 40, while 41 still counts as different.
  const int order = piece.type == kind::cake ? std::max(piece.z(), 40) : piece.z();  // a bitten slice keeps its own
  std::string text = compose("kind %d/%d, z %d, %s", piece.type, piece.typeSpecial, order,
                             piece.colour == Rgb{} ? "untinted" : "tinted");
  for (const std::string& part : look) text += ", " + part;
  return text;
}

std::string differenceFromNew(const object& piece, const std::string& word) {
  // The board finds pieces by id, so the spare one must be a number that no engine piece has.
  constexpr int spareId = 1 << 30;
  runningBoard()->createMonster(word, spareId, false);
  object* fresh = runningBoard()->piece(spareId);
  // Both looks and the scale are taken before dieCallback retires the fresh piece, which is not
  // touched afterwards. It has to go before any return, or the next comparison would find it on
  // the board.
  const std::string wanted = lookOf(*fresh), shown = lookOf(piece);
  const Scale scale = fresh->scale;
  fresh->dieCallback();
  if (shown != wanted) return "shows " + shown + " instead of " + wanted;

  // All but plain gifts may breathe or pulse.
  const float leeway = kind::isColour(piece.type) && !piece.typeSpecial ? 0.001f : 0.21f;
  // Against a fresh scale of 1, a plain gift at 1.002 is a fault, while the others may reach 1.2
  // but not 1.22.
  if (std::abs(piece.scale.x - scale.x) > leeway || std::abs(piece.scale.y - scale.y) > leeway)
    return compose("has the scale %f x %f instead of %f", double(piece.scale.x), double(piece.scale.y),
                   double(scale.x));
  return "";
}

std::string differenceOfPiece(int id, const Held& held) {
  const object* piece = runningBoard()->piece(id);
  if (!piece) return "is not on the board";
  if (!(Cell{piece->col, piece->row} == held.cell))
    return compose("believes itself at %f,%f", double(piece->col), double(piece->row));
  // A selected piece moves, so it is judged by its wobble or an armed grapple alone, and the
  // checks of place and look below are skipped.
  if (std::ranges::any_of(gl().actcells, [&](int index) { return gl().crec[index].sprite1 == id; }))
    return piece->running(object::WOBBLE_ACTION) || runningBoard()->grappleArmed ? "" : "does not look selected";
  const float astray = (piece->position - piece->placeAt(held.cell)).length();
  if (astray > (piece->typeSpecial ? 3.1f : 0.01f)) return compose("stands %f points off", double(astray));
  return held.word.empty() ? "" : differenceFromNew(*piece, held.word);
}

// The comparison goes both ways. The first loop finds engine pieces that are missing or wrong on
// the board, the second finds sprites the engine does not know, and also a second sprite under a
// known id, since the lookup by id yields only one of the two.
std::string differenceOfPieces() {
  const GameScene& board = *runningBoard();
  const std::map<int, Held> held = heldPieces();
  for (const auto& [id, piece] : held) {
    if (const std::string fault = differenceOfPiece(id, piece); !fault.empty())
      return compose("piece %d \"%s\" at %d,%d ", id, piece.word.c_str(), int(piece.cell.col), int(piece.cell.row)) +
             fault;
  }
  for (const object* piece : board.pieces) {
    if (!held.contains(piece->tag) || board.piece(piece->tag) != piece)
      return compose("sprite %d %s is no piece of the engine", piece->tag, piece->name.c_str());
  }
  return "";
}

// Each mismatch overwrites the one before, so the last is returned. A missing label reads as
// "nothing" and thereby counts as a fault.
std::string differenceOfCounts() {
  const GameScene& board = *runningBoard();
  const glogic& engine = gl();
  std::string fault;
  auto compare = [&](const std::string& what, const Label* label, int count) {
    const std::string shown = label ? label->text() : "nothing";
    if (shown != std::to_string(count)) fault = what + " shows " + shown + " instead of " + std::to_string(count);
  };
  compare("the score", board.scoreLabel, engine.score);
  // The engine counts moves made, the HUD moves left: with 30 allowed and 12 made, the label has
  // to read 18.
  compare("the count of moves", board.movesLabel, engine.movemax - engine.movecur);
  for (const auto& [code, missing] : missingGoals())
    compare("goal " + code, board.objectivesBoard->child<Label>(code + "label"), missing);
  return fault;
}

std::string describe(const Node* node) {
  auto* sprite = dynamic_cast<const Sprite*>(node);
  if (sprite && sprite->picture()) return sprite->picture().name();
  return node->children().empty() ? "a node" : "a group with " + describe(node->children().front());
}

// A multiset keeps equal descriptions apart, so a second copy of an effect is noticed.
std::multiset<std::string> hudNodes() {
  std::multiset<std::string> nodes;
  for (const Node* node : runningBoard()->hudLayer->children())
    if (!dynamic_cast<const Menu*>(node)) nodes.insert(describe(node));
  return nodes;
}

std::string leftOver(std::multiset<std::string> hudAtStart) {
  const GameScene& board = *runningBoard();
  std::set<const Node*> lasting{board.actionNode, board.backgroundTexture, board.borderTexture};
  for (const auto* list : {&board.pieces, &board.gravityArrows})
    for (const object* piece : *list) lasting.insert({piece, piece->companionNode});
  for (const Node* node : board.children())
    if (!lasting.contains(node)) return describe(node) + " is left on the board";
  // Each node crosses off one entry from the start. If "a node" was there once and is there twice
  // now, the second finds no entry and is reported; nodes that have vanished are not.
  for (const std::string& node : hudNodes())
    if (!hudAtStart.extract(node)) return node + " is left on the HUD";
  return "";
}

// Returns what it did.
std::string takeTurn(Session& session, std::minstd_rand& chance) {
  auto anyCell = [&] { return cellOf(int(chance() % unsigned(gl().ncells))); };
  // With no tutorial step pending, 0 and 1 undo if they can, 0 to 3 otherwise use the drawn
  // booster if it has a word, and 4 swaps by chance. All the rest plays the best move.
  const unsigned choice = chance() % 12;
  const BarBooster& booster = barBoosters()[chance() % barBoosters().size()];
  const bool free = TutorialManager::getSingleton()->pendingSteps.empty();

  if (free && choice < 2 && runningBoard()->undoAvailable) {
    tapBooster(session, ITEM_UNDO);
    return "an undo";
  }
  if (free && choice < 4 && booster.word) {
    tapBooster(session, booster.item);
    const GameScene::BoosterSlot& slot = runningBoard()->slot(booster.item);
    // A glove that is given the same cell twice begins anew.
    for (int pick = 0; pick < 20 && slot.armed && !slot.inUse; ++pick)
      if (runningBoard()->touchEnabled) tapCell(session, anyCell());
    return booster.word;
  }
  if (free && choice == 4) {
    const Cell from = anyCell();
    swapCells(session, from, {from.col + 1, from.row});
    return "a swap by chance";
  }
  playBestMove(session);
  return "a swap";
}

void fillStock() {
  BoosterManager& stock = *BoosterManager::getSingleton();
  for (const BarBooster& booster : barBoosters()) stock.*booster.stock = 99;
  stock.setPowerUpsLockFlags(99);
  runningBoard()->updatePowerUpsLabels();
}

}  // namespace

std::string differenceFromEngine() {
  if (audio::looping()) return "a sound is still looping";
  const std::string fault = differenceOfPieces();
  return fault.empty() ? differenceOfCounts() : fault;
}

std::string differenceAtRest(Session& session) {
  std::string fault = differenceFromEngine();
  // Up to 14 waits of 0.3 seconds give passing looks about 4.2 seconds to settle; a fault that
  // outlasts them is returned.
  for (int tries = 0; tries < 14 && !fault.empty(); ++tries) {
    session.pass(0.3f);
    fault = differenceFromEngine();
  }
  return fault;
}

std::string playAndCompare(Session& session, int turns, unsigned seed) {
  // This generator is fixed by the standard and its draws are reduced with %, so a seed gives the
  // same numbers with any standard library.
  std::minstd_rand chance(seed);
  fillStock();
  session.passUntil([] { return gl().gostarted || runningBoard()->touchEnabled; });
  // The wait above ends on whichever comes first, so touches enabled before the engine has started
  // are a fault.
  if (!gl().gostarted) return "the turn was handed over under the banner";

  std::multiset<std::string> hudAtStart;
  std::string last = "the start";
  for (int turn = 0; awaitTurn(session); ++turn) {
    if (!turn) hudAtStart = hudNodes();
    const std::string fault = differenceAtRest(session);
    if (!awaitTurn(session)) break;  // a loss is told after the turn has come back
    if (!fault.empty()) return compose("turn %d, after %s: ", turn, last.c_str()) + fault;
    // With turns at 2, the board is compared at turns 0, 1 and 2 and two moves are made in
    // between.
    if (turn == turns) {
      session.pass(30);
      return leftOver(hudAtStart);
    }
    last = takeTurn(session, chance);
  }
  // Reached when the level has ended; leftovers are not looked for then.
  return "";
}
