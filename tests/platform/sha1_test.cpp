/*
 * Compares SHA-1 digests with those of a second implementation and checks how they are printed.
 */
#include "platform/sha1.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "tests/platform/digest.h"

TEST(Sha1, AgreesWithAnotherImplementationHoweverItIsFed) {
  // 55 bytes are the most whose padding still fits into the same 64-byte block; 56 need another.
  for (const size_t length : {0, 3, 55, 56, 63, 64, 65, 200, 1000}) {
    std::string bytes;
    while (bytes.size() < length) bytes += char(bytes.size() * 37 + 129);
    for (const size_t piece : {1, 7, 64, 100, 1000}) {
      sha1 hasher;
      for (size_t at = 0; at < length; at += piece) hasher.add(&bytes[at], uint32_t(std::min(piece, length - at)));
      char text[41];
      // Neither a null pointer nor a length of zero may change the digest.
      hasher.add(nullptr, 5).add("x", 0).finalize().print_hex(text);
      EXPECT_EQ(text, digestOf(bytes)) << length << " bytes in pieces of " << piece;
    }
  }
}

TEST(Sha1, PrintsWithTheGivenAlphabetAndNoEndUnlessAsked) {
  std::string text(41, '!');
  // The digest takes 40 characters, so the mark in the 41st shows whether an end was written.
  sha1().add("abc", 3).finalize().print_hex(text.data(), false, "0123456789ABCDEF");
  EXPECT_EQ(text, "A9993E364706816ABA3E25717850C26C9CD0D89D!");
}
