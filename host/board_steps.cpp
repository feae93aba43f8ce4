/*
 * Plays the game from a script by sending the touches and keys a player would. A level of the
 * catalogue or a board written in the script is opened first; swaps and taps then wait for the
 * player's turn through awaitTurn(). Automatic play follows a pending lesson if there is one and
 * otherwise asks the engine for a move. The step functions at the end read their words and call
 * these parts, and whatever cannot go on is thrown as a StepError.
 */
#include "host/board_steps.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "app/texts/texts.h"
#include "board/hud/boosters.h"
#include "board/pieces/piece.h"
#include "core/words.h"
#include "economy/parallel_events.h"
#include "engine/glogic.h"
#include "host/script.h"
#include "host/sight.h"
#include "popups/popup_manager.h"
#include "stage/stage.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// The level is checked before any game state is changed. The parallel flag is written for ordinary
// levels too, as it would otherwise remain set from an earlier event level. An event level is
// chosen by its event and its number there, and leaves the current level alone.
void chooseLevel(Session& session, int level) {
  session.arrive();
  SharedGameData& game = *SharedGameData::getSingleton();
  ParallelManager& events = *ParallelManager::getSingleton();
  if (!isPlayable(level)) throw StepError("the catalogue has no such level");
  events.setIsParallel(isEventLevel(level));
  if (!events.getIsParallel()) return game.setcurrentLevel(level);
  events.setParallelEventNum(eventOf(level));
  events.setParallelCurrentLevel(numberInWorld(level));
}

void showBoard(Session& session) {
  present(GameScene::scene());
  // The wait also ends when no board is running; otherwise a scene that took its place would be
  // noticed only after the time had run out.
  session.passUntil([] { return !runningBoard() || runningBoard()->onStage(); });
  if (!runningBoard()) throw StepError("another scene has taken the board's place");
}

void requireTurn(Session& session) {
  if (!awaitTurn(session)) throw StepError("the level has ended");
}

// False for a taught swap, which is the only move that the engine knows then.
bool followLesson(Session& session, TutorialData step) {
  if (step.type == TUTORIAL_MOVE) return false;
  session.pass(1);  // the overlay comes in
  if (step.type == TUTORIAL_INFO) {
    auto button = [] { return sight::button(localisedText(text::lessonContinue)); };
    if (!session.passUntil([&] { return button().has_value(); }, 1)) throw StepError("the lesson has no button");
    session.tap(button()->at);
    return true;
  }
  tapBooster(session, boosterTaught(step.type)->item);
  // Undo acts at once, the glove needs two cells and the other boosters one. A glove lesson is
  // thus a tap on the booster, then on cell 0 and cell 1 of the step, in that order.
  const int targets = step.type == TUTORIAL_UNDO ? 0 : step.type == TUTORIAL_GLOVE ? 2 : 1;
  for (int i = 0; i < targets; ++i) tapCell(session, {float(step.columns[i]), float(step.rows[i])});
  return true;
}

// "3,4" is column 3, row 4. One number or three are refused, and both must lie within 0 to 15.
Cell readCell(Words& words) {
  const auto numbers = splitWords(words.word(), ",");
  if (numbers.size() != 2) throw StepError("a cell is column,row");
  const int column = Words(numbers[0]).whole(0, 15), row = Words(numbers[1]).whole(0, 15);
  return {float(column), float(row)};
}

}  // namespace

bool isPlayable(int level) {
  SharedGameData& game = *SharedGameData::getSingleton();
  return game.hasDefinition(level) && game.getLevelRewards(level).empty();
}

void openLevel(Session& session, int level) {
  chooseLevel(session, level);
  showBoard(session);
}

