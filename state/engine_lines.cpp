// Lines of the rules engine that tell the game's state something: peeked levels, counters, the objects on the board.
#include <algorithm>

#include "core/words.h"
#include "stage/log.h"
#include "state/above.h"
#include "state/database.h"
#include "state/line_words.h"
#include "state/shared_game_data.h"

namespace {

// In the order of EngineStatus; the one without a name is not the engine's.
constexpr std::string_view statusKeys[STATUS_COUNT] = {
    "emtmoveadd", "gamestatus", "movecur",  "movehapp", "movemax", "score",  "goal_score",
    "match3",     "match4",     "match5",   "matchT",   "matchL",  "matchS", "usewrapped",
    "usestriped", "len",        "diagonal", "",         "undo",    "block"};

// Values that help more the more often the level was lost, in the order in which they are kept.
constexpr std::string_view helpWords[] = {"semtoffset", "semtfunnelstart", "semtfunnelend", "semtmoveadd", "semtbegin"};
enum HelpValue { OFFSET, FUNNEL_START, FUNNEL_END, MOVE_ADD, BEGIN };

// One value a lost try, the last one for all further ones.
int valueFor(int fails, const LineWords& words) {
  return words.number(std::min(words.count() - 1, size_t(std::max(fails, 0)) + 2));
}

}  // namespace

bool SharedGameData::hearEngine(const char* line) {
  std::string_view text = line, word = text.substr(0, text.find(' '));
  if (word == "meta") {
    hearMeta(line);
  } else if (word == "dumpstatus") {
    bananasplit(line);
  } else if (word == "dumpobj") {
    dumpObjectText = line;
  } else if (word == "mapdatabegin") {
    mapDataCollecting = true;
    mapDataText.clear();
  } else if (word == "mapdataend") {
    mapDataCollecting = false;
  } else if (word == "c") {
    mapDataText += std::string(text.substr(std::min<size_t>(2, text.size()))) + "\n";
  } else {
    return false;
  }
  return true;
}

void SharedGameData::hearMeta(std::string line) {
  int fails = getFailCounter();
  // A patch of the level may hold a line of its own for these.
  auto patched = [&](std::string_view start) {
    for (const std::string& patch : patchLines(metaLevel)) {
      if (!patch.starts_with(start)) continue;
      line = "meta " + patch;
      return;
    }
  };

  LineWords words(line);
  std::string_view verb = words[1];
  if (verb == "init") {
    boardColumns = words.number(2);
    boardRows = words.number(3);
    semtValues = {};
    semtFailCount = fails;
  } else if (words[2] == "reskin") {
    patched("flags reskin");
    int skin = LineWords(line).number(3);
    if (skin >= 1 && skin <= 3)
      reskinFlags[skin - 1] = true;
    else
      reskinFlags = {};
    return;
  } else if (verb == "semt") {
    patched("semt");
    LineWords help(line);
    emtFirst = help.number(2);
    emtLast = help.number(help.count() - 1);
    if (!nearMissLoss) emt = valueFor(fails, help);
    return;
  } else if (verb == "flags" && words[2] == "size") {
    boardColumns = words.number(3);
    boardRows = words.number(4);
  } else if (verb.starts_with("semt")) {
    auto found = std::ranges::find(helpWords, verb);
    if (found != std::end(helpWords)) {
      auto value = HelpValue(found - helpWords);
      if (value == FUNNEL_START) semtFailCount = fails;
      if (value == MOVE_ADD && metaLevel == currentLevel && isBalloonLevel(metaLevel))
        fails = DatabaseHelper::getSingleton()->getFailsInARow();
      semtValues[value] = valueFor(fails, words);
      if (value == MOVE_ADD) semtMoveAddCopy = semtValues[value];
      return;
    }
  }
  levelMetaLines.push_back(std::move(line));
}

// Words such as "match4:3,1"; of several values the first counts.
void SharedGameData::bananasplit(const char* line) {
  std::string_view rest = line;
  while (true) {
    size_t start = rest.find_first_not_of(" \t");
    if (start == std::string_view::npos || rest[start] == '#' || rest[start] == '/') return;
    rest.remove_prefix(start);
    std::string_view word = rest.substr(0, rest.find_first_of(" \t"));
    rest.remove_prefix(word.size());

    size_t colon = word.find(':');
    std::string_view key = word.substr(0, colon);
    if (key.empty()) continue;
    auto found = std::ranges::find(statusKeys, key);
    if (found == std::end(statusKeys))
      stage::print("### unknown c0:[%.*s]\n", int(key.size()), key.data());
    else
      engineStatus[found - statusKeys] = colon == std::string_view::npos ? 0 : toInt(word.substr(colon + 1));
  }
}

// As analytics carry it.
std::string SharedGameData::filterdumpObject(std::string line) {
  if (!replace(line, "dumpobj ", "")) return "";
  for (char& sign : line) {
    if (sign == ':') sign = '.';
    if (sign == ',') sign = '_';
    if (sign == '#') sign = 'g';
  }
  return line;
}
