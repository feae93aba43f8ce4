// The words of a level line, parted by single blanks. A word that the line does not have reads as empty.
#pragma once

#include <string_view>
#include <vector>

#include "core/words.h"

class LineWords {
 public:
  explicit LineWords(std::string_view line) {
    words.reserve(16);
    for (size_t start = 0;;) {
      size_t end = line.find(' ', start);
      words.push_back(line.substr(start, end - start));
      if (end == std::string_view::npos) return;
      start = end + 1;
    }
  }
  size_t count() const { return words.size(); }
  std::string_view operator[](size_t n) const { return n < words.size() ? words[n] : std::string_view(); }
  int number(size_t n) const { return toInt((*this)[n]); }

 private:
  std::vector<std::string_view> words;
};
