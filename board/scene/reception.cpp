// Every line of the rules engine arrives here. Timed lines wait for the playback; the others act at once.
#include <chrono>
#include <cmath>
#include <utility>

#include "app/kit/kit.h"
#include "board/pieces/piece.h"
#include "board/scene/event_line.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "engine/api.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

extern "C" {
// Raised before use, so the first created piece gets 2. apic2jb returns it, which tells the engine
// the id of the piece it has just created.
int currentIdCount = 1;
// While this is 1, the next startExchangeTimer takes the time and sets it to 0; a "ready" line
// sets it to 1 again.
int resettimer = 1;
std::chrono::steady_clock::time_point t_megastart;  // when the present exchange with the engine began
}

namespace {

using Line = const EventLine&;

void clearHint(GameScene& board, Line) {
  board.resetHint();
  board.hintIds.clear();
}

// Ids from several lines add up until the list is cleared. Zeros are skipped, and a -1 drops the
// whole list, including the ids of earlier lines.
void hearHint(GameScene& board, Line line) {
  for (size_t word = 1; word <= 11; ++word) {
    const int id = line.number(word);
    if (id == -1) {
      print("error HINT with id -1\n");
      return board.hintIds.clear();
    }
    if (id) board.hintIds.push_back(id);
  }
}

void hearReady(GameScene& board, Line line) {
  board.disabletouch();
  board.enabletouch(line.real(1));
}

// Touch and hint are switched off before sendhappend.
void hearHapp(GameScene& board, Line line) {
  board.disabletouch();
  clearHint(board, line);
  board.sendhappend(line.real(1, 1));
}

void hearBossIn(GameScene& board, Line line) {
  const auto& boss = SharedGameData::getSingleton()->levelMeta->bossValues;
  // With "h" as word 2 the counter comes from the level's last boss value instead of word 1. boss
  // must not be empty.
  board.bossCounter = line[2] == "h" ? boss.back() : line.number(1);
  // The counter is already set here; other bosses just have no label to update.
  if (boss.front() != GameScene::WEB_FOUNTAIN || boss.back() < 1) return;
  if (auto* label =
          dynamic_cast<Label*>(SharedGameData::getChildWithNames(board.hudLayer, "shelf", "labelBack", "Label")))
    label->setText(std::to_string(board.bossCounter));
}

void hearAbort(GameScene& board, Line line) {
  // Asked before disableBoosters, while the armed booster can still be seen. Without both words
  // there is no label, but the boosters are disabled all the same.
  if (line.letter(1) && line.letter(2) && board.anyBoosterArmed()) board.addLabelNotAllowed(line.real(1), line.real(2));
  board.disableBoosters();
}

void hearUndoable(GameScene& board, Line line) {
  board.undoAvailable = line[1] == "1";
  board.undoRefusal = line.number(2);
}

// Starts a sequence: this clears the background, each "parea" line adds a block, and "pareaend"
// calls createBeikon.
void hearAreaBegin(GameScene& board, Line) {
  print("Thelo Parea\n");
  board.clearBackground();
}

void hearArea(GameScene& board, Line line) {
  constexpr size_t mostValues = 20;
  GameScene::BackgroundBlock block{line.number(1), line.number(2), line.number(3), line.number(4), {}};
  // Reading stops at the first empty value or after 20 values: "3,4,,5" gives 3 and 4.
  for (const std::string& value : splitWords(line[5], ",")) {
    if (value.empty() || block.values.size() == mostValues) break;
    block.values.push_back(toInt(value));
  }
  board.createPareaMap(std::move(block));
}

// apic2jb compares word 0 with these exactly; a line that matches no row does nothing to the
// board.
constexpr struct {
  std::string_view word;
  void (*hear)(GameScene&, Line);
} boardLines[] = {
    {"create", [](GameScene& board, Line line) { board.createMonster(line[1], ++currentIdCount, false); }},
    {"put",
     [](GameScene& board, Line line) {
       if (line.count() >= 4) board.putMonster(line.number(1), line.real(2), line.real(3));
     }},
    {"act", [](GameScene& board, Line line) { board.actMonster(line.number(1)); }},
    {"sact", [](GameScene& board, Line line) { board.sactMonster(line.number(1)); }},
    {"deact", [](GameScene& board, Line line) { board.deactMonster(line.number(1)); }},
    {"killsprites", [](GameScene& board, Line) { board.killMonsters(); }},
    {"ready", hearReady},
    {"happ", hearHapp},
    {"clearhint", clearHint},
    {"hint", hearHint},
    {"bossin", hearBossIn},
    {"abort", hearAbort},
    {"undoable", hearUndoable},
    {"editmode", [](GameScene& board, Line line) { board.editMode = line.number(1) != 0; }},
    {"pareabegin", hearAreaBegin},
    {"parea", hearArea},
    {"pareaend", [](GameScene& board, Line) { board.createBeikon(); }},
};

void hearLesson(Line line) {
  const bool anew = line[0] == "tutbbegin" || line[0] == "tutbnone";
  if (!anew && line[0] != "tutbno" && line[0] != "feedshuffle") return;

  TutorialManager& lessons = *TutorialManager::getSingleton();
  if (anew) {
    lessons.blockedColumns.clear();
    lessons.blockedRows.clear();
  } else if (line[0] == "tutbno") {
    // Column and row are added together, so the same index in both lists describes one cell.
    lessons.blockedColumns.push_back(line.number(1));
    lessons.blockedRows.push_back(line.number(2));
  } else {
    // The list is emptied before sending, since a command may make the engine answer while the
    // loop runs; a nested "feedshuffle" then finds nothing to send twice.
    for (const std::string& command : std::exchange(lessons.feedShuffleLines, {})) apij2c(command.c_str());
  }
}

// Matches with a 0 in word 5 are answered here and not queued. Other timed lines answer 0, even
// when they are dropped because no board runs or the goal is -1.
int hearTimed(Line line, const char* text) {
  if (line.event() == "match" && line.number(5) == 0) {
    if (line[6] == "d") ++SharedGameData::getSingleton()->rtLD;
    return currentIdCount;
  }
  const bool noGoal = line.event() == "progress" && line.number(12) == -1;
  // The queue stores its own copy of the text, which update later plays and clears.
  if (GameScene* board = runningBoard(); board && !noGoal) board->signalQueue.emplace_back(text);
  return 0;
}

// The editor's export ends with the level's lines and a picture of it.
void finishExport() {
  print("FILEDATA\n %s", SharedGameData::getSingleton()->mapDataText.c_str());
  if (!stage::scene()) return;
  const Size window = MultiResolutionData::getVisibleRect().size;
  auto* canvas = make<Canvas>(Size{std::floor(window.w), std::floor(window.h)});
  canvas->draw(stage::scene());
  canvas->read().save(files::writable() + "screenshot.png");
}

}  // namespace

