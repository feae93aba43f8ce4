/*
 * Keeps the settings in memory and writes them to a list file or, once they have grown large, as
 * changes to a journal beside it. The free functions go to one Settings, which reads its files
 * when a value is first needed. Setting a value changes it in memory and notes its key as
 * unwritten; flush() turns those keys into changes and writes them. A Together registers the
 * values it overwrites, so that flushes by other threads write the old ones until it ends. Where
 * both mutexes are taken, flushing comes before guard.
 */
#include "stage/store.h"

#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "stage/files.h"
#include "stage/journal.h"
#include "stage/log.h"

namespace stage::store {

struct Together::Earlier {  // the values before, nothing for an absent one
  journal::Changes values;
};

namespace {

// The outermost Together of this thread, null outside one; set() and remove() leave the earlier
// values there, and flush() refuses while it is set.
thread_local Together::Earlier* together = nullptr;

std::string usualFile() { return files::writable() + "settings.plist"; }

// Too large to be written whole within a frame, as it gets when reports wait for the network.
bool isLarge(const Dict& values) {
  size_t bytes = 0;
  for (const auto& [key, value] : values) {
    auto* text = std::get_if<std::string>(&value);
    bytes += key.size() + (text ? text->size() : 0);
  }
  return bytes > 64 * 1024;
}

class Settings {
 public:
  template <class T, class Result>
  Result get(std::string_view key, Result absent) {
    std::lock_guard lock(guard);
    load();
    auto found = values.find(key);
    auto* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? static_cast<Result>(*value) : absent;
  }

  bool has(std::string_view key) {
    std::lock_guard lock(guard);
    load();
    return values.contains(key);
  }

  bool isDoubtful(std::string_view key) {
    std::lock_guard lock(guard);
    load();
    return doubtful.contains(key);
  }

  bool isOutOfReach() {
    std::lock_guard lock(guard);
    load();
    return !unreadable.empty();
  }

  bool isFailing() {
    std::lock_guard lock(guard);
    return writeFailed || !unreadable.empty();
  }

  void giveUpUnreadable() {
    std::lock_guard lock(guard);
    std::erase_if(unreadable, files::setAside);
  }

  void set(std::string_view key, Value value) {
    std::lock_guard lock(guard);
    load();
    auto found = values.find(key);
    // Must come before the change, as it copies the value that found still points to. An equal
    // value is noted too, though it makes no write due.
    remember(key, found);
    if (found == values.end()) {
      values.emplace(key, std::move(value));
    } else if (found->second != value) {
      found->second = std::move(value);
    } else {
      return;
    }
    changed = true;
  }

  void remove(std::string_view key) {
    std::lock_guard lock(guard);
    load();
    auto found = values.find(key);
    if (found == values.end()) return;
    remember(key, found);
    values.erase(found);
    changed = true;
  }

  // Nobody who reads or sets a value waits for the disk.
  bool flush() {
    if (together) return false;
    std::lock_guard order(flushing);
    std::unique_lock lock(guard);
    if (!unreadable.empty()) return false;
    if (!changed) return true;
    lock.unlock();
    // Worked out without guard: open() and followFolder() need flushing as well, so file and
    // journalling hold still, while set() may go on. What it adds meanwhile is still taken by
    // takeChanges().
    const bool isWhole = !journalling || areFilesGone();
    lock.lock();
    const journal::Changes changes = takeChanges();
    Dict whole;
    if (isWhole) {
      whole = values;
      // Puts back what an unfinished Together has changed: if it set a 5 to 9, values holds 9 and
      // changes 5, so the file gets 5.
      journal::apply(changes, whole);
    }
    lock.unlock();
    bool written = !isWhole || files::writeList(file, whole);
    if (written && journalling) {
      written = journal::append(journalFile(), changes);
      hasJournal |= written;
    }
    // Takes effect with the next flush. After a flush that went to the journal alone, whole is
    // empty and so not large.
    if (written && isLarge(whole)) journalling = true;
    lock.lock();
    writeFailed = !written;
    // The keys are due again, and the next flush writes the values they have then.
    if (writeFailed) markUnwritten(changes);
    return written;
  }

  void begin(Together::Earlier* earlier) {
    std::lock_guard lock(guard);
    unfinished.push_back(earlier);
  }

  void end(Together::Earlier* earlier) {
    std::lock_guard lock(guard);
    std::erase(unfinished, earlier);
    // A flush during its life may have written the earlier values and taken the keys off
    // unwritten, so they must be due again with their present values.
    markUnwritten(earlier->values);
  }

  void open(const std::string& other) {
    std::lock_guard order(flushing);
    std::lock_guard lock(guard);
    file = other;
    isUsualFile = other.empty();
    values.clear();
    unwritten.clear();
    unreadable.clear();
    loaded = changed = writeFailed = false;
  }

