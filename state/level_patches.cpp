// Changes to built-in levels that come with a downloaded document.
#include <algorithm>
#include <cstdio>

#include "core/words.h"
#include "engine/api.h"
#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/remote_documents.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// The settings under which one track, main or event, notes its patched level.
// setPatchVersionForLevel writes all three and isSinglePatch reads only firstTry.
struct PatchKeys {
  const char *level, *version, *firstTry;
};
constexpr PatchKeys mainKeys = {key::SinglePatch, key::LevelSinglePatch, key::LevelSinglePatchBool};
constexpr PatchKeys eventKeys = {key::ParallelSinglePatch, key::ParallelLevelSinglePatch,
                                 key::ParallelLevelSinglePatchBool};

// All but the last word of a line, each with a blank behind it: what the line to be replaced contains.
std::string prefixOf(const std::string& line) {
  // The blank after each word keeps a match from ending inside a longer word: "moves 30" gives
  // "moves ". Two blanks in a row make an empty word, and the prefix ends before the word in front
  // of it, so "a b  c" gives only "a ".
  auto words = splitWords(line);
  std::string prefix;
  for (size_t i = 0; i + 1 < words.size() && !words[i].empty() && !words[i + 1].empty(); ++i) prefix += words[i] + ' ';
  return prefix;
}

}  // namespace

// When the file cannot be read, the patches taken earlier stay as they are.
void Configurations::getLevelPatchesJSON(const std::string& path) {
  const auto text = files::read(path);  // now: the caller may remove the file
  if (!text) return log("JSON Can't open JSON file");
  takeLevelPatches(*text);
}

void Configurations::takeLevelPatches(std::string text) {
  // The rest touches the game's tables and so runs on the stage thread only. The posted call
  // carries its own copy of the text.
  if (!onStageThread()) return post([=, this] { takeLevelPatches(text); });
  rapidjson::Document document;
  const auto* patches = parseDocument(document, text, "lvlpatch");
  if (!patches) return;

  auto& game = *SharedGameData::getSingleton();
  // Cleared only after the document has parsed, so a broken one leaves the known versions alone.
  game.levelPatchVersions.clear();
  for (const auto& [name, variants] : patches->GetObject()) {
    if (!variants.IsArray() || variants.Empty() || !variants[0].IsArray()) continue;
    // The list must not be empty here, since playersVariant takes a remainder by its size; the
    // check above sees to that.
    size_t variant = playersVariant(variants.Size());
    const auto& lines = variants[variant];
    if (!lines.IsArray() || lines.Empty()) continue;

    std::string title = name.GetString();
    SharedGameData::replaceAll(title, "x", "X");
    int group = 0, level = 0, version = 0;
    // "patch0x12_3" has become "patch0X12_3" and reads as group 0, level 12, version 3. Numbers
    // that cannot be read stay 0.
    std::sscanf(title.c_str(), "patch%dX%d_%d", &group, &level, &version);
    if (group < 0 || level < 0 || version < 0) continue;

    // The title up to '~' is what setCongigurationValues takes apart again at each "X". For the
    // patch above, a player of category 1 and two variants, it is "0X12X3_1_2_1~", so the third
    // piece carries version, category, number of variants and chosen variant together.
    std::string patch = std::to_string(group) + "X" + std::to_string(level) + "X" + std::to_string(version) + "_" +
                        std::to_string(store::get(key::testCategory, -1)) + "_" + std::to_string(variants.Size()) +
                        "_" + std::to_string(variant) + "~";
    for (const auto& line : lines.GetArray()) {
      if (line.IsString()) patch += std::string(line.GetString()) + "\n";
    }
    game.setPatchVersionForLevel(level, version);
    game.levelPatchVersions[level] = version;
    levelPatchTexts.push_back(patch);
  }
}

