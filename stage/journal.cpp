// One line for each flush: a key and its value for every change, and a full stop that shows the line to be whole. Keys
// and texts are in Base64, and a value begins with its kind: "Z2Vtcw== i20 bmFtZQ== - ."
#include "stage/journal.h"

#include <charconv>
#include <sstream>

namespace stage::journal {
namespace {

std::string encode(const std::optional<Value>& value) {
  if (!value) return "-";
  if (auto* truth = std::get_if<bool>(&*value)) return *truth ? "b1" : "b0";
  if (auto* number = std::get_if<int64_t>(&*value)) return "i" + std::to_string(*number);
  auto* text = std::get_if<std::string>(&*value);
  return "t" + files::toBase64(text ? *text : "");
}

std::optional<Value> decode(std::string_view word) {
  const std::string_view rest = word.substr(1);
  if (word[0] == 'b') return Value(rest == "1");
  if (word[0] == 't') return Value(files::fromBase64(rest).value_or(""));
  if (word[0] != 'i') return {};
  int64_t number = 0;
  std::from_chars(rest.data(), rest.data() + rest.size(), number);
  return Value(number);
}

Changes readLine(const std::string& line) {
  Changes changes;
  if (!line.ends_with(" .")) return changes;
  std::istringstream words(line);
  for (std::string key, value; std::getline(words, key, ' ') && std::getline(words, value, ' ');) {
    if (const auto name = files::fromBase64(key); name && !value.empty()) changes[*name] = decode(value);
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
  std::string line = "\n";  // the one before may have been cut off
  for (const auto& [key, value] : changes) line += files::toBase64(key) + " " + encode(value) + " ";
  return files::append(path, line + ".");
}

bool replay(const std::string& path, Dict& values) {
  const auto text = files::read(path);
  if (!text) return false;
  std::istringstream lines(*text);
  for (std::string line; std::getline(lines, line);) journal::apply(readLine(line), values);
  return true;
}

}  // namespace stage::journal
