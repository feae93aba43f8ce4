/*
 * Cuts text into words and reads numbers from the start of a text, whatever the locale. Whole
 * numbers go through readWhole and fractions through takeDouble; both first call
 * withoutBlanksAndPlus, so leading blanks and a plus count alike for them.
 */
#include "core/words.h"

#include <charconv>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <limits>

namespace {

std::string_view withoutBlanksAndPlus(std::string_view text) {
  size_t start = text.find_first_not_of(" \t\n\v\f\r");
  if (start == std::string_view::npos) return {};
  text.remove_prefix(start);
  // from_chars accepts no plus, so it is dropped here. In "+-5" it stays, and the text reads as 0
  // instead of -5.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  return text;
}

template <class T>
T readWhole(std::string_view text) {
  text = withoutBlanksAndPlus(text);
  T value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc::result_out_of_range) return value;
  // Out of range means that digits were read, so the text has a first character.
  return text[0] == '-' ? std::numeric_limits<T>::min() : std::numeric_limits<T>::max();
}

}  // namespace

std::vector<std::string> splitWords(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  for (size_t start = 0;;) {
    size_t end = text.find(separator, start);
    // At the last piece `end` is npos and the count is huge; substr cuts it to what is left.
    pieces.emplace_back(text.substr(start, end - start));
    if (end == std::string_view::npos) return pieces;
    start = end + separator.size();
  }
}

std::string joinWords(const std::vector<std::string>& words) {
  std::string text;
  for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
  return text;
}

int toInt(std::string_view text) { return readWhole<int>(text); }

// "007" and "+7" both read as 7, which is written "7", so neither passes.
bool isWhole(std::string_view text) { return text == std::to_string(toInt(text)); }

long long toLong(std::string_view text) { return readWhole<long long>(text); }

std::optional<double> takeDouble(std::string_view& text) {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  const std::string_view rest = withoutBlanksAndPlus(text);
  const std::string digits(rest.substr(0, rest.find_first_not_of("+-.0123456789eE")));  // "nan" and "0x1" are words
  char* end = nullptr;
  const double value = strtod_l(digits.c_str(), &end, plain);
  if (end == digits.c_str() || !std::isfinite(value)) return {};
  text = rest.substr(end - digits.c_str());
  return value;
}

double toDouble(std::string_view text) { return takeDouble(text).value_or(0); }
