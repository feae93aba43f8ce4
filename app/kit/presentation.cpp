// What the game state tells screens about cells, colours, praise and tips.
#include <map>
#include <string_view>

#include "app/kit/above.h"
#include "app/kit/anchors.h"
#include "app/kit/palette.h"
#include "app/kit/sprites.h"
#include "app/texts/texts.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Columns count from the left and rows from the top, while y grows upwards, hence the subtraction
// from the window's height. With no offsets, tiles of 40 x 36 and a window 480 high, column 1 and
// row 2 give (40, 408).
Vec2 cellCentre(float col, float row, Size tile) {
  return {MultiResolutionData::getOffsetX() + tile.w * col,
          MultiResolutionData::getWinSize().h - (MultiResolutionData::getOffsetY() + tile.h * row)};
}

// The colour is for drawing, the name for the words in analyticsNames. Both are found by the
// position in the table, so a new order there would change both.
struct GiftColour {
  Rgb colour;
  const char* name;
};

// By their letters, "a" to "f".
constexpr GiftColour giftColours[] = {
    {SharedGameData::GIFTS_GREEN_, "green"},   {SharedGameData::GIFTS_BLUE_, "blue"},
    {SharedGameData::GIFTS_RED_, "red"},       {SharedGameData::GIFTS_ORANGE_, "orange"},
    {SharedGameData::GIFTS_YELLOW_, "yellow"}, {SharedGameData::GIFTS_VIOLET_, "purple"}};

Rgb colourOfLetter(int letter, Rgb otherwise) {
  // 'c' is entry 2, the red one. Capitals and other signs get the fallback.
  return letter >= 'a' && letter <= 'f' ? giftColours[letter - 'a'].colour : otherwise;
}

std::map<std::string, std::string> analyticsNames() {
  std::map<std::string, std::string> names = {
      {"object/.png", "striped"},
      {"object++.png", "bomb_bomb_combo"},
      {"object/+.png", "stripe_bomb_combo"},
      {"object//.png", "stripe_stripe_combo"},
      {"object^+.png", "colorbomb_bomb_combo"},
      {"object^/.png", "colorbomb_stripe_combo"},
      {"object#.png", "bunnies"},
      {"object%.png", "fluffies"},
      {"object@.png", "ducks"},
      {"objectk.png", "missile"},
      {"objectl.png", "wrap"},
      {"objecto.png", "mystery"},
      {"objectmo.png", "golfie"},
      {"objectjam.png", "jam"},
      {"objectice.png", "plastic_wrap"},
      {"objecteg.png", "bear"},
      {"egg.png", "bear"},
      {"objecttedr.png", "doughnut"},
      {"objectiveCandy.png", "doughnut"},
      {"objectiveCake.png", "cake"},
      {"objectiveFireFly.png", "firefly"},
      {"pump2.png", "discoball"},
      {"pump3.png", "discoball"},
      {"carrottaki.png", "lego"},
      {"creature.png", "train"},
      {"bee_objective.png", "cannon"},
      {"robix_objective.png", "squirrel"},
  };
  // Both directions of stripes share one name: "objectb-.png" and "objectb|.png" are
  // "blue_striped".
  constexpr std::pair<const char*, const char*> markers[] = {{"", ""},       {"-", "_striped"}, {"|", "_striped"},
                                                             {"+", "_bomb"}, {"@", "_duck"},    {"%", "_fluffie"}};
  // The six must match the length of giftColours. Each colour gives six plain names and one wrap,
  // 42 in all.
  for (int i = 0; i < 6; ++i) {
    const std::string colour = giftColours[i].name;
    for (const auto& [marker, suffix] : markers) {
      names[std::string("object") + char('a' + i) + marker + ".png"] = colour + suffix;
    }
    // Wraps carry their colour as a capital: the last turn makes "objectlF.png" into
    // "purple_wrap".
    names[std::string("objectl") + char('A' + i) + ".png"] = colour + "_wrap";
  }
  return names;
}

}  // namespace

