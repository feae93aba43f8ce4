// Reads texts character by character.
#pragma once

#include <cstddef>
#include <string_view>

namespace stage {

// The bytes that the first character takes; 0 when there is none or it is broken or unfinished.
size_t firstLetter(std::string_view utf8, char32_t& letter);

}  // namespace stage
