// Numbers in command lines: leading blanks, a sign, digits; what follows is ignored and no digits read as 0.
#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>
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

// Digits with a point and an exponent, whatever the locale. Numbers that no double holds read as 0.
inline double realnumber(std::string_view text) {
  text = withoutplus(text);
  auto skip = [&](std::string_view signs) {
    const bool found = !text.empty() && signs.find(text[0]) != signs.npos;
    if (found) text.remove_prefix(1);
    return found;
  };
  double value = 0, exponent = 0;
  auto digits = [&] {
    int count = 0;
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1), ++count)
      value = value * 10 + (text[0] - '0');
    return count;
  };
  const bool negative = skip("-");
  digits();
  if (skip(".")) exponent -= digits();
  if (skip("eE") && text.find_first_of("+-0123456789") == 0) exponent += wholenumber(text);
  value = exponent < 0 ? value / std::pow(10.0, -exponent) : value * std::pow(10.0, exponent);
  return !std::isfinite(value) ? 0 : negative ? -value : value;
}
