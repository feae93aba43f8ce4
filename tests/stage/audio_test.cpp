/*
 * Checks what effects and music report when they start, that a missing or cut file costs one log
 * line, and that calls still answer without an audio device. No sound is examined: open() writes
 * one playable and one broken file and collects in heard what audio::spy passes on. It sets the
 * driver first, since SDL looks at that variable when its audio starts.
 */
#include "stage/audio.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "stage/files.h"
#include "stage/frame.h"
#include "tests/stage/folder.h"

using namespace stage;

namespace {

std::string silence(float seconds) {
  auto number = [](uint32_t value, int bytes) {
    std::string text;
    // Low byte first, as WAV wants it: 8000 is 0x1F40 and gives 40 1F 00 00.
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
    return text;
  };
  // Cut to whole samples before doubling to bytes, so the size stays even: 100 seconds give
  // 1,600,000 bytes.
  uint32_t size = static_cast<uint32_t>(seconds * 8000) * 2;
  return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) +
         number(16000, 4) + number(2, 2) + number(16, 2) + "data" + number(size, 4) + std::string(size, '\0');
}

struct Audio : testing::Test {
  Folder folder;
  std::vector<std::string> heard;
  std::string long_ = folder / "long.wav", broken = folder / "broken.ogg";

  void open(const char* driver) {
    setenv("SDL_AUDIODRIVER", driver, 1);
    files::write(long_, silence(100));
    files::write(broken, "OggS, cut");
    audio::spy([this](const std::string& file, bool loop) { heard.push_back(file + (loop ? " loops" : "")); });
  }
  void TearDown() override { audio::reset(); }
};

}  // namespace

TEST_F(Audio, PlaysWhatThereIs) {
  open("dummy");
  audio::preload(long_);
  audio::preload(broken);
  int first = audio::effect(long_);
  audio::unload(long_);  // while it plays
  EXPECT_GT(first, 0);
  EXPECT_GT(audio::effect(long_, true, -1), first);
  // The second round has to fail like the first without adding a line to the log.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(audio::effect(broken), 0);
    EXPECT_EQ(audio::effect("missing.ogg"), 0);
  }
  audio::music(long_, true);
  audio::music("missing.ogg", true);
  EXPECT_EQ(heard, (std::vector{long_, long_ + " loops", long_ + " loops"}));
  EXPECT_EQ(folder.log.size(), 3u);  // two effects and one music
}

TEST_F(Audio, StartsAFileOnceAFrame) {
  open("dummy");
  const int first = audio::effect(long_);
  EXPECT_EQ(audio::effect(long_), first);
  EXPECT_GT(audio::effect(long_, true), first);
  EXPECT_EQ(heard.size(), 2u);
  // Stopping lets the file start again within the same frame, the third one heard; the call after
  // step(0) is the fourth.
  audio::stopEffects();
  audio::effect(long_);
  step(0);
  audio::effect(long_);
  EXPECT_EQ(heard.size(), 4u);
}

TEST_F(Audio, HasRoomAgainWhenEffectsAreStopped) {
  open("dummy");
  int played = 0;
  // Without step(0) a repeated call would get the number of the running effect back and take up no
  // more room.
  for (; played < 1000 && audio::effect(long_) > 0; step(0)) ++played;
  EXPECT_GE(played, 16);
  EXPECT_LT(played, 1000);
  audio::stopEffects();
  EXPECT_GT(audio::effect(long_), 0);
}

TEST_F(Audio, AnswersAsUsualWithoutADevice) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a process that has opened no device yet
  auto play = [this] {
    open("there is none");
    audio::musicVolume(0.5f);
    audio::music(long_, false);
    audio::pauseMusic();
    audio::preload(long_);
    bool answers = audio::effect(long_, true) > 0 && audio::effect("missing.ogg") == 0;
    audio::stopEffects();
    audio::unload(long_);
    audio::reset();
    // The parent cannot see this process's memory, so the comparison happens here and the exit
    // code carries the result.
    _Exit(answers && heard == std::vector{long_, long_ + " loops"} && folder.log.size() == 2 ? 0 : 1);
  };
  EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}
