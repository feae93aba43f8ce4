// What the desktop program says to words and script lines that it cannot follow.
#include "board/scene/game_scene.h"
#include "popups/popup.h"
#include "tests/game.h"

using testing::IsSubstring;

TEST(Options, ThatAreWrongGetASentence) {
  const struct {
    std::vector<std::string> words;
    const char* sentence;
  } cases[] = {{{"--fast"}, "--fast is unknown"},
               {{"--java", "--data"}, "--data needs a name"},
               {{"--size", "720"}, "--size needs a width and a height"},
               {{"--size", "0x1280"}, "--size needs a width and a height"},
               {{"--notch", "90"}, "--notch needs two numbers"},
               {{"--notch", "600", "600"}, "more than half the screen"}};
  // IsSubstring takes the needle first, so only the telling part of the answer is fixed. The
  // options are new in each case, so nothing that one case has set reaches the next.
  for (const auto& [words, sentence] : cases) {
    Options options;
    EXPECT_PRED_FORMAT2(IsSubstring, sentence, readOptions(words, options));
  }
}

TEST(Numbers, ThatAToolCannotUseAreRefused) {
  // Words replace the defaults from the front: none leaves {30, 5}, while "1", "0" gives {1, 0}.
  const std::pair<std::vector<std::string>, std::vector<int>> good[] = {{{}, {30, 5}}, {{"1", "0"}, {1, 0}}};
  for (const auto& [words, wanted] : good) {
    std::vector<int> numbers = {30, 5};
    EXPECT_TRUE(readNumbers(words, numbers));
    EXPECT_EQ(numbers, wanted);
  }
  // The first number must be at least 1 and the second at least 0. There may be no more words than
  // defaults, and 99999999999 does not fit an int.
  const std::vector<std::string> bad[] = {{"0"}, {"-3"}, {"x"}, {"1", "-1"}, {"1", "2", "3"}, {"99999999999"}};
  for (const auto& words : bad) {
    std::vector<int> numbers = {30, 5};
    EXPECT_FALSE(readNumbers(words, numbers)) << testing::PrintToString(words);
  }
}

TEST_F(Game, AStepThatCannotBeDoneNamesItsLineAndTheScreen) {
  const std::pair<const char*, const char*> cases[] = {{"# a remark;; jump", "step:3: jump: there is no such step"},
                                                       {"tap 10", "a word is missing"},
                                                       {"wait soon", "soon is no number"},
                                                       {"wait 1.2.3", "1.2.3 is no number"},
                                                       {"wait 1 2", "more words than the step takes"},
                                                       {"player 5", "the game is running already"},
                                                       {"press Play!", "no such button is to be seen.\nscene: splash"},
                                                       {"until Nothing like it", "\"Important Message!\""},
                                                       {"stored LANGUAGE 2", "the setting holds 1"}};
  // A step that succeeds leaves an empty message, which holds none of the sentences, so a step
  // that is wrongly accepted fails here too.
  for (const auto& [steps, sentence] : cases) EXPECT_PRED_FORMAT2(IsSubstring, sentence, play(steps).message());
}

TEST_F(Game, AScriptFailsWhenTheGameAsksForWhatDoesNotExist) {
  launch();
  stage::audio::effect("sound_effects_android/bells.ogg");  // left out on purpose
  PLAY("wait 1");
  // The missing picture is reported by the next play, which must also take the report away:
  // TearDown expects none to be left.
  stage::make<stage::Sprite>("nowhere.png");
  EXPECT_PRED_FORMAT2(IsSubstring, "There is no picture nowhere.png", play("wait 1").message());
}

TEST_F(Game, TheMonkeyFindsAScreenThatCannotBeLeft) {
  PLAY("player 3; wait 9");
  stage::scene()->add(stage::make<stage::Node>(), 99999)->block();
  EXPECT_PRED_FORMAT2(IsSubstring, "nothing could be pressed", play("monkey 40 1").message());
}

TEST_F(Game, TheMonkeyFindsAPopupThatCannotBeClosed) {
  PLAY("player 3; wait 9; popup 209; wait 1");
  // With a closing action that does nothing the popup stays, and the monkey has to say so.
  Popup::top()->onClose([] {});
  EXPECT_PRED_FORMAT2(IsSubstring, "no way back to the map", play("monkey 200 1").message());
}

TEST_F(Game, TheMonkeyFindsABoardThatKeepsTheTurn) {
  PLAY("player 100; level 100; autoplay 0");
  runningBoard()->disabletouch();
  EXPECT_PRED_FORMAT2(IsSubstring, "does not give the turn back", play("monkey 200 3").message());
}