// The lines replace a level of the catalogue, as a downloaded patch could.
void openBoard(Session& session, const std::vector<std::string>& lines) {
  constexpr int replaced = 99;
  std::vector<std::string> all = {"init 9 9 4", "goal moves 30", "star1 10000",  "star2 30000", "star3 60000",
                                  "colors 5",   "philemon 0",    "xf 0,0,9,9 ?", "xf 0,0,9,1 ."};
  // "goal moves" sets the number of moves and is no objective, so a board with just "goal moves
  // 12" still gets the score goal, set very high so that the board does not end early.
  auto isGoal = [](const std::string& line) { return line.starts_with("goal ") && !line.starts_with("goal moves"); };
  if (std::ranges::none_of(lines, isGoal)) all.push_back("goal score 9000000");
  all.insert(all.end(), lines.begin(), lines.end());

  // The level is chosen before its goals and lines are cleared, so that what it brought along is
  // gone when the new lines are read.
  chooseLevel(session, replaced);
  SharedGameData& game = *SharedGameData::getSingleton();
  game.levelMetaLines.clear();
  game.levelMeta->goals.clear();
  game.reskinFlags = {};
  std::string text;
  for (const std::string& line : all) {
    // A line is used twice: "colors 5" is read now as "meta colors 5" and also goes unprefixed
    // into the text of the patch.
    apic2j(("meta " + line).c_str());
    text += line + "\n";
  }
  game.calculateStars();
  game.levelMeta->starScoresCopy = game.starScores;
  game.parsek3Meta();

  // While the board is being made, the patch tables hold the replaced level alone; the former ones
  // return once showBoard() is done.
  auto patches = std::exchange(game.levelPatchTables, {{{replaced, {"0", text}}}});
  showBoard(session);
  game.levelPatchTables = std::move(patches);
}

// True means that the player may move, false that the level is over. The board is looked up afresh
// at each check and may be null; a scene without a board therefore counts as neither and ends in
// the error below.
bool awaitTurn(Session& session) {
  PopUpManager& popups = *PopUpManager::getSingleton();
  auto board = OLayer::current<GameScene>;
  auto ended = [&] { return board() && (board()->levelEnded || board()->lossSignalled); };
  auto playersTurn = [&] { return board() && board()->touchEnabled && popups.popupStack.empty(); };
  auto notice = [&] { return popups.topId() == POWERUP_UNLCOKED; };

  constexpr float patience = 180;  // seconds; once in thousands of games a cascade lasts over a minute
  session.passUntil([&] { return ended() || playersTurn() || notice(); }, patience);
  // This popup keeps the turn from the player until it is closed, so it is given time to appear
  // and then dismissed with the back key.
  if (notice()) {
    session.pass(1.5f);
    input::key(Key::back);
    session.passUntil(playersTurn);
  }
  if (!ended() && !playersTurn()) throw StepError("the player has not had the turn for three minutes");
  if (ended()) return false;
  session.look();
  return true;
}

void swapCells(Session& session, Cell from, Cell to) {
  requireTurn(session);
  input::down(0, hudPoint(from));
  // Time passes between press and drag, so that the game sees the finger on the first cell before
  // it moves.
  session.pass(0.05f);
  input::move(0, hudPoint(to));
  input::up(0, hudPoint(to));
}

void tapCell(Session& session, Cell cell) {
  requireTurn(session);
  session.tap(hudPoint(cell));
}

// The item must be in the booster bar, since the result of barBooster() is used without a check.
void tapBooster(Session& session, int itemType) {
  requireTurn(session);
  session.tap(buttonPoint(*barBooster(itemType)));
}

