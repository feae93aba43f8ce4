// Where and when an event of the rules engine is shown.
#pragma once

constexpr float stepSeconds = 0.13f;  // in one unit of engine time

struct Cell {  // from the upper left; whole numbers are the centres
  float col = 0, row = 0;
  bool operator==(const Cell&) const = default;
};

struct When {
  float start = 0, duration = 0;  // engine time, from the moment the line is played
  bool reverse = false;           // an undo plays it backwards

  float wait() const { return start * stepSeconds; }
  float seconds() const { return duration * stepSeconds; }
};

// The way of a piece from one cell to another; only curves have control cells.
struct Route {
  Cell from, to, control1 = {}, control2 = {};

  Route played(const When& when) const { return when.reverse ? Route{to, from, control2, control1} : *this; }
};
