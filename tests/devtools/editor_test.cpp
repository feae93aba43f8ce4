/*
 * Works the level editor by touch and checks what it sends to the engine and what the board then
 * exports. A wrapper round apij2c notes every line in heard, which tests clear before the steps
 * they want to observe. The fixture opens a board, brings up the editor and offers helpers for its
 * bars. Two tests also send the drawn board through the Python tools and back, which needs a
 * working shell and interpreter.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>

#include "app/kit/anchors.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "devtools/level_editor.h"
#include "engine/api.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

// The linker leads every line for the engine through here.
static Lines heard;
extern "C" int __real_apij2c(const char* lines);
extern "C" int __wrap_apij2c(const char* lines) {
  // The line is copied before it is passed on, and the engine still gets it unchanged. Lines sent
  // by the tests themselves, such as savemap, are noted as well.
  heard.emplace_back(lines);
  return __real_apij2c(lines);
}

namespace {

struct Editor : Game {
  explicit Editor(Options options = {.dev = true}) : Game(std::move(options)) {}

  void SetUp() override {
    PLAY("player 45; board; autoplay 0");
    // A tap near the top left corner brings up the editor, which is then looked up among the
    // board's children. If it is not there, the assertion fails the set-up and the test body does
    // not run.
    tap(MultiResolutionData::leftTop({20, 20}));
    pass(0.5f);
    for (Node* child : runningBoard()->children())
      if (auto* found = dynamic_cast<LevelEditor*>(child)) editor = found;
    ASSERT_TRUE(editor && editor->editLayer);
  }

  // Returns a copy of only those lines that were sent during the steps.
  Lines sentBy(const std::string& steps) {
    heard.clear();
    EXPECT_TRUE(play(steps));
    return heard;
  }

  // The tab first.
  static std::vector<Item*> buttonsOf(Node* bar) {
    // Takes the first item of each menu in child order, so index 0 is the bar's tab and its
    // buttons start at 1.
    std::vector<Item*> items;
    for (Node* child : bar->children())
      if (auto* menu = dynamic_cast<Menu*>(child)) items.push_back(menu->first());
    return items;
  }

  void touch(Item* item, float height = 0.5f) { tap(item->toWorld(item->size.at(0.5f, height))); }

  // The same touch lowers a raised bar and raises a lowered one, so tests call this in pairs. The
  // wait lets the bar finish moving before the next touch.
  void pull(Node* bar) {
    touch(buttonsOf(bar).front(), 0.25f);
    pass(0.2f);
  }

  // Without the remarks, which count what happens to lie on the screen.
  static std::string exported() {
    apij2c("savemap");
    std::string text;
    for (const std::string& line : splitWords(SharedGameData::getSingleton()->mapDataText, "\n"))
      if (!line.starts_with("//")) text += line + "\n";
    return text;
  }

  // Saves the board as a developer would, makes a source of the log, compiles it, and loads the result.
  std::string sourceAfterRoundTrip() {
    const std::string before = exported();
    // The capture has to start before the log is turned to stdout, or its lines would miss the
    // file that the tool reads.
    testing::internal::CaptureStdout();
    printTo(stdout);
    EXPECT_TRUE(play("press e_savemap.png"));
    std::ofstream(folder + "/log.txt") << testing::internal::GetCapturedStdout();
    const std::string python = "PYTHONPATH=\"" LEVELS "\" '" PYTHON "' ";
    const std::string compile = "from source import Drawing; print(*Drawing(open(0).read()).lines(), sep=chr(10))";
    // The first command makes a drawing of the log, the second compiles that drawing into engine
    // lines. They are joined by &&, so a failure of either gives a status other than 0.
    const std::string command = "cd '" + folder + "' && " + python + "-m draw log.txt 500 > source.txt && " + python +
                                "-c '" + compile + "' < source.txt > lines.txt";
    EXPECT_EQ(std::system(command.c_str()), 0);
    // The compiled lines are loaded between generate and initdone, after which the export must
    // equal the one taken before the trip.
    apij2c("generate");
    apij2c(files::read(folder + "/lines.txt").value_or("").c_str());
    apij2c("initdone");
    EXPECT_EQ(exported(), before);
    return files::read(folder + "/source.txt").value_or("");
  }

  LevelEditor* editor = nullptr;
};

TEST_F(Editor, EveryPieceAndToolDrawsABoardThatSurvivesExport) {
  // Drawing starts in the second row: with nine columns, cell 9 is column 0 of row 1 and cell 17
  // is column 8 of that row.
  int cell = 9;
  for (Node* bar : {editor->piecesBar.get(), editor->boardBar.get(), editor->extrasBar.get()}) {
    pull(bar);
    const auto buttons = buttonsOf(bar);
    for (size_t i = 1; i < buttons.size(); ++i, ++cell) {
      heard.clear();
      touch(buttons[i]);
      // A button without a callback sends nothing, but the loop still moves on to the next cell,
      // so it is part of the count below.
      if (!buttons[i]->callback) continue;
      ASSERT_THAT(heard, ElementsAre(testing::StartsWith("edit "))) << "button " << i;
      tap(hudPoint({float(cell % 9), float(cell / 9)}));
    }
    pull(bar);
  }
  // The three bars hold 48 buttons besides their tabs; adding or removing one changes this number.
  EXPECT_EQ(cell, 9 + 48);
  EXPECT_THAT(exported(), HasSubstr("l1 hivg,,1 0,6"));
  sourceAfterRoundTrip();
}

TEST_F(Editor, ABoardThatWasTriedBecomesADrawing) {
  pull(editor->piecesBar);
  PLAY("press object!.png; cell 0,4; cell 8,4; cell 8,4; press enslaved.png; cell 4,6");
  pull(editor->piecesBar);
  pull(editor->boardBar);
  PLAY("press e_grid.png; cell 0,8; press objectl.png; cell 3,3; cell 4,3");
  const std::string drawn = exported();
  touch(buttonsOf(editor->actionBar)[3]);
  PLAY("autoplay 3; press e_grid.png");
  // The trial and its three moves must leave no trace: once the grid button has been pressed, the
  // export is the drawing again.
  EXPECT_EQ(exported(), drawn);
  // These are rows 3 to 8. Cells 3,3 and 4,3 give jj, the single tap at 0,4 gives w while the
  // double one at 8,4 gives W, then l stands at 4,6 and _ at 0,8.
  EXPECT_THAT(sourceAfterRoundTrip(), HasSubstr("...jj....\nw.......W\n.........\n....l....\n.........\n_........\n"));
}

TEST_F(Editor, OnlyOneBarIsDownAtATime) {
  pull(editor->settingsBar);
  EXPECT_TRUE(sight::shows("Philemon:"));
  buttonsOf(editor->piecesBar).front()->parent()->position.y = -200;  // from under the lowered bar
  // With the settings down, this pull must not lower the pieces bar; the same pull works once the
  // settings are up again.
  pull(editor->piecesBar);
  EXPECT_FALSE(sight::shows("MSH"));
  pull(editor->settingsBar);
  pull(editor->piecesBar);
  EXPECT_TRUE(sight::shows("MSH"));
  EXPECT_FALSE(sight::shows("Philemon:"));
}

struct EditorUnderANotch : Editor {
  EditorUnderANotch() : Editor({.dev = true, .notchTop = 90}) {}
};

TEST_F(EditorUnderANotch, KeepsItsBarsWithinReach) {
  // Nothing may be sent while the bar is raised. Once its tab has been tapped, the button answers
  // at its lowered place.
  EXPECT_THAT(sentBy("tap 15 549"), IsEmpty());  // where a button of a raised bar lies
  PLAY("tap 160 524; wait 0.2");
  EXPECT_THAT(sentBy("tap 15 508"), ElementsAre("edit l1 a b c d e f"));
}

TEST_F(Editor, SettingsAndActionsSendTheirLines) {
  pull(editor->settingsBar);
  heard.clear();
  const auto settings = buttonsOf(editor->settingsBar), actions = buttonsOf(editor->actionBar);
  for (size_t i = 1; i < settings.size(); ++i) touch(settings[i]);
  EXPECT_THAT(heard, ElementsAre("colors 4", "colors 5", "colors 6", "nin 31", "nin 32", "philemon 1", "philemon 0",
                                 "edit z", "emt 0", "semt "));
  heard.clear();
  SharedGameData::getSingleton()->levelMeta->loseCause = LOSE_CAUSE_MAGNET;
  for (int i : {1, 3, 4, 5, 6, 9, 8}) touch(actions[i]);
  // All copies of these two lines are taken out, so the order below is checked for the others
  // alone.
  for (const char* own : {"happen", "winning"}) std::erase(heard, own);
  EXPECT_THAT(heard, ElementsAre("generate", "seed 0", "play", "nin 8", "savemap", "nin 832", "nin 33", "nin 741"));
  PLAY("tap 10 560; wait 0.5; absent GENERATE; autoplay 1");
}

TEST_F(Editor, BoxesTakeOnlyNumbersInRange) {
  pull(editor->settingsBar);
  // The malformed entry must send nothing, while 100 is accepted and sends two lines.
  EXPECT_THAT(sentBy("tap 60 550; type 1x015; press EMT"), IsEmpty());
  EXPECT_THAT(sentBy("tap 60 550; type 100; press EMT"), ElementsAre("emt 100", "semt 100"));
  PLAY("tap 60 524; type 4200; press Score");
  EXPECT_EQ(runningBoard()->hudScore, 4200);
  EXPECT_EQ(SharedGameData::getSingleton()->currentScore, 4200);

  heard.clear();
  editor->EvalFunc(nullptr);
  // One box serves for all the counts, so a single setText feeds whichever handler is called next.
  // At "0" neither handler sends a line: EditEvaluate leaves the text alone and EvalFunc empties
  // the box.
  editor->evaluateBox = editor->evaluateCountBox = editor->scoreBox;
  editor->scoreBox->setText("0");
  editor->EditEvaluate(nullptr);
  EXPECT_EQ(editor->scoreBox->text(), "0");
  editor->EvalFunc(nullptr);
  EXPECT_EQ(editor->scoreBox->text(), "");
  EXPECT_THAT(heard, IsEmpty());

  editor->evalRndBox = editor->scoreBox;
  editor->scoreBox->setText("2");
  editor->EvalFunc(nullptr);
  editor->EvSeedFunc(nullptr);
  editor->EditEvaluate(nullptr);
  // With 2 in the box, each of the three calls sends exactly one line, in the order of the calls.
  EXPECT_THAT(heard, ElementsAre("evaluate 2", "evalrnd 2", "evaluate 2"));
}

TEST_F(Editor, CarrotsAreNumberedRoundAndRound) {
  pull(editor->piecesBar);
  // Ten presses number the carrots from 1 to 9 and then begin again at 1.
  for (int number : {1, 2, 3, 4, 5, 6, 7, 8, 9, 1})
    EXPECT_THAT(sentBy("press carrot.png"), ElementsAre("edit l4 tedd" + std::to_string(number)));
}

TEST_F(Editor, TheKeypadSendsItsCodeAndCloses) {
  // The second press of the button closes the keypad. The 9 typed before that must be forgotten,
  // as the next code is 10 and not 910.
  PLAY("press e_nintendo.png; press 9; press e_nintendo.png; absent *; press e_nintendo.png");
  EXPECT_THAT(sentBy("press 1; press 0; press #"), ElementsAre("nin 10"));
  PLAY("absent CLOSE; tap 10 560; wait 0.5; press e_nintendo.png");
  // The star clears what was typed, so the 5 is gone and only the 7 is sent.
  EXPECT_THAT(sentBy("press 5; press *; press 7; press #"), ElementsAre("nin 7"));
}

TEST_F(Editor, ACaptionSeriesStopsAtItsLastLevel) {
  int level = 9;
  // The action holds level by reference, so the variable has to live as long as the series runs.
  // Two levels give two lines, 9009 and 9010, and the extra waiting time must add none.
  runningBoard()->actionNode->run(forever([&] { editor->takeScreenshot(level, 10); }, delay(0.1f)),
                                  LevelEditor::SERIES_ACTION);
  EXPECT_THAT(sentBy("wait 1; until Level:10; absent Level:9"), ElementsAre("nin 9009", "nin 9010"));
}

}  // namespace
