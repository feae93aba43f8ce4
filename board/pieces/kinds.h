// The kinds of board pieces. The rules engine names a piece by a word ("a+", "ice1,2", "tede,,,2,2"); the board knows
// it by two numbers, a picture and a drawing order.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

using Type = int;         // one of kind::, or the first character of a word that is not listed
using TypeSpecial = int;  // one of mark::, a large item's span, or an emitter's letter; 0 for none

namespace kind {

constexpr Type green = 'a', blue = 'b', red = 'c', orange = 'd', yellow = 'e', purple = 'f';
constexpr Type colourBomb = '^', armedColourBomb = 1013;
constexpr Type undrawn = '?';  // only the editor shows it
constexpr Type mystery = 'o';
constexpr Type gold = 'k', roller = 'n';

constexpr Type wall = '!', doubleWall = ';', goldenWall = 113;  // fixed; a double wall is made as a wall with one part
constexpr Type movingWall = 'g', goldenMovingWall = 120;
constexpr Type cookie = 49, cookie2 = 50, cookie3 = 51;
constexpr Type magnet = 52;
constexpr Type litPumpkin = 53, pumpkin = 54;
constexpr Type hiddenBlocker = 57;
constexpr Type totem1 = 91, totem = 93;
constexpr Type egg = 1007;
constexpr Type stone = 1014;
constexpr Type dama = 1006;

// Covers
constexpr Type bunny = '#', burrow = '$', burrowHole = 1256;
constexpr Type cellMark = '%', cellMark2 = '&';
constexpr Type cage = '/', cover = 'p', smoke = 's';
constexpr Type web = 65, web1 = 66, web2 = 67;
constexpr Type waterFirst = 'G', waterLast = 'J';
constexpr Type ice = 1008, creature = 1009, creaturePart = 1010, cake = 1025;
constexpr Type screwPart = 1011, goldenScrewPart = 1012;

// On the floor
constexpr Type wrap = 'l', doubleWrap = 'm', honey = 'h';  // a double wrap is made as a wrap with one layer
constexpr Type jam = 1021, berry = 1026, jamPart = 1023;
constexpr Type teddy = 1005, cakeTeddy = 1024, keys = 1027;  // large items; a teddy is shown as a doughnut
constexpr Type brick = 1029;                                 // one cell of an item that may have any shape
constexpr Type whirl = 1015;
constexpr Type path = 1017, home = 1018, mosh = 1016;  // the mosh walks the path to its home

constexpr Type bee = 1019, firedBee = 1022, hive = 1020, beaverNest = 1028;  // a bee is shown as a toy cannon
constexpr Type emitter = '.';  // entries, exits, portals and arrows, told apart by their letter
constexpr Type editorArrow = '>';
constexpr Type conveyor = 'v', bridge = 5005;
constexpr Type decorationFirst = 1001, decorationLast = 1004;
constexpr Type tutorialTile = 't';
constexpr Type unknown = 'z';

constexpr bool isColour(Type type) { return type >= green && type <= purple; }
constexpr bool takesHints(Type type) { return isColour(type) || type == colourBomb || type == mystery; }
constexpr bool isWeb(Type type) { return type >= web && type <= web2; }
constexpr bool isWater(Type type) { return type >= waterFirst && type <= waterLast; }

}  // namespace kind

namespace mark {

constexpr TypeSpecial none = 0;

// Of colour pieces
constexpr TypeSpecial rowStripes = '-', columnStripes = '|';
constexpr TypeSpecial bomb = '+', litBomb = '\'';       // before the first blast, and between the two
constexpr TypeSpecial bigBomb = ',', litBigBomb = '`';  // two bombs joined
constexpr TypeSpecial duck = '@', vampire = '&', fluffy = '%', masked = '_';
constexpr TypeSpecial countdown = 113;

constexpr TypeSpecial firstColour = '1', anyColour = '7';  // of wraps and eggs: '1' to '6' are the six colours
constexpr TypeSpecial plate = '8', doublePlate = '9';
constexpr TypeSpecial snailEmitter = 'O';
constexpr TypeSpecial fullBridge = 2022;
constexpr TypeSpecial dama = 2024;
constexpr TypeSpecial leftWhirl = 2025, rightWhirl = 2026;
constexpr TypeSpecial hiddenStone = 2027, wallStone = 2028, goldenStone = 2029;
constexpr TypeSpecial openPath = 2030, closedPath = 2031;
constexpr TypeSpecial beaver = 2032, beaverNest = 2033;
constexpr TypeSpecial cake5 = 6010, cake6 = 6020, cake7 = 6030, cake8 = 6040;              // "cake5.png" and so on
constexpr TypeSpecial cake5Hit = 6060, cake6Hit = 6070, cake7Hit = 6080, cake8Hit = 6090;  // with a count of 1

constexpr TypeSpecial span(int columns, int rows) { return 1000 * columns + rows; }  // of a large item
constexpr bool isKnownSpan(TypeSpecial special) {
  for (TypeSpecial known : {1002, 2001, 2002, 2003, 2004, 3002, 3003, 3006, 4002, 4004, 4008, 6003, 8004})
    if (special == known) return true;
  return false;
}

constexpr bool oneOf(TypeSpecial special, std::string_view letters) {
  return special > 0 && special < 128 && letters.find(char(special)) != letters.npos;
}

constexpr bool isSnail(TypeSpecial special) { return special == duck || special == vampire || special == masked; }

// The letters of kind::emitter
constexpr bool isExit(TypeSpecial special) { return oneOf(special, "ADKP"); }
constexpr bool isEntry(TypeSpecial special) { return oneOf(special, "adkp"); }
constexpr bool isPortalIn(TypeSpecial special) { return oneOf(special, "BLRT"); }
constexpr bool isPortalOut(TypeSpecial special) { return oneOf(special, "blrt"); }
constexpr bool isGravityArrow(TypeSpecial special) { return oneOf(special, "WXYZ"); }
constexpr bool isBeltArrow(TypeSpecial special) { return oneOf(special, "wxyz"); }

// By how many degrees an emitter's picture is turned; unturned it belongs to the lower edge of its cell.
constexpr float turnOf(TypeSpecial special) {
  if (oneOf(special, "ALXalx")) return 90;
  if (oneOf(special, "DRZdrz")) return -90;
  return oneOf(special, "PTYpty") ? -180 : 0;
}

}  // namespace mark

// Drawn from edge to edge of its cell, so that neighbours join; other pieces are smaller.
bool fillsItsCell(Type type, TypeSpecial special);

// Field n of the counters that follow a word's letters, parted by commas: 1 maximum, 2 version, 3 and 4 the width and
// height less one. 0 when it is empty or missing.
int counterField(std::string_view word, int n);

// The number that a piece shows or counts its layers by; nothing for a kind that has none.
std::optional<int> counterOf(std::string_view word, Type type, TypeSpecial special);

// A few kinds are shown as others.
void substituteKind(Type& type, std::string& frame);

// Whether the level gives some kinds another look.
enum class Reskin { boxes, sweets, turntables };  // for eggs; for wraps and large items; for whirls
bool reskinned(Reskin which);
