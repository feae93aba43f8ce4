// Piece codes, their counter words, and what the pieces of a cell can do.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/frag.h"

// Up to four characters, the first in the lowest byte; 0 is no piece. Write "ice"_ic, or 'a' for one character.
using ic = uint32_t;

// Five fields of six bits: hits, maximum, version, width and height (the last two are extents less 1).
using iccount = int32_t;

constexpr ic makeic(std::string_view letters) {
  ic code = 0;
  for (size_t i = 0; i < letters.size() && i < 4; ++i) code |= ic(uint8_t(letters[i])) << 8 * i;
  return code;
}
constexpr ic operator""_ic(const char* letters, size_t size) { return makeic({letters, size}); }

struct piece {
  ic code = 0;
  iccount count = 0;
  bool operator==(const piece& other) const { return code == other.code && count == other.count; }
};

constexpr char first(ic code) { return char(code & 0xff); }
constexpr char second(ic code) { return char(code >> 8 & 0xff); }
constexpr ic withfirst(ic code, char letter) { return (code & ~0xffu) | uint8_t(letter); }
constexpr ic withsecond(ic code, char letter) { return (code & ~0xff00u) | ic(uint8_t(letter)) << 8; }
constexpr bool shortcode(ic code) { return code < 0x10000; }  // at most two characters
constexpr bool colourletter(char letter) { return letter >= 'a' && letter <= 'f'; }
// One of the marks a colour piece may carry; `marks` names them.
constexpr bool oneof(char letter, std::string_view marks) { return letter && marks.find(letter) != marks.npos; }

constexpr int countfield(iccount count, int field) { return uint32_t(count) >> 6 * field & 0x3f; }
constexpr int hitcounterofc(iccount count) { return countfield(count, 0); }
constexpr int maxcounterofc(iccount count) { return countfield(count, 1); }
constexpr int versionofc(iccount count) { return countfield(count, 2); }
constexpr int xofc(iccount count) { return countfield(count, 3); }
constexpr int yofc(iccount count) { return countfield(count, 4); }
constexpr void sethitcounterofc(iccount& count, int value) { count = (count & ~0x3f) | value; }
constexpr void setmaxcounterofc(iccount& count, int value) { count = (count & ~0xfc0) | value << 6; }

constexpr bool teddycode(ic code) { return code == "tedc"_ic || code == "tedd"_ic || code == "tede"_ic; }
constexpr bool jellycode(ic code) {  // "l", or "lA" to "lH" in a colour
  return shortcode(code) && first(code) == 'l' && (!second(code) || (second(code) >= 'A' && second(code) <= 'H'));
}
constexpr bool icecover(ic code) {  // "ice", or "icea" to "icee"
  const char grade = char(code >> 24);
  return (code & 0xffffff) == "ice"_ic && (!grade || (grade >= 'a' && grade <= 'e'));
}

// Pieces that the engine makes for its own ends; no level names them.
namespace hidden {
// On layer 1.
constexpr ic trialpiece = 10;   // enters, or comes out of a mystery piece, while moves are only tried out: no colour
constexpr ic unmade = 15;       // nothing makes it
constexpr ic placeholder = 30;  // has entered in this falling pass; the refill decides what it becomes
// On layer 3. The first two hold the pieces that stay at level start until the cells around them are filled.
constexpr ic startcover = 12;  // never seen
constexpr ic startblock = 13;  // seen as a blocker: right above a cell that is being filled
constexpr ic stopblock = 14;   // ends a circle of falling pieces; gone when the falling pass is over
}  // namespace hidden

constexpr int ichash(ic a, ic b, ic c, iccount d) {
  return int(c * 1787569 + uint32_t(d) * 1337 - a * 52738463 - b * 1904987543 - 1951323131);
}

// The bits of a cell's `prop`.
namespace bit {
constexpr uint32_t colours = 0x3f;         // one bit a colour, "a" first
constexpr uint32_t exchangeable = 0x100;   // the gingerbread movers may swap with it
constexpr uint32_t falls = 0x200;          // when not held
constexpr uint32_t guards = 0x400;         // shields the cells behind it from blasts
constexpr uint32_t convertible = 0x800;    // tools and colour bombs may change it
constexpr uint32_t held = 0x1000;          // does not fall
constexpr uint32_t destructible = 0x2000;  // counts for goals when destroyed
constexpr uint32_t wrapped = 0x4000;       // "+" and "="
constexpr uint32_t primed = 0x8000;        // a wrapped piece before its second blast
constexpr uint32_t across = 0x10000;       // "-"
constexpr uint32_t updown = 0x20000;       // "|"
constexpr uint32_t striped = across | updown;
constexpr uint32_t special = wrapped | striped;
constexpr uint32_t ginger1 = 0x40000;     // "@"
constexpr uint32_t ginger2 = 0x800000;    // "&"
constexpr uint32_t ginger3 = 0x2000000;   // "%"
constexpr uint32_t ginger4 = 0x20000000;  // "_"
constexpr uint32_t gingers = ginger1 | ginger2 | ginger3 | ginger4;
constexpr uint32_t matchable = 0x80000;
constexpr uint32_t fish = 0x100000;       // "~"
constexpr uint32_t empty = 0x200000;      // no piece on layer 1
constexpr uint32_t immovable = 0x400000;  // covered
constexpr uint32_t counted = 0x1000000;   // a counter on layer 1
constexpr uint32_t bulky = 0x4000000;     // colour bombs leave it alone
constexpr uint32_t egg = 0x8000000;       // takes several hits
constexpr uint32_t frozen = 0x10000000;   // ice and bees: no match, no swap
}  // namespace bit

