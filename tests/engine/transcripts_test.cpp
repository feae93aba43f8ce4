/*
 * Checks each file in TRANSCRIPTS through the console and fails when there is none.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "tools/console.h"

TEST(Engine, AnswersAsTheTranscriptsSay) {
  int files = 0;
  for (const auto& entry : std::filesystem::directory_iterator(TRANSCRIPTS)) {
    EXPECT_TRUE(console::check(entry.path().string()));
    ++files;
  }
  EXPECT_GT(files, 0);
}
