// The key-value store of small settings. All of it may be called from any thread.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace stage::store {

// The value of the second argument's type, or that argument when the key is absent or holds another type.
bool get(std::string_view key, bool absent);
int get(std::string_view key, int absent);
std::string get(std::string_view key, const char* absent);
std::string get(std::string_view key, const std::string& absent);
void set(std::string_view key, bool value);
void set(std::string_view key, int value);
void set(std::string_view key, const char* value);
void set(std::string_view key, const std::string& value);
bool has(std::string_view key);
bool isDoubtful(std::string_view key);  // the last change before the start may have been lost to damage
void remove(std::string_view key);
// Whether all that was set is on the disk, and so there at the next start. What is not stays due; within a `Together`
// that is always so, and the answer false.
bool flush();
bool isFailing();                    // the last flush could not write, or the file is out of reach
bool isOutOfReach();                 // the file could not be read: this process sees defaults and stores nothing
void giveUpUnreadable();             // sets such a file aside, so that a new one can be begun
void open(const std::string& file);  // for tests: start anew from this file, or from the usual one when empty
void followFolder();                 // for the layer's own use: the writable folder has changed

// What this thread sets and removes during its life reaches the disk as a whole at its end, whoever flushes meanwhile:
// after a crash all of it is there, or nothing. One within another belongs to the outer one.
class Together {
 public:
  Together();
  ~Together();
  Together(const Together&) = delete;
  Together& operator=(const Together&) = delete;

  struct Earlier;

 private:
  std::unique_ptr<Earlier> earlier;
};

}  // namespace stage::store
