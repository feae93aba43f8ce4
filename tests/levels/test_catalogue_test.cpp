// The older levels, which only the engine's test loader asks for.

#include <gtest/gtest.h>

#include <string>

#include "engine/api.h"
#include "engine/glogic.h"
#include "engine/numbers.h"
#include "tools/console.h"
#include "tools/proof.h"

namespace {

// Each share gets 441 / 7 = 63 levels: share 0 plays 1, 8 and so on to 435, share 6 plays 7, 14
// and so on to 441.
constexpr int testLevels = 441, shares = 7;  // the shares can be played side by side

// The word must occur in the line; the number is read from right behind it.
int numberAfter(const std::string& line, const std::string& word) {
  return wholenumber(line.substr(line.find(word) + word.size()));
}

class TestCatalogue : public testing::TestWithParam<int> {};

}  // namespace

TEST_P(TestCatalogue, EveryLevelLoadsAndPlaysToAnEnd) {
  for (int level = 1 + GetParam(); level <= testLevels; level += shares) {
    SCOPED_TRACE(testing::Message() << "test level " << level);
    std::string result;
    auto hear = [&](const std::string& line) {
      // A later result replaces an earlier one, so the last is judged.
      if (line.starts_with("result i:")) result = line;
    };
    proof::hearing(hear, [&] {
      console::restart();
      EXPECT_EQ(gl().dok3loadtest(level), 0);
      EXPECT_EQ(gl().goal_score, 1000);
      apij2c("evalrnd 1");
    });
    // Without a result there is nothing to read numbers from, so the share ends here and its later
    // levels are not played.
    ASSERT_FALSE(result.empty());
    EXPECT_GT(numberAfter(result, " movecur:"), 0) << result;
    EXPECT_NE(numberAfter(result, " gamestatus:"), 0) << result;
  }
}

INSTANTIATE_TEST_SUITE_P(Shares, TestCatalogue, testing::Range(0, shares));
