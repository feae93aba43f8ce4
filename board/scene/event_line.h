// A line of the rules engine, word by word. A word that is missing reads as empty, and so as 0.
#pragma once

#include <algorithm>
#include <cmath>
#include <string>

#include "board/pieces/timing.h"
#include "state/line_words.h"

class EventLine : public LineWords {
 public:
  using LineWords::LineWords;

  std::string text(size_t n) const { return std::string((*this)[n]); }
  char letter(size_t n) const { return (*this)[n].empty() ? 0 : (*this)[n][0]; }
  float real(size_t n, float missing = 0) const {
    const float value = (*this)[n].empty() ? missing : float(toDouble((*this)[n]));
    return std::isfinite(value) ? value : missing;
  }
  Cell cell(size_t n) const { return {real(n), real(n + 1)}; }
  Route route(size_t n) const { return {cell(n), cell(n + 2)}; }
  Route curve(size_t n, size_t controls) const { return {cell(n), cell(n + 2), cell(controls), cell(controls + 2)}; }

  // A timed line is "at", or "ta" in an undo, its serial number, start and duration, the event and its arguments.
  bool timed() const { return (*this)[0] == "at" || (*this)[0] == "ta"; }
  int serial() const { return number(1); }
  When when() const { return {std::max(real(2), 0.f), real(3), (*this)[0] == "ta"}; }
  std::string_view event() const { return (*this)[4]; }
  int id() const { return number(5); }  // of the piece, for the events that have one
};

// Orders of timed lines: by serial number, and by start.
inline bool comparing(const std::string& a, const std::string& b) {
  return EventLine(a).serial() < EventLine(b).serial();
}
inline bool comparingAT(const std::string& a, const std::string& b) {
  return EventLine(a).real(2) < EventLine(b).real(2);
}