void GameScene::startExchangeTimer() {
  if (std::exchange(resettimer, 0)) t_megastart = std::chrono::steady_clock::now();
}

// The flag is set after the line has been handled, so "ready" still belongs to the exchange it
// ends and the next line starts a new one.
int apic2j(const char* line) {
  GameScene::startExchangeTimer();
  const int answer = apic2jb(line);
  if (std::string_view(line).starts_with("ready")) resettimer = 1;
  return answer;
}

int apic2jb(const char* text) {
  SharedGameData& game = *SharedGameData::getSingleton();
  // The shared data hears the line first, and what it accepts goes no further.
  if (game.hearEngine(text)) {
    if (std::string_view(text).starts_with("mapdataend")) finishExport();
    return currentIdCount;
  }

  const EventLine line(text);
  if (line.timed()) return hearTimed(line, text);
  if (line[1] == "flags" && line[2] == "size") {
    game.boardColumns = line.number(3);
    game.boardRows = line.number(4);
  }
  // Lessons and the board's size are handled before the check below, so they also work while no
  // board is running.
  hearLesson(line);
  if (!game.runningGameScene) return currentIdCount;
  for (const auto& [word, hear] : boardLines)
    if (word == line[0]) hear(*game.runningGameScene, line);
  return currentIdCount;
}

// An unknown id is ignored, here and in the three methods below.
void GameScene::putMonster(int id, float col, float row) {
  if (object* one = piece(id)) one->put(col, row);
}

void GameScene::actMonster(int id) {
  object* one = piece(id);
  if (!one) return;
  print("object position X: %f \nobject position Y: %f \n", double(one->col), double(one->row));
  one->act();
}

void GameScene::sactMonster(int id) {
  if (object* one = piece(id)) one->sact();
}

void GameScene::deactMonster(int id) {
  if (object* one = piece(id)) one->deact();
}
