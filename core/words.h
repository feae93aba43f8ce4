// Splitting and reading of words and numbers, the same whatever locale the process has.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Every piece between the separators, empty ones included; an empty text is one empty piece.
std::vector<std::string> splitWords(std::string_view text, std::string_view separator = " ");

std::string joinWords(const std::vector<std::string>& words);  // with blanks between them

// The number that the text begins with, after blanks: 0 when there is none, the nearest limit when it is too large.
int toInt(std::string_view text);
long long toLong(std::string_view text);
double toDouble(std::string_view text);
bool isWhole(std::string_view text);  // nothing but a number that toInt reads, without needless zeros or signs

// Takes the number that the text begins with off it, if there is one.
std::optional<double> takeDouble(std::string_view& text);
