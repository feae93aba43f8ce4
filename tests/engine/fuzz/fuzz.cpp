// Any text at all may reach the engine from downloaded levels. This feeds it what the fuzzer makes of transcripts,
// level lines and touches, and looks for crashes, endless loops and writes outside the board.
#include <cstring>
#include <string>

#include "engine/glogic.h"
#include "tools/boards.h"

namespace {

int lastsprite = 1, depth = 0;

void run(const std::string& line) { gl().apij2c(line.c_str()); }

void settle() {
  for (int calls = 0; gl().happpending && calls < 20; ++calls) run("happen");
}

void feed(std::string line) {
  if (line.rfind("> ", 0) == 0) line.erase(0, 2);
  if (line[0] == '<' || line[0] == '=') return;
  if (line == "!settle") return settle();
  if (line.rfind("!board ", 0) == 0) {
    for (const std::string& more : boards::lines(uint32_t(std::atoi(line.c_str() + 7)))) run(more);
    run("initdone\ngo");
    return settle();
  }
  if (line.rfind("!swap ", 0) == 0 && gl().ncells) {
    auto [from, to] = boards::swap(uint32_t(std::atoi(line.c_str() + 6)));
    for (const std::string& touch : boards::touches(from, to)) run(touch);
    return settle();
  }
  // Self-play takes its time by design: a short game is enough here.
  if (size_t at = line.find("eval"); at != line.npos) {
    line = line.substr(at, line.find(' ', at) - at) + " 1";
    run("goal moves 2");
  }
  run(line);
}

}  // namespace

// The scene: it numbers the sprites, and answers a shuffle with swaps of its own.
int apic2j(const char* line) {
  if (!std::strcmp(line, "killsprites")) lastsprite = 1;
  if (!std::strncmp(line, "create ", 7)) ++lastsprite;
  if (!std::strcmp(line, "feedshuffle") && ++depth == 1) run("fswap 1,1 2,2\nfswap 0,0 3,1");
  if (!std::strcmp(line, "feedshuffle")) --depth;
  return lastsprite;
}

int k3loadlevel2(int) { return 1; }
int k3loadtestlevel(int) { return 1; }
int k3loadqalevel(int) { return 1; }

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  lastsprite = 1;
  const std::string text(reinterpret_cast<const char*>(data), size);
  size_t at = 0;
  for (int lines = 0; at < text.size() && lines < 60; ++lines) {
    const size_t end = std::min(text.find('\n', at), text.size());
    if (end > at) feed(text.substr(at, end - at));
    at = end + 1;
  }
  gl() = glogic();  // whatever is still allocated now is lost
  return 0;
}
