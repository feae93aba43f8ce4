#include <gtest/gtest.h>

#include <filesystem>

#include "tools/console.h"
#include "tools/measure.h"

TEST(Engine, AnswersAsTheTranscriptsSay) {
  int files = 0;
  for (const auto& entry : std::filesystem::directory_iterator(TRANSCRIPTS)) {
    EXPECT_TRUE(console::check(entry.path().string()));
    ++files;
  }
  EXPECT_GT(files, 0);
}

// Every line that leaves the engine on fixed boards, as one number. Change it only together with the rules.
TEST(Engine, AnswersStayTheSame) { EXPECT_EQ(measure::signature(), 4204050712u); }
