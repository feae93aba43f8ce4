#include "core/words.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace {

std::string_view withoutBlanksAndPlus(std::string_view text) {
  size_t start = text.find_first_not_of(" \t\n\v\f\r");
  if (start == std::string_view::npos) return {};
  text.remove_prefix(start);
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  return text;
}

template <class T>
T readWhole(std::string_view text) {
  text = withoutBlanksAndPlus(text);
  T value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc::result_out_of_range) return value;
  return text[0] == '-' ? std::numeric_limits<T>::min() : std::numeric_limits<T>::max();
}

}  // namespace

std::vector<std::string> splitWords(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  for (size_t start = 0;;) {
    size_t end = text.find(separator, start);
    pieces.emplace_back(text.substr(start, end - start));
    if (end == std::string_view::npos) return pieces;
    start = end + separator.size();
  }
}

int toInt(std::string_view text) { return readWhole<int>(text); }

long long toLong(std::string_view text) { return readWhole<long long>(text); }

double toDouble(std::string_view text) {
  text = withoutBlanksAndPlus(text);
  double value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return std::isfinite(value) ? value : 0;  // "nan" and "infinity" are words
}
