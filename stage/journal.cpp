// One line for each flush: a key and its value for every change, their checksum, and a full stop. Keys and texts are in
// Base64, and a value begins with its kind: "Z2Vtcw== i20 bmFtZQ== - #5d60c3a1 ." Earlier versions wrote no checksums.
#include "stage/journal.h"

#include <charconv>
#include <cstdio>
#include <utility>

#include "core/words.h"

namespace stage::journal {
namespace {

std::string encode(const std::optional<Value>& value) {
  if (!value) return "-";
  if (auto* truth = std::get_if<bool>(&*value)) return *truth ? "b1" : "b0";
  if (auto* number = std::get_if<int64_t>(&*value)) return "i" + std::to_string(*number);
  auto* text = std::get_if<std::string>(&*value);
  return "t" + files::toBase64(text ? *text : "");
}

// Nothing for a word that is no value.
std::optional<Value> decode(std::string_view word) {
  if (word == "b0" || word == "b1") return Value(word == "b1");
  if (word.starts_with('t')) return files::fromBase64(word.substr(1));
  if (!word.starts_with('i')) return {};
  int64_t number = 0;
  const auto [end, error] = std::from_chars(word.data() + 1, word.data() + word.size(), number);
  if (error != std::errc() || end != word.data() + word.size()) return {};
  return Value(number);
}

std::string checksum(std::string_view text) {
  uint32_t sum = 2166136261;
  for (const uint8_t byte : text) sum = (sum ^ byte) * 16777619;
  char word[10];
  return {word, size_t(std::snprintf(word, sizeof word, "#%08x", sum))};
}

bool hasItsChecksum(std::string_view line) {
  const size_t end = line.rfind('#');
  return end != line.npos && line.substr(end, 9) == checksum(line.substr(0, end));
}

// A damaged word is passed over: its key keeps the value that it had before.
Changes readLine(const std::string& line) {
  Changes changes;
  const auto words = splitWords(line);
  for (size_t at = 0; at + 1 < words.size(); ++at) {
    const auto name = files::fromBase64(words[at]);
    auto value = decode(words[at + 1]);
    if (!name || (!value && words[at + 1] != "-")) continue;
    changes[*name] = std::move(value);
    ++at;
  }
  return changes;
}

}  // namespace

void apply(const Changes& changes, Dict& values) {
  for (const auto& [key, value] : changes) {
    values.erase(key);
    if (value) values.emplace(key, *value);
  }
}

bool append(const std::string& path, const Changes& changes) {
  std::string line;
  for (const auto& [key, value] : changes) line += files::toBase64(key) + " " + encode(value) + " ";
  return files::append(path, "\n" + line + checksum(line) + " .");  // the line before may have been cut off
}

bool replay(const std::string& path, Dict& values, Keys& doubtful) {
  if (files::isMissing(path)) return true;
  const auto text = files::read(path);
  if (!text) return false;
  const bool hasChecksums = text->find('#') != text->npos;
  bool isDamaged = false;
  for (const std::string& line : splitWords(*text, "\n")) {
    if (line.empty()) continue;
    const bool isWhole = hasItsChecksum(line), hasEnd = isWhole || line.ends_with(" .");
    isDamaged |= !hasEnd || (!isWhole && hasChecksums);
    if (!hasEnd) continue;  // cut off by a crash, if nothing follows
    if (std::exchange(isDamaged, false)) {
      for (const auto& [key, value] : values) doubtful.insert(key);
    }
    const Changes changes = readLine(line);
    for (const auto& [key, value] : changes) doubtful.erase(key);
    apply(changes, values);
  }
  return true;
}

}  // namespace stage::journal