  // What was set and not yet flushed goes along to the new folder.
  void followFolder() {
    std::lock_guard order(flushing);
    std::lock_guard lock(guard);
    if (!loaded || !isUsualFile || file == usualFile()) return;
    const Dict before = std::exchange(values, {});
    loaded = false;
    load();
    // The new folder's values are loaded by now; the unwritten keys win over them, and one that
    // was removed is absent from before and so stays erased.
    for (const std::string& key : unwritten) {
      values.erase(key);
      if (const auto set = before.find(key); set != before.end()) values.insert(*set);
    }
  }

 private:
  void load() {
    if (loaded) return;
    loaded = true;
    if (isUsualFile) file = usualFile();
    readFiles();
    // Waits up to 10 times 50 ms, half a second in all, with guard held: other callers wait too.
    for (int tries = 0; !unreadable.empty() && tries < 10; ++tries) {
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
      readFiles();
    }
    if (!unreadable.empty()) {
      log("The settings cannot be read now: they stay as they are");
    } else if (!files::isMissing(journalFile()) && files::writeList(file, values)) {
      files::remove(journalFile());  // a crash before this does no harm: the journal then tells nothing new
    }
    hasJournal = !files::isMissing(journalFile());
    journalling = hasJournal || isLarge(values);
  }

  void readFiles() {
    unreadable.clear();
    doubtful.clear();
    auto kept = files::readKept(file);
    if (!kept) unreadable.push_back(file);
    values = std::move(kept).value_or(Dict{});
    if (!journal::replay(journalFile(), values, doubtful)) unreadable.push_back(journalFile());
  }

  std::string journalFile() const { return file + ".changes"; }

  // The player's folder has been emptied while the game runs.
  bool areFilesGone() const { return files::isMissing(file) || (hasJournal && files::isMissing(journalFile())); }

  // What an unfinished `Together` has touched stands there with its earlier value.
  journal::Changes takeChanges() {
    journal::Changes changes;
    // These go in first: neither insert nor try_emplace replaces an entry, so the present value of
    // a key cannot push out its earlier one.
    for (auto* earlier : unfinished) changes.insert(earlier->values.begin(), earlier->values.end());
    for (const std::string& key : std::exchange(unwritten, {})) {
      const auto found = values.find(key);
      changes.try_emplace(key, found == values.end() ? std::nullopt : std::optional<Value>(found->second));
    }
    changed = false;
    return changes;
  }

  void markUnwritten(const journal::Changes& changes) {
    for (const auto& [key, value] : changes) unwritten.insert(key);
    changed |= !changes.empty();
  }

  void remember(std::string_view key, Dict::iterator found) {
    unwritten.emplace(key);
    if (!together) return;
    // Keeps the first value only: 5 set to 7 and then to 9 leaves 5 here, which is what stood
    // before the Together.
    together->values.try_emplace(std::string(key),
                                 found == values.end() ? std::nullopt : std::optional<Value>(found->second));
  }

  std::mutex flushing, guard;
  std::string file;
  Dict values;
  journal::Keys doubtful;               // after the start
  journal::Keys unwritten;              // since the last flush
  std::vector<std::string> unreadable;  // files; while there is one, defaults must not take the place of what it holds
  bool isUsualFile = true, loaded = false, changed = false, writeFailed = false;
  bool journalling = false;  // changes go into the journal until the next start
  bool hasJournal = false;   // it was begun
  std::vector<Together::Earlier*> unfinished;
};

Settings& settings() {
  static Settings& it = *new Settings;
  return it;
}

}  // namespace

bool get(std::string_view key, bool absent) { return settings().get<bool>(key, absent); }
int get(std::string_view key, int absent) { return settings().get<int64_t>(key, absent); }
std::string get(std::string_view key, const char* absent) {
  return settings().get<std::string>(key, std::string(absent));
}
std::string get(std::string_view key, const std::string& absent) { return settings().get<std::string>(key, absent); }
void set(std::string_view key, bool value) { settings().set(key, value); }
void set(std::string_view key, int value) { settings().set(key, int64_t{value}); }
// Without this overload a literal would go to the bool one, since a pointer turns into bool more
// readily than into std::string.
void set(std::string_view key, const char* value) { settings().set(key, std::string(value)); }
void set(std::string_view key, const std::string& value) { settings().set(key, value); }
bool has(std::string_view key) { return settings().has(key); }
void remove(std::string_view key) { settings().remove(key); }
bool isDoubtful(std::string_view key) { return settings().isDoubtful(key); }
bool isOutOfReach() { return settings().isOutOfReach(); }
bool isFailing() { return settings().isFailing(); }
void giveUpUnreadable() { settings().giveUpUnreadable(); }
bool flush() { return settings().flush(); }
void open(const std::string& file) { settings().open(file); }
void followFolder() { settings().followFolder(); }

Together::Together() {
  // One within another keeps earlier null, and its destructor then does nothing.
  if (together) return;
  earlier = std::make_unique<Earlier>();
  settings().begin(together = earlier.get());
}

Together::~Together() {
  if (!earlier) return;
  // Must be null before flush(), which otherwise returns false, and end() must take the pointer
  // out of unfinished before earlier is freed.
  together = nullptr;
  settings().end(earlier.get());
  flush();
}

}  // namespace stage::store
