// Plays the timed lines of the rules engine. A whole batch is played at once: each line builds actions that wait for
// its start.
#include <algorithm>
#include <functional>
#include <utility>

#include "app/kit/kit.h"
#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "board/scene/event_line.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "economy/inventory.h"
#include "engine/api.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

using Line = const EventLine&;
using Board = GameScene&;

// An undo moves pieces that are gone by now; their lines say what they were.
void bringBackPieces(Board board) {
  for (const std::string& text : board.signalQueue) {
    const EventLine line(text);
    const bool slidOut = line.event() == "hocus";
    if (!slidOut && line.event() != "away") continue;
    const std::string_view word = line[slidOut ? 15 : 11];
    if (!word.empty() && word != ".") board.createMonster(word, line.id(), slidOut);
  }
}

// For what must not happen before its line starts; it is then played with a start of 0.
void atItsStart(Board board, When when, std::function<void(When)> play) {
  const When now{0, when.duration, when.reverse};
  board.actionNode->run(after(when.wait(), [now, play = std::move(play)] { play(now); }));
}

void calmBoss(Board board) {
  if (board.bossActive) HelperAdd::animateBoss(board.shelfCharacter, 0, 0.2f, BOSS_CALM);
}

void playUserMove(Board board, Line line) {
  calmBoss(board);
  board.usermoveMonster(line.id(), line.number(6), line.route(7), line.when());
}

void playAway(Board board, Line line) {
  constexpr int fliesToGoal = 2;
  board.awayMonster(line.id(), line.cell(6), line.when(), line.letter(8), {line.real(9, -1), line.real(10, -1)},
                    line.text(11), line.number(12) & fliesToGoal);
}

void playTransform(Board board, Line line) {
  atItsStart(
      board, line.when(),
      [&board, id = line.id(), to = line.text(6), from = line.text(7), cells = line.route(8),
       cause = line.letter(12)](When now) { board.transformMonster(id, to, from, cells.from, cells.to, cause, now); });
}

void playAnimate(Board board, Line line) {
  board.animateObjects(line.id(), line.number(6), line.text(7), line.cell(8), line.cell(10), line.text(12),
                       line.when());
}

template <int variant>
void playGinger(Board board, Line line) {
  board.gingerMonster(line.id(), line.route(7), line.when(), variant);
}

// Gold that has reached an exit flies to its goal.
object* launchGold(Board board, Line line) {
  object* gold = line.letter(8) == 'k' && !line.when().reverse ? board.piece(line.id()) : nullptr;
  if (gold) gold->missleAwayAnimation(line.cell(6), line.when().start);
  return gold;
}

// The lines without a serial number tell what the level starts with: at 0 0 0 progress 0 0 0 y 0 0 30 30
void showStartingCount(Board board, Line line) {
  const int done = line.number(10), target = line.number(12);
  if (line.letter(8) == 'y') {
    if (board.happyArmed) board.movesLeft = target - done;
    board.updateMoveLabel(target - done);
  } else if (line.letter(8) == 's') {
    board.removeTargetScore();
    if (line.number(11) && target) board.initTargetScore(target);
    board.hudScore = 0;
    board.setScore(done, 0, 0);
  } else if (target >= 1) {
    board.addInterfaceObjective(line.text(8), done, target);
    launchGold(board, line);
  }
}

void playProgress(Board board, Line line) {
  print("\n_________________");
  if (!line.serial()) return showStartingCount(board, line);

  if (object* gold = launchGold(board, line)) {
    gold->passOpacity = true;
    gold->run(after(line.when().wait(), hide()));
  }
  // A goal that is counted from the board rises from -1 to what the level's first lines have shown already.
  const bool justCounted = line.number(11) == -1;
  const GameScene::Progress progress{.kind = line.text(8),
                                     .down0 = line.number(9),
                                     .down1 = line.number(10),
                                     .up0 = line.number(justCounted ? 12 : 11),
                                     .up1 = line.number(12),
                                     .cell = line.cell(6),
                                     .mark = line.letter(13)};
  atItsStart(board, line.when(), [&board, progress](When now) { board.progressMonster(progress, now); });
}

void playShout(Board board, Line line) {
  if (line.when().reverse) return;
  atItsStart(board, line.when(), [&board, worth = line.number(6)](When) { board.shoutSomething(worth); });
}

