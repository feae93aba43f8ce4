// The events that name a piece: each finds it and starts its look. An event of a missing piece plays nothing.
#include <cmath>
#include <utility>

#include "app/kit/kit.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// May return null after logging the event's name, so callers test the result before they use it.
// Events that look up their piece with piece() instead skip a missing one without this log entry.
object* expected(const GameScene& board, int id, const char* event) {
  object* found = board.piece(id);
  if (!found) logf("error on %s Monter null pointer", event);
  return found;
}

object::SwapMode swapMode(int flag) { return flag ? object::UNDER : object::OVER; }

// For the achievements.
void countRemoval(Type type, TypeSpecial special) {
  SharedGameData& game = *SharedGameData::getSingleton();
  // A coloured piece counts as matched if it has no special or one of the three listed; a coloured
  // piece with another special changes no match counter.
  if (kind::isColour(type) && (!special || mark::oneOf(special, "+-|")))
    game.setMatchCounter(game.getMatchCounter() + 1);
  for (Type blocker : {kind::wall, kind::movingWall, kind::goldenWall, kind::goldenMovingWall, kind::bunny, kind::cage,
                       kind::web, kind::cover, kind::smoke, kind::ice})
    if (type == blocker) game.setBlockCounter(game.getBlockCounter() + 1);
}

// A bunny leaves its hat at `hat` for the cell `landing`.
void conjureBunny(GameScene& board, const object* hat, const object* bunny, Route route, float wait) {
  // The sprite removes itself at the end, so nobody has to keep it. After the wait the bubble
  // takes 0.3 + 0.1 + 0.1 = 0.5 and the hat 0.1 + 0.2 + 0.1 = 0.4.
  auto flash = [&](Sprite* sprite, float size, float grow, float hold) {
    sprite->run(after(wait, all(fadeIn(grow), scaleTo(size, grow)), delay(hold), fadeOut(0.1f), removeSelf()));
  };
  if (bunny) {
    flash(addSprite(board.hudLayer, "bunnyBubble.png", hudPoint(route.to), {.z = 10, .scale = 0.f, .opacity = 0}), 1.6f,
          0.3f, 0.1f);
  }
  if (hat) {
    // One step below the hat piece in z, and anchored at its bottom edge, so that it grows upwards
    // from behind the hat.
    flash(addSprite(&board, "activeHat.png", boardPoint(route.from) + Vec2{0, 10},
                    {.z = hat->z() - 1, .anchor = {0.5f, 0}, .scale = 0.f, .opacity = 0}),
          1, 0.1f, 0.2f);
  }
}

// The armed flags are read now and the flight starts later, so disarming the booster during the
// wait does not change which flight is played. With nothing armed the method does nothing.
void flyArmedBooster(GameScene& board, Cell target, When when) {
  void (GameScene::*flight)(float, float, float) = nullptr;
  if (board.mineBugArmed) {
    flight = &GameScene::animateMineBug;
  } else if (board.rowArmed || board.columnArmed) {
    // Restarts the count that launchRocket reads, so the next two forward rockets are taken as the
    // booster's own.
    board.rocketCount = 0;
    flight = board.rowArmed ? &GameScene::animateRow : &GameScene::animateColumn;
  } else if (board.kindArmed) {
    flight = &GameScene::animateKind;
  } else {
    return;
  }
  // The target and the times are copied because this call has returned by the time the action
  // runs; the board is held by reference and must still exist then.
  board.actionNode->run(after(when.wait(), [=, &board] { (board.*flight)(target.col, target.row, when.seconds()); }));
}

