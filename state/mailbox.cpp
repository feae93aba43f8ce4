// The mailbox: one file that is read, changed and written as a whole. Every change is noted in the settings first, in
// one step with the lives or the prize that go with it, and the note stays until the file has followed.
#include <algorithm>
#include <mutex>

#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr char mascotId[] = "tin";
constexpr char listKey[] = "requests";

using Messages = std::vector<Messagerequestscell>;

// Java threads deliver messages too. Whoever changes the file holds this from reading to writing.
std::recursive_mutex& guard = *new std::recursive_mutex;

std::string path() { return files::writable() + "requests.plist"; }

template <class T>
T entry(const Dict& message, const char* name) {
  auto found = message.find(name);
  auto* value = found == message.end() ? nullptr : std::get_if<T>(&found->second);
  return value ? *value : T();
}

Messages messagesOf(const Dict& root) {
  Messages messages;
  for (const Value& one : entry<Array>(root, listKey)) {
    auto* message = std::get_if<Dict>(&one);
    if (!message || !message->contains("type")) continue;  // could be neither accepted nor answered
    auto text = [&](const char* name) { return entry<std::string>(*message, name); };
    messages.emplace_back(text("name"), text("image"), text("iduser"), text("type"), text("objectid"),
                          entry<bool>(*message, "isreceived"));
  }
  return messages;
}

std::string textOf(const Messages& messages) {
  Array requests;
  for (const auto& message : messages) {
    requests.emplace_back(Dict{{"name", message.name},
                               {"image", message.image},
                               {"iduser", message.iduser},
                               {"type", message.type},
                               {"objectid", message.objectid},
                               {"isreceived", message.isreceived}});
  }
  return files::listToText(Dict{{listKey, requests}});
}

std::optional<Messages> readNote(const char* key) {
  const auto list = files::listFromText(store::get(key, ""));
  auto* root = list ? std::get_if<Dict>(&*list) : nullptr;
  if (!root) return {};
  return messagesOf(*root);
}

struct Mail {
  Messages messages;
  bool whole;  // false: without those in the file, which cannot be read just now
};

Mail readAll() {
  if (auto noted = readNote(key::mailboxToWrite)) return {std::move(*noted), true};
  const auto file = files::readKept(path(), listKey);
  Messages messages = readNote(key::mailToAdd).value_or(Messages{});
  if (file) std::ranges::move(messagesOf(*file), std::back_inserter(messages));
  return {std::move(messages), file.has_value()};
}

// The file follows when the note is on the disk, or when it never will be.
void writeFile() {
  const auto noted = readNote(key::mailboxToWrite);
  if (!noted || !(store::flush() || store::isOutOfReach()) || !files::write(path(), textOf(*noted))) return;
  store::remove(key::mailboxToWrite);
  store::flush();
}

template <class Change>
void changeAll(Change change) {
  std::lock_guard lock(guard);
  Mail mail = readAll();
  {
    store::Together together;
    change(mail.messages);
    store::remove(key::mailToAdd);
    store::set(mail.whole ? key::mailboxToWrite : key::mailToAdd, textOf(mail.messages));
  }
  writeFile();
}

}  // namespace

std::vector<Messagerequestscell*> SharedGameData::readMessagerequestscell() {
  std::lock_guard lock(guard);
  writeDueMail();
  std::vector<Messagerequestscell*> records;
  for (auto& message : readAll().messages) {
    message.selected = true;  // as the mailbox first shows it
    records.push_back(new Messagerequestscell(std::move(message)));
  }
  return records;
}

void SharedGameData::insertMessagerequestscell(const std::vector<Messagerequestscell*>& messages) {
  changeAll([&](Messages& all) {
    for (auto at = all.begin(); auto* message : messages) at = all.insert(at, *message) + 1;
  });
}

void SharedGameData::writeDueMail() {
  std::lock_guard lock(guard);
  if (store::has(key::mailToAdd) && readAll().whole) return changeAll([](Messages&) {});
  if (store::has(key::mailboxToWrite)) writeFile();
}

void SharedGameData::mailLivesFromMascot(int lives) {
  if (lives < 1) return;
  Messagerequestscell gift(above::localisedText(text::vippa), "me.png", mascotId, request_kind::life, mascotId, true);
  insertMessagerequestscell(std::vector(size_t(lives), &gift));
  post(above::updateMailboxLabel);
}

void SharedGameData::deleteMessagerequestcellFile() {
  std::lock_guard lock(guard);
  for (const char* note : {key::mailboxToWrite, key::mailToAdd}) store::remove(note);
  store::flush();
  files::remove(path());
}

void SharedGameData::keepMessages(const std::function<bool(const Messagerequestscell&)>& keep) {
  changeAll([&](Messages& all) { std::erase_if(all, [&](const auto& message) { return !keep(message); }); });
}

void SharedGameData::filterMessageRequestFileLogOut() {
  keepMessages([](const auto& message) { return message.iduser == mascotId; });
}

int SharedGameData::getLivesOfMailbox() {
  std::lock_guard lock(guard);
  return int(std::ranges::count_if(readAll().messages, &Messagerequestscell::isLifeGift));
}
