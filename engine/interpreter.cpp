#include <algorithm>
#include <cstdarg>
#include <cstring>
#include <utility>

#include "engine/glogic.h"

int k3loadreal = 1;

glogic& gl() {
  static glogic engine;
  return engine;
}

int apij2c(const char* lines) { return gl().apij2c(lines); }

int apij2cpp(const char* lines) { return gl().apij2c(lines); }

// The map peeks at thousands of lines in one go, so they are joined on the stack. What does not fit is cut off.
void apij2cv(const char* word, ...) {
  char line[4100];
  size_t size = 0;
  auto append = [&](const char* text) {
    const size_t length = std::min(std::strlen(text), sizeof line - 1 - size);
    std::memcpy(line + size, text, length);
    size += length;
  };
  if (!k3loadreal) append("meta ");
  va_list words;
  va_start(words, word);
  for (const char* blank = ""; word && *word; word = va_arg(words, const char*)) {
    append(std::exchange(blank, " "));
    append(word);
  }
  va_end(words);
  line[size] = 0;
  if (k3loadreal)
    gl().apij2c(line);
  else
    apic2j(line);
}

int k3loadlevel(int level) {
  k3loadreal = 1;
  return k3loadlevel2(level);
}

int k3peeklevel(int level) {
  k3loadreal = 0;
  return k3loadlevel2(level);
}

namespace {

int loadfrom(glogic& g, int (*catalogue)(int), int level, bool needsgoal) {
  g.apij2c("nophilemon 0");
  g.apij2c("init 9 9 4");
  k3loadreal = 1;
  int result = catalogue(level);
  if (needsgoal && !g.goal_score) g.goal_score = 1000;
  g.apij2c("initdone");
  return result;
}

constexpr size_t longestline = 1023, mostwords = 1000;
constexpr int mostgames = 200;  // of self-play in one text: a downloaded level must not keep the game busy for minutes

bool endsline(char letter) { return !letter || letter == '\r' || letter == '\n'; }

void skipblanks(const char*& cursor) {
  while (*cursor == ' ') ++cursor;
}

// "G3 " or "G!3 " in front of a line: the line runs when some, or none, of these flags are set.
bool passesguard(const char*& cursor, int flags) {
  if (*cursor != 'G') return true;
  ++cursor;
  bool inverted = *cursor == '!';
  if (inverted) ++cursor;
  uint32_t number = 0;
  for (; *cursor >= '0' && *cursor <= '9'; ++cursor) number = number * 10 + uint32_t(*cursor - '0');
  while (*cursor != ' ' && !endsline(*cursor)) ++cursor;
  skipblanks(cursor);
  return ((number & uint32_t(flags)) != 0) != inverted;
}

// Every blank ends a word, so two in a row make an empty one.
arguments split(const std::string& line) {
  arguments result;
  size_t at = 0;
  while (result.words.size() < mostwords) {
    size_t end = line.find(' ', at);
    result.words.push_back(line.substr(at, end - at));
    if (end == line.npos) break;
    at = end + 1;
  }
  size_t wordsize = result.words[0].size();
  if (wordsize < line.size()) result.rest = line.substr(wordsize + 1);
  return result;
}

}  // namespace

int glogic::dok3load(int level) { return loadfrom(*this, k3loadlevel2, level, false); }
int glogic::dok3loadtest(int level) { return loadfrom(*this, k3loadtestlevel, level, true); }
int glogic::dok3loadqa(int level) { return loadfrom(*this, k3loadqalevel, level, true); }

int glogic::apij2c(const char* text) {
  int result = 0;
  if (!textdepth++) gamesleft = mostgames;
  while (*text) result = apij2c3(text);
  --textdepth;
  if (cbreadyt == -2) return result;
  callbackf("cbready %f", double(cbreadyt));
  sendready();
  return result;
}

void glogic::setup(const char* word, ...) {
  std::string line = "setup";
  va_list words;
  va_start(words, word);
  for (; word; word = va_arg(words, const char*)) line += std::string(" ") + word;
  va_end(words);
  apij2c(line.c_str());
}

void glogic::sendready() {
  if (cbreadyt >= 0) {
    callbackf("happ %f", double(cbreadyt));
    happpending = 1;
  } else {
    if (!autopilot) happen_hints(false);
    callback("ready 0");
    happpending = 0;
  }
  cbreadyt = -2;
}

int glogic::apij2c3(const char*& cursor) {
  while (*cursor == ' ' || *cursor == '\r' || *cursor == '\n') ++cursor;
  bool runs = passesguard(cursor, gflags);
  const char* end = cursor;
  while (!endsline(*end)) ++end;
  std::string line(cursor, std::min<size_t>(end - cursor, longestline));
  cursor = *end ? end + 1 : end;
  if (!runs || line.empty() || line[0] == '#' || line[0] == '/') return 0;
  return runcommand(split(line));
}
