// The level catalogue of a test: what `Rooms::levels` holds.
#include "core/words.h"
#include "engine/api.h"
#include "tests/state/player.h"

int k3loadlevel2(int level) {
  auto found = rooms->levels.find(level);
  if (found == rooms->levels.end()) return 1;
  for (const std::string& line : splitWords(found->second, "\n")) {
    auto words = splitWords(line);
    // Exactly eight words make the indexing below valid: missing ones become empty strings, and
    // further ones are dropped.
    words.resize(8);
    apij2cv(words[0].c_str(), words[1].c_str(), words[2].c_str(), words[3].c_str(), words[4].c_str(), words[5].c_str(),
            words[6].c_str(), words[7].c_str(), nullptr);
  }
  return 0;
}
// As above, 1 says that there is no such level.
int k3loadtestlevel(int) { return 1; }
int k3loadqalevel(int) { return 1; }