uint32_t icprop(ic code1, ic code3, ic code4, iccount count1);

// Both read a piece as level lines write it ("golm1", "ice,1,5", "tede,,,2,2").
iccount str2ic(ic& code, iccount& count, std::string_view text);
inline piece str2piece(std::string_view text) {
  piece p;
  str2ic(p.code, p.count, text);
  return p;
}

// Lists of pieces as levels write them: "?<-?<|(ice2)". At most 256 items are read.
std::vector<piece> readspec(std::string_view text);
std::string_view api2ic(ic& code, iccount& count, std::string_view text);  // the first item; returns what follows
std::string writespec(const std::vector<piece>& pieces);                   // "?<-?<|i<c<e<2"

// A list of pieces that a mystery or an emitter draws from.
struct cemitter {
  std::string text;
  std::vector<piece> items;
  void set(std::string_view spec);
};

ic collectfilt(ic code);      // what a collection counts: "%" for "b%", "b" for "b-"
ic baseofic(ic code);         // the colour letter of a coloured piece, else 0
bool takesjam(ic code);       // jam spreads under it: nothing, colour pieces and colour bombs
bool couldbenullid(ic code);  // it never gets a sprite
ic ic2vantorel(ic code);      // the name under which the scene knows a piece

// How event lines write numbers and pieces.
std::string floatsz(frag value);                 // "1.5", "-0.25", "2"
std::string letters(ic code);                    // the characters alone
std::string charsz(ic code, iccount count = 0);  // "tede,2,2"
std::string papersz(ic code, iccount count);     // the same for layer 2: honey looks alike whatever it covers

std::string charsz2(ic code);                      // "a<+<", "(ice)<"
std::string addvals(const char* name, int value);  // "score:120 "
// printf for %d, %s, %c, %f and %%, with the point of the C locale whatever the process uses. %c of 0 writes nothing.
std::string compose(const char* format, ...) __attribute__((format(printf, 1, 2)));

// How a cell is hit: a letter, or one of these.
using hitkind_t = int8_t;
namespace hit {
constexpr hitkind_t plain = 0;
constexpr hitkind_t right = -16, left = -15, up = -14, down = -13;                     // a sweep passing
constexpr hitkind_t startright = -12, startleft = -11, startup = -10, startdown = -9;  // a sweep leaving its piece
constexpr hitkind_t line = -8;                                                         // the striped piece itself
}  // namespace hit

hitkind_t killer2vantorel(hitkind_t kind);  // the letter under which the scene knows it

// The tool that the next touch uses: the values of `tool`, 0 for none.
namespace tool {
constexpr int minebug = 1, cleanrow = 2, cleancol = 3;
constexpr int brooml = 4, broomr = 5, broomt = 6, broomb = 7;
constexpr int cleankind = 8, crossroach = 9, scissor = 10, roll = 11, push = 14;
constexpr int grapple = 12, paintbrush = 15;    // these want two cells,
constexpr int grapple2 = 13, paintbrush2 = 16;  // and have the first one

// The commands that take them up. "use" lines have the same words.
constexpr const char* words[] = {"",        "minebug", "cleanrow",  "cleancol",   "brooml",    "broomr",
                                 "broomt",  "broomb",  "cleankind", "crossroach", "scissor",   "roll",
                                 "grapple", "grapple", "push",      "paintbrush", "paintbrush"};

constexpr bool broom(int used) { return used >= brooml && used <= broomb; }
}  // namespace tool

// The `toolmark` of a cell that a meteor has struck. Such marks are no values of `tool`.
constexpr uint8_t meteormark = 15;

// Why a level is lost: bits that "fail0" tells the scene.
namespace loss {
constexpr int snailcaught = 2, outofmoves = 4, bombwentoff = 8, outoftime = 16, stuck = 32, fatalerror = 128;
constexpr int unnamed = 1, outofsnails = 256;  // the scene knows them, but no rule gives them
}  // namespace loss

// Who closes a step of the output (happen_syncreal). It changes nothing in play; dumps of undone steps show it.
namespace closedby {
constexpr int newmove = -32;  // whatever came before the move
constexpr int sparks = -19;   // all that was hit has gone off
constexpr int swap = -18;     // two pieces have changed places
constexpr int fall = -16;     // the pieces have come to rest
constexpr int phase = -10;    // the board has acted by itself: chocolate, spiders, belts ...
constexpr int other = -9;
}  // namespace closedby