// Needs both pieces, and the second must be a magnet. The three board fields are set at once,
// while the snail's own movement waits for its start.
void catchAtMagnet(GameScene& board, object* snail, object* magnet, Route route, When when) {
  if (!snail || !magnet || magnet->type != kind::magnet) return;
  board.snailAtMagnet = true;
  board.magnetPiece = magnet;
  board.snailPiece = snail;

  // Gives 4 with the sign of the distance, or 0 when there is none: a way of (-90, 0) pulls the
  // snail by (-4, 0).
  auto pull = [](float distance) { return distance == 0 ? 0 : std::copysign(4.f, distance); };
  const Vec2 way = boardPoint(route.to) - snail->position;
  // The turns of 5, -10 and 5 add up to 0, so the endless swing does not drift.
  snail->run(after(when.wait(), moveBy({pull(way.x), pull(way.y)}, 0.2f), delay(0.1f),
                   forever(rotateBy(5, 0.1f), rotateBy(-10, 0.2f), rotateBy(5, 0.1f))));
  object::magnetAnimation(magnet->tag, route.from, when);
}

// From a count of 0, the first two forward rockets get ofBooster and raise the count to 2, where
// it stays; later ones get false. A reversed rocket leaves the count alone.
void launchRocket(GameScene& board, const std::string& name, Route route, When when) {
  if (when.reverse) return board.addRocketAnimationR(name, route, when.start, when.seconds());
  const bool ofBooster = board.rocketCount == 0 || board.rocketCount == 1;
  if (ofBooster) ++board.rocketCount;
  board.addRocketAnimation(name, route, when.start, when.seconds(), ofBooster);
}

}  // namespace

// The playback raises the serial for each move line, so a line whose piece is missing still uses
// up a number.
void GameScene::moveMonster(int id, Route route, When when, int serial) {
  if (object* one = piece(id)) one->move(route, when, serial);
}

void GameScene::grappleMonster(int id, Route route, When when, int marker) {
  if (object* one = expected(*this, id, "grappleMonster")) one->grapplemove(route, when, marker);
}

// variant must be from 1 to 6, as it picks the row variant - 1 before the piece is looked up.
void GameScene::gingerMonster(int id, Route route, When when, int variant) {
  constexpr void (object::*moves[])(Route, When) = {&object::gingermove,  &object::ginger2move, &object::ginger3move,
                                                    &object::ginger4move, &object::ginger5move, &object::ginger6move};
  const auto move = moves[variant - 1];
  if (object* one = expected(*this, id, "gingermove")) (one->*move)(route, when);
}

void GameScene::shufflemoveMonster(int id, Route route, When when) {
  if (object* one = expected(*this, id, "shuffle move")) one->shufflemove(route, when);
}

void GameScene::shufflemove2Monster(int id, Route route, When when) {
  if (object* one = expected(*this, id, "shuffle move")) one->shufflemove2(route, when);
}

void GameScene::hocusMonster(int id, Route route, When when) {
  if (object* one = expected(*this, id, "hocus")) one->hocus(route, when);
}

// throwerId is handed on as a number; whether that piece exists is not checked here.
void GameScene::pocusMonster(int id, Route route, When when, int throwerId) {
  if (object* one = expected(*this, id, "pocus")) one->pocus(route, when, throwerId);
}

void GameScene::waxOn(int id, When when) {
  if (object* one = expected(*this, id, "pocus")) one->waxOn(when);
}

void GameScene::waxOff(int id, When when) {
  if (object* one = expected(*this, id, "pocus")) one->waxOff(when);
}

void GameScene::usermoveMonster(int id, int flag, Route route, When when) {
  TutorialManager& lessons = *TutorialManager::getSingleton();
  // The exchange stands last so that the flag is used up just when the other two conditions hold.
  // A reversed move, or one without a pending step, leaves it armed.
  if (!when.reverse && !lessons.pendingSteps.empty() && std::exchange(tutorialStepArmed, false)) {
    // The delay is read before finishMoveStep, which may change the pending steps.
    run(after(lessons.pendingSteps.front()->closeDelay, [this] { removeTutorialCallback(); }));
    lessons.finishMoveStep();
  }
  if (object* one = expected(*this, id, "user move")) one->usermove(route, when, swapMode(flag));
}

void GameScene::userfailmoveMonster(int id, int flag, Route route, When when) {
  if (object* one = expected(*this, id, "user fail move")) one->userFailmove(route, when, swapMode(flag));
}

