/*
 * Finds, reads and writes files, and turns bytes into base64 text and back. Names to be read are
 * tried against the search folders below the assets folder, while writing and removing use the
 * path as given. A replacement is written in full beside the old file, forced to the disk and then
 * renamed over it, so that a crash leaves either the old or the new content under the name. The
 * folder settings are shared between threads under one lock, and replacements take turns under
 * another.
 */
#include "stage/files.h"

#include <SDL.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>

#include "stage/log.h"
#include "stage/store.h"

namespace stage::files {
namespace {

namespace fs = std::filesystem;

// `guard` covers the two folder names and the search list. It is held just long enough to copy or
// set them, never while the disk is at work.
struct Folders {
  std::mutex guard;
  std::string writable, assets;
  std::vector<std::string> search{""};
  std::mutex writing;  // one file at a time, as the new file beside the old one has a fixed name
};

Folders& folders() {
  static Folders& it = *new Folders;
  return it;
}

bool isFile(const fs::path& path) {
  std::error_code error;
  auto status = fs::status(path, error);
  return fs::exists(status) && !fs::is_directory(status);
}

bool putOnDisk(const std::string& path, std::string_view bytes, const char* mode) {
  std::FILE* file = std::fopen(path.c_str(), mode);
  if (!file) return false;
  bool whole = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
  // fflush() hands the bytes to the system and fdatasync() puts them on the disk; the other way
  // round, the last bytes could still sit in the buffer of the C library.
  whole = whole && std::fflush(file) == 0 && fdatasync(fileno(file)) == 0;
  // fclose() stands first so that the file is closed even after a failed write.
  return std::fclose(file) == 0 && whole;
}

// A new name is on the disk only when its folder is.
void syncFolderOf(const std::string& path) {
  // The "." makes a bare file name work too: its parent path is empty, and the working directory
  // is opened.
  const int folder = open((fs::path(path).parent_path() / ".").c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder < 0) return;
  fsync(folder);
  close(folder);
}

bool swapIn(const std::string& fresh, const std::string& path) {
  if (std::rename(fresh.c_str(), path.c_str()) != 0) return false;
  syncFolderOf(path);
  return true;
}

std::string nameAside(const std::string& path) {
  std::string aside = path + ".broken";
  std::error_code error;
  // Takes the first free name: "a.broken", then "a.broken2", "a.broken3", so earlier copies
  // survive.
  for (int i = 2; fs::exists(aside, error); ++i) aside = path + ".broken" + std::to_string(i);
  return aside;
}

constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// `beforeSwap` is called once the new file is whole beside the old one.
template <class Call>
bool writeBeside(const std::string& path, std::string_view bytes, Call beforeSwap) {
  // Held during `beforeSwap` as well, and the mutex is not recursive: the callback must not write
  // through this function itself.
  std::lock_guard lock(folders().writing);
  const std::string fresh = path + ".new";
  if (putOnDisk(fresh, bytes, "wb")) {
    beforeSwap();
    if (swapIn(fresh, path)) return true;
  }
  logf("Cannot write %s: %s", path.c_str(), std::strerror(errno));
  std::remove(fresh.c_str());
  return false;
}

}  // namespace

std::string writable() {
  std::lock_guard lock(folders().guard);
  if (!folders().writable.empty()) return folders().writable;
  std::error_code error;
  return (fs::current_path(error) / "").string();
}

void setWritable(const std::string& folder) {
  std::error_code error;
  std::string full = folder.empty() ? "" : (fs::absolute(folder, error) / "").string();
  if (!full.empty()) fs::create_directories(full, error);
  {
    std::lock_guard lock(folders().guard);
    folders().writable = full;
  }
  // Called after the block above has released `guard`, since anything in there that asks for
  // writable() would otherwise wait for its own thread.
  store::followFolder();
}

void setAssets(const std::string& folder) {
  std::lock_guard lock(folders().guard);
  folders().assets = folder;
}

void setSearch(std::vector<std::string> names) {
  if (names.empty()) names = {""};
  std::lock_guard lock(folders().guard);
  folders().search = std::move(names);
}

std::string find(const std::string& name) {
  if (name.empty()) return "";
  if (fs::path(name).is_absolute()) return isFile(name) ? name : "";
  fs::path assets;
  std::vector<std::string> search;
  {
    std::lock_guard lock(folders().guard);
    assets = folders().assets;
    search = folders().search;
  }
  std::error_code error;
  // The order of the search folders decides: the first one that holds the file wins.
  for (const auto& folder : search) {
    fs::path full = fs::absolute(assets / folder / name, error);
    if (isFile(full)) return full.string();
  }
  return "";
}

bool exists(const std::string& path) { return !find(path).empty(); }

bool isMissing(const std::string& path) {
  std::error_code error;
  return fs::status(path, error).type() == fs::file_type::not_found;
}

bool remove(const std::string& path) {
  std::error_code error;
  // fs::remove() would delete an empty folder, so folders are turned away first.
  if (fs::is_directory(path, error)) return false;
  fs::remove(path, error);
  return !error;
}

std::optional<std::string> read(const std::string& path) {
  std::string full = find(path);
  std::FILE* file = full.empty() ? nullptr : std::fopen(full.c_str(), "rb");
  if (!file) return {};
  std::string bytes;
  // The size is just a hint that saves moving the text as it grows; the loop below reads to the
  // end whatever it says.
  if (struct stat facts; fstat(fileno(file), &facts) == 0 && S_ISREG(facts.st_mode)) bytes.reserve(facts.st_size);
  std::array<char, 65536> part;
  while (size_t length = std::fread(part.data(), 1, part.size(), file)) bytes.append(part.data(), length);
  // fread() gives 0 both at the end and on an error. After an error the part read so far is
  // dropped, so no caller takes it for the whole file.
  bool whole = !std::ferror(file);
  std::fclose(file);
  if (!whole) return {};
  return bytes;
}

bool write(const std::string& path, std::string_view bytes) {
  return writeBeside(path, bytes, [] {});
}

bool append(const std::string& path, std::string_view bytes) {
  // Asked before the write, which creates the file. The folder needs a sync when it gained a name,
  // not when an old file grew.
  const bool isNew = !isFile(path);
  const bool written = putOnDisk(path, bytes, "ab");
  if (!written) logf("Cannot write %s: %s", path.c_str(), std::strerror(errno));
  if (isNew) syncFolderOf(path);
  return written;
}

bool setAside(const std::string& path) {
  const std::string aside = nameAside(path);
  if (std::rename(path.c_str(), aside.c_str()) != 0) return false;
  logf("%s cannot be read; it is kept as %s", path.c_str(), aside.c_str());
  return true;
}

bool replaceDamaged(const std::string& path, std::string_view bytes) {
  // The damaged file is copied, not renamed, so its name is never without a file. The new content
  // is already on the disk by then, and a failed copy does not stop the swap.
  return writeBeside(path, bytes, [&] {
    std::error_code error;
    const std::string aside = nameAside(path);
    if (fs::copy_file(path, aside, error)) return logf("%s is damaged; it is kept as %s", path.c_str(), aside.c_str());
    fs::remove(aside, error);  // there is no room for the copy, and a part of it helps nobody
  });
}

std::string toBase64(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t at = 0; at < bytes.size(); at += 3) {
    size_t held = std::min<size_t>(3, bytes.size() - at);
    unsigned group = 0;
    // Three bytes make 24 bits, missing ones count as 0. "Ma" has held = 2, so three digits are
    // written and one sign of padding: "TWE=".
    for (size_t i = 0; i < 3; ++i) group = group << 8 | (i < held ? static_cast<uint8_t>(bytes[at + i]) : 0);
    for (size_t i = 0; i < 4; ++i) text += i <= held ? digits[group >> (18 - 6 * i) & 63] : '=';
  }
  return text;
}

std::optional<std::string> fromBase64(std::string_view text) {
  if (text.size() % 4 != 0) return {};
  // At most two signs of padding are taken off; a third, or one in the middle, is no digit and
  // fails below.
  for (int i = 0; i < 2 && text.ends_with('='); ++i) text.remove_suffix(1);
  std::string bytes;
  bytes.reserve(text.size() * 3 / 4);
  unsigned group = 0;
  int held = 0;  // bits of `group` that are not in `bytes` yet
  for (char sign : text) {
    size_t digit = digits.find(sign);
    if (digit == digits.npos) return {};
    group = group << 6 | digit;
    held += 6;
    if (held < 8) continue;
    held -= 8;
    // Old bits above the byte fall away in the cast. For "TWE", 12 bits give "M" and leave 4, then
    // 10 give "a" and leave 2, which are dropped.
    bytes += static_cast<char>(group >> held);
  }
  return bytes;
}

void openLink(const std::string& url) {
  if (SDL_OpenURL(url.c_str()) != 0) logf("Cannot open %s: %s", url.c_str(), SDL_GetError());
}

}  // namespace stage::files
