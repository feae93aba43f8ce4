// From the engine's piece words to kinds, pictures and drawing orders.
#include "board/pieces/kinds.h"

#include <algorithm>
#include <utility>

#include "board/pieces/drawing_order.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

namespace {

// A position past the end gives 0, which lets the rules below test a letter without checking the
// length of the word first.
char letter(std::string_view word, size_t n) { return n < word.size() ? word[n] : 0; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

// The words that their first letters decide.
constexpr struct {
  // The first match wins, so a longer start must stand before a shorter one that it contains: with
  // "cook" ahead of "cook2", a word such as "cook2" would become a plain cookie.
  std::string_view start;
  Type type;
} wordStarts[] = {
    {"cook2", kind::cookie2},
    {"cook3", kind::cookie3},
    {"cook", kind::cookie},
    {"cblk", kind::hiddenBlocker},
    {"ictl", kind::creaturePart},
    {"magn", kind::magnet},
    {"pump1", kind::litPumpkin},
    {"pump2", kind::pumpkin},
    {"pump3", kind::litPumpkin},
    {"tote1", kind::totem1},
    {"tote", kind::totem},
    {"web1", kind::web1},
    {"web2", kind::web2},
    {"web", kind::web},
    {"jatl", kind::jamPart},
    {"scrw", kind::screwPart},
    {"scrg", kind::goldenScrewPart},
    {"cbb", kind::armedColourBomb},
    {"eg", kind::egg},
    {"golw", kind::goldenWall},
    {"golm", kind::goldenMovingWall},
    {"mosh", kind::mosh},
    {"home", kind::home},
    {"pat", kind::path},
    {"bee", kind::bee},
    {"bef", kind::firedBee},
    {"hive", kind::hive},
    {"hivg", kind::beaverNest},
    {"deca", kind::decorationFirst},
    {"decb", kind::decorationFirst + 1},
    {"decc", kind::decorationFirst + 2},
    {"decd", kind::decorationLast},
    {"ted", kind::brick},
    {"q", kind::bridge},
    {"dama", kind::dama},
    {"ston", kind::stone},
    {"whi", kind::whirl},
    {"iccr", kind::creature},
    {"berr", kind::berry},
    {"jam", kind::jam},
};

// Fields are counted by the commas before them, beginning with 0: in "tede,0,3,1,2" the version is
// 3, the width 1 and the height 2.
constexpr int versionField = 2, widthField = 3, heightField = 4;

TypeSpecial markOf(Type type, char second) {
  // Letters A to F behind a wrap stand for colours in sequence, so 'C' gives the first colour plus
  // 2. This needs the colour marks to be consecutive.
  if (type == kind::wrap && second >= 'A' && second <= 'F') return mark::firstColour + (second - 'A');
  // A digit behind a wrap is its counter, which counterOf reads, and leaves it unmarked; behind
  // other types it makes a countdown.
  if (isDigit(second)) return type == kind::wrap ? mark::none : mark::countdown;
  return second;
}

// The four parts of a large piece are numbered by the word's fifth character.
TypeSpecial partOf(std::string_view word, std::array<TypeSpecial, 4> parts) {
  // The caller's list is in the order of the numbers 1 to 4, so "ictl2" takes the second entry,
  // 1010. A missing or other character gives no mark.
  const char number = letter(word, 4);
  return number >= '1' && number <= '4' ? parts[number - '1'] : mark::none;
}

TypeSpecial cakeOf(std::string_view word) {
  const int version = counterField(word, versionField);
  if (version < 5 || version > 8) return mark::none;
  // The marks are reached by equal steps from version 5, so all versions, hit or not, must lie the
  // same distance apart. For "ice1,0,7" the step is counted twice and the fourth character makes
  // it the hit cake of version 7.
  const int step = (mark::cake6 - mark::cake5) * (version - 5);
  if (letter(word, 3) == '1') return mark::cake5Hit + step;
  return letter(word, 3) == ',' ? mark::cake5 + step : mark::none;
}

// The kinds that always look the same; null for the others.
const char* plainFrame(Type type) {
  // chooseSpriteName asks here first, so a kind listed in this function never gets to variantFrame
  // or to a name built from its word.
  switch (type) {
    case kind::bunny:
    case kind::hiddenBlocker:
    case kind::decorationFirst:
    case kind::decorationFirst + 1:
    case kind::decorationFirst + 2:
    case kind::decorationLast:
    case kind::teddy:
    case kind::keys:
    case kind::dama:
    case kind::egg:
    case kind::mosh:
    case kind::creaturePart:
    case kind::jamPart:
    case kind::screwPart:
    case kind::goldenScrewPart:
      return "empty.png";
  }
  static constexpr std::pair<Type, const char*> frames[] = {
      {kind::wall, "object!.png"},
      {kind::movingWall, "objectg.png"},
      {kind::goldenWall, "object!g.png"},
      {kind::goldenMovingWall, "objectgg.png"},
      {kind::smoke, "objects.png"},
      {kind::cage, "enslaved.png"},
      {kind::magnet, "magn.png"},
      {kind::litPumpkin, "pump3.png"},
      {kind::pumpkin, "pump2.png"},
      {kind::tutorialTile, "pastourmas/tilenew.png"},
      {kind::ice, "ice.png"},
      {kind::creature, "creature.png"},
      {kind::home, "moshHome.png"},
      {kind::jam, "choco.png"},
      {kind::beaverNest, "beaver_nest.png"},
      {kind::cakeTeddy, "cake.png"},
      {kind::brick, "carrot.png"},
  };
  for (auto [known, frame] : frames)
    if (known == type) return frame;
  return nullptr;
}

const char* emitterFrame(std::string_view word) {
  // The second character decides the picture, and for an exit the fourth one tells whether it lets
  // out keys. An unknown side gives null, and the name is then built from the word.
  const char side = letter(word, 1);
  if (mark::isExit(side)) return letter(word, 3) == 'k' ? "emitters/emitter_out_key.png" : "emitters/emitter_out.png";
  if (mark::isEntry(side)) return "emitters/emitter_in.png";
  if (mark::isPortalIn(side)) return "emitters/teleport_in.png";
  if (mark::isPortalOut(side)) return "emitters/teleport_out.png";
  if (mark::isGravityArrow(side)) return "emitters/glow_tile.png";
  if (mark::isBeltArrow(side)) return "emitters/arrow.png";
  return side == mark::snailEmitter ? "emitters/snail_emitter.png" : nullptr;
}

const char* conveyorFrame(char shape) {
  static constexpr const char* frames[] = {"conv/box.png",    "conv/box_r.png",        "conv/box_s.png",
                                           "conv/box_up.png", "conv/box_vertical.png", "conv/box_down.png",
                                           "conv/box_s2.png", "blocker.png",           "empty.png"};
  // The bare letter is the left box. The digits 1 to 9 index the nine pictures, so '1' is the
  // first and '9' the last; adding a picture means widening the range below too.
  if (!shape) return "conv/box_l.png";
  return shape >= '1' && shape <= '9' ? frames[shape - '1'] : nullptr;
}

const char* bridgeFrame(std::string_view word) {
  // A single letter is the broken bridge and "q1" the full one; anything behind the 1 selects its
  // right-hand picture, and a comma in second place the broken right-hand one.
  if (word.size() == 1) return "bridge_broken.png";
  if (word[1] == '1') return word.size() > 2 ? "bridge_full_r.png" : "bridge_full.png";
  return word[1] == ',' ? "bridge_broken_r.png" : nullptr;
}

const char* cakeFrame(TypeSpecial special) {
  if (special == mark::cake5 || special == mark::cake5Hit) return "cake5.png";
  if (special == mark::cake6 || special == mark::cake6Hit) return "cake6.png";
  if (special == mark::cake7 || special == mark::cake7Hit) return "cake7.png";
  if (special == mark::cake8 || special == mark::cake8Hit) return "cake8.png";
  // A cake whose word gave no mark, for instance by an unexpected fourth character, still gets a
  // picture.
  return "ice.png";
}

// The kinds that have several looks; null where the word itself names the picture.
const char* variantFrame(std::string_view word, Type type, TypeSpecial special) {
  switch (type) {
    case kind::emitter:
      return emitterFrame(word);
    case kind::conveyor:
      return conveyorFrame(letter(word, 1));
    case kind::bridge:
      return bridgeFrame(word);
    case kind::cookie:
      return word == "cook" ? "cook0.png" : nullptr;  // the engine writes no count of 0
    case kind::cake:
      return cakeFrame(special);
    case kind::bee:
      return special == mark::beaver ? "beaver.png" : "beeobj.png";
    case kind::hive:
      return special == mark::beaverNest ? "beaver_nest.png" : "beebase.png";
    case kind::path:
      // A path with neither of the two known letters is drawn under the name of its own word.
      if (!special) return nullptr;
      return special == mark::openPath ? "mosh.png" : "moshClose.png";
    case kind::whirl:
      return reskinned(Reskin::turntables) ? "blocker2.png" : "whirl.png";
    case kind::berry:
      // The berry shows its picture only in the editor. The board is tested first because a name
      // may be asked for while no board is running.
      return runningBoard() && runningBoard()->editMode ? "objectl.png" : "empty.png";
    case kind::wrap:
      // A marked wrap is left to the last rule of chooseSpriteName, where the mark's letter
      // becomes part of the picture's name.
      if (special) return nullptr;
      return reskinned(Reskin::sweets) ? "objectlReskin.png" : "objectl.png";
    case kind::stone:
      if (special == mark::goldenStone) return "object!g.png";
      return special == mark::wallStone ? "object!.png" : "empty.png";
  }
  return nullptr;
}

}  // namespace

// Everything up to the nth comma is cut off, and a word with too few commas gives 0, so a missing
// field and a written 0 read the same. What remains may still hold later fields, as in "3,1,2", so
// toInt has to take just the leading number.
int counterField(std::string_view word, int n) {
  for (; n > 0; --n) {
    const size_t comma = word.find(',');
    if (comma == word.npos) return 0;
    word.remove_prefix(comma + 1);
  }
  return toInt(word);
}

std::optional<int> counterOf(std::string_view word, Type type, TypeSpecial special) {
  // The cut is limited to the word's length because substr throws when it starts past the end; a
  // word without a counter gives an empty rest instead.
  auto behind = [&](size_t letters) { return toInt(word.substr(std::min(letters, word.size()))); };
  // Each group skips as many characters as its name has: "magn5" drops four and gives 5, "ice3"
  // drops three and gives 3. An empty result at the end means that the piece has no counter, which
  // differs from a counter of 0.
  switch (type) {
    case kind::magnet:
    case kind::goldenWall:
    case kind::goldenMovingWall:
    case kind::egg:
    case kind::creature:
    case kind::whirl:
      return behind(4);
    case kind::ice:
    case kind::cake:
      return behind(3);
    case kind::wall:
    case kind::movingWall:
    case kind::bunny:
    case kind::cage:
    case kind::smoke:
      return behind(1);
  }
  if (special == mark::countdown || (type == kind::wrap && !special)) return behind(1);
  return std::nullopt;
}

bool fillsItsCell(Type type, TypeSpecial special) {
  // These marks decide for any type, so they are asked before the list of kinds.
  if (special == mark::plate || special == mark::doublePlate || kind::isWeb(type)) return true;
  switch (type) {
    case kind::cage:
    case kind::wrap:
    case kind::doubleWrap:
    case kind::smoke:
    case kind::conveyor:
    case kind::ice:
    case kind::creature:
    case kind::path:
    case kind::jam:
    case kind::cakeTeddy:
    case kind::cake:
    case kind::brick:
      return true;
    default:
      return false;
  }
}

// Type and picture are both changed in place. The armed colour bomb keeps its type and only
// borrows a picture, while the double wrap and the double wall become single ones.
void substituteKind(Type& type, std::string& frame) {
  if (type == kind::armedColourBomb) frame = "object^.png";
  if (type == kind::doubleWrap) {
    type = kind::wrap;
    frame = "objectl.png";
  }
  if (type == kind::doubleWall) {
    type = kind::wall;
    frame = "object!.png";
  }
}

// The value of the enum is the index of the flag, so the order of Reskin and that of the flags
// must agree.
bool reskinned(Reskin which) { return SharedGameData::getSingleton()->reskinFlags[int(which)]; }

Type GameScene::chooseType(std::string_view word) {
  if (word.starts_with("ice")) {
    stage::print("%.*s", int(word.size()), word.data());
    // The last character is the version in "ice,0,6", which makes a cake, and the counter in
    // "ice3", which makes ice. Reading it is possible since the word has at least three letters
    // here.
    return word.back() >= '5' && word.back() <= '8' ? kind::cake : kind::ice;
  }
  // This must come before the table, where the shorter "ted" would turn these words into bricks.
  if (word.starts_with("tede")) {
    // With neither reskin on, the word means keys whatever its version; otherwise version 3 is the
    // cake and the others are the teddy.
    if (!reskinned(Reskin::sweets) && !reskinned(Reskin::turntables)) return kind::keys;
    return counterField(word, versionField) == 3 ? kind::cakeTeddy : kind::teddy;
  }
  // Only the bare word is meant. Longer ones with a digit are told apart by the table.
  if (word == "pump") return kind::pumpkin;
  for (auto [start, type] : wordStarts)
    if (word.starts_with(start)) return type;
  // Every other word is named by its first letter, which serves as the type itself; an empty word
  // gives 0.
  return letter(word, 0);
}

TypeSpecial GameScene::chooseSpecialType(std::string_view word, Type type) {
  if (kind::isColour(type) || type == kind::wrap || type == kind::emitter) return markOf(type, letter(word, 1));

  switch (type) {
    case kind::teddy:
    case kind::keys: {
      // The word holds the size less one, so a width of 1 and a height of 2 make a span of 2 by 3.
      // A span outside the known ones is dropped, so later code meets no size it has no rule for.
      const TypeSpecial span = mark::span(counterField(word, widthField) + 1, counterField(word, heightField) + 1);
      return mark::isKnownSpan(span) ? span : mark::none;
    }
    case kind::cakeTeddy: {
      // Only the width is read because this piece is square: 1 makes 2 by 2, and 2 makes 3 by 3.
      const int cells = counterField(word, widthField) + 1;
      return cells == 2 || cells == 3 ? mark::span(cells, cells) : mark::none;
    }
    case kind::dama:
      return mark::dama;
    case kind::egg:
      // The fourth letter is counted from green, so the colour letters and the colour marks must
      // run in the same order. Any other letter, or none, accepts every colour.
      return kind::isColour(letter(word, 3)) ? mark::firstColour + (word[3] - kind::green) : mark::anyColour;
    case kind::creaturePart:
      return partOf(word, {1011, 1010, 1013, 1012});
    case kind::jamPart:
      return partOf(word, {2035, 2034, 2037, 2036});
    case kind::screwPart:
      return partOf(word, {1014, 1015, 1016, 1017});
    case kind::goldenScrewPart:
      return partOf(word, {1018, 1019, 1020, 1021});
    case kind::stone:
      // Version 2 is golden and 1 a wall; all else counts as hidden, also a word without that
      // field, which reads as 0.
      if (counterField(word, versionField) == 2) return mark::goldenStone;
      return counterField(word, versionField) == 1 ? mark::wallStone : mark::hiddenStone;
    case kind::whirl:
      return letter(word, 3) == 'r' ? mark::rightWhirl : mark::leftWhirl;
    case kind::path:
      if (letter(word, 3) == 'a') return mark::openPath;
      return letter(word, 3) == 'b' ? mark::closedPath : mark::none;
    case kind::bee:
      return counterField(word, versionField) == 1 ? mark::beaver : mark::none;
    case kind::hive:
      return counterField(word, versionField) == 1 ? mark::beaverNest : mark::none;
    case kind::cake:
      return cakeOf(word);
    case kind::bridge:
      return word.size() > 1 ? mark::fullBridge : mark::none;
  }
  return mark::none;
}

// The rules run from narrow to broad: a fixed picture for the kind, then one chosen by its
// variant, then a name built from the word. A new kind without a rule ends at the last line and
// needs a picture of that name.
std::string GameScene::chooseSpriteName(std::string_view word, Type type, TypeSpecial special) {
  if (const char* frame = plainFrame(type)) return frame;
  if (const char* frame = variantFrame(word, type, special)) return frame;

  const std::string first(word.substr(0, 1));
  if (kind::isWater(type)) return "water" + first + ".png";
  // The test is a range, so a kind numbered between '0' and cookie3 takes its whole word as the
  // name: "cook2" gives "cook2.png".
  if ((type >= '0' && type <= kind::cookie3) || kind::isWeb(type) || type == kind::totem || type == kind::totem1)
    return std::string(word) + ".png";
  switch (special) {
    case mark::vampire:
    case mark::masked:
      return "object" + first + "@.png";
    case mark::litBomb:
    case mark::litBigBomb:
      return "object" + first + ".png";
    case mark::bigBomb:
      return "object" + first + "+.png";
    case mark::countdown:
      return "object" + first + "bomb.png";
  }
  // Just the first two characters count, so a counter behind them does not change the picture.
  return "object" + std::string(word.substr(0, 2)) + ".png";
}

int GameScene::returnZorder(Type type, TypeSpecial special) {
  // Versions 7 and 8 are drawn as tall pieces. Cakes are settled here, before any rule that goes
  // by the mark alone.
  if (type == kind::cake) return special == mark::cake7 || special == mark::cake8 ? order::tallPiece : order::piece;
  // These marks outrank the type: a plate lies at the height of a wrap whatever piece carries it.
  if (special == mark::plate || special == mark::doublePlate) return order::wrap;
  if (special == mark::closedPath) return order::closedPath;
  if (special == mark::openPath) return order::openPath;
  if (kind::isWeb(type) || kind::isWater(type)) return order::cover;
  if (type >= kind::decorationFirst && type <= kind::decorationLast) return order::decoration;

  switch (type) {
    case kind::whirl:
      return order::whirl;
    case kind::teddy:
    case kind::brick:
    case kind::cakeTeddy:
    case kind::keys:
    case kind::jamPart:
      return order::largeItem;
    case kind::berry:
    case kind::jam:
    case kind::honey:
    case kind::wrap:
    case kind::doubleWrap:
    case kind::editorArrow:
      return order::wrap;
    case kind::home:
      return order::home;
    case kind::conveyor:
    case kind::bridge:
      return order::conveyor;
    case kind::tutorialTile:
      return order::decoration;
    case kind::bunny:
    case kind::cellMark:
      return order::tallPiece;
    case kind::burrow:
    case kind::cage:
    case kind::cover:
    case kind::smoke:
    case kind::ice:
    case kind::creature:
    case kind::bee:
    case kind::firedBee:
      return order::cover;
    case kind::mosh:
      return order::mosh;
    case kind::emitter:
      // An emitter that matches none of these tests leaves the switch and takes the last line,
      // which puts the snail emitter at the height of an exit and the others at that of a normal
      // piece.
      if (mark::isExit(special)) return order::exit;
      if (mark::isEntry(special)) return order::entry;
      if (mark::isPortalIn(special) || mark::isPortalOut(special)) return order::portal;
      if (mark::isBeltArrow(special)) return order::belt;
      if (mark::isGravityArrow(special)) return order::gravityGlow;
  }
  return special == mark::snailEmitter ? order::exit : order::piece;
}
