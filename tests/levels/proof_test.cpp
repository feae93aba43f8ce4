// The proofs are recorded (levels/proofs); here a few levels are played again, in case the rules have moved under them.

#include "tools/proof.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

TEST(Proof, ASampleIsStillWonAtTheLastAttempt) {
  for (int level : {4, 33, 60, 80, 91, 181, 10003}) {
    // Five games, with seeds 1 to 5, of which three must be won.
    const auto games = proof::play(proof::linesOf(level), proof::lastAttempt, 1, 5);
    EXPECT_GE(std::ranges::count_if(games, &proof::Game::won), 3) << "level " << level;
  }
}

TEST(Proof, AGameDependsOnItsSeedAlone) {
  const proof::Lines level = proof::linesOf(33);
  const auto three = proof::play(level, 0, 7, 3);
  // The three games have seeds 7, 8 and 9, so the last must equal a single game with seed 9,
  // whatever was played before it. Seeds 8 and 9 must differ, or the equality would prove nothing.
  EXPECT_EQ(proof::play(level, 0, 9, 1).at(0).score, three.at(2).score);
  EXPECT_NE(three[1].score, three[2].score);
}

TEST(Proof, AReplayOfACollectingLevelBringsMoreOfItsGifts) {
  const int pink = 5;
  auto collected = [&](int attempt) {
    int gifts = 0;
    for (const proof::Game& game : proof::play(proof::linesOf(50014), attempt, 1, 5)) gifts += game.gifts[pink];
    return gifts;
  };
  EXPECT_GT(collected(proof::replay), collected(0));
}

TEST(Proof, SeedsAreTakenAsFarAsTheirGamesDiffer) {
  // The seeds run from two below the limit to one above it: the first two games differ, the last
  // two, at and beyond the limit, are alike.
  const auto games = proof::play(proof::linesOf(33), 0, proof::seedLimit - 2, 4);
  EXPECT_NE(games[0].score, games[1].score);
  EXPECT_EQ(games[2].score, games[3].score);
  EXPECT_TRUE(proof::seedsDiffer(proof::seedLimit - 2, 2));
  for (int first : {-1, proof::seedLimit - 1, proof::seedLimit, INT_MAX}) EXPECT_FALSE(proof::seedsDiffer(first, 2));
}
