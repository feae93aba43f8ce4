// Boards of 9 x 9 with all kinds of elements strewn over them, for tests and measurements.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace boards {

// The level lines of board `number`; always the same ones.
std::vector<std::string> lines(uint32_t number);

// A legal swap of the present board, chosen by a number; two neighbours when there is none.
std::pair<int, int> swap(uint32_t choice);

// The touches that make the swap.
std::vector<std::string> touches(int from, int to);

}  // namespace boards