void GameScene::bossPut(int id, Cell cell, When when) {
  object* thrown = piece(id);
  if (!thrown) return;
  if (!bossActive) return thrown->bossPut2(cell, when);
  thrown->bossPut(cell, when);
  // An undo plays the piece's movement but leaves the counter, the warning and the boss's look as
  // they are.
  if (when.reverse) return;
  bossCounter = 5;
  bossWarned = false;
  HelperAdd::animateBoss(shelfCharacter, when.wait(), when.seconds(), BOSS_SPELL);
}

void GameScene::actGrapMonster(int id, int index) {
  if (object* one = piece(id)) one->actGrap(index);
}

// useUndo takes the duration first and the start second, the other way round from this method.
void GameScene::undoSoundEffect(float start, float duration) { useUndo(duration, start); }

void GameScene::awayMonster(int id, Cell cell, When when, char mode, Cell source, const std::string& code,
                            bool flyToGoal) {
  object* one = expected(*this, id, "away");
  if (!one) return;
  one->away({cell, source, mode, code, flyToGoal}, when);
  // Removals taken back by an undo are not counted. The kind is read after away, so the piece must
  // still exist then.
  if (!when.reverse) countRemoval(one->type, one->typeSpecial);
}

void GameScene::transformMonster(int id, const std::string& codeA, const std::string& codeB, Cell cell, Cell source,
                                 char cause, When when) {
  object* one = piece(id);
  if (!one) return stage::log("ERROR ON transformMonster");

  // codeA is the look after the change and codeB the one before. For "transform 190 e| e" a
  // forward line goes from "e" to "e|", and an undo swaps the two.
  const std::string &newCode = when.reverse ? codeB : codeA, &oldCode = when.reverse ? codeA : codeB;
  Type type = chooseType(newCode), oldType = chooseType(oldCode);
  TypeSpecial special = chooseSpecialType(newCode, type), oldSpecial = chooseSpecialType(oldCode, oldType);
  std::string frame = chooseSpriteName(newCode, type, special), label, oldFrame;

  // A code without a counter leaves the piece's value as it was. The double kinds below then get
  // 1, whatever was read here.
  one->value = counterOf(newCode, type, special).value_or(one->value);
  if (type == kind::doubleWall || type == kind::doubleWrap || special == mark::doublePlate) one->value = 1;
  // Done after the value is set, since the line above must still see doublePlate to give it 1.
  if (special == mark::doublePlate) special = mark::plate;
  if (oldSpecial == mark::doublePlate) oldSpecial = mark::plate;
  if (type == kind::firedBee) frame = "beeobj.png";
  substituteKind(type, frame);
  substituteKind(oldType, oldFrame);
  // Checked after the substitutions, so that the final frame is the one looked up. A frame without
  // a picture still gives a visible piece, labelled with the code.
  if (!Picture::named(frame)) {
    print("VANTOREL DOES NOT RECOGNIZE THIS TYPE OF OBJECT %s !\n", codeA.c_str());
    frame = "unknown.png";
    type = kind::unknown;
    label = codeA;
  }
  one->transform({frame, label, cell, source, cause, oldType, oldSpecial, type, special}, when);
}

void GameScene::animateObjects(int id, int id2, const std::string& name, Cell cell, Cell cell2, const std::string& text,
                               When when) {
  // Ids below 1 mean that the line names no piece, so they are not looked up.
  object* first = id >= 1 ? piece(id) : nullptr;
  object* second = id2 >= 1 ? piece(id2) : nullptr;
  // The order of the branches matters: a reversed "ngf" ends here and plays nothing, while a
  // reversed "mb" or "maggot" falls through to the last branch and is animated by the first piece.
  if (name.starts_with("ngf")) {
    if (!when.reverse) conjureBunny(*this, first, second, {cell, cell2}, when.wait());
  } else if (!when.reverse && name.starts_with("mb")) {
    flyArmedBooster(*this, cell2, when);
  } else if (!when.reverse && name == "maggot") {
    catchAtMagnet(*this, first, second, {cell, cell2}, when);
  } else {
    if (first) first->animate(id2, name, cell, cell2, text, when);
    if (name.starts_with('r')) launchRocket(*this, name, {cell, cell2}, when);
  }
}
