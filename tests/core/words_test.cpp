/*
 * Pins down how text is read as numbers and how it is split into words.
 */
#include "core/words.h"

#include <gtest/gtest.h>

namespace {

// Reading skips leading blanks, takes one sign and stops at the first character that does not fit;
// without a number the result is 0. Thus "1e3" is 1 as a whole number but 1000 as a real one, and
// whole numbers too large for an int end at its limits.
TEST(Words, NumbersAreReadFromTheStartOfAnyText) {
  struct {
    const char* text;
    int whole;
    double real;
  } const cases[] = {{"42", 42, 42},
                     {"  -7.5x", -7, -7.5},
                     {"+3", 3, 3},
                     {"+-3", 0, 0},
                     {"", 0, 0},
                     {"  ", 0, 0},
                     {"1,5", 1, 1},
                     {"x1", 0, 0},
                     {"nan", 0, 0},
                     {"1e3", 1, 1000},
                     {"99999999999", 2147483647, 99999999999},
                     {"-99999999999", -2147483647 - 1, -99999999999}};
  for (const auto& [text, whole, real] : cases) {
    EXPECT_EQ(toInt(text), whole) << text;
    EXPECT_EQ(toDouble(text), real) << text;
  }
}

// Three separators always make four pieces, as in "a  b ".
TEST(Words, SplittingKeepsEmptyPieces) {
  using Pieces = std::vector<std::string>;
  EXPECT_EQ(splitWords("a  b "), (Pieces{"a", "", "b", ""}));
  EXPECT_EQ(splitWords("", ","), (Pieces{""}));
  EXPECT_EQ(splitWords("1, 2", ", "), (Pieces{"1", "2"}));
}

}  // namespace