void SharedGameData::setCongigurationValues() {
  auto& remote = *Configurations::getSingleton();
  apij2c(remote.intValue(CONF_ENGINE_STUP) ? "setting stup 1" : "setting stup 0");

  if (remote.levelPatchTexts.empty()) remote.readStoredLevelPatches();  // later ones would come too late
  // Each call appends a table, but patchLines looks only into the first, so a later call does not
  // change the patches in force.
  auto& patches = levelPatchTables.emplace_back();
  for (const std::string& text : remote.levelPatchTexts) {
    size_t title = text.find('~');
    auto numbers = splitWords(text.substr(0, title), "X");
    // Only group 0 goes into the table. Where two texts name the same level, the later one
    // replaces the earlier.
    if (toInt(numbers[0]) == 0) patches[toInt(numbers[1])] = {numbers[2], text.substr(title + 1)};
  }
  // Definitions read before this point may lack the patches, so they have to be read again.
  forgetDefinitions();

  // Once the rating procedure has started, its level is no longer moved by the settings.
  if (isRatedAlgoStart) return;
  rateAskLevel = remote.intValue(CONF_RATE_AT);
  savePersistantOnUserDefaults();
}

// The patch of a level as lines; empty when there is none. Only the patches that were there at the start count.
std::vector<std::string> SharedGameData::patchLines(int level) {
  if (levelPatchTables.empty()) return {};
  auto found = levelPatchTables[0].find(level);
  if (found == levelPatchTables[0].end()) return {};
  auto lines = splitWords(found->second.second, "\n");
  // Each patch line was stored with a line break behind it, so the split leaves an empty word at
  // the end.
  if (lines.back().empty()) lines.pop_back();
  return lines;
}

// Works a level's patch into the meta lines already held. "moves 30" looks for the first held line
// containing "moves ", so "meta moves 25" becomes "meta moves 30". Without a match the line is
// added as a new one.
void SharedGameData::patchMetak3(int level) {
  std::vector<std::string> added;
  for (const std::string& line : patchLines(level)) {
    // These lines go to the engine without "meta" in front and do not replace a held line.
    if (line.starts_with("semt ") || line.starts_with("l1 ") || line == "semt" || line == "l1") {
      added.push_back(line);
      continue;
    }
    // With no meta lines held there is nothing to patch, and the line is dropped.
    if (levelMetaLines.empty()) continue;
    auto replaced = std::ranges::find_if(levelMetaLines, [prefix = prefixOf(line)](const std::string& held) {
      return held.find(prefix) != std::string::npos;
    });
    if (replaced != levelMetaLines.end())
      *replaced = "meta " + line;
    else
      added.push_back("meta " + line);
  }
  for (const std::string& line : added) {
    size_t before = levelMetaLines.size();
    apic2j(line.c_str());  // which keeps some of them itself
    // An unchanged size shows that the call did not store the line, so it is stored here;
    // otherwise it would be held twice.
    if (levelMetaLines.size() == before) levelMetaLines.push_back(line);
  }
}

// Gives no answer, despite its name: it notes the patch's version again, with the player's present
// level and fails.
void SharedGameData::isSinglePatchExist(int level) {
  auto found = levelPatchVersions.find(level);
  if (found != levelPatchVersions.end()) setPatchVersionForLevel(level, found->second);
}

// Remembers whether a new version of the level that the player is stuck at came after the first lost try.
void SharedGameData::setPatchVersionForLevel(int level, int version) {
  if (isBalloonLevel(level)) return;
  bool event = isEventLevel(level);
  const PatchKeys& keys = event ? eventKeys : mainKeys;
  int frontier = event ? above::getParallelCurrentLevelOffset() : getProgressLevel();
  int fails = event ? an_totalFailsLevelParallel : totalFailsLevel;
  if (level != frontier) return;

  // Has to be read before the new version is stored, or the comparison below would always hold.
  // With version 2 stored, version 3 arriving after 4 fails stores false; with no fails yet it
  // stores true.
  int before = store::get(keys.version, 0);
  store::set(keys.level, level);
  store::set(keys.version, version);
  store::set(keys.firstTry, fails < 1 || before >= version);
}

// The level only chooses between the two sets of keys. "T" is also the answer when nothing has
// been noted yet.
std::string SharedGameData::isSinglePatch(int level) {
  return store::get((isEventLevel(level) ? eventKeys : mainKeys).firstTry, true) ? "T" : "F";
}
