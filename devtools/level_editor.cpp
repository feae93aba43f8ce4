// What the editor's buttons do when a fixed line is not enough.
#include "devtools/level_editor.h"

#include <functional>

#include "app/kit/kit.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "engine/api.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Ends with a blank, because digits are appended to it directly.
constexpr const char* codeWord = "nin ";
// These must match the order of the signs in addKeypad, where a key's tag is its index plus one:
// '*' is 10, '0' is 11 and '#' is 12.
constexpr int clearKey = 10, zeroKey = 11, sendKey = 12;  // the other keys have their digit as their tag

void send(const std::string& line) { apij2c(line.c_str()); }

// Each known cause has its own code; any other falls back to the general one.
const char* losingCode(int loseCause) {
  switch (loseCause) {
    case LOSE_CAUSE_MOVES:
      return "nin 745";
    case LOSE_CAUSE_TIME:
      return "nin 744";
    case LOSE_CAUSE_MAGNET:
      return "nin 741";
    case LOSE_CAUSE_BOMB:
      return "nin 743";
    default:
      return "nin 74";
  }
}

// Empties a box whose number is out of range.
bool holdsNumber(TextField* box, int least, int most) {
  if (!box) return false;
  // toInt gives the nearest limit for a number too large for an int, so that one is found out of
  // range as well instead of wrapping into it.
  const int number = toInt(box->text());
  if (number >= least && number <= most) return true;
  box->setText("");
  return false;
}

void sendEvaluation(const std::string& word, TextField* box, int least) {
  if (!holdsNumber(box, least, 1'000'000)) return;
  const std::string line = word + " " + box->text();
  print("%s \n", line.c_str());
  send(line);
}

// The back plate and the keys are two children of the layer, each with its own tag, and
// EditNintendoCode has to remove both.
void addKeypad(Node* layer, const Press& press) {
  constexpr const char *tile = "pastourmas/tilenew.png", *signs = "123456789*0#";
  constexpr float columns[] = {-40, 0, 40}, rows[] = {64, 22, -22, -64};
  const Placing black{.tag = LevelEditor::KEYPAD_BACK_TAG, .colour = colour::black};
  stretchTo(addSprite(layer, tile, MultiResolutionData::CenterCenter(), black), {120, 170});

  auto* keys = layer->add(make<Menu>(), 0, LevelEditor::KEYPAD_KEYS_TAG);
  // sendKey doubles as the number of keys, being the last tag. Index 10, the sign '0', gets column
  // 10 % 3 = 1 and row 10 / 3 = 3, the middle of the lowest row.
  for (int i = 0; i < sendKey; ++i) {
    auto* key = keys->add(CustomMenuItemSprite::create(tile, press), 0, i + 1);
    key->position = MultiResolutionData::CenterCenter({columns[i % 3], rows[i / 3]});
    key->getNormalImage()->colour = {91, 103, 135};  // the tile is as white as the sign on it
    HelperAdd::addTextTitles(key, key->centre(), {signs[i]}, {.size = 24, .outline = 1, .z = 1});
  }
}

}  // namespace

void LevelEditor::EditPlay(Item*) {
  send("seed 0");
  send("play");
}

// The counter shows the number of the carrot that is being drawn; its name holds that of the next.
void LevelEditor::EditCarrot(Item* sender) {
  auto* counter = sender->child<Label>(COUNTER_TAG);
  // The numbers run from 1 to 9 and start again: 8 is followed by 9, and 9 by 1. Without a counter
  // the number is 1 each time.
  const int number = counter ? toInt(counter->name) : 1;
  send("edit l4 tedd" + std::to_string(number));
  if (!counter) return;
  counter->setText(std::to_string(number));
  counter->name = std::to_string(number > 8 ? 1 : number + 1);
}

// The argument is not looked at, so the keypad can pass its own key. Removing the layer takes the
// bars, boxes and keypad with it; the next opening builds them anew.
void LevelEditor::EditClose(Item*) {
  editOpenButton->setEnabled(true);
  editLayer->remove();
}

// After "win" and "lose" the editor stays shut for the rest of this board.
void LevelEditor::EditSavePass(Item* sender) {
  if (sender->tag == code33Tag) send("nin 33");
  // The button for code 33 ends here and leaves the editor open.
  if (sender->tag != winTag && sender->tag != loseTag) return;
  send(sender->tag == winTag ? "nin 76" : losingCode(SharedGameData::getSingleton()->levelMeta->loseCause));
  // Unlike EditClose this does not enable the open button, which initEditMenu has disabled.
  editLayer->remove();
}

void LevelEditor::mainCallback(Item* sender) {
  if (sender->tag == cheatOnTag) send("nin 31");
  if (sender->tag == cheatOffTag) send("nin 32");
}

void LevelEditor::EditNintendoCode(Item*) {
  // The result of the removal tells whether the keypad was showing, so no flag has to be kept.
  // Each new showing starts with an empty code.
  if (editLayer->remove(KEYPAD_BACK_TAG)) {
    editLayer->remove(KEYPAD_KEYS_TAG);
    return;
  }
  nintendoCode = codeWord;
  addKeypad(editLayer, std::bind_front(&LevelEditor::EditDialNintendoCode, this));
}

// Pressing 7, 4, 5 and then '#' sends "nin 745". Clearing goes back to the code word, not to an
// empty string, so the line stays complete.
void LevelEditor::EditDialNintendoCode(Item* key) {
  if (key->tag == sendKey) {
    print("%s\n", nintendoCode.c_str());
    send(nintendoCode);
    EditClose(key);
  } else if (key->tag == clearKey) {
    nintendoCode = codeWord;
  } else {
    nintendoCode += std::to_string(key->tag == zeroKey ? 0 : key->tag);
  }
}

void LevelEditor::EmtFunc(Item*) {
  if (!holdsNumber(emtBox, 0, 100)) return;
  // The number goes to the board's side and to the engine, which both need the same one.
  GameScene::resetEmt(toInt(emtBox->text()));
  send("semt " + emtBox->text());
}

void LevelEditor::scoreFunc(Item*) {
  board.hudScore = toInt(scoreBox->text());
  // The score is held twice, by the board and by the shared data, so both are set together.
  SharedGameData::getSingleton()->currentScore = board.hudScore;
  print("CURRENT SCORE%d", board.hudScore);
}

void LevelEditor::EvalFunc(Item*) { sendEvaluation("evaluate", evaluateBox, 1); }

void LevelEditor::EvSeedFunc(Item*) { sendEvaluation("evalrnd", evalRndBox, 0); }

void LevelEditor::EditEvaluate(Item*) {
  if (evaluateCountBox && toInt(evaluateCountBox->text()) >= 1) send("evaluate " + evaluateCountBox->text());
}

// The caller owns `level`, which must outlive the repeating action. The old caption is removed
// first, as each step adds a new one.
void LevelEditor::takeScreenshot(int& level, int lastLevel) {
  constexpr int captionTag = 88;
  board.hudLayer->remove(captionTag);
  HelperAdd::addText(board.hudLayer, MultiResolutionData::CenterTop({0, 20}), "Level:" + std::to_string(level),
                     {.size = 12, .colour = colour::cocoa, .z = 1, .tag = captionTag});
  // Level 12 is sent as "nin 9012". From 1000 on the code word goes without a number, so the codes
  // end at 9999.
  send(codeWord + (level < 1000 ? std::to_string(9000 + level) : ""));
  // Compares before counting on, so lastLevel still gets its step and `level` ends at least one
  // beyond it.
  if (level++ >= lastLevel) board.actionNode->stop(SERIES_ACTION);
}