// The engine also says "use undo" when it takes back a refused swap; the player sees nothing of that.
void confirmUndo(Board board) {
  if (std::ranges::none_of(board.signalQueue, [](const std::string& text) { return text.starts_with("ta "); })) return;
  calmBoss(board);
  if (std::exchange(board.bossWarned, false)) HelperAdd::animateBoss(board.shelfCharacter, 0, 0.2f, BOSS_RELIEVED);
  TutorialManager& lessons = *TutorialManager::getSingleton();
  if (lessons.firstStepIs(TUTORIAL_UNDO)) lessons.removeTutorial();
}

void playUse(Board board, Line line) {
  if (line[5] == "undo") return confirmUndo(board);
  TutorialManager& lessons = *TutorialManager::getSingleton();
  for (const BarBooster& booster : barBoosters()) {
    if (!booster.word || booster.word != line[5]) continue;
    const ItemType item = booster.item;
    if (item != ITEM_GRAPPLE) calmBoss(board);
    if (lessons.firstStepIs(booster.lesson))
      lessons.removeTutorial();  // and the booster is free
    else
      BoosterManager::getSingleton()->addRemoveItem(item, -1, "unknown");
    board.useBooster(item);
    GameScene::powerUpUseWrapper(item);
  }
}

// In the glove's lesson the picked piece glows and the pointer goes on to the other one.
template <int pick>
void playGrapplePick(Board board, Line line) {
  print("GRAPPLE%d", pick);
  board.actGrapMonster(line.id(), pick);
  TutorialManager& lessons = *TutorialManager::getSingleton();
  if (!lessons.firstStepIs(TUTORIAL_GLOVE)) return;

  const Vec2 targets[] = {hudPoint({4, 4}), hudPoint({4, 7.025f})};
  const int picked = line.number(7) == 7 || line.number(7) == 8;
  if (pick == 0) lessons.removeArrow();
  lessons.addGlowTarget(picked, targets[picked]);
  if (pick == 0) lessons.addArrow(targets[!picked] + Vec2{0, 5});
}

void playFail(Board board, Line line) {
  const bool isKnown = std::exchange(board.lossSignalled, true);
  if (!std::exchange(board.failArmed, false)) {
    print("ERROR 2 fails on the same signal batch\n");
    return;
  }
  if (isKnown) return;  // its popup is on the way, or open
  SharedGameData::getSingleton()->failColourPieces = line.number(6);
  board.fail(line.when().start, line.number(5));
}

void playWon(Board board, Line line) {
  if (!std::exchange(board.winArmed, false)) return;
  board.levelEnded = true;
  board.won(line.when().start);
}

void playHappyEnding(Board board, Line line) {
  if (!std::exchange(board.happyArmed, false)) return;
  board.levelEnded = true;
  atItsStart(board, line.when(), [&board](When now) { board.addWinAnimation(now.duration); });
}

