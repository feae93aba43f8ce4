// Numbers in command lines: leading blanks, a sign, digits; what follows is ignored and no digits read as 0.
#pragma once

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <string_view>

inline std::string_view withoutplus(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(" \t\v\f"), text.size()));
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  return text;
}

// Larger numbers than an int holds become the nearest one that it does.
inline int wholenumber(std::string_view text) {
  text = withoutplus(text);
  int value = 0;
  auto read = std::from_chars(text.data(), text.data() + text.size(), value);
  if (read.ec == std::errc::result_out_of_range) return text[0] == '-' ? INT32_MIN : INT32_MAX;
  return value;
}

inline double realnumber(std::string_view text) {
  text = withoutplus(text);
  double value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}