// The engine tries a few moves in its head, as it does when it plays by itself, and is then put back as it was.
Route bestSwap() {
  glogic& engine = gl();
  auto cellOf = [&](int index) { return Cell{float(engine.xof(index)), float(engine.yof(index))}; };
  // Moves that are only tried would use up a lesson's forced ones.
  if (engine.tutfrom[0] >= 0 && engine.tutto[0] >= 0) return {cellOf(engine.tutfrom[0]), cellOf(engine.tutto[0])};
  snapshot before;
  engine.save(before);
  // Trying moves draws random numbers. The generator is put back as well, so that the next real
  // move falls as if nothing had been tried.
  const myrand chance = engine.rng;
  engine.autopilot = engine.simdepth = 1;
  const bool found = engine.happen_hints(true);
  // The move is read before restore(), which may overwrite it. The error for a missing move is
  // thrown after restore(), so the engine is back in order in that case too.
  const int from = engine.automovefrom, to = engine.automoveto;
  engine.autopilot = engine.simdepth = 0;
  engine.restore(before);
  engine.rng = chance;
  if (!found) throw StepError("the engine knows no move");
  return {cellOf(from), cellOf(to)};
}

// A goal the level does not have is left out, while one already met stays with 0: 4 of 10 gives 6,
// and 12 of 10 gives 0.
std::map<std::string, int> missingGoals() {
  const glogic& engine = gl();
  std::map<std::string, int> missing;
  auto add = [&](const char* code, int done, int goal) {
    if (goal >= 1) missing[code] = std::max(goal - done, 0);
  };
  add("k", engine.goldgot, engine.goal_gold);
  add("g", engine.ghostsdone, engine.realghostmax());
  add("p", engine.pumpson, engine.realpumpmax());
  for (int row = 0; row < orderrows; ++row)
    add(glogic::orderkinds[row], engine.orders[row].ocount, engine.orders[row].ogoal);
  return missing;
}

bool playBestMove(Session& session) {
  if (!awaitTurn(session)) return false;
  // This is a reference to the live list, so its size drops below steps when the game finishes the
  // lesson step.
  const auto& lesson = TutorialManager::getSingleton()->pendingSteps;
  const size_t steps = lesson.size();
  if (steps && followLesson(session, *lesson.front())) {
    if (!session.passUntil([&] { return lesson.size() < steps; }, 5)) throw StepError("the lesson does not go on");
    return true;
  }
  const Route swap = bestSwap();
  swapCells(session, swap.from, swap.to);
  // A board that accepts the swap stops taking touches at once; if it still takes them, the move
  // was refused.
  if (runningBoard()->touchEnabled) throw StepError("the board does not take the engine's best move");
  return true;
}

void levelStep(Session& session, Words& words) { openLevel(session, words.whole(1, 999999)); }

void boardStep(Session& session, Words& words) {
  openBoard(session, words.empty() ? std::vector<std::string>() : splitWords(words.rest(), " | "));
}

void swapStep(Session& session, Words& words) {
  // The first cell is read in a statement of its own, because C++ does not fix the order in which
  // arguments are evaluated and the two cells could change places.
  const Cell from = readCell(words);
  swapCells(session, from, readCell(words));
}

void cellStep(Session& session, Words& words) { tapCell(session, readCell(words)); }

void autoplayStep(Session& session, Words& words) {
  // Without a number, play goes on until the level ends. The wait after the loop lets the last
  // move settle before the next step of the script.
  int moves = words.empty() ? INT_MAX : words.whole(0, 999);
  while (moves > 0 && playBestMove(session)) --moves;
  awaitTurn(session);
}

void winStep(Session& session, Words&) {
  constexpr int mostMoves = 500;
  for (int move = 0; move < mostMoves && awaitTurn(session); ++move) {
    // A collecting level is played to its last move, which must come once its goals are met.
    const bool playsOut = gl().noobjective && gl().calcprogressleftint() == 0;
    // Keeps at least three moves in hand: at move 28 of 30 the limit becomes 31. A limit of 0 is
    // left alone.
    if (gl().movemax > 0 && !playsOut) gl().movemax = std::max(gl().movemax, gl().movecur + 3);
    playBestMove(session);
  }
  // awaitTurn() also returns false on a signalled loss, and the loop may run out of moves, so the
  // board itself is asked whether the level ended.
  if (!runningBoard()->levelEnded) throw StepError("the level was not won");
}