// Above each row stands a line that the engine has said. Words count from 0: the event is word 4, and the piece, if
// there is one, word 5.
constexpr struct {
  std::string_view word;
  size_t words;  // a line with fewer is cut, and is not played
  void (*play)(Board, Line);
} events[] = {
    // at 436 29.238281 0.660156 move 189 3 8 2.917969 7.917969 2.960938 7.960938 2.917969 7.917969
    {"move", 14, [](Board b, Line l) { b.moveMonster(l.id(), l.curve(6, 10), l.when(), b.moveSerial++); }},
    // at 123 28.5 3 away 201 2.000000 6.000000 x 2.000000 6.000000 d| 3
    {"away", 6, playAway},
    // at 729 5 5 pocus 290 . 6 2 7 2 0 0 6 2 7 2 239 icethrow
    {"pocus", 17, [](Board b, Line l) { b.pocusMonster(l.id(), l.curve(7, 13), l.when(), l.number(17)); }},
    // at 3133 40.699219 2 hocus 217 2 4 8 4 9 4 9 4 8 k
    {"hocus", 9, [](Board b, Line l) { b.hocusMonster(l.id(), l.curve(7, 11), l.when()); }},
    // at 409 22.996094 0 waxon 265 . 4 -1 4 0 0 0 4 -1 4 -1
    {"waxon", 6, [](Board b, Line l) { b.waxOn(l.id(), l.when()); }},
    // at 3133 40.699219 0 waxoff 217 . 4 8 4 9 0 0 4 9 4 8
    {"waxoff", 6, [](Board b, Line l) { b.waxOff(l.id(), l.when()); }},
    // at 10053 11.5 9 transform 190 e| e 8.000000 7.000000 4.000000 3.000000 x
    {"transform", 12, playTransform},
    // at 2911 40.699219 2 animate 192 192 gl 0.000000 0.000000 0.000000 0.000000 k
    {"animate", 7, playAnimate},
    // at 162 19.199219 0 progress 0 2.000000 1.000000 s 1450 1500 0 0 c
    {"progress", 13, playProgress},
    // at 0 37.898438 0 sound hitg 3 0.500000 0.000000
    {"sound", 6, [](Board b, Line l) { b.SoundEffects(l.when().start, l.text(5), l.real(6), l.real(7)); }},
    // at 5780 0 1.5 usermove 277 0 6.000000 8.000000 6.000000 7.000000
    {"usermove", 11, playUserMove},
    // at 5091 0 2 userfail 179 0 2.000000 7.000000 3.000000 7.000000
    {"userfail", 11, [](Board b, Line l) { b.userfailmoveMonster(l.id(), l.number(6), l.route(7), l.when()); }},
    // at 5097 0 15 grapplemove 246 1 3.000000 6.000000 2.000000 5.000000
    {"grapplemove", 11, [](Board b, Line l) { b.grappleMonster(l.id(), l.route(7), l.when(), l.number(6)); }},
    // at 6 0 6 gingermove 41 0 4.000000 2.000000 3.000000 3.000000
    {"gingermove", 11, playGinger<1>},
    // at 26 0 10 ginger2move 33 0 0.000000 1.000000 3.000000 3.000000
    {"ginger2move", 11, playGinger<2>},
    // at 1108 0 5 ginger3move 213 0 3.000000 5.000000 2.000000 4.000000
    {"ginger3move", 11, playGinger<3>},
    // at 305 0 5 ginger4move 217 1 0.000000 5.000000 1.000000 4.000000
    {"ginger4move", 11, playGinger<4>},
    // The engine has no such line; it would be read like its neighbours.
    {"ginger5move", 11, playGinger<5>},
    // at 2630 0 2 ginger6move 92 0 1.000000 5.000000 2.000000 5.000000
    {"ginger6move", 11, playGinger<6>},
    // at 12 1 1 shufflemove 114 0.000000 5.000000 8.000000 0.000000
    {"shufflemove", 10, [](Board b, Line l) { b.shufflemoveMonster(l.id(), l.route(6), l.when()); }},
    // at 480 0 5 shufflemove2 56 3.000000 2.000000 3.000000 1.000000
    {"shufflemove2", 10, [](Board b, Line l) { b.shufflemove2Monster(l.id(), l.route(6), l.when()); }},
    // at 1297 0 10 bossput 304 3.000000 7.000000
    {"bossput", 8, [](Board b, Line l) { b.bossPut(l.id(), l.cell(6), l.when()); }},
    // at 10034 0 0 shout match 28 0
    {"shout", 7, playShout},
    // at 0 0 0 use cleankind
    {"use", 6, playUse},
    // ta 41 0 1.597656 undo
    {"undo", 5, [](Board b, Line l) { b.undoSoundEffect(l.when().start, l.when().duration); }},
    // at 0 0 0 grapple0 176 0.000000 7.000000
    {"grapple0", 8, playGrapplePick<0>},
    // at 0 0 0 grapple1 246 3.000000 6.000000
    {"grapple1", 8, playGrapplePick<1>},
    // at 22 0 0 fail0 4 17
    {"fail0", 6, playFail},
    // at 111 0 30 won0 0 0
    {"won0", 5, playWon},
    // at 14091 0 30 happy0 0 0
    {"happy0", 5, playHappyEnding},
};

void play(Board board, Line line) {
  if (!line.timed()) return;
  auto event = std::ranges::find(events, line.event(), [](const auto& row) { return row.word; });
  if (event != std::end(events) && line.count() >= event->words) event->play(board, line);
}

// The engine says that a level is won when its board has come to rest, and knows as soon as the last goal is met.
// Once the banner is up there is nothing to add.
bool isBeingWon(const GameScene& board) { return board.winArmed && !board.signalQueue.empty() && apij2c("winning"); }

}  // namespace

void GameScene::update(float) {
  if (signalQueue.empty()) return;
  failArmed = true;
  if (signalQueue.front().starts_with("ta")) bringBackPieces(*this);
  for (object* one : pieces) {
    one->pendingMoveEnd = 0;
    one->pendingMoveId = 0;
  }
  // A line may make the engine answer, which adds to the queue or empties it.
  for (size_t next = 0; next < signalQueue.size(); ++next) {
    const std::string text = signalQueue[next];
    play(*this, EventLine(text));
  }
  signalQueue.clear();
}

void GameScene::sendAndPlay(const std::string& command) {
  apij2c(command.c_str());
  if (isBeingWon(*this)) secureWin(*this);
  update(0);
}
