// Texts, random numbers, dates and scales: what all screens need and no state of the game.
#include <algorithm>
#include <cstdlib>

#include "core/words.h"
#include "state/clock.h"
#include "state/shared_game_data.h"

// Splits and replaces text, draws random numbers, counts days and works out scales, keeping
// nothing in the object between calls. Dates travel in two forms: getDate writes 5-3-2026, which
// daysSince reads back and rdn turns into a day number, while getTodaysDate writes 05/03/2026, the
// fixed places checkDates relies on. Today is the local day of game_clock. split itself returns
// the index of the last piece it moved to out, so -1 when there is none.
int SharedGameData::split(const std::string& text, const std::string& delimiter, std::string* out, int capacity) {
  auto pieces = splitWords(text, delimiter);
  int count = std::min(int(pieces.size()), capacity);
  std::move(pieces.begin(), pieces.begin() + count, out);
  return count - 1;
}

std::vector<std::string> SharedGameData::splitStringToVector(const std::string& text, const std::string& delimiter) {
  return splitWords(text, delimiter);
}

std::string SharedGameData::to_string(long long number) { return std::to_string(number); }

std::string SharedGameData::numberTostring(int n) {
  if (n < 1) return "";
  const char* const endings[] = {"th", "st", "nd", "rd"};
  // 11, 12 and 13 take th behind hundreds too: 111 / 10 % 10 is 1, hence 111th, but 121 gives 2,
  // hence 121st.
  bool teen = n / 10 % 10 == 1;
  return std::to_string(n) + (teen || n % 10 > 3 ? "th" : endings[n % 10]);
}

bool SharedGameData::replace(std::string& text, const std::string& from, const std::string& to) {
  size_t at = text.find(from);
  if (at == std::string::npos) return false;
  text.replace(at, from.size(), to);
  return true;
}

bool SharedGameData::replaceString(std::string& text, const std::string& from, const std::string& to) {
  return replace(text, from, to);
}

bool SharedGameData::replaceAll(std::string& text, const std::string& from, const std::string& to) {
  // The search goes on behind the inserted text; otherwise replacing a by aa would never end. An
  // empty from would match everywhere, so it changes nothing.
  for (size_t at = 0; !from.empty() && (at = text.find(from, at)) != text.npos; at += to.size()) {
    text.replace(at, from.size(), to);
  }
  return true;
}

float SharedGameData::RandomFloat(float lo, float hi) { return lo + (hi - lo) * (float(lrand48()) * 0x1p-31f); }

// Both ends can come out. hi must not be below lo: with hi = lo - 1 the remainder would be taken
// by zero.
int SharedGameData::RandomInt(int lo, int hi) { return lo + int(lrand48() % (hi - lo + 1)); }

// The number of a day; 1 January of the year 1 is day 1.
int SharedGameData::rdn(int year, int month, int day) {
  // January and February count as months 13 and 14 of the year before, which puts the leap day at
  // the end of the counted year.
  if (month < 3) {
    --year;
    month += 12;
  }
  // The month term is the days since 1 March: 0 for March, 31 for April, 61 for May. For 1-1-1
  // year is 0 and month 13, so 306 + 1 - 306 gives 1.
  return 365 * year + year / 4 - year / 100 + year / 400 + (153 * month - 457) / 5 + day - 306;
}

int SharedGameData::datesDifference(int year1, int month1, int day1, int year2, int month2, int day2) {
  return rdn(year1, month1, day1) - rdn(year2, month2, day2);
}

int SharedGameData::daysSince(int year, int month, int day) {
  const std::tm today = game_clock::localTime();
  return datesDifference(today.tm_year + 1900, today.tm_mon + 1, today.tm_mday, year, month, day);
}

int SharedGameData::daysSince(const std::string& date) {
  auto parts = splitWords(date, "-");
  if (parts.size() != 3) parts = {"", "", ""};
  const int day = toInt(parts[0]), month = toInt(parts[1]), year = toInt(parts[2]);
  // Turns down 0-0-0, the text for never. What is no date counts from 1-1-1 and so gives a very
  // large gap.
  const bool isDate = day >= 1 && day <= 31 && month >= 1 && month <= 12 && year >= 1 && year <= 9999;
  return isDate ? daysSince(year, month, day) : daysSince(1, 1, 1);
}

int SharedGameData::getTimeYearNow() { return game_clock::localTime().tm_year + 1900; }
int SharedGameData::getTimeMonthNow() { return game_clock::localTime().tm_mon + 1; }
int SharedGameData::getTimeDayNow() { return game_clock::localTime().tm_mday; }

std::string SharedGameData::getTodaysDate() {
  std::tm today = game_clock::localTime();
  char text[32];
  return {text, std::strftime(text, sizeof text, "%d/%m/%Y", &today)};
}

std::string SharedGameData::getCurrentDate() { return getDate(game_clock::now()); }

std::string SharedGameData::getDate(long long time) {
  const std::tm day = game_clock::localTime(time);
  return std::to_string(day.tm_mday) + "-" + std::to_string(day.tm_mon + 1) + "-" + std::to_string(day.tm_year + 1900);
}

bool SharedGameData::checkDates(const std::string& a, const std::string& b) {
  auto turned = [](const std::string& date) {  // dd/mm/yyyy compares as yyyymmdd
    return date.size() < 10 ? "" : date.substr(6, 4) + date.substr(3, 2) + date.substr(0, 2);
  };
  return turned(b) < turned(a);
}

long SharedGameData::getCurrentTime() { return game_clock::now(); }
long SharedGameData::getCurrentSystemTime() { return game_clock::now(); }

float SharedGameData::scaleToFit(stage::Size content, stage::Size box, stage::Size margin) {
  if (content.w == 0 || content.h == 0) return 1;
  float scale = (box.w - margin.w) / content.w;
  float height = box.h - margin.h;
  // The smaller scale wins and proportions stay: 100 x 200 in a box of 100 x 100 without margin
  // starts at 1, is too high, and ends at 0.5.
  return content.h * scale > height ? height / content.h : scale;
}

float SharedGameData::scaleWithLineToFit(float lineWidth, float maxWidth) {
  return lineWidth == 0 ? 1 : std::min(1.0f, maxWidth / lineWidth);
}
