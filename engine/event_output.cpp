/*
 * Builds text lines from engine state and passes them to apic2j. The methods here hand their
 * finished lines to callback, which turns them into remarks while simdepth is above zero and
 * hashes the board lines first in test mode. Animation events, status dumps and board dumps leave
 * the game state alone, while maydayf also halts the engine and empties its queues.
 */
#include "engine/glogic.h"

namespace {

// Lines that show the board or the hints: test mode folds them into a hash.
bool folded(std::string_view line) {
  // The trailing space makes a whole command word match, so "put 7 1 2" is folded and "putx" is
  // not; "hintb" is compared whole because it comes without arguments.
  for (std::string_view word : {"at ", "put ", "parea ", "create ", "createn ", "tut ", "hint ", "hintw "})
    if (line.substr(0, word.size()) == word) return true;
  return line == "hintb";
}

}  // namespace

int glogic::callback(const std::string& line) {
  if (simdepth > 0) {
    std::string remark = "fyi ";
    for (int i = 0; i < simdepth; ++i) remark += "// ";
    apic2j((remark + line).c_str());
    return 0;
  }
  // The cast to int8_t fixes the sign of bytes above 127, so the hash does not depend on whether
  // plain char is signed.
  if (testmode && folded(line))
    for (char letter : line) eventhash = eventhash * 1337 + uint32_t(int8_t(letter));
  return apic2j(line.c_str());
}

void glogic::atsf(int id, frag start, frag duration, const std::string& event) {
  if (simdepth) return;
  if (replaying) {
    // Replay runs backwards: with replayend 1000, an event at 100 lasting 50 starts at 850. Ids
    // are mirrored too, so between 5 and 9 the id 6 becomes 8.
    start = replayend - start - duration;
    id = replayids[0] + replayids[1] - id;
  }
  callback((replaying ? "ta " : "at ") + std::to_string(id) + ' ' + floatsz(start + tbase) + ' ' + floatsz(duration) +
           ' ' + event);
}

void glogic::maydayf(const std::string& report) {
  // Tested before halted is set below, so a second failure sends its report without another fail0
  // line.
  if (!halted) callbackf("at 0 0 0 fail0 %d", loss::fatalerror);
  gamestatus = -loss::fatalerror;
  dropundo();
  outq.clear();
  sparks.clear();
  halted = 1;
  callback("mayday " + report);
}

void glogic::dumpstatus(const std::string& prefix) {
  struct statuskey {
    const char* key;
    int value;
  };
  const statuskey keys[] = {{"l", luck},
                            {"emt", emt},
                            {"emtmoveadd", emtmoveadd},
                            {"gamestatus", gamestatus},
                            {"movecur", movecur},
                            {"movehapp", movehapp},
                            {"movemax", movemax},
                            {"score", score},
                            {"undo", undo},
                            {"goal_score", goal_score},
                            {"match3", match3},
                            {"match4", match4},
                            {"match5", match5},
                            {"matchT", matchT},
                            {"matchL", matchL},
                            {"matchS", matchS},
                            {"diagonal", diagonal},
                            {"usewrapped", usewrapped},
                            {"usestriped", usestriped},
                            {"usemystery", usemystery}};
  std::string line = prefix + ' ';
  for (const statuskey& row : keys) line += addvals(row.key, row.value);
  // The length given is that of the line before the len field is added.
  callback(line + compose("len:%d", int(line.size())));
}

namespace {

bool listedpiece(const cellrec& c) {
  return (c.prop & (bit::gingers | bit::egg)) || c.ic1 == '#' || c.ic1 == 'k' || c.ic1 == "iccr"_ic ||
         (c.ic1 == "pump"_ic && c.cnt1 & 1);
}

}  // namespace

void glogic::dumpobj(const std::string& prefix) {
  std::string line = prefix + ' ';
  for (int cell : uorder) {
    // Checked before a cell is added, so the line can pass 200 by the entries of one cell.
    if (line.size() > 200) {
      line += "etc ";
      break;
    }
    const cellrec& c = crec[cell];
    auto list = [&](ic code, iccount count) { line += charsz(code, count) + compose(":%d,%d ", xof(cell), yof(cell)); };
    if (teddycode(c.ic4)) list(c.ic4, c.cnt4);
    if (c.ic3 == "ice"_ic || c.ic3 == "bef"_ic || c.ic3 == "bee"_ic) list(c.ic3, c.cnt3);
    if (jellycode(c.ic2) || c.ic2 == "berr"_ic || c.ic2 == "jam"_ic) list(c.ic2, c.cnt2);
    if (listedpiece(c)) list(c.ic1, c.cnt1);
  }
  line.pop_back();
  callback(line);
}
