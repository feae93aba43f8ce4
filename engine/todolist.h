// Cells that wait for a visit, each at most once at a time.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

class todolist {
 public:
  void allocate(int ncells) {
    waiting.clear();
    waiting.reserve(ncells);
    marks.assign(ncells, false);
    head = 0;
  }
  void reset() {
    for (; head < waiting.size(); ++head) marks[waiting[head]] = false;
    waiting.clear();
    head = 0;
  }
  void push(int cell) {
    if (marks[cell]) return;
    marks[cell] = true;
    waiting.push_back(cell);
  }
  bool empty() const { return head == waiting.size(); }
  // The last one pushed, or the first one; it may be pushed again. The list must not be empty.
  int pop() {
    int cell = waiting.back();
    waiting.pop_back();
    marks[cell] = false;
    return cell;
  }
  int takefirst() {
    int cell = waiting[head++];
    marks[cell] = false;
    return cell;
  }
  // Empties the list and returns what was in it, in the order of the pushes.
  std::vector<int> takeall() {
    std::vector<int> cells(waiting.begin() + head, waiting.end());
    reset();
    return cells;
  }

 private:
  std::vector<int> waiting;
  std::vector<uint8_t> marks;
  size_t head = 0;
};
