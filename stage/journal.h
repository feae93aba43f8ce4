// Changes to a large settings file, appended to a file beside it so that a flush need not write all settings again. For
// the store's own use.
#pragma once

#include <set>

#include "stage/files.h"

namespace stage::journal {

using Changes = std::map<std::string, std::optional<Value>, std::less<>>;  // nothing for a key that is removed
using Keys = std::set<std::string, std::less<>>;

void apply(const Changes& changes, Dict& values);
bool append(const std::string& path, const Changes& changes);  // after a crash they are there as a whole, or not at all
// False when it is there and cannot be read. A key is doubtful when damage may have swallowed its last change.
bool replay(const std::string& path, Dict& values, Keys& doubtful);

}  // namespace stage::journal
