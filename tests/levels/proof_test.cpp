// Levels are only kept when the engine's own player wins them: now and then at the first attempt, mostly at the last.

#include <gtest/gtest.h>

#include <map>
#include <set>

#include "tools/proof.h"

namespace {

const std::map<int, proof::Row> proofs = proof::read(PROOF);

bool winnable(const proof::Row& row) { return row.first * 20 >= row.runs && row.last * 20 >= row.runs * 12; }

}  // namespace

TEST(Proof, EveryLevelIsProvedAsItStands) {
  const std::set<int> tougher = {870, 897, 101002};  // meant to take several attempts
  for (int level : proof::allplayable()) {
    ASSERT_TRUE(proofs.count(level)) << "level " << level << " is new: run tools/prove -o levels/proof.tsv";
    const proof::Row& row = proofs.at(level);
    EXPECT_EQ(row.hash, proof::hash(level)) << "level " << level << " was changed: run tools/prove -o levels/proof.tsv";
    EXPECT_TRUE(winnable(row) || tougher.count(level)) << "level " << level;
  }
}

TEST(Proof, ASampleIsStillWon) {
  int nth = 0;
  for (const auto& [level, row] : proofs) {
    if (nth++ % 26 != 12) continue;
    const proof::Row now = proof::play(level, 5);
    EXPECT_GE(now.last, 3) << "level " << level;
  }
}