// The vertical part of the offset counts in 36 points, whatever the height of a cell.
Vec2 SharedGameData::calculatePosOfObject(float col, float row, Vec2 offset) {
  // An offset of (0.5, 0.5) changes nothing. With (0, 0) the point moves half a tile to the left
  // and 18 points down.
  return cellCentre(col, row, tileSize) + Vec2{(offset.x - 0.5f) * tileSize.w, (offset.y - 0.5f) * 36};
}

Vec2 SharedGameData::calculatePosOfObjectDefaultTile(float col, float row) {
  // Uses the default size, so the result stays the same when something else changes tileSize, as
  // the strip of goals does.
  return cellCentre(col, row, defaultTileSize);
}

Vec2 SharedGameData::calculatePosOfObjectHUD(float col, float row, float) {
  const Vec2 at = calculatePosOfObjectDefaultTile(col, row);
  // The position is in the board's own coordinates and has to be converted for a layer outside it.
  // Without a board it is returned as it is.
  const Node* board = above::boardLayer();
  return board ? board->toWorld(at) : at;
}

void SharedGameData::initTileSize() {
  print("reCalculateTileSize");
  tileSize = defaultTileSize = frameSize("empty.png");
}

// The two differ only in what an unknown letter gives: blue here, white in the next one.
Rgb SharedGameData::getColor3BviaType(int type) { return colourOfLetter(type, GIFTS_BLUE_); }
Rgb SharedGameData::returnColorViaType(char type) { return colourOfLetter(type, colour::white); }

// Five words to a degree of praise, from the mildest.
std::string SharedGameData::getVoiceExpression(int i) {
  constexpr TextId firstOfDegree[] = {text::wow, text::fabulous, text::amazing, text::phenomenal};
  // A number outside 1 to 20 counts as 1, the mildest word.
  if (i < 1 || i > 20) i = 1;
  // Needs the five texts of each degree to follow one another in TextId. For 7, 6 / 5 picks
  // "fabulous" and 6 % 5 the second word of that degree.
  return localisedText(firstOfDegree[(i - 1) / 5] + (i - 1) % 5);
}

float SharedGameData::getVoiceExpressionDuration(int i) {
  // Number 4 is the one exception among the mild words, which otherwise last 1 second. A number
  // out of range also gets 1, in line with the word that getVoiceExpression picks for it.
  if (i == 4 || (i >= 16 && i <= 20)) return 1.5f;
  return i >= 6 && i <= 15 ? 1.3f : 1;
}

std::string SharedGameData::spritePowerUpCauseAboutToLose(int loseCause) {
  switch (loseCause) {
    case LOSE_CAUSE_TIME:
      return "empty.png";
    case LOSE_CAUSE_MAGNET:
      return "lose_magnet.png";
    case LOSE_CAUSE_BOMB:
      return "lose_bomb.png";
    default:
      return "plus5.png";
  }
}

std::string SharedGameData::getTipSpriteIn() {
  const int level = getCurrentLevel();
  // Of levels 1 to 4 only the last shows the second tip. Elsewhere every third index does: 5 gives
  // the second tip, 6 and 7 the first.
  bool second = level == 4;
  if (level < 1 || level > 4) {
    logf("rtLD:%d modeRes:%d (non modulo)", rtLD, tipIndexIn);
    logf("rtLD:%d modeRes:%d", rtLD, tipIndexIn % 3);
    second = tipIndexIn % 3 == 2;
  }
  // Picture and text travel in one string with "$" between them, so the caller has to split it
  // there.
  if (second) return std::string("tips/tipMystery2.png$") + localisedText(text::tipSquare);
  return std::string("tips/tipMystery1.png$") + localisedText(text::tipMystery);
}

std::string SharedGameData::convertSpriteNameToName(const std::string& sprite) {
  // Built at the first call and kept, as the table does not change afterwards. A sprite that is
  // not in it gives an empty string.
  static const auto names = analyticsNames();
  const auto found = names.find(sprite);
  return found == names.end() ? "" : found->second;
}
