// Files, search folders and property lists. All of it may be called from any thread.
// What is read or asked for is looked up in the search folders; what is written or removed goes where its path says.
//
// One rule holds for the player's files, the settings, the mailbox and the database:
//   What cannot be read now is left untouched.
//   Of what is damaged, all that can still be read is kept.
//   What cannot be written now stays due, and is written as soon as it can be.
//   The game never runs on as if all were well when it can store nothing, and never refuses for ever.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace stage {

// A property list: text, truth, number, array or dictionary.
struct Value;
using Array = std::vector<Value>;
using Dict = std::map<std::string, Value, std::less<>>;
struct Value : std::variant<std::string, bool, int64_t, double, Array, Dict> {
  using variant::variant;
};

namespace files {

std::string writable();  // the folder for what the game writes; ends with a separator
void setWritable(const std::string& folder);
void setAssets(const std::string& folder);  // below which the search folders lie; at first the working directory
void setSearch(std::vector<std::string> folders);
std::string find(const std::string& name);  // full path; empty when there is none
bool exists(const std::string& path);
bool isMissing(const std::string& path);                       // for certain: not when the system fails to tell
bool remove(const std::string& path);                          // a missing file is no error
std::optional<std::string> read(const std::string& path);      // nothing when it cannot be read
bool write(const std::string& path, std::string_view bytes);   // on the disk, whole, or not at all
bool append(const std::string& path, std::string_view bytes);  // on the disk; after a crash perhaps only a part
bool setAside(const std::string& path);                        // renamed, so that a broken file is not overwritten
bool replaceDamaged(const std::string& path, std::string_view bytes);  // as `write`; a copy is set aside
std::optional<Value> readList(const std::string& path);  // nothing, and a log line, when missing or broken
// A dictionary that the program keeps for itself: plain values, or under the key `records` one array of dictionaries of
// such. Empty when there is no such file; a damaged one is mended. Nothing when it cannot be read just now.
std::optional<Dict> readKept(const std::string& path, const char* records = nullptr);
bool writeList(const std::string& path, const Value& value);
std::string listToText(const Value& value);
std::optional<Value> listFromText(std::string_view text);
std::vector<float> numbers(std::string_view row);  // of a text such as "2 2.5 -7"
std::string toBase64(std::string_view bytes);
std::optional<std::string> fromBase64(std::string_view text);
void openLink(const std::string& url);

}  // namespace files
}  // namespace stage
