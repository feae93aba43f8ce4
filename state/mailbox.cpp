// The mailbox: one file that is read, changed and written as a whole.
#include <algorithm>
#include <mutex>

#include "stage/files.h"
#include "state/above.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr char mascotId[] = "tin";

using Messages = std::vector<Messagerequestscell>;

// Java threads deliver messages too. Whoever changes the file holds this from reading to writing.
std::recursive_mutex& guard = *new std::recursive_mutex;

// What came while the file could not be read or written, the newest first.
Messages& undelivered = *new Messages;

std::string path() { return files::writable() + "requests.plist"; }

template <class T>
T entry(const Dict& message, const char* name) {
  auto found = message.find(name);
  auto* value = found == message.end() ? nullptr : std::get_if<T>(&found->second);
  return value ? *value : T();
}

// Nothing when the file cannot be read just now.
std::optional<Messages> readFile() {
  const auto root = files::readKept(path());
  if (!root) return {};
  Messages messages;
  for (const Value& one : entry<Array>(*root, "requests")) {
    if (auto* message = std::get_if<Dict>(&one)) {
      auto text = [&](const char* name) { return entry<std::string>(*message, name); };
      messages.emplace_back(text("name"), text("image"), text("iduser"), text("type"), text("objectid"),
                            entry<bool>(*message, "isreceived"));
    }
  }
  return messages;
}

void writeAll(const Messages& messages) {
  Array requests;
  for (const auto& message : messages) {
    requests.emplace_back(Dict{{"name", message.name},
                               {"image", message.image},
                               {"iduser", message.iduser},
                               {"type", message.type},
                               {"objectid", message.objectid},
                               {"isreceived", message.isreceived}});
  }
  if (files::writeList(path(), Dict{{"requests", requests}})) undelivered.clear();
}

// Delivers on the way.
std::optional<Messages> readAll() {
  auto messages = readFile();
  if (!messages || undelivered.empty()) return messages;
  messages->insert(messages->begin(), undelivered.begin(), undelivered.end());
  writeAll(*messages);
  return messages;
}

}  // namespace

std::vector<Messagerequestscell*> SharedGameData::readMessagerequestscell() {
  std::lock_guard lock(guard);
  std::vector<Messagerequestscell*> records;
  for (auto& message : readAll().value_or(Messages{})) {
    message.selected = true;  // as the mailbox first shows it
    records.push_back(new Messagerequestscell(std::move(message)));
  }
  return records;
}

void SharedGameData::insertMessagerequestscell(const std::vector<Messagerequestscell*>& messages) {
  std::lock_guard lock(guard);
  for (auto at = undelivered.begin(); auto* message : messages) at = undelivered.insert(at, *message) + 1;
  readAll();
}

void SharedGameData::mailLivesFromMascot(int lives) {
  Messagerequestscell gift(above::localisedText(text::vippa), "me.png", mascotId, request_kind::life, mascotId, true);
  for (int i = 0; i < lives; ++i) {
    insertMessagerequestscell({&gift});
    above::updateMailboxLabel();
  }
}

void SharedGameData::deleteMessagerequestcellFile() {
  std::lock_guard lock(guard);
  undelivered.clear();
  files::remove(path());
}

void SharedGameData::keepMessages(const std::function<bool(const Messagerequestscell&)>& keep) {
  std::lock_guard lock(guard);
  auto messages = readAll();
  if (!messages) return;
  std::erase_if(*messages, [&](const auto& message) { return !keep(message); });
  writeAll(*messages);
}

void SharedGameData::filterMessageRequestFileLogOut() {
  keepMessages([](const auto& message) { return message.iduser == mascotId; });
}

int SharedGameData::getLivesOfMailbox() {
  std::lock_guard lock(guard);
  return int(std::ranges::count_if(readAll().value_or(Messages{}), &Messagerequestscell::isLifeGift));
}
